import { bitmapWithSelection } from "../bitmap/floating-selection.ts";
import { type ItemRecord as DrawnRecord, makeRecordedItem, recordItem } from "../canvas/item-record.ts";
import { paintingLayer } from "../canvas/layers.ts";
import { getItemsCompoundPath } from "../items/kinds.ts";
import { picturesLoaded } from "../items/loading.ts";
import { imageOfItems, trimmedRasterItem } from "../items/raster-item.ts";
import { deselectEverything, selectedLeafItems, selectedRootItems } from "../items/selection.ts";
import { getAllRootItems } from "../items/walk.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import { type ItemRecord, incrementPasteOffset, setClipboard } from "../store/clipboard.ts";
import { isBitmap } from "../store/enums.ts";
import type { PaintSession } from "./session.ts";

/** How far each further paste lies from the one before, in canvas units. */
const PASTE_STEP = 10;

/** What was copied here, with its pixels at hand. Records in the clipboard hold them as text, for add-ons too. */
const copied = new WeakMap<ItemRecord, DrawnRecord>();

function itemsToCopy(session: PaintSession): paper.Item[] {
  const { format, mode } = session.state;
  const selected =
    mode === "RESHAPE"
      ? [...new Set(selectedLeafItems().map((item) => getItemsCompoundPath(item) ?? item))]
      : selectedRootItems();
  if (selected.length > 0) return selected;
  if (!isBitmap(format)) return getAllRootItems();
  // With a text that is no longer selected, and becomes pixels at the next press.
  const bitmap = trimmedRasterItem(false, bitmapWithSelection());
  return bitmap ? [bitmap] : [];
}

/** A bitmap shape has its outline in pixels of the screen. What is copied has it in those of the costume. */
function withoutZoom(item: paper.Item): paper.Item {
  if (!(item instanceof paper.Shape) || !item.data.zoomLevel) return item;
  const path = item.toPath(false);
  path.strokeWidth /= path.data.zoomLevel;
  path.strokeScaling = true;
  delete path.data.zoomLevel;
  return path;
}

/** Copies the selection; without one, everything. */
export function copyToClipboard(session: PaintSession): void {
  const items = itemsToCopy(session);
  // An empty bitmap leaves what was copied before.
  if (items.length === 0 && isBitmap(session.state.format)) return;
  const records = items.map(withoutZoom).map((item) => {
    const record = item.exportJSON({ asString: false }) as unknown as ItemRecord;
    copied.set(record, recordItem(item));
    return record;
  });
  session.dispatch(setClipboard(records));
}

/** Nothing for a record that is none: add-ons store some as well. */
function makeItem(record: ItemRecord): paper.Item | null {
  const known = copied.get(record);
  if (known) return makeRecordedItem(known);
  try {
    const item: unknown = paper.project.activeLayer.importJSON(record as unknown as string);
    if (!(item instanceof paper.Item)) return null;
    item.remove();
    return item;
  } catch (error) {
    paintLog.warn("a record in the clipboard cannot be pasted", error);
    return null;
  }
}

/** Bitmap costumes take one image at a time, whose pixels show as they will be put down. */
function asOneImage(items: paper.Item[]): paper.Item[] {
  const [only] = items;
  const image = items.length === 1 && only instanceof paper.Raster ? only : imageOfItems(items);
  image.smoothing = "off";
  return [image];
}

export async function pasteFromClipboard(session: PaintSession): Promise<void> {
  deselectEverything(session.clearSelectedItems);
  const { items: records, pasteOffset } = session.state.clipboard;
  if (records.length === 0) return;
  const { imageId } = session.host();
  const made = records.map(makeItem).filter((item) => item !== null);
  if (made.length === 0) return;
  const loading = picturesLoaded(made);
  if (loading) {
    await loading;
    if (!session.isMounted || session.host().imageId !== imageId) return;
  }
  const items = isBitmap(session.state.format) ? asOneImage(made) : made;
  const step = PASTE_STEP * pasteOffset;
  paintingLayer().addChildren(items);
  for (const item of items) {
    item.selected = true;
    item.translate([step, step]);
  }
  session.dispatch(incrementPasteOffset());
  session.setSelectedItems();
  session.onUpdateImage();
}
