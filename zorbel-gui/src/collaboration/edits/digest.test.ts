/*
 * Digests a thousand whole numbers, their texts and small look-alikes such as 0, [0] and [[]] into
 * one map, so that a shared digest fails showing both values.
 */
import { expect, test } from "vitest";
import { digestOf } from "./digest.ts";

test("different values have different digests", () => {
  const small = Array.from({ length: 1000 }, (_, i) => i - 500);
  const texts = ["", ...small.map(String), ..."abcdefghijklmnopqrstuvwxyz"];
  const values = [...small, ...texts, 0.5, true, false, null, [], {}, [0], [""], [[]], { a: 0 }, { a: "" }];
  const seen = new Map<number, unknown>();
  for (const value of values) {
    const digest = digestOf(value);
    expect([value, seen.get(digest)]).toEqual([value, undefined]);
    seen.set(digest, value);
  }
});
