import { useEffect, useRef } from "react";
import { GUIComponent } from "../components/gui/gui.tsx";
import { restoreEditorBackground } from "../lib/editor-background/restore.ts";
import type { EditorProps } from "../lib/editor-props.ts";
import { guiStorage } from "../lib/storage/gui-storage.ts";
import { useChanges, useEditorState, useEditorStore } from "../lib/store-hooks.ts";
import { defaultToolboxLayout, getStoredToolboxLayout, onOtherToolboxLayoutStored } from "../lib/stored-settings.ts";
import { isLoadingScreenShown } from "../reducers/loading-screen.ts";
import { setToolboxLayout } from "../reducers/pq.ts";
import { getIsAnyCreatingNewState, getIsError, getIsShowingProject } from "../reducers/project-state.ts";
import type { AppStore } from "../reducers/store.ts";

const preparedStores = new WeakSet<AppStore>();

/** The innermost layer of the root: tells the embedding page what happens, and the layout what to show. */
export function GUIContainer(props: EditorProps) {
  const { onProjectLoaded, onStorageInit, onUpdateProjectId, onVmInit, ...layoutProps } = props;
  const store = useEditorStore();
  const { error, loadingState, projectId } = useEditorState((state) => state.zorbelGui.projectState);
  const loading = useEditorState(isLoadingScreenShown);

  const start = useRef({ onStorageInit, onVmInit });
  useEffect(() => {
    if (preparedStores.has(store)) return;
    preparedStores.add(store);
    if (start.current.onStorageInit) start.current.onStorageInit(guiStorage);
    else guiStorage.addOfficialZorbelWebStores();
    start.current.onVmInit?.(store.getState().zorbelGui.vm);
    restoreEditorBackground(store);
    onOtherToolboxLayoutStored(() => store.dispatch(setToolboxLayout(getStoredToolboxLayout(defaultToolboxLayout))));
  }, [store]);

  const isShowing = getIsShowingProject(loadingState);
  useChanges("gui", { isShowing, projectId }, (before) => {
    if (isShowing && !before.isShowing) onProjectLoaded?.();
    if (projectId !== before.projectId) onUpdateProjectId?.(projectId);
  });

  // Without a project there is nothing to show: the crash screen takes over and offers a reload.
  if (getIsError(loadingState)) throw error ?? new Error("The project could not be loaded");

  return <GUIComponent {...layoutProps} isCreating={getIsAnyCreatingNewState(loadingState)} loading={loading} />;
}
