import { normalizeVirtualPath } from "./paths.ts";
import { normalizeDslLine, scriptMarkerPattern, splitLines } from "./sections.ts";

export interface PatchHunk {
  /** What stands behind "@@": lines of the file, each below the one before, from which on the hunk is meant. */
  anchors: string[];
  /** Begin with " ", "-" or "+". */
  lines: string[];
}

export interface PatchFileUpdate {
  path: string;
  hunks: PatchHunk[];
  /** The whole new text, instead of hunks. */
  replacementContent?: string;
}

const isFence = (line: string | undefined): boolean => line?.trim().startsWith("```") ?? false;

/** The new text of a file. Empty lines at the end belong to the patch. */
function withoutFences(raw: string[]): string {
  const lines = raw.slice(0, raw.findLastIndex((line) => line.trim()) + 1);
  if (!isFence(lines[0])) return lines.join("\n");
  return lines.slice(1, isFence(lines.at(-1)) ? -1 : undefined).join("\n");
}

/** The text behind "@@". Numbers of lines, as other tools write them there, are often wrong. */
const anchorOf = (line: string): string =>
  line
    .slice(2)
    .replace(/^\s*-\d[\d,]*\s+\+\d[\d,]*\s*(@@)?/, "")
    .replace(/@@\s*$/, "")
    .trim();

/** Empty lines without a mark are new between new ones, and nothing at the beginning. */
function addToHunk({ lines }: PatchHunk, line: string, gap: number): void {
  const isWithinNew = line.startsWith("+") && lines.at(-1)?.startsWith("+");
  if (lines.length) for (let i = 0; i < gap; i++) lines.push(isWithinNew ? "+" : " ");
  lines.push(/^[ +-]/.test(line) ? line : ` ${line}`);
}

/** Reads a patch. Throws when it has another form. */
export function parsePatchText(patch: string): PatchFileUpdate[] {
  const updates: (PatchFileUpdate & { raw: string[] })[] = [];
  let hunk: PatchHunk | null = null;
  /** How many empty lines, without even a mark, were read last. At the end they are none of the file's. */
  let gap = 0;
  for (const line of splitLines(patch)) {
    const update = updates.at(-1);
    if (line === "*** Begin Patch" || line === "*** End Patch") continue;
    if (/^\*\*\* (Add|Delete) File:/.test(line)) {
      throw new Error("Virtual Zorbel patches may only update existing writable files.");
    }
    if (line.startsWith("*** Update File:")) {
      updates.push({ path: normalizeVirtualPath(line.slice("*** Update File:".length)), hunks: [], raw: [] });
      hunk = null;
      gap = 0;
    } else if (line.startsWith("@@")) {
      gap = 0;
      if (!update) throw new Error("Patch hunk appears before an Update File header.");
      if (update.raw.length) {
        throw new Error(`Cannot mix raw replacement content and hunk patch lines in ${update.path}.`);
      }
      const anchor = anchorOf(line);
      // One right below the other leads further in.
      if (!hunk || hunk.lines.length) update.hunks.push((hunk = { anchors: [], lines: [] }));
      if (anchor) hunk.anchors.push(anchor);
    } else if (!update) {
      if (line.trim()) throw new Error(`Unexpected patch line before file header: ${line}`);
    } else if (line.startsWith("\\ No newline at end of file")) continue;
    else if (!hunk) update.raw.push(line);
    else if (!line) gap++;
    else {
      addToHunk(hunk, line, gap);
      gap = 0;
    }
  }
  if (updates.length === 0) throw new Error("Patch contains no file updates.");
  return updates.map(({ path, hunks, raw }) => {
    const filled = hunks.filter(({ lines }) => lines.length > 0);
    if (!filled.length && !raw.some((line) => line.trim())) {
      throw new Error(`Patch update for ${path} has no hunks or replacement content.`);
    }
    return filled.length ? { path, hunks: filled } : { path, hunks: [], replacementContent: withoutFences(raw) };
  });
}

type Range = [start: number, end: number];

/** Each place at which lines stand: to the letter, else with differences that do not count. */
function findLines(lines: readonly string[], old: readonly string[], [from, to]: Range): Range[] {
  const find = (text: readonly string[], wanted: readonly string[]): Range[] => {
    const found: Range[] = [];
    for (let start = from; start + wanted.length <= to; start++) {
      if (wanted.every((line, i) => text[start + i] === line)) found.push([start, start + wanted.length]);
    }
    return found;
  };
  const exact = find(lines, old);
  if (exact.length) return exact;
  const wanted = old.map(normalizeDslLine);
  while (wanted.length && wanted.at(-1) === "") wanted.pop();
  return wanted.some(Boolean) ? find(lines.map(normalizeDslLine), wanted) : [];
}

interface Place {
  lines: Range;
  /** Where the text begins in the first line, when it is only a part of these lines. */
  column?: number;
}

