import { Signal } from "#widgets/hook-point.ts";
import type { PickerColor } from "./colors/convert.ts";
import type { BoundingBoxTool } from "./tools/bounding-box/bounding-box-tool.ts";
import type { MoveTool } from "./tools/bounding-box/move-tool.ts";
import type { ScaleTool } from "./tools/bounding-box/scale-tool.ts";
import type { SelectionBoxTool } from "./tools/selection-box-tool.ts";

/** Tools that select have both members, those that draw shapes and texts only the first. */
export interface PaintTool extends paper.Tool {
  readonly boundingBoxTool?: BoundingBoxTool;
  readonly selectionBoxTool?: SelectionBoxTool;
}

/** The vector library's scope, `paper`. */
type Scope = Omit<paper.PaperScope, "PaperScript" | "tool" | "tools"> & { tool: PaintTool; tools: PaintTool[] };

/** A drag of the move or the scale tool. */
export type ToolGesture = { event: paper.ToolEvent } & (
  | { kind: "move"; tool: MoveTool }
  | { kind: "scale"; tool: ScaleTool }
);

/** The colour picker that has just opened. All functions work on the colour that it edits. */
export interface OpenedColourPicker {
  element: HTMLElement;
  channel: "fill" | "stroke";
  getColour(): string | null;
  setColour(colour: string): void;
  /** Does what moving the sliders does. They know more than the colour: that of white is any. */
  setSliders(sliders: PickerColor): void;
  /** Calls the listener now and whenever the sliders stand elsewhere. */
  followSliders(listener: (sliders: PickerColor) => void): void;
}

type DragHandler = (event: paper.ToolEvent) => void;

/** What the editor computes for itself and for add-ons. */
export interface PaintHelpers {
  highlightBoundsOf(item: paper.Item, grow?: number): paper.Path;
  findLayerMarked(mark: string): paper.Layer | undefined;
  /** How far things can be dragged. */
  getActionBounds(isBitmap: boolean): paper.Rectangle;
  /** Lets a layer be drawn from a picture of it while nothing in it changes. */
  bufferLayer(layer: paper.Layer): void;
  readonly artBoardBounds: paper.Rectangle;
  readonly artBoardCenter: paper.Point;
}

let scope: Scope | null = null;
let helpers: PaintHelpers | null = null;

/**
 * Where add-ons take part in the paint editor. Importing this does not load the vector library.
 */
export const paintHooks = {
  /** The vector library's scope while a paint editor is mounted. */
  scope: (): Scope | null => scope,
  /** Null while no paint editor is mounted. */
  get helpers(): PaintHelpers | null {
    return helpers;
  },
  /** Handlers that add-ons put in the place of a tool's own. They run with the tool as `this`. */
  toolHooks: {
    /** Read by the scale tool at every drag; `next` goes on to `paintSnap`, or to the tool's own drag. */
    paintSkew: null as ((this: ScaleTool, event: paper.ToolEvent, next: DragHandler) => void) | null,
    paintSnap: null as ((this: ScaleTool, event: paper.ToolEvent) => void) | null,
    /** Read by the move tool at the press, for the whole gesture. */
    paintMove: null as ((this: MoveTool, event: paper.ToolEvent) => void) | null,
  },
  /** After the tool's own press, before each step of its drag, and before its own release. */
  toolDown: new Signal<ToolGesture>(),
  toolDrag: new Signal<ToolGesture>(),
  toolUp: new Signal<ToolGesture>(),
  /** Before another costume is opened, and when it is there and the view has its size. */
  costumeLoading: new Signal<void>(),
  costumeLoaded: new Signal<void>(),
  /** Around every recording of the drawing. */
  guidesRemoved: new Signal<void>(),
  guidesRestored: new Signal<void>(),
  /** After undo or redo has brought a drawing back. */
  snapshotRestored: new Signal<void>(),
  colourPickerOpened: new Signal<OpenedColourPicker>(),
  /** A paint editor is leaving the page, for good. */
  closed: new Signal<void>(),
};

/** For the canvas: says what is mounted. */
export function setMounted(mounted: { scope: Scope; helpers: PaintHelpers } | null): void {
  scope = mounted?.scope ?? null;
  helpers = mounted?.helpers ?? null;
  if (!mounted) paintHooks.closed.send();
}

/** Add-ons take out what they show among the drawing. Layers of their own can stay: they are not recorded. */
export function withoutGuides<Result>(act: () => Result): Result {
  paintHooks.guidesRemoved.send();
  try {
    return act();
  } finally {
    paintHooks.guidesRestored.send();
  }
}
