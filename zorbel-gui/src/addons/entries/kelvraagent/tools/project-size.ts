/*
 * Measures a project's targets and sorts the project into small, large or huge by its list items
 * and its text length. Lists are told apart from other variables by isList, and both feed one
 * rough JSON size that goes out next to the counts. The result carries a copy of the thresholds,
 * so a caller cannot change the shared ones.
 */
import type { Target } from "#runtime/model/target.ts";
import { isList } from "./data.ts";

/** From these sizes on, a project's data is too much for one answer of a tool. */
const sizeThresholds = {
  smallProjectMaxTotalListItems: 5000,
  smallProjectMaxListLength: 1000,
  hugeProjectMaxTotalListItems: 100_000,
  hugeProjectMaxListLength: 50_000,
};
const LARGE_TEXT = 1_048_576;

/** How large a project is for those who read it as text; its virtual files have so many letters. */
export function sizeProfileOf(targets: readonly Target[], estimatedVirtualFileChars: number) {
  const variables = targets.flatMap((target) => Object.values(target.variables));
  const lists = variables.filter(isList).map(({ value }) => (Array.isArray(value) ? value.length : 0));
  const blockCount = targets.reduce((sum, { blocks }) => sum + Object.keys(blocks._blocks).length, 0);
  const scriptCount = targets.reduce((sum, { blocks }) => sum + blocks.getScripts().length, 0);
  const totalListItems = lists.reduce((sum, length) => sum + length, 0);
  // The leading 0 matters for a project without lists, since Math.max of nothing is -Infinity.
  const maxListLength = Math.max(0, ...lists);
  const data = variables.reduce((sum, variable) => {
    // A list counts for ten items of 240 letters at most, so 50,000 items add 2400, just as 10 do.
    if (isList(variable)) return sum + 240 * Math.min(10, Array.isArray(variable.value) ? variable.value.length : 0);
    return sum + (typeof variable.value === "string" ? variable.value.length : 32);
  }, 0);
  const {
    hugeProjectMaxListLength,
    hugeProjectMaxTotalListItems,
    smallProjectMaxListLength,
    smallProjectMaxTotalListItems,
  } = sizeThresholds;
  // Either limit is enough: one list of 50,000 items is huge even with no other list. Text length
  // alone leads no further than large.
  const isHuge = totalListItems >= hugeProjectMaxTotalListItems || maxListLength >= hugeProjectMaxListLength;
  const isLarge =
    totalListItems >= smallProjectMaxTotalListItems ||
    maxListLength >= smallProjectMaxListLength ||
    estimatedVirtualFileChars >= LARGE_TEXT;
  const scale = isHuge ? "huge" : isLarge ? "large" : "small";
  return {
    scale,
    isSmall: scale === "small",
    isLargeRuntimeData: scale !== "small",
    targetCount: targets.length,
    scriptCount,
    blockCount,
    variableCount: variables.length - lists.length,
    listCount: lists.length,
    totalListItems,
    maxListLength,
    estimatedJsonChars: data + estimatedVirtualFileChars + 500 * blockCount,
    estimatedVirtualFileChars,
    thresholds: { ...sizeThresholds },
  };
}
