/*
 * Compares what `readMarkdown` makes of short texts with the expected result, without a page.
 * `write` flattens the pieces into one string, so that a whole tree fits in a line of the table of
 * cases.
 */
import { expect, test } from "vitest";
import { type Markup, readMarkdown } from "./markdown.ts";

/** Written as markup, with the text's own signs left as they are. */
const write = (parts: Markup[]): string =>
  parts
    .map((part) => {
      if (typeof part === "string") return part;
      const { tag, attributes = {}, content } = part;
      const written = Object.entries(attributes).map(([name, value]) => ` ${name}=${value}`);
      // A line break becomes "/", which keeps the expected strings short. Texts are not escaped,
      // so "<b>" from a comment appears unchanged.
      return tag === "br" ? "/" : `<${tag}${written.join("")}>${write(content)}</${tag}>`;
    })
    .join("");

// Many cases show what must stay text: "#a" lacks the space after its sign, and an address with
// `javascript:` makes no link. The row "| 3 |" gets an empty second cell, because rows are as wide
// as the header.
test.each([
  ["# Plan\n**bold** and *slanted*", "<h1>Plan</h1>/<strong>bold</strong> and <em>slanted</em>"],
  ["### c\n## b\n#a", "<h3>c</h3>/<h2>b</h2>/#a"],
  ["- one\nplain\n* two *x*\nend", "<ul><li>one</li>/plain/<li>two <em>x</em></li></ul>/end"],
  ["> so **it** is", "<blockquote>so <strong>it</strong> is</blockquote>"],
  ["***both*** and *a **b** c*", "<strong><em>both</em></strong> and <em>a <strong>b</strong> c</em>"],
  ["2 * 3 * 4 ** 5", "2 * 3 * 4 ** 5"],
  // Not every pairing of these signs is tried.
  [`2 *x${" ** y".repeat(60)}`, `2 *x${" ** y".repeat(60)}`],
  ["`a*b*c` <b>&amp;</b>", "<code>a*b*c</code> <b>&amp;</b>"],
  ["```js\n# a\n\n*b*\n``` c", "<pre># a\n\n*b*</pre> c"],
  ["one ```x *y* z``` two", "one <pre>x *y* z</pre> two"],
  ["![](https://a.example/b.png)", "<img alt= src=https://a.example/b.png></img>"],
  ["[to **a**](http://a.example)", "<a href=http://a.example>to <strong>a</strong></a>"],
  ["[run](javascript:alert(1))", "[run](javascript:alert(1))"],
  ["![x](file:///etc/passwd) [y](//a.example)", "![x](file:///etc/passwd) [y](//a.example)"],
  [
    "| a | *b* |\n|---|:-:|\n| 1 | 2 |\n| 3 |\nend",
    "<table><tr><th>a</th><th><em>b</em></th></tr><tr><td>1</td><td>2</td></tr><tr><td>3</td><td></td></tr></table>/end",
  ],
  ["a | b\nc | d", "a | b/c | d"],
  ["", ""],
])("%j", (text, written) => expect(write(readMarkdown(text))).toBe(written));
