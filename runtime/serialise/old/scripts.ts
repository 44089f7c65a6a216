/*
 * Turns the nested arrays of old scripts into a flat record of blocks linked by ids. A script goes
 * through #stack, which chains its blocks, and #block, which reads a row of the command table and
 * hands each argument to #field or #input; these call back for nested blocks. Ids of old blocks
 * are gathered in reading order on the way, and comments find their block by it. All scripts of a
 * target must therefore be added, in their order, before its first comment. Names are shared with
 * the other targets through the name table.
 */
import { type BlockInput, catalogEntry, menuShadowFor } from "../../blocks/catalog.ts";
import { newId } from "../../util/ids.ts";
import { vmLog } from "../../util/logger.ts";
import type { More, StoredBlock, StoredComment, StoredInput, StoredSlot } from "../stored.ts";
import { oldCommands } from "./commands.ts";
import type { NameTable } from "./names.ts";

type OldBlock = [command: string, ...args: unknown[]];

/** Old blocks were smaller, so scripts stand further apart today. */
const scale = { x: 1.6, y: 2.25 };

/**
 * Shadows listed here are stored in place as a pair of code and text; others become blocks of
 * their own.
 */
const shadowCodes: Readonly<Record<string, number>> = {
  math_number: 4,
  math_positive_number: 5,
  math_whole_number: 6,
  math_integer: 7,
  math_angle: 8,
  colour_picker: 9,
  text: 10,
};

/**
 * Only the lower 24 bits count, so 255 gives "#0000ff" and -1 gives "#ffffff". What is no number
 * gives black.
 */
const toColour = (value: unknown): string => `#${(Number(value) & 0xffffff).toString(16).padStart(6, "0")}`;
/**
 * Tells a nested block from a literal. A list of blocks begins with an array, not a string, and so
 * is no block itself.
 */
const isBlock = (value: unknown): value is OldBlock => Array.isArray(value) && typeof value[0] === "string";
const toText = (value: unknown): string => String(value ?? "");

/** Menu values that had other names. */
const renamedValues: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  PROPERTY: { "background #": "backdrop #", "background name": "backdrop name" },
  OBJECT: { Stage: "_stage_" },
  SUBJECT: { Stage: "stage" },
};
const inCapitals = new Set(["EFFECT", "WHENGREATERTHANMENU", "CURRENTMENU"]);

/**
 * Object.hasOwn keeps a value such as "constructor" from finding a member that all objects
 * inherit.
 */
function menuValue(slot: string, value: unknown): string {
  const text = toText(value);
  if (inCapitals.has(slot)) return text.replaceAll(" ", "").toUpperCase();
  const renamed = renamedValues[slot];
  return renamed && Object.hasOwn(renamed, text) ? renamed[text]! : text;
}

/** "%s", "%n" and "%b" of a custom block's text, in order. */
const placeholders = (code: string): string[] =>
  [...code.matchAll(/(?<!\\)%([snb])(?=\s|$)/g)].map((match) => match[1]!);

/**
 * "note %s twice %b" gives argument1 and argument2. Definition and calls derive the ids from the
 * same text, so they match without knowing each other.
 */
const argumentIds = (code: string): string[] => placeholders(code).map((_, i) => `argument${i + 1}`);

/** Turns the scripts of one target into stored blocks. */
export class ScriptConverter {
  readonly blocks: Record<string, StoredBlock> = {};
  readonly comments: Record<string, StoredComment> = {};
  /** Block ids in reading order: comments name their block by its place. */
  readonly #order: string[] = [];

  constructor(
    readonly names: NameTable,
    readonly isStage: boolean,
  ) {}

  /**
   * A script at 10, 20 lands at 16, 45. One without any block leaves nothing behind.
   */
  addScript([x, y, stack]: [number, number, unknown]): void {
    const first = this.#stack(stack, null);
    const block = first === null ? undefined : this.blocks[first];
    if (block) Object.assign(block, { topLevel: true, x: Number(x) * scale.x, y: Number(y) * scale.y });
  }

  addComment([x, y, width, height, isOpen, blockIndex, text]: unknown[]): void {
    // Places count on through all scripts of the target. One that is out of range, such as -1,
    // gives a free comment.
    const blockId = this.#order[Number(blockIndex)] ?? null;
    const id = newId();
    this.comments[id] = {
      blockId,
      x: Number(x) * scale.x,
      y: Number(y) * scale.y,
      width: Number(width) * scale.x,
      height: Number(height) * scale.y,
      minimized: !isOpen,
      text: toText(text),
    };
    if (blockId) this.blocks[blockId]!.comment = id;
  }

