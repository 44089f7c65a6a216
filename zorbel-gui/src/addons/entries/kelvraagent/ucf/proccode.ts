import type { ArgumentKind } from "#block-kit/procedures/code.ts";

export interface ParsedProccode {
  /** As projects store it: "jump %n". */
  proccode: string;
  /** One for each parameter; absent where the text names none. */
  argNames: (string | undefined)[];
  argTypes: ArgumentKind[];
}

const escapeMarks = (text: string): string => text.replace(/[/[\]]/g, "/$&");

/** "jump %n" with the name "height" is written "jump %n[height]". */
export function writeProccode(proccode: string, names: readonly string[]): string {
  let count = 0;
  let text = "";
  let end = 0;
  for (const { index, 0: slot } of proccode.matchAll(/(?:^|\s)%[snb]/g)) {
    text += escapeMarks(proccode.slice(end, index)) + slot;
    const name = names[count++];
    if (name !== undefined) text += `[${escapeMarks(name)}]`;
    end = index + slot.length;
  }
  return text + escapeMarks(proccode.slice(end));
}

export function parseProccode(text: string): ParsedProccode {
  const parsed: ParsedProccode = { proccode: "", argNames: [], argTypes: [] };
  /** Reads one character, or two that stand for one. */
  const take = (i: number): [character: string, next: number] =>
    text[i] === "/" && /[/[\]]/.test(text[i + 1] ?? "") ? [text[i + 1]!, i + 2] : [text[i]!, i + 1];
  for (let i = 0; i < text.length; ) {
    const kind = /^%([snb])/.exec(text.slice(i, i + 2))?.[1] as ArgumentKind | undefined;
    const isApart = /(?:^|\s)$/.test(parsed.proccode);
    // One with a name is meant as a parameter, also right behind a word.
    if (kind && !isApart && text[i + 2] === "[") parsed.proccode += " ";
    else if (!kind || !isApart) {
      const [character, next] = take(i);
      parsed.proccode += character;
      i = next;
      continue;
    }
    parsed.proccode += `%${kind}`;
    parsed.argTypes.push(kind);
    i += 2;
    if (text[i] !== "[") {
      parsed.argNames.push(undefined);
      continue;
    }
    let name = "";
    for (i++; i < text.length && text[i] !== "]"; ) {
      const [character, next] = take(i);
      name += character;
      i = next;
    }
    i++;
    parsed.argNames.push(name);
  }
  return parsed;
}

/** The code of a call whose parameters stand right behind words, as its definition was read. */
export const spacedProccode = (proccode: string): string => proccode.replace(/(\S)(?=%[snb](?![a-z]))/gi, "$1 ");

/** The code of a call that names its parameters like a definition: "jump %n[height]" calls "jump %n". */
export const unnamedProccode = (proccode: string): string => proccode.replace(/(%[snb])\[[^\]]*\]/g, "$1");

export const argumentDefaultForSlot = (kind: ArgumentKind): string | number | boolean =>
  kind === "b" ? false : kind === "n" ? 0 : "";
