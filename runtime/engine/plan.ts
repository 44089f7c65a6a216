import { catalogEntry, isMouth, menuShadows, valueShadowFields, variableFieldTypes } from "../blocks/catalog.ts";
import type { Blocks } from "../model/blocks.ts";
import type { BlockRecord } from "../model/records.ts";
import type { BlockUtility } from "./block-utility.ts";

/** Each block has its own. */
export type BlockArguments = Record<string, any>;
/** What a block does. It may answer a promise, or steer its thread through `util`. */
export type BlockFunction = (args: BlockArguments, util: BlockUtility) => unknown;

/** One block to run; its arguments are filled by the steps before it. */
export interface Step {
  readonly blockId: string;
  readonly opcode: string;
  readonly run: BlockFunction;
  readonly args: BlockArguments;
  /** Where the value goes: the arguments of the block around it. */
  readonly into: BlockArguments | null;
  readonly slot: string;
  /** Foreign code may keep its arguments, so it gets a copy. */
  readonly copyArgs: boolean;
}

/** A stack block with the reporters inside it, innermost first; the block itself is the last step. */
export interface Plan {
  readonly blockId: string;
  readonly opcode: string;
  readonly steps: readonly Step[];
  readonly isHat: boolean;
}

export interface Implementations {
  readonly _primitives: Readonly<Record<string, BlockFunction>>;
  readonly _hats: Readonly<Record<string, unknown>>;
  /** Those of the core, which never keep their arguments. */
  readonly coreFunctions: ReadonlySet<BlockFunction>;
}

const nothing: BlockFunction = () => undefined;
/** Unknown reporters give the empty text. */
const emptyText: BlockFunction = () => "";

/** Whether a block only holds a value: a number, a text, a menu entry. */
export const isConstant = (block: BlockRecord): boolean =>
  Object.hasOwn(valueShadowFields, block.opcode) ||
  Object.hasOwn(menuShadows, block.opcode) ||
  (block.shadow && Object.keys(block.inputs).length === 0 && Object.keys(block.fields).length > 0);

export function constantOf(block: BlockRecord): unknown {
  const name = Object.hasOwn(valueShadowFields, block.opcode) ? valueShadowFields[block.opcode]! : undefined;
  const value = (name === undefined ? Object.values(block.fields)[0] : block.fields[name])?.value;
  if (typeof value === "string" && block.opcode.startsWith("math_")) {
    // Numbers that read back as the same text are handed over as numbers, which saves casts.
    const number = Number(value);
    if (String(number) === value) return number;
  }
  return value ?? "";
}

/** Fields as the block gets them: plain values, and name and id where a variable is meant. */
export function fieldArguments(block: BlockRecord): BlockArguments {
  const args: BlockArguments = {};
  // A damaged file may leave one out.
  for (const { name } of catalogEntry(block.opcode)?.fields ?? []) {
    if (Object.hasOwn(variableFieldTypes, name)) args[name] = { id: null, name: "" };
  }
  for (const [name, { value, id }] of Object.entries(block.fields)) {
    args[name] = Object.hasOwn(variableFieldTypes, name) ? { id: id ?? null, name: String(value) } : value;
  }
  if (block.mutation) args.mutation = block.mutation;
  return args;
}

/** Slots for values in order of evaluation: those that the block's kind has, then what else the file holds. */
export function valueSlots(block: BlockRecord): string[] {
  const filled = Object.keys(block.inputs).filter((name) => block.inputs[name]!.block);
  const known = (catalogEntry(block.opcode)?.inputs ?? []).map(({ name }) => name);
  return [...new Set([...known, ...filled])].filter((name) => !isMouth(block.opcode, name));
}

/** A custom block takes its values in the order of its definition. One that is missing does nothing with them. */
const argumentSlots = (blocks: Blocks, { inputs, mutation }: BlockRecord): string[] =>
  (blocks.getProcedureParameters(String(mutation?.proccode ?? ""), mutation)?.ids ?? []).filter(
    (id) => inputs[id]?.block,
  );

/** Works out once per block what the interpreter does at each run. */
export function makePlan(blocks: Blocks, id: string, implementations: Implementations): Plan | null {
  const top = blocks.getBlock(id);
  if (!top) return null;
  const { _primitives, _hats, coreFunctions } = implementations;
  const steps: Step[] = [];
  const inside = new Set<string>();

  const add = (block: BlockRecord, into: BlockArguments | null, slot: string): void => {
    inside.add(block.id);
    const args = fieldArguments(block);
    const known = Object.hasOwn(_primitives, block.opcode) ? _primitives[block.opcode] : undefined;
    const isCall = block.opcode === "procedures_call";
    for (const name of isCall ? argumentSlots(blocks, block) : valueSlots(block)) {
      const id = block.inputs[name]?.block;
      const inner = id ? blocks.getBlock(id) : undefined;
      // Slots that a file leaves out count as empty; a circle in a damaged file ends here.
      if (!inner || inside.has(inner.id)) args[name] ??= "";
      else if (isConstant(inner)) args[name] = constantOf(inner);
      else add(inner, args, name);
    }
    const run = known ?? (into === null ? nothing : emptyText);
    steps.push({ blockId: block.id, opcode: block.opcode, run, args, into, slot, copyArgs: !coreFunctions.has(run) });
  };
  add(top, null, "");
  return { blockId: id, opcode: top.opcode, steps, isHat: Object.hasOwn(_hats, top.opcode) };
}
