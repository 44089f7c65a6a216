/*
 * Translates the operator blocks into pieces of JavaScript text and tells what kinds of values
 * each can give. Helpers such as `arithmetic` and `comparison` build entries of the table; an
 * entry's `code` asks `InputCode` for inputs that are already cast, and `type` is either fixed or
 * worked out from the operands. Where constants, types or a busy loop allow it, the work is
 * written out directly; otherwise the text calls a runtime function for the general case. Inputs
 * that may act restrict these short cuts, because order and number of evaluations must stay the
 * same.
 */
import { mathFunction, modulo } from "../../blocks/operators.ts";
import { isWhole, toNumber } from "../../util/cast.ts";
import { INTEGER, InputType, isAlways, type Operand, typeAsNumber, typeOfOperation, WHOLE } from "../input-type.ts";
import { type ConstantInput, type Input, mayAct, type Operation } from "../intermediate.ts";
import { literal } from "../literal.ts";
import type { InputCode, Translation, Translations } from "./translation.ts";

const NUMBERS = ["NUM1", "NUM2"];
const OPERANDS = ["OPERAND1", "OPERAND2"];

/**
 * A constant brings its value along, so that typeOfOperation is given more than its kind.
 */
const operandOf = (input: Input): Operand =>
  input.opcode === "CONSTANT" ? { type: input.type, value: input.value } : { type: input.type };

/**
 * `run` does for the types what the written operator does when the script runs, so the two must
 * agree. The parentheses keep the result whole inside a larger expression.
 */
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

/**
 * Negating the opposite sign equals the sign itself, except that with NaN it gives true for < and
 * >.
 */
const opposites = { "<": ">=", ">": "<=", "===": "!==" } as const;
type Sign = keyof typeof opposites;

/** NaN is compared as a text, and so comes behind all numbers. */
function compareNumbers(inputs: InputCode, sign: Sign, general: string): string | null {
  const [a, b] = [inputs.compared(0), inputs.compared(1)];
  // At least one side must be plain, or neither of the two forms below would suit NaN on both
  // sides.
  if (!a || !b || !(a.isPlain || b.isPlain)) return null;
  // The language says false to every comparison with NaN.
  const isDirect = sign === "<" ? b.isPlain : a.isPlain;
  // For a < b with a NaN and b 5, (a < b) is false as wanted. With a 5 and b NaN, !(a >= b) is
  // true, since NaN comes behind 5.
  const code = isDirect ? `(${a.code} ${sign} ${b.code})` : `!(${a.code} ${opposites[sign]} ${b.code})`;
  if (a.unless && b.unless) {
    return `(${a.unless} || ${b.unless} ? ${general}(${inputs.any(0)}, ${inputs.any(1)}) : ${code})`;
  }
  // At most one side has a condition here. While it holds, the general function gets the
  // `otherwise` forms.
  const unless = a.unless || b.unless;
  return unless ? `(${unless} ? ${general}(${a.otherwise}, ${b.otherwise}) : ${code})` : code;
}

/** What no number equals is compared as text. */
function equalsText(inputs: InputCode, text: string, index: number): string {
  const lower = text.toLowerCase();
  const code = inputs.text(index);
  // A text without upper and lower case, such as "!?", needs no lowering. For "Yes" the other
  // input is lowered and compared with "yes".
  return `(${lower === text.toUpperCase() ? code : `${code}.toLowerCase()`} === ${literal(lower)})`;
}

/** A value of any kind and a number that blanks do not read as. Comparing a text with a number is slow. */
function equalsNumber(inputs: InputCode, number: number, index: number): string {
  const [value, again] = inputs.keep(inputs.any(index));
  const [wanted, reads] = [literal(String(number)), `+${again} === ${number}`];
  // There is only one way to write a digit in one letter.
  const isDigit = String(number).length === 1;
  // For 5, a text of one letter is just compared with "5", while "5.0" is read as a number. For
  // 10, equal text settles it, and only other texts are read.
  const text = isDigit
    ? `${again}.length === 1 ? ${again} === ${wanted} : ${reads}`
    : `${again} === ${wanted} || ${reads}`;
  return `(typeof ${value} === "string" ? ${text} : ${reads})`;
}

