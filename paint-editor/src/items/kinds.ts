// What the tools ask about one item of the drawing. `className` serves instead of the library's classes, since the
// store asks as well, which works without the library.

export const isCompoundPath = (item: paper.Item): item is paper.CompoundPath => item.className === "CompoundPath";
export const isCompoundPathItem = (item: paper.Item | null | undefined): boolean => !!item && isCompoundPath(item);
export const isCompoundPathChild = (item: paper.Item): boolean => isCompoundPathItem(item.parent);
export const isGroup = (item: paper.Item | null | undefined): item is paper.Group => item?.className === "Group";
export const isLayer = (item: paper.Item | null | undefined): item is paper.Layer => item?.className === "Layer";
export const isPointText = (item: paper.Item): item is paper.PointText => item.className === "PointText";
export const isRaster = (item: paper.Item | null | undefined): item is paper.Raster => item?.className === "Raster";

/** The outermost item that holds this one, below its layer. */
export function rootItemOf(item: paper.Item): paper.Item {
  let root = item;
  while (root.parent && !isLayer(root.parent)) root = root.parent;
  return root;
}

/** Text of old drawings, as the outlines of its letters. */
export const isTextAsPaths = (item: paper.Item): boolean => !!rootItemOf(item).data?.isPGTextItem;

export const getItemsCompoundPath = (item: paper.Item): paper.CompoundPath | null =>
  isCompoundPathChild(item) ? (item.parent as paper.CompoundPath) : null;

/** Steps up to the layer; null for an item that lies in none. */
export function getItemDepth(item: paper.Item): number | null {
  let depth = 0;
  for (let at: paper.Item | null = item; at; at = at.parent, depth++) if (isLayer(at)) return depth;
  return null;
}

/** Drawings of other programs can have hidden parts and empty texts, which may lie anywhere. */
export const isSeen = (item: paper.Item): boolean =>
  item.visible && (isGroup(item) ? item.children.some(isSeen) : !item.isEmpty());

/** Items that the hover shows by a frame around them, where others get an outline. */
export const isBoundsHighlighted = (item: paper.Item): boolean =>
  ["PointText", "Raster", "Shape"].includes(item.className) || isTextAsPaths(item);

const shows = (color: paper.Color | null): boolean => !!color && (!!color.gradient || color.alpha > 0);
export const hasFill = ({ fillColor }: paper.Item): boolean => shows(fillColor);
export const hasOutline = ({ strokeColor, strokeWidth }: paper.Item): boolean => strokeWidth > 0 && shows(strokeColor);
