import { useEffect, useState } from "react";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { flashBlock } from "../../../shared/flash-block.ts";
import { scrollMetrics, scrollTo } from "../../../shared/navigation-history.ts";
import { showCode } from "../../../shared/show-code.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { codeWorkspace } from "./code-workspace.ts";
import { isBlockAttachment } from "./kinds.ts";
import { opcodesOf } from "./label-attachment.ts";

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

/** The script that an attachment without ids seems to mean. */
function guessJumpBlockId(vm: VirtualMachine, targetId: string, { content }: ChatAttachment): string | undefined {
  const [opcode] = opcodesOf(content);
  const blocks = Object.values(vm.runtime.getTargetById(targetId)?.blocks._blocks ?? {});
  return blocks.find((block) => block.topLevel && block.opcode === opcode)?.id;
}

/** Opens attachments: blocks are shown in the code area, everything else, and blocks that are gone, in a dialog. */
export function useJumpToBlock(vm?: VirtualMachine | null, workspace?: CodeWorkspace | null) {
  const [previewAttachment, setPreviewAttachment] = useState<ChatAttachment | null>(null);
  /** Where the block stands that is being shown. */
  const [shownBox, setShownBox] = useState<ClientBox | null>(null);
  useEffect(() => {
    if (!shownBox) return;
    const timer = setTimeout(() => setShownBox(null), LOOK);
    return () => clearTimeout(timer);
  }, [shownBox]);

  const jump = async (attachment: ChatAttachment): Promise<boolean> => {
    const { blockId, selectedBlockIds, startBlockId, targetId = vm?.editingTarget?.id } = attachment.meta ?? {};
    if (!vm || typeof targetId !== "string" || !vm.runtime.getTargetById(targetId)) return false;
    const { blocks } = vm.runtime.getTargetById(targetId)!;
    const wanted = [startBlockId, blockId, ...(Array.isArray(selectedBlockIds) ? selectedBlockIds : [])];
    const known = wanted.find((id) => typeof id === "string" && blocks.getBlock(id)) as string | undefined;
    const id = known ?? (wanted.some(Boolean) ? undefined : guessJumpBlockId(vm, targetId, attachment));
    if (!id) return false;
    await showCode(targetId);
    const area = codeWorkspace(workspace);
    const block = (area?.getBlockById(id) ?? null) as BlockSvg | null;
    if (!block) return false;
    scrollToBlock(block, area);
    flashBlock(block);
    setShownBox(block.getSvgRoot().getBoundingClientRect());
    return true;
  };

  const handleOpenAttachment = async (attachment: ChatAttachment): Promise<void> => {
    if (!isBlockAttachment(attachment) || !(await jump(attachment))) setPreviewAttachment(attachment);
  };

  return { shownBox, previewAttachment, setPreviewAttachment, handleOpenAttachment };
}
