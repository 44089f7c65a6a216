import { action, slice } from "#widgets/slice.ts";

export type MutationCallback = (mutation?: Element) => void;

export interface CustomProceduresState {
  active: boolean;
  /** The custom block's mutation when the dialog opened. */
  mutator: Element | null;
  /** Who gets the new mutation, or nothing after a cancel; called by the store's middleware. */
  callback: MutationCallback | null;
}
const initialState: CustomProceduresState = { active: false, mutator: null, callback: null };

export const openCustomBlockEditor = action(
  "zorbel-gui/custom-procedures/OPEN_CUSTOM_BLOCK_EDITOR",
  (mutator: Element, callback: MutationCallback) => ({ mutator, callback }),
);
export const closeCustomBlockEditor = action(
  "zorbel-gui/custom-procedures/CLOSE_CUSTOM_BLOCK_EDITOR",
  (mutation?: Element): { mutation?: Element } => ({ mutation }),
);

export const customProceduresReducer = slice(initialState)
  .on(openCustomBlockEditor, (_state, { mutator, callback }) => ({ active: true, mutator, callback }))
  .on(closeCustomBlockEditor, () => initialState);
