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
  hasLoop = false;
  readonly used = new Map<string, Reference>();
  readonly written = new Set<string>();
  /** Custom blocks that it calls, by variant. */
  readonly calls = new Set<string>();

  private use(variable: Reference, isWritten = false): void {
    this.used.set(variable.key, variable);
    if (isWritten) this.written.add(variable.key);
  }

  add(block: StackedBlock | Input): void {
    for (const input of inputsOf(block)) this.add(input);
    for (const stack of stacksOf(block)) this.addStack(stack);
    switch (block.opcode) {
      case "VARIABLE":
        this.use(block.variable);
        break;
      case "SET_VARIABLE":
        this.use(block.variable, true);
        if (block.variable.isCloud) this.isOpen = true;
        break;
      case "OPERATION":
        if (block.variable) this.use(block.variable);
        if (translationOf(block.block)?.acts) this.isOpen = true;
        break;
      case "PROCEDURE_CALL":
        this.calls.add(block.variant);
        if (block.yieldsFirst) this.isOpen = true;
        break;
      case "FOR_EACH":
      case "REPEAT":
      case "WHILE":
        if (block.opcode === "FOR_EACH") this.use(block.variable, true);
        this.hasLoop = true;
        if (block.roundEnd !== "go on") this.isOpen = true;
        break;
      case "BLOCK":
      case "ADDON_CALL":
      case "WAIT":
      case "WAIT_UNTIL":
      case "HAT":
      case "REPORT":
        this.isOpen = true;
    }
  }

  addStack(stack: readonly StackedBlock[]): void {
    for (const block of stack) this.add(block);
  }
}

const known = new WeakMap<IntermediateScript, Effects>();

function effectsOfScript(script: IntermediateScript): Effects {
  let effects = known.get(script);
  if (!effects) {
    effects = new Effects();
    effects.addStack(script.stack ?? []);
    if (script.yields || script.customCode !== null) effects.isOpen = true;
    known.set(script, effects);
  }
  return effects;
}

/** What the called custom blocks touch, with all that they call; null when others can see it. */
export function usedByCalls(
  calls: ReadonlySet<string>,
  { procedures }: IntermediateRepresentation,
): ReadonlySet<string> | null {
  const used = new Set<string>();
  const reached = new Set(calls);
  // The set grows while it is read.
  for (const variant of reached) {
    const script = procedures[variant];
    if (!script) continue;
    const effects = effectsOfScript(script);
    if (effects.isOpen) return null;
    for (const key of effects.used.keys()) used.add(key);
    for (const next of effects.calls) reached.add(next);
  }
  return used;
}
