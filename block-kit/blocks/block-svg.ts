import * as Blockly from "blockly/core";
import type { Gesture } from "../drag/gesture.ts";
import type { CommentOfKit } from "../events-comment.ts";
import { kit } from "../kit.ts";
import { closeMenuOf } from "../menus/context-menu.ts";
import { showBlockMenu } from "../menus/index.ts";
import { defaultGeometry, type Geometry } from "../render/geometry.ts";
import { HAT_HEIGHT, type Hat, type Shape } from "../render/outline.ts";
import type { UnreadRows } from "../script-text.ts";
import { forgetToDraw, installSorting, setParentQuietly } from "../seams.ts";
import { type Concealed, copyDrawing } from "../workspace/rows.ts";
import { blocksIn, isBuilding, isStill, measureScript } from "./build.ts";
import { ConnectionChecker, KitConnection, movingWhole } from "./connection.ts";
import { installHeadlessBlocks } from "./headless.ts";
import type { BlockArgument, BlockJson } from "./json.ts";
import { interpolate, jsonInit } from "./json-init.ts";
import { isMouth } from "./kept.ts";
import { rememberOrder } from "./order.ts";
import { withDefinition } from "./placeholder.ts";
import { installTooltips, takeListeners } from "./tooltips.ts";
import { forgetStandIn, installReading, readAll } from "./unread.ts";
import { bumpArrivals, markStale, takeArrivals, updateLocations } from "./upkeep.ts";
import { installWrapping } from "./wrapping.ts";

declare module "../kit.ts" {
  interface Kit {
    BlockSvg: typeof BlockSvg & Geometry;
    selectAgain: typeof selectAgain;
  }
}

/** The block that the library is drawing at this moment. */
let drawing: BlockSvg | null = null;

/** A block as the kit draws it: four colours of its own, and a shape that follows the live geometry. */
export class BlockSvg extends Blockly.BlockSvg {
  declare colour_: string;
  declare colourSecondary_: string;
  declare colourTertiary_: string;
  declare colourQuaternary_: string;
  declare outputShape_: Shape;
  /** 1 hexagonal, 2 round; anything else has straight edges. */
  declare edgeShape_: Shape | null;
  declare startHat_: boolean;
  /** Event hats of this block wear ears. */
  declare CAT_BLOCKS: boolean | undefined;
  declare category_: string | null;
  declare checkboxInFlyout_: boolean;
  declare defaultExtensionColors_: boolean;
  /** Made while the workspace drew nothing: the script waits until it comes into view. */
  declare deferredRenderPending_: boolean;
  /** The commands for which it stands, since they are not read yet. */
  declare unread_: UnreadRows | null;
  /** Guessed height of a script that was not drawn yet. */
  declare roughHeight_: number | undefined;
  /** Has its size and place, though perhaps it is not drawn yet; noted on the first block of a script. */
  declare isMeasured_: boolean;
  /** What of it is not in the page, since it is far from the view, and the elements that wait to come back. */
  declare concealed_: Concealed;
  declare stash_: DocumentFragment | null;
  /** Where a free block stood before it went into a marker. */
  declare borrowedFrom_: Blockly.utils.Coordinate | null;
  /** Has to be drawn anew, not only blocks inside or below it. */
  declare isChanged_: boolean;
  /** Parts of it, or of blocks inside or below it, have to be told their places. */
  declare isStale_: boolean;
  /** Where its parts were last told that they are. */
  declare seenAt_: Blockly.utils.Coordinate | null;
  /** The script hangs at the pointer; noted on its first block. */
  declare isDragged_: boolean;
  declare comment: CommentOfKit | null;
  declare setCommentText: (text: string | null, id?: string, x?: number, y?: number, minimized?: boolean) => void;
  /** The stored mutation of a block whose definition has none. */
  declare storedMutation_: Element | null;
  /** Of the block "stop": makes or removes the connection for what follows. */
  declare followOption_: (next: boolean) => void;

  getId(): string {
    return this.id;
  }

  /** For the library, which takes whatever a bubble belongs to for a field. */
  getSourceBlock(): this {
    return this;
  }

  getCategory(): string | null {
    return this.category_;
  }

