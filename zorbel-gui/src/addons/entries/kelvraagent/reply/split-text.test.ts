/*
 * Checks how splitReply cuts a reply into pieces, both finished and while it grows. The tables
 * compare outlines of kind and trimmed text, and the last test compares the letters themselves.
 */
import { expect, test } from "vitest";
import { splitReply } from "./split-text.ts";

const outline = (text: string, isGrowing = false) =>
  splitReply(text, isGrowing).map(({ kind, text }) => `${kind}: ${text.trim()}`);
/**
 * With 1079 letters it is above the 300 up to which a block still takes in the next one.
 */
const long = "A long paragraph. ".repeat(60).trim();

test.each<[string, string, string[]]>([
  ["small blocks are drawn together", "# Hi\n\nA\n\n- b", ["markdown: # Hi\n\nA\n\n- b"]],
  ["larger ones apart", `${long}\n\n${long}\n\nA`, [`markdown: ${long}`, `markdown: ${long}`, "markdown: A"]],
  [
    "a list is one",
    `- ${long}\n\n- b\n  \`\`\`\n  c\n\n  d\n  \`\`\``,
    [`markdown: - ${long}\n\n- b\n  \`\`\`\n  c\n\n  d\n  \`\`\``],
  ],
  ["code stands alone", "A\n```js\nb\n\n~~~\n```\nC", ["markdown: A", "code: b\n\n~~~", "markdown: C"]],
  ["notes need the whole text", `${long}[^1]\n\nA\n\n[^1]: B`, [`markdown: ${long}[^1]\n\nA\n\n[^1]: B`]],
])("%s", (_name, text, expected) => expect(outline(text)).toEqual(expected));

test.each<[string, string, string[]]>([
  ["code is code before it ends", "A\n```js\nlet", ["markdown: A", "code: let"]],
  ["a mark alone makes no heading of what is above it", "A\n-", ["markdown: A"]],
  ["lines of a long block come whole", `- ${long}\n- ${long}\n- b`, [`markdown: - ${long}\n- ${long}`]],
])("while it grows, %s", (_name, text, expected) => expect(outline(text, true)).toEqual(expected));

test("no letter of a long text is lost", () => {
  // These 288,889 letters pass the limits of a block and of a formatted text. The pieces leave out
  // the line break between them, so joining puts it back.
  const text = Array.from({ length: 30_000 }, (_, i) => `|${i}|b|`).join("\n");
  expect(
    splitReply(text, false)
      .map((piece) => piece.text)
      .join("\n"),
  ).toBe(text);
});
