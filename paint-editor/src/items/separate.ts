import paper from "../paper.ts";

/** The same path with the look of another one. */
export function withLookOf<Item extends paper.Item>(item: Item, source: paper.Item): Item {
  (item as unknown as { copyAttributes(source: paper.Item, excludeMatrix: boolean): void }).copyAttributes(
    source,
    true,
  );
  return item;
}

/** Makes every shape of a compound path an item of its own, each with its holes. They lie nowhere yet. */
export function separateCompoundPath(path: paper.CompoundPath): paper.PathItem[] {
  const compound = path.clone({ insert: false });
  compound.reorient(true, true);
  const rings = compound.removeChildren() as paper.Path[];
  const shapes = rings
    .filter((ring) => ring.clockwise)
    .sort((one, other) => one.area - other.area)
    .map((outline) => ({ outline, holes: [] as paper.Path[] }));
  for (const hole of rings) {
    if (hole.clockwise) continue;
    // The smallest shape around it is the one that it is a hole in. Smaller ones lie in the hole.
    const isAround = (outline: paper.Path) => outline.area > -hole.area && outline.contains(hole.interiorPoint);
    shapes.find(({ outline }) => isAround(outline))?.holes.push(hole);
  }
  return shapes.map(({ outline, holes }) => {
    const item = holes.length > 0 ? new paper.CompoundPath({ children: [outline, ...holes], insert: false }) : outline;
    return withLookOf(item, path);
  });
}
