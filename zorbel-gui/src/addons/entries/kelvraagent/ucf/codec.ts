import { projectOpcode, slotAliases } from "#runtime/blocks/catalog.ts";
import type { Target } from "#runtime/model/target.ts";
import { type BlockMetadata, unknownBlock } from "./types.ts";

/** The part of the runtime that the text form needs: whose variables there are. */
export interface UcfRuntime {
  targets: readonly Pick<Target, "variables" | "isStage">[];
}

/** Menus show what there is for the target; without one, for that which the user edits. */
type Describe = (opcode: string, target?: Target) => BlockMetadata;

/** Writer and reader of one page work for one project. */
const codec = {
  runtime: { targets: [] } as UcfRuntime,
  describe: null as Describe | null,
};

export function setUcfRuntime(runtime: UcfRuntime): void {
  codec.runtime = runtime;
}

export function setUcfBlockInfoProvider(describe: unknown): void {
  codec.describe = typeof describe === "function" ? (describe as Describe) : null;
}

export const ucfTargets = (): UcfRuntime["targets"] => codec.runtime.targets;

/** Answers each opcode once, since a script asks for the same ones again and again. */
export function blockLookup(target?: Target): (opcode: string) => BlockMetadata {
  const known = new Map<string, BlockMetadata>();
  return (opcode) => {
    const found = known.get(opcode) ?? lookupUcfBlockInfo(opcode, target);
    known.set(opcode, found);
    return found;
  };
}

/** What is known about a block; nothing for one that nobody knows. */
export function lookupUcfBlockInfo(opcode: string, target?: Target): BlockMetadata {
  try {
    return codec.describe?.(opcode, target) ?? unknownBlock(opcode);
  } catch {
    return unknownBlock(opcode);
  }
}

const pairs = (opcodes: string, from: string, to: string): [string, Record<string, string>][] => {
  const [names, others] = [from.split(" "), to.split(" ")];
  const slots = Object.fromEntries(names.map((name, i) => [name, others[i % others.length]!]));
  return opcodes.split(" ").map((opcode) => [`operator_${opcode}`, slots]);
};

/** Slots of operators under the names that models like to give them. */
const operatorInputs: Readonly<Record<string, Record<string, string>>> = Object.fromEntries([
  ...pairs("add subtract multiply divide mod", "OPERAND1 OPERAND2 VALUE1 VALUE2", "NUM1 NUM2"),
  ...pairs("gt lt equals", "NUM1 NUM2 VALUE1 VALUE2", "OPERAND1 OPERAND2"),
  ...pairs("and or", "CONDITION1 CONDITION2", "OPERAND1 OPERAND2"),
]);

/** The name that a slot has in projects. */
export function mapOperatorInputName(opcode: string, name: string): string {
  const operator = operatorInputs[opcode];
  if (operator) return operator[name] ?? name;
  const isShort = projectOpcode(opcode).match(/^(?:text2speech|translate|videoSensing|makeymakey)_/);
  return isShort ? (slotAliases[name] ?? name) : name;
}
