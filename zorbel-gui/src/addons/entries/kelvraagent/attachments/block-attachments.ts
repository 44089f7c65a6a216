/*
 * Turns blocks of the edited sprite into chat attachments that carry them as UCF text. Blocks met
 * by a rectangle must form one unbroken range, which is then read from the virtual machine by the
 * ids of its two ends. A block chosen by menu is written out with all that follows it, and that
 * text is wrapped in a separate step, which also takes text from other scripts.
 */
import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { commentsOf, readBlockRangeAsUcf, scriptBlocks } from "../edit/scripts.ts";
import { msg } from "../texts.ts";
import { blocksToUcf } from "../ucf/write.ts";
import { validateBlockRange } from "./block-range.ts";
import type { AddedContext } from "./chat-menu-item.ts";
import { labelWorkspaceAttachment } from "./label-attachment.ts";

type BlockAttachment = Pick<ChatAttachment, "id" | "kind" | "content" | "meta">;

/**
 * The label is worked out from kind and content, so the attachment is first made whole under its
 * plain name, which stays when the text calls no blocks.
 */
const attachmentOf = (vm: VirtualMachine, name: string, attachment: BlockAttachment): ChatAttachment => {
  const whole = { ...attachment, name, mimeType: "text/plain", preview: attachment.content };
  return { ...whole, name: labelWorkspaceAttachment(whole, vm) };
};

/** The blocks that a box in the window has met, or why they cannot go along with a message. */
export function createRangeAttachment(
  vm: VirtualMachine,
  workspace: CodeWorkspace,
  box: ClientBox,
): { attachment: ChatAttachment } | { reason: string } {
  const target = vm.editingTarget;
  if (!target) return { reason: msg("blocks.no-sprite") };
  // The order of the hits does not matter, and blocks nested in others are passed over: of a stack
  // a b c(x y) d e, the hits d, x and c give the range c to d.
  const range = validateBlockRange(workspace.blocksWithin(box));
  if (!range.valid) return range;
  const { blocks, endBlockId, startBlockId, topBlockId } = range;
  const text = readBlockRangeAsUcf(vm, startBlockId, endBlockId);
  if (!text.success) return { reason: msg("blocks.no-sprite") };
  // Opening the attachment later tries startBlockId, blockId and then the selected ids, so it
  // still finds a place when the first block has been deleted.
  const meta = {
    source: "workspace-range",
    targetId: target.id,
    blockId: startBlockId,
    startBlockId,
    endBlockId,
    topBlockId,
    selectedBlockIds: blocks.map(({ id }) => id),
    blockCount: blocks.length,
  };
  const kind = "workspace-ucf-range";
  return { attachment: attachmentOf(vm, kind, { id: `${Date.now()}-${startBlockId}`, kind, content: text.ucf, meta }) };
}

/** A block of the edited sprite with everything below it, as text. */
export function stackAsUcf(vm: VirtualMachine, blockId: string): string {
  const target = vm.editingTarget;
  // The empty text tells the menu's callback that there is nothing to add.
  if (!target?.blocks.getBlock(blockId)) return "";
  const [first, ...rest] = scriptBlocks(target, blockId);
  // The block may come from the middle of a script, so copies are marked: it alone is top-level,
  // and the sprite's own blocks stay unchanged.
  const blocks = [{ ...first!, topLevel: true }, ...rest.map((block) => ({ ...block, topLevel: false }))];
  return blocksToUcf(blocks, { commentsByBlockId: commentsOf(target) });
}

/** Blocks that were handed over from the code area, or by some other script of the page. */
export function contextAttachment(
  { blockId, content, name, targetId }: AddedContext,
  vm: VirtualMachine,
): ChatAttachment {
  const kind = "workspace-ucf";
  const meta = { source: "workspace", targetId, blockId };
  return attachmentOf(vm, name || kind, { id: `${Date.now()}-${blockId || "workspace"}`, kind, content, meta });
}
