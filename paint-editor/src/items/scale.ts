import paper from "../paper.ts";

/** Runs changes of size in which the strokes keep their share of the drawing. */
export function withScaledStrokes<Result>(act: () => Result): Result {
  const { settings } = paper;
  const before = settings.scaleStrokes;
  settings.scaleStrokes = true;
  try {
    return act();
  } finally {
    settings.scaleStrokes = before;
  }
}

/** Scales an item with its strokes. */
export const scaleAbout = (item: paper.Item, factor: number, pivot: paper.Point): void =>
  withScaledStrokes(() => item.scale(factor, pivot));

/** Moves the transforms of an item and of all that it holds into the coordinates of the paths, as the tools expect. */
export function applyMatrices(item: paper.Item): void {
  const matrix = item.matrix as unknown as { apply(recursively: boolean, setApplyMatrix: boolean): void };
  withScaledStrokes(() => matrix.apply(true, true));
}
