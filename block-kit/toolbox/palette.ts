import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { copyTo } from "../drag/copy.ts";
import { FieldVariable } from "../fields/field-variable.ts";
import { kit } from "../kit.ts";
import type { CullingWorkspace } from "../workspace/culling.ts";
import { copyOf } from "../xml-element.ts";
import { type PaletteEntry, readContents } from "./contents.ts";
import { BlockItem, ButtonItem, CategoryItem, LabelItem, type PaletteItem } from "./items.ts";
import { LateBlocks } from "./late-blocks.ts";
import { PaletteMetrics } from "./metrics.ts";
import { procedureCategory } from "./procedure-category.ts";
import type { Toolbox } from "./toolbox.ts";

declare module "../kit.ts" {
  interface Kit {
    Flyout: typeof VerticalFlyout;
    VerticalFlyout: typeof VerticalFlyout;
    statusButtonCallback?(extensionId: string): void;
    /** Whether the device of an extension is connected; set with the runtime. */
    isDeviceConnected?(extensionId: string): boolean;
    /** Whether the monitor of that id is shown; set with the runtime. */
    isMonitored?(id: string): boolean;
    refreshStatusButtons(workspace: Blockly.WorkspaceSvg): void;
  }
}

const MARGIN = 12;
/** Between two blocks that name no gap of their own. */
const GAP = 14;
/** Between the last block of a category and the next heading. */
const CATEGORY_GAP = 28;
const DEFAULT_WIDTH = 250;
/** Height of a line, for wheels that count in lines. */
const LINE = 15;
const FAR = 1_000_000_000;
/** Time in which a smooth scroll covers two thirds of the way that is left, in milliseconds. */
const SCROLL_TIME = 55;

type Shown = { entry: PaletteEntry; item: PaletteItem };
interface Section {
  id: string;
  top: number;
  bottom: number;
}

/**
 * The list of blocks beside the category column: all categories one below the other.
 * Blocks whose text is unchanged are used again when it is filled anew.
 */
export class VerticalFlyout extends Blockly.VerticalFlyout {
  // The library keeps these to itself; add-ons measure and place the palette by them.
  declare width_: number;
  declare height_: number;
  declare toolboxPosition_: number;
  declare svgGroup_: SVGGElement | null;
  customWidth_: number | undefined;
  /** Where a smooth scroll is heading, in screen pixels from the top; null while nothing moves. */
  scrollTarget: number | null = null;
  /** Height of everything shown, in workspace units. */
  contentHeight = 0;
  private scale = 1;
  private shown: Shown[] = [];
  private sections: Section[] = [];
  private readonly late: LateBlocks;
  private recycling = true;
  private scrollFrame = 0;
  private lastStep = 0;
  /** Until everything has its place, another category may stand at the upper edge. */
  private isFilling = false;

