import paper from "../paper.ts";

function dashedPaths(item: paper.Item): paper.Item[] {
  if (item.children && item.className !== "CompoundPath") return item.children.flatMap(dashedPaths);
  return item instanceof paper.PathItem && item.strokeWidth && item.dashArray?.length ? [item] : [];
}

/** Changes the size of an item in such a way that its strokes keep their share of the drawing. */
export function withScaledStrokes<Result>(item: paper.Item, act: () => Result): Result {
  const { settings } = paper;
  const before = settings.scaleStrokes;
  // The library scales the width of strokes alone.
  const dashed = dashedPaths(item).map((path) => ({ path, width: path.strokeWidth }));
  settings.scaleStrokes = true;
  try {
    return act();
  } finally {
    settings.scaleStrokes = before;
    for (const { path, width } of dashed) {
      const factor = path.strokeWidth / width;
      path.dashArray = path.dashArray.map((length) => length * factor);
      path.dashOffset *= factor;
    }
  }
}

/** Scales an item with its strokes. */
export const scaleAbout = (item: paper.Item, factor: number, pivot: paper.Point): void =>
  withScaledStrokes(item, () => item.scale(factor, pivot));

/** Moves the transforms of an item and of all that it holds into the coordinates of the paths, as the tools expect. */
export function applyMatrices(item: paper.Item): void {
  const matrix = item.matrix as unknown as { apply(recursively: boolean, setApplyMatrix: boolean): void };
  withScaledStrokes(item, () => matrix.apply(true, true));
}
