/*
 * Checks that marks wrap just the lines whose first letter is Arabic or Hebrew, and that removing
 * them gives back the written text.
 */
import { expect, test } from "vitest";
import { markDirection, withoutMarks } from "./text-direction.ts";

test("lines run the way their first letter does, and are read as they were written", () => {
  const written = "مرحبا!\nHello, عالم.\n(1) שלום\n12!";
  const marked = markDirection(written);
  expect(marked.split("\n").map((line) => line.startsWith("\u2067") && line.endsWith("\u2069"))).toEqual([
    true,
    false,
    true,
    false,
  ]);
  expect(withoutMarks(marked)).toBe(written);
});
