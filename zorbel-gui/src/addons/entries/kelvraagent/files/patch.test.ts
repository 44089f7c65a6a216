/*
 * Patch texts go through the parser and then the applier, and the resulting text or error is
 * checked; the fence case stops at the parser's result. The script cases share one small file and
 * report which of its lines went missing, so a hunk that lands in the wrong place shows by its
 * number.
 */
import { expect, test } from "vitest";
import { applyPatchHunks, parsePatchText } from "./patch.ts";

const file = [
  "// @script a event_whenflagclicked",
  "event.whenflagclicked(() => {",
  "    looks.show() // blockId: 1;",
  "    looks.hide() // blockId: 2;",
  "    looks.show() // blockId: 3;",
  "}) // blockId: 4;",
  "",
  "// @script b event_whenkeypressed",
  'event.whenkeypressed({ $field_KEY_OPTION: "a" }, () => {',
  "    looks.hide() // blockId: 5;",
  "}) // blockId: 6;",
];

/** The numbers of the lines that a patch takes away from the file, which has one line for each. */
function removed(...hunk: string[]): number[] {
  const [update] = parsePatchText(["*** Update File: /stage.js", ...hunk].join("\n"));
  const left = applyPatchHunks(file.join("\n"), update!.hunks).split("\n");
  // Lines are compared by text, so this needs every line of the file to be distinct; the blockIds
  // see to that.
  return file.flatMap((line, i) => (left.includes(line) ? [] : [i + 1]));
}

test.each<[string, string[], number[]]>([
  ["in the script whose marker is named", ["@@ // @script b event_whenkeypressed", "-    looks.hide()"], [10]],
  ["in the script whose id is named, whatever its hat", ["@@ @script b", "-    looks.hide()"], [10]],
  ["behind a line of the script", ["@@ looks.hide() // blockId: 2", "-    looks.show()"], [5]],
  ["behind two lines", ["@@ // @script a", "@@ looks.hide()", "-    looks.show()"], [5]],
  [
    "where only numbers of lines are given",
    ["@@ -90,2 +90,1 @@", ' event.whenkeypressed({ $field_KEY_OPTION: "a" }, () => {', "-looks.hide()"],
    [10],
  ],
  ["with the lines around it", ["@@", " looks.hide()", "-looks.show()"], [5]],
])("a hunk is applied %s", (_where, hunk, lines) => {
  expect(removed(...hunk)).toEqual(lines);
});

test("a hunk changes a part of a line that stands there once", () => {
  const drawing = '<svg><path fill="#f00" d="M0 0"/><path fill="#f00" d="M1 1"/>\n</svg>';
  const change = (...hunk: string[]) =>
    applyPatchHunks(drawing, parsePatchText(["*** Update File: /a.svg", "@@", ...hunk].join("\n"))[0]!.hunks);
  expect(change('-"#f00" d="M1 1"/>', "-</s", '+"#00f"/>', "+</s")).toBe(
    '<svg><path fill="#f00" d="M0 0"/><path fill="#00f"/>\n</svg>',
  );
  expect(() => change("-#f00", "+#00f")).toThrow("fits 2 places, at lines 1.");
});

test("empty lines without a mark are no lines of the file", () => {
  // The gap before +new is dropped, the one before +newer becomes a new empty line, and the one
  // behind old becomes context that has to match.
  const [first, second] = parsePatchText(
    "*** Update File: /a\n@@\n\n+new\n\n+newer\n\n*** Update File: /b\n@@\n old\n\n-older\n*** End Patch\n",
  );
  expect(applyPatchHunks("", first!.hunks)).toBe("new\n\nnewer");
  expect(applyPatchHunks("old\n\nolder\nend", second!.hunks)).toBe("old\n\nend");
});

test("a whole new text loses the fences around it", () => {
  const [update] = parsePatchText("*** Update File: /a\n```js\nnew\n```\n\n*** End Patch\n");
  expect(update!.replacementContent).toBe("new");
});

test.each<[string, string[], string]>([
  ["fits several scripts", ["@@", "-    looks.hide()"], "fits 2 places, at lines 4, 10."],
  ["fits the named script several times", ["@@ // @script a", "-    looks.show()"], "fits 2 places, at lines 3, 5."],
  ["is not in the script that it names", ["@@ // @script b", "-    looks.show()"], "did not match"],
  [
    "names a script that is gone",
    ["@@ // @script c", '-event.whenkeypressed({ $field_KEY_OPTION: "a" }, () => {'],
    "stands nowhere",
  ],
])("a hunk that %s is refused", (_what, hunk, message) => {
  expect(() => removed(...hunk)).toThrow(message);
});
