import { drawnItems } from "../../canvas/drawing-record.ts";
import { paintingLayer } from "../../canvas/layers.ts";
import { unite } from "../../items/boolean.ts";
import { hasOutline } from "../../items/kinds.ts";
import paper from "../../paper.ts";

/** Whether one could have been painted with the other. */
const hasSameLook = (shape: paper.PathItem, item: paper.Item): item is paper.PathItem =>
  item instanceof paper.PathItem &&
  item.visible &&
  !!item.fillColor &&
  !item.fillColor.gradient &&
  item.fillColor.toCSS(false) === shape.fillColor!.toCSS(false) &&
  !hasOutline(item) &&
  item.opacity === shape.opacity &&
  item.blendMode === shape.blendMode;

/**
 * Puts a painted shape into the drawing. With the shapes of its colour that it touches it becomes one, which lies where the
 * topmost of them was. The last step changes the drawing.
 */
export function* mergeBrush(shape: paper.PathItem): Generator<void, boolean> {
  const same = drawnItems().filter((item) => item.bounds.intersects(shape.bounds) && hasSameLook(shape, item));
  const merged: paper.Item[] = [];
  let united = shape;
  for (const item of same.reverse() as paper.PathItem[]) {
    if (!item.intersects(shape)) continue;
    const result = unite(united, item);
    if (result) {
      united = result;
      merged.push(item);
    }
    yield;
  }
  const [topmost] = merged;
  if (topmost) united.insertAbove(topmost);
  else paintingLayer().addChild(united);
  for (const item of merged) item.remove();
  return true;
}