function equals(inputs: InputCode): string | null {
  const { operation, isBusy } = inputs;
  for (const [i, { opcode, value, type }] of (operation.inputs as ConstantInput[]).entries()) {
    if (opcode !== "CONSTANT") continue;
    if (isAlways(type, InputType.OTHER_TEXT)) return equalsText(inputs, String(value), 1 - i);
    const number = Number(value);
    // Zero is left out because unary plus reads a blank text as 0, so the two would come out
    // equal.
    if (isBusy && inputs.isNumber(i) && number > 0 && Number.isFinite(number))
      return equalsNumber(inputs, number, 1 - i);
  }
  return null;
}

const comparison = (sign: Sign, general: string): Translation => ({
  slots: OPERANDS,
  type: InputType.BOOLEAN,
  code(inputs) {
    const special = compareNumbers(inputs, sign, general) ?? (sign === "===" ? equals(inputs) : null);
    if (special) return special;
    // A variable may change before the other input is there, so its name must not stand for it twice.
    const isSimple = inputs.isBusy && sign !== "===" && !inputs.operation.inputs.some(mayAct);
    if (!isSimple) return `${general}(${inputs.any(0)}, ${inputs.any(1)})`;
    const [a, a2] = inputs.keep(inputs.any(0));
    const [b, b2] = inputs.keep(inputs.any(1));
    // A value that differs from itself is NaN. Two other numbers are compared directly, and the
    // rest goes through compare, whose result is set against 0.
    const areNumbers = `typeof ${a2} === "number" && typeof ${b2} === "number" && ${a2} === ${a2} && ${b2} === ${b2}`;
    const all = `${areNumbers} ? ${a2} ${sign} ${b2} : compare(${a2}, ${b2}) ${sign} 0`;
    // Where the first and the later form of a value are the same, nothing has to run ahead. Other
    // first forms stand before the comma, in the order of the inputs.
    const first = [a, b].filter((code) => code !== a2 && code !== b2);
    return `(${[...first, all].join(", ")})`;
  },
  isPure: true,
});

