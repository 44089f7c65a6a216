import { catalogEntry } from "#runtime/blocks/catalog.ts";
import { escapeXml } from "#runtime/util/xml.ts";
import { element } from "./xml-element.ts";
import { DEEPEST, textToDom } from "./xml-parse.ts";

/**
 * The scripts of a workspace as text, command by command. Blocks cost far more than text: a long script is read where
 * it is looked at, and the rest of it in the pauses.
 */

/** One command with what stands in its slots and mouths, but without those below it. */
export interface Row {
  /** Its part of the text, up to what follows it or its closing tag. */
  start: number;
  end: number;
  /** Where its closing tag ends, behind all that follows it. */
  closed: number;
  mouths: Mouth[];
  /** Height of its body in workspace units. */
  height: number;
  /** Itself and all commands in its mouths. */
  commands: number;
  /** It, or a block in it, has a comment, which may stand far away from it. */
  hasComment: boolean;
}

/** The commands in a mouth, and where they stand in the text. */
interface Mouth {
  start: number;
  end: number;
  rows: Row[];
}

/** Measures of blocks that tell how high a command is. */
export interface RowMeasures {
  MIN_BLOCK_Y: number;
  EXTRA_STATEMENT_ROW_Y: number;
  MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT: number;
  MIN_BLOCK_Y_REPORTER: number;
  MIN_STATEMENT_INPUT_HEIGHT: number;
  INLINE_PADDING_Y: number;
  TEXT_HEIGHT: number;
}

/** Mouths with no more commands than this are read together with their block. */
const FEW = 8;
/** Stands in the XML of a command for others that are not read yet. */
export const UNREAD = "unread";

const BLOCK_ID = /<(?:block|shadow)\b[^>]*?\sid="([^"]*)"/g;
/** The head of a custom block, which stands in its definition like a command in a mouth. */
const HEAD = /^<shadow\b[^>]*?\stype="procedures_prototype"/;
const TAG = /<(\/?)(block|shadow|statement|next|comment)\b[^>]*>/g;

interface OpenBlock {
  /** Null for a reporter. */
  row: Row | null;
  /** The commands among which it stands. */
  rows: Row[];
  opcode: string;
  /** Height of the tallest block in its slots. */
  tallest: number;
}
interface OpenRows {
  row: null;
  rows: Row[];
  start: number;
}
const isBlock = (open: OpenBlock | OpenRows): open is OpenBlock => "tallest" in open;

const sum = (rows: readonly Row[], of: "height" | "commands"): number =>
  rows.reduce((total, row) => total + row[of], 0);

/** The scripts in a text, each with all its commands; null where the text has another form than the runtime's. */
function readScripts(text: string, measures: RowMeasures): Row[][] | null {
  const padding = 2 * measures.INLINE_PADDING_Y;
  const scripts: Row[][] = [];
  const open: (OpenBlock | OpenRows)[] = [];
  for (const { 0: tag, 1: closing, 2: name, index } of text.matchAll(TAG)) {
    const around = open[open.length - 1];
    if (tag.endsWith("/>") || open.length > DEEPEST) return null;
    if (name === "comment") {
      const row = closing ? null : open.findLast((each) => each.row)?.row;
      if (row) row.hasComment = true;
    } else if (name === "block" || name === "shadow") {
      if (closing) {
        const block = open.pop();
        const outer = open[open.length - 1];
        if (!block || !isBlock(block)) return null;
        const { row, tallest } = block;
        if (row) close(block, row, index, measures);
        else if (outer && isBlock(outer)) {
          const height = tallest
            ? Math.max(measures.MIN_BLOCK_Y_REPORTER, tallest + padding)
            : Math.max(measures.MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT, measures.TEXT_HEIGHT);
          outer.tallest = Math.max(outer.tallest, height);
        }
      } else if ((around && isBlock(around)) || HEAD.test(tag)) {
        open.push({ row: null, rows: [], tallest: 0, opcode: "" });
      } else {
        // Any other shadow that is a command stands under another one, or is a menu that no definition knows.
        if (name === "shadow") return null;
        const opcode = /\stype="([^"]*)"/.exec(tag)?.[1] ?? "";
        const row: Row = { start: index, end: 0, closed: 0, mouths: [], height: 0, commands: 1, hasComment: false };
        const rows = around?.rows ?? [];
        if (!around) scripts.push(rows);
        rows.push(row);
        open.push({ row, rows, tallest: 0, opcode });
      }
    } else if (closing) {
      const inside = open.pop();
      if (!inside || isBlock(inside)) return null;
      const outer = open[open.length - 1]?.row;
      if (name === "statement") outer?.mouths.push({ start: inside.start, end: index, rows: inside.rows });
    } else {
      if (!around || !isBlock(around) || !around.row) return null;
      const start = index + tag.length;
      if (name === "next") around.row.end = index;
      open.push({ row: null, rows: name === "next" ? around.rows : [], start });
    }
  }
  return open.length ? null : scripts;
}

