/*
 * Writes a block and what is plugged into it as one line of text. The definition of an opcode is
 * read once into a pattern of plain text, fields and inputs, and kept in a map; writing then walks
 * that pattern, fills in the stored values and goes into nested blocks. `write` and `writeInside`
 * call each other and share one counter, which `textOf` resets, so deep nesting ends in
 * placeholders. Menu texts are kept with the patterns, so an instance stays with the wording it
 * read first.
 */
import type { BlockArgument } from "#block-kit/blocks/json.ts";
import type { Kit } from "#block-kit/kit.ts";
import { menuText } from "#block-kit/messages/english.ts";
import { readCode } from "#block-kit/procedures/code.ts";
import { catalogEntry, menuShadows } from "#runtime/blocks/catalog.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { definitionOf, piecesOf } from "../../shared/block-definition.ts";
import { pictureWordOf, sayPicture } from "../../shared/picture-words.ts";
import { EMPTY, type Holder, MOST_BLOCKS, nameIn, quoted, words } from "./block-text.ts";

type Options = readonly (readonly [text: unknown, value: unknown])[];

interface Field {
  field: string;
  /** How stored values read, as far as a menu has other words for them. */
  read(value: string): string;
}
/**
 * The place of an input. `empty` is written when nothing is found in it or the line has reached
 * its limit of blocks.
 */
interface Slot {
  input: string;
  empty: string;
}
/**
 * `parts` has at least one entry and never two strings in a row, which lets a lone field be told
 * by the length alone.
 */
interface Pattern {
  parts: readonly (string | Field | Slot)[];
  isBoolean: boolean;
}

/** Blocks in one line, as the code area words them in the editor's language. Good for one listing. */
export class OwnWords {
  readonly stage: string;
  private readonly isRtl: boolean;
  private readonly patterns = new Map<string, Pattern>();
  /** In the line under way. */
  private blocks = 0;

  constructor(
    private readonly api: AddonPublicAPI,
    private readonly kit: Kit,
  ) {
    this.isRtl = api.addon.tab.direction === "rtl";
    this.stage = menuText(kit.Msg, "", "_stage_");
  }

  textOf(block: Readonly<BlockRecord>, target: Holder): string {
    // Without the reset, the blocks of earlier lines would count against this one.
    this.blocks = 0;
    return this.write(block, target);
  }

  private write(block: Readonly<BlockRecord>, target: Holder): string {
    const { fields = {}, inputs = {}, mutation, opcode } = block;
    this.blocks++;
    // The wording of a call is in its own mutation, so it cannot come from patterns that are
    // shared by opcode. What is plugged into the call is not written.
    if (opcode === "procedures_call") return readCode(String(mutation?.proccode ?? ""), EMPTY);
    const { parts } = this.patternOf(opcode);
    let line = "";
    for (const part of parts) {
      if (typeof part === "string") line += part;
      else if ("input" in part) {
        // A block that is plugged in goes before the shadow.
        const { block: id, shadow } = inputs[part.input] ?? {};
        const inside = target.blocks._blocks[id ?? shadow ?? ""];
        // The count includes the blocks written so far: with a limit of 3, a fourth one becomes
        // the placeholder. This also ends the recursion if blocks should contain each other.
        line += inside && this.blocks < MOST_BLOCKS ? this.writeInside(inside, target) : part.empty;
      } else {
        const value = part.read(nameIn(target, fields[part.field]?.value));
        // A lone field stays bare here, as `writeInside` decides how it is set off.
        line += parts.length > 1 ? `[${this.apart(value)}]` : value;
      }
    }
    return line;
  }

  private writeInside(block: Readonly<BlockRecord>, target: Holder): string {
    const text = this.write(block, target);
    if (block.opcode === "text") return this.apart(quoted(text));
    const { isBoolean, parts } = this.patternOf(block.opcode);
    // Values, entries of menus and variables.
    if (parts.length === 1 && typeof parts[0] === "object") return this.apart(text);
    return isBoolean ? `<${text}>` : `(${text})`;
  }

  /** Between words that run from the right, what the user has written keeps its own direction. */
  private apart(text: string): string {
    // A first strong isolate and its closing mark: the text takes its direction from its own first
    // strong letter and does not reorder the words around it.
    return this.isRtl ? `\u2068${text}\u2069` : text;
  }

  private patternOf(opcode: string): Pattern {
    let pattern = this.patterns.get(opcode);
    if (!pattern) {
      pattern = this.readPattern(opcode);
      this.patterns.set(opcode, pattern);
    }
    return pattern;
  }

  private readPattern(opcode: string): Pattern {
    const json = definitionOf(opcode);
    const parts: (string | Field | Slot)[] = [];
    for (const piece of json ? piecesOf(json) : []) {
      const part = typeof piece === "string" ? piece : this.readArgument(opcode, piece);
      const last = parts.at(-1);
      // Neighbours are joined first, so that blanks around a piece without text collapse too: "say
      // ", "" and " now" become "say now".
      if (typeof part === "string" && typeof last === "string") parts[parts.length - 1] = last + part;
      else parts.push(part);
    }
    const tidy = parts.map((part, i) => {
      if (typeof part !== "string") return part;
      // Only the outer ends are trimmed, since inner blanks part words from fields: "move ", a
      // field and " steps " keep the blank on each side of the field.
      const text = part.replace(/\s+/g, " ");
      const start = i ? text : text.trimStart();
      return i < parts.length - 1 ? start : start.trimEnd();
    });
    // Empty strings would keep a lone field from being recognised as one. With nothing left, or no
    // definition, the opcode itself gives the words.
    const shown = tidy.filter((part) => part !== "");
    return { parts: shown.length ? shown : [words(opcode)], isBoolean: json?.output === "Boolean" };
  }

  private readArgument(opcode: string, argument: BlockArgument): string | Field | Slot {
    const { check, name, src, type } = argument;
    if (type === "field_image") {
      const word = pictureWordOf(src);
      return word ? sayPicture(this.api, word) : "";
    }
    // Mouths open below the text.
    if (!name || type === "input_statement") return "";
    if (type === "input_value") return { input: name, empty: check === "Boolean" ? "<>" : EMPTY };
    return { field: name, read: type === "field_dropdown" ? this.readMenu(opcode, name, argument) : (value) => value };
  }

  private readMenu(opcode: string, name: string, { options }: BlockArgument): Field["read"] {
    const menu = menuShadows[opcode]?.menu ?? catalogEntry(opcode)?.menus[name];
    // The blocks' own menus offer what suits the sprite that is edited; this may be about another one.
    if (menu && typeof options === "function")
      return (value) => (menu.values.includes(value) ? menuText(this.kit.Msg, name, value) : value);
    const entries = (typeof options === "function" ? options() : (options ?? [])) as Options;
    // Values are compared as text. One that the menu does not offer is shown as it is stored.
    const texts = new Map(entries.map(([text, value]) => [String(value), String(text)]));
    return (value) => texts.get(value) ?? value;
  }
}
