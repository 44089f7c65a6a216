import { action, slice } from "#widgets/slice.ts";

export interface HoveredTargetState {
  /** The sprite under a dragged block, asset or sprite. */
  sprite: string | null;
  receivedBlocks: boolean;
}
export const hoveredTargetInitialState: HoveredTargetState = { sprite: null, receivedBlocks: false };

export const setHoveredSprite = action("zorbel-gui/hovered-target/SET_HOVERED_SPRITE", (sprite: string | null) => ({
  sprite,
}));
export const setReceivedBlocks = action("zorbel-gui/hovered-target/SET_RECEIVED_BLOCKS", (receivedBlocks: boolean) => ({
  receivedBlocks,
}));

export const hoveredTargetReducer = slice(hoveredTargetInitialState)
  // What one sprite received says nothing about the next.
  .on(setHoveredSprite, (state, { sprite }) => (sprite === state.sprite ? state : { sprite, receivedBlocks: false }))
  .on(setReceivedBlocks, (state, { receivedBlocks }) => ({ ...state, receivedBlocks }));
