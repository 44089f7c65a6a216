/*
 * Pins down the rules behind monitors with tables of inputs and results: editing a list in place,
 * keeping an edit with its item while the list changes, splitting tables into cells, showing
 * values, cycling readouts and reading a slider's range. The functions are called directly and
 * nothing is rendered. The columns of a table row must stay in the order of the parameters of the
 * callback below it.
 */
import { describe, expect, it } from "vitest";
import { applyEdit, followItem, type ListCommand, type ListEdit } from "#runtime/stage/monitors/list-edit.ts";
import { readRange } from "#runtime/stage/monitors/slider-range.ts";
import { listItems, showValue } from "#runtime/stage/monitors/values.ts";
import { parseCsv } from "./csv.ts";
import { nextMode } from "./modes.ts";

/**
 * A typed edit is written into the list when it is left. One that is merely shown marks a place
 * and must not overwrite what a script has put there meanwhile.
 */
const typed = (index: number, value: string | number): ListEdit => ({ index, value, isTyped: true });
const shown = (index: number, value: string | number): ListEdit => ({ index, value, isTyped: false });

describe("editing a list", () => {
  it.each<[string, (string | number)[], ListEdit | null, ListCommand, (string | number)[], ListEdit | null]>([
    ["writes what was typed", ["a", "b"], typed(1, "c"), "leave", ["a", "c"], null],
    ["leaves an item alone that a script changed", ["new", "b"], shown(0, "old"), "leave", ["new", "b"], null],
    ["goes from the last item to the first", ["a", "b", "c"], shown(2, "c"), "next", ["a", "b", "c"], shown(0, "a")],
    [
      "goes from the first item to the last",
      ["a", "b", "c"],
      shown(0, "a"),
      "previous",
      ["a", "b", "c"],
      shown(2, "c"),
    ],
    ["stays in the only item", ["a"], typed(0, "b"), "next", ["b"], shown(0, "b")],
    ["inserts an item below", ["a", "b", "c"], shown(1, "b"), "insertAfter", ["a", "b", "", "c"], shown(2, "")],
    ["inserts an item above", ["a", "b"], typed(1, "x"), "insertBefore", ["a", "", "x"], shown(1, "")],
    ["goes on with the item below a removed one", ["a", "b", 3], shown(1, "b"), "remove", ["a", 3], shown(1, 3)],
    ["goes on with the new last item", ["a", "b"], shown(1, "b"), "remove", ["a"], shown(0, "a")],
    ["ends with the only item", ["a"], shown(0, "a"), "remove", [], null],
    ["drops an item that a script has removed", ["a"], typed(5, "lost"), "leave", ["a"], null],
    ["inserts nothing below such an item", [], typed(2, "lost"), "insertAfter", [], null],
    ["does nothing without an item", ["a"], null, "next", ["a"], null],
  ])("%s", (_name, items, edit, command, newItems, newEdit) => {
    // A typed value is in the list before the command's result: typed(1, "x") with "insertBefore"
    // on ["a", "b"] gives ["a", "", "x"], with the edit on the new item at 1. toEqual also tells 3
    // from "3", so numbers must stay numbers.
    expect(applyEdit(items, edit, command)).toEqual({ items: newItems, edit: newEdit });
  });
});

it.each([
  ["one above is taken out", ["a", "b", "c"], ["b", "c"], 1],
  ["two are put in above", ["a", "b", "c"], ["x", "y", "a", "b", "c"], 4],
  ["one below goes", ["a", "b", "c", "d"], ["a", "b", "c"], 2],
  ["others above and below change", ["a", "b", "c", "d"], ["x", "b", "c", "y"], 2],
  ["it gets another value", ["a", "b", "c", "d"], ["a", "b", "x", "d"], 2],
  ["it is taken out", ["a", "b", "c", "d"], ["a", "b", "d"], null],
  ["the end of the list goes with it", ["a", "b", "c"], ["a"], null],
  ["all are alike", ["a", "a", "a", "a"], ["a", "a", "a"], 2],
])("an edit stays with its item while %s", (_name, before, after, index) => {
  // The edit starts at index 2 in these rows. Two items put in above "c" move it to 4, and null
  // means that the edit ends because its item is gone.
  expect(followItem(typed(2, "new"), before, after)).toEqual(index === null ? null : typed(index, "new"));
});

it.each([
  [
    "a,1\nb,2\n",
    [
      ["a", "1"],
      ["b", "2"],
    ],
  ],
  [
    "a;1,5\r\nb;2,5",
    [
      ["a", "1,5"],
      ["b", "2,5"],
    ],
  ],
  [
    "1,5;2,5\n3,5;4,5",
    [
      ["1,5", "2,5"],
      ["3,5", "4,5"],
    ],
  ],
  [
    "Ann,12,3|4\nBo,13,5|6",
    [
      ["Ann", "12", "3|4"],
      ["Bo", "13", "5|6"],
    ],
  ],
  ['1,"now; then"', [["1", "now; then"]]],
  ["a;1\nb\nc;3", [["a", "1"], ["b"], ["c", "3"]]],
  ["x\ty\n\nz\tw", [["x", "y"], [""], ["z", "w"]]],
  [
    '"say ""hi"", now",2\n"two\nlines",3',
    [
      ['say "hi", now', "2"],
      ["two\nlines", "3"],
    ],
  ],
  ['5" pipe\n"open, x', [['5" pipe'], ['"open', " x"]]],
  ["one, two\nthree", [["one", " two"], ["three"]]],
  ["a,", [["a", ""]]],
  ["", [[""]]],
])("reads the table %j", (text, rows) => {
  // The separator depends on the text: "a;1,5" splits at the semicolon, which leaves the decimal
  // comma alone. Quotes count where they open a cell and are closed again, so 5" pipe keeps its
  // mark. A final line break adds no row, but a final comma adds an empty cell.
  expect(parseCsv(text)).toEqual(rows);
});

it("shows values as people write them", () => {
  // 0.1 + 0.2 is 0.30000000000000004 in floating point, and -1e-9 must lose its minus sign too.
  expect([0.1 + 0.2, 1e21, -1e-9, true, "07", null].map(showValue)).toEqual(["0.3", "1e+21", "0", "true", "07", ""]);
  expect([["a", 5], "text", 5, null].map(listItems)).toEqual([["a", 5], ["text"], [5], []]);
});

it("goes through the readouts that a reporter offers", () => {
  const cycle = (opcode: string, mode: string) => [
    mode,
    nextMode(opcode, mode),
    nextMode(opcode, nextMode(opcode, mode)),
  ];
  // A variable has three readouts. The timer below has no slider, so it is back at the default
  // after two steps.
  expect(cycle("data_variable", "default")).toEqual(["default", "large", "slider"]);
  expect(nextMode("data_variable", "slider")).toBe("default");
  expect(cycle("sensing_timer", "default")).toEqual(["default", "large", "default"]);
  expect(nextMode("sensing_timer", "unknown")).toBe("default");
});

it.each([
  ["10", "1", { min: 1, max: 10, isDiscrete: true }],
  ["0.5", " 2 ", { min: 0.5, max: 2, isDiscrete: false }],
  ["-1e3", "+.5", { min: -1000, max: 0.5, isDiscrete: false }],
  ["1", "", null],
  ["1", "ten", null],
  ["0x10", "20", null],
])("takes %j to %j as a slider's range", (from, to, range) => {
  // The bounds come out in ascending order whichever is given first, and a fraction in one of them
  // makes the range not discrete.
  expect(readRange(from, to)).toEqual(range);
});
