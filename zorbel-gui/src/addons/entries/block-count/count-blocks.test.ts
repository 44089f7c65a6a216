/*
 * Checks countBlocks on small invented scripts: totals, categories, extensions and scripts that
 * occur twice.
 */
import { expect, it } from "vitest";
import { countBlocks } from "./count-blocks.ts";

/**
 * The ids are the positions in the list, and an opcode that ends in "_menu" makes a shadow.
 */
const script = (...opcodes: string[]) =>
  Object.fromEntries(opcodes.map((opcode, id) => [id, { opcode, shadow: opcode.endsWith("_menu") }]));

it("counts blocks by category and extension, and shared scripts once", () => {
  const shared = script("procedures_definition", "argument_reporter_boolean", "pen_clear", "pen_menu", "odd", "");
  const { total, categories, extensions } = countBlocks([
    shared,
    shared,
    script("operator_add", "music_rest", "pen_stamp"),
  ]);
  // The shared script counts once with five blocks, as pen_menu is a shadow; three of the other
  // script make eight. "odd" has no prefix, so it is in the total but in no category.
  expect(total).toBe(8);
  expect(Object.fromEntries(categories)).toEqual({
    motion: 0,
    looks: 0,
    sound: 0,
    event: 0,
    control: 0,
    sensing: 0,
    operators: 1,
    data: 0,
    procedures: 2,
  });
  // Sorted by id: music comes first although pen was met before it.
  expect([...extensions]).toEqual([
    ["music", 1],
    ["pen", 2],
  ]);
});
