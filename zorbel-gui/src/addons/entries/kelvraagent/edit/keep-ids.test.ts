/*
 * Checks keepIds on two versions of one script, both read from text. The new blocks are changed in
 * place, then compared with the old ids to see which blocks count as new and whether the links
 * between them still hold.
 */
import { expect, test } from "vitest";
import type { BlockRecord } from "#runtime/model/records.ts";
import { keepIds } from "./keep-ids.ts";
import { readScript } from "./scripts.ts";

const recordsOf = (blocks: readonly BlockRecord[]) => Object.fromEntries(blocks.map((block) => [block.id, block]));

/** What each block of a script is called, by its opcode and text, in order. */
const names = (blocks: readonly BlockRecord[]) =>
  blocks.map(({ fields, id, opcode }) => [`${opcode} ${Object.values(fields).map(({ value }) => value)}`.trim(), id]);

test("blocks keep their ids wherever a script goes on as it was, and no two have one", () => {
  const before = `event.whenflagclicked(() => {
    looks.show();
    control.repeat({ TIMES: 3, SUBSTACK: () => { looks.say({ MESSAGE: "a" }); looks.hide(); } });
    looks.show();
  });`;
  const after = `event.whenflagclicked(() => {
    motion.movesteps({ STEPS: 5 });
    looks.show();
    control.repeat({ TIMES: 4, SUBSTACK: () => { looks.nextcostume(); looks.say({ MESSAGE: "b" }); } });
    looks.show();
    looks.show();
  });`;
  const old = readScript(before);
  const added = readScript(after);
  // Copied before keepIds overwrites ids in these same blocks.
  const made = added.map(({ id }) => id);
  keepIds(recordsOf(old), old[0]!.id, added);
  const ids = new Set(old.map(({ id }) => id));
  const fresh = names(added).filter(([, id]) => !ids.has(id!));
  // The changed repeat and its number keep their ids. Inside it, pairing the two "say" blocks
  // costs 1, plus 2 for "hide" going and 2 for "nextcostume" coming: 5, against 8 for replacing
  // both.
  expect(fresh.map(([name]) => name)).toEqual(["motion_movesteps", "math_number 5", "looks_nextcostume", "looks_show"]);
  for (const [, id] of fresh) expect(made).toContain(id);
  const known = recordsOf(added);
  // Two blocks with one id would share a key and leave fewer keys than blocks.
  expect(Object.keys(known)).toHaveLength(added.length);
  // Links must be renamed together with the ids, or they would point at blocks that are gone.
  for (const { next, parent } of added) for (const id of [next, parent]) if (id) expect(known[id]).toBeDefined();
});
