/*
 * Checks the folder rules without an editor: how a name splits into folder and own name, how a
 * list is grouped, and what a drop does to its order. Plain strings take the place of sprites,
 * costumes and sounds, so an expected order can be written as text. The list tests chain the real
 * steps: entries become rows in buildDisplayList, and positions among those rows go into
 * reorderWithFolders.
 */
import { describe, expect, it, test } from "vitest";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import { movesBetween } from "../../../lib/moves-between.ts";
import { hueOf } from "./color.ts";
import { getFolderFromName, getNameWithoutFolder, isValidFolderName, setFolderOfName } from "./names.ts";
import { reorderWithFolders, sortItemsByFolder } from "./order.ts";
import { buildDisplayList } from "./rows.ts";

// A separator at the very start makes no folder, so "//x" keeps its whole name. Of two separators
// the first one counts.
test.each([
  ["abc//x", "abc", "x"],
  ["//x", null, "//x"],
  ["x", null, "x"],
  ["a//b//c", "a", "b//c"],
  ["a//", "a", ""],
])("%s is in the folder %s and called %s there", (name, folder, ownName) => {
  expect([getFolderFromName(name), getNameWithoutFolder(name)]).toEqual([folder, ownName]);
  expect(setFolderOfName(name, folder)).toBe(name);
  // "//x" becomes "new////x" here, which still splits at its first separator into "new" and "//x".
  expect(setFolderOfName(name, "new")).toBe(`new//${ownName}`);
});

test("a folder's name can be read back from its items", () => {
  // The empty text passes because setFolderOfName takes it as no folder.
  expect(["a//b", "a/", "a/b", ""].map(isValidFolderName)).toEqual([false, false, true, true]);
});

test("a folder has the same colour everywhere", () => {
  expect(hueOf("abc")).toBeCloseTo(141.4074, 3);
});

const byName = (name: string) => name;

test("items of a folder come together where its first one is, by few single moves", () => {
  const names = ["Stage", "A//1", "B", "A//2", "C//1", "A//3"];
  const sorted = sortItemsByFolder(names, byName);
  expect(sorted).toEqual(["Stage", "A//1", "A//2", "A//3", "B", "C//1"]);
  // Two moves are enough: "A//2" from 3 to 2, then "A//3" from 5 to 3.
  const moves = movesBetween(names, sorted);
  expect(moves).toHaveLength(2);
  const list = names.slice();
  // The inner splice runs first, so "to" is a position in the list without the moved item, and
  // each move builds on the ones before it.
  for (const { from, to } of moves) list.splice(to, 0, ...list.splice(from, 1));
  expect(list).toEqual(sorted);
  expect(movesBetween(sorted, sortItemsByFolder(sorted, byName))).toEqual([]);
});

describe("a list with folders", () => {
  // The name is also the dragPayload, which is what reorderWithFolders looks up in the real order.
  const entries = (names: string[]): AssetEntry[] =>
    names.map((name, i) => ({ key: name, id: i, realIndex: i, name, dragPayload: name, selected: false }));
  const rowsOf = (names: string[], ...open: string[]) => buildDisplayList(entries(names), new Set(open));

  it("has a row for each run of a folder, and below it the items if it is open", () => {
    // The number in a key counts the runs of that one folder, so the second run of F gets 1 while
    // G starts at 0.
    const keys = (...open: string[]) => rowsOf(["F//a", "x", "F//b", "G//c"], ...open).map(({ key }) => key);
    expect(keys()).toEqual(["&__0_F", "x", "&__1_F", "&__0_G"]);
    expect(keys("F")).toEqual(["&__0_F", "F//a", "x", "&__1_F", "F//b", "&__0_G"]);
  });

  const names = ["w", "x", "F//a", "F//b", "y", "G//c", "z"];
  /** With F open and G closed: w x [F] F//a F//b y [G] z. */
  test.each([
    ["next to an item in a folder, from above", "x", "F//a", "w F//a x F//b y G//c z", "F"],
    ["next to an item in a folder, from below", "y", "F//a", "w x y F//a F//b G//c z", "F"],
    ["onto an open folder from above: first in it", "x", "&__0_F", "w x F//a F//b y G//c z", "F"],
    ["onto a folder from below: before it", "y", "&__0_F", "w x y F//a F//b G//c z", null],
    ["onto a closed folder from above: behind it", "x", "&__0_G", "w F//a F//b y G//c x z", null],
    ["to the top: out of its folder", "F//b", "w", "F//b w x F//a y G//c z", null],
    ["to the bottom: out of its folder", "F//a", "z", "w x F//b y G//c z F//a", null],
    ["a folder with all it has", "&__0_F", "y", "w x y F//a F//b G//c z", undefined],
    ["a folder above an item", "&__0_G", "x", "w G//c x F//a F//b y z", undefined],
  ])("takes what is dropped: %s", (_, from, to, order, folder) => {
    const rows = rowsOf(names, "F");
    // Positions are those of rows, not of items: with F open, the row of G is at 6 while "G//c" is
    // at 5 in names.
    const place = (key: string) => rows.findIndex((row) => row.key === key);
    const result = reorderWithFolders(names, rows, place(from), place(to));
    expect(result?.order.join(" ")).toBe(order);
    // A change is reported for a single item whose folder differs from before. Undefined in the
    // table marks the drag of a whole folder, which renames nothing.
    const isSame = folder === undefined || folder === getFolderFromName(from);
    expect(result?.changed).toEqual(isSame ? undefined : { item: from, folder });
  });

  test.each([
    ["&__0_G", "F//b"],
    ["&__0_F", "F//a"],
    ["x", "x"],
  ])("puts no folder into another one or into itself: %s onto %s", (from, to) => {
    const rows = rowsOf(names, "F");
    const place = (key: string) => rows.findIndex((row) => row.key === key);
    expect(reorderWithFolders(names, rows, place(from), place(to))).toBeNull();
  });
});
