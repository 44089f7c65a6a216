import { toBoolean, toNumber, toText } from "../util/cast.ts";
import { type Compared, HeldVariable } from "./held-variable.ts";
import { InputType, isAlways, isNumberText, isSometimes, PLAIN_NUMBER } from "./input-type.ts";
import {
  type AddonCall,
  type BlockCall,
  type Input,
  type IntermediateRepresentation,
  type IntermediateScript,
  inputsOf,
  type Operation,
  type ProcedureCall,
  type Reference,
} from "./intermediate.ts";
import { literal, member, textLiteral } from "./literal.ts";
import { translationOf } from "./operations/index.ts";
import type { InputCode } from "./operations/translation.ts";
import type { Places } from "./places.ts";
import { supportsNullishCoalescing } from "./runtime-functions.ts";

/** Writes inputs as code, each cast to what is needed. */
export class InputWriter {
  /** Constants of the script: its variables, and the functions of its blocks. */
  protected setup: string[] = [];
  private readonly constants = new Map<string, string>();
  /** What the present loop keeps in names of its own. */
  protected readonly held = new Map<string, HeldVariable>();
  protected readonly heldLists = new Map<string, string>();
  /** Arguments never change, so a loop need not ask in each round what they read as. */
  protected readonly heldArguments = new Map<string, HeldVariable>();
  protected nameCount = 0;
  /** Names for values that are used more than once. */
  protected kept: string[] = [];
  /** Names of the arguments of the custom block that is written. */
  protected argumentNames: readonly string[];
  /** The present loop keeps the script busy, and holds its variables. */
  protected isBusy = false;
  /** What the custom block calls itself. */
  protected ownName = "self";
  /** The present function goes on after an interruption. */
  protected isResumed = false;
  /** Only where the interpreter may have to go on, and only for scripts that can yield. */
  protected places: Places | null = null;

  constructor(
    protected readonly script: IntermediateScript,
    protected readonly representation: IntermediateRepresentation,
  ) {
    this.argumentNames = script.arguments.map((_, i) => `p${i}`);
  }

  // ---- names ----

  protected newName(start: string): string {
    return `${start}${this.nameCount++}`;
  }

  private constant(start: string, code: string): string {
    let name = this.constants.get(code);
    if (!name) {
      name = this.newName(start);
      this.constants.set(code, name);
      this.setup.push(`const ${name} = ${code};`);
    }
    return name;
  }

  protected variable({ id, name, isList }: Reference): string {
    const find = isList ? "lookupOrCreateList" : "lookupOrCreateVariable";
    return this.constant("b", `target.${find}(${literal(id)}, ${textLiteral(name)})`);
  }

  protected items(list: Reference): string {
    return this.heldLists.get(list.key) ?? `items(${this.variable(list)})`;
  }

  protected setVariable(variable: Reference, input: Input): string {
    if (input.opcode === "CONSTANT" && isNumberText(input.value)) {
      const held = this.held.get(variable.key);
      if (held) return held.setToNumberText(this.any(input));
    }
    return this.setTo(variable, this.exact(input), input.type);
  }

  protected setTo(variable: Reference, code: string, type: number): string {
    const held = this.held.get(variable.key);
    if (held) return held.set(code, type);
    const name = this.variable(variable);
    return variable.isCloud ? `setCloudVariable(runtime, ${name}, ${code});` : `${name}.value = ${code};`;
  }

  private heldOf(input: Input): HeldVariable | undefined {
    if (input.opcode === "VARIABLE") return this.held.get(input.variable.key);
    return input.opcode === "ARGUMENT" && this.isBusy && !input.isBoolean ? this.heldArgument(input.index) : undefined;
  }

  private heldArgument(index: number): HeldVariable | undefined {
    const place = this.argumentNames[index]!;
    // The others belong to a custom block that stands within the loop.
    if (!place.startsWith("p")) return undefined;
    let held = this.heldArguments.get(place);
    if (!held) {
      const uses = { place, isReadFirst: true, written: undefined, prepared: undefined };
      held = new HeldVariable(this.newName("v"), this.newName("s"), uses);
      this.heldArguments.set(place, held);
    }
    return held;
  }

  // ---- inputs ----

  /** The value as it comes; calls may give nothing at all. */
  protected raw(input: Input): string {
    switch (input.opcode) {
      case "CONSTANT":
        return literal(input.value);
      case "VARIABLE":
        return this.heldOf(input)?.any(input.type) ?? `${this.variable(input.variable)}.value`;
      case "ARGUMENT":
        return input.isBoolean ? `boolean(${this.argumentNames[input.index]})` : this.argumentNames[input.index]!;
      case "KEPT":
        return `kept${input.source.slot}`;
      case "OPERATION":
        return this.operation(input);
      case "BLOCK":
      case "ADDON_CALL":
        return this.call(input);
      case "PROCEDURE_CALL":
        return this.procedureCall(input);
      case "NOP":
        return '""';
    }
  }

