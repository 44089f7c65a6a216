import * as Blockly from "blockly/core";
import type { CullingWorkspace } from "./culling.ts";
import { endShift, isShifted, shift } from "./shift.ts";

/** How far the view moves before somebody looks whether the drawing reaches on, in pixels; it always reaches farther. */
const REACH = 60;
/** How far the drawing is moved as one picture: what lies much farther outside its edges the browser leaves out. */
const FAR = 3000;
/** How many times larger or smaller a picture is shown before it is drawn anew. */
const LARGEST = 2;
const SMALLEST = 0.4;
/** Rest after which it is drawn where it stands, in milliseconds. */
const REST = 120;

interface Place {
  x: number;
  y: number;
  scale: number;
}

interface Glide {
  /** Where the layers are drawn, and where they are to be seen. */
  drawn: Place;
  seen: Place;
  /** From where the drawing was completed last, and how far it reaches beyond the view from there, in pixels. */
  looked: Place;
  reach: number;
  frame: number;
  timer: ReturnType<typeof setTimeout> | undefined;
}

function stopWaiting(glide: Glide): void {
  cancelAnimationFrame(glide.frame);
  clearTimeout(glide.timer);
}

/** The rest counts from the next frame, so that slow frames do not end a scroll that goes on. */
function settleLater(workspace: Blockly.WorkspaceSvg, glide: Glide): void {
  stopWaiting(glide);
  glide.frame = requestAnimationFrame(() => {
    glide.timer = setTimeout(() => settle(workspace), REST);
  });
}

const glides = new WeakMap<Blockly.WorkspaceSvg, Glide>();
/** The workspace whose scrolling is under way. */
let scrolling: Blockly.WorkspaceSvg | null = null;

/** The library's scroll bar with the members that place its handle. */
interface Bar {
  workspace: Blockly.WorkspaceSvg;
  handlePosition: number;
  svgHandle: SVGElement;
  positionAttribute_: "x" | "y";
  outerSvg: SVGSVGElement;
  setHandlePosition(position: number): void;
}

/** Where the handle is drawn while its bar is moved instead. */
const shiftedBars = new Map<Bar, number>();

/** Moves the whole bar, of which only the handle can be seen. */
function shiftBar(bar: Bar, position: number): void {
  const drawn = shiftedBars.get(bar) ?? bar.handlePosition;
  shiftedBars.set(bar, drawn);
  bar.handlePosition = position;
  const way = position - drawn;
  if (bar.positionAttribute_ === "x") shift(bar.outerSvg, way, 0);
  else shift(bar.outerSvg, 0, way);
}

/** Puts the handles where they are seen; the bars stay ready to move while scrolling goes on. */
function drawBars(workspace: Blockly.WorkspaceSvg): void {
  for (const bar of shiftedBars.keys()) {
    if (bar.workspace !== workspace) continue;
    bar.svgHandle.setAttribute(bar.positionAttribute_, String(bar.handlePosition));
    if (scrolling === workspace) {
      shiftedBars.set(bar, bar.handlePosition);
      shift(bar.outerSvg, 0, 0);
    } else {
      shiftedBars.delete(bar);
      endShift(bar.outerSvg);
    }
  }
}

/** Notes whether the drawing reaches beyond the edges of the view, as it should. */
export function noteMargin(workspace: Blockly.WorkspaceSvg, isDrawn: boolean): void {
  const glide = glides.get(workspace);
  if (glide) Object.assign(glide, { looked: glide.seen, reach: isDrawn ? REACH : 0 });
}

/** Whether this call comes from a step of scrolling. */
export const isScrolling = (workspace: Blockly.WorkspaceSvg): boolean => scrolling === workspace;

/** Whether the drawing still stands elsewhere than it is seen, as it does until scrolling rests. */
export function isGliding(workspace: Blockly.WorkspaceSvg): boolean {
  const glide = glides.get(workspace);
  return !!glide && (glide.seen.x !== glide.drawn.x || glide.seen.y !== glide.drawn.y || isStretched(workspace));
}

/** Whether the drawing is seen in another size until zooming rests. */
export function isStretched(workspace: Blockly.WorkspaceSvg): boolean {
  const glide = glides.get(workspace);
  return !!glide && glide.seen.scale !== glide.drawn.scale;
}

/** How the picture must be moved and stretched to show that place; null where it is time to draw it anew. */
function wayTo({ drawn, seen }: Glide, { x, y, scale }: Place): Place | null {
  const stretch = scale / drawn.scale;
  const way = { x: x - stretch * drawn.x, y: y - stretch * drawn.y, scale: stretch };
  if (scale !== seen.scale) return stretch >= SMALLEST && stretch <= LARGEST ? way : null;
  return Math.abs(way.x) <= FAR && Math.abs(way.y) <= FAR ? way : null;
}

