import { runFromRight } from "../../items/text-direction.ts";
import { toStoredFamily } from "../../store/fonts.ts";
import { fixGradients } from "./gradients.ts";
import { SVG } from "./references.ts";
import { scaleOf } from "./styles.ts";

/** A text as the text tool edits it: its lines, and the way from one to the next as a share of the font's size. */
export interface TextLines {
  lines: string[];
  lineHeight?: number;
}

/** A piece of text that is drawn in one go. */
interface Run {
  content: string;
  /** Its left end. */
  x: number;
  y: number;
  width: number;
  style: CSSStyleDeclaration;
  /** What is drawn along it. */
  lines: Decoration[];
}

/** A line under, over or through letters. */
interface Decoration {
  /** Its upper edge, seen from the foot of the letters. */
  top: number;
  paint: string;
}

/** What makes two runs look different. */
const styles = [
  "fill",
  "fill-opacity",
  "stroke",
  "stroke-opacity",
  "stroke-width",
  "stroke-linejoin",
  "stroke-dasharray",
  "paint-order",
  "font-family",
  "font-size",
  "font-style",
  "font-weight",
  "letter-spacing",
] as const;

function styleOf({ style }: Run, name: string): string {
  const value = style.getPropertyValue(name);
  return name === "font-family" ? toStoredFamily(value) : value;
}

function leafTexts(node: Node): Text[] {
  if (node.nodeType === Node.TEXT_NODE) return [node as Text];
  return [...node.childNodes].flatMap(leafTexts);
}

/** What the browser draws of a text: without `preserve` blanks in a row are one, and none stand at the ends of lines. */
function drawnContent(text: string, length: number): string {
  const plain = text.replace(/[\n\r\t]/g, " ");
  const candidates = [plain, plain.replace(/ +/g, " ")];
  for (const candidate of [...candidates])
    candidates.push(candidate.trimStart(), candidate.trimEnd(), candidate.trim());
  return candidates.find((candidate) => candidate.length === length) ?? candidates.at(-1)!;
}

/** Where letters begin that do not follow the ones before: many programs place each word or letter by itself. */
function findStarts(letters: readonly { start: DOMPoint; end: DOMPoint }[], fontSize: number): number[] {
  const near = fontSize / 20;
  return letters.flatMap(({ start }, i) => {
    const before = letters[i - 1];
    const follows = before && Math.abs(start.y - before.start.y) < near && Math.abs(start.x - before.end.x) < near;
    // Both halves of a letter, and letters drawn as one, have the same place.
    return follows || (before && start.x === before.start.x && start.y === before.start.y) ? [] : [i];
  });
}

const PLACED = ["[textLength]", ...["x", "y", "dx", "dy"].map((name) => `[${name}*=" "], [${name}*=","]`)].join();

/**
 * The lines that a piece of text has from the elements around it, in the colours of the nearest one that asks for some.
 * Browsers place them by the height of the letters above their foot, and make them a tenth as thick as the font is large.
 */
function decorationsOf(text: SVGGraphicsElement, ascent: number, size: number): Decoration[] {
  const names = new Set<string>();
  let paint = "";
  for (let at: Element | null = text; at instanceof SVGGraphicsElement; at = at.parentElement) {
    const { textDecorationLine, fill, stroke, strokeWidth } = getComputedStyle(at);
    if (textDecorationLine === "none") continue;
    paint ||= `fill:${fill};stroke:${stroke};stroke-width:${strokeWidth}`;
    for (const name of textDecorationLine.split(" ")) names.add(name);
  }
  if (names.size === 0) return [];
  // Whole pixels of the drawing lie between such a line and the letters.
  const scale = scaleOf(text);
  const below = Math.max(1, Math.ceil((size * scale) / 20)) / scale;
  const above = Math.floor((size * scale) / 10) / scale;
  const tops = { underline: below, "line-through": -ascent / 3 - size / 20, overline: -ascent - above };
  return Object.entries(tops).flatMap(([name, top]) => (names.has(name) ? [{ top, paint }] : []));
}

/** The editor's texts have no such lines, so they become shapes beside them. */
function drawDecorations({ lines, x, y, width, style }: Run): SVGRectElement[] {
  return lines.map(({ top, paint }) => {
    const line = document.createElementNS(SVG, "rect");
    const height = Number.parseFloat(style.fontSize) / 10;
    for (const [name, value] of Object.entries({ x, y: y + top, width, height }))
      line.setAttribute(name, String(value));
    line.style.cssText = paint;
    return line;
  });
}

function transformLetters(text: string, { textTransform }: CSSStyleDeclaration): string {
  if (textTransform === "uppercase") return text.toUpperCase();
  if (textTransform === "lowercase") return text.toLowerCase();
  if (textTransform !== "capitalize") return text;
  return text.replace(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase());
}

/** How far the letters stand below their place, where that is not their foot but their middle or top. */
function takeBaseline(text: SVGTextElement): number {
  if (getComputedStyle(text).dominantBaseline === "auto") return 0;
  const { y } = text.getBBox();
  text.style.dominantBaseline = "auto";
  return y - text.getBBox().y;
}

