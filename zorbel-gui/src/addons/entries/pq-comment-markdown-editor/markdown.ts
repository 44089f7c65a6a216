/** An element that is to be made. Texts stay texts, whatever signs they hold. */
export interface Piece {
  tag: string;
  attributes?: Readonly<Record<string, string>>;
  content: Markup[];
}
export type Markup = string | Piece;

const piece = (tag: string, ...content: Markup[]): Piece => ({ tag, content });

/** Code, pictures, links, then strong and emphasised text, each as short as it can be. */
const INLINE =
  /`(?<code>[^`]+)`|(?<picture>!?)\[(?<label>[^\]]*)\]\((?<target>[^)]+)\)|\*\*(?=\S)(?<strong>.+?)(?<=\S)\*\*(?!\*)|\*(?=[^\s*])(?<emphasis>(?:\*\*.(?:(?!\*\*).)*\*\*|[^*])*?)(?<=\S)\*/g;

/** Only web pages are linked and shown: the text may come from anybody. */
const isWebAddress = (target: string): boolean => /^https?:\/\//i.test(target) && URL.canParse(target);

function inlinePiece({ code, emphasis, label = "", picture, strong, target }: Record<string, string | undefined>) {
  if (code) return piece("code", code);
  if (strong) return piece("strong", ...readInline(strong));
  if (emphasis) return piece("em", ...readInline(emphasis));
  if (!target || !isWebAddress(target)) return null;
  if (picture) return { tag: "img", attributes: { alt: label, src: target }, content: [] };
  return label ? { tag: "a", attributes: { href: target }, content: readInline(label) } : null;
}

/** A line with more letters shows as it is: looking for pairs of signs in it would take too long. */
const LONGEST_LINE = 10_000;

function readInline(text: string): Markup[] {
  if (text.length > LONGEST_LINE) return [text];
  const found: Markup[] = [];
  let end = 0;
  for (const match of text.matchAll(INLINE)) {
    const made = inlinePiece(match.groups!);
    if (!made) continue;
    found.push(text.slice(end, match.index), made);
    end = match.index + match[0].length;
  }
  return [...found, text.slice(end)].filter((part) => part !== "");
}

/** Beginnings of lines, and what they make of the rest. */
const LINES: readonly [RegExp, string][] = [
  [/^> /, "blockquote"],
  [/^### /, "h3"],
  [/^## /, "h2"],
  [/^# /, "h1"],
  [/^[*-] /, "li"],
];

/** Pieces that stand in it already are code. */
type Line = Markup[];

function readLine([first = "", ...rest]: Line): Markup[] {
  const read = (parts: Line) => parts.flatMap((part) => (typeof part === "string" ? readInline(part) : part));
  const kind = typeof first === "string" && LINES.find(([beginning]) => beginning.test(first));
  if (!kind) return read([first, ...rest]);
  return [piece(kind[1], ...read([(first as string).replace(kind[0], ""), ...rest]))];
}

/** "| a | b |" has two cells. */
const cellsOf = (line: string): string[] =>
  line
    .trim()
    .replace(/^\||\|$/g, "")
    .split("|")
    .map((cell) => cell.trim());

const textOf = (line: Line | undefined): string =>
  line?.length === 1 && typeof line[0] === "string" && line[0].includes("|") ? line[0] : "";

/** The table that begins in a line: names of columns, a line of dashes, and rows. */
function readTable(lines: readonly Line[], start: number): { table: Piece; end: number } | null {
  const names = cellsOf(textOf(lines[start]));
  const dashes = cellsOf(textOf(lines[start + 1]));
  if (names.length !== dashes.length || !dashes.every((cell) => /^:?-+:?$/.test(cell))) return null;
  const row = (tag: string, cells: readonly string[]) =>
    piece("tr", ...names.map((_, i) => piece(tag, ...readInline(cells[i] ?? ""))));
  const rows = [row("th", names)];
  let end = start + 2;
  for (; textOf(lines[end]); end++) rows.push(row("td", cellsOf(textOf(lines[end]))));
  return { table: piece("table", ...rows), end };
}

/** Takes code apart from the rest, which is read by lines. The word behind three backquotes names its language. */
function linesOf(text: string): Line[] {
  const lines: Line[] = [[]];
  for (const [i, part] of text.split(/```(?:\w*\n)?(.*?)\n?```/s).entries()) {
    if (i % 2) {
      lines.at(-1)!.push(piece("pre", part));
      continue;
    }
    const [first, ...others] = part.split("\n");
    if (first) lines.at(-1)!.push(first);
    lines.push(...others.map((line) => (line ? [line] : [])));
  }
  return lines;
}

/**
 * Reads the text of a comment. Of the whole of Markdown it knows what is useful there, and lines stay lines. All from the
 * first list item to the last one is one list.
 */
export function readMarkdown(text: string): Markup[] {
  const lines = linesOf(text);
  const found: Markup[] = [];
  for (let i = 0; i < lines.length; ) {
    if (i > 0) found.push(piece("br"));
    const known = readTable(lines, i);
    found.push(...(known ? [known.table] : readLine(lines[i]!)));
    i = known?.end ?? i + 1;
  }
  const isItem = (part: Markup) => typeof part !== "string" && part.tag === "li";
  const first = found.findIndex(isItem);
  if (first < 0) return found;
  const last = found.findLastIndex(isItem);
  return found.toSpliced(first, last + 1 - first, piece("ul", ...found.slice(first, last + 1)));
}
