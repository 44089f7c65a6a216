import { setEditorBackground } from "../../reducers/pq.ts";
import type { AppStore } from "../../reducers/store.ts";
import { guiLog } from "../log.ts";
import { readAsDataURL } from "../read-data-url.ts";
import { type EditorBackground, EditorBackgroundStorage } from "./editor-background.ts";
import {
  clearEditorBackgroundImage,
  createBackgroundObjectURL,
  revokeBackgroundObjectURL,
  saveEditorBackgroundImage,
} from "./image-database.ts";
import { decodePicture, prepareEditorBackgroundImage } from "./prepare-image.ts";

/** Blur and place stay as they are at this moment. The picture before is no longer needed. */
function replaceImage(store: AppStore, change: Pick<EditorBackground, "image" | "imageStorage">): void {
  const before = store.getState().zorbelGui.pq.editorBackground;
  store.dispatch(setEditorBackground({ ...before, ...change }));
  revokeBackgroundObjectURL(before.image);
}

/** What the user wants last. A larger picture that was chosen before it may be ready after it. */
let wanted: File | null = null;

/** Puts a picture behind the scripts and keeps it for the next windows. Rejects when the file is damaged. */
export async function setBackgroundImage(store: AppStore, file: File): Promise<void> {
  if (!file.type.startsWith("image/")) return;
  wanted = file;
  await decodePicture(file);
  try {
    const image = await prepareEditorBackgroundImage(file);
    if (file !== wanted) return;
    await saveEditorBackgroundImage(image);
    // Cleared meanwhile, also in the database. Another choice shows as soon as it is ready.
    if (wanted === null) return;
    replaceImage(store, { image: createBackgroundObjectURL(image), imageStorage: EditorBackgroundStorage.INDEXED_DB });
  } catch (error) {
    guiLog.warn("The background goes into local storage", error);
    const image = await readAsDataURL(file).catch(() => null);
    if (image && file === wanted) replaceImage(store, { image, imageStorage: EditorBackgroundStorage.INLINE });
  }
}

export function clearBackgroundImage(store: AppStore): void {
  wanted = null;
  replaceImage(store, { image: null, imageStorage: null });
  clearEditorBackgroundImage().catch((error) => guiLog.warn("The old background stays in the database", error));
}
