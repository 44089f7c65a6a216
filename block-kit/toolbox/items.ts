import * as Blockly from "blockly/core";
import { wrapText } from "#runtime/util/wrap-text.ts";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { baselineShift, textWidth } from "../render/text-width.ts";
import type { PaletteEntry } from "./contents.ts";

const { dom, Svg, parsing } = Blockly.utils;
const draw = dom.createSvgElement;

/** What the palette lays out below one another. Sizes are in workspace units. */
export interface PaletteItem {
  readonly height: number;
  /** Puts the item's upper corner there: the right one in right-to-left palettes. */
  moveTo(x: number, y: number): void;
  dispose(): void;
}

export interface PaletteButton {
  callbackData_: string | null;
  getTargetWorkspace(): Blockly.WorkspaceSvg;
}

const CHECKBOX_SIZE = 20;
const CHECKBOX_SPACE = 12;
const BUTTON_HEIGHT = 40;
const LABEL_HEIGHT = 30;
const LINE_HEIGHT = 22;

/** Labels grow with the texts on blocks. */
const growth = (): number => kit.BlockSvg.TEXT_HEIGHT / 16;

const place = (group: SVGElement, x: number, y: number) => group.setAttribute("transform", `translate(${x}, ${y})`);

/** Ticked while the reporter beside it is shown on the stage. */
export class Checkbox {
  private readonly group: SVGGElement;
  private checked = false;

  constructor(
    private readonly block: BlockSvg,
    checked: boolean,
    onToggle: (checked: boolean) => void,
  ) {
    this.group = draw(Svg.G, { class: "blocklyFlyoutCheckbox" }, block.workspace.getCanvas());
    draw(Svg.RECT, { width: CHECKBOX_SIZE, height: CHECKBOX_SIZE, rx: 4, ry: 4 }, this.group);
    draw(Svg.PATH, { d: "M 5.5 10.5 l 3 3 l 6 -6.5" }, this.group);
    this.group.addEventListener("pointerdown", (event) => event.stopPropagation());
    this.group.addEventListener("click", () => onToggle(!this.checked));
    this.show(checked);
  }

  moveTo(x: number, y: number): void {
    place(this.group, this.block.RTL ? x - CHECKBOX_SIZE : x, y);
  }

  /** Draws it ticked or empty, and tells whether that is a change. */
  show(checked: boolean): boolean {
    const changed = checked !== this.checked;
    this.checked = checked;
    this.group.classList.toggle("checked", checked);
    return changed;
  }

  dispose(): void {
    this.group.remove();
  }
}

/**
 * A block of the palette, with a checkbox when it can be shown on the stage. One of many that look alike is made when it
 * comes near the view, or when somebody asks for it.
 */
export class BlockItem implements PaletteItem {
  /** Null while it is not made yet. */
  block: BlockSvg | null = null;
  checkbox: Checkbox | null = null;
  isComplete = false;
  /** Made already, and as high as this one. */
  likeness: BlockItem | null = null;
  /** The opcode of a reporter that differs from its neighbours in nothing but the name; null for other blocks. */
  readonly kind: string | null;
  private x = 0;
  private y = 0;

  constructor(
    private readonly element: Element,
    private readonly workspace: Blockly.WorkspaceSvg,
    private readonly palette: { setCheckboxState(id: string, checked: boolean): void },
  ) {
    const type = element.getAttribute("type") ?? "";
    this.kind = type === "data_variable" || type === "data_listcontents" ? type : null;
  }

  /** Id of the monitor: that of the block, also where the same block stands a second time. */
  get monitorId(): string {
    return this.element.getAttribute("id") ?? this.block?.id ?? "";
  }

  make(): void {
    this.block ??= kit.Xml.domToBlock(this.element, this.workspace) as BlockSvg;
  }

  /** Makes what is missing of it. */
  complete(): void {
    if (this.isComplete) return;
    this.isComplete = true;
    this.make();
    if (!this.block?.checkboxInFlyout_) return;
    this.checkbox = new Checkbox(this.block, kit.isMonitored?.(this.monitorId) ?? false, (checked) =>
      this.palette.setCheckboxState(this.monitorId, checked),
    );
  }

  /** Goes where the layout has already placed it. */
  moveBack(): void {
    this.moveTo(this.x, this.y);
  }

  touches(top: number, bottom: number): boolean {
    return this.y <= bottom && this.y + this.height >= top;
  }

  get height(): number {
    const { block, likeness } = this;
    // Thousands would take long to measure.
    if (likeness && (!block || block.deferredRenderPending_)) return likeness.height;
    return block ? block.hatHeight() + block.getHeightWidth().height : 0;
  }

  moveTo(x: number, y: number): void {
    this.x = x;
    this.y = y;
    const { block, checkbox } = this;
    if (!block) return;
    const side = block.RTL ? -1 : 1;
    const indent = block.checkboxInFlyout_ ? side * (CHECKBOX_SIZE + CHECKBOX_SPACE) : 0;
    const now = block.getRelativeToSurfaceXY();
    const top = y + block.hatHeight();
    if (now.x !== x + indent || now.y !== top) block.moveBy(x + indent - now.x, top - now.y);
    checkbox?.moveTo(x, y + (this.height - CHECKBOX_SIZE) / 2);
  }

