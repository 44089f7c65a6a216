import { operatorBlocks } from "../blocks/operators.ts";
import { isAlways, PLAIN_NUMBER, typeOfValue, UNKNOWN } from "./input-type.ts";
import {
  countBlocks,
  everythingIn,
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  inputsOf,
  type LoopBlock,
  mayAct,
  type Operation,
  type ProcedureCall,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";
import { translationOf } from "./operations/index.ts";
import { TypeState } from "./type-state.ts";

/** Loops deeper than this are looked at once, with nothing known: each level multiplies the work. */
const DEEPEST_LOOP = 4;

/** Blocks and inputs of custom blocks that are written once more for numbers. */
const LARGEST_COPY = 80;

const isPlainNumber = (input: Input | undefined): boolean => input !== undefined && isAlways(input.type, PLAIN_NUMBER);

const textBlocks = new Set(["operator_join", "operator_contains", "operator_length"]);

/** Those that operations on numbers use. Others may well be texts, which would spoil it for these. */
function calculatedArguments(stack: readonly StackedBlock[]): number[] {
  const found = new Set<number>();
  for (const block of everythingIn(stack)) {
    if (block.opcode !== "OPERATION" || textBlocks.has(block.block)) continue;
    for (const input of block.inputs) if (input.opcode === "ARGUMENT" && !input.isBoolean) found.add(input.index);
  }
  return [...found];
}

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
      if (script.isRecursive && script.stack && countBlocks(script.stack) <= LARGEST_COPY) this.findNumbers(script);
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

  /**
   * Which arguments stay numbers in all calls that the block makes of itself once they are, and what it gives then.
   * Both are supposed until nothing speaks against them.
   */
  private findNumbers(script: IntermediateScript): void {
    let indexes = calculatedArguments(script.stack!);
    for (let result = 0; indexes.length > 0; ) {
      const stack = structuredClone(script.stack!);
      const [calls, returns]: [ProcedureCall[], Input[]] = [[], []];
      let isSure = stack.at(-1)?.opcode === "RETURN";
      for (const block of everythingIn(stack)) {
        if (block.opcode === "ARGUMENT" && !block.isBoolean && indexes.includes(block.index)) block.type = PLAIN_NUMBER;
        else if (block.opcode === "PROCEDURE_CALL" && block.variant === script.procedureVariant) calls.push(block);
        else if (block.opcode === "RETURN" && block.value) returns.push(block.value);
        else if (block.opcode === "RETURN") isSure = false;
      }
      for (const call of calls) call.type = result;
      const outerEnds = this.ends;
      this.ends = [];
      this.analyzeStack(stack, new TypeState());
      this.ends = outerEnds;
      const next = indexes.filter((i) => calls.every(({ arguments: inputs }) => isPlainNumber(inputs[i])));
      const nextResult = isSure ? returns.reduce((type, value) => type | value.type, result) : UNKNOWN;
      if (next.length === indexes.length && nextResult === result) {
        script.numbers = { indexes, stack };
        return;
      }
      indexes = next;
      result = nextResult;
    }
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
      case "END_ROUND":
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
