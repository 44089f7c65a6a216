import { mathFunction, modulo } from "../../blocks/operators.ts";
import { isWhole, toNumber } from "../../util/cast.ts";
import { INTEGER, InputType, isAlways, type Operand, typeOfOperation } from "../input-type.ts";
import { type Input, mayAct, type Operation } from "../intermediate.ts";
import { literal } from "../literal.ts";
import type { InputCode, Translation, Translations } from "./translation.ts";

const NUMBERS = ["NUM1", "NUM2"];
const OPERANDS = ["OPERAND1", "OPERAND2"];

export const operandOf = (input: Input): Operand =>
  input.opcode === "CONSTANT" ? { type: input.type, value: input.value } : { type: input.type };

const arithmetic = (
  name: string,
  run: (a: number, b: number) => number,
  code: Translation["code"] = (inputs) => `(${inputs.number(0)} ${name} ${inputs.number(1)})`,
): Translation => ({
  slots: NUMBERS,
  type: ({ inputs }) => typeOfOperation(name, run, inputs.map(operandOf)),
  code,
  isPure: true,
});

const isNoNumber = ({ opcode, type }: Input): boolean => opcode === "CONSTANT" && isAlways(type, InputType.OTHER_TEXT);

const comparison = (sign: string, general: string): Translation => ({
  slots: OPERANDS,
  type: InputType.BOOLEAN,
  code(inputs) {
    const [a, b] = inputs.operation.inputs as [Input, Input];
    if (inputs.isNumber(0) && inputs.isNumber(1)) return `(${inputs.any(0)} ${sign} ${inputs.any(1)})`;
    // What no number equals is compared as text.
    if (sign === "===" && (isNoNumber(a) || isNoNumber(b))) {
      const lower = (index: number, input: Input): string =>
        input.opcode === "CONSTANT"
          ? literal(String(input.value).toLowerCase())
          : `${inputs.text(index)}.toLowerCase()`;
      return `(${lower(0, a)} === ${lower(1, b)})`;
    }
    return `${general}(${inputs.any(0)}, ${inputs.any(1)})`;
  },
  isPure: true,
});

/** Both operands are always worked out, since they may do something. */
const logic = (sign: string, general: string): Translation => ({
  slots: OPERANDS,
  type: InputType.BOOLEAN,
  code(inputs) {
    const [a, b] = [inputs.boolean(0), inputs.boolean(1)];
    return mayAct(inputs.operation.inputs[1]!) ? `${general}(${a}, ${b})` : `(${a} ${sign} ${b})`;
  },
  isPure: true,
});

/** Those that the language has itself. */
const ownFunctions: Readonly<Record<string, string>> = {
  abs: "Math.abs",
  floor: "Math.floor",
  ceiling: "Math.ceil",
  sqrt: "Math.sqrt",
  ln: "Math.log",
  log: "Math.log10",
  "e ^": "Math.exp",
};

const nameOfFunction = ({ fields }: Operation): string => String(fields.OPERATOR ?? "").toLowerCase();

function random(inputs: InputCode): string {
  const [from, to] = inputs.operation.inputs as [Input, Input];
  if (from.opcode === "CONSTANT" && to.opcode === "CONSTANT" && isWhole(from.value) && isWhole(to.value)) {
    const ends = [toNumber(from.value), toNumber(to.value)];
    const low = Math.min(...ends);
    return `(${literal(low)} + Math.floor(Math.random() * ${literal(Math.max(...ends) - low + 1)}))`;
  }
  return `randomBetween(${inputs.exact(0)}, ${inputs.exact(1)})`;
}

const LENGTH = InputType.ZERO | InputType.POSITIVE_INTEGER;

export const operatorTranslations: Translations = {
  operator_add: arithmetic("+", (a, b) => a + b),
  operator_subtract: arithmetic("-", (a, b) => a - b),
  operator_multiply: arithmetic("*", (a, b) => a * b),
  operator_divide: arithmetic(
    "/",
    // The divisor is never -0.
    (a, b) => a / (b + 0),
    (inputs) => `(${inputs.number(0)} / ${inputs.divisor(1)})`,
  ),
  operator_mod: arithmetic("%", modulo, (inputs) => `modulo(${inputs.number(0)}, ${inputs.number(1)})`),
  operator_random: { slots: ["FROM", "TO"], type: InputType.NUMBER, code: random },
  operator_lt: comparison("<", "compareLess"),
  operator_equals: comparison("===", "compareEqual"),
  operator_gt: comparison(">", "compareGreater"),
  operator_and: logic("&&", "both"),
  operator_or: logic("||", "either"),
  operator_not: {
    slots: ["OPERAND"],
    type: InputType.BOOLEAN,
    code: (inputs) => `!${inputs.boolean(0)}`,
    isPure: true,
  },
  operator_join: {
    slots: ["STRING1", "STRING2"],
    type: InputType.TEXT,
    code: (inputs) => `(${inputs.text(0)} + ${inputs.text(1)})`,
    isPure: true,
  },
  operator_letter_of: {
    slots: ["LETTER", "STRING"],
    type: InputType.TEXT,
    code: (inputs) => `letterOf(${inputs.number(0)}, ${inputs.text(1)})`,
    isPure: true,
  },
  operator_length: {
    slots: ["STRING"],
    type: LENGTH,
    code: (inputs) => `${inputs.text(0)}.length`,
    isPure: true,
  },
  operator_contains: {
    slots: ["STRING1", "STRING2"],
    type: InputType.BOOLEAN,
    code: (inputs) => `${inputs.text(0)}.toLowerCase().includes(${inputs.text(1)}.toLowerCase())`,
    isPure: true,
  },
  operator_round: {
    slots: ["NUM"],
    type: ({ inputs }) => typeOfOperation("round", Math.round, inputs.map(operandOf)),
    code: (inputs) =>
      isAlways(inputs.operation.inputs[0]!.type, INTEGER) ? inputs.number(0) : `Math.round(${inputs.number(0)})`,
    isPure: true,
  },
  operator_mathop: {
    slots: ["NUM"],
    type(operation) {
      const name = nameOfFunction(operation);
      return typeOfOperation(name, (value) => mathFunction(name, value), operation.inputs.map(operandOf));
    },
    code(inputs) {
      const name = nameOfFunction(inputs.operation);
      const own = Object.hasOwn(ownFunctions, name) ? ownFunctions[name] : undefined;
      return own ? `${own}(${inputs.number(0)})` : `mathFunction(${literal(name)}, ${inputs.number(0)})`;
    },
    isPure: true,
  },
};
