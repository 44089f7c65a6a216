import { slice } from "#widgets/slice.ts";

export interface HoveredTargetState {
  /** The sprite under a dragged block, asset or sprite. */
  sprite: string | null;
  receivedBlocks: boolean;
}
export const hoveredTargetInitialState: HoveredTargetState = { sprite: null, receivedBlocks: false };

const SET_HOVERED_SPRITE = "zorbel-gui/hovered-target/SET_HOVERED_SPRITE";
const SET_RECEIVED_BLOCKS = "zorbel-gui/hovered-target/SET_RECEIVED_BLOCKS";

export const hoveredTargetReducer = slice<HoveredTargetState>(hoveredTargetInitialState, {
  // What one sprite received says nothing about the next.
  [SET_HOVERED_SPRITE]: (state, { sprite }) => (sprite === state.sprite ? state : { sprite, receivedBlocks: false }),
  [SET_RECEIVED_BLOCKS]: (state, { receivedBlocks }) => ({ ...state, receivedBlocks }),
});

export const setHoveredSprite = (sprite: string | null) => ({ type: SET_HOVERED_SPRITE, sprite });
export const setReceivedBlocks = (receivedBlocks: boolean) => ({ type: SET_RECEIVED_BLOCKS, receivedBlocks });