  protected exact(input: Input): string {
    const held = this.heldOf(input);
    if (held) return held.exact(input.type);
    const code = this.raw(input);
    if (!mayBeMissing(input)) return code;
    return supportsNullishCoalescing ? `(${code} ?? "")` : `orEmpty(${code})`;
  }

  /** For those who treat "5" and 5 alike. */
  private any(input: Input): string {
    if (input.opcode === "CONSTANT" && isNumberText(input.value)) return literal(Number(input.value));
    return input.opcode === "VARIABLE" ? this.raw(input) : this.exact(input);
  }

  /** Whether `any` gives a number of these kinds. */
  private isNumber(input: Input, kinds: number = PLAIN_NUMBER): boolean {
    const isKept = input.opcode === "CONSTANT" || this.heldOf(input);
    return isAlways(isKept ? input.type & ~InputType.NUMBER_TEXT : input.type, kinds);
  }

  private compared(input: Input): Compared | null {
    if (!this.isNumber(input, InputType.NUMBER)) return this.heldOf(input)?.compared(input.type) ?? null;
    const code = this.any(input);
    return { code, isPlain: this.isNumber(input), unless: "", otherwise: code };
  }

  private keep(code: string): [string, string] {
    if (/^[\w.]+$/.test(code)) return [code, code];
    const name = this.newName("k");
    this.kept.push(name);
    return [`(${name} = ${code})`, name];
  }

  protected number(input: Input): string {
    if (input.opcode === "CONSTANT") return literal(toNumber(input.value));
    const held = this.heldOf(input)?.number();
    if (held) return held;
    const code = this.raw(input);
    if (this.isNumber(input)) return code;
    if (this.isNumber(input, InputType.NUMBER)) return `(${code} || 0)`;
    if (isAlways(input.type, InputType.BOOLEAN)) return `+${code}`;
    return this.isBusy ? `(+${code} || 0)` : `number(${code})`;
  }

  private divisor(input: Input): string {
    const code = this.number(input);
    const isSafe = input.opcode === "CONSTANT" || !isSometimes(input.type, InputType.NEGATIVE_ZERO);
    return isSafe || !this.isNumber(input) ? code : `(${code} || 0)`;
  }

  private text(input: Input): string {
    if (input.opcode === "CONSTANT") return literal(toText(input.value));
    const held = this.heldOf(input);
    if (held) return held.text(input.type);
    const code = this.raw(input);
    if (isAlways(input.type, InputType.TEXT)) return code;
    return isAlways(input.type, InputType.NUMBER | InputType.BOOLEAN) ? `("" + ${code})` : `text(${code})`;
  }

  protected boolean(input: Input): string {
    if (input.opcode === "CONSTANT") return literal(toBoolean(input.value));
    const code = this.raw(input);
    if (isAlways(input.type, InputType.BOOLEAN)) return code;
    return isAlways(input.type, InputType.NUMBER) ? `!!${code}` : `boolean(${code})`;
  }

  private operation(operation: Operation): string {
    const { inputs, variable } = operation;
    const inTurn = (write: (input: Input) => string) => (i: number) => this.inTurn(inputs, i, write(inputs[i]!));
    const code: InputCode = {
      number: inTurn((input) => this.number(input)),
      divisor: inTurn((input) => this.divisor(input)),
      text: inTurn((input) => this.text(input)),
      boolean: inTurn((input) => this.boolean(input)),
      exact: inTurn((input) => this.exact(input)),
      any: inTurn((input) => this.any(input)),
      isNumber: (i, kinds) => this.isNumber(inputs[i]!, kinds),
      compared: (i) => {
        const compared = this.compared(inputs[i]!);
        return compared && { ...compared, code: this.inTurn(inputs, i, compared.code) };
      },
      isBusy: this.isBusy,
      keep: (code) => this.keep(code),
      items: variable ? this.items(variable) : "",
      operation,
    };
    return this.within(() => translationOf(operation.block)!.code(code));
  }

  // ---- waits ----

  /** Whether the script may have to wait before it has the input's value. */
  protected mayYield(input: Input): boolean {
    if (input.opcode === "ADDON_CALL" || (input.opcode === "BLOCK" && input.waits)) return true;
    if (input.opcode === "PROCEDURE_CALL") {
      const callee = this.representation.procedures[input.variant];
      if (input.yieldsFirst || callee?.yields || callee?.isInterruptible) return true;
    }
    return inputsOf(input).some((inner) => this.mayYield(inner));
  }

