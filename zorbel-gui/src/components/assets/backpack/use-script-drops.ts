import { type RefObject, useEffect, useRef, useState } from "react";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Point } from "#widgets/geometry.ts";
import { isOnPicturedBackpack } from "../../../containers/drag/block-drop-target.ts";
import { drawScript } from "../../../lib/backpack/script-picture.ts";
import { eventClientPoint, isInFront, isInside } from "../../../lib/drag/client-point.ts";

/** Follows blocks that are dragged out of the code area. Tells whether they are over the list. */
export function useScriptDrops(
  vm: VirtualMachine,
  list: RefObject<HTMLElement | null>,
  onDrop: (script: { blockObjects: unknown; topBlockId: string; picture: Promise<string> }) => void,
): boolean {
  const [isOver, setOver] = useState(false);
  const latest = useRef(onDrop);
  latest.current = onDrop;
  useEffect(() => {
    let isOutside = false;
    let pointer: Point = { x: -1, y: -1 };
    const isOverList = () =>
      (isInside(pointer, list.current!.getBoundingClientRect()) && isInFront(list.current!, pointer)) ||
      isOnPicturedBackpack(pointer);
    const isDropPlace = () => isOutside && isOverList();
    // In the capture phase, since the code area keeps the moves to itself. It tells of them a little later.
    const followPointer = (event: PointerEvent) => {
      pointer = eventClientPoint(event);
      setOver(isDropPlace());
    };
    const handleBlockDragUpdate = (areBlocksOutside: boolean) => {
      isOutside = areBlocksOutside;
      setOver(isDropPlace());
    };
    const handleBlockDragEnd = (blocks: BlockRecord[], topBlockId: string) => {
      // Blocks that have not left the code area do not come along.
      if (blocks.length === 0 || !isOverList()) return;
      // Drawn at once: a block that came from the palette is about to vanish.
      const picture = drawScript(topBlockId);
      picture.catch(() => {});
      latest.current({ blockObjects: vm.exportStandaloneBlocks(blocks), topBlockId, picture });
    };
    document.addEventListener("pointermove", followPointer, true);
    vm.on("BLOCK_DRAG_UPDATE", handleBlockDragUpdate);
    vm.on("BLOCK_DRAG_END", handleBlockDragEnd);
    return () => {
      vm.off("BLOCK_DRAG_UPDATE", handleBlockDragUpdate);
      vm.off("BLOCK_DRAG_END", handleBlockDragEnd);
      document.removeEventListener("pointermove", followPointer, true);
    };
  }, [vm, list]);
  return isOver;
}
