import { typeOfValue, UNKNOWN } from "./input-type.ts";
import {
  type Input,
  type IntermediateScript,
  inputsOf,
  type KeepBlock,
  type ProcedureCall,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";

type Procedures = Readonly<Record<string, IntermediateScript>>;

const isInterruptible = (block: StackedBlock | Input, procedures: Procedures): block is ProcedureCall =>
  block.opcode === "PROCEDURE_CALL" && procedures[block.variant]?.isInterruptible === true;

/** Inputs that stay what they are, whatever happens before they are used. */
const isFixed = ({ opcode }: Input): boolean => opcode === "CONSTANT" || opcode === "ARGUMENT" || opcode === "KEPT";

/**
 * Makes a custom block ready to be left in the middle: calls that may be interrupted stand alone, and each place where
 * it can be left has a number.
 */
class Preparation {
  private slots = 0;
  private points = 0;

  constructor(
    private readonly script: IntermediateScript,
    private readonly procedures: Procedures,
  ) {}

  stack(blocks: readonly StackedBlock[]): StackedBlock[] {
    return blocks.flatMap((block) => this.block(block));
  }

  private block(block: StackedBlock): StackedBlock[] {
    if (block.opcode === "WHILE" && this.mayBeInterrupted(block.condition)) {
      const leave: StackedBlock[] = [{ opcode: "BREAK" }];
      const [whenTrue, whenFalse] = block.isUntil ? [leave, []] : [[], leave];
      block.body.unshift({ opcode: "IF", condition: block.condition, whenTrue, whenFalse });
      block.condition = { opcode: "CONSTANT", value: true, type: typeOfValue(true) };
      block.isUntil = false;
    }
    const before: StackedBlock[] = [];
    this.liftCalls(block, before);
    if ("body" in block) {
      const point = ++this.points;
      block.body = this.stack(block.body);
      if (block.roundEnd !== "go on" || pointsIn(block.body).length > 0) block.point = point;
    } else if (block.opcode === "IF") {
      block.whenTrue = this.stack(block.whenTrue);
      block.whenFalse = this.stack(block.whenFalse);
    } else if (isInterruptible(block, this.procedures)) {
      // Without the warp timer, endless calls come to their end only where each leaves something behind.
      block.isLast &&= this.script.warpTimer;
      if (!block.isLast) block.point = ++this.points;
    }
    return [...before, block];
  }

  private mayBeInterrupted(input: Input): boolean {
    return isInterruptible(input, this.procedures) || inputsOf(input).some((inner) => this.mayBeInterrupted(inner));
  }

  /** Works out the calls among the inputs beforehand, and with them all that comes before the last one. */
  private liftCalls(block: StackedBlock | Input, before: StackedBlock[]): void {
    const inputs = inputsOf(block);
    const last = inputs.findLastIndex((input) => this.mayBeInterrupted(input));
    inputs.slice(0, last + 1).forEach((input, i) => {
      this.liftCalls(input, before);
      const isCall = isInterruptible(input, this.procedures);
      if (isCall || (i < last && !isFixed(input))) before.push(this.keep(input, isCall));
    });
  }

  private keep(input: Input, isCall: boolean): KeepBlock {
    const source: KeepBlock = { opcode: "KEEP", slot: this.slots++, value: { ...input } };
    if (isCall) source.point = ++this.points;
    Object.assign(input, { opcode: "KEPT", source, type: UNKNOWN });
    return source;
  }
}

/** Once for each script, since custom blocks are used again by other scripts. */
export function prepareInterruptions(script: IntermediateScript, procedures: Procedures): void {
  if (!script.isInterruptible || script.isPrepared) return;
  script.isPrepared = true;
  script.stack = new Preparation(script, procedures).stack(script.stack ?? []);
}

/** The points in a piece of a script, in order. */
export const pointsIn = (stack: readonly StackedBlock[]): number[] =>
  stack.flatMap((block) => [
    ...("point" in block && block.point !== undefined ? [block.point] : []),
    ...pointsIn(stacksOf(block).flat()),
  ]);
