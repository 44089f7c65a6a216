/*
 * Checks that BlockKnowledge asks a loaded extension for its menu entries on each description
 * instead of keeping an earlier answer.
 */
import { expect, test } from "vitest";
import { makeRecord } from "#runtime/extensions/records.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { BlockKnowledge } from "./metadata.ts";

test("menus that an extension makes up show what they have at the moment", async () => {
  const { vm } = await openProject(buildProject({}));
  const block = { opcode: "pick", blockType: "command", text: "pick [A]", arguments: { A: { menu: "fruit" } } };
  let items = ["apple"];
  const record = makeRecord({ id: "shop", blocks: [block], menus: { fruit: "fruitNow" } }, () => items);
  // The spread keeps the real runtime's own properties while the block list and the editing target
  // are replaced.
  const knowledge = new BlockKnowledge({ ...vm.runtime, _blockInfo: [record], getEditingTarget: () => null } as never);
  const choices = () => knowledge.describe("shop_pick").fields.A!.menuOptions!.map(({ value }) => value);
  expect(choices()).toEqual(["apple"]);
  // The same knowledge object is used again, so a cached menu would fail here.
  items = ["pear", "plum"];
  expect(choices()).toEqual(["pear", "plum"]);
});
