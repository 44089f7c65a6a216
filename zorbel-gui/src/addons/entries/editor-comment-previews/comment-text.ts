import type { BlockRecord } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AddonSettings } from "../../api.ts";

const COMMENT = ".blocklyBubbleCanvas > g";

/** What is pointed at: a comment or a block. */
export const findItem = (target: Element): Element | null =>
  target.closest(`${COMMENT}, .blocklyBlockCanvas .blocklyDraggable[data-id]`);

/** The comment on the definition of the custom block that is called. */
function commentOfDefinition({ editingTarget }: VirtualMachine, { mutation }: BlockRecord): string | null | undefined {
  const { blocks } = editingTarget!;
  const definition = blocks.getProcedureDefinition(String(mutation?.proccode));
  return definition && blocks.getBlock(definition)?.comment;
}

function textOfBlock(vm: VirtualMachine, settings: AddonSettings, id: string): string {
  const { editingTarget: target, runtime } = vm;
  const container = target?.blocks.getBlock(id) ? target.blocks : runtime.flyoutBlocks;
  let block = container.getBlock(id);
  // A value that was typed belongs to the block around it.
  while (block?.shadow && block.parent) block = container.getBlock(block.parent);
  if (!target || !block) return "";
  const textOf = (comment: string | null | undefined) => (comment && target.comments[comment]?.text) || "";
  const own = settings.get("hover-view-block") ? textOf(block.comment) : "";
  if (own || block.opcode !== "procedures_call" || !settings.get("hover-view-procedure")) return own;
  return textOf(commentOfDefinition(vm, block));
}

/** What there is to be read about an item; "" for nothing. */
export function textOf(item: Element, target: Element, vm: VirtualMachine, settings: AddonSettings): string {
  if (!item.matches(COMMENT)) return textOfBlock(vm, settings, (item as SVGElement).dataset.id ?? "");
  const isCollapsed = item.querySelector("text.zorbelCommentText")?.getAttribute("display") !== "none";
  if (!isCollapsed || !settings.get("hover-view") || target.closest("line")) return "";
  return item.querySelector("textarea")?.value ?? "";
}
