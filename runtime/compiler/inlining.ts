import {
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  inputsOf,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";

/** Blocks and inputs that a body may have. */
const LARGEST = 40;

/** Blocks and inputs of a stack, with the bodies that stand in it; infinite when it may be left from inside. */
export function sizeOf(stack: readonly (StackedBlock | Input)[], representation: IntermediateRepresentation): number {
  let size = 0;
  for (const block of stack) {
    if (block.opcode === "RETURN") return Number.POSITIVE_INFINITY;
    const body = inlinedBody(block, representation) ?? [];
    size += 1 + sizeOf([...inputsOf(block), ...stacksOf(block).flat(), ...body], representation);
    if (size > LARGEST) break;
  }
  return size;
}

const known = new WeakMap<IntermediateScript, boolean>();

/**
 * The blocks that can stand in place of a call. A loop that calls a small custom block is several times as fast with
 * the blocks themselves.
 */
export function inlinedBody(
  call: StackedBlock | Input,
  representation: IntermediateRepresentation,
): readonly StackedBlock[] | null {
  const script = call.opcode === "PROCEDURE_CALL" ? representation.procedures[call.variant] : undefined;
  if (!script?.stack || script.yields || script.canBeStuck) return null;
  let isSmall = known.get(script);
  if (isSmall === undefined) {
    isSmall = sizeOf(script.stack, representation) <= LARGEST;
    known.set(script, isSmall);
  }
  return isSmall ? script.stack : null;
}
