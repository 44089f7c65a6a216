import { splitPlainText } from "../long-text/split-plain-text.ts";

/**
 * A part of a text that is drawn by itself. While a reply grows, those that are whole stay as they are; and of a very
 * long text only those near the view are drawn at all.
 */
export interface TextPiece {
  kind: "markdown" | "code" | "plain";
  text: string;
}

/** Small blocks are drawn together, up to so many letters. */
const ENOUGH = 300;
/** Reading larger blocks, such as a table without end, would hold the window. */
const LONGEST_BLOCK = 12_000;
const MOST_MARKS = 1000;
const LARGE_BLOCK = 1500;
/** Code is only coloured, and not even that when it is long. */
const LONGEST_CODE = 100_000;
/** Nobody writes so much to be read. The rest stays plain. */
const LONGEST_TEXT = 200_000;

const FENCE = /^ {0,3}(`{3,}(?=[^`]*$)|~{3,})/;
const LIST_ITEM = /^ {0,3}([*+-]|\d{1,9}[.)])(\s|$)/;
/** Notes and addresses that other blocks refer to. */
const DEFINITION = /^ {0,3}\[[^\]\n]+\]:/m;

function isTooLarge({ kind, text }: TextPiece): boolean {
  if (kind === "code") return text.length > LONGEST_CODE;
  return text.length > LONGEST_BLOCK || (text.match(/[*_~>|[]|\d[.)]/g)?.length ?? 0) > MOST_MARKS;
}

/** The blocks of a Markdown text, such as paragraphs, lists and code. Each can be read without the others. */
function* readBlocks(text: string): Generator<TextPiece> {
  let start = 0;
  let isAfterBlank = false;
  let isList = false;
  /** The marks that end the code, and where it begins. */
  let fence = "";
  let codeStart = 0;
  const markdownUpTo = (end: number): TextPiece[] => {
    const block: TextPiece = { kind: "markdown", text: text.slice(start, end) };
    start = end;
    return block.text ? [block] : [];
  };
  for (let at = 0, next = 0; at < text.length; at = next) {
    next = text.indexOf("\n", at) + 1 || text.length;
    const line = text.slice(at, next);
    const trimmed = line.trim();
    if (fence) {
      if (!trimmed.startsWith(fence) || trimmed.replaceAll(fence.charAt(0), "")) continue;
      yield { kind: "code", text: text.slice(codeStart, Math.max(codeStart, at - 1)) };
      fence = "";
      start = next;
      continue;
    }
    const isMovedIn = /^\s/.test(line);
    const opened = FENCE.exec(line);
    // Code that is moved in belongs to the list item above it.
    if (opened && !(isList && isMovedIn)) {
      yield* markdownUpTo(at);
      fence = opened[1]!;
      codeStart = next;
      isList = false;
    } else if (isAfterBlank && trimmed && !isMovedIn && !(isList && LIST_ITEM.test(line))) yield* markdownUpTo(at);
    if (at === start) isList = LIST_ITEM.test(line);
    isAfterBlank = !trimmed;
  }
  if (fence) yield { kind: "code", text: text.slice(codeStart) };
  else yield* markdownUpTo(text.length);
}

const plainPieces = (text: string): TextPiece[] =>
  splitPlainText(text).map((piece) => ({ kind: "plain", text: piece }));

/**
 * The text without an end that reads otherwise than it will in a moment: a lone mark, of a list to come, makes a heading
 * of the line above it. And where each letter would take long to draw, lines are shown once they are whole.
 */
function withoutLooseEnd(text: string): string {
  const start = text.lastIndexOf("\n") + 1;
  const isLoose = /^[\s>*+=|#`~-]*$/.test(text.slice(start));
  return start && (isLoose || start > text.lastIndexOf("\n\n") + LARGE_BLOCK) ? text.slice(0, start) : text;
}

/** The parts of a reply, which may still be growing at its end. */
export function splitReply(text: string, isGrowing: boolean): TextPiece[] {
  if (!isGrowing && text.length <= LONGEST_BLOCK && DEFINITION.test(text)) return [{ kind: "markdown", text }];
  const isLong = text.length > LONGEST_TEXT;
  const end = isLong ? text.lastIndexOf("\n", LONGEST_TEXT) : text.length;
  const formatted = text.slice(0, Math.max(0, end));
  const pieces: TextPiece[] = [];
  for (const block of readBlocks(isGrowing && !isLong ? withoutLooseEnd(formatted) : formatted)) {
    const before = pieces.at(-1);
    if (isTooLarge(block)) pieces.push(...plainPieces(block.text));
    else if (block.kind === "markdown" && before?.kind === "markdown" && before.text.length < ENOUGH)
      before.text += block.text;
    else pieces.push(block);
  }
  return [...pieces, ...plainPieces(text.slice(end + 1))];
}