  hatStyle(): Hat {
    const begins = this.nextConnection && !this.previousConnection && !this.outputConnection;
    if (!this.startHat_ && !begins) return "none";
    if (this.type === "procedures_definition") return "define";
    // The palette goes with its code area.
    const { catBlocks_ } = (this.workspace.targetWorkspace ?? this.workspace) as { catBlocks_?: boolean };
    return (this.CAT_BLOCKS ?? catBlocks_) ? "ears" : "event";
  }

  override getColour(): string {
    return this.colour_;
  }

  override getColourSecondary(): string {
    return this.colourSecondary_;
  }

  override getColourTertiary(): string {
    return this.colourTertiary_;
  }

  /** A missing colour takes the one before it. */
  override setColour(primary: string | number, secondary?: string, tertiary?: string, quaternary?: string): void {
    this.colour_ = String(primary);
    this.colourSecondary_ = secondary || this.colour_;
    this.colourTertiary_ = tertiary || this.colourSecondary_;
    this.colourQuaternary_ = quaternary || this.colourTertiary_;
    if (this.initialized) this.updateColour();
  }

  /** Every painting of a block passes through `updateColour`, which may be wrapped. */
  override applyColour(): void {
    this.updateColour();
  }

  /** Paints from the four colour fields. */
  updateColour(): void {
    super.applyColour();
  }

  /** In which its empty slots are painted. */
  slotColour(): string {
    return this.colourTertiary_;
  }

  usesDefaultExtensionColors(): boolean {
    return this.defaultExtensionColors_;
  }

  /** Body of the block, with its `fill` and `stroke`. */
  get svgPath_(): SVGElement {
    return this.pathObject.svgPath;
  }

  get isShadow_(): boolean {
    return this.isShadow();
  }

  setCheckboxInFlyout(flag: boolean): void {
    this.checkboxInFlyout_ = flag;
  }

  protected override doInit_(): void {
    takeListeners(this.pathObject.svgPath);
    super.doInit_();
  }

  override makeConnection_(type: number): KitConnection {
    // The library refuses ids with the mark that it gives its connections; stored ids may have any form.
    const { id } = this;
    this.id = id.replaceAll("_connection", "");
    try {
      return new KitConnection(this, type);
    } finally {
      this.id = id;
    }
  }

  override setParent(parent: this | null): void {
    if (isBuilding()) {
      setParentQuietly(this, parent);
      parent?.getSvgRoot().append(this.getSvgRoot());
      return;
    }
    for (const script of [this, parent]) if (script) readAll(this.workspace, script.getRootBlock());
    const former = this.getParent();
    // A marker only borrows a free block: it stands exactly where it stood when the marker goes.
    if (parent?.isInsertionMarker() && !former) this.borrowedFrom_ = this.getRelativeToSurfaceXY();
    // The place is a sum over the parents, so it is read while there still are any.
    const borrowed = former?.isInsertionMarker() ? this.borrowedFrom_ : null;
    const place = !parent && former ? (borrowed ?? this.getRelativeToSurfaceXY()) : null;
    this.shareRest(former?.getRootBlock(), parent?.getRootBlock());
    super.setParent(parent);
    if (place) this.translate(place.x, place.y);
    for (const touched of [former, parent]) {
      if (!touched) continue;
      touched.isChanged_ = true;
      // The stack in its mouth has another height.
      const around = touched.getSurroundParent();
      if (around) around.isChanged_ = true;
    }
  }

  /** Where a script is not all drawn yet, neither part of it is that the change leaves or makes. */
  private shareRest(former?: BlockSvg, next?: BlockSvg): void {
    for (const [from, to] of [
      [former, this],
      [this as BlockSvg, next],
    ]) {
      if (!from?.deferredRenderPending_ || !to) continue;
      measureScript(from);
      to.deferredRenderPending_ = to.isMeasured_ = true;
    }
  }

  override queueRender(): Promise<void> {
    if (isBuilding() || !this.initialized) return Promise.resolve();
    this.isChanged_ = true;
    return super.queueRender();
  }

