import type { ScriptFactory } from "../engine/compiled-data.ts";
import type { TypeState } from "./type-state.ts";

/** A variable or list; one object per script, so that equal ones can be told by `key`. */
export interface Reference {
  key: string;
  id: string | null;
  name: string;
  isList: boolean;
  /** Setting it also tells the cloud. */
  isCloud: boolean;
}

/** What comes from a block; plain constants and parts of blocks have none. */
interface Origin {
  blockId?: string;
}

interface Typed extends Origin {
  /** Bits of `InputType`; the optimiser narrows them. */
  type: number;
}

export interface ConstantInput extends Typed {
  opcode: "CONSTANT";
  value: string | number | boolean;
}

export interface VariableInput extends Typed {
  opcode: "VARIABLE";
  variable: Reference;
}

/** An argument of the custom block around it. */
export interface ArgumentInput extends Typed {
  opcode: "ARGUMENT";
  index: number;
  isBoolean: boolean;
}

/** A block with a translation of its own; see `operations/`. */
export interface Operation extends Typed {
  opcode: "OPERATION";
  block: string;
  inputs: Input[];
  fields: Readonly<Record<string, unknown>>;
  variable: Reference | null;
}

/** A block that runs through its function, with the same arguments as in the interpreter. */
export interface BlockCall extends Typed {
  opcode: "BLOCK";
  block: string;
  args: Readonly<Record<string, Input>>;
  /** Fields and mutation. */
  fields: Readonly<Record<string, unknown>>;
  /** It may wait, yield, or end its own script. */
  waits: boolean;
  isWarp: boolean;
  /** Mouths by number, counted from 1. */
  mouths: ReadonlyMap<number, StackedBlock[]>;
}

export interface ProcedureCall extends Typed {
  opcode: "PROCEDURE_CALL";
  code: string;
  variant: string;
  arguments: Input[];
  /** A custom block that calls itself lets others run in between. */
  yieldsFirst: boolean;
  /** Nothing comes after it in the custom block around it. */
  isLast?: boolean;
  point?: number;
}

/** A custom block that the editor gives. */
export interface AddonCall extends Typed {
  opcode: "ADDON_CALL";
  code: string;
  arguments: Readonly<Record<string, Input>>;
  blockId: string;
  isWarp: boolean;
}

/** What was worked out before, since a call that comes later may be interrupted. */
export interface KeptInput extends Typed {
  opcode: "KEPT";
  source: KeepBlock;
}

/** Does nothing; as an input, the empty text. */
export interface Nothing extends Typed {
  opcode: "NOP";
}

export type Call = ProcedureCall | AddonCall | Nothing;
export type Input = ConstantInput | VariableInput | ArgumentInput | KeptInput | Operation | BlockCall | Call;

/** Works out an input for the blocks after it. */
export interface KeepBlock {
  opcode: "KEEP";
  /** Its number within the script. */
  slot: number;
  value: Input;
  point?: number;
}

/** What happens at the end of a loop's round. */
export type RoundEnd = "yield" | "yield when stuck" | "go on";

interface Loop extends Origin {
  body: StackedBlock[];
  roundEnd: RoundEnd;
  /** Where the script may be interrupted: a number within it, counted from 1 as the blocks begin. */
  point?: number;
}

export type StackedBlock =
  | Operation
  | BlockCall
  | Call
  | KeepBlock
  /** Leaves the innermost loop. */
  | { opcode: "BREAK" }
  | { opcode: "SET_VARIABLE"; variable: Reference; value: Input }
  | { opcode: "IF"; condition: Input; whenTrue: StackedBlock[]; whenFalse: StackedBlock[] }
  | ({ opcode: "REPEAT"; times: Input } & Loop)
  | ({ opcode: "FOR_EACH"; times: Input; variable: Reference } & Loop)
  | ({ opcode: "WHILE"; condition: Input; isUntil: boolean } & Loop)
  | ({ opcode: "WAIT"; seconds: Input; isWarp: boolean } & Origin)
  | ({ opcode: "WAIT_UNTIL"; condition: Input } & Origin)
  /** The loop begins its next round, where the script goes on behind a loop inside it. */
  | ({ opcode: "END_ROUND" } & Origin)
  | { opcode: "RETURN"; value: Input | null }
  /** Ends the script unless the hat's condition holds. */
  | { opcode: "HAT"; block: string; condition: Input }
  /** A clicked script shows the value of its only block. */
  | { opcode: "REPORT"; blockId: string; value: Input };

