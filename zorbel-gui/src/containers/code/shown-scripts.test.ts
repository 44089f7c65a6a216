/*
 * Checks that a shadow lying under another block does not count towards the size at which a script
 * is large.
 */
import { expect, it } from "vitest";
import { blockToXml } from "#runtime/model/block-xml.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import { isLarge } from "./shown-scripts.ts";

it("counts no value that a block covers", () => {
  const block = (id: string, opcode: string, others = {}) => ({
    id,
    opcode,
    fields: {},
    inputs: {},
    next: null,
    ...others,
  });
  const move = block("move", "motion_movesteps", {
    inputs: { STEPS: { name: "STEPS", block: "x", shadow: "ten" } },
  });
  const ten = block("ten", "math_number", { shadow: true, fields: { NUM: { name: "NUM", value: "10" } } });
  const blocks = { move, ten, x: block("x", "motion_xposition") } as unknown as Record<string, BlockRecord>;
  const script = blockToXml(blocks, "move");
  // Without the covered shadow, 499 copies hold 998 blocks and 500 hold 1000; with it, 499 would
  // already hold 1497.
  expect([499, 500].map((times) => isLarge(script.repeat(times)))).toEqual([false, true]);
});
