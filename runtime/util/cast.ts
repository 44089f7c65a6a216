import { decimalToRgb, hexToRgb, type Rgb } from "./colour.ts";

export const LIST_INVALID = "INVALID";
export const LIST_ALL = "ALL";

/** Lists shown as text: letters stand together; longer items, and numbers of any length, are parted by blanks. */
export function listToText(list: readonly unknown[]): string {
  const areLetters = list.every((item) => typeof item === "string" && item.length === 1);
  return list.map(toText).join(areLetters ? "" : " ");
}

export function toNumber(value: unknown): number {
  // `x || 0` also turns -0 into 0, as the blocks show it.
  if (typeof value === "number") return value || 0;
  return Number(value) || 0;
}

export function toBoolean(value: unknown): boolean {
  if (typeof value === "boolean") return value;
  if (typeof value === "string") return value !== "" && value !== "0" && value.toLowerCase() !== "false";
  return Boolean(value);
}

export function toText(value: unknown): string {
  if (typeof value === "string") return value;
  return Array.isArray(value) ? listToText(value) : String(value);
}

const isBlank = (value: unknown): boolean => value === null || (typeof value === "string" && value.trim() === "");

/** True for most texts that are no numbers, told by their first letter. */
export function isPlainText(text: string): boolean {
  const first = text.charCodeAt(0);
  // Behind the digits only "Infinity" begins a number, and beyond these codes there are blanks.
  return first > 57 && first < 128 && first !== 73;
}

function asComparedNumber(value: unknown): number {
  if (typeof value === "number") return value;
  if (typeof value !== "string") return value === null ? Number.NaN : Number(value);
  if (isPlainText(value)) return Number.NaN;
  const number = Number(value);
  // Blanks read as 0, yet they equal no number.
  return number === 0 && isBlank(value) ? Number.NaN : number;
}

/** Negative, 0 or positive. Numbers where both are numbers, else texts without regard to case. */
export function compare(a: unknown, b: unknown): number {
  const x = asComparedNumber(a);
  const y = asComparedNumber(b);
  if (Number.isNaN(x) || Number.isNaN(y)) {
    const s = toText(a).toLowerCase();
    const t = toText(b).toLowerCase();
    return s < t ? -1 : s > t ? 1 : 0;
  }
  // The difference of two equal infinities is no number.
  return x === y ? 0 : x - y;
}

/** Whether a number counts as whole: "3" and 3 do, "3.0" and 0.5 do not. */
export function isWhole(value: unknown): boolean {
  if (typeof value === "number") return Number.isNaN(value) || Number.isInteger(value);
  if (typeof value === "boolean") return true;
  return typeof value === "string" && !value.includes(".");
}

/** A position from 1 to `length`, `LIST_ALL` where that is allowed, or `LIST_INVALID`. */
export function toListIndex(
  index: unknown,
  length: number,
  acceptAll = false,
): number | typeof LIST_ALL | typeof LIST_INVALID {
  if (typeof index !== "number") {
    if (index === "all") return acceptAll ? LIST_ALL : LIST_INVALID;
    if (index === "last") return length > 0 ? length : LIST_INVALID;
    if (index === "random" || index === "any")
      return length > 0 ? 1 + Math.floor(Math.random() * length) : LIST_INVALID;
  }
  const position = Math.floor(toNumber(index));
  return position < 1 || position > length ? LIST_INVALID : position;
}

export function toRgbColorObject(value: unknown): Rgb {
  if (typeof value === "string" && value.startsWith("#")) return hexToRgb(value) ?? { r: 0, g: 0, b: 0, a: 255 };
  return decimalToRgb(toNumber(value));
}

export function toRgbColorList(value: unknown): [number, number, number] {
  const { r, g, b } = toRgbColorObject(value);
  return [r, g, b];
}

/** How blocks turn values into one another; extensions get the same table. */
export const Cast = {
  LIST_INVALID,
  LIST_ALL,
  toNumber,
  toBoolean,
  toString: toText,
  compare,
  isInt: isWhole,
  isWhiteSpace: isBlank,
  toListIndex,
  toRgbColorList,
  toRgbColorObject,
};
