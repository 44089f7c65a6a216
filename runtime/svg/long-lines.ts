import { loadSvgString, serializeSvgToString } from "./document.ts";

/** Paths with as many letters may hold up the browser for minutes: it looks at all their edges for each row of pixels. */
const LONG = 200_000;
/** So many parts of a line are drawn at a time. */
const PIECE = 100;

/** What would show where two pieces overlap, or would begin anew with each of them. */
const UNDIVIDED =
  /(?:opacity|dasharray|marker[a-z-]*|blend-mode|filter)\s*[=:]\s*["']?\s*(?!1\b(?!\.)|none|normal|["';\s])|rgba|hsla|#[\da-f]{8}\b|<animate/i;

/** Numbers that each command takes. Paths with others stay whole. */
const counts: Record<string, number> = { M: 2, L: 2, H: 1, V: 1, C: 6, Q: 4, Z: 0 };

/**
 * Cuts the line of a path into pieces. Each begins with the last part of the one before, so that corners stay as they
 * are. Gives nothing for paths that cannot be cut.
 */
function cutPath(path: string): string[] {
  const pieces: string[] = [];
  let [x, y, startX, startY, length] = [0, 0, 0, 0, 0];
  let piece = "";
  let first = "";
  const add = (part: string, toX: number, toY: number) => {
    if (length === 0) piece = `M${x} ${y}`;
    piece += part;
    first ||= part;
    length++;
    if (length === PIECE) {
      pieces.push(piece);
      piece = `M${x} ${y}${part}`;
      length = 1;
    }
    [x, y] = [toX, toY];
  };
  for (const [, letter = "", rest = ""] of path.matchAll(/([a-df-z])([^a-df-z]*)/gi)) {
    const name = letter.toUpperCase();
    const count = counts[name];
    const numbers = (rest.match(/[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi) ?? []).map(Number);
    if (count === undefined || (count && numbers.length % count)) return [];
    if (name === "Z") {
      add(`L${startX} ${startY}`, startX, startY);
      // The corner where both ends meet.
      if (first) add(first, x, y);
      [x, y] = [startX, startY];
      piece += `M${x} ${y}`;
      first = "";
    }
    for (let i = 0; count && i < numbers.length; i += count) {
      const [fromX, fromY] = letter === name ? [0, 0] : [x, y];
      const isUp = name === "V";
      const at = numbers.slice(i, i + count).map((number, k) => number + (isUp || k % 2 ? fromY : fromX));
      const toX = isUp ? x : at.at(name === "H" ? -1 : -2)!;
      const toY = name === "H" ? y : at.at(-1)!;
      if (name === "M" && i === 0) {
        [x, y, startX, startY] = [toX, toY, toX, toY];
        piece += `M${x} ${y}`;
        first = "";
      } else add(count > 2 ? `${name}${at.join(" ")}` : `L${toX} ${toY}`, toX, toY);
    }
  }
  return length ? [...pieces, piece] : pieces;
}

/** Lets the browser draw endless lines in time: what looks the same in pieces is drawn in pieces. */
export function cutLongLines(text: string): string {
  if (text.length < LONG) return text;
  if (UNDIVIDED.test(text.replace(/\sd\s*=\s*(?:"[^"]*"|'[^']*')/g, ""))) return text;
  const root = loadSvgString(text);
  const long = [...root.querySelectorAll("path")].filter((path) => (path.getAttribute("d")?.length ?? 0) >= LONG);
  if (!long.length) return text;
  for (const path of long) {
    const pieces = cutPath(path.getAttribute("d")!);
    const pattern = path.cloneNode() as SVGPathElement;
    pattern.removeAttribute("id");
    pattern.style.fill = "none";
    const lines = pieces.map((piece) => {
      const line = pattern.cloneNode() as SVGPathElement;
      line.setAttribute("d", piece);
      return line;
    });
    if (!lines.length) continue;
    path.style.stroke = "none";
    path.after(...lines);
  }
  return serializeSvgToString(root);
}
