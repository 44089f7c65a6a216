import paper from "../paper.ts";

export const rastersIn = (item: paper.Item): paper.Raster[] =>
  item instanceof paper.Raster ? [item] : (item.children ?? []).flatMap(rastersIn);

/** Resolves once a picture that was just given its address has its pixels, or has failed. */
export const pictureRead = (raster: paper.Raster): Promise<unknown> =>
  new Promise((done) => raster.on({ load: done, error: done }));

/** Resolves once the pictures in the items have their pixels, or have failed. Null when nothing is to come. */
export function picturesLoaded(items: readonly paper.Item[]): Promise<unknown> | null {
  const pending = items.flatMap(rastersIn).filter((raster) => !raster.loaded && raster.image);
  if (pending.length === 0) return null;
  return Promise.all(pending.map(pictureRead));
}