function findRuns(text: SVGTextElement): Run[] {
  const shift = takeBaseline(text);
  const isPlaced = text.matches(PLACED) || text.querySelector(PLACED) !== null;
  return leafTexts(text).flatMap((node) => {
    const element = document.createElementNS(SVG, "tspan");
    node.replaceWith(element);
    element.append(node);
    const length = element.getNumberOfChars();
    if (length === 0) return [];
    const letters = Array.from({ length }, (_, i) => ({
      start: element.getStartPositionOfChar(i),
      end: element.getEndPositionOfChar(i),
    }));
    const style = getComputedStyle(element);
    const all = drawnContent(node.data, length);
    const size = Number.parseFloat(style.fontSize);
    const lines = decorationsOf(element, letters[0]!.start.y - element.getExtentOfChar(0).y, size);
    // Blanks of another width part the words.
    const words = style.wordSpacing === "0px" ? [] : [...all.matchAll(/(?<=\s)\S/g)].map(({ index }) => index);
    const placed = isPlaced ? findStarts(letters, size) : [0];
    const starts = [...new Set([...placed, ...words])].sort((one, other) => one - other);
    return starts.map((first, i) => {
      const [content, part] = [all, letters].map((each) => each.slice(first, starts[i + 1])) as [
        string,
        typeof letters,
      ];
      // Letters can run from the right to the left.
      const ends = part.flatMap(({ start, end }) => [start.x, end.x]);
      const [x, y] = [Math.min(...ends), part[0]!.start.y + shift];
      const width = Math.max(...ends) - x;
      const shown = transformLetters(content, style);
      return { content: style.direction === "rtl" ? runFromRight(shown) : shown, x, y, width, style, lines };
    });
  });
}

const isNear = (one: number, other: number) => Math.abs(one - other) < 0.01;

/** Runs below one another, evenly and in one style, are the lines of one text. Null for others. */
function joinLines(runs: Run[], anchor: string): TextLines | null {
  const [first, second] = runs;
  if (!first) return { lines: [] };
  if (runs.some(({ lines }) => lines.length > 0)) return null;
  if (!second) return { lines: [first.content] };
  const step = second.y - first.y;
  const side = ({ x, width }: Run) => x + width * (anchor === "end" ? 1 : anchor === "middle" ? 0.5 : 0);
  const isEven = runs.every(
    (run, i) =>
      isNear(run.y, first.y + i * step) &&
      isNear(side(run), side(first)) &&
      styles.every((name) => run.style.getPropertyValue(name) === first.style.getPropertyValue(name)),
  );
  if (!isEven || step <= 0) return null;
  return { lines: runs.map((run) => run.content), lineHeight: step / Number.parseFloat(first.style.fontSize) };
}

/** Puts a text where the browser draws it, in pixels. */
function place(text: SVGTextElement, x: number, y: number, style: CSSStyleDeclaration): void {
  for (const name of ["dx", "dy", "rotate", "textLength"]) text.removeAttribute(name);
  text.setAttribute("x", String(x));
  text.setAttribute("y", String(y));
  text.style.fontSize = style.fontSize;
}

/** A text for each run, since the editor's texts have one style each. */
function splitRuns(text: SVGTextElement, runs: Run[], known: Map<Element, TextLines>): void {
  const group = document.createElementNS(SVG, "g");
  for (const { name, value } of text.attributes) group.setAttribute(name, value);
  for (const run of runs) {
    const { content, x, y, style } = run;
    const part = document.createElementNS(SVG, "text");
    for (const name of styles) part.setAttribute(name, styleOf(run, name));
    part.setAttribute("text-anchor", "start");
    part.textContent = content;
    place(part, x, y, style);
    group.append(...drawDecorations(run), part);
    known.set(part, { lines: [content] });
  }
  text.replaceWith(group);
}

/**
 * Rewrites the texts of a drawing, which lies in the page, so that each has one style and lies at an absolute place. The
 * result says what each of them holds.
 */
export function layOutTexts(root: SVGSVGElement): Map<Element, TextLines> {
  const known = new Map<Element, TextLines>();
  for (const text of root.querySelectorAll("text")) {
    fixGradients(root, text);
    const runs = findRuns(text);
    const { fill, stroke, textAnchor: anchor } = getComputedStyle(text);
    // The library would move the gradient of a text as far as its lines begin before their anchor.
    const isShifted = anchor !== "start" && [fill, stroke].some((paint) => paint.startsWith("url"));
    const joined = isShifted ? null : joinLines(runs, anchor);
    if (!joined) {
      splitRuns(text, runs, known);
      continue;
    }
    known.set(text, joined);
    const [first] = runs;
    if (!first) continue;
    const { width } = first;
    const style = Object.fromEntries(styles.map((name) => [name, styleOf(first, name)]));
    place(text, first.x + (anchor === "end" ? width : anchor === "middle" ? width / 2 : 0), first.y, first.style);
    // The style of the lines counts, also where it stands in an element between them and the text.
    for (const [name, value] of Object.entries(style)) {
      if (name !== "font-size") text.style.removeProperty(name);
      text.setAttribute(name, value);
    }
    text.textContent = first.content;
  }
  return known;
}
