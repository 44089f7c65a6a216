import { setEditorBackground } from "../../reducers/pq.ts";
import type { AppStore } from "../../reducers/store.ts";
import { guiLog } from "../log.ts";
import { EditorBackgroundStorage, getStoredEditorBackground, onOtherBackgroundStored } from "./editor-background.ts";
import {
  createBackgroundObjectURL,
  loadEditorBackgroundImage,
  onOtherImageSaved,
  revokeBackgroundObjectURL,
} from "./image-database.ts";

const backgroundOf = (store: AppStore) => store.getState().zorbelGui.pq.editorBackground;

let lastLoading = 0;

/** Puts the picture that the page's database keeps into the place of the one that shows. */
async function showSavedImage(store: AppStore): Promise<void> {
  const loading = ++lastLoading;
  const shown = backgroundOf(store).image;
  try {
    const image = createBackgroundObjectURL(await loadEditorBackgroundImage());
    const background = backgroundOf(store);
    // The user may have cleared it or chosen another one meanwhile.
    const isWanted = background.imageStorage === EditorBackgroundStorage.INDEXED_DB && background.image === shown;
    if (!image || !isWanted || loading !== lastLoading) return revokeBackgroundObjectURL(image);
    store.dispatch(setEditorBackground({ ...background, image }));
    revokeBackgroundObjectURL(shown);
  } catch (error) {
    guiLog.error("Could not bring back the editor's background", error);
  }
}

/** Brings back the background image that the page's database keeps. The stored setting only says that there is one. */
async function showMissingImage(store: AppStore): Promise<void> {
  const { image, imageStorage } = backgroundOf(store);
  if (imageStorage === EditorBackgroundStorage.INDEXED_DB && !image) await showSavedImage(store);
}

/** What another window has chosen shows here as well. */
function takeOver(store: AppStore): void {
  const before = backgroundOf(store);
  const stored = getStoredEditorBackground();
  const isSaved = stored.imageStorage === EditorBackgroundStorage.INDEXED_DB;
  const stays = isSaved && before.imageStorage === stored.imageStorage;
  store.dispatch(setEditorBackground(stays ? { ...stored, image: before.image } : stored));
  if (!stays) revokeBackgroundObjectURL(before.image);
  void showMissingImage(store);
}

/** Shows the background that was chosen last, in this window or in another one. */
export function restoreEditorBackground(store: AppStore): void {
  void showMissingImage(store);
  onOtherBackgroundStored(() => takeOver(store));
  onOtherImageSaved(() => void showSavedImage(store));
}
