/*
 * Lets tests write scripts as nested arrays and turns them into the flat, linked records of a
 * project file. The small functions such as set and repeat only make descriptions. buildProject
 * gives every sprite a SpriteBuilder, which stores its blocks by id and notes the names of
 * variables, lists and messages on the way. Only when all builders are through are the targets
 * made, because the Stage has to hold names that any sprite may have used.
 */
import { blockCatalog, variableFieldTypes } from "../blocks/catalog.ts";

/** A literal, or a block: [opcode, slots and fields by name]. */
export type Value = string | number | boolean | Block;
export type Block = [opcode: string, slots?: Record<string, Value | Stack>];
/** Blocks below one another. */
export type Stack = Block[];

/**
 * Blocks refer to one another by id. An input is [1, shadow], [2, first block of a stack] or [3,
 * block, the shadow beneath it], and a field is [value, id of the variable, list or message, or
 * null].
 */
interface StoredBlock {
  opcode: string;
  next: string | null;
  parent: string | null;
  inputs: Record<string, unknown[]>;
  fields: Record<string, [unknown, string | null]>;
  shadow: boolean;
  topLevel: boolean;
  x?: number;
  y?: number;
  mutation?: Record<string, unknown>;
}

export interface SpriteSource {
  scripts?: Stack[];
  variables?: Record<string, unknown>;
  lists?: Record<string, unknown[]>;
}

/**
 * A block starts with its opcode, a stack with another array. An empty array counts as a stack, so
 * that a loop may have an empty body.
 */
const isStack = (value: unknown): value is Stack =>
  Array.isArray(value) && (value.length === 0 || Array.isArray(value[0]));

/** A custom block's header; parameters are named in its code by %s and %b. */
export const define = (code: string, names: string[] = [], options: { warp?: boolean } = {}): Block => [
  "procedures_definition",
  { code, names: JSON.stringify(names), warp: options.warp ?? false },
];

/** Calls a custom block, as a stack block or as a reporter. */
export const call = (code: string, ...values: Value[]): Block => [
  "procedures_call",
  { code, ...Object.fromEntries(values.map((value, i) => [`arg${i}`, value])) },
];

/** A parameter inside a custom block. */
export const parameter = (name: string): Block => ["argument_reporter_string_number", { VALUE: name }];

/** Reads a variable. */
export const get = (name: string): Block => ["data_variable", { VARIABLE: name }];

export const set = (name: string, value: Value): Block => ["data_setvariableto", { VARIABLE: name, VALUE: value }];

export const change = (name: string, value: Value = 1): Block => [
  "data_changevariableby",
  { VARIABLE: name, VALUE: value },
];

export const wait = (seconds: Value): Block => ["control_wait", { DURATION: seconds }];

export const repeat = (times: Value, ...stack: Stack): Block => ["control_repeat", { TIMES: times, SUBSTACK: stack }];

export const forever = (...stack: Stack): Block => ["control_forever", { SUBSTACK: stack }];

/** The asset of every costume. */
export const drawingId = "0123456789abcdef0123456789abcdef";

/**
 * The id follows from the name alone, so blocks and declarations agree without a table, in every
 * sprite.
 */
export const variableId = (name: string): string => `variable ${name}`;

/** Turns short descriptions of scripts into the records of a project file. */
class SpriteBuilder {
  readonly blocks: Record<string, StoredBlock> = {};
  /** Names that the scripts use, by type. */
  readonly used = { "": new Set<string>(), list: new Set<string>(), broadcast_msg: new Set<string>() };
  /**
   * Makes ids together with the prefix, such as "Stage 0" and "Stage 1". As each sprite's name is
   * its prefix, they differ between sprites too.
   */
  private count = 0;

  constructor(private readonly prefix: string) {}

  /**
   * Only the first block of a script is marked as top level. An empty stack has no first block and
   * adds nothing.
   */
  addScript(stack: Stack): void {
    const id = this.addStack(stack, null);
    if (id) Object.assign(this.blocks[id]!, { topLevel: true, x: 0, y: 0 });
  }

  /**
   * Links the blocks both ways and gives the id of the first, or null for an empty stack. The
   * first block's parent is the enclosing block, that of the others is the block above: for A and
   * B, A's next is B and B's parent is A.
   */
  private addStack(stack: Stack, parent: string | null): string | null {
    let first: string | null = null;
    let previous = parent;
    for (const block of stack) {
      const id = this.addBlock(block, previous);
      if (first === null) first = id;
      else this.blocks[previous!]!.next = id;
      previous = id;
    }
    return first;
  }

  /**
   * Stores the record at once and returns it as well, so callers fill in the inputs, fields and
   * mutation afterwards.
   */
  private newBlock(opcode: string, parent: string | null, shadow = false): [string, StoredBlock] {
    const id = `${this.prefix}${this.count++}`;
    const block = { opcode, next: null, parent, inputs: {}, fields: {}, shadow, topLevel: false };
    this.blocks[id] = block;
    return [id, block];
  }

