import type { SnapFrom, SnapTo } from "./options.ts";

export interface Place {
  readonly x: number;
  readonly y: number;
}

/** A rectangle, as the vector library has them. */
export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** What a drawing offers to snap to: the page, and the bounds of everything that stays where it is. */
export interface Surroundings<Item> {
  page: Box;
  objects: { item: Item; bounds: Box }[];
}

/** Those that come first win over nearer ones. */
const kinds = ["point", "objectSideX", "objectSideY", "x", "y"] as const;

/** A point, or a line that runs across or down: the places inside of its box. */
export interface MoveTarget<Item> extends Box {
  kind: (typeof kinds)[number];
  item?: Item;
}

export interface MoveSnap<Item> {
  kind: MoveTarget<Item>["kind"];
  /** Whose target it is; none for one of the page. */
  item?: Item;
  /** Where the selection's point comes to lie. */
  at: Place;
  isCenter: boolean;
  offset: Place;
}

const middle = ({ left, top, right, bottom }: Box): Place => ({ x: (left + right) / 2, y: (top + bottom) / 2 });

const cornersOf = ({ left, top, right, bottom }: Box): Place[] => [
  { x: left, y: top },
  { x: right, y: top },
  { x: left, y: bottom },
  { x: right, y: bottom },
];

function edgeMidsOf(box: Box): Place[] {
  const { x, y } = middle(box);
  return [
    { x: box.left, y },
    { x: box.right, y },
    { x, y: box.top },
    { x, y: box.bottom },
  ];
}

function sourcesOf(selection: Box, from: SnapFrom): Place[] {
  const sources = from.boxCenter ? [middle(selection)] : [];
  if (from.boxCorners) sources.push(...cornersOf(selection));
  if (from.boxEdgeMids) sources.push(...edgeMidsOf(selection));
  return sources;
}

export function moveTargets<Item>({ page, objects }: Surroundings<Item>, to: SnapTo): MoveTarget<Item>[] {
  const targets: MoveTarget<Item>[] = [];
  const addPoint = ({ x, y }: Place, item?: Item) =>
    targets.push({ kind: "point", left: x, right: x, top: y, bottom: y, item });
  const addX = (kind: "x" | "objectSideX", x: number, { top, bottom }: Pick<Box, "top" | "bottom">, item?: Item) =>
    targets.push({ kind, left: x, right: x, top, bottom, item });
  const addY = (kind: "y" | "objectSideY", y: number, { left, right }: Pick<Box, "left" | "right">, item?: Item) =>
    targets.push({ kind, left, right, top: y, bottom: y, item });
  const endless = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };
  const addMidlines = (box: Box, item?: Item) => {
    const { x, y } = middle(box);
    addX("x", x, endless, item);
    addY("y", y, endless, item);
  };

  if (to.pageCenter) addPoint(middle(page));
  if (to.pageAxes) addMidlines(page);
  if (to.pageEdges) {
    for (const x of [page.left, page.right]) addX("x", x, page);
    for (const y of [page.top, page.bottom]) addY("y", y, page);
    for (const point of edgeMidsOf(page)) addPoint(point);
  }
  if (to.pageCorners) for (const corner of cornersOf(page)) addPoint(corner);
  if (to.objectEdges) {
    for (const { item, bounds } of objects) {
      for (const x of [bounds.right, bounds.left]) addX("objectSideX", x, bounds, item);
      for (const y of [bounds.top, bounds.bottom]) addY("objectSideY", y, bounds, item);
    }
  }
  if (to.objectCenters) for (const { item, bounds } of objects) addPoint(middle(bounds), item);
  if (to.objectMidlines) for (const { item, bounds } of objects) addMidlines(bounds, item);
  if (to.objectCorners) {
    for (const { item, bounds } of objects) for (const corner of cornersOf(bounds)) addPoint(corner, item);
  }
  return targets;
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

/**
 * Finds what a selection snaps to that the pointer has led `offset` away from its bounds at the press. Among equally good
 * targets the first one wins.
 */
export function snapMove<Item>(
  selection: Box,
  offset: Place,
  targets: readonly MoveTarget<Item>[],
  snapFrom: SnapFrom,
  tolerance: number,
): MoveSnap<Item> | null {
  let best: MoveSnap<Item> | null = null;
  let bestRank = Infinity;
  let bestDistance = Infinity;
  for (const [i, source] of sourcesOf(selection, snapFrom).entries()) {
    const x = source.x + offset.x;
    const y = source.y + offset.y;
    for (const target of targets) {
      const atX = clamp(x, target.left, target.right);
      const atY = clamp(y, target.top, target.bottom);
      if (Math.abs(atX - x) >= tolerance || Math.abs(atY - y) >= tolerance) continue;
      const { kind, item } = target;
      const rank = kinds.indexOf(kind);
      const distance = Math.hypot(atX - x, atY - y);
      if (rank > bestRank || (rank === bestRank && distance >= bestDistance)) continue;
      [bestRank, bestDistance] = [rank, distance];
      const isCenter = i === 0 && snapFrom.boxCenter;
      best = { kind, item, at: { x: atX, y: atY }, isCenter, offset: { x: atX - source.x, y: atY - source.y } };
    }
  }
  return best;
}
