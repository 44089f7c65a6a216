import { argumentKinds } from "#block-kit/procedures/code.ts";
import { mutationToXml } from "#runtime/model/block-xml.ts";
import { type Blocks, readList } from "#runtime/model/blocks.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import { escapeXml, parseXml } from "#runtime/util/xml.ts";

/** What custom blocks were called before somebody edited them, and the heads of their definitions. */
const formerCodes = new WeakMap<Blocks, Map<string, string>>();

/** Called before or after the head of a definition changes; events of the code area tell what it was. */
export function noteFormerCode(blocks: Blocks, event: WorkspaceEvent & { oldValue?: unknown }): void {
  const head = blocks.getBlock(event.blockId ?? "");
  if (head?.opcode !== "procedures_prototype") return;
  const former =
    typeof event.oldValue === "string" ? parseXml(event.oldValue).attributes.proccode : head.mutation?.proccode;
  if (typeof former !== "string") return;
  const known = formerCodes.get(blocks) ?? new Map<string, string>();
  formerCodes.set(blocks, known.set(former, head.id));
}

/** Whoever edits a custom block changes its calls as well, but not those that others are just putting in. */
export function followDefinitions(blocks: Blocks): void {
  const known = formerCodes.get(blocks);
  if (!known) return;
  for (const { id, opcode, mutation } of Object.values(blocks._blocks)) {
    const code = opcode === "procedures_call" ? mutation?.proccode : undefined;
    if (typeof code !== "string" || !known.has(code) || blocks.getProcedure(code)) continue;
    const head = blocks.getBlock(known.get(code)!)?.mutation;
    if (typeof head?.proccode !== "string" || !blocks.getProcedure(head.proccode)) continue;
    const { proccode, argumentids, warp } = head;
    const newValue = mutationToXml({ ...mutation!, proccode, argumentids, warp });
    blocks.blocklyListen({ type: "change", element: "mutation", blockId: id, newValue });
    fillSlots(blocks, id, readList(argumentids).map(String), proccode);
  }
}

/** New slots hold what the code area would put there. Everybody gives it the same id. */
function fillSlots(blocks: Blocks, call: string, slots: readonly string[], code: string): void {
  for (const [i, kind] of argumentKinds(code).entries()) {
    const slot = slots[i];
    if (kind === "b" || !slot || blocks.getBlock(call)!.inputs[slot]) continue;
    const blockId = `${call} ${slot}`;
    const [type, field, value] = kind === "n" ? ["math_number", "NUM", 1] : ["text", "TEXT", ""];
    const xml = `<shadow type="${type}" id="${escapeXml(blockId)}"><field name="${field}">${value}</field></shadow>`;
    blocks.blocklyListen({ type: "create", blockId, xml });
    blocks.blocklyListen({ type: "move", blockId, newParentId: call, newInputName: slot });
  }
}