  /**
   * The library draws through here, children first. It also asks all blocks above a changed one, of which only that
   * changes which holds it, and the first of the script, by which others know that something has changed.
   */
  override renderEfficiently(): void {
    if (!this.isChanged_ && this.getParent()) return;
    const { width, height } = this;
    const outer = drawing;
    drawing = this;
    try {
      this.render(false);
    } finally {
      drawing = outer;
    }
    this.isChanged_ = false;
    markStale(this);
    const around = width === this.width && height === this.height ? null : this.getSurroundParent();
    if (around) around.isChanged_ = true;
  }

  override updateComponentLocations(origin: Blockly.utils.Coordinate): void {
    updateLocations(this, origin);
  }

  override moveBy(dx: number, dy: number, reason?: string[]): void {
    movingWhole(() => super.moveBy(dx, dy, reason));
  }

  /** The library would mark every block of the script, for which the first one can stand. */
  override setDragging(dragging: boolean): void {
    const { draggingConnections } = Blockly.common;
    this.isDragged_ = dragging;
    draggingConnections.length = 0;
    if (dragging)
      for (const block of this.getDescendants(false)) draggingConnections.push(...block.getConnections_(true));
    this.getSvgRoot().classList.toggle("blocklyDragging", dragging);
  }

  /** Only notes the place: the surface that carries the script moves as one picture. */
  override moveDuringDrag(place: Blockly.utils.Coordinate): void {
    this.relativeCoords = place;
  }

  /** Draws a dragged script where it has come to, and tells its parts. */
  settleDrag(): void {
    const place = this.getRelativeToSurfaceXY();
    this.isDragged_ = false;
    this.translate(place.x, place.y);
    this.updateComponentLocations(place);
  }

  /** Whoever is disabled looks so himself; blocks inside him do not. */
  override updateDisabled(): void {
    if (this.initialized && this.getSvgRoot().classList.contains("blocklyDisabled") === this.isEnabled()) {
      this.applyColour();
    }
  }

  /** Draws the block now, with all whose size depends on it; `width` and `height` hold afterwards. */
  override render(_bubble?: boolean): void {
    if (drawing === this) {
      super.renderEfficiently();
      return;
    }
    if (!this.initialized) this.initSvg();
    super.render();
  }

  /** A marker gives back what it wraps; the library only thinks of the blocks behind it. */
  override unplug(heal?: boolean): void {
    const inside = this.isInsertionMarker_ && heal ? this.wrappedBlock() : null;
    const above = this.previousConnection?.targetConnection;
    if (inside) inside.previousConnection.disconnect();
    super.unplug(heal);
    if (inside && above) inside.previousConnection.connect(above);
  }

  private wrappedBlock(): BlockSvg | null {
    const mouth = this.inputList.find(isMouth);
    return (mouth?.connection?.targetBlock() as BlockSvg | null) ?? null;
  }

  /** Makes it the selected block. */
  override select(): void {
    Blockly.getFocusManager().focusNode(this);
  }

  override onNodeFocus(): void {
    super.select();
  }

  override dispose(heal = false, animate = false): void {
    (this.workspace.currentGesture_ as unknown as Gesture | null | undefined)?.letGoOf(this);
    // Events tell of all that goes; clearing a workspace needs none.
    if (!this.workspace.isClearing || kit.Events.isEnabled()) readAll(this.workspace, this.getRootBlock());
    const manager = Blockly.getFocusManager();
    const focused = manager.getFocusedNode();
    // The library would select a neighbour, which a second press of Delete would take away too.
    if (focused && focused !== this.workspace && this.getSvgRoot().contains(focused.getFocusableElement())) {
      manager.focusNode(this.workspace);
    }
    super.dispose(heal, animate);
  }

  showContextMenu_(event: Event): void {
    showBlockMenu(this, event);
  }

  override showContextMenu(event: Event): void {
    this.showContextMenu_(event);
  }

  /** Takes away everything inside and below too, in a loop, since stacks may be very long. */
  override disposeInternal(): void {
    const all = blocksIn<BlockSvg>(this);
    for (const block of all) block.disposing = true;
    for (const block of all.reverse()) {
      closeMenuOf(block);
      if (block.unread_) forgetStandIn(block);
      block.childBlocks_.length = 0;
      Blockly.BlockSvg.prototype.disposeInternal.call(block);
      forgetToDraw(block);
    }
  }

  bumpNeighbours_(arrived = takeArrivals(this.getRootBlock())): void {
    bumpArrivals(this.getRootBlock(), arrived);
  }

