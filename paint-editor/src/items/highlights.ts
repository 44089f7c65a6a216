import { guideLayer } from "../canvas/layers.ts";
import paper from "../paper.ts";
import { getAllRootItems } from "./walk.ts";

const HIGHLIGHT_COLOR = "#009dec";
/** On the screen, at every zoom. */
const HIT_MARKER_RADIUS = 4;

/** A thin line that belongs to the editor. The caller gives the colour. */
export function applyGuideStyle(path: paper.Item): void {
  path.strokeWidth = 1 / paper.view.zoom;
  path.opacity = 1;
  path.blendMode = "normal";
  path.guide = true;
}

/** Puts a highlight into the guide layer. Its id is what the store keeps as the hovered item. */
function highlight<Item extends paper.Item>(shown: Item, item: paper.Item): Item {
  applyGuideStyle(shown);
  shown.strokeColor = new paper.Color(HIGHLIGHT_COLOR);
  shown.fillColor = null;
  shown.data = { isHelperItem: true, origItem: item };
  guideLayer().addChild(shown);
  shown.bringToFront();
  return shown;
}

/** Shows the outline of a path. */
export function highlightPathCopy(item: paper.PathItem): paper.PathItem {
  const copy = paper.PathItem.create(item.pathData);
  copy.remove();
  return highlight(copy, item);
}

/** Shows a frame around an item as it is drawn, turned ones included. */
export function highlightBoundsOf(item: paper.Item, grow = 0): paper.Path {
  const frame = new paper.Path.Rectangle({ rectangle: item.internalBounds.expand(grow), insert: false });
  frame.matrix = item.matrix.clone();
  return highlight(frame, item);
}

/** Removes the highlight with this id, which was that of the hovered item. */
export const removeHighlight = (id: number | null): void =>
  void guideLayer()
    .children.find((item) => item.id === id)
    ?.remove();

/** Removes the editor's own items that have one of the marks in their data. */
export function removeHelpersMarked(marks: readonly string[]): void {
  for (const item of getAllRootItems(true)) if (marks.some((mark) => item.data?.[mark])) item.remove();
}

export const clearHitMarker = (): void => removeHelpersMarked(["isHitPoint"]);

/** Marks the point that a press would take. Without one the marker disappears. */
export function showHitMarker(point?: paper.Point | null): void {
  clearHitMarker();
  if (!point) return;
  const { zoom } = paper.view;
  const marker = new paper.Path.Circle({ center: point, radius: HIT_MARKER_RADIUS / zoom, insert: false });
  applyGuideStyle(marker);
  marker.strokeColor = new paper.Color(HIGHLIGHT_COLOR);
  marker.fillColor = new paper.Color(1, 1, 1, 0.5);
  marker.data = { isHitPoint: true, isHelperItem: true };
  guideLayer().addChild(marker);
}
