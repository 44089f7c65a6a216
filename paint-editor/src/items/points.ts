// The points of paths that are being reshaped.

import { selectedSegments } from "./selection.ts";

/** Of the way to the neighbour. */
const HANDLE_LENGTH = 0.3902628565;

const hasHandle = ({ handleIn, handleOut }: paper.Segment): boolean => !handleIn.isZero() || !handleOut.isZero();

function isCurved({ previous, next, handleIn, handleOut }: paper.Segment): boolean {
  if ((previous && handleIn.isZero()) || (next && handleOut.isZero())) return false;
  return !previous || !next || handleIn.isCollinear(handleOut);
}

const uncurvedPoints = (): paper.Segment[] => selectedSegments().filter((point) => !isCurved(point));
const unpointedPoints = (): paper.Segment[] => selectedSegments().filter(hasHandle);

export const canCurvePoints = (): boolean => uncurvedPoints().length > 0;
export const canPointPoints = (): boolean => unpointedPoints().length > 0;

/** At the end of an open line: towards the neighbour, and bulging as the line does already. */
function endHandle(curve: paper.Curve, end: paper.Segment, neighbour: paper.Segment): paper.Point {
  const side = curve.getCurvatureAtTime(0.5) < 0 ? -1 : 1;
  const normal = curve.getNormalAtTime(end === curve.segment2 ? 1 : 0).multiply(side);
  const direction = normal.add(neighbour.point.subtract(end.point).normalize());
  return direction.normalize(HANDLE_LENGTH * curve.length);
}

function curvePoint(point: paper.Segment): boolean {
  const { previous, next } = point;
  if (!previous && !next) return false;
  if (previous && next) {
    if (!hasHandle(point)) {
      point.handleIn = previous.point.subtract(next.point).normalize(HANDLE_LENGTH * previous.curve.length);
    }
  } else if (previous && point.handleIn.isZero()) point.handleIn = endHandle(previous.curve, point, previous);
  else if (next && point.handleOut.isZero()) point.handleOut = endHandle(point.curve, point, next);
  if (next && !point.handleIn.isZero()) point.handleOut = point.handleIn.multiply(-1);
  else if (previous && !point.handleOut.isZero()) point.handleIn = point.handleOut.multiply(-1);
  return true;
}

/** Lets the selected lines run smoothly through their points. Returns whether any has changed. */
export const curvePoints = (): boolean => uncurvedPoints().map(curvePoint).includes(true);

/** Makes corners of the selected points. Returns whether any has changed. */
export function pointPoints(): boolean {
  const points = unpointedPoints();
  for (const point of points) point.clearHandles();
  return points.length > 0;
}
