import { action, slice } from "#widgets/slice.ts";

export const updateBlockDrag = action("zorbel-gui/block-drag/BLOCK_DRAG_UPDATE", (areBlocksOverGui: boolean) => ({
  areBlocksOverGui,
  meta: { throttle: 30 },
}));

/** Whether blocks are being dragged outside the code area. */
export const blockDragReducer = slice(false).on(updateBlockDrag, (_state, { areBlocksOverGui }) => areBlocksOverGui);
