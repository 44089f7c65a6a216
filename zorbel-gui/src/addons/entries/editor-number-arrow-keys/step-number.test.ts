/*
 * Checks the arithmetic behind the arrow keys on texts alone, without a page: sums, which texts
 * count as plain numbers, and which typed steps are taken.
 */
import { expect, test } from "vitest";
import { addNumbers, isPlainNumber, readStep } from "./step-number.ts";

/**
 * Thirty digits, the longest text accepted; one more is refused. A floating-point sum could not
 * keep them exact.
 */
const LONG = "999999999999999999999999999999";

test.each([
  ["9.99", "0.01", "10"],
  ["0", "-0.1", "-0.1"],
  ["-0.1", "0.1", "0"],
  ["-0.05", "0.1", "0.05"],
  ["1.50", "1", "2.5"],
  ["1.50", "0", "1.5"],
  [".5", "-1", "-0.5"],
  ["-.5", "0.1", "-0.4"],
  ["+7.", "1", "8"],
  [LONG, "1", `1${"0".repeat(30)}`],
  ["0.1", "0.2", "0.3"],
])("%s and %s make %s", (one, other, sum) => expect(addNumbers(one, other)).toBe(sum));

test("only numbers that are written out are stepped", () => {
  for (const text of ["1", "-1.5", "+.5", "5.", LONG]) expect(isPlainNumber(text), text).toBe(true);
  for (const text of ["", "-", ".", "1e5", "1.2.3", "ten", "0x1", " 1", `${LONG}9`]) {
    expect(isPlainNumber(text), text).toBe(false);
  }
});

// Both limits are themselves excluded: 0.00000099 gives null, while 0.000000995 passes.
test.each([
  ["", "0"],
  ["-5", "5"],
  ["0.10", "0.1"],
  ["2.5 or so", "2.5"],
  ["0.000000995", "0.000000995"],
  ["0.00000099", null],
  ["100000000", null],
  ["some", null],
])("the step %j is %j", (typed, step) => expect(readStep(typed)).toBe(step));
