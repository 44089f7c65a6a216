/*
 * Typed digits, signs and decimal commas of several scripts must come out as plain ASCII numbers.
 */
import { expect, test } from "vitest";
import { readTypedNumber } from "./digits.ts";

// An empty language counts as English, so 1,500 keeps its comma.
test.each([
  ["ar", "٠١٢٣٤٥٦٧٨٩", "0123456789"],
  ["fa", "-۳۶٫۵", "-36.5"],
  ["zh-cn", "－１０．２", "-10.2"],
  ["hi", "९०", "90"],
  ["en", "𝟘𝟡𝟎", "090"],
  ["de", "1,5", "1.5"],
  ["pt-br", "1,5", "1.5"],
  ["en", "1,500 é 你 ½", "1,500 é 你 ½"],
  ["", "1,500", "1,500"],
])("in %s, %s is typed for %s", (language, typed, meant) => expect(readTypedNumber(typed, language)).toBe(meant));
