/*
 * Checks the lines that blocks are found by, without a running editor. Small helpers describe a
 * block as a nested object, `store` flattens it into records that refer to each other by id, and
 * `textOf` asks for the line of the outermost one. A table then pairs lines with blocks, and the
 * last test feeds in records that refer to themselves.
 */
import { expect, test } from "vitest";
import { findBlockText, findInputText } from "./block-text.ts";

type Input = { block?: object; shadow?: object };

/** A block with its fields by name, and in its inputs a block over a shadow. */
const block = (opcode: string, fields: Record<string, unknown> = {}, inputs: Record<string, Input> = {}) => ({
  opcode,
  fields: Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, { value }])),
  inputs,
});
const number = (value: unknown) => ({ shadow: block("math_number", { NUM: value }) });
const text = (value: unknown) => ({ shadow: block("text", { TEXT: value }) });
/**
 * Puts a block over the shadow taken from another input, as when a reporter is dropped on a typed
 * value.
 */
const over = (inside: object, { shadow }: Input = {}) => ({ block: inside, shadow });

/** Writes down a block and all in it as the runtime keeps them. */
function store(made: any, records: any): any {
  // The id is the number of records so far, so the record has to be entered before its inputs are
  // stored; otherwise the first nested block would get the same id.
  const id = `block ${Object.keys(records).length}`;
  const record: any = { ...made, id, inputs: {} };
  records[id] = record;
  for (const [name, { block: inside, shadow }] of Object.entries<any>(made.inputs ?? {})) {
    const shadowId = shadow ? store(shadow, records).id : null;
    // An input without a block of its own names the shadow in both places. The code under test
    // takes equal ids to mean that nothing lies over the shadow.
    record.inputs[name] = { name, block: inside ? store(inside, records).id : shadowId, shadow: shadowId };
  }
  return record;
}
function textOf(made: object): string {
  // One variable is known by id, so `score-id` has to come out as `score`, while names that are no
  // ids stay as they are.
  const target = { variables: { "score-id": { name: "score" } }, blocks: { _blocks: {} } };
  return findBlockText(store(made, target.blocks._blocks), target);
}

const sum = block("operator_add", {}, { NUM1: number(1), NUM2: number(2) });
const menu = (opcode: string, name: string, value: string) => ({ shadow: block(opcode, { [name]: value }) });

// Some rows guard edge cases: a value that looks like a placeholder must be copied untouched,
// `constructor` must not be found as an inherited property, and a block without an opcode gives an
// empty line.
test.each<[string, object]>([
  ["when flag clicked", block("event_whenflagclicked")],
  ["when key [any] pressed", block("event_whenkeypressed", { KEY_OPTION: "" })],
  ["when I receive [go]", block("event_whenbroadcastreceived", { BROADCAST_OPTION: "go" })],
  [
    "event broadcast [go]",
    block("event_broadcast", {}, { BROADCAST_INPUT: menu("event_broadcast_menu", "BROADCAST_OPTION", "go") }),
  ],
  ["wait 1 seconds", block("control_wait", {}, { DURATION: number("1") })],
  ["wait ( ) seconds", block("control_wait")],
  ["looks sayforsecs", block("looks_sayforsecs", {}, { MESSAGE: text("hi"), SECS: number(2) })],
  [
    'set [score] to join "a" and "b"',
    block(
      "data_setvariableto",
      { VARIABLE: "score-id" },
      { VALUE: over(block("operator_join", {}, { STRING1: text("a"), STRING2: text("b") }), text("0")) },
    ),
  ],
  ["change [] by 1", block("data_changevariableby", {}, { VALUE: number(1) })],
  [
    '[things] contains "$& [x|y] {NUM}"?',
    block("data_listcontainsitem", { LIST: "things" }, { ITEM: text("$& [x|y] {NUM}") }),
  ],
  ["((1 + 2) * 3)", block("operator_multiply", {}, { NUM1: over(sum, number("")), NUM2: number(3) })],
  ["<( ) and ( )>", block("operator_and", {}, { OPERAND1: {}, OPERAND2: {} })],
  ["round [motion xposition]", block("operator_round", {}, { NUM: over(block("motion_xposition"), number(1)) })],
  ["round score", block("operator_round", {}, { NUM: over(block("data_variable", { VARIABLE: "score" })) })],
  ["<touching _mouse_?>", block("sensing_touchingobject", {}, { TOUCHINGOBJECTMENU: menu("m", "M", "_mouse_") })],
  ["constructor", block("constructor")],
  ["", {}],
])("a block is found by %j", (line, made) => {
  expect(textOf(made)).toBe(line);
});

test("inputs that lead in circles come to an end", () => {
  const target = { variables: {}, blocks: { _blocks: {} as any } };
  const input = { name: "NUM1", block: "a", shadow: null };
  // Both inputs lead back to the block itself, so without a limit the text would double at each
  // level.
  target.blocks._blocks.a = { ...sum, id: "a", inputs: { NUM1: input, NUM2: { ...input, name: "NUM2" } } };
  // A hundred blocks are written out with 5 signs each, and the 101 inputs left over become
  // `[operator add]` with 14 each: 500 + 1414 = 1914 characters.
  expect(findBlockText(target.blocks._blocks.a, target).length).toBeLessThan(10_000);
  expect(findInputText(undefined, target)).toBe("( )");
  expect(findInputText(input, undefined)).toBe("( )");
});
