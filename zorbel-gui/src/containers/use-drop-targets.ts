import { useEffect } from "react";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { eventClientPoint } from "../lib/drag/client-point.ts";
import type { Point } from "../lib/geometry.ts";
import { useEditorStore } from "../lib/store-hooks.ts";
import { setHoveredSprite, setReceivedBlocks } from "../reducers/hovered-target.ts";
import type { SpriteActions } from "./sprite-actions.ts";

/** Id of the target whose tile is the topmost at a point. */
function getBlockDropTargetFromPoint({ x, y }: Point): string | null {
  for (const element of document.elementsFromPoint(x, y)) {
    const tile = element.closest("[data-block-drop-target-id]");
    if (tile) return tile.getAttribute("data-block-drop-target-id");
  }
  return null;
}

/**
 * Keeps the hovered target true for fingers and for blocks, which tiles do not notice, and copies scripts that are
 * dragged out of the code area onto a tile.
 */
export function useDropTargets(vm: VirtualMachine, { dropBlocks }: SpriteActions): void {
  const { dispatch, getState } = useEditorStore();
  useEffect(() => {
    const hovered = () => getState().zorbelGui.hoveredTarget.sprite;
    const handleMove = (event: PointerEvent | TouchEvent) => {
      const target = getBlockDropTargetFromPoint(eventClientPoint(event));
      if (target !== hovered()) dispatch(setHoveredSprite(target));
    };
    // Drags of tiles end in the listeners of the window, which come after those of the document.
    document.addEventListener("touchend", handleMove);

    let isActive = false;
    const stop = () => {
      isActive = false;
      document.removeEventListener("pointermove", handleMove, true);
    };
    const handleUpdate = (areBlocksOverGui: boolean) => {
      if (!areBlocksOverGui) {
        // A tile that was touched before is no target of this drag.
        if (!isActive) dispatch(setHoveredSprite(null));
        return;
      }
      isActive = true;
      // In the capture phase nothing can swallow the moves.
      document.addEventListener("pointermove", handleMove, true);
    };
    const handleEnd = (blocks: BlockRecord[]) => {
      // Blocks that never left the code area are no concern of the tiles.
      if (!isActive) return;
      stop();
      const target = hovered();
      const source = getState().zorbelGui.targets.editingTarget;
      if (!target || !source || target === source || !vm.runtime.getTargetById(target)) return;
      void dropBlocks(blocks, target, source);
      dispatch(setReceivedBlocks(true));
    };
    vm.on("BLOCK_DRAG_UPDATE", handleUpdate);
    vm.on("BLOCK_DRAG_END", handleEnd);
    return () => {
      document.removeEventListener("touchend", handleMove);
      vm.off("BLOCK_DRAG_UPDATE", handleUpdate);
      vm.off("BLOCK_DRAG_END", handleEnd);
      stop();
    };
  }, [vm, dropBlocks, dispatch, getState]);
}
