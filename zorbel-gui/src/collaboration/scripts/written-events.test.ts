/*
 * Checks how events from outside are read and carried out: those with a wrong part have to throw
 * in `readEvent`, and odd marks in a well-formed text must not reach blocks that were there
 * before.
 */
import { expect, test } from "vitest";
import { VirtualMachine } from "#runtime/vm.ts";
import { findDamage } from "../testing/saved-project.ts";
import { sharedProject } from "../testing/simulated-room.ts";
import { carryOut } from "./carry-out.ts";
import { readEvent } from "./written-events.ts";

// The rows differ in which check they fail. "constructor" is a name that plain objects inherit, so
// a kind has to be looked up among own members.
test.each<[string, unknown]>([
  ["no event", null],
  ["a foreign kind", { type: "drag_outside", outside: true }],
  ["the kind of every object", { type: "constructor" }],
  ["a number as id", { type: "delete", blockId: 5 }],
  ["a dangerous id", { type: "var_create", varId: "__proto__", varName: "a", varType: "" }],
  ["half a text", { type: "create", xml: '<block type="looks_say"><value>' }],
  ["half a mutation", { type: "change", blockId: "a", element: "mutation", newValue: "<mutation" }],
  ["a place that is none", { type: "move", blockId: "a", newCoordinate: "1,here" }],
  ["an endless size", { type: "comment_create", commentId: "a", width: Number.POSITIVE_INFINITY }],
  ["contents of another kind", { type: "comment_change", commentId: "a", newContents: { text: {} } }],
])("%s is refused", (_name, event) => {
  expect(() => readEvent(event)).toThrow();
});

test("a made-up text changes nothing but the blocks in it", async () => {
  const vm = new VirtualMachine();
  await vm.loadProject(sharedProject);
  const target = vm.editingTarget!;
  // Kept as text, so later changes to the records cannot alter what is compared at the end.
  const before = JSON.stringify(target.blocks._blocks);
  const [first] = target.blocks.getScripts();
  // These attributes bear the names of record fields and point to a script that exists. Believing
  // them would tie the new block to it.
  const marks = `next="${first}" parent="${first}" inputs="1" fields="1" topLevel="false" __proto__="a"`;
  const inner = `<mutation children="1" tagName="b"/><value name="__proto__"><shadow type="text" id="x"/></value>`;
  const xml = `<block type="procedures_call" id="new" ${marks}>${inner}</block>`;
  carryOut(target, [readEvent({ type: "create", blockId: "new", xml })]);
  expect(findDamage(vm)).toEqual([]);
  expect(target.blocks.toXML()).toContain('id="new"');
  carryOut(target, [readEvent({ type: "delete", blockId: "new" })]);
  // Creating and deleting must cancel out to the letter, order of keys included.
  expect(JSON.stringify(target.blocks._blocks)).toBe(before);
});
