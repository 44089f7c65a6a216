import type { IntlShape } from "react-intl";
import { kit } from "#block-kit/kit.ts";
import { english } from "#block-kit/messages/english.ts";
import { readCode } from "#block-kit/procedures/code.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Conflict } from "../merge/conflicts.ts";
import { conflictMessages, messages } from "./messages.ts";

const MOST_NAMED = 8;
/** Longer ones would hide what comes after them. */
const LONGEST_NAME = 40;

/** The first part of these blocks is a picture. */
const pictures: Readonly<Record<string, string>> = {
  event_whenflagclicked: "⚑",
  motion_turnright: "↻",
  motion_turnleft: "↺",
};

/** A name as it stands within a sentence, which may run in the other direction. */
function quote(text = ""): string {
  const line = text.trim().split("\n")[0]!;
  return `\u2068${line.length > LONGEST_NAME ? `${line.slice(0, LONGEST_NAME)}…` : line}\u2069`;
}

/** What stands on the first block of a script, in the language of the blocks. */
function textOfScript({ name, details = [] }: Conflict, { runtime }: VirtualMachine): string {
  const key = name.toUpperCase();
  const own = name === "procedures_definition" ? details.map((code) => readCode(code, "( )")) : details;
  const values = [...(Object.hasOwn(pictures, name) ? [pictures[name]] : []), ...own];
  const text: string | undefined = kit.Msg?.[key] ?? english[key];
  if (text !== undefined) return text.replace(/%(\d)/g, (_, place) => values[place - 1] ?? "");
  const blocks = runtime._blockInfo.flatMap(({ blocks }) => blocks);
  const found = blocks.find(({ json }) => json?.type === name)?.info?.text;
  return typeof found === "string" ? found.replace(/\[\w+\]/g, () => values.shift() ?? "") : name;
}

/** Says what two people have changed, each in their own way, and how to go on. */
export function describeConflicts(conflicts: readonly Conflict[], intl: IntlShape, vm: VirtualMachine): string {
  const rows = conflicts.slice(0, MOST_NAMED).map((conflict) => {
    const { kind, sprite, details } = conflict;
    const name = quote(kind === "script" ? textOfScript(conflict, vm) : conflict.name);
    const thing = intl.formatMessage(conflictMessages[kind], { name, other: quote(details?.[0]) });
    const owner = kind === "file" ? null : quote(sprite ?? intl.formatMessage(messages.stage));
    return `• ${owner === null ? "" : `${owner}: `}${thing}`;
  });
  const more = conflicts.length - rows.length;
  if (more > 0) rows.push(`• ${intl.formatMessage(messages.moreConflicts, { count: more })}`);
  return [intl.formatMessage(messages.conflicts), rows.join("\n"), intl.formatMessage(messages.wayOn)].join("\n\n");
}
