// What keeps a drag in its bounds, and what holding Shift does to it.

import paper from "../paper.ts";

/** The nearest point in a rectangle. */
export const clampPoint = (point: paper.Point, { topLeft, bottomRight }: paper.Rectangle): paper.Point =>
  paper.Point.max(paper.Point.min(point, bottomRight), topLeft);

/** An eighth of a turn: the directions that Shift allows. */
const ANGLE_STEP = Math.PI / 4;

/** The part of a vector that runs in the nearest direction among the multiples of `step`, in radians. */
export function snapToAngle(vector: paper.Point, step = ANGLE_STEP): paper.Point {
  const angle = Math.round(Math.atan2(vector.y, vector.x) / step) * step;
  const direction = new paper.Point(Math.cos(angle), Math.sin(angle));
  return direction.multiply(vector.dot(direction));
}

/** The square that a drag draws: as large as the longer side, beginning at the press. `size` can be negative. */
export function constrainToSquare(
  press: paper.Point,
  current: paper.Point,
): { size: paper.Size; position: paper.Point } {
  const { x, y } = current.subtract(press);
  const side = Math.max(Math.abs(x), Math.abs(y));
  const size = new paper.Size(x < 0 ? -side : side, y < 0 ? -side : side);
  return { size, position: press.add([size.width / 2, size.height / 2]) };
}

/** The box that a drag spans: with Shift a square, with Alt around the press. */
export function boxOfDrag({ downPoint, point, modifiers }: paper.ToolEvent): paper.Rectangle {
  const square = constrainToSquare(downPoint, point);
  const size = modifiers.shift ? square.size : new paper.Size(point.subtract(downPoint));
  const ownCenter = modifiers.shift ? square.position : downPoint.add(point).divide(2);
  const center = modifiers.alt ? downPoint : ownCenter;
  return new paper.Rectangle({ center, size: [Math.abs(size.width), Math.abs(size.height)] } as object);
}

/** Whether two points lie near each other on the screen. */
export const pointsWithinTolerance = (one: paper.Point, other: paper.Point, tolerance: number): boolean =>
  one.getDistance(other) < tolerance / paper.view.zoom;
