import { useEffect } from "react";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { eventClientPoint } from "../../lib/drag/client-point.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { useAssetDrag } from "../../lib/drag/use-asset-drag.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { setHoveredSprite, setReceivedBlocks } from "../../reducers/hovered-target.ts";
import { findBlockDropTarget, findDropWindowTarget, findPlaceInCode } from "../drag/block-drop-target.ts";
import { createSpriteActions } from "./sprite-actions.ts";

/** A quick hand lets go right after the move with which the blocks left the code area. */
const dragEvents = ["pointermove", "pointerup"] as const;

/**
 * Keeps the hovered target true for fingers and for blocks, which tiles do not notice, and copies scripts that are
 * dragged out of the code area onto a tile or into the window of another target. The tiles may be out of sight. Scripts
 * out of the backpack go into such windows too.
 */
export function useDropTargets(vm: VirtualMachine): void {
  const store = useEditorStore();
  useAssetDrag({
    onStart: () => {},
    onEnd: (drag) => {
      const { currentOffset, dragType } = drag;
      const target = dragType === DragConstants.BACKPACK_CODE && currentOffset && findDropWindowTarget(currentOffset);
      if (!target) return;
      const place = findPlaceInCode(currentOffset, store.getState().locales.isRtl);
      void createSpriteActions(vm, store).dropOnTarget(drag, target, place);
    },
  });
  useEffect(() => {
    const { dispatch, getState } = store;
    const { dropBlocks } = createSpriteActions(vm, store);
    const getHoveredTargetId = () => getState().zorbelGui.hoveredTarget.sprite;
    let pointer = { x: 0, y: 0 };
    const handleGlobalBlockDragMove = (event: PointerEvent | TouchEvent) => {
      pointer = eventClientPoint(event);
      const target = findBlockDropTarget(pointer);
      if (target !== getHoveredTargetId()) dispatch(setHoveredSprite(target));
    };
    // Drags of tiles end in listeners of the window as well, which were added later and so come after this one.
    window.addEventListener("touchend", handleGlobalBlockDragMove, true);

    let blockDragActive = false;
    const detachBlockDragListeners = () => {
      blockDragActive = false;
      for (const type of dragEvents) document.removeEventListener(type, handleGlobalBlockDragMove, true);
    };
    const handleBlockDragUpdate = (areBlocksOverGui: boolean) => {
      if (!areBlocksOverGui) {
        // A tile that was touched before is no target of this drag.
        if (!blockDragActive) dispatch(setHoveredSprite(null));
        return;
      }
      blockDragActive = true;
      // In the capture phase nothing can swallow them.
      for (const type of dragEvents) document.addEventListener(type, handleGlobalBlockDragMove, true);
    };
    const handleBlockDragEnd = (blocks: BlockRecord[]) => {
      // Blocks that never left the code area are no concern of the tiles.
      if (!blockDragActive) return;
      detachBlockDragListeners();
      const target = getHoveredTargetId();
      const source = getState().zorbelGui.targets.editingTarget;
      if (!target || !source || target === source || !vm.runtime.getTargetById(target)) return;
      void dropBlocks(blocks, target, source, findPlaceInCode(pointer, getState().locales.isRtl));
      dispatch(setReceivedBlocks(true));
    };
    vm.on("BLOCK_DRAG_UPDATE", handleBlockDragUpdate);
    vm.on("BLOCK_DRAG_END", handleBlockDragEnd);
    return () => {
      window.removeEventListener("touchend", handleGlobalBlockDragMove, true);
      vm.off("BLOCK_DRAG_UPDATE", handleBlockDragUpdate);
      vm.off("BLOCK_DRAG_END", handleBlockDragEnd);
      detachBlockDragListeners();
    };
  }, [vm, store]);
}
