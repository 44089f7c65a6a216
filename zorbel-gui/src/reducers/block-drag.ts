import { slice } from "#widgets/slice.ts";

const BLOCK_DRAG_UPDATE = "zorbel-gui/block-drag/BLOCK_DRAG_UPDATE";

/** Whether blocks are being dragged outside the code area. */
export const blockDragReducer = slice<boolean>(false, {
  [BLOCK_DRAG_UPDATE]: (_state, { areBlocksOverGui }) => areBlocksOverGui,
});

export const updateBlockDrag = (areBlocksOverGui: boolean) => ({
  type: BLOCK_DRAG_UPDATE,
  areBlocksOverGui,
  meta: { throttle: 30 },
});
