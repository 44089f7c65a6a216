import { AddonHooks } from "../../lib/addon-hooks.ts";
import { closeLoadingProject, openLoadingProject } from "../../reducers/modals.ts";

/** Without the git window in front of the editor, people go on working while an operation does. */
export const isEditorOpen = (): boolean => AddonHooks.appStateStore?.getState().zorbelGui.modals.gitModal === false;

/**
 * While another version takes the place of the open project, what is changed in that one would be lost. Where the git window
 * was closed meanwhile, the loading screen stands before the editor.
 */
export async function coverEditor<Result>(work: () => Promise<Result>): Promise<Result> {
  const store = AddonHooks.appStateStore;
  let isCovered = false;
  const cover = () => {
    if (isCovered || !isEditorOpen()) return;
    isCovered = true;
    store!.dispatch(openLoadingProject());
  };
  const stopWatching = store?.subscribe(cover);
  cover();
  try {
    return await work();
  } finally {
    stopWatching?.();
    if (isCovered) store!.dispatch(closeLoadingProject());
  }
}
