import { expect, test } from "vitest";
import { splitReply } from "./split-text.ts";

const outline = (text: string, isGrowing = false) =>
  splitReply(text, isGrowing).map(({ kind, text }) => `${kind}: ${text.trim()}`);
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

test("what still grows is shown as it comes", () => {
  expect(outline("A\n\nB **c", true)).toEqual(["markdown: A", "plain: B **c"]);
  expect(outline("A\n```js\nlet", true)).toEqual(["markdown: A", "code: let"]);
});

test("no letter of a long text is lost", () => {
  const text = Array.from({ length: 30_000 }, (_, i) => `|${i}|b|`).join("\n");
  expect(
    splitReply(text, false)
      .map((piece) => piece.text)
      .join("\n"),
  ).toBe(text);
});
