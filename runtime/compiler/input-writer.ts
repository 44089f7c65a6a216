import { toBoolean, toNumber, toText } from "../util/cast.ts";
import { InputType, isAlways, isNumberText, isSometimes, PLAIN_NUMBER } from "./input-type.ts";
import type {
  AddonCall,
  BlockCall,
  Input,
  IntermediateRepresentation,
  IntermediateScript,
  Operation,
  ProcedureCall,
  Reference,
} from "./intermediate.ts";
import { literal, member, textLiteral } from "./literal.ts";
import { translationOf } from "./operations/index.ts";

/** A variable that a loop keeps to itself, since nobody else can see it meanwhile. */
interface HeldVariable {
  name: string;
  /** Tells whether the number in `name` stands for its text, since texts such as "5" are held as numbers. */
  isText: string;
}

const NUMBER_OR_ITS_TEXT = PLAIN_NUMBER | InputType.NUMBER_TEXT;

/** Writes inputs as code, each cast to what is needed. */
export class InputWriter {
  /** Constants of the script: its variables, and the functions of its blocks. */
  protected setup: string[] = [];
  private readonly constants = new Map<string, string>();
  protected readonly held = new Map<string, HeldVariable>();
  private nameCount = 0;
  /** The present function is the one for deep calls of itself. */
  protected isDeep = false;

