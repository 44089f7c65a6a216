/*
 * Keeps the editor's store in step with the runtime. Events come in through a table of listeners,
 * which read the current state where they need it and dispatch actions. The wrapper component
 * subscribes to the machine and to the runtime inside it, and ends both subscriptions together. In
 * the other direction it hands the machine the page's keys and the user's name, and asks it for a
 * new target list once the editor is back in view, because target updates are dropped while the
 * project is presented or the sound recorder is open.
 */
import { useEffect, useLayoutEffect, useRef } from "react";
import type { MachineEvents } from "#runtime/events.ts";
import type { DamagedPart } from "#runtime/serialise/damage.ts";
import { attachKeyboard } from "#runtime/stage/keyboard.ts";
import type { Listeners } from "#runtime/util/emitter.ts";
import { submitOpenFields } from "#widgets/fields/index.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useChanges, useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { noteCodeChange, noteOtherChange, noteSharedScript } from "../../lib/undo/last-change.ts";
import { answerUndoKey } from "../../lib/undo/undo-key.ts";
import { closeAlertWithId, showExtensionAlert, showStandardAlert } from "../../reducers/alerts.ts";
import { updateBlockDrag } from "../../reducers/block-drag.ts";
import { setCustomStageSize } from "../../reducers/custom-stage-size.ts";
import { updateMicIndicator } from "../../reducers/mic-indicator.ts";
import { openUnknownPlatformModal } from "../../reducers/modals.ts";
import { updateMonitors } from "../../reducers/monitors.ts";
import {
  addCompileError,
  clearCompileErrors,
  setCompilerOptionsState,
  setFramerateState,
  setHasCloudVariables,
  setInterpolationState,
  setOpsPerFrameState,
  setPlatformMismatchDetails,
  setRuntimeOptionsState,
} from "../../reducers/pq.ts";
import { setProjectChanged } from "../../reducers/project-changed.ts";
import { nothingDeleted, setRestore } from "../../reducers/restore-deletion.ts";
import type { AppStore } from "../../reducers/store.ts";
import { updateTargets } from "../../reducers/targets.ts";
import { setVmRunning, setVmStarted, setVmTurbo } from "../../reducers/vm-status.ts";
import { getBlockly, getBlocklyEagerly } from "./extension-gui-api.ts";

/**
 * Numbers the compile errors. It lives outside the component, so the ids go on rising after a
 * remount and after the list has been cleared, and no two errors of a page share one.
 */
let compileErrorCount = 0;

/** An alert has no room for more. */
const MOST_NAMES = 12;

/**
 * With 14 parts the first 12 are named and a single "…" stands for the other two; with exactly 12
 * nothing is appended. An owner follows its part in brackets, as in "meow (Cat)".
 */
function nameParts(parts: readonly DamagedPart[]): string {
  const names = parts.slice(0, MOST_NAMES).map(({ name, owner }) => (owner ? `${name} (${owner})` : name));
  return [...names, ...(parts.length > MOST_NAMES ? ["…"] : [])].join(", ");
}

