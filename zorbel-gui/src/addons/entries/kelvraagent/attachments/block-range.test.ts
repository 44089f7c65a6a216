import { expect, test } from "vitest";
import { type RangeBlock, validateBlockRange } from "./block-range.ts";

/** Scripts of blocks below one another, each named by a letter; those in brackets lie inside the block before them. */
function blocksOf(...scripts: string[]): Map<string, RangeBlock> {
  const all = new Map<string, RangeBlock>();
  for (const script of scripts) {
    const chain = [...script.replace(/\(.*?\)/g, "")];
    for (const id of script.replace(/[()]/g, "")) {
      const next = chain[chain.indexOf(id) + 1];
      all.set(id, {
        id,
        getRootBlock: () => all.get(chain[0]!)!,
        getNextBlock: () => (chain.includes(id) && next ? all.get(next)! : null),
      });
    }
  }
  return all;
}

test.each([
  ["bcd", "bcd"],
  ["dcb", "bcd"],
  ["a", "a"],
  // What lies inside a block comes with it.
  ["cxyd", "cd"],
  ["xy", "Nothing is selected"],
  ["", "Nothing is selected"],
  ["bd", "Only neighbouring blocks can be selected"],
  ["ef", "Only blocks of one script can be selected"],
])("a rectangle that has met %j gives %j", (hits, expected) => {
  const blocks = blocksOf("abc(xy)de", "fg");
  const range = validateBlockRange(Array.from(hits, (id) => blocks.get(id)!));
  expect(range.valid ? range.blocks.map(({ id }) => id).join("") : range.reason).toBe(expected);
});