/** Each place at which a text stands within lines. A drawing is often one line. */
function findPart(lines: readonly string[], part: string, [from, to]: Range): Place[] {
  const found: Place[] = [];
  const text = lines.slice(from, to).join("\n");
  const height = part.split("\n").length;
  let [line, lineStart] = [from, 0];
  for (let at = text.indexOf(part); at >= 0; at = text.indexOf(part, at + part.length)) {
    while (lineStart + lines[line]!.length < at) lineStart += lines[line++]!.length + 1;
    found.push({ lines: [line, line + height], column: at - lineStart });
  }
  return found;
}

const markerId = (line: string): string | undefined => scriptMarkerPattern.exec(line)?.[1];

/** Where what follows the text behind "@@" can stand: from that line to the end of its script. */
function rangesFrom(lines: readonly string[], anchor: string, [from, to]: Range): Range[] {
  const ids = anchor.split(/\s+/);
  const named = lines.flatMap((line, i) => (i >= from && i < to && ids.includes(markerId(line) ?? "") ? [i] : []));
  const starts = named.length ? named : findLines(lines, [anchor], [from, to]).map(([start]) => start);
  return starts.map((start) => {
    const next = lines.findIndex((line, i) => i > start && markerId(line) !== undefined);
    return [start, next < 0 ? to : Math.min(next, to)];
  });
}

/** The one place that a hunk means. Throws with an advice when there is none or more than one. */
function placeOf(lines: readonly string[], { anchors, lines: hunk }: PatchHunk, position: number): Place {
  let ranges: Range[] = [[0, lines.length]];
  for (const anchor of anchors) {
    ranges = ranges.flatMap((range) => rangesFrom(lines, anchor, range));
    if (ranges.length) continue;
    throw new Error(
      `The text behind "@@" stands nowhere in this file: ${anchor}\nPut a whole line of the file there, such as the // @script marker of the script. Read the file again if it may have changed.`,
    );
  }
  const old = hunk.filter((line) => !line.startsWith("+")).map((line) => line.slice(1));
  // New lines alone stand below the line that they name, else below the last change.
  if (!old.length && !anchors.length) return { lines: [position, position] };
  const isWithinScript = anchors.length > 0 && markerId(lines[ranges[0]![0]]!) === undefined;
  const search = (find: (range: Range) => Place[]): Place[] => {
    // Behind a line within a script, the nearest place is meant.
    const found = ranges.flatMap((range) => find(range).slice(0, isWithinScript ? 1 : undefined));
    return [...new Map(found.map((place) => [`${place.lines[0]}:${place.column}`, place])).values()];
  };
  const part = old.join("\n");
  let places = search((range) => {
    if (!old.length) return [{ lines: [range[0] + 1, range[0] + 1] }];
    return findLines(lines, old, range).map((found) => ({ lines: found }));
  });
  if (!places.length && part.trim()) places = search((range) => findPart(lines, part, range));
  if (places.length === 1) return places[0]!;
  if (places.length === 0) {
    throw new Error(`Patch hunk did not match current virtual file content:\n${part.slice(0, 500)}`);
  }
  const numbers = [...new Set(places.map((place) => place.lines[0] + 1))].slice(0, 10);
  const marker = lines.slice(0, places[0]!.lines[0] + 1).findLast(markerId) ?? "// @script id";
  throw new Error(
    `This hunk fits ${places.length} places, at lines ${numbers.join(", ")}. Say which one you mean: put the marker of its script behind "@@", such as "@@ ${marker}", or add the text around it as context.\n${hunk.join("\n").slice(0, 500)}`,
  );
}

/** What stays is as it was, whatever the hunk leaves out of it. */
function changeLines(lines: readonly string[], hunk: PatchHunk): string[] {
  let at = 0;
  return hunk.lines.flatMap((line) => {
    if (line.startsWith("+")) return [line.slice(1)];
    const old = lines[at++] ?? line.slice(1);
    return line.startsWith("-") ? [] : [old];
  });
}

function changePart(lines: readonly string[], hunk: PatchHunk, column: number): string[] {
  const without = (mark: string) =>
    hunk.lines
      .filter((line) => !line.startsWith(mark))
      .map((line) => line.slice(1))
      .join("\n");
  const text = lines.join("\n");
  return splitLines(text.slice(0, column) + without("-") + text.slice(column + without("+").length));
}

export function applyPatchHunks(content: string, hunks: readonly PatchHunk[]): string {
  let lines = content === "" ? [] : splitLines(content);
  let position = 0;
  for (const hunk of hunks) {
    const { column, lines: place } = placeOf(lines, hunk, position);
    const [start, end] = place;
    const old = lines.slice(start, end);
    const next = column === undefined ? changeLines(old, hunk) : changePart(old, hunk, column);
    lines = [...lines.slice(0, start), ...next, ...lines.slice(end)];
    position = start + next.length;
  }
  return lines.join("\n");
}
