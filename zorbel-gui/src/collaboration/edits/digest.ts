// What tells the kinds of values apart. With small ones, the number 3 would have the digest of an empty text.
const TEXT = 0x3c6ef372;
const WHOLE = 0x1b873593;
const FRACTION = 0x510e527f;
const WORD = 0x6a09e667;
const LIST = 0x2545f491;
const RECORD = 0x5be0cd19;

const mix = (hash: number, value: number): number => {
  const mixed = Math.imul(hash ^ value, 0x85ebca6b);
  return Math.imul(mixed ^ (mixed >>> 15), 0xc2b2ae35);
};

function ofText(text: string): number {
  let hash = text.length;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return mix(hash, TEXT);
}

function ofNumber(value: number): number {
  const isWhole = Number.isInteger(value) && Math.abs(value) < 2 ** 31;
  return isWhole ? mix(value | 0, WHOLE) : mix(ofText(String(value)), FRACTION);
}

const kept = new WeakMap<object, number>();

/** For values that never change and are asked for again and again. */
export function keepDigest<Value extends object>(value: Value): Value {
  kept.set(value, digestOf(value));
  return value;
}

/**
 * A short number that is the same for equal JSON values. The order of an object's members does not count, and neither do
 * members without a value.
 */
export function digestOf(value: unknown): number {
  if (typeof value === "string") return ofText(value);
  if (typeof value === "number") return ofNumber(value);
  if (typeof value !== "object" || value === null) return mix(value === true ? 1 : value === false ? 2 : 3, WORD);
  const known = kept.get(value);
  if (known !== undefined) return known;
  if (Array.isArray(value)) {
    let hash = value.length;
    for (const item of value) hash = mix(hash, digestOf(item));
    return mix(hash, LIST);
  }
  let sum = 0;
  for (const name in value) {
    const member = (value as Record<string, unknown>)[name];
    if (member !== undefined) sum = (sum + mix(ofText(name), digestOf(member))) | 0;
  }
  return mix(sum, RECORD);
}
