import { useEffect, useState } from "react";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { flashBlock } from "../../../shared/flash-block.ts";
import { scrollMetrics, scrollTo } from "../../../shared/navigation-history.ts";
import { showCode } from "../../../shared/show-code.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { codeWorkspace } from "./code-workspace.ts";
import { isBlockAttachment } from "./kinds.ts";
import { callsIn } from "./label-attachment.ts";

/** Between the view's corner and a block that is too large for it, in pixels. */
const MARGIN = 32;
/** How long blocks are to be seen though a window lies over them, in milliseconds. */
const LOOK = 2000;

export function scrollToBlock(block: BlockSvg | null, workspace: CodeWorkspace | null): void {
  if (!block || !workspace) return;
  workspace.centerOnBlock(block.id, true);
  const { viewHeight, viewLeft } = scrollMetrics(workspace);
  if (block.height * workspace.scale <= viewHeight) return;
  scrollTo(workspace, { left: viewLeft, top: block.getRelativeToSurfaceXY().y * workspace.scale - MARGIN });
}

interface BlockPlace {
  targetId: string;
  blockId: string;
}

/** The script that an attachment without ids seems to mean. */
function guessJumpBlockId({ blocks }: Target, { content }: ChatAttachment): string | undefined {
  const [first] = callsIn(content);
  return Object.values(blocks._blocks).find((block) => block.topLevel && block.opcode === first?.opcode)?.id;
}

/** The first of an attachment's blocks that is still there. Blocks keep their ids in files, but sprites do not. */
function placeOf(vm: VirtualMachine, attachment: ChatAttachment): BlockPlace | null {
  const { blockId, selectedBlockIds = [], startBlockId, targetId } = attachment.meta ?? {};
  const { runtime } = vm;
  const target = targetId ? runtime.getTargetById(targetId) : vm.editingTarget;
  const ids = [startBlockId, blockId, ...selectedBlockIds].filter((id) => id !== undefined);
  for (const holder of [target, ...runtime.targets.filter(({ isOriginal }) => isOriginal)]) {
    const known = ids.find((id) => holder?.blocks.getBlock(id));
    if (holder && known) return { targetId: holder.id, blockId: known };
  }
  const guess = target && !ids.length ? guessJumpBlockId(target, attachment) : undefined;
  return target && guess ? { targetId: target.id, blockId: guess } : null;
}

/** Opens attachments: blocks are shown in the code area, everything else, and blocks that are gone, in a dialog. */
export function useJumpToBlock(vm?: VirtualMachine | null, workspace?: CodeWorkspace | null) {
  const [previewAttachment, setPreviewAttachment] = useState<ChatAttachment | null>(null);
  /** The code area, while a block is being shown in it. */
  const [shownArea, setShownArea] = useState<ClientBox | null>(null);
  useEffect(() => {
    if (!shownArea) return;
    const timer = setTimeout(() => setShownArea(null), LOOK);
    return () => clearTimeout(timer);
  }, [shownArea]);

  const jump = async (attachment: ChatAttachment): Promise<boolean> => {
    const place = vm && placeOf(vm, attachment);
    if (!place) return false;
    await showCode(place.targetId);
    const area = codeWorkspace(workspace);
    const block = (area?.getBlockById(place.blockId) ?? null) as BlockSvg | null;
    if (!area || !block) return false;
    scrollToBlock(block, area);
    flashBlock(block);
    // The block itself may not be drawn yet.
    setShownArea(area.getParentSvg().getBoundingClientRect());
    return true;
  };

  const handleOpenAttachment = async (attachment: ChatAttachment): Promise<void> => {
    if (!isBlockAttachment(attachment) || !(await jump(attachment))) setPreviewAttachment(attachment);
  };

  return { shownArea, previewAttachment, setPreviewAttachment, handleOpenAttachment };
}
