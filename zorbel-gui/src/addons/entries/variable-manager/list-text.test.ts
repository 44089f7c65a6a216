/*
 * Runs list edits through `editedItems`, each row giving the old items, the edited text and the
 * items expected: untouched ones keep their type, typed lines become strings.
 */
import { expect, test } from "vitest";
import { editedItems } from "./list-text.ts";

test.each([
  [[], "a", ["a"]],
  [["a", "b"], "", [""]],
  [[1, 2, 3], "1\nx\n3", [1, "x", 3]],
  [["a", "a"], "a", ["a"]],
  [["a"], "a\na\na", ["a", "a", "a"]],
  [["two\nlines", "b"], "two\nlines\nc", ["two\nlines", "c"]],
  [["a", "two\nlines"], "x\na\ntwo\nlines", ["x", "a", "two\nlines"]],
  [["two\nlines"], "two\nwords", ["two", "words"]],
  [["a\nb", "b"], "a\nb", ["a\nb"]],
])("%j edited to %j", (before, text, after) => {
  expect(editedItems(before, text)).toEqual(after);
});