  constructor(
    protected readonly script: IntermediateScript,
    protected readonly representation: IntermediateRepresentation,
  ) {}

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
    return this.held.get(list.key)?.name ?? `items(${this.variable(list)})`;
  }

  protected setVariable(variable: Reference, input: Input): string {
    const held = this.held.get(variable.key);
    if (!held) return this.setTo(variable, this.exact(input));
    if (input.opcode === "CONSTANT" && isNumberText(input.value)) return this.setTo(variable, this.any(input), "true");
    const source = input.opcode === "VARIABLE" ? this.held.get(input.variable.key) : undefined;
    return source ? this.setTo(variable, source.name, source.isText) : this.setTo(variable, this.exact(input));
  }

  protected setTo(variable: Reference, code: string, isText = "false"): string {
    const held = this.held.get(variable.key);
    if (held) return `${held.name} = ${code}; ${held.isText} = ${isText};`;
    const name = this.variable(variable);
    return variable.isCloud ? `setCloudVariable(runtime, ${name}, ${code});` : `${name}.value = ${code};`;
  }

  // ---- inputs ----

  /** The value as it comes; calls may give nothing at all. */
  protected raw(input: Input): string {
    switch (input.opcode) {
      case "CONSTANT":
        return literal(input.value);
      case "VARIABLE":
        return this.held.get(input.variable.key)?.name ?? `${this.variable(input.variable)}.value`;
      case "ARGUMENT":
        return input.isBoolean ? `boolean(p${input.index})` : `p${input.index}`;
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
    const code = this.raw(input);
    if (input.opcode === "BLOCK" || input.opcode === "ADDON_CALL" || input.opcode === "PROCEDURE_CALL") {
      return `orEmpty(${code})`;
    }
    const held = input.opcode === "VARIABLE" ? this.held.get(input.variable.key) : undefined;
    return held && !isAlways(input.type, InputType.NUMBER | InputType.BOOLEAN)
      ? `(${held.isText} ? "" + ${code} : ${code})`
      : code;
  }

  /** For those who treat "5" and 5 alike. */
  private any(input: Input): string {
    if (input.opcode === "CONSTANT" && isNumberText(input.value)) return literal(Number(input.value));
    return input.opcode === "VARIABLE" ? this.raw(input) : this.exact(input);
  }

  private isHeld(input: Input): boolean {
    return input.opcode === "VARIABLE" && this.held.has(input.variable.key);
  }

  /** Whether `any` gives a number that is not NaN. */
  private isNumber(input: Input): boolean {
    const isKept = input.opcode === "CONSTANT" || this.isHeld(input);
    return isAlways(input.type, isKept ? NUMBER_OR_ITS_TEXT : PLAIN_NUMBER);
  }

  protected number(input: Input): string {
    if (input.opcode === "CONSTANT") return literal(toNumber(input.value));
    const code = this.raw(input);
    if (this.isNumber(input)) return code;
    if (isAlways(input.type, InputType.NUMBER)) return `(${code} || 0)`;
    if (isAlways(input.type, InputType.BOOLEAN)) return `+${code}`;
    return this.isHeld(input) ? `(+${code} || 0)` : `number(${code})`;
  }

  private divisor(input: Input): string {
    const code = this.number(input);
    const isSafe = input.opcode === "CONSTANT" || !isSometimes(input.type, InputType.NEGATIVE_ZERO);
    return isSafe || !this.isNumber(input) ? code : `(${code} || 0)`;
  }

  private text(input: Input): string {
    if (input.opcode === "CONSTANT") return literal(toText(input.value));
    const code = this.raw(input);
    if (isAlways(input.type, InputType.TEXT) && !this.isHeld(input)) return code;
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
    return translationOf(operation.block)!.code({
      number: (i) => this.number(inputs[i]!),
      divisor: (i) => this.divisor(inputs[i]!),
      text: (i) => this.text(inputs[i]!),
      boolean: (i) => this.boolean(inputs[i]!),
      exact: (i) => this.exact(inputs[i]!),
      any: (i) => this.any(inputs[i]!),
      isNumber: (i) => this.isNumber(inputs[i]!),
      items: variable ? this.items(variable) : "",
      operation,
    });
  }

  // ---- calls ----

  /** Whether the script may have to wait before it has the input's value. */
  protected mayYield(input: Input): boolean {
    switch (input.opcode) {
      case "OPERATION":
        return input.inputs.some((inner) => this.mayYield(inner));
      case "BLOCK":
        return input.waits || Object.values(input.args).some((inner) => this.mayYield(inner));
      case "PROCEDURE_CALL":
        return true;
      default:
        return input.opcode === "ADDON_CALL";
    }
  }

  /** A block that runs through its function. */
  protected call(input: BlockCall | AddonCall, callName = "callBlock"): string {
    if (input.opcode === "ADDON_CALL") {
      const run = this.constant("f", `addonFunction(runtime, ${textLiteral(input.code)})`);
      const args = this.argumentsOf(input.arguments, {});
      return waiting(`callAddon(thread, ${run}, ${args}, ${input.isWarp}, ${textLiteral(input.blockId)})`);
    }
    const run = this.constant("f", `blockFunction(runtime, ${textLiteral(input.block)})`);
    const args = this.argumentsOf(input.args, input.fields);
    return input.waits ? waiting(`${callName}(thread, ${run}, ${args}, ${input.isWarp})`) : `${run}(${args}, util)`;
  }

  private argumentsOf(args: Readonly<Record<string, Input>>, fields: Readonly<Record<string, unknown>>): string {
    const members = Object.entries(args).map(([name, input]) => member(name, this.exact(input)));
    for (const [name, value] of Object.entries(fields)) {
      if (name in args) continue;
      members.push(member(name, typeof value === "object" ? this.constant("d", literal(value)) : literal(value)));
    }
    return members.length > 0 ? `{ ${members.join(", ")} }` : "{}";
  }

  /** Whether the custom block calls itself within one turn, so that only the stack limits its depth. */
  protected isSelfCalling({ isRecursive, yields, customCode }: IntermediateScript): boolean {
    return isRecursive && !yields && customCode === null;
  }

  private procedureCall({ variant, arguments: inputs, yieldsFirst }: ProcedureCall): string {
    const callee = this.representation.procedures[variant];
    if (!callee) return '""';
    const args = inputs.map((input) => this.exact(input));
    const procedures = callee === this.script ? "" : this.constant("procedures", "thread.procedures");
    const run = procedures ? `${procedures}[${textLiteral(variant)}]` : "self";
    if (yieldsFirst) return `(yield callLater(${[run, ...args].join(", ")}))`;
    if (callee.yields) return `(yield ${run}(${args.join(", ")}))`;
    if (this.isSelfCalling(callee) && this.isSelfCalling(this.script)) {
      if (this.isDeep) return `(yield ${run}.deep(${args.join(", ")}))`;
      args.push("depth + 1");
    }
    return `${run}(${args.join(", ")})`;
  }
}

/** The value of a call, for which the script may have to wait. */
const waiting = (call: string): string =>
  `(isSettled(thread, (result = ${call})) ? result : yield finishBlock(thread, result))`;
