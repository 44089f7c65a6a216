/*
 * Mounts the editor's dialogs according to the store. Most come from a table that pairs a flag in
 * the modals state with a loader: a set flag draws the dialog, and its close request clears the
 * flag again, which takes it down. Their code comes through dynamic imports, so it is fetched only
 * when a loader runs. Three things stand outside the table: the restore point manager, the debug
 * window with its own local state, and collaboration, which has to outlast its window.
 */
import { type ComponentType, useCallback, useState } from "react";
import type { Load } from "#widgets/on-demand/load-once.ts";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { RestorePointManager } from "../../containers/project/restore-points/restore-point-manager.tsx";
import {
  loadBackdropCatalogue,
  loadCostumeCatalogue,
  loadSpriteCatalogue,
  withList,
} from "../../lib/libraries/catalogues.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeCollaborationModal } from "../../reducers/collaboration.ts";
import { closeModal, type ModalName } from "../../reducers/modals.ts";
import { LocalDataDebugWindow } from "./debug-window/local-data-debug-window.tsx";

/**
 * These three are named because several entries, or a loader wrapped in `withList`, use them. Two
 * entries that import the same module share one copy of it, as the module system keeps what it has
 * loaded.
 */
const costumeLibraries = () => import("../../containers/libraries/costume-library.tsx");
const spriteLibrary = () => import("../../containers/libraries/sprite-library.tsx");
const settings = () => import("../settings/settings-modal/settings-modal.tsx");

interface Dialog {
  /**
   * Names the dialog in the store and also serves as its React key and id, so two entries must not
   * share a flag.
   */
  flag: ModalName;
  /** The player does without it. */
  isForEditing?: boolean;
  /**
   * Must resolve to the component itself and not to its module, which is why the loaders pick a
   * named export. The component gets nothing but the close handler, so it takes all else from the
   * store or other sources of its own.
   */
  load: Load<ComponentType<{ onRequestClose: () => void }>>;
}

/** Dialogs that show while their flag is set. A later one lies above. */
const dialogs: Dialog[] = [
  {
    flag: "costumeLibrary",
    isForEditing: true,
    load: withList(loadCostumeCatalogue, async () => (await costumeLibraries()).CostumeLibrary),
  },
  {
    flag: "backdropLibrary",
    isForEditing: true,
    load: withList(loadBackdropCatalogue, async () => (await costumeLibraries()).BackdropLibrary),
  },
  {
    flag: "spriteLibrary",
    isForEditing: true,
    load: withList(loadSpriteCatalogue, async () => (await spriteLibrary()).SpriteLibrary),
  },
  { flag: "settingsModal", load: async () => (await settings()).AdvancedSettingsModal },
  { flag: "kelvraSettingsModal", load: async () => (await settings()).KelvraSettingsModal },
  {
    flag: "toolboxLayoutModal",
    load: async () => (await import("../../containers/code/toolbox-layout-modal.tsx")).ToolboxLayoutModalContainer,
  },
  {
    flag: "spriteLayerModal",
    load: async () => (await import("../sprites/sprite-layer-modal/sprite-layer-modal.tsx")).ConnectedSpriteLayerModal,
  },
  {
    flag: "fontsModal",
    load: async () => (await import("../assets/fonts-modal/fonts-modal.tsx")).FontsModalContainer,
  },
  {
    flag: "gitModal",
    load: async () => (await import("../../git/window/git-modal-container.tsx")).GitModalContainer,
  },
  {
    flag: "usernameModal",
    load: async () => (await import("../settings/username-modal/username-modal.tsx")).UsernameModalContainer,
  },
  {
    flag: "unknownPlatformModal",
    load: async () =>
      (await import("../project/load-problem-modals/unknown-platform-modal.tsx")).UnknownPlatformModalContainer,
  },
  {
    flag: "customExtensionModal",
    load: async () =>
      (await import("../../containers/extensions/custom-extension-modal.tsx")).CustomExtensionModalContainer,
  },
  {
    flag: "vantleExtensionModal",
    load: async () =>
      (await import("../../containers/extensions/vantle-extension-modal.tsx")).VantleExtensionModalContainer,
  },
  {
    flag: "extensionImportMethodModal",
    load: async () =>
      (await import("../../containers/extensions/extension-import-method-modal.tsx"))
        .ExtensionImportMethodModalContainer,
  },
  {
    flag: "connectionModal",
    isForEditing: true,
    load: async () => (await import("../../containers/extensions/connection-modal.tsx")).ConnectionModalContainer,
  },
  {
    flag: "tipsLibrary",
    isForEditing: true,
    load: async () => (await import("../tutorials/tips-library/tips-library.tsx")).TipsLibrary,
  },
  {
    flag: "invalidProjectModal",
    load: async () => (await import("../project/load-problem-modals/invalid-project-modal.tsx")).InvalidProjectModal,
  },
];

