import type { DBSchema, IDBPObjectStore } from "idb";
import { AssetType, digest, md5 } from "#runtime/storage/index.ts";
import { fromBase64, toBase64 } from "#runtime/util/base64.ts";
import { finishInTurns } from "#runtime/util/steps.ts";
import { OtherWindows } from "../other-windows.ts";
import { keepPageData, PageDatabase } from "../page-database.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import type { BackpackItem, BackpackItemType, ListedBackpackItem } from "./item.ts";
import { backpackSoundThumbnail } from "./sound-thumbnail.ts";

/** The debug window writes records too, with lists of numbers for bytes and perhaps without some of the fields. */
interface LocalBackpackRecord {
  /** Given by the database: a newer item has a higher one. */
  id: number;
  type: BackpackItemType;
  mime: string;
  name: string;
  bodyData: Uint8Array | number[];
  bodyMD5: string;
  thumbnailData: Uint8Array | number[];
  costume?: BackpackItem["costume"];
}

interface BackpackSchema extends DBSchema {
  backpack: { key: number; value: Omit<LocalBackpackRecord, "id"> & { id?: number } };
}

type BackpackStore = IDBPObjectStore<BackpackSchema, "backpack"[], "backpack", "readwrite">;

const database = new PageDatabase<BackpackSchema>({
  name: "PQ_Backpack",
  version: 1,
  openFailure: "DB error",
  upgrade(upgraded) {
    if (!upgraded.objectStoreNames.contains("backpack")) {
      upgraded.createObjectStore("backpack", { keyPath: "id", autoIncrement: true });
    }
  },
});

/** The other editor windows, whose open backpacks show the same items. */
const otherWindows = new OtherWindows("backpack");
otherWindows.listen(() => window.dispatchEvent(new Event("backpack-refresh")));

/** Writes, and tells the other windows. */
async function change<Result>(doing: string, write: (store: BackpackStore) => Promise<Result>): Promise<Result> {
  const result = await database.transact(["backpack"], "readwrite", doing, (transaction) =>
    write(transaction.objectStore("backpack")),
  );
  otherWindows.tell();
  return result;
}

const bytes = (value: unknown): Uint8Array => {
  if (value instanceof Uint8Array) return value;
  return new Uint8Array(typeof value === "object" && value ? (value as ArrayLike<number>) : []);
};

function assetTypeOf({ type, mime }: LocalBackpackRecord) {
  if (type === "sound") return AssetType.Sound;
  if (type !== "costume") return undefined;
  if (mime === "image/svg+xml") return AssetType.ImageVector;
  return mime === "image/png" || mime === "image/jpeg" ? AssetType.ImageBitmap : undefined;
}

const bodyTypes: Partial<Record<BackpackItemType, string>> = { script: "application/json", sprite: "application/zip" };

/** The item of a record. The bytes of a costume or sound become known to the editor's storage, for drops. */
export function restoreLocalBackpackItem(record: LocalBackpackRecord): ListedBackpackItem {
  const bodyData = bytes(record.bodyData);
  const thumbnail = record.type === "sound" ? backpackSoundThumbnail : toBase64(bytes(record.thumbnailData));
  const item = {
    ...record,
    id: String(record.id),
    name: String(record.name ?? ""),
    thumbnailUrl: `data:;base64,${thumbnail}`,
  };
  const assetType = assetTypeOf(record);
  if (assetType) {
    const id = record.bodyMD5 || md5(bodyData);
    guiStorage.builtinHelper._store(assetType, assetType.runtimeFormat, bodyData, id);
    return Object.assign(item, { body: `${id}.${assetType.runtimeFormat}` });
  }
  const bodyType = bodyTypes[record.type];
  // Made when it is asked for: sprites can be large, and most of those listed are never taken out.
  if (bodyType) {
    Object.defineProperty(item, "bodyUrl", {
      enumerable: true,
      get: () => `data:${bodyType};base64,${toBase64(bodyData)}`,
    });
  }
  return item;
}

/** Newest first. */
export async function listLocalBackpackItems({ limit, offset }: { limit: number; offset: number }) {
  const records = await database.transact(["backpack"], "readonly", "Getting contents", async (transaction) => {
    const found: LocalBackpackRecord[] = [];
    if (limit < 1) return found;
    let cursor = await transaction.objectStore("backpack").openCursor(null, "prev");
    if (offset > 0 && cursor) cursor = await cursor.advance(offset);
    while (cursor) {
      found.push(cursor.value as LocalBackpackRecord);
      if (found.length === limit) break;
      cursor = await cursor.continue();
    }
    return found;
  });
  return records.map(restoreLocalBackpackItem);
}

export async function saveLocalBackpackItem({ body, thumbnail, ...described }: BackpackItem) {
  keepPageData();
  const bodyData = fromBase64(body);
  const bodyMD5 = await finishInTurns(digest(bodyData));
  const record = { ...described, bodyData, bodyMD5, thumbnailData: fromBase64(thumbnail) };
  const id = await change("Sving object", (store) => store.put(record));
  return restoreLocalBackpackItem({ ...record, id });
}

/** Rejects with the reason if there can be no local backpack. */
export const openLocalBackpack = () => database.open();

/** Stores a record as it is, in place of one with the same id. */
export async function putLocalBackpackRecord(record: unknown): Promise<void> {
  await change("Storing a record", (store) => store.put(record as LocalBackpackRecord));
}

/** Rejects when another window has deleted the item. */
export async function renameLocalBackpackItem({ id, name }: { id: string | number; name: string }) {
  const renamed = await change("Updating object", async (store) => {
    const record = await store.get(Number(id));
    if (!record) throw new Error("This item is no longer in the backpack.");
    const changed = { ...record, name } as LocalBackpackRecord;
    await store.put(changed);
    return changed;
  });
  return restoreLocalBackpackItem(renamed);
}

export async function deleteLocalBackpackItem({ id }: { id: string | number }): Promise<void> {
  await change("Deleting object", (store) => store.delete(Number(id)));
}
