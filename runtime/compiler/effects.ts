import { inlinedBody } from "./inlining.ts";
import { InputType } from "./input-type.ts";
import {
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  inputsOf,
  type Reference,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";
import { translationOf } from "./operations/index.ts";

/** Which variables a piece of a script touches, and whether others can see them meanwhile. */
export class Effects {
  /** Others may run, or hear of something: they see the variables as they are, and may change them. */
  isOpen = false;
  readonly used = new Map<string, Reference>();
  /** Types of what it writes. */
  readonly written = new Map<string, number>();
  /** What is read before this piece has written it. */
  readonly readFirst = new Set<string>();
  /** Custom blocks that it calls, by variant. */
  readonly calls = new Set<string>();
  /** Written on every way that leads to the present place. */
  private certain = new Set<string>();

  constructor(private readonly representation: IntermediateRepresentation) {}

  add(block: StackedBlock | Input): void {
    for (const input of inputsOf(block)) this.add(input);
    switch (block.opcode) {
      case "VARIABLE": {
        const { key } = block.variable;
        this.used.set(key, block.variable);
        if (!this.certain.has(key)) this.readFirst.add(key);
        break;
      }
      case "SET_VARIABLE":
        this.write(block.variable, block.value.type);
        break;
      case "OPERATION":
        if (block.variable) this.used.set(block.variable.key, block.variable);
        if (translationOf(block.block)?.acts) this.isOpen = true;
        break;
      case "PROCEDURE_CALL":
        this.calls.add(block.variant);
        if (block.yieldsFirst) this.isOpen = true;
        break;
      case "FOR_EACH":
      case "REPEAT":
      case "WHILE":
        // What is interrupted gives its variables back first.
        if (block.roundEnd !== "go on" && block.point === undefined) this.isOpen = true;
        break;
      case "BLOCK":
      case "ADDON_CALL":
      case "WAIT":
      case "WAIT_UNTIL":
      case "END_ROUND":
      case "HAT":
      case "REPORT":
        this.isOpen = true;
    }
    this.addStacks(block);
  }

  addStack(stack: readonly StackedBlock[]): void {
    for (const block of stack) {
      const body = inlinedBody(block, this.representation);
      if (body) {
        for (const input of inputsOf(block)) this.add(input);
        this.addStack(body);
      } else this.add(block);
    }
  }

  private write(variable: Reference, type: number): void {
    const { key } = variable;
    this.used.set(key, variable);
    this.written.set(key, (this.written.get(key) ?? 0) | type);
    this.certain.add(key);
    if (variable.isCloud) this.isOpen = true;
  }

  /** Each stack may run or not; only one of both mouths of an "if" does. */
  private addStacks(block: StackedBlock | Input): void {
    const before = this.certain;
    const ends = stacksOf(block).map((stack) => {
      this.certain = new Set(before);
      if (block.opcode === "FOR_EACH") this.write(block.variable, InputType.POSITIVE_INTEGER);
      this.addStack(stack);
      return this.certain;
    });
    this.certain = before;
    if (block.opcode !== "IF") return;
    for (const key of ends[0]!) if (ends[1]!.has(key)) before.add(key);
  }
}

const known = new WeakMap<IntermediateScript, Effects>();

function effectsOfScript(script: IntermediateScript, representation: IntermediateRepresentation): Effects {
  let effects = known.get(script);
  if (!effects) {
    effects = new Effects(representation);
    effects.addStack(script.stack ?? []);
    if (script.yields || script.customCode !== null) effects.isOpen = true;
    known.set(script, effects);
  }
  return effects;
}

/** What the called custom blocks touch, with all that they call; null when others can see the caller's variables. */
export function usedByCalls(
  calls: ReadonlySet<string>,
  representation: IntermediateRepresentation,
  caller: IntermediateScript,
): ReadonlySet<string> | null {
  const used = new Set<string>();
  const reached = new Set(calls);
  // The set grows while it is read.
  for (const variant of reached) {
    const script = representation.procedures[variant];
    if (!script) continue;
    const effects = effectsOfScript(script, representation);
    const losesTurn = script.isInterruptible && script.warpTimer && !caller.isInterruptible;
    if (effects.isOpen || losesTurn) return null;
    for (const key of effects.used.keys()) used.add(key);
    for (const next of effects.calls) reached.add(next);
  }
  return used;
}