  /** What is known behind an input or block is of no use any more. */
  protected within<Code>(write: () => Code): Code {
    return this.places ? this.places.within(write) : write();
  }

  /** The code of one of several inputs. Its value gets a name where the script may wait for a later one. */
  private inTurn(inputs: readonly Input[], index: number, code: string): string {
    const { blockId, opcode } = inputs[index]!;
    if (!this.places || blockId === undefined) return code;
    if (!inputs.some((input, i) => i > index && this.mayYield(input))) return code;
    if (opcode === "CONSTANT") {
      this.places.know(blockId, code);
      return code;
    }
    const name = this.newName("k");
    this.kept.push(name);
    this.places.know(blockId, name);
    return `(${name} = ${code})`;
  }

  /** The value for which the script gives up its turn. */
  protected awaited(blockId: string | undefined, code: string): string {
    if (!this.places) return `(yield ${code})`;
    return `((result = yield ${code}) === WHERE ? yield ${this.places.at(blockId)} : result)`;
  }

  /** Gives up the turn, if need be until a call is done that gives no value. */
  protected giveTurn(blockId: string | undefined, call = ""): string {
    const code = call ? `yield ${call}` : "yield";
    // What comes back is nothing, or the question where it stands.
    return this.places ? `if (${code}) yield ${this.places.at(blockId)};` : `${code};`;
  }

  // ---- calls ----

  /** A block that runs through its function. One that comes back after each round of its mouth keeps what it knows. */
  protected call(input: BlockCall | AddonCall, context = "null"): string {
    if (input.opcode === "ADDON_CALL") {
      const run = this.constant("f", `addonFunction(runtime, ${textLiteral(input.code)})`);
      const args = this.argumentsOf(input.arguments, {});
      return this.settled(input, `callAddon(thread, ${run}, ${args}, ${input.isWarp}, ${textLiteral(input.blockId)})`);
    }
    const run = this.constant("f", `blockFunction(runtime, ${textLiteral(input.block)})`);
    const args = this.argumentsOf(input.args, input.fields);
    if (!input.waits) return `${run}(${args}, util)`;
    return this.settled(input, `callBlock(thread, ${run}, ${args}, ${input.isWarp}, ${context})`);
  }

  /** The value of a call, for which the script may have to wait. */
  private settled({ blockId }: BlockCall | AddonCall, call: string): string {
    return `(isSettled(thread, (result = ${call})) ? result : ${this.awaited(blockId, "finishBlock(thread, result)")})`;
  }

  private argumentsOf(args: Readonly<Record<string, Input>>, fields: Readonly<Record<string, unknown>>): string {
    const inputs = Object.values(args);
    const members = this.within(() =>
      Object.keys(args).map((name, i) => member(name, this.inTurn(inputs, i, this.exact(inputs[i]!)))),
    );
    for (const [name, value] of Object.entries(fields)) {
      if (name in args) continue;
      members.push(member(name, typeof value === "object" ? this.constant("d", literal(value)) : literal(value)));
    }
    return members.length > 0 ? `{ ${members.join(", ")} }` : "{}";
  }

  private procedureCall(call: ProcedureCall): string {
    const code = this.procedureStart(call);
    const callee = this.representation.procedures[call.variant];
    if (callee?.yields || call.yieldsFirst) return this.awaited(call.blockId, code);
    if (!callee?.isInterruptible) return code;
    return `((result = ${code}) === null ? ${this.awaited(call.blockId, "finishInterrupted(thread)")} : result)`;
  }

  /** The call itself; one that can yield is yet to be run. */
  protected procedureStart({ variant, arguments: inputs, yieldsFirst }: ProcedureCall): string {
    const { script, isResumed } = this;
    const callee = this.representation.procedures[variant];
    if (!callee) return '""';
    const args = this.within(() => inputs.map((input, i) => this.inTurn(inputs, i, this.exact(input))));
    const procedures = callee === script ? "" : this.constant("procedures", "thread.procedures");
    const run = procedures ? `${procedures}[${textLiteral(variant)}]` : this.ownName;
    if (yieldsFirst) return `callLater(${[run, ...args].join(", ")})`;
    const goesDeeper = [callee, script].every((each) => each.isRecursive && each.isInterruptible);
    if (goesDeeper) args.push(isResumed ? "1" : "depth + 1");
    return `${run}(${args.join(", ")})`;
  }
}

/** Calls may give nothing, and lists have nothing where they end; both count as the empty text. */
const mayBeMissing = (input: Input): boolean =>
  input.opcode === "BLOCK" ||
  input.opcode === "ADDON_CALL" ||
  input.opcode === "PROCEDURE_CALL" ||
  (input.opcode === "KEPT" && input.source.point !== undefined) ||
  (input.opcode === "OPERATION" && input.block === "data_itemoflist");
