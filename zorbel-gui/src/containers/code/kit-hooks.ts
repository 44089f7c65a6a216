/*
 * Connects the block editor with the rest of the app. Hooks set on the kit turn its requests into
 * actions for the store, while the buttons of the palette call the kit, the virtual machine or the
 * browser. The hooks need only the kit and the store, but the buttons are bound to the workspace
 * of one code area, whose palette must exist by then.
 */
import type { Kit } from "#block-kit/kit.ts";
import type { PaletteButton } from "#block-kit/toolbox/items.ts";
import { addresses } from "#distribution/product.ts";
import { activateColorPicker } from "../../reducers/color-picker.ts";
import { setConnectionModalExtensionId } from "../../reducers/connection-modal.ts";
import { openCustomBlockEditor } from "../../reducers/custom-procedures.ts";
import { activateTab, SOUNDS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { openConnectionModal, openSoundRecorder } from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";
import type { CodeAreaContext } from "./workspace.ts";

export function handleConnectionModalStart({ dispatch }: AppStore, extensionId: string): void {
  // The id goes into the store first, so that the modal finds it there when it opens.
  dispatch(setConnectionModalExtensionId(extensionId));
  dispatch(openConnectionModal());
}

/** What the blocks ask of the rest of the editor. */
export function installKitHooks(kit: Kit, store: AppStore): void {
  const { dispatch } = store;
  kit.statusButtonCallback = (extensionId) => handleConnectionModalStart(store, extensionId);
  kit.recordSoundCallback = () => {
    // Switches to the sounds tab before the recorder opens over it.
    dispatch(activateTab(SOUNDS_TAB_INDEX));
    dispatch(openSoundRecorder());
  };
  kit.FieldColourSlider.activateEyedropper_ = (callback) => dispatch(activateColorPicker(callback));
  kit.Procedures.externalProcedureDefCallback = (mutation, callback) =>
    dispatch(openCustomBlockEditor(mutation, callback));
}

function openWebPage(address: string | null): void {
  // The URL constructor throws on text such as "docs/page", so that is sorted out first, along
  // with null and the empty string.
  if (!address || !URL.canParse(address)) return;
  // Other schemes, such as "javascript:" or "file:", open nothing. With "noopener" the new page
  // gets no handle on the editor's window.
  if (["http:", "https:"].includes(new URL(address).protocol)) window.open(address, "_blank", "noopener");
}

/** What the buttons in the palette do. */
export function registerPaletteButtons({ kit, vm, workspace }: CodeAreaContext): void {
  const buttons: Record<string, (button: PaletteButton) => void> = {
    MAKE_A_VARIABLE: () => kit.Variables.createVariable(workspace, null, kit.SCALAR_VARIABLE_TYPE),
    MAKE_A_LIST: () => kit.Variables.createVariable(workspace, null, kit.LIST_VARIABLE_TYPE),
    MAKE_A_PROCEDURE: () => kit.Procedures.createProcedureDefCallback_(workspace),
    EXTENSION_CALLBACK: ({ callbackData_ }) => vm.handleExtensionButtonPress(callbackData_ ?? ""),
    OPEN_EXTENSION_DOCS: ({ callbackData_ }) => openWebPage(callbackData_),
  };
  const { documentation } = addresses;
  // The page name is appended as it is, so the address has to bring its own closing slash. Without
  // an address no callback is registered for this key.
  if (documentation) buttons.OPEN_RETURN_DOCS = () => openWebPage(`${documentation}return`);
  // The palette has a workspace of its own, and its buttons look for their callbacks there, not in
  // the one of the scripts.
  const palette = workspace.getFlyout().getWorkspace();
  for (const [key, press] of Object.entries(buttons)) palette.registerButtonCallback(key, press as never);
}
