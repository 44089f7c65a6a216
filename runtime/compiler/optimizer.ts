import { operatorBlocks } from "../blocks/operators.ts";
import { typeOfValue } from "./input-type.ts";
import {
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  inputsOf,
  type LoopBlock,
  mayAct,
  type Operation,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";
import { translationOf } from "./operations/index.ts";
import { TypeState } from "./type-state.ts";

/** Loops deeper than this are looked at once, with nothing known: each level multiplies the work. */
const DEEPEST_LOOP = 4;

/** Finds out what variables can hold from place to place, and works out what is constant. */
export class IROptimizer {
  /** States at the ways out of the present script, and of its present loop. */
  private ends: TypeState[] = [];
  private breaks: TypeState[] = [];
  private loopDepth = 0;
  /** Nothing counts that happens only after a script was interrupted. */
  private isUndisturbed = false;

  constructor(private readonly representation: IntermediateRepresentation) {}

  optimize(): void {
    this.analyzeScript(this.representation.entry);
  }

  private analyzeScript(script: IntermediateScript): TypeState {
    const { isInterruptible } = script;
    if (isInterruptible && !script.undisturbedStack) {
      script.undisturbedStack = structuredClone(script.stack);
      const wasUndisturbed = this.isUndisturbed;
      this.isUndisturbed = true;
      this.analyzeScript(script);
      this.isUndisturbed = wasUndisturbed;
    }
    const isFirstRun = isInterruptible && this.isUndisturbed;
    const name = isFirstRun ? "undisturbedEndState" : "cachedAnalysisEndState";
    const known = script[name];
    if (known) return known;
    // For custom blocks that call themselves.
    const unknown = new TypeState();
    unknown.forget();
    script[name] = unknown;
    const outerEnds = this.ends;
    this.ends = [];
    const state = new TypeState();
    if (script.customCode !== null) state.forget();
    this.analyzeStack((isFirstRun ? script.undisturbedStack : script.stack) ?? [], state);
    for (const end of this.ends) state.join(end);
    this.ends = outerEnds;
    script[name] = state;
    return state;
  }

  private analyzeStack(stack: readonly StackedBlock[], state: TypeState): void {
    for (const block of stack) this.analyzeBlock(block, state);
  }

  private analyzeBlock(block: StackedBlock, state: TypeState): void {
    if ("body" in block) {
      this.analyzeLoop(block, state);
      return;
    }
    this.refineInputs(block, state);
    switch (block.opcode) {
      case "SET_VARIABLE":
        state.set(block.variable.key, block.value.type);
        break;
      case "IF": {
        const otherwise = state.copy();
        this.analyzeStack(block.whenTrue, state);
        this.analyzeStack(block.whenFalse, otherwise);
        state.join(otherwise);
        break;
      }
      case "RETURN":
        this.ends.push(state.copy());
        break;
      case "BREAK":
        this.breaks.push(state.copy());
        break;
      case "WAIT":
      case "WAIT_UNTIL":
      case "HAT":
        state.forget();
        break;
      case "OPERATION":
      case "BLOCK":
      case "PROCEDURE_CALL":
      case "ADDON_CALL":
        this.applyEffects(block, state);
    }
  }

  private analyzeLoop(loop: LoopBlock, state: TypeState): void {
    // How often it runs is asked once, its condition before each round.
    if (loop.opcode !== "WHILE") this.refineInputs(loop, state);
    let start: TypeState;
    const outerBreaks = this.breaks;
    this.breaks = [];
    this.loopDepth++;
    if (this.loopDepth > DEEPEST_LOOP) state.forget();
    do {
      start = state.copy();
      if (loop.opcode === "WHILE") this.refineInputs(loop, start);
      if (loop.opcode === "FOR_EACH") start.set(loop.variable.key, typeOfValue(1));
      this.analyzeStack(loop.body, start);
      if (loop.roundEnd === "yield" || (loop.roundEnd === "yield when stuck" && !this.isUndisturbed)) start.forget();
    } while (state.join(start));
    this.loopDepth--;
    // The condition was asked once more than the body ran.
    if (loop.opcode === "WHILE") this.refineInputs(loop, state);
    for (const end of this.breaks) state.join(end);
    this.breaks = outerBreaks;
  }

  /** Inputs are rewritten in place. */
  private refineInputs(block: StackedBlock | Input, state: TypeState): void {
    const acting = inputsOf(block).filter(mayAct);
    if (acting.length > 0) {
      // A variable may be read before or after another input has changed it.
      const before = state.copy();
      for (const input of acting) this.applyAllEffects(input, state);
      state.join(before);
    }
    for (const input of inputsOf(block)) this.refine(input, state);
  }

  private applyAllEffects(input: Input, state: TypeState): void {
    for (const inner of inputsOf(input)) this.applyAllEffects(inner, state);
    this.applyEffects(input, state);
  }

  private applyEffects(block: StackedBlock | Input, state: TypeState): void {
    if (block.opcode === "PROCEDURE_CALL") {
      const script = this.representation.procedures[block.variant];
      const isInterrupted = !this.isUndisturbed && script?.isInterruptible;
      if (!script || block.yieldsFirst || script.yields || isInterrupted) state.forget();
      if (script) state.apply(this.analyzeScript(script));
    } else if (block.opcode === "BLOCK" || block.opcode === "ADDON_CALL") {
      state.forget();
      for (const stack of stacksOf(block)) this.analyzeStack(stack, state.copy());
    } else if (block.opcode === "OPERATION" && translationOf(block.block)?.acts) state.forget();
  }

  private refine(input: Input, state: TypeState): void {
    for (const inner of inputsOf(input)) this.refine(inner, state);
    if (input.opcode === "VARIABLE") input.type = state.get(input.variable.key);
    else if (input.opcode === "KEPT") input.type = input.source.value.type;
    else if (input.opcode === "OPERATION") this.refineOperation(input);
  }

  private refineOperation(operation: Operation): void {
    const { type, isPure } = translationOf(operation.block)!;
    operation.type = typeof type === "number" ? type : type(operation);
    if (!isPure || !operation.inputs.every(({ opcode }) => opcode === "CONSTANT")) return;
    const value = foldedValue(operation);
    Object.assign(operation, { opcode: "CONSTANT", value, type: typeOfValue(value) });
  }
}

/** What a block gives whose inputs are constants. */
function foldedValue({ block, inputs, fields }: Operation): unknown {
  const { slots } = translationOf(block)!;
  const values = Object.fromEntries(
    inputs.map((input, i) => [slots[i]!, input.opcode === "CONSTANT" ? input.value : undefined]),
  );
  return operatorBlocks.primitives![block]!({ ...fields, ...values }, undefined as never);
}
