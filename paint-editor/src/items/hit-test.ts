import paper from "../paper.ts";

/** What a press can hit, for `paper.project.hitTestAll`. */
export type HitOptions = NonNullable<Parameters<paper.Project["hitTestAll"]>[1]>;

/** A hit near any part of the items that count. The tolerance is given in pixels of the screen. */
export const hitOptions = (tolerance: number, counts: (item: paper.Item) => boolean): HitOptions => ({
  segments: true,
  stroke: true,
  curves: true,
  fill: true,
  guides: false,
  tolerance: tolerance / paper.view.zoom,
  match: ({ item }: paper.HitResult) => counts(item),
});

/** A handle of the selection's bounds. */
export const isBoundsHandle = ({ data }: paper.Item): boolean => !!(data?.isScaleHandle || data?.isRotHandle);
