/*
 * Keeps a single picture in the page's IndexedDB and makes the addresses under which the page can
 * show it. Saving, loading and clearing share one store and one fixed key, so a new picture
 * replaces the old one.
 */
import type { DBSchema } from "idb";
import { OtherWindows } from "../other-windows.ts";
import { keepPageData, PageDatabase } from "../page-database.ts";

// The background picture is too large for local storage.

interface BackgroundSchema extends DBSchema {
  editorBackground: { key: string; value: Blob };
}

const STORE = "editorBackground";
const KEY = "current";

const database = new PageDatabase<BackgroundSchema>({
  name: "PQ_EditorBackground",
  version: 1,
  openFailure: "Editor background DB error",
  upgrade(upgraded) {
    // The store has no key path, so every put has to pass its key. Creating a store that exists
    // already would throw and fail the upgrade.
    if (!upgraded.objectStoreNames.contains(STORE)) upgraded.createObjectStore(STORE);
  },
});

const otherWindows = new OtherWindows("editor-background");

/** Calls back when another window has put its picture here. */
export const onOtherImageSaved = otherWindows.listen;

export async function saveEditorBackgroundImage(image: Blob): Promise<void> {
  keepPageData();
  await database.transact([STORE], "readwrite", "Saving editor background", (transaction) =>
    transaction.objectStore(STORE).put(image, KEY),
  );
  // Stands after the awaited write, so that a window which loads at once finds the new picture.
  otherWindows.tell();
}

export async function loadEditorBackgroundImage(): Promise<Blob | null> {
  const image = await database.transact([STORE], "readonly", "Loading editor background", (transaction) =>
    transaction.objectStore(STORE).get(KEY),
  );
  return image ?? null;
}

export function clearEditorBackgroundImage(): Promise<void> {
  return database.transact([STORE], "readwrite", "Clearing editor background", (transaction) =>
    transaction.objectStore(STORE).delete(KEY),
  );
}

export function createBackgroundObjectURL(image: Blob | null | undefined): string | null {
  // Such an address keeps the picture in memory until it is revoked.
  return image && typeof URL.createObjectURL === "function" ? URL.createObjectURL(image) : null;
}

export function revokeBackgroundObjectURL(address: unknown): void {
  // Null and addresses of other kinds pass without effect.
  if (typeof address === "string" && address.startsWith("blob:")) URL.revokeObjectURL(address);
}