export type LoopBlock = Extract<StackedBlock, Loop>;

/** A script that was compiled as text. */
export interface FactorySource {
  factorySource: string;
}

/** One script, or the body of one custom block. */
export class IntermediateScript {
  topBlockId: string | null = null;
  stack: StackedBlock[] | null = null;
  isProcedure = false;
  /** "W" or "Z" and the code of the custom block. */
  procedureVariant = "";
  procedureCode = "";
  /** Names of the arguments. */
  arguments: string[] = [];
  /** Runs without screen refresh. */
  isWarp = false;
  /** Can give control back to the scheduler. */
  yields = true;
  /** Can run for too long, or call itself too deeply. */
  canBeStuck = false;
  warpTimer = false;
  /** Variants that it calls, in order of the first call. */
  dependedProcedures: string[] = [];
  cachedCompileResult: ScriptFactory | FactorySource | null = null;
  cachedAnalysisEndState: TypeState | null = null;
  /** The hat's condition is part of the script. */
  executableHat = false;
  /** The same blocks with the types that hold until the script is interrupted for the first time. */
  undisturbedStack: StackedBlock[] | null = null;
  undisturbedEndState: TypeState | null = null;
  /** The same once more for a custom block that calls itself, where these arguments are numbers. */
  numbers: { indexes: readonly number[]; stack: StackedBlock[] } | null = null;
  /** Custom blocks that were made of its loops. */
  parts: IntermediateScript[] | null = null;
  /** Its points have their numbers. */
  isPrepared = false;
  /** Stands in for the blocks. */
  customCode: string | null = null;
  isRecursive = false;

  /**
   * Runs as a plain function, which is several times as fast as one that can yield. Where it is stuck, it leaves what
   * is still to be done behind.
   */
  get isInterruptible(): boolean {
    return this.isProcedure && this.canBeStuck && !this.yields && this.customCode === null;
  }
}

export class IntermediateRepresentation {
  constructor(
    readonly entry: IntermediateScript,
    /** By variant. */
    readonly procedures: Record<string, IntermediateScript>,
  ) {}

  getProcedure(code: string): IntermediateScript | undefined {
    return Object.values(this.procedures).find((script) => script.procedureCode === code);
  }
}

/** All inputs that stand directly in a block or input, in order of evaluation. */
export function inputsOf(block: StackedBlock | Input): Input[] {
  switch (block.opcode) {
    case "OPERATION":
      return block.inputs;
    case "BLOCK":
      return Object.values(block.args);
    case "PROCEDURE_CALL":
      return block.arguments;
    case "ADDON_CALL":
      return Object.values(block.arguments);
    case "SET_VARIABLE":
    case "KEEP":
    case "REPORT":
      return [block.value];
    case "RETURN":
      return block.value ? [block.value] : [];
    case "IF":
    case "WHILE":
    case "WAIT_UNTIL":
    case "HAT":
      return [block.condition];
    case "REPEAT":
    case "FOR_EACH":
      return [block.times];
    case "WAIT":
      return [block.seconds];
    default:
      return [];
  }
}

/** The stacks that a block holds. */
export function stacksOf(block: StackedBlock | Input): StackedBlock[][] {
  if ("body" in block) return [block.body];
  if (block.opcode === "IF") return [block.whenTrue, block.whenFalse];
  return block.opcode === "BLOCK" ? [...block.mouths.values()] : [];
}

/** Whether working out the input can change anything, so that it must not be left out. */
export const mayAct = (input: Input): boolean =>
  input.opcode === "BLOCK" ||
  input.opcode === "PROCEDURE_CALL" ||
  input.opcode === "ADDON_CALL" ||
  inputsOf(input).some(mayAct);

/** The loops in a piece of a script, outer ones before those inside them. */
export const loopsIn = (stack: readonly (StackedBlock | Input)[]): LoopBlock[] =>
  stack.flatMap((block) => [...("body" in block ? [block] : []), ...loopsIn(stacksOf(block).flat())]);

/** All blocks and inputs in a piece of a script. */
export function* everythingIn(stack: readonly (StackedBlock | Input)[]): Generator<StackedBlock | Input> {
  for (const block of stack) {
    yield block;
    yield* everythingIn([...inputsOf(block), ...stacksOf(block).flat()]);
  }
}

export const countBlocks = (stack: readonly StackedBlock[]): number => [...everythingIn(stack)].length;