/** Both operands are always worked out, since they may do something. */
const logic = (sign: string, general: string): Translation => ({
  slots: OPERANDS,
  type: InputType.BOOLEAN,
  code(inputs) {
    const [a, b] = [inputs.boolean(0), inputs.boolean(1)];
    // The sign skips the second input once the first decides, which is allowed only if that input
    // does nothing. As arguments of a call, both are evaluated.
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

/**
 * Lower case matches the keys of ownFunctions; a missing field gives an empty name.
 */
const nameOfFunction = ({ fields }: Operation): string => String(fields.OPERATOR ?? "").toLowerCase();

function random(inputs: InputCode): string {
  const [from, to] = inputs.operation.inputs as [Input, Input];
  // An end that is not constant becomes NaN and so fails the check for finite ends.
  const ends = [from, to].map((input) => (input.opcode === "CONSTANT" ? toNumber(input.value) : Number.NaN));
  const areWhole = [from, to].every((input) => input.opcode === "CONSTANT" && isWhole(input.value));
  if (areWhole && ends.every(Number.isFinite)) {
    const low = Math.min(...ends);
    // Ends 10 and 1 give a low of 1 and a span of 10, so the text picks from 1 to 10, both
    // included.
    return `(${literal(low)} + Math.floor(Math.random() * ${literal(Math.max(...ends) - low + 1)}))`;
  }
  return `randomBetween(${inputs.exact(0)}, ${inputs.exact(1)})`;
}

const POSITIVE_OR_ZERO =
  InputType.POSITIVE_INFINITY | InputType.POSITIVE_INTEGER | InputType.POSITIVE_FRACTION | InputType.ZERO;
const areSame = (a: Input, b: Input): boolean =>
  a.opcode === "VARIABLE"
    ? b.opcode === "VARIABLE" && a.variable.key === b.variable.key
    : a.opcode === "ARGUMENT" && b.opcode === "ARGUMENT" && a.index === b.index;

/** A value times itself is never NaN, which spares calculations with distances many casts. */
function typeOfProduct({ inputs }: Operation): number {
  const [a, b] = inputs as [Input, Input];
  // One operand stands for both factors. Taken as independent, 0 and Infinity could meet and give
  // NaN.
  if (areSame(a, b)) return typeOfOperation("square", (value) => value * value, [a]);
  return typeOfOperation("*", (x, y) => x * y, inputs.map(operandOf));
}

/** Counting down is faster when it is written as such. */
function sum(inputs: InputCode): string {
  const [a, b] = inputs.operation.inputs as [Input, Input];
  const change = a.opcode === "CONSTANT" ? toNumber(a.value) : 0;
  const [first, second] = [inputs.number(0), inputs.number(1)];
  // A change of -3 is written as the other input minus 3. Swapping the sides alters no order of
  // effects, as the moved one is a constant.
  return change < 0 && b.opcode !== "CONSTANT" ? `(${second} - ${literal(-change)})` : `(${first} + ${second})`;
}

/** The result has the sign of the divisor. */
function remainder(inputs: InputCode): string {
  const [a, b] = inputs.operation.inputs as [Input, Input];
  const [code, divisor] = [inputs.number(0), inputs.number(1)];
  // Without negative operands the language's remainder has the right sign already, as 7 % 3 is 1.
  if ([a, b].every(({ type }) => isAlways(typeAsNumber(type), POSITIVE_OR_ZERO))) return `(${code} % ${divisor})`;
  // An infinite divisor is left out: adding it to a rest of -1 would give Infinity, where modulo
  // gives -1.
  const isPositive = b.opcode === "CONSTANT" && toNumber(b.value) > 0 && Number.isFinite(toNumber(b.value));
  if (!inputs.isBusy || !isPositive) return `modulo(${code}, ${divisor})`;
  const [rest, again] = inputs.keep(`${code} % ${divisor}`);
  // For -1 and 10 the rest is -1, and adding the divisor gives 9.
  return `(${rest} < 0 ? ${again} + ${divisor} : ${again})`;
}

function letterOf(inputs: InputCode): string {
  // The short form evaluates the text before the position, so neither input may act. Letters count
  // from 1, charAt from 0.
  const isPlain = inputs.isNumber(0, WHOLE) && !inputs.operation.inputs.some(mayAct);
  if (isPlain) return `${inputs.text(1)}.charAt(${inputs.any(0)} - 1)`;
  return `letterOf(${inputs.number(0)}, ${inputs.text(1)})`;
}

const LENGTH = InputType.ZERO | InputType.POSITIVE_INTEGER;

export const operatorTranslations: Translations = {
  operator_add: arithmetic("+", (a, b) => a + b, sum),
  operator_subtract: arithmetic("-", (a, b) => a - b),
  operator_multiply: { ...arithmetic("*", (a, b) => a * b), type: typeOfProduct },
  operator_divide: arithmetic(
    "/",
    // The divisor is never -0.
    (a, b) => a / (b + 0),
    (inputs) => `(${inputs.number(0)} / ${inputs.divisor(1)})`,
  ),
  operator_mod: arithmetic("%", modulo, remainder),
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
    code: letterOf,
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
    isSlow: true,
  },
  operator_round: {
    slots: ["NUM"],
    type: ({ inputs }) => typeOfOperation("round", Math.round, inputs.map(operandOf)),
    // What is surely an integer needs no call of Math.round.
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
      // A name outside the table is passed on as a literal, and mathFunction picks the calculation
      // at run time.
      return own ? `${own}(${inputs.number(0)})` : `mathFunction(${literal(name)}, ${inputs.number(0)})`;
    },
    isPure: true,
  },
};
