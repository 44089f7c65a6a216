import { expect, test } from "vitest";
import { withPlainDigits } from "./digits.ts";

test.each([
  ["٠١٢٣٤٥٦٧٨٩", "0123456789"],
  ["-۳۶٫۵", "-36.5"],
  ["－１０．２", "-10.2"],
  ["९०", "90"],
  ["𝟘𝟡𝟎", "090"],
  ["3,5 é 你 ½", "3,5 é 你 ½"],
])("%s is typed for %s", (typed, meant) => expect(withPlainDigits(typed)).toBe(meant));
