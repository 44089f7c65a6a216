import { slice } from "./slice.ts";

export interface ConnectionModalState {
  /** The extension whose device the dialog connects. */
  extensionId: string | null;
}
export const connectionModalInitialState: ConnectionModalState = { extensionId: null };

const SET_ID = "zorbel-gui/connection-modal/setId";

export const connectionModalReducer = slice<ConnectionModalState>(connectionModalInitialState, {
  [SET_ID]: (state, { extensionId }) => ({ ...state, extensionId }),
});

export const setConnectionModalExtensionId = (extensionId: string) => ({ type: SET_ID, extensionId });