/** What happens in the store when the runtime reports something. */
function listenersFor(store: AppStore): Listeners<MachineEvents> {
  const { dispatch } = store;
  // Reads the state anew at each call. The listeners are made once for a store, so a state kept
  // from that moment would soon be out of date.
  const gui = () => store.getState().zorbelGui;
  const isEditing = () => !gui().mode.isFullScreen && !gui().mode.isPlayerOnly;
  return {
    targetsUpdate: ({ targetList, editingTarget }) => {
      if (isEditing() && !gui().modals.soundRecorder) dispatch(updateTargets(targetList, editingTarget));
    },
    PROJECT_CHANGED: (origin) => {
      // Who plays in full screen changes nothing worth keeping; edits that end meanwhile do, whoever made them.
      if (origin === "stage" && !isEditing()) return;
      // Only a missing mark is set, so a long run of edits dispatches this once. The notes for
      // undo below are still made on later changes, except on those that come from the history
      // itself.
      if (!gui().projectChanged) dispatch(setProjectChanged());
      if (origin === "code") noteCodeChange(store);
      else if (origin !== "history") noteOtherChange(store);
    },
    SCRIPT_SHARED: (target) => noteSharedScript(store, target),
    PROJECT_LOADING: () => dispatch(closeAlertWithId("projectDamaged")),
    // What was deleted or could not be saved belongs to the project before.
    PROJECT_LOADED: () => {
      dispatch(setRestore(nothingDeleted));
      dispatch(closeAlertWithId("savingError"));
    },
    FILE_DAMAGED: (parts, isProject) =>
      dispatch(showStandardAlert(isProject ? "projectDamaged" : "spriteDamaged", nameParts(parts))),
    MONITORS_UPDATE: (monitors) => dispatch(updateMonitors(monitors)),
    BLOCK_DRAG_UPDATE: (areBlocksOverGui) => dispatch(updateBlockDrag(areBlocksOverGui)),
    TURBO_MODE_ON: () => dispatch(setVmTurbo(true)),
    TURBO_MODE_OFF: () => dispatch(setVmTurbo(false)),
    PROJECT_RUN_START: () => dispatch(setVmRunning(true)),
    PROJECT_RUN_STOP: () => dispatch(setVmRunning(false)),
    RUNTIME_STARTED: () => {
      // The errors go with the start, so those that are listed afterwards were reported since
      // then.
      dispatch(setVmStarted(true));
      dispatch(clearCompileErrors());
    },
    RUNTIME_STOPPED: () => dispatch(setVmStarted(false)),
    PERIPHERAL_CONNECTION_LOST_ERROR: (details) => dispatch(showExtensionAlert(details)),
    MIC_LISTENING: (isListening) => dispatch(updateMicIndicator(isListening)),
    HAS_CLOUD_DATA_UPDATE: (hasCloudVariables) => {
      // Repeated reports of the same value leave the store alone.
      if (hasCloudVariables !== gui().pq.hasCloudVariables) dispatch(setHasCloudVariables(hasCloudVariables));
    },
    COMPILER_OPTIONS_CHANGED: (options) => dispatch(setCompilerOptionsState(options)),
    RUNTIME_OPTIONS_CHANGED: (options) => dispatch(setRuntimeOptionsState(options)),
    FRAMERATE_CHANGED: (framerate) => dispatch(setFramerateState(framerate)),
    OPSPERFRAME_CHANGED: (opsPerFrame) => dispatch(setOpsPerFrameState(opsPerFrame)),
    INTERPOLATION_CHANGED: (interpolation) => dispatch(setInterpolationState(interpolation)),
    STAGE_SIZE_CHANGED: (width, height) => dispatch(setCustomStageSize(width, height)),
    COMPILE_ERROR: (target, failure) => {
      // An Error turns into text with its name in front, such as "Error: …", which is why the
      // check below looks for a part of the text and not for the whole.
      const error = String(failure);
      // The project's author asked for this one.
      if (error.includes("Script explicitly disables compilation")) return;
      dispatch(addCompileError({ sprite: target.getName(), error, id: compileErrorCount++ }));
    },
    CREATE_UNSANDBOXED_EXTENSION_API: (api) => {
      // Extends the object that came with the event in place; nothing is returned to whoever sent
      // it.
      api.gui = { getBlockly, getBlocklyEagerly };
    },
  };
}

/** Mirrors the runtime's events into the store, and gives the runtime the page's keys and the user's name. */
export const VMListenerHOC: Wrapper = (Inner) =>
  function VMListener({ attachKeyboardEvents = true, onGreenFlag, ...props }) {
    const store = useEditorStore();
    const vm = useEditorState((state) => state.zorbelGui.vm);
    const username = useEditorState((state) => state.zorbelGui.pq.username);
    const takesTargets = useEditorState(
      ({ zorbelGui: { mode, modals } }) => !mode.isFullScreen && !mode.isPlayerOnly && !modals.soundRecorder,
    );
    const greenFlag = useRef(onGreenFlag);
    // The listeners stay attached from render to render. Through the ref they reach the newest
    // handler without being attached again, and a missing handler is simply skipped.
    greenFlag.current = onGreenFlag;

    // A layout effect: the manager inside starts the runtime in an ordinary one, and that event must not be missed.
    useLayoutEffect(() => {
      const stopVm = vm.listen({ ...listenersFor(store), PROJECT_START: () => greenFlag.current?.() });
      const stopRuntime = vm.runtime.listen({
        // Before all others: a colour that is being typed is one that the paint editor hands over.
        EDITS_WANTED: submitOpenFields,
        PLATFORM_MISMATCH: (platform, callback) => {
          const { modals, pq } = store.getState().zorbelGui;
          // A load hangs until it is answered, so one answer serves an earlier question as well.
          const earlier = modals.unknownPlatformModal ? pq.platformMismatchDetails.callback : null;
          // If question A is still open when B arrives, the new answer calls A's callback and then
          // B's. A third question would wrap that answer again, so a single one releases all three
          // in the order they came. Once the dialog is closed, the old callback is left out and is
          // not called twice.
          const answer = () => {
            earlier?.();
            callback();
          };
          store.dispatch(setPlatformMismatchDetails(platform, answer));
          store.dispatch(openUnknownPlatformModal());
        },
      });
      return () => {
        stopVm();
        stopRuntime();
      };
    }, [store, vm]);

    // What attachKeyboard returns serves as the clean-up, so the keys are detached when the option
    // is turned off, the machine changes or the component goes.
    useEffect(() => (attachKeyboardEvents ? attachKeyboard(vm) : undefined), [attachKeyboardEvents, vm]);

    useEffect(() => answerUndoKey(store), [store]);

    useEffect(() => {
      vm.postIOData("userData", { username });
    }, [vm, username]);

    // While the editor was hidden the list fell behind.
    useChanges("vm-listener", { takesTargets }, (before) => {
      // The request goes out only on the step from false to true. An earlier value that is missing
      // is not false and so asks for nothing.
      if (takesTargets && before.takesTargets === false) vm.emitTargetsUpdate(false);
    });

    return <Inner {...props} />;
  };