  /** The first block's id; null for an empty mouth. */
  #stack(stack: unknown, parent: string | null): string | null {
    // The first block gets the given parent, each later one the block before it. Entries that are
    // no blocks are skipped, and the chain closes over them.
    let first: string | null = null;
    let previous: string | null = parent;
    for (const source of Array.isArray(stack) ? stack : []) {
      if (!isBlock(source)) continue;
      const id = this.#block(source, previous);
      if (first === null) first = id;
      else this.blocks[previous!]!.next = id;
      previous = id;
    }
    return first;
  }

  /**
   * Does not count the block for comments; that is left to the caller, since shadows and
   * prototypes pass through here too.
   */
  #add(opcode: string, parent: string | null, more: Partial<StoredBlock> = {}): string {
    const id = newId();
    const block = { opcode, next: null, parent, inputs: {}, fields: {}, shadow: false, topLevel: false, ...more };
    this.blocks[id] = block;
    return id;
  }

  #block([command, ...args]: OldBlock, parent: string | null): string {
    // Definitions, calls and parameters are handled apart from the table, as their inputs or
    // opcode depend on their own arguments.
    if (command === "procDef") return this.#definition(args, parent);
    if (command === "call") return this.#call(args, parent);
    if (command === "getParam") {
      const opcode = args[1] === "b" ? "argument_reporter_boolean" : "argument_reporter_string_number";
      return this.#counted(this.#add(opcode, parent, { fields: { VALUE: [toText(args[0]), null] } }));
    }
    const row = Object.hasOwn(oldCommands, command) ? oldCommands[command]! : null;
    // An unknown command becomes the opcode, with numbered inputs: ["wizardry", 7] gets ARGUMENT1
    // holding [1, [10, "7"]].
    if (row === null) vmLog.warn("keeping an unknown block of an old project", command);
    let [opcode, ...slots] = row?.split(" ") ?? [command, ...args.map((_, i) => `ARGUMENT${i + 1}`)];
    if (command === "whenClicked" && this.isStage) opcode = "event_whenstageclicked";
    // The first argument picks the opcode here and is then taken away, so that the threshold is
    // next in line for REFERENCE.
    if (command === "whenSensorGreaterThan" && args[0] === "video motion") {
      [opcode, slots] = ["videoSensing_whenMotionGreaterThan", ["REFERENCE"]];
      args = args.slice(1);
    }
    // Counted before its arguments are converted, so that an outer block comes before those inside
    // it. Moving this below the loop would attach comments to the wrong blocks.
    const id = this.#counted(this.#add(opcode!, parent));
    const block = this.blocks[id]!;
    // Slots use up the arguments from the left, so the row has to name them in the order of the
    // old block.
    for (const slot of slots) {
      const field = /^f:(\w+)(?:=(.+))?$/.exec(slot);
      // A fixed value wins and takes no argument, which leaves the next one for the following
      // slot.
      if (field) block.fields![field[1]!] = this.#field(field[1]!, field[2] ?? args.shift());
      else {
        const input = this.#input(opcode!, slot, args.shift(), id);
        if (input) block.inputs![slot] = input;
      }
    }
    // Runs after the slots, since it reads the field they have filled. An option beginning with
    // "other scripts" lets blocks follow, and hasnext says so as text.
    if (opcode === "control_stop") {
      const goesOn = toText(block.fields!.STOP_OPTION?.[0]).startsWith("other scripts");
      block.mutation = { tagName: "mutation", children: [], hasnext: String(goesOn) };
    }
    return id;
  }

  #counted(id: string): string {
    this.#order.push(id);
    return id;
  }

  #field(name: string, value: unknown): [string, string | null] {
    const text = toText(value);
    if (name === "VARIABLE") return [text, this.names.idOf("variables", text)];
    if (name === "LIST") return [text, this.names.idOf("lists", text)];
    // Spellings that differ only in case share one message, and the first one seen is written for
    // all: after "Go", "go" is stored as "Go".
    if (name === "BROADCAST_OPTION") {
      const message = this.names.messageOf(text);
      return [message.name, message.id];
    }
    return [menuValue(name, value), null];
  }

  #input(opcode: string, name: string, value: unknown, parent: string): StoredInput | null {
    const slot = catalogEntry(opcode)?.inputs.find((input) => input.name === name);
    // Stored inputs begin with 1 for a shadow alone, 2 for a block without one and 3 for a block
    // over a shadow. An empty mouth has no input at all.
    if (slot?.accepts === "statement") {
      const first = this.#stack(value, parent);
      return first === null ? null : [2, first];
    }
    // Boolean slots have no shadow, so a literal such as false leaves the slot empty.
    if (slot?.accepts === "boolean") return isBlock(value) ? [2, this.#block(value, parent)] : null;
    if (!isBlock(value)) return [1, this.#shadow(opcode, slot, value, parent)];
    // The reporter counts before the shadow under it, which is no block of the old project.
    const inner = this.#block(value, parent);
    return [3, inner, this.#shadow(opcode, slot, undefined, parent)];
  }

  /** The shadow of a slot; without a value it holds that of the palette. */
  #shadow(opcode: string, slot: BlockInput | undefined, value: unknown, parent: string): StoredSlot {
    const shadow = slot?.shadow ?? { opcode: "text", field: "TEXT", value: "" };
    const isMenu = slot !== undefined && menuShadowFor(opcode, slot.name) !== null;
    // An id is needed even for the shadow hidden under a reporter, so its default name joins the
    // message table as well.
    if (shadow.opcode === "event_broadcast_menu") {
      const message = this.names.messageOf(toText(value ?? "message1"));
      return [11, message.name, message.id];
    }
    if (shadow.opcode === "colour_picker") return [9, value === undefined ? shadow.value : toColour(value)];
    // Only menu values are renamed; text typed into an ordinary slot stays as it is, even if it
    // reads like an old menu entry.
    const text = value === undefined ? shadow.value : isMenu ? menuValue(slot.name, value) : toText(value);
    const code = shadowCodes[shadow.opcode];
    if (code !== undefined) return [code, text];
    // Not counted, since a shadow has no place in the old reading order.
    return this.#add(shadow.opcode, parent, { shadow: true, fields: { [shadow.field]: [text, null] } });
  }

  /**
   * One old block becomes a definition, a prototype inside it and a shadow reporter for each
   * placeholder. Only the definition is counted.
   */
  #definition([code, names, defaults, isWarp]: unknown[], parent: string | null): string {
    const proccode = toText(code);
    const ids = argumentIds(proccode);
    const argumentNames = Array.isArray(names) ? names.map(toText) : [];
    const definition = this.#counted(this.#add("procedures_definition", parent));
    // Names, ids and defaults are lists written as JSON text, and warp is the text "true" or
    // "false".
    const mutation: More = {
      tagName: "mutation",
      children: [],
      proccode,
      argumentids: JSON.stringify(ids),
      argumentnames: JSON.stringify(argumentNames),
      argumentdefaults: JSON.stringify(Array.isArray(defaults) ? defaults : []),
      warp: String(Boolean(isWarp)),
    };
    const prototype = this.#add("procedures_prototype", definition, { shadow: true, mutation });
    for (const [i, kind] of placeholders(proccode).entries()) {
      const opcode = kind === "b" ? "argument_reporter_boolean" : "argument_reporter_string_number";
      // A placeholder without a name gets an empty one, so the number of reporters follows the
      // text of the block, not the list of names.
      const fields: StoredBlock["fields"] = { VALUE: [argumentNames[i] ?? "", null] };
      this.blocks[prototype]!.inputs![ids[i]!] = [1, this.#add(opcode, prototype, { shadow: true, fields })];
    }
    this.blocks[definition]!.inputs!.custom_block = [1, prototype];
    return definition;
  }

  #call([code, ...args]: unknown[], parent: string | null): string {
    const proccode = toText(code);
    const ids = argumentIds(proccode);
    const mutation = { tagName: "mutation", children: [], proccode, argumentids: JSON.stringify(ids), warp: "false" };
    const call = this.#counted(this.#add("procedures_call", parent, { mutation }));
    // The text decides how many arguments are read; surplus ones are dropped. With "note %s twice
    // %b", the literal "big" gives argument1 as [1, [10, "big"]] and a comparison gives argument2
    // as [2, id].
    for (const [i, kind] of placeholders(proccode).entries()) {
      const value = args[i];
      const shadow = (literal: unknown): StoredSlot => [kind === "n" ? 4 : 10, toText(literal)];
      if (isBlock(value)) {
        const inner = this.#block(value, call);
        // A reporter in a text or number slot lies over an empty shadow. A boolean slot takes the
        // block alone, and a literal there adds no input.
        this.blocks[call]!.inputs![ids[i]!] = kind === "b" ? [2, inner] : [3, inner, shadow("")];
      } else if (kind !== "b") this.blocks[call]!.inputs![ids[i]!] = [1, shadow(value)];
    }
    return call;
  }
}