  dispose(): void {
    this.checkbox?.dispose();
    this.block?.dispose(false, false);
  }
}

/** A text by itself: the name of a category, or a label inside it. */
export class LabelItem implements PaletteItem {
  height = LABEL_HEIGHT * growth();
  private readonly group: SVGGElement;
  private readonly label: SVGTextElement;
  private readonly text: string;
  private room = Number.POSITIVE_INFINITY;

  constructor(workspace: Blockly.WorkspaceSvg, text: string) {
    this.group = draw(Svg.G, { class: "blocklyFlyoutLabel" }, workspace.getCanvas());
    const anchor = workspace.RTL ? "end" : "start";
    this.label = draw(
      Svg.TEXT,
      { class: "blocklyFlyoutLabelText", y: 21 * growth(), "text-anchor": anchor },
      this.group,
    );
    this.text = parsing.replaceMessageReferences(text);
    this.label.textContent = this.text;
  }

  /** Goes on in another line where the palette ends. */
  wrap(room: number): void {
    if (room === this.room) return;
    this.room = room;
    const lines = wrapText(this.text, room, (line) => textWidth(this.label, line));
    this.height = (LABEL_HEIGHT + (lines.length - 1) * LINE_HEIGHT) * growth();
    this.label.replaceChildren(
      ...lines.map((line, i) => {
        const span = draw(Svg.TSPAN, { x: 0, dy: i && LINE_HEIGHT * growth() });
        span.textContent = line;
        return span;
      }),
    );
  }

  moveTo(x: number, y: number): void {
    place(this.group, x, y);
  }

  dispose(): void {
    this.group.remove();
  }
}

/** A button that runs what is registered for its key on the palette's workspace. */
export class ButtonItem implements PaletteItem, PaletteButton {
  readonly height = BUTTON_HEIGHT;
  readonly callbackData_: string | null;
  private readonly group: SVGGElement;
  private readonly width: number;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    { text, callbackKey, callbackData }: Extract<PaletteEntry, { kind: "button" }>,
  ) {
    this.callbackData_ = callbackData;
    this.group = draw(Svg.G, { class: "blocklyFlyoutButton" }, workspace.getCanvas());
    const back = draw(Svg.RECT, { class: "blocklyFlyoutButtonBackground", height: BUTTON_HEIGHT, rx: 6 }, this.group);
    const label = draw(Svg.TEXT, { class: "blocklyText", "text-anchor": "middle" }, this.group);
    label.textContent = parsing.replaceMessageReferences(text);
    this.width = textWidth(label, label.textContent) + 32;
    back.setAttribute("width", String(this.width));
    label.setAttribute("y", String(BUTTON_HEIGHT / 2 + baselineShift(label)));
    label.setAttribute("x", String(this.width / 2));
    this.group.addEventListener("pointerdown", (event) => event.stopPropagation());
    this.group.addEventListener("click", () => this.press(callbackKey));
  }

  getTargetWorkspace(): Blockly.WorkspaceSvg {
    return this.workspace.targetWorkspace as Blockly.WorkspaceSvg;
  }

  moveTo(x: number, y: number): void {
    place(this.group, this.workspace.RTL ? x - this.width : x, y);
  }

  dispose(): void {
    this.group.remove();
  }

  private press(key: string): void {
    const target = this.getTargetWorkspace();
    const registered = key.replace(/^CREATE_/, "MAKE_A_");
    for (const name of [key, registered]) {
      const callback = this.workspace.getButtonCallback(name) ?? target.getButtonCallback(name);
      if (!callback) continue;
      callback(this as unknown as Blockly.FlyoutButton);
      return;
    }
  }
}

/** The heading of a category, with a button that tells whether its device is connected. */
export class CategoryItem extends LabelItem {
  private readonly status: SVGImageElement | null = null;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    readonly entry: Extract<PaletteEntry, { kind: "category" }>,
  ) {
    super(workspace, entry.text);
    const { statusOf } = entry;
    if (!statusOf) return;
    this.status = draw(Svg.IMAGE, { class: "blocklyFlyoutStatus", width: 24, height: 24 }, workspace.getCanvas());
    this.status.addEventListener("pointerdown", (event) => event.stopPropagation());
    this.status.addEventListener("click", () => kit.statusButtonCallback?.(statusOf));
    this.refreshStatus();
  }

  refreshStatus(): void {
    if (!this.status) return;
    const connected = kit.isDeviceConnected?.(this.entry.statusOf as string) ?? false;
    const { pathToMedia } = (this.workspace.targetWorkspace as Blockly.WorkspaceSvg).options;
    this.status.setAttribute("href", `${pathToMedia}${connected ? "status-ready" : "status-not-ready"}.svg`);
    this.status.setAttribute("aria-label", Blockly.Msg[connected ? "DEVICE_CONNECTED" : "DEVICE_NOT_CONNECTED"]);
  }

  /** Also needs the far edge, where the status button stands. */
  override moveTo(x: number, y: number, farEdge = x): void {
    super.moveTo(x, y);
    if (this.status) place(this.status, this.workspace.RTL ? farEdge : farEdge - 24, y + 3);
  }

  override dispose(): void {
    super.dispose();
    this.status?.remove();
  }
}