  constructor(options: Blockly.Options) {
    super(options);
    this.autoClose = false;
    this.late = new LateBlocks(this.workspace_ as CullingWorkspace);
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this));
    // Nobody undoes what the palette showed before, and each step would hold blocks of it.
    this.workspace_.MAX_UNDO = 0;
  }

  override init(targetWorkspace: Blockly.WorkspaceSvg): void {
    super.init(targetWorkspace);
    this.scale = targetWorkspace.options.zoomOptions.startScale;
    // Here it comes after the block's own listener, which may be as young as its drawing.
    this.workspace_.getCanvas().addEventListener("pointerdown", (event) => {
      if (!(event.target as Element).closest(".blocklyDraggable")) return;
      targetWorkspace.getGesture(event)?.handleFlyoutStart(event, this);
    });
    // The library has registered categories of its own on both.
    for (const workspace of [this.workspace_, targetWorkspace]) {
      workspace.registerToolboxCategoryCallback("VARIABLE", (owner) => kit.DataCategory(owner));
      workspace.registerToolboxCategoryCallback("PROCEDURE", procedureCategory);
    }
  }

  get targetWorkspace_(): Blockly.WorkspaceSvg {
    return this.targetWorkspace;
  }

  /** The palette's own scroll bar; positions are screen pixels from the top. */
  get scrollbar_() {
    const pair = this.workspace_.scrollbar;
    return {
      resize: () => pair?.resize(),
      setOrigin: (x: number, y: number) => pair?.setOrigin(x, y),
      set: (position: number) => pair?.setY(position),
    };
  }

  /** The start zoom with which the workspace was made: another one, for scripts, leaves the palette as it is. */
  override getFlyoutScale(): number {
    return this.scale;
  }

  override getWidth(): number {
    return this.customWidth_ ?? DEFAULT_WIDTH;
  }

  setWidth(width: number): void {
    this.customWidth_ = width;
  }

  /** With the categories above it, the palette has the room of their column as well. */
  private get shownWidth(): number {
    return this.toolbox?.isAbove_ ? this.toolbox.getWidth() : this.getWidth();
  }

  private get toolbox(): Toolbox | null {
    return this.targetWorkspace?.getToolbox() as Toolbox | null;
  }

  /** Whether unchanged blocks are used again; off while the language changes. */
  setRecyclingEnabled(flag: boolean): void {
    this.recycling = flag;
  }

  /** Shows a toolbox tree or a list of elements in place of what was there. */
  override show(contents: unknown): void {
    const elements = contents instanceof Element ? contents.children : (contents as Iterable<Element>);
    const entries = readContents([...elements], (key) => this.customContent(key));
    const workspace = this.workspace_ as CullingWorkspace;
    workspace.setResizesEnabled(false);
    // What is out of view is drawn when there is time.
    workspace.deferBlockRendering_ = workspace.offscreenTopBlockCullingEnabled_;
    try {
      this.fill(entries);
    } finally {
      workspace.deferBlockRendering_ = false;
      workspace.setResizesEnabled(true);
    }
    if (!this.isVisible()) this.setVisible(true);
    this.isFilling = true;
    try {
      this.reflow();
    } finally {
      this.isFilling = false;
    }
  }

  /** Categories that depend on the workspace: callbacks of the palette come before those of the code area. */
  private customContent(key: string): Element[] | undefined {
    const target = this.targetWorkspace;
    const callback = this.workspace_.getToolboxCategoryCallback(key) ?? target.getToolboxCategoryCallback(key);
    return callback?.(target) as Element[] | undefined;
  }

  private fill(entries: PaletteEntry[]): void {
    const reusable = new Map<string, Shown[]>();
    for (const shown of this.shown) {
      const { entry, item } = shown;
      const key = entry.kind === "block" && this.recycling && !isOutdated(item) ? entry.text : "";
      if (key) reusable.set(key, [...(reusable.get(key) ?? []), shown]);
      else shown.item.dispose();
    }
    const kept = entries.map((entry) => (entry.kind === "block" ? reusable.get(entry.text)?.shift() : undefined));
    // Old blocks go first, since new ones may take over their ids.
    for (const rest of reusable.values()) for (const { item } of rest) item.dispose();
    this.shown = entries.map((entry, index) => ({ entry, item: kept[index]?.item ?? this.makeItem(entry) }));
    this.late.fill(this.blockItems());
  }

  private blockItems(): BlockItem[] {
    return this.shown.flatMap(({ item }) => (item instanceof BlockItem ? item : []));
  }

  private makeItem(entry: PaletteEntry): PaletteItem {
    const { workspace_: workspace } = this;
    switch (entry.kind) {
      case "category":
        return new CategoryItem(workspace, entry);
      case "label":
        return new LabelItem(workspace, entry.text);
      case "button":
        return new ButtonItem(workspace, entry);
      case "gap":
        return { height: entry.size, moveTo() {}, dispose() {} };
      case "block": {
        // An element of a toolbox would keep all of it, also when others have followed.
        const element = entry.element.isConnected ? copyOf(entry.element) : entry.element;
        return new BlockItem(element, workspace, this);
      }
    }
  }

  /** Zooming the code area asks for this at every step, though the palette keeps its size. */
  override reflow(): void {
    if (!(this.targetWorkspace as { deferGridUpdate_?: boolean }).deferGridUpdate_) super.reflow();
  }

  /** Lays everything out below one another and notes where each category stands. */
  protected override reflowInternal_(): void {
    const { workspace_: workspace } = this;
    workspace.scale = this.getFlyoutScale();
    const width = this.shownWidth / workspace.scale;
    const start = this.RTL ? width - MARGIN : MARGIN;
    // The scroll bar would take the clicks on what stands below it.
    const beside = Blockly.Scrollbar.scrollbarThickness / workspace.scale + MARGIN / 2;
    const end = this.RTL ? beside : width - beside;
    this.sections = [];
    let y = MARGIN;
    let previous: PaletteEntry | undefined;
    // Places in the palette are no part of the project.
    Blockly.Events.disable();
    try {
      for (const { entry, item } of this.shown) {
        if (entry.kind === "category") {
          if (previous) y += CATEGORY_GAP - (previous.kind === "gap" ? previous.size : 0);
          const last = this.sections.at(-1);
          if (last) last.bottom = y - MARGIN;
          this.sections.push({ id: entry.id, top: y - MARGIN, bottom: y });
        } else if (previous && entry.kind !== "gap" && previous.kind !== "gap") y += GAP;
        if (item instanceof LabelItem) item.wrap(Math.abs(end - start));
        if (item instanceof CategoryItem) item.moveTo(start, y, end);
        else item.moveTo(start, y);
        y += item.height;
        previous = entry;
      }
    } finally {
      Blockly.Events.enable();
    }
    const last = this.sections.at(-1);
    if (last) last.bottom = y;
    this.contentHeight = y + MARGIN;
    this.position();
  }

  /** Top of the last category: it can be scrolled to the upper edge too. */
  get lastSectionTop(): number {
    return this.sections.at(-1)?.top ?? 0;
  }

  /** The blocks of all categories as they stand below one another. */
  getBlocks(): BlockSvg[] {
    this.late.makeAll();
    return this.blockItems().flatMap(({ block }) => block ?? []);
  }

  section(id: string): Section | undefined {
    return this.sections.find((section) => section.id === id);
  }

  override position(): void {
    const target = this.targetWorkspace;
    if (!this.isVisible() || !target.isVisible()) return;
    const top = this.toolbox?.isAbove_ ? this.toolbox.getHeight() : 0;
    this.width_ = this.shownWidth;
    this.height_ = Math.max(0, target.getMetricsManager().getSvgMetrics().height - top);
    this.setBackgroundPath_(this.width_, this.height_);
    this.positionAt_(this.width_, this.height_, this.getX(), top);
  }

  override getX(): number {
    const column = this.toolbox && !this.toolbox.isAbove_ ? this.toolbox.getColumnWidth() : 0;
    if (this.toolboxPosition_ !== Blockly.TOOLBOX_AT_RIGHT) return column;
    return this.targetWorkspace.getMetricsManager().getSvgMetrics().width - column - this.width_;
  }

  setBackgroundPath_(width: number, height: number): void {
    this.svgBackground_?.setAttribute("d", `M 0,0 h ${width} v ${height} h ${-width} z`);
  }

  /** The area in which a drop deletes; endless on the side away from the code area. */
  override getClientRect(): Blockly.utils.Rect | null {
    if (!this.svgGroup_ || !this.isVisible()) return null;
    const { left, right } = this.svgGroup_.getBoundingClientRect();
    const atRight = this.toolboxPosition_ === Blockly.TOOLBOX_AT_RIGHT;
    const rect = new Blockly.utils.Rect(-FAR, FAR, atRight ? left : -FAR, atRight ? FAR : right);
    return Object.assign(rect, { width: rect.right - rect.left });
  }

  protected override wheel_(event: WheelEvent): void {
    this.scrollTarget = null;
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE : 1;
    if (event.deltaY) {
      kit.hideChaff(true);
      this.scrollbar_.set(this.scrollPosition() + event.deltaY * unit);
    }
    event.preventDefault();
    event.stopPropagation();
  }

  /** Distance of the view from the top, in screen pixels. */
  scrollPosition(): number {
    return -this.workspace_.scrollY;
  }

  protected override setMetrics_(ratio: { x: number; y: number }): void {
    super.setMetrics_(ratio);
    if (this.scrollTarget === null && !this.isFilling) this.toolbox?.selectByScrolling?.();
  }

  /** Scrolls there within a few frames, or at once when nobody would see the way. */
  scrollTo(position: number): void {
    cancelAnimationFrame(this.scrollFrame);
    this.scrollTarget = Math.min(position, this.furthestScroll());
    this.lastStep = performance.now() - 16;
    this.stepScrollAnimation();
  }

  private furthestScroll(): number {
    const manager = this.workspace_.getMetricsManager();
    return Math.max(0, manager.getScrollMetrics().height - manager.getViewMetrics().height);
  }

  /** Draws what is in view now, and not in the next frame. */
  drawView(): void {
    (this.workspace_ as CullingWorkspace).renderVisibleTopBlocks();
  }

  stepScrollAnimation(): void {
    if (this.scrollTarget === null) return;
    const rest = this.scrollTarget - this.scrollPosition();
    if (Math.abs(rest) < 1 || document.hidden || matchMedia("(prefers-reduced-motion: reduce)").matches) {
      this.scrollbar_.set(this.scrollTarget);
      this.scrollTarget = null;
      this.drawView();
      return;
    }
    const now = performance.now();
    this.scrollbar_.set(this.scrollPosition() + rest * (1 - Math.exp((this.lastStep - now) / SCROLL_TIME)));
    this.lastStep = now;
    // Steps are large at first: what comes into view must not wait for the next frame.
    this.drawView();
    this.scrollFrame = requestAnimationFrame(() => this.stepScrollAnimation());
  }

  /** Copies a palette block into the code area, so that the same point of it lies under the pointer. */
  override createBlock(original: Blockly.BlockSvg): Blockly.BlockSvg {
    const target = this.targetWorkspace;
    const { Coordinate } = Blockly.utils;
    const corner = original.getRelativeToSurfaceXY().scale(this.workspace_.scale);
    const inPixels = Coordinate.sum(corner, this.workspace_.getOriginOffsetInPixels());
    const { left, top } = target.getInjectionDiv().getBoundingClientRect();
    const press = (target.currentGesture_ as unknown as { mouseDownXY: Blockly.utils.Coordinate } | null)?.mouseDownXY;
    const held = press ? new Coordinate(press.x - left, press.y - top) : inPixels;
    const growth = target.scale / this.workspace_.scale;
    const place = Coordinate.difference(held, Coordinate.difference(held, inPixels).scale(growth));
    const onSurface = Coordinate.difference(place, target.getOriginOffsetInPixels()).scale(1 / target.scale);
    target.hideChaff();
    return copyTo(target, original as BlockSvg, onSurface);
  }

  /** Monitors whose checkboxes there are. One that comes into view later is drawn as its monitor is then. */
  checkboxIds(): Set<string> {
    return new Set(this.blockItems().flatMap(({ checkbox, monitorId }) => (checkbox ? monitorId : [])));
  }

  /** Ticks or clears all checkboxes of that monitor; listeners learn of it once, and only of a change. */
  setCheckboxState(id: string, checked: boolean): void {
    const find = () => this.blockItems().filter(({ monitorId }) => monitorId === id);
    let items = find();
    if (!items.length) {
      // The block of a new variable comes with the next filling.
      this.toolbox?.catchUp();
      items = find();
    }
    this.late.complete((item) => items.includes(item));
    const changed = items.filter(({ checkbox }) => checkbox?.show(checked));
    if (!changed.length) return;
    const event = new kit.Events.BlockChange(changed[0].block!, "checkbox", null, !checked, checked);
    event.blockId = id;
    kit.Events.fire(event);
  }

  refreshStatusButtons(): void {
    for (const { item } of this.shown) if (item instanceof CategoryItem) item.refreshStatus();
  }

  override dispose(): void {
    cancelAnimationFrame(this.scrollFrame);
    this.scrollTarget = null;
    super.dispose();
  }
}

/** A block whose variable was deleted reads the same, but has to choose another one. */
function isOutdated(item: PaletteItem): boolean {
  if (!(item instanceof BlockItem) || !item.block) return false;
  const fields = item.block.getDescendants(false).flatMap((block) => [...block.getFields()]);
  return fields.some((field) => field instanceof FieldVariable && field.isOutdated());
}
