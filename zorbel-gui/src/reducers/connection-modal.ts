import { slice } from "#widgets/slice.ts";

export interface ConnectionModalState {
  /** The extension whose device the dialog connects. */
  extensionId: string | null;
}
const initialState: ConnectionModalState = { extensionId: null };

const SET_ID = "zorbel-gui/connection-modal/setId";

export const connectionModalReducer = slice<ConnectionModalState>(initialState, {
  [SET_ID]: (state, { extensionId }) => ({ ...state, extensionId }),
});

export const setConnectionModalExtensionId = (extensionId: string) => ({ type: SET_ID, extensionId });