  /** Pushes overlapping scripts apart after a drop. */
  override bumpNeighbours(): void {
    // Whoever replaces the rest leaves scripts where they are for good.
    const arrived = takeArrivals(this.getRootBlock());
    if (!isStill()) this.bumpNeighbours_(arrived);
  }

  setConnectionsHidden(hidden: boolean): void {
    this.setConnectionTracking(!hidden);
  }

  /** From the places that drawing has noted, without reading the page. */
  override getRelativeToSurfaceXY(): Blockly.utils.Coordinate {
    if (this.getParent()) {
      const root = this.getRootBlock();
      if (root.deferredRenderPending_) measureScript(root);
    }
    let [x, y] = [0, 0];
    for (let block: BlockSvg | null = this; block; block = block.getParent()) {
      x += block.relativeCoords.x;
      y += block.relativeCoords.y;
    }
    return new Blockly.utils.Coordinate(x, y);
  }

  /** Size with all blocks below. */
  override getHeightWidth(): { height: number; width: number } {
    const root = this.getRootBlock();
    if (root.deferredRenderPending_) measureScript(root);
    const notch = kit.BlockSvg.NOTCH_HEIGHT;
    let { height, width } = this;
    for (let next = this.getNextBlock(); next; next = next.getNextBlock()) {
      height += next.height - notch;
      width = Math.max(width, next.width);
    }
    return { height, width };
  }

  /** How far the hat stands above the block's place, which is the corner of its body. */
  hatHeight(): number {
    return HAT_HEIGHT[this.hatStyle()];
  }

  override getBoundingRectangle(): Blockly.utils.Rect {
    const box = super.getBoundingRectangle();
    box.top -= this.hatHeight();
    return box;
  }

  /** Itself first, containers before contents. */
  override getDescendants(ordered: boolean): this[] {
    readAll(this.workspace, this.getRootBlock());
    return blocksIn(this, ordered);
  }

  /** A copy of the whole drawing, wherever the view is. */
  copyDrawing(): SVGGElement {
    return copyDrawing(this);
  }

  override jsonInit(json: BlockJson): void {
    jsonInit(this, json);
  }

  /** Adds the texts, fields and inputs of one message. */
  interpolate_(message: string, args: readonly BlockArgument[], align?: string): void {
    interpolate(this, message, args, align);
  }
}

// On the prototype, since a definition's `init` runs before the class's own initialisers would.
Object.assign(BlockSvg.prototype, {
  edgeShape_: null,
  startHat_: false,
  category_: null,
  checkboxInFlyout_: false,
  defaultExtensionColors_: false,
  deferredRenderPending_: false,
  unread_: null,
  isMeasured_: false,
  concealed_: "",
  stash_: null,
  borrowedFrom_: null,
  isChanged_: true,
  isStale_: true,
  seenAt_: null,
  isDragged_: false,
  comment: null,
  storedMutation_: null,
  mutationToDom(this: BlockSvg) {
    return this.storedMutation_;
  },
  domToMutation(this: BlockSvg, mutation: Element) {
    this.storedMutation_ = mutation;
  },
});

/** Selects what was selected when the focus left the workspace, if that is still there. */
function selectAgain(workspace: Blockly.WorkspaceSvg): void {
  const node = Blockly.FocusableTreeTraverser.findFocusedNode(workspace);
  if (node && Blockly.isSelectable(node)) Blockly.getFocusManager().focusNode(node);
}

/** Puts the class behind every block that a workspace makes, and the geometry on it. */
export function installBlocks(): void {
  Blockly.registry.register(
    Blockly.registry.Type.CONNECTION_CHECKER,
    Blockly.registry.DEFAULT,
    ConnectionChecker,
    true,
  );
  installWrapping();
  installHeadlessBlocks();
  kit.BlockSvg = Object.assign(BlockSvg, structuredClone(defaultGeometry));
  kit.selectAgain = selectAgain;
  Blockly.WorkspaceSvg.prototype.newBlock = function (type: string, id?: string) {
    const block = withDefinition(type, () => new kit.BlockSvg(this, type, id));
    rememberOrder(block);
    return block;
  };
  installReading();
  installSorting();
  installTooltips();
}
