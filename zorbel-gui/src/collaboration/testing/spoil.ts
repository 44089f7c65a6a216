/*
 * Damages a copy of a message by putting odd values at random places and depths. The choices come
 * from the given Chance, so a seed can repeat them.
 */
import type { Chance } from "./moves.ts";

const odd: unknown[] = [
  ..."length,__proto__,constructor".split(","),
  ...[-1, 0.5, 1e308, true, null, undefined, "", "x".repeat(2000)],
  ...[{}, [], [null], { toString: null }],
];

type More = Record<string, unknown>;
/**
 * Byte arrays count as leaves and are replaced whole.
 */
const isBranch = (value: unknown): value is More =>
  typeof value === "object" && value !== null && !ArrayBuffer.isView(value);

/** A copy of a message in which something else stands in one place, or in a few. */
export function spoil<Payload extends object>(payload: Payload, chance: Chance): Payload {
  const copy = structuredClone(payload) as More;
  do {
    let record = copy;
    let name = chance.pick(Object.keys(record));
    for (let inner = record[name]; isBranch(inner) && Object.keys(inner).length > 0 && chance.below(4) > 0; ) {
      record = inner;
      name = chance.pick(Object.keys(record));
      inner = record[name];
    }
    // Cloned, since another round may step into this value and change it, which would alter the
    // list.
    record[name] = structuredClone(chance.pick(odd));
  } while (chance.below(2));
  return copy as Payload;
}