  /**
   * Stores a block and, through addStack and itself, everything inside it. The catalogue decides
   * first whether a slot is a field; other slots become a stack or a value with a shadow.
   */
  private addBlock([opcode, slots = {}]: Block, parent: string | null): string {
    const [id, block] = this.newBlock(opcode, parent);
    if (opcode === "procedures_definition") {
      this.addPrototype(id, block, slots);
      return id;
    }
    if (opcode === "procedures_call") {
      // These names, arg0, arg1 and so on, come from call and have to match the ones that
      // addPrototype gives the parameters.
      const ids = Object.keys(slots).filter((name) => name !== "code");
      const argumentids = JSON.stringify(ids);
      block.mutation = { tagName: "mutation", children: [], proccode: slots.code, argumentids, warp: "false" };
    }
    const entry = blockCatalog[opcode];
    for (const [name, value] of Object.entries(slots)) {
      if (name === "code") continue;
      if (entry?.fields.some((field) => field.name === name)) block.fields[name] = this.field(name, value);
      else if (isStack(value)) block.inputs[name] = [2, this.addStack(value, id)];
      else {
        // Slots for which the catalogue has no shadow get a text one.
        const shadow = entry?.inputs.find((input) => input.name === name)?.shadow ?? { opcode: "text", field: "TEXT" };
        const isBlock = Array.isArray(value);
        // The shadow is made even if a block covers it, since the input then lists both.
        const [shadowId, shadowBlock] = this.newBlock(shadow.opcode, id, true);
        shadowBlock.fields[shadow.field] = this.field(shadow.field, isBlock ? "" : value);
        block.inputs[name] = isBlock ? [3, this.addBlock(value, id), shadowId] : [1, shadowId];
      }
    }
    return id;
  }

  /**
   * Names of variables, lists and messages get an id and are noted in used, from which
   * buildProject makes the missing ones. Other numbers are stored as text.
   */
  private field(name: string, value: unknown): [unknown, string | null] {
    const type = Object.hasOwn(variableFieldTypes, name) ? variableFieldTypes[name] : undefined;
    if (type === undefined || value === "") return [typeof value === "number" ? String(value) : value, null];
    this.used[type].add(String(value));
    return [value, variableId(String(value))];
  }

  /**
   * A definition is two blocks: the visible header and this shadow within it, whose mutation holds
   * the code, the parameters and warp. Two names give the ids arg0 and arg1.
   */
  private addPrototype(id: string, definition: StoredBlock, { code, names, warp }: Record<string, unknown>): void {
    const [prototypeId, prototype] = this.newBlock("procedures_prototype", id, true);
    const argumentnames = JSON.parse(String(names)) as string[];
    prototype.mutation = {
      tagName: "mutation",
      children: [],
      proccode: code,
      argumentids: JSON.stringify(argumentnames.map((_, i) => `arg${i}`)),
      argumentnames: names,
      argumentdefaults: JSON.stringify(argumentnames.map(() => "")),
      warp: String(warp),
    };
    definition.inputs.custom_block = [1, prototypeId];
  }
}

/** A whole project in the form of `project.json`. Variables, lists and messages that scripts use are made. */
export function buildProject(sources: Record<string, SpriteSource>): Record<string, unknown> {
  // Stage comes first even if the sources describe it, because spreading over an existing key
  // keeps its place.
  const all: Record<string, SpriteSource> = { Stage: {}, ...sources };
  const builders = Object.entries(all).map(([name, source]) => {
    const builder = new SpriteBuilder(`${name} `);
    for (const stack of source.scripts ?? []) builder.addScript(stack);
    return { name, source, builder };
  });
  const used = (type: "" | "list" | "broadcast_msg") =>
    new Set(builders.flatMap(({ builder }) => [...builder.used[type]]));
  // One sprite that declares the name is enough to keep it off the Stage.
  const isOwn = (name: string) =>
    builders.some(
      (each) => each.name !== "Stage" && (name in (each.source.variables ?? {}) || name in (each.source.lists ?? {})),
    );
  const targets = builders.map(({ name, source, builder }) => {
    const isStage = name === "Stage";
    const variables: Record<string, unknown> = {};
    const lists: Record<string, unknown> = {};
    if (isStage) {
      for (const each of used("")) if (!isOwn(each)) variables[variableId(each)] = [each, 0];
      for (const each of used("list")) if (!isOwn(each)) lists[variableId(each)] = [each, []];
    }
    // Comes after the defaults and shares their ids, so a value declared for the Stage replaces
    // the 0 made above.
    for (const [each, value] of Object.entries(source.variables ?? {})) variables[variableId(each)] = [each, value];
    for (const [each, items] of Object.entries(source.lists ?? {})) lists[variableId(each)] = [each, items];
    return {
      isStage,
      name,
      variables,
      lists,
      broadcasts: isStage ? Object.fromEntries([...used("broadcast_msg")].map((each) => [variableId(each), each])) : {},
      blocks: builder.blocks,
      comments: {},
      currentCostume: 0,
      costumes: ["one", "two", "three"].map((costume) => ({
        name: costume,
        assetId: drawingId,
        md5ext: `${drawingId}.svg`,
        dataFormat: "svg",
        rotationCenterX: 0,
        rotationCenterY: 0,
      })),
      sounds: [],
      volume: 100,
    };
  });
  return { targets, monitors: [], extensions: [], meta: { semver: "3.0.0" } };
}
