/*
 * Checks finished block records against what is known of their opcodes and throws one `UcfError`
 * that lists the problems together. `_validateUcfBlocks` goes through the records once, asking
 * `describe` about each block and, for a command in a slot, about its parent. `isTerminal` does
 * not use that function: it asks the catalogue first and the codec's own lookup after it.
 */
import { catalogEntry } from "#runtime/blocks/catalog.ts";
import { lookupUcfBlockInfo } from "./codec.ts";
import { UcfError } from "./error.ts";
import { _isInternalShadowOpcode } from "./names.ts";
import type { BlockMetadata, UcfBlock } from "./types.ts";

/**
 * Limits the list in the message only; with 51 problems the error is still thrown, and the last
 * one goes unnamed.
 */
const MOST = 50;

/** Nothing can follow these, whatever the text says. */
export function isTerminal({ opcode, fields }: UcfBlock): boolean {
  // The chosen option decides: after "all" nothing can follow, after "other scripts in sprite"
  // something can. A missing field counts as terminal.
  if (opcode === "control_stop") return !String(fields.STOP_OPTION?.value).startsWith("other scripts");
  return (catalogEntry(opcode)?.terminal ?? lookupUcfBlockInfo(opcode).isTerminal) === true;
}

/** Whether a block only ever fills a slot. Extensions may give others such a name too. */
export const isShadowOnly = ({ extensionId, opcode }: BlockMetadata): boolean =>
  !extensionId && _isInternalShadowOpcode(opcode);

/** Looks for slots that blocks do not have, and for blocks where their kind does not fit. */
export function _validateUcfBlocks(
  blocks: readonly UcfBlock[],
  describe: (opcode: string) => BlockMetadata,
  offsets: ReadonlyMap<string, number>,
): void {
  const problems: string[] = [];
  const byId = new Map(blocks.map((block) => [block.id, block]));
  let first: UcfBlock | undefined;
  const report = (problem: string, block: UcfBlock, rest = "") => {
    const { id, opcode } = block;
    first ??= block;
    if (problems.length < MOST) problems.push(`${problem}: ${opcode} ${id}${rest}`);
  };
  /** Of a block that nobody knows this cannot be said; its name is the mistake. */
  const isNoMouth = ({ opcode }: UcfBlock, name: string) => {
    const { found, substacks } = describe(opcode);
    return found && !substacks.includes(name);
  };
  for (const block of blocks) {
    const { opcode } = block;
    if (block.next && isTerminal(block)) report("nothing can follow", block);
    const parent = block.parent ? byId.get(block.parent) : undefined;
    // Found only for the block that an input points to. Blocks further down a stack have the block
    // above as parent and so no holder.
    const holder = parent && Object.values(parent.inputs).find((input) => input.block === block.id);
    const info = describe(opcode);
    if (isShadowOnly(info) && !block.shadow) report("a value stands in a slot, not in a script", block);
    // An unknown opcode has no kind or slots to compare with, so only the checks above apply to
    // it.
    if (!info.found || isShadowOnly(info)) continue;
    const isValue = info.blockType === "reporter" || info.blockType === "boolean";
    // A call of a custom block can be a statement or a value, so its place proves nothing.
    const mayBeBoth = opcode.startsWith("procedures_");
    if (block.next && isValue && !mayBeBoth) report("nothing can follow", block);
    if (parent && info.blockType === "hat" && opcode !== "procedures_definition")
      report("a hat begins a script", block);
    else if (parent && !holder && isValue && !mayBeBoth) report("a reporter stands in a slot, not in a script", block);
    else if (holder && !isValue && !mayBeBoth && info.blockType && isNoMouth(parent, holder.name))
      report("a command stands in a script, not in a slot", block, ` ${holder.name}`);
    if (opcode.startsWith("procedures_")) continue;
    const hasSlots = Object.keys(info.fields).length + Object.keys(info.inputs).length > 0;
    for (const name of Object.keys(block.fields)) {
      if (hasSlots && !info.fields[name]) report("unexpected field", block, ` ${name}`);
    }
    for (const name of Object.keys(block.inputs)) {
      // A placeable menu is described as a field but holds its block in an input, so its name is
      // looked up in both. A block with a mutation may bring slots of its own.
      const isKnown = info.inputs[name] || info.fields[name]?.shadow || name.startsWith("SUBSTACK") || block.mutation;
      if (!isKnown) report("unexpected input", block, ` ${name}`);
    }
  }
  if (problems.length === 0) return;
  // `report` sets `first` before it adds a problem, so it is there whenever the list is not empty.
  // Its place in the text is used, or else that of its parent.
  const { id, opcode, parent } = first!;
  throw new UcfError(
    `invalid_blocks\n${problems.join("\n")}\nblockInfo:${JSON.stringify(describe(opcode))}`,
    offsets.get(id) ?? offsets.get(parent ?? ""),
  );
}