const mouthsOf = (opcode: string): number =>
  catalogEntry(opcode)?.inputs.filter(({ accepts }) => accepts === "statement").length ?? 0;

function close({ opcode, tallest }: OpenBlock, row: Row, index: number, measures: RowMeasures): void {
  row.end ||= index;
  row.closed = index + "</block>".length;
  const content = Math.max(tallest, measures.TEXT_HEIGHT);
  row.height = Math.max(measures.MIN_BLOCK_Y, content + 2 * measures.INLINE_PADDING_Y);
  // Empty mouths are not written.
  const mouths = Math.max(row.mouths.length, mouthsOf(opcode));
  row.height += mouths * measures.EXTRA_STATEMENT_ROW_Y;
  row.height += (mouths - row.mouths.length) * measures.MIN_STATEMENT_INPUT_HEIGHT;
  for (const { rows } of row.mouths) {
    row.height += Math.max(measures.MIN_STATEMENT_INPUT_HEIGHT, sum(rows, "height"));
    row.commands += sum(rows, "commands");
    row.hasComment ||= rows.some(({ hasComment }) => hasComment);
  }
}

/** Rows that follow one another and are not read yet. */
export class UnreadRows {
  readonly height: number;
  readonly commands: number;

  constructor(
    readonly text: ScriptText,
    readonly rows: readonly Row[],
  ) {
    this.height = sum(rows, "height");
    this.commands = sum(rows, "commands");
  }

  /** All blocks but shadows. */
  get blocks(): number {
    return this.text.countBlocks(this.rows);
  }
}

const unread = new WeakMap<Element, UnreadRows>();

/** What an element of the name `UNREAD` stands for. */
export const unreadOf = (element: Element): UnreadRows | undefined => unread.get(element);

/** Commands are parsed inside it: a document for each few of them would take as long again. */
let holder: Element | null = null;

export class ScriptText {
  private parts: UnreadRows[] = [];
  /** Where the blocks stand, by their ids as they are written. */
  private places: Map<string, number> | undefined;

  private constructor(
    private readonly text: string,
    private readonly scripts: readonly Row[][],
  ) {}

  /** Null where the text has to be read as a whole. */
  static of(text: string, measures: RowMeasures): ScriptText | null {
    const scripts = readScripts(text, measures);
    return scripts && new ScriptText(text, scripts);
  }

  get commands(): number {
    return this.scripts.reduce((total, rows) => total + sum(rows, "commands"), 0);
  }

  /** Whether the block of an id is among some rows that follow one another. */
  holds(rows: readonly Row[], id: string): boolean {
    this.places ??= new Map(Array.from(this.text.matchAll(BLOCK_ID), ({ 1: name, index }) => [name!, index]));
    const place = this.places.get(escapeXml(id)) ?? -1;
    return place >= rows[0]!.start && place < rows.at(-1)!.end;
  }

  /** How many blocks, shadows left out, are among some rows that follow one another. */
  countBlocks(rows: readonly Row[]): number {
    return this.text.slice(rows[0]!.start, rows.at(-1)!.end).split("<block ").length - 1;
  }

  /** The whole text as an element, with the first command of each script. */
  toDom(): Element {
    const parts: string[] = [];
    let at = 0;
    for (const [first, ...rest] of this.scripts) {
      parts.push(this.text.slice(at, first!.start), this.textOf(first!, rest));
      at = first!.closed;
    }
    return this.mark(textToDom(parts.join("") + this.text.slice(at)));
  }

  /** The elements of some commands. */
  read(rows: readonly Row[]): Element[] {
    holder ??= element("xml");
    holder.innerHTML = rows.map((row) => this.textOf(row, [])).join("");
    return [...this.mark(holder).children];
  }

  private textOf({ start, end, mouths }: Row, following: readonly Row[]): string {
    let result = "";
    let at = start;
    for (const mouth of mouths) {
      if (sum(mouth.rows, "commands") <= FEW) continue;
      result += this.text.slice(at, mouth.start) + this.leave(mouth.rows);
      at = mouth.end;
    }
    const next = following.length ? `<next>${this.leave(following)}</next>` : "";
    return `${result}${this.text.slice(at, end)}${next}</block>`;
  }

  private leave(rows: readonly Row[]): string {
    this.parts.push(new UnreadRows(this, rows));
    return `<${UNREAD}/>`;
  }

  /** Tells the marks in fresh XML what they stand for. */
  private mark(xml: Element): Element {
    for (const [index, mark] of [...xml.getElementsByTagName(UNREAD)].entries()) unread.set(mark, this.parts[index]!);
    this.parts = [];
    return xml;
  }
}
