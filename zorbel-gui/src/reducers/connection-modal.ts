/*
 * Remembers which extension the connection dialog is for; the id stays until another one replaces
 * it, and whether the dialog shows is a separate flag in modals.ts.
 */
import { action, slice } from "#widgets/slice.ts";

export interface ConnectionModalState {
  /** The extension whose device the dialog connects. */
  extensionId: string | null;
}
const initialState: ConnectionModalState = { extensionId: null };

export const setConnectionModalExtensionId = action("zorbel-gui/connection-modal/setId", (extensionId: string) => ({
  extensionId,
}));

export const connectionModalReducer = slice(initialState).on(
  setConnectionModalExtensionId,
  (state, { extensionId }) => ({ ...state, extensionId }),
);
