import { setEditorBackground } from "../../reducers/pq.ts";
import type { AppStore } from "../../reducers/store.ts";
import { guiLog } from "../log.ts";
import { EditorBackgroundStorage } from "./editor-background.ts";
import { createBackgroundObjectURL, loadEditorBackgroundImage } from "./image-database.ts";

/** Brings back the background image that the page's database keeps. The stored setting only says that there is one. */
export async function restoreEditorBackground(store: AppStore): Promise<void> {
  const isMissing = () => {
    const { image, imageStorage } = store.getState().zorbelGui.pq.editorBackground;
    return imageStorage === EditorBackgroundStorage.INDEXED_DB && !image;
  };
  if (!isMissing()) return;
  try {
    const image = createBackgroundObjectURL(await loadEditorBackgroundImage());
    // The user may have chosen another one meanwhile.
    if (image && isMissing()) {
      store.dispatch(setEditorBackground({ ...store.getState().zorbelGui.pq.editorBackground, image }));
    }
  } catch (error) {
    guiLog.error("Could not bring back the editor's background", error);
  }
}
