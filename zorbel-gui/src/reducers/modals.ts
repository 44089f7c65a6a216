/*
 * Keeps an open flag for each dialog, together with the data that the extension dialogs work on.
 * The creators at the end bind openModal or closeModal to one name, and both actions go through
 * show, which writes that single flag. Unlike menus, dialogs know nothing of each other, so
 * opening one leaves the others open. The selected extensions are set by actions of their own,
 * separately from the flag of the dialog that uses them.
 */
import { action, slice } from "#widgets/slice.ts";

/** An extension waiting in the dialog that asks how to import it. */
export interface SelectedExtension {
  extensionId: string;
  extensionURL?: string;
  displayName?: string;
  kind?: "extension-url" | "native-extension" | "procedure-returns";
  /** All that Vantle says of it, for add-ons that watch the store. */
  _vantleMeta?: object;
  /**
   * Lets further details travel along with an extension. They are typed unknown, so a reader has
   * to check them before use.
   */
  [detail: string]: unknown;
}

/** What the custom extension dialog opens with. */
export interface CustomExtensionModalData {
  initialType?: "url" | "file" | "text";
  initialText?: string;
}

/**
 * The one list of dialogs: ModalName and the flags in ModalsState both follow from its keys, so a
 * new dialog begins with an entry here.
 */
const flags = {
  backdropLibrary: false,
  costumeLibrary: false,
  extensionLibrary: false,
  loadingProject: false,
  telemetryModal: false,
  soundLibrary: false,
  spriteLibrary: false,
  soundRecorder: false,
  connectionModal: false,
  tipsLibrary: false,
  usernameModal: false,
  settingsModal: false,
  kelvraSettingsModal: false,
  toolboxLayoutModal: false,
  spriteLayerModal: false,
  customExtensionModal: false,
  vantleExtensionModal: false,
  extensionImportMethodModal: false,
  restorePointModal: false,
  fontsModal: false,
  unknownPlatformModal: false,
  invalidProjectModal: false,
  gitModal: false,
};
export type ModalName = keyof typeof flags;

/**
 * The flags plus three fields that are no dialogs. Those three are outside ModalName, so openModal
 * and closeModal do not accept their names.
 */
export interface ModalsState extends Record<ModalName, boolean> {
  selectedExtension: SelectedExtension | null;
  /**
   * Independent of selectedExtension: setting either leaves the other unchanged.
   */
  selectedExtensions: SelectedExtension[];
  /**
   * Null while the dialog is closed, and also when it was opened without data.
   */
  customExtensionModalData: CustomExtensionModalData | null;
}

const initialState: ModalsState = {
  ...flags,
  selectedExtension: null,
  selectedExtensions: [],
  customExtensionModalData: null,
};

/**
 * Not exported: other modules open a dialog through the bound creators below, whereas closeModal
 * can be used with any name directly.
 */
const openModal = action(
  "zorbel-gui/modals/OPEN_MODAL",
  (modal: ModalName, data?: CustomExtensionModalData | null): { modal: ModalName; data?: typeof data } => ({
    modal,
    data,
  }),
);
export const closeModal = action("zorbel-gui/modals/CLOSE_MODAL", (modal: ModalName) => ({ modal }));
/**
 * Null clears the selection. This does not open or close extensionImportMethodModal, and closing
 * that dialog does not clear the selection.
 */
export const setSelectedExtension = action(
  "zorbel-gui/modals/SET_SELECTED_EXTENSION",
  (extension: SelectedExtension | null) => ({ extension }),
);
/**
 * Replaces the whole list; nothing is merged with the extensions that were there.
 */
export const setSelectedExtensions = action(
  "zorbel-gui/modals/SET_SELECTED_EXTENSIONS",
  (extensions: SelectedExtension[]) => ({ extensions }),
);

// Any name is accepted, so that code from outside can keep a dialog of its own here.
const show = (state: ModalsState, modal: string, visible: boolean, data: CustomExtensionModalData | null) => ({
  ...state,
  [modal]: visible,
  ...(modal === "customExtensionModal" && { customExtensionModalData: data }),
});

