import { slice } from "#widgets/slice.ts";

export type MutationCallback = (mutation?: Element) => void;

export interface CustomProceduresState {
  active: boolean;
  /** The custom block's mutation when the dialog opened. */
  mutator: Element | null;
  /** Who gets the new mutation, or nothing after a cancel; called by the store's middleware. */
  callback: MutationCallback | null;
}
const initialState: CustomProceduresState = { active: false, mutator: null, callback: null };

const OPEN_CUSTOM_BLOCK_EDITOR = "zorbel-gui/custom-procedures/OPEN_CUSTOM_BLOCK_EDITOR";
export const CLOSE_CUSTOM_BLOCK_EDITOR = "zorbel-gui/custom-procedures/CLOSE_CUSTOM_BLOCK_EDITOR";

export const customProceduresReducer = slice<CustomProceduresState>(initialState, {
  [OPEN_CUSTOM_BLOCK_EDITOR]: (_state, { mutator, callback }) => ({ active: true, mutator, callback }),
  [CLOSE_CUSTOM_BLOCK_EDITOR]: () => initialState,
});

export const openCustomBlockEditor = (mutator: Element, callback: MutationCallback) => ({
  type: OPEN_CUSTOM_BLOCK_EDITOR,
  mutator,
  callback,
});
export const closeCustomBlockEditor = (mutation?: Element) => ({ type: CLOSE_CUSTOM_BLOCK_EDITOR, mutation });