/** Whether all that can be seen from a place is drawn. Only a quick zoom may see less until it rests. */
function isFilled(workspace: Blockly.WorkspaceSvg, { looked, reach }: Glide, place: Place): boolean {
  const { width, height } = workspace.getCachedParentSvgSize();
  const stretch = place.scale / looked.scale;
  const way = { x: place.x - stretch * looked.x, y: place.y - stretch * looked.y };
  const fills = (start: number, length: number) =>
    start <= stretch * reach && start + stretch * (length + reach) >= length;
  return fills(way.x, width) && fills(way.y, height);
}

/** Draws the layers where they are seen, for whoever measures or presses now. */
export function settle(workspace: Blockly.WorkspaceSvg): void {
  const glide = glides.get(workspace);
  if (!glide || !isShifted(workspace.getParentSvg())) return;
  workspace.translate(glide.seen.x, glide.seen.y);
  workspace.resizeContents();
}

/** Runs `scroll`, during which the drawing may be moved as a whole: that costs the browser no drawing. */
export function gliding(workspace: Blockly.WorkspaceSvg, scroll: () => void): void {
  scrolling = workspace;
  try {
    scroll();
  } finally {
    scrolling = null;
  }
}

/** Shows the drawing elsewhere instead of drawing it there, if that is enough for now. */
export function glideTo(workspace: Blockly.WorkspaceSvg, x: number, y: number): boolean {
  // Places under the pointer are counted from the drawing, which stands elsewhere from now on.
  workspace.updateInverseScreenCTM();
  const glide = glides.get(workspace);
  const place = { x, y, scale: workspace.scale };
  const way = glide && scrolling === workspace ? wayTo(glide, place) : null;
  const isSharp = place.scale === glide?.drawn.scale;
  const isZooming = place.scale !== glide?.seen.scale;
  if (glide && way && (isSharp || isZooming || isFilled(workspace, glide, place))) {
    glide.seen = place;
    shift(workspace.getParentSvg(), way.x, way.y, way.scale);
    settleLater(workspace, glide);
    if (isSharp && !isFilled(workspace, glide, place))
      (workspace as unknown as CullingWorkspace).renderVisibleTopBlocks();
    workspace.maybeFireViewportChangeEvent();
    return true;
  }
  if (glide) {
    stopWaiting(glide);
    drawBars(workspace);
  }
  return false;
}

/** The layers were drawn there, from where they can glide on. */
export function glideFrom(workspace: Blockly.WorkspaceSvg, x: number, y: number): void {
  if (workspace.isFlyout) return;
  const drawing = workspace.getParentSvg();
  const place = { x, y, scale: workspace.scale };
  const next: Glide = { drawn: place, seen: place, looked: place, reach: 0, frame: 0, timer: undefined };
  glides.set(workspace, next);
  if (scrolling === workspace) {
    shift(drawing, 0, 0);
    settleLater(workspace, next);
  } else endShift(drawing);
}

export function endGlide(workspace: Blockly.WorkspaceSvg): void {
  const glide = glides.get(workspace);
  if (glide) stopWaiting(glide);
  glides.delete(workspace);
  for (const bar of shiftedBars.keys()) if (bar.workspace === workspace) shiftedBars.delete(bar);
}

export function installGlide(): void {
  /** The point stays where it is. Like the library's own, but without asking the page where the drawing stands. */
  Blockly.WorkspaceSvg.prototype.zoom = function (x, y, amount) {
    const { maxScale, minScale, scaleSpeed } = this.options.zoomOptions;
    // A bound of 0 is none.
    const scale = Math.min(maxScale || Infinity, Math.max(minScale || 0, this.scale * scaleSpeed ** amount));
    const growth = scale / this.scale;
    if (growth === 1) return;
    const { absoluteLeft, absoluteTop } = this.getMetrics();
    // The change of scale takes the place of the view in the drawing off again.
    this.scrollX = x - growth * (x - this.scrollX - absoluteLeft);
    this.scrollY = y - growth * (y - this.scrollY - absoluteTop);
    this.setScale(scale);
  };

  const bar = Blockly.Scrollbar.prototype as unknown as Bar;
  const { setHandlePosition } = bar;
  bar.setHandlePosition = function (position) {
    if (scrolling === this.workspace && !scrolling.isFlyout) shiftBar(this, position);
    else setHandlePosition.call(this, position);
  };

  // A press must find the blocks where the library believes them.
  document.addEventListener(
    "pointerdown",
    () => {
      for (const workspace of Blockly.common.getAllWorkspaces()) {
        if (workspace instanceof Blockly.WorkspaceSvg) settle(workspace);
      }
    },
    true,
  );
}
