import { slice } from "./slice.ts";

/** Whether blocks are being dragged outside the code area. */
export const blockDragInitialState: boolean = false;

const BLOCK_DRAG_UPDATE = "zorbel-gui/block-drag/BLOCK_DRAG_UPDATE";

export const blockDragReducer = slice<boolean>(blockDragInitialState, {
  [BLOCK_DRAG_UPDATE]: (_state, { areBlocksOverGui }) => areBlocksOverGui,
});

export const updateBlockDrag = (areBlocksOverGui: boolean) => ({
  type: BLOCK_DRAG_UPDATE,
  areBlocksOverGui,
  meta: { throttle: 30 },
});
