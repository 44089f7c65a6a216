/*
 * Checks that procedure codes split into the right labels and arguments, that escaped labels
 * survive that split, and that broken input yields empty lists.
 */
import { expect, test } from "vitest";
import { escapeLabel, parseCode, parseList, readCode } from "./code.ts";

test.each<[string, ReturnType<typeof parseCode>]>([
  ["jump", [{ label: "jump" }]],
  ["jump %n times %b", [{ label: "jump" }, { argument: "n" }, { label: "times" }, { argument: "b" }]],
  ["%s %s", [{ argument: "s" }, { argument: "s" }]],
  // Only at the start or after a blank, and never behind a backslash.
  ["50%s off", [{ label: "50%s off" }]],
  ["100 \\%s", [{ label: "100 %s" }]],
  ["%x %ss", [{ label: "%x" }, { argument: "s" }, { label: "s" }]],
  ["\u200bname\u200b %s", [{ label: "\u200bname\u200b" }, { argument: "s" }]],
  ["", []],
])("the parts of %j", (code, parts) => {
  expect(parseCode(code)).toEqual(parts);
});

test.each([
  ["100%", "100%"],
  ["%d", "%d"],
  ["%b and %s", "\\%b and \\%s"],
  ["a \\%", "a \\\\%"],
])("the label %j is written as %j and comes back", (label, code) => {
  expect(escapeLabel(label)).toBe(code);
  // With an argument on either side, the label must come back whole from the middle of a code,
  // without the blanks that join the parts.
  expect(parseCode(`%s ${code} %s`)).toEqual([{ argument: "s" }, { label }, { argument: "s" }]);
});

test("people read a code with signs for its arguments alone", () => {
  expect(readCode("%b jump %s high \\%s of 100%", "( )")).toBe("( ) jump ( ) high %s of 100%");
});

// "[" makes the parser throw, "{}" parses but is no array, and the empty text and null are read as
// "[]".
test("a broken list in a mutation counts as empty", () => {
  expect(['["a"]', "[", "{}", "", null].map(parseList)).toEqual([["a"], [], [], [], []]);
});
