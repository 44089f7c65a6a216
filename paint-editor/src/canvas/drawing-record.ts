import paper from "../paper.ts";
import { type BitmapRecord, emptyBitmap, readBitmap, recordBitmap } from "./bitmap-record.ts";
import { drawnBounds } from "./drawn-bounds.ts";
import { forgetPixels, type ItemRecord, type ItemSvg, makeRecordedItem, recordItem, writeItem } from "./item-record.ts";
import { guideLayer, paintingLayer, rasterItem, resetRasterItem } from "./layers.ts";

/** A costume at one moment: the drawing from the bottom, and the bitmap below it. */
export interface DrawingRecord {
  readonly items: readonly ItemRecord[];
  readonly bitmap: BitmapRecord;
}

const records = new WeakMap<paper.Item, ItemRecord>();
let lastBitmap = emptyBitmap;

const PIXELS_CHANGED = 0x400;

/** Only what has changed since the last time is recorded anew. */
function forgetChangedItems(): void {
  const changes = paper.project.takeChanges() as { item?: paper.Item; flags: number }[] | null;
  for (const { item, flags } of changes ?? []) {
    if (item && flags & PIXELS_CHANGED) forgetPixels(item);
    for (let at: paper.Item | null | undefined = item; at; at = at.parent) records.delete(at);
  }
}

/** What belongs to the costume: guides among the drawing are the editor's. */
const isDrawn = (item: paper.Item): boolean => !item.guide && !item.data?.isHelperItem;

/** What the costume consists of, from the bottom. */
export const drawnItems = (): paper.Item[] => paintingLayer().children.filter(isDrawn);

/** Records the drawing as it is. Takes little time when little has changed. */
export function recordItems(): ItemRecord[] {
  forgetChangedItems();
  return drawnItems().map((item) => {
    let record = records.get(item);
    // Changes inside `data` go unnoticed, so what has some is always taken anew.
    if (!record || Object.keys(item.data ?? {}).length > 0) {
      record = recordItem(item);
      records.set(item, record);
    }
    return record;
  });
}

/** The items as SVG, to be written into a document. */
export function writeItems(): ItemSvg[] {
  const records = recordItems();
  return drawnItems().map((item, i) => (records[i]!.svg ??= writeItem(item)));
}

/**
 * Writes what is still missing, as long as there is time. The first stroke in a costume that was just opened would have to
 * wait for all of it.
 */
export function writeItemsAhead(hasTime: () => boolean): boolean {
  const records = recordItems();
  for (const [i, item] of drawnItems().entries()) {
    if (records[i]!.svg) continue;
    if (!hasTime()) return false;
    records[i]!.svg = writeItem(item);
  }
  // The items remember their measures.
  drawnBounds(drawnItems());
  return true;
}

export function recordDrawing(withBitmap: boolean): DrawingRecord {
  lastBitmap = withBitmap
    ? recordBitmap(rasterItem().getImageData(new paper.Rectangle(0, 0, 0, 0)), lastBitmap)
    : emptyBitmap;
  return { items: recordItems(), bitmap: lastBitmap };
}

/** Brings a recorded drawing back. What has not changed since stays the same item. */
export function restoreDrawing({ items, bitmap }: DrawingRecord): void {
  forgetChangedItems();
  guideLayer().removeChildren();
  const layer = paintingLayer();
  const present = new Map(layer.children.map((item) => [records.get(item), item]));
  const restored = items.map((record) => {
    const kept = present.get(record);
    if (kept) return kept;
    const item = makeRecordedItem(record);
    records.set(item, record);
    return item;
  });
  layer.removeChildren();
  layer.addChildren(restored);
  // Its items are as recorded: their return is no change.
  paper.project.takeChanges();

  const image = readBitmap(bitmap);
  const raster = resetRasterItem();
  if (image) raster.putImageData(image, new paper.Point(0, 0));
  lastBitmap = bitmap;
}
