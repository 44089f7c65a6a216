import { movesBetween } from "../../lib/moves-between.ts";

/** One act on a list. Its places are those at that moment. */
export type Step<Item> =
  /** To the end. */
  | { act: "add"; item: Item }
  /** Behind the one at the index, of which it is a copy. */
  | { act: "duplicate"; item: Item; index: number }
  | { act: "delete"; item: Item; index: number }
  | { act: "reorder"; item: Item; index: number; newIndex: number };

/** The acts that lead from one list to another. What is new comes before what goes, so that the list is never empty. */
export function stepsBetween<Item>(
  before: readonly Item[],
  after: readonly Item[],
  isCopy: (item: Item, original: Item) => boolean = () => false,
): Step<Item>[] {
  if (before.length === after.length && before.every((item, i) => item === after[i])) return [];
  const steps: Step<Item>[] = [];
  const list = before.slice();
  for (const [i, item] of after.entries()) {
    if (list.includes(item)) continue;
    const original = after[i - 1];
    const index = original === undefined ? -1 : list.indexOf(original);
    if (index >= 0 && isCopy(item, original!)) {
      steps.push({ act: "duplicate", item, index });
      list.splice(index + 1, 0, item);
    } else {
      steps.push({ act: "add", item });
      list.push(item);
    }
  }
  for (const item of before) {
    if (after.includes(item)) continue;
    const index = list.indexOf(item);
    steps.push({ act: "delete", item, index });
    list.splice(index, 1);
  }
  for (const { from: index, to: newIndex } of movesBetween(list, after)) {
    steps.push({ act: "reorder", item: list[index]!, index, newIndex });
    list.splice(newIndex, 0, ...list.splice(index, 1));
  }
  return steps;
}
