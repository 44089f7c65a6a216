import paper from "../paper.ts";
import { type BitmapRecord, emptyBitmap, readBitmap, recordBitmap } from "./bitmap-record.ts";
import { drawnBounds } from "./drawn-bounds.ts";
import { forgetPixels, type ItemRecord, type ItemSvg, makeRecordedItem, recordItem, writeItem } from "./item-record.ts";
import { clearRaster, guideLayer, paintingLayer, rasterItem } from "./layers.ts";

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

/** Finds the item of a record. One that has changed since is made again. */
function itemFinder(): (record: ItemRecord) => paper.Item {
  forgetChangedItems();
  const present = new Map(drawnItems().map((item) => [records.get(item), item]));
  return (record) => present.get(record) ?? makeRecordedItem(record);
}

/** Writes recorded items as SVG, as long as there is time. Returns whether all are written. */
export function writeAhead(recorded: readonly ItemRecord[], hasTime: () => boolean): boolean {
  const itemOf = itemFinder();
  for (const record of recorded) {
    if (record.svg) continue;
    if (!hasTime()) return false;
    record.svg = writeItem(itemOf(record));
  }
  return true;
}

/** Recorded items as SVG, to be written into a document, and the bounds of all that they show. */
export function writeDrawing(recorded: readonly ItemRecord[]): { items: ItemSvg[]; bounds: paper.Rectangle } {
  writeAhead(recorded, () => true);
  const items = recorded.map((record) => record.svg!);
  const itemOf = itemFinder();
  return { items, bounds: drawnBounds(items, (i) => itemOf(recorded[i]!).strokeBounds) };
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
  clearRaster();
  if (image) rasterItem().putImageData(image, new paper.Point(0, 0));
  lastBitmap = bitmap;
}