const collaborationModal = async () =>
  (await import("../../collaboration/window/collaboration-modal-container.tsx")).CollaborationModalContainer;

/** Loaded when it is first needed, and then always there: closing the window doesn't end a room. */
function Collaboration() {
  const { dispatch } = useEditorStore();
  // A room counts as well as the window, so a room that exists while the window is closed is
  // enough to have this loaded.
  const isNeeded = useEditorState(({ zorbelGui: { collaboration } }) => {
    return collaboration.modalVisible || collaboration.roomId !== null;
  });
  const [wasNeeded, setNeeded] = useState(isNeeded);
  // Setting state while drawing makes React draw this component again at once. The condition keeps
  // that from looping, and nothing sets the value back. Opening the window makes both values true;
  // closing it without a room makes `isNeeded` false, but `wasNeeded` stays true and the dialog
  // stays mounted.
  if (isNeeded && !wasNeeded) setNeeded(true);
  if (!wasNeeded) return null;
  return (
    <LoadedDialog
      id="collaborationModal"
      load={collaborationModal}
      onRequestClose={() => dispatch(closeCollaborationModal())}
    />
  );
}

/** What is there in every arrangement, whether it shows or only works in the background. */
export function Dialogs() {
  const { dispatch, getState } = useEditorStore();
  const modals = useEditorState((state) => state.zorbelGui.modals);
  // Only holds back the drawing and leaves the flags alone. With `costumeLibrary` set, the player
  // shows nothing, and the library appears once the editor is back, unless the flag has been
  // cleared by then. `settingsModal` shows in both.
  const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
  // Reads the state at the moment of closing through `getState`, so the callback is the current
  // one and `Dialogs` needn't be drawn again when the mismatch details change.
  const close = (flag: ModalName) => {
    // The load that has opened this one waits, also when the dialog itself never came to be shown.
    if (flag === "unknownPlatformModal") getState().zorbelGui.pq.platformMismatchDetails.callback?.();
    dispatch(closeModal(flag));
  };
  // Kept here and not in the store, so it has no flag in the table. The debug window is mounted
  // even while this is false, because it has to listen for the keys that open it.
  const [isDebugWindowOpen, setDebugWindowOpen] = useState(false);
  // Works from the previous value, so the function can stay the same for good and still toggle
  // correctly.
  const toggleDebugWindow = useCallback(() => setDebugWindowOpen((isOpen) => !isOpen), []);
  return (
    <>
      <RestorePointManager />
      <LocalDataDebugWindow visible={isDebugWindowOpen} onToggleDebugWindow={toggleDebugWindow} />
      {dialogs.map(
        ({ flag, isForEditing, load }) =>
          modals[flag] &&
          !(isForEditing && isPlayerOnly) && (
            <LoadedDialog id={flag} key={flag} load={load} onRequestClose={() => close(flag)} />
          ),
      )}
      <Collaboration />
    </>
  );
}
