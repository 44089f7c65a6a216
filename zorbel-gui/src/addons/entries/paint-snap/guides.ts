import { paintHooks } from "#paint-editor/hooks.ts";
import type { Box, MoveSnap, Place } from "./snap-move.ts";
import type { Axis, ScaleSnap } from "./snap-scale.ts";

// Sizes in pixels of the screen.
const DOT_RADIUS = 4;
const SHADOW_RADIUS = 5.5;

/** The tools leave alone what has these marks. */
const marks = { isHelperItem: true, noSelect: true, noHover: true, zaPaintSnapGuide: true };

/** Shows what a selection has snapped to, for as long as it does. */
export class Guides {
  private shown: paper.Item[] = [];

  clear(): void {
    for (const item of this.shown) item.remove();
    this.shown = [];
  }

  private add(item: paper.Item, look: object): void {
    item.set({ ...look, data: { ...marks }, guide: true, locked: true });
    paintHooks.helpers!.findLayerMarked("isGuideLayer")?.addChild(item);
    this.shown.push(item);
  }

  private line(from: Place, to: Place, strokeColor: string): void {
    const { Path, view } = paintHooks.scope()!;
    const line = new Path({ segments: [from, to].map(({ x, y }) => [x, y]), insert: false });
    this.add(line, { strokeColor, strokeWidth: 1 / view.zoom });
  }

  /** Lines run through all of `reach`. */
  showMove({ kind, item, at, isCenter }: MoveSnap<paper.Item>, reach: Box, color: string): void {
    if (item) this.shown.push(paintHooks.helpers!.highlightBoundsOf(item));
    if (kind === "point") {
      if (!isCenter) this.dot(at, color);
    } else if (kind === "x" || kind === "objectSideX") this.across("x", at.x, reach, color);
    else this.across("y", at.y, reach, color);
  }

  private dot({ x, y }: Place, color: string): void {
    const { Path, view } = paintHooks.scope()!;
    const circle = (radius: number) => new Path.Circle({ center: [x, y], radius: radius / view.zoom, insert: false });
    this.add(circle(SHADOW_RADIUS), { fillColor: "black", opacity: 0.12 });
    this.add(circle(DOT_RADIUS), { fillColor: color });
  }

  private across(axis: Axis, at: number, { left, top, right, bottom }: Box, color: string): void {
    if (axis === "x") this.line({ x: at, y: top }, { x: at, y: bottom }, color);
    else this.line({ x: left, y: at }, { x: right, y: at }, color);
  }

  /** A length is shown twice: beside what has it already, and beside the selection. */
  showScale(axis: Axis, { target }: ScaleSnap, selection: Box, reach: Box, color: string): void {
    if (target.kind === "line") {
      this.across(axis, target.at, reach, color);
      return;
    }
    const [from, to] = axis === "x" ? [selection.left, selection.right] : [selection.top, selection.bottom];
    this.measure(axis, target, target.beside, [0, 3, 5], color);
    this.measure(axis, { from, to }, axis === "x" ? selection.bottom : selection.left, [2, 4.5, 7], color);
  }

  /** A line with a stroke at each end. `steps` lead away from what is measured: widths stand below it, heights before it. */
  private measure(
    axis: Axis,
    { from, to }: { from: number; to: number },
    beside: number,
    [near, middle, far]: [number, number, number],
    color: string,
  ): void {
    const { zoom } = paintHooks.scope()!.view;
    const place = (along: number, step: number) =>
      axis === "x" ? { x: along, y: beside + step / zoom } : { x: beside - step / zoom, y: along };
    for (const end of [from, to]) this.line(place(end, near), place(end, far), color);
    this.line(place(from, middle), place(to, middle), color);
  }
}
