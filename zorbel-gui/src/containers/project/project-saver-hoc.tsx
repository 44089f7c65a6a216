/*
 * Decides when the open project is saved, and has the browser ask before unsaved work is left.
 * Changes to a saveable project start a timer, whose end only dispatches a request; the loading
 * state that follows from it is what starts saveToServer. Manual saves, copies and remixes take
 * the same way through the store. Saves and telemetry events both follow from comparing the
 * present flags with the previous ones.
 */
import { useCallback, useEffect, useRef } from "react";
import type { Wrapper } from "../../lib/editor-props.ts";
import {
  clearAutoSave,
  getProjectThumbnail,
  reportTelemetryEvent,
  SAVE_KINDS,
  saveToServer,
} from "../../lib/project/project-saver.ts";
import { hasUnsavedWork } from "../../lib/project/unsaved-work.ts";
import { useChanges, useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import {
  autoUpdateProject,
  createProject,
  getIsAnyCreatingNewState,
  getIsCreatingCopy,
  getIsCreatingNew,
  getIsLoading,
  getIsRemixing,
  getIsShowingWithId,
  getIsShowingWithoutId,
  getIsUpdating,
} from "../../reducers/project-state.ts";
import { setAutoSaveTimeoutId } from "../../reducers/timeout.ts";

/** Asks before unsaved work is left, and saves to a project server where the editor has one. */
export const ProjectSaverHOC: Wrapper = (Inner) =>
  function ProjectSaver(allProps) {
    const {
      autoSaveIntervalSecs = 600,
      onRemixing,
      onSetProjectSaver,
      onSetProjectThumbnailer,
      onUpdateProjectData,
      onUpdateProjectThumbnail,
      ...props
    } = allProps;
    const { canSave = false, canCreateNew = false, isShared = false, onProjectTelemetryEvent } = props;
    const store = useEditorStore();
    const projectChanged = useEditorState((state) => state.zorbelGui.projectChanged);
    const loadingState = useEditorState((state) => state.zorbelGui.projectState.loadingState);
    const saveProps = { onProjectTelemetryEvent, onUpdateProjectData, onUpdateProjectThumbnail };

    const now = {
      canSave,
      isShared,
      isAnyCreatingNew: getIsAnyCreatingNewState(loadingState),
      isLoading: getIsLoading(loadingState),
      isUpdating: getIsUpdating(loadingState),
      isCreatingNew: getIsCreatingNew(loadingState),
      isCreatingCopy: getIsCreatingCopy(loadingState),
      isRemixing: getIsRemixing(loadingState),
      canCreate: canCreateNew && getIsShowingWithoutId(loadingState),
    };
    const isSaveable = canSave && getIsShowingWithId(loadingState);
    // tryToAutoSave is held by timers and by the receiver of onSetProjectSaver for longer than one
    // render. The ref lets it see the present value without changing its identity.
    const saveable = useRef(isSaveable);
    saveable.current = isSaveable;

    const tryToAutoSave = useCallback(() => {
      if (store.getState().zorbelGui.projectChanged && saveable.current) store.dispatch(autoUpdateProject());
    }, [store]);
    // Also after a save that failed, or that was overtaken by new changes.
    const needsSave = projectChanged && isSaveable;
    useEffect(() => {
      // One timer runs at a time, and further changes do not extend it: with 600 seconds, changes
      // at 0 and 299 lead to a save at 600.
      if (!needsSave || store.getState().zorbelGui.timeout.autoSaveTimeoutId !== null) return;
      const handleTimeout = () => {
        // Where there is nothing to save by now, later changes need a time of their own.
        store.dispatch(setAutoSaveTimeoutId(null));
        tryToAutoSave();
      };
      // There is no cleanup here, because the timer has to survive renders in which needsSave
      // turns false. During a save the project is not saveable, so needsSave falls and rises again
      // if changes remain, which starts the next timer.
      store.dispatch(setAutoSaveTimeoutId(setTimeout(handleTimeout, autoSaveIntervalSecs * 1000)));
    }, [store, needsSave, tryToAutoSave, autoSaveIntervalSecs]);

    useChanges("project-saver", now, (before) => {
      // The first call has nothing to compare with. Without this, an editor that starts with
      // canSave set would count as having just gained it, and save at once.
      if (before.canSave === undefined) return;
      const began = (flag: keyof typeof now) => now[flag] && !before[flag];
      const ended = (flag: keyof typeof now) => !now[flag] && before[flag];
      if (ended("isAnyCreatingNew")) reportTelemetryEvent(store, saveProps, "projectWasCreated");
      if (ended("isLoading")) reportTelemetryEvent(store, saveProps, "projectDidLoad");
      if (began("isUpdating")) saveToServer(store, saveProps, SAVE_KINDS.update);
      if (began("isCreatingNew")) saveToServer(store, saveProps, SAVE_KINDS.create);
      if (began("isCreatingCopy")) saveToServer(store, saveProps, SAVE_KINDS.copy);
      if (began("isRemixing") || ended("isRemixing")) onRemixing?.(now.isRemixing);
      if (began("isRemixing")) saveToServer(store, saveProps, SAVE_KINDS.remix);
      // What has just been created or saved needs no further save.
      if (before.isCreatingNew) return;
      if (began("canCreate")) store.dispatch(createProject());
      // Likewise, a right to save that arrives just as an update ends does not start a second one.
      if (before.isUpdating) return;
      if (isSaveable && (began("canSave") || began("isShared"))) store.dispatch(autoUpdateProject());
    });

    useEffect(() => {
      const leavePageConfirm = (event: BeforeUnloadEvent) => {
        const { alerts } = store.getState().zorbelGui;
        // A copy of unchanged work is lost too when its page goes before the file is there.
        if (!hasUnsavedWork(store) && !alerts.alertsList.some(({ alertId }) => alertId === "saving")) return;
        // Browsers differ in which of the two they heed, so both are set.
        event.preventDefault();
        event.returnValue = true;
      };
      window.addEventListener("beforeunload", leavePageConfirm);
      return () => {
        window.removeEventListener("beforeunload", leavePageConfirm);
        // The timer is recorded in the store and would otherwise run on after the component is
        // gone.
        clearAutoSave(store);
      };
    }, [store]);

    // biome-ignore lint/correctness/useExhaustiveDependencies: offered once, when the editor is there
    useEffect(() => {
      onSetProjectSaver?.(tryToAutoSave);
      onSetProjectThumbnailer?.((callback) => getProjectThumbnail(store, callback));
      return () => {
        // Null tells the receiver that the functions handed out on mount no longer apply.
        onSetProjectSaver?.(null);
        onSetProjectThumbnailer?.(null);
      };
    }, []);

    return <Inner {...props} />;
  };
