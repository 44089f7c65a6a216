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

interface Call {
  opcode: string;
  /** The text from there on. */
  rest: string;
}

/** The blocks that a text calls, in its order. */
export function callsIn(text: string): Call[] {
  const calls = Array.from(text.matchAll(/([\w$]+\.[\w$]+)\(/g), ({ 1: name, index }) => {
    return { opcode: opcodeOfCall(name!), rest: text.slice(index) };
  });
  return text.includes("define(") ? [...calls, { opcode: "procedures_definition", rest: text }] : calls;
}

const withoutSlots = (text: string): string =>
  text
    .replace(/%(\d+|[snb])|\[\w+\]/g, " ")
    .replace(/\s+/g, " ")
    .trim();

/** What stands on a block in the user's language, without its slots. */
function blockText({ opcode, rest }: Call, vm: VirtualMachine | null | undefined): string {
  const known = AddonHooks.blockly?.Msg[opcode.toUpperCase()]?.replace("%1", pictures[opcode] ?? "%1");
  const extensions = (vm?.runtime._blockInfo ?? []) as readonly ExtensionRecord[];
  const inExtension = extensions
    .flatMap(({ blocks, id }) => blocks.map(({ info }) => ({ id: `${id}_${info.opcode}`, text: info.text })))
    .find(({ id }) => id === opcode);
  const label = withoutSlots(String(known ?? inExtension?.text ?? ""));
  if (label) return label;
  // Blocks of the user's own, variables and arguments show a name that he gave them.
  const [, name] = /^[^\n]*?(?:"proccode":|\$field_\w+: )("(?:[^"\\]|\\.)*")/.exec(rest) ?? [];
  return name ? withoutSlots(JSON.parse(name)) : opcode;
}

/** A short name for blocks by what they do; files keep theirs. */
export function labelWorkspaceAttachment(attachment: ChatAttachment, vm?: VirtualMachine | null): string {
  if (!isBlockAttachment(attachment)) return attachment.name;
  const calls = callsIn(attachment.content);
  const [first] = calls;
  if (!first) return attachment.name;
  return blockText(first, vm) + (calls.length > 1 ? "..." : "");
}
