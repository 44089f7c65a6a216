/*
 * Checks `inflateRaw` against Node's zlib: what `deflateRawSync` packs must come back byte for
 * byte, and data that is cut off must throw.
 */
import { constants, deflateRawSync } from "node:zlib";
import { expect, test } from "vitest";
import { inflateRaw } from "./inflate.ts";

/**
 * A stored block holds at most 65,535 bytes, so this length needs more than one at level 0.
 */
const noise = Uint8Array.from({ length: 70_000 }, (_, i) => (i * i * 31 + (i >> 3)) >> (i % 5));
const text = new TextEncoder().encode(`${"go round and round, ".repeat(9000)}then stop`);

test.each([
  ["stored", { level: 0 }],
  ["packed with fixed codes", { strategy: constants.Z_FIXED }],
  ["packed quickly", { level: 1 }],
  ["packed tightly", { level: 9 }],
  ["packed without repeats", { strategy: constants.Z_HUFFMAN_ONLY }],
])("data that was %s comes out as it went in", (_, options) => {
  for (const data of [noise, text, new Uint8Array(), noise.subarray(0, 1)]) {
    expect(Buffer.from(data).equals(inflateRaw(deflateRawSync(data, options)))).toBe(true);
  }
});

test("half of the data is refused", () => {
  for (const level of [0, 9]) expect(() => inflateRaw(deflateRawSync(noise, { level }).subarray(0, 9000))).toThrow();
});
