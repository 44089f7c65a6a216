import type { BlockPackage } from "../engine/scripts.ts";
import { compare, isWhole, toBoolean, toNumber, toText } from "../util/cast.ts";
import { toDegrees, toRadians } from "../util/numbers.ts";

/** Ten places, so that the sine of 180 degrees is 0. */
const round10 = (value: number): number => Number(value.toFixed(10));

function tangent(degrees: number): number {
  const angle = degrees % 360;
  if (angle === 90 || angle === -270) return Number.POSITIVE_INFINITY;
  if (angle === -90 || angle === 270) return Number.NEGATIVE_INFINITY;
  return round10(Math.tan(toRadians(angle)));
}

const functions: Readonly<Record<string, (value: number) => number>> = {
  abs: Math.abs,
  floor: Math.floor,
  ceiling: Math.ceil,
  sqrt: Math.sqrt,
  sin: (value) => round10(Math.sin(toRadians(value))),
  cos: (value) => round10(Math.cos(toRadians(value))),
  tan: tangent,
  asin: (value) => toDegrees(Math.asin(value)),
  acos: (value) => toDegrees(Math.acos(value)),
  atan: (value) => toDegrees(Math.atan(value)),
  ln: Math.log,
  log: Math.log10,
  "e ^": Math.exp,
  "10 ^": (value) => 10 ** value,
};

/** The result has the sign of the divisor. */
export function modulo(a: number, b: number): number {
  const rest = a % b;
  return rest / b < 0 ? rest + b : rest;
}

export function mathFunction(name: string, value: number): number {
  return Object.hasOwn(functions, name) ? functions[name]!(value) : 0;
}

/** Whole when both ends are; "1.0" asks for broken numbers. */
export function randomBetween(from: unknown, to: unknown): number {
  const a = toNumber(from);
  const b = toNumber(to);
  const low = Math.min(a, b);
  const high = Math.max(a, b);
  if (low === high) return low;
  return isWhole(from) && isWhole(to)
    ? low + Math.floor(Math.random() * (high - low + 1))
    : low + Math.random() * (high - low);
}

export const operatorBlocks: BlockPackage = {
  primitives: {
    operator_add: ({ NUM1, NUM2 }) => toNumber(NUM1) + toNumber(NUM2),
    operator_subtract: ({ NUM1, NUM2 }) => toNumber(NUM1) - toNumber(NUM2),
    operator_multiply: ({ NUM1, NUM2 }) => toNumber(NUM1) * toNumber(NUM2),
    operator_divide: ({ NUM1, NUM2 }) => toNumber(NUM1) / toNumber(NUM2),
    operator_mod: ({ NUM1, NUM2 }) => modulo(toNumber(NUM1), toNumber(NUM2)),
    operator_random: ({ FROM, TO }) => randomBetween(FROM, TO),
    operator_lt: ({ OPERAND1, OPERAND2 }) => compare(OPERAND1, OPERAND2) < 0,
    operator_equals: ({ OPERAND1, OPERAND2 }) => compare(OPERAND1, OPERAND2) === 0,
    operator_gt: ({ OPERAND1, OPERAND2 }) => compare(OPERAND1, OPERAND2) > 0,
    operator_and: ({ OPERAND1, OPERAND2 }) => toBoolean(OPERAND1) && toBoolean(OPERAND2),
    operator_or: ({ OPERAND1, OPERAND2 }) => toBoolean(OPERAND1) || toBoolean(OPERAND2),
    operator_not: ({ OPERAND }) => !toBoolean(OPERAND),
    operator_join: ({ STRING1, STRING2 }) => toText(STRING1) + toText(STRING2),
    operator_letter_of({ LETTER, STRING }) {
      // Letters outside the text are empty.
      return toText(STRING).charAt(Math.floor(toNumber(LETTER)) - 1);
    },
    operator_length: ({ STRING }) => toText(STRING).length,
    operator_contains: ({ STRING1, STRING2 }) => toText(STRING1).toLowerCase().includes(toText(STRING2).toLowerCase()),
    operator_round: ({ NUM }) => Math.round(toNumber(NUM)),
    operator_mathop: ({ OPERATOR, NUM }) => mathFunction(toText(OPERATOR).toLowerCase(), toNumber(NUM)),
  },
};