/**
 * Data matters for customExtensionModal alone. Opening it without data stores null, so the text of
 * an earlier opening does not come back, and closing it stores null as well. For another dialog,
 * such as gitModal, the stored data stays as it is.
 */
export const modalsReducer = slice(initialState)
  .on(openModal, (state, { modal, data }) => show(state, modal, true, data ?? null))
  .on(closeModal, (state, { modal }) => show(state, modal, false, null))
  .on(setSelectedExtension, (state, { extension }) => ({ ...state, selectedExtension: extension }))
  .on(setSelectedExtensions, (state, { extensions }) => ({ ...state, selectedExtensions: extensions }));

export const openBackdropLibrary = () => openModal("backdropLibrary");
export const openCostumeLibrary = () => openModal("costumeLibrary");
export const openExtensionLibrary = () => openModal("extensionLibrary");
/**
 * This flag alone is enough to show the loading screen; see isLoadingScreenShown.
 */
export const openLoadingProject = () => openModal("loadingProject");
export const openSoundLibrary = () => openModal("soundLibrary");
export const openSpriteLibrary = () => openModal("spriteLibrary");
export const openSoundRecorder = () => openModal("soundRecorder");
export const openConnectionModal = () => openModal("connectionModal");
export const openTipsLibrary = () => openModal("tipsLibrary");
export const openUsernameModal = () => openModal("usernameModal");
export const openSettingsModal = () => openModal("settingsModal");
export const openKelvraSettingsModal = () => openModal("kelvraSettingsModal");
export const openToolboxLayoutModal = () => openModal("toolboxLayoutModal");
export const openSpriteLayerModal = () => openModal("spriteLayerModal");
/**
 * The one opener that passes data on, to fill in the dialog's first type and text.
 */
export const openCustomExtensionModal = (data?: CustomExtensionModalData) => openModal("customExtensionModal", data);
export const openVantleExtensionModal = () => openModal("vantleExtensionModal");
export const openExtensionImportMethodModal = () => openModal("extensionImportMethodModal");
export const openRestorePointModal = () => openModal("restorePointModal");
export const openFontsModal = () => openModal("fontsModal");
export const openUnknownPlatformModal = () => openModal("unknownPlatformModal");
export const openInvalidProjectModal = () => openModal("invalidProjectModal");
export const openGitModal = () => openModal("gitModal");

export const closeBackdropLibrary = () => closeModal("backdropLibrary");
export const closeCostumeLibrary = () => closeModal("costumeLibrary");
export const closeExtensionLibrary = () => closeModal("extensionLibrary");
/**
 * The loading screen can stay after this, because isLoadingScreenShown also looks at the loading
 * state of the project.
 */
export const closeLoadingProject = () => closeModal("loadingProject");
/**
 * Has no matching opener here: initTelemetryModal in gui.ts raises this flag in the state that a
 * window starts with.
 */
export const closeTelemetryModal = () => closeModal("telemetryModal");
export const closeSpriteLibrary = () => closeModal("spriteLibrary");
export const closeSoundLibrary = () => closeModal("soundLibrary");
export const closeSoundRecorder = () => closeModal("soundRecorder");
export const closeTipsLibrary = () => closeModal("tipsLibrary");
export const closeConnectionModal = () => closeModal("connectionModal");
export const closeUsernameModal = () => closeModal("usernameModal");
export const closeSettingsModal = () => closeModal("settingsModal");
export const closeKelvraSettingsModal = () => closeModal("kelvraSettingsModal");
export const closeToolboxLayoutModal = () => closeModal("toolboxLayoutModal");
export const closeSpriteLayerModal = () => closeModal("spriteLayerModal");
/**
 * Also drops the data that the dialog was opened with.
 */
export const closeCustomExtensionModal = () => closeModal("customExtensionModal");
export const closeVantleExtensionModal = () => closeModal("vantleExtensionModal");
export const closeExtensionImportMethodModal = () => closeModal("extensionImportMethodModal");
export const closeRestorePointModal = () => closeModal("restorePointModal");
export const closeFontsModal = () => closeModal("fontsModal");
export const closeUnknownPlatformModal = () => closeModal("unknownPlatformModal");
export const closeInvalidProjectModal = () => closeModal("invalidProjectModal");
export const closeGitModal = () => closeModal("gitModal");
