import type { ExtensionRecord } from "#runtime/extensions/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { opcodeOfCall } from "../ucf/names.ts";
import { isBlockAttachment } from "./kinds.ts";

/** The pictures on blocks, as characters. */
const pictures: Readonly<Record<string, string>> = {
  event_whenflagclicked: "⚑",
  motion_turnleft: "↺",
  motion_turnright: "↻",
};

/** The blocks that a text calls, in its order. */
export function opcodesOf(text: string): string[] {
  const opcodes = Array.from(text.matchAll(/([\w$]+\.[\w$]+)\(/g), ([, name]) => opcodeOfCall(name!));
  return text.includes("define(") ? [...opcodes, "procedures_definition"] : opcodes;
}

/** What stands on a block in the user's language, without its slots. */
function blockText(opcode: string, vm: VirtualMachine | null | undefined): string {
  const extensions = (vm?.runtime._blockInfo ?? []) as readonly ExtensionRecord[];
  const ofExtension = () =>
    extensions.flatMap(({ blocks, id }) => blocks.filter(({ info }) => `${id}_${info.opcode}` === opcode))[0]?.info
      .text;
  const text = AddonHooks.blockly?.Msg[opcode.toUpperCase()] ?? ofExtension() ?? opcode;
  return String(text)
    .replace("%1", pictures[opcode] ?? "%1")
    .replace(/%\d+|\[\w+\]/g, " ")
    .replace(/\s+/g, " ")
    .trim();
}

/** A short name for blocks by what they do; files keep theirs. */
export function labelWorkspaceAttachment(attachment: ChatAttachment, vm?: VirtualMachine | null): string {
  if (!isBlockAttachment(attachment)) return attachment.name;
  const opcodes = opcodesOf(attachment.content);
  const label = opcodes
    .slice(0, 3)
    .map((opcode) => blockText(opcode, vm))
    .find(Boolean);
  if (!label) return attachment.name;
  return opcodes.length > 1 ? `${label}...` : label;
}
