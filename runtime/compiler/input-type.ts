import { isPlainText, toNumber } from "../util/cast.ts";

/** Kinds of values, as bits: the type of an input is the set of kinds that it can give. */
export const InputType = {
  POSITIVE_INFINITY: 1,
  POSITIVE_INTEGER: 2,
  POSITIVE_FRACTION: 4,
  ZERO: 8,
  NEGATIVE_ZERO: 16,
  NEGATIVE_INTEGER: 32,
  NEGATIVE_FRACTION: 64,
  NEGATIVE_INFINITY: 128,
  NAN: 256,
  NUMBER: 511,
  /**
   * A number written as the blocks write it, such as "5". The kinds of number beside it tell how it reads; held by a
   * script alone, it can be kept as that number.
   */
  NUMBER_TEXT: 512,
  /** Reads as a number, but looks otherwise: "05", " 5 ". */
  LOOSE_NUMBER_TEXT: 1024,
  /** Reads as no number. */
  OTHER_TEXT: 2048,
  TEXT: 3584,
  BOOLEAN: 4096,
  /** All of the above. */
  ANY: 8191,
  /** Values of foreign blocks, which may be anything at all. */
  ADVANCED: 16384,
} as const;

/** What is known of a variable that others may have written. */
export const UNKNOWN = InputType.ANY | InputType.ADVANCED;
export const INTEGER =
  InputType.POSITIVE_INTEGER | InputType.ZERO | InputType.NEGATIVE_ZERO | InputType.NEGATIVE_INTEGER;
/** Numbers that are places in a list, or surely lie outside of it. */
export const WHOLE = INTEGER | InputType.POSITIVE_INFINITY | InputType.NEGATIVE_INFINITY;
/** What needs no cast before it is calculated with. */
export const PLAIN_NUMBER = InputType.NUMBER & ~InputType.NAN;

export const isAlways = (type: number, kinds: number): boolean => (type & ~kinds) === 0;
export const isSometimes = (type: number, kinds: number): boolean => (type & kinds) !== 0;

function typeOfNumber(value: number): number {
  if (Number.isNaN(value)) return InputType.NAN;
  if (value === 0) return Object.is(value, -0) ? InputType.NEGATIVE_ZERO : InputType.ZERO;
  const [infinity, integer, fraction] =
    value > 0
      ? [InputType.POSITIVE_INFINITY, InputType.POSITIVE_INTEGER, InputType.POSITIVE_FRACTION]
      : [InputType.NEGATIVE_INFINITY, InputType.NEGATIVE_INTEGER, InputType.NEGATIVE_FRACTION];
  return Number.isInteger(value) ? integer : Number.isFinite(value) ? fraction : infinity;
}

/** Whether a text is what the number that it reads as would be shown as. */
export function isNumberText(value: unknown): boolean {
  // Digits are what scripts set their counters to.
  if (typeof value === "string" && value.length === 1) return value >= "0" && value <= "9";
  if (typeof value !== "string" || value.length > 25 || isPlainText(value)) return false;
  return String(Number(value)) === value;
}

export function typeOfValue(value: unknown): number {
  if (typeof value === "number") return typeOfNumber(value);
  if (typeof value === "boolean") return InputType.BOOLEAN;
  if (typeof value !== "string") return InputType.ADVANCED;
  if (isNumberText(value)) return InputType.NUMBER_TEXT | typeOfNumber(Number(value));
  return value.trim() === "" || Number.isNaN(Number(value)) ? InputType.OTHER_TEXT : InputType.LOOSE_NUMBER_TEXT;
}

/** The type after the cast to a number, where -0 may stay. */
export function typeAsNumber(type: number): number {
  let result = type & InputType.NUMBER & ~InputType.NAN;
  if (isSometimes(type, InputType.NAN | InputType.OTHER_TEXT)) result |= InputType.ZERO;
  if (isSometimes(type, InputType.BOOLEAN)) result |= InputType.ZERO | InputType.POSITIVE_INTEGER;
  if (isSometimes(type, InputType.LOOSE_NUMBER_TEXT | InputType.ADVANCED)) result |= InputType.NUMBER & ~InputType.NAN;
  return result;
}

const integers = [1, 2, 3, 90, 180, 270, 2 ** 53, Number.MAX_VALUE];
const fractions = [Number.MIN_VALUE, 0.3, 0.4, 0.5, 1.5, 2.5];
const negative = (values: readonly number[]): number[] => values.map((value) => -value);

/** Numbers that stand for their kind: what an operation makes of them shows which kinds it can give. */
const samples = new Map<number, readonly number[]>([
  [InputType.POSITIVE_INFINITY, [Number.POSITIVE_INFINITY]],
  [InputType.POSITIVE_INTEGER, integers],
  [InputType.POSITIVE_FRACTION, fractions],
  [InputType.ZERO, [0]],
  [InputType.NEGATIVE_ZERO, [-0]],
  [InputType.NEGATIVE_INTEGER, negative(integers)],
  [InputType.NEGATIVE_FRACTION, negative(fractions)],
  [InputType.NEGATIVE_INFINITY, [Number.NEGATIVE_INFINITY]],
]);

/** An operand: a known value or a type. */
export interface Operand {
  type: number;
  value?: unknown;
}

const samplesOf = (operand: Operand): number[] => {
  if (operand.value !== undefined) return [toNumber(operand.value)];
  const type = typeAsNumber(operand.type);
  return [...samples].flatMap(([kind, values]) => (isSometimes(type, kind) ? values : []));
};

/** Where fractions are possible, samples may miss the whole numbers among them. */
function withWholeNumbers(type: number): number {
  if (isSometimes(type, InputType.POSITIVE_FRACTION)) type |= InputType.POSITIVE_INTEGER | InputType.ZERO;
  if (isSometimes(type, InputType.NEGATIVE_FRACTION)) type |= InputType.NEGATIVE_INTEGER | InputType.NEGATIVE_ZERO;
  return type;
}

const known = new Map<string, number>();

/** The type of what an operation on numbers gives. `name` tells the operation from others. */
export function typeOfOperation(
  name: string,
  run: (...values: number[]) => number,
  operands: readonly Operand[],
): number {
  const parts = operands.map(({ type, value }) => (value === undefined ? type : `=${toNumber(value)}`));
  const key = `${name} ${parts.join(" ")}`;
  let type = known.get(key);
  if (type === undefined) {
    type = 0;
    const [first = [], second = [0]] = operands.map(samplesOf);
    for (const a of first) for (const b of second) type |= typeOfNumber(run(a, b));
    type = withWholeNumbers(type);
    known.set(key, type);
  }
  return type;
}
