import { fileStore, moveFile } from "./file-store.ts";
import { readKept } from "./stores.ts";

const PREFIX = "PackagerOptions.";
/** In milliseconds. */
const WEEK = 7 * 24 * 3600 * 1000;

/** Where the settings of one project are kept, by its unique id. */
export const optionsKey = (uniqueId: string): string => PREFIX + uniqueId;
export const fileKeys = (uniqueId: string) => ({
  icon: `${PREFIX}icon.${uniqueId}`,
  cursor: `${PREFIX}customCursorIcon.${uniqueId}`,
  loadingImage: `${PREFIX}loadingScreenImage.${uniqueId}`,
});

/** Such a project never comes back once its editor is closed. `id` begins with the time at which it was given. */
export const unsavedProject = (id: string): string => `unsaved-${id}`;

/** Where the settings lie now: a window may have begun with them before they were moved. */
export function placeOf(uniqueId: string): string {
  const kept = readKept(optionsKey(uniqueId));
  return typeof kept === "string" ? kept : uniqueId;
}

/** Leaves behind where they are. */
export async function moveSettings(from: string, to: string): Promise<void> {
  const options = localStorage.getItem(optionsKey(from));
  if (options === null || placeOf(from) !== from) return;
  localStorage.setItem(optionsKey(to), options);
  localStorage.setItem(optionsKey(from), JSON.stringify(to));
  const [old, next] = [fileKeys(from), fileKeys(to)];
  for (const kind of Object.keys(old) as (keyof typeof old)[]) await moveFile(old[kind], next[kind]);
}

export function forgetOldSettings(): void {
  for (const key of Object.keys(localStorage)) {
    const [, uniqueId, time] = /^PackagerOptions\.(unsaved-(\d+)-.*)$/.exec(key) ?? [];
    if (!uniqueId || Date.now() - Number(time) < WEEK) continue;
    localStorage.removeItem(key);
    for (const fileKey of Object.values(fileKeys(uniqueId))) fileStore(fileKey).set(null);
  }
}
