import { UNKNOWN } from "./input-type.ts";
import {
  type Input,
  IntermediateScript,
  inputsOf,
  type ProcedureCall,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";

type Procedures = Record<string, IntermediateScript>;

/** Whether the block may give up the turn by itself, or end the script around it. */
function endsTurn(block: StackedBlock | Input, procedures: Procedures): boolean {
  switch (block.opcode) {
    case "WAIT":
    case "WAIT_UNTIL":
    case "END_ROUND":
    case "ADDON_CALL":
    case "RETURN":
      return true;
    case "BLOCK":
      if (block.waits || block.mouths.size > 0) return true;
      break;
    case "PROCEDURE_CALL":
      if (block.yieldsFirst || procedures[block.variant]?.yields) return true;
  }
  if ("body" in block && block.roundEnd === "yield") return true;
  return [...inputsOf(block), ...stacksOf(block).flat()].some((inner) => endsTurn(inner, procedures));
}

/**
 * Loops without screen refresh, in a script that also waits, become custom blocks of their own: only those can be
 * interrupted anywhere, and so need not be ready to yield in each round.
 */
class Separation {
  readonly parts: IntermediateScript[] = [];

  constructor(
    private readonly script: IntermediateScript,
    private readonly procedures: Procedures,
  ) {}

  stack(blocks: readonly StackedBlock[]): StackedBlock[] {
    const result: StackedBlock[] = [];
    for (const block of blocks) {
      if ("body" in block && block.roundEnd === "yield when stuck" && !endsTurn(block, this.procedures)) {
        let start = result.length;
        // What its variables are set to before tells much about them.
        while (result[start - 1]?.opcode === "SET_VARIABLE" && !endsTurn(result[start - 1]!, this.procedures)) start--;
        result.push(this.part([...result.splice(start), block]));
        continue;
      }
      if ("body" in block) block.body = this.stack(block.body);
      else if (block.opcode === "IF") {
        block.whenTrue = this.stack(block.whenTrue);
        block.whenFalse = this.stack(block.whenFalse);
      }
      result.push(block);
    }
    return result;
  }

  private part(stack: StackedBlock[]): ProcedureCall {
    const { script, parts } = this;
    const part = new IntermediateScript();
    // Names of custom blocks begin with other letters.
    const variant = `P${script.procedureVariant || script.topBlockId} ${parts.length}`;
    Object.assign(part, { procedureVariant: variant, isProcedure: true, isWarp: true, warpTimer: true });
    Object.assign(part, { yields: false, canBeStuck: true, arguments: script.arguments, stack });
    parts.push(part);
    const inputs = script.arguments.map(
      (_, index): Input => ({ opcode: "ARGUMENT", index, isBoolean: false, type: UNKNOWN }),
    );
    return { opcode: "PROCEDURE_CALL", code: "", variant, arguments: inputs, yieldsFirst: false, type: UNKNOWN };
  }
}

/** Adds the parts of a script that yields to the custom blocks. */
export function separateBusyParts(script: IntermediateScript, procedures: Procedures): void {
  if (!script.parts) {
    const separation = new Separation(script, procedures);
    if (script.yields && script.warpTimer && script.stack) script.stack = separation.stack(script.stack);
    script.parts = separation.parts;
  }
  for (const part of script.parts) procedures[part.procedureVariant] = part;
}
