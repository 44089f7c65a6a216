import paper from "../paper.ts";
import { isGroup } from "./kinds.ts";

/** The items that lie in a layer themselves, layer by layer from the bottom. */
export const getAllRootItems = (includeGuides = false): paper.Item[] =>
  paper.project.layers.flatMap((layer) => layer.children.filter((item) => includeGuides || !item.guide));

/** The root items that can be selected. */
export const selectableRootItems = (): paper.Item[] => getAllRootItems().filter((item) => !item.data?.isHelperItem);

/** Calls back for the item itself, or for everything in a group that is no group. */
export function applyToLeaves(item: paper.Item, act: (leaf: paper.Item) => void): void {
  if (isGroup(item)) for (const child of item.children) applyToLeaves(child, act);
  else act(item);
}

/** Lets a closed path run the other way round, and leaves its dashes where they are. */
function turnDashed(path: paper.Path): void {
  // With an odd number of lengths, dashes and gaps change places in each round.
  const lengths = path.dashArray.length % 2 ? [...path.dashArray, ...path.dashArray] : path.dashArray;
  const gap = lengths.at(-1)!;
  path.reverse();
  path.insert(0, path.lastSegment.clone());
  path.lastSegment.remove();
  path.dashArray = [...lengths.slice(0, -1).reverse(), gap];
  path.dashOffset = -(path.length + path.dashOffset + gap);
}

/** Boolean operations and the brushes count on paths that all run the same way. */
export const ensureClockwise = (item: paper.Item): void =>
  applyToLeaves(item, (leaf) => {
    if (!(leaf instanceof paper.PathItem)) return;
    const isDashed = leaf instanceof paper.Path && leaf.dashArray?.length > 0;
    if (!isDashed) leaf.clockwise = true;
    // An open line's dashes would begin at its other end.
    else if (leaf.closed && !leaf.clockwise) turnDashed(leaf);
  });

interface FindOptions {
  match(item: paper.Item): boolean;
  class?: Function;
}
/** The items of the drawing that match, from the bottom. */
export const findItems = ({ match, class: itemClass }: FindOptions): paper.Item[] =>
  paper.project.getItems({ match, ...(itemClass && { class: itemClass }) });

/** Orders items from the bottom to the top. */
export function compareByZOrder(one: paper.Item, other: paper.Item): number {
  if (one.isAbove(other)) return 1;
  return one.isBelow(other) ? -1 : 0;
}
