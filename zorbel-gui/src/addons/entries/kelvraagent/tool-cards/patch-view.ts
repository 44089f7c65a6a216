import { normalizeVirtualPath } from "../files/paths.ts";

export interface DiffLine {
  kind: "add" | "delete" | "context" | "meta";
  text: string;
  /** Numbers in the file before and after the change, where the patch names them. */
  oldLine?: number;
  newLine?: number;
}

export interface PatchFileView {
  path: string;
  added: number;
  deleted: number;
  lines: DiffLine[];
  /** It has more lines than are shown and counted. */
  truncated: boolean;
}

type PlainLine = Pick<DiffLine, "kind" | "text">;

const MOST_LINES = 180;
const FILE_MARK = "*** Update File:";
const PLACE = /^@@\s+-(\d+)(?:,\d+)?\s+\+(\d+)/;

const kinds: Readonly<Record<string, DiffLine["kind"]>> = { "+": "add", "-": "delete", " ": "context" };

function readLine(line: string): PlainLine {
  if (line.startsWith("@@")) return { kind: "meta", text: line };
  const kind = kinds[line.charAt(0)];
  return kind ? { kind, text: line.slice(1) } : { kind: "add", text: line };
}

/** The lines of a patch by files. Without any marks they are a file's whole new text, whose blanks are its own. */
function readSections(patch: string): { path: string; lines: PlainLine[] }[] {
  const sections: { path: string; lines: string[] }[] = [];
  for (const line of patch.trimEnd().split(/\r\n|\r|\n/)) {
    if (line.startsWith(FILE_MARK)) sections.push({ path: line.slice(FILE_MARK.length).trim(), lines: [] });
    else if (line !== "*** Begin Patch" && line !== "*** End Patch") sections.at(-1)?.lines.push(line);
  }
  return sections
    .filter(({ path }) => path)
    .map(({ lines, path }) => {
      const hasMarks = lines.some((line) => /^(@@|[-+])/.test(line));
      return {
        path: normalizeVirtualPath(path),
        lines: lines.map(hasMarks ? readLine : (text) => ({ kind: "add", text })),
      };
    });
}

function numberLines(lines: readonly PlainLine[]): DiffLine[] {
  let oldLine = 0;
  let newLine = 0;
  return lines.map(({ kind, text }) => {
    if (kind === "meta") {
      const [, before = "0", after = "0"] = PLACE.exec(text) ?? [];
      oldLine = Number(before);
      newLine = Number(after);
      return { kind, text };
    }
    const line: DiffLine = { kind, text };
    // Before the first place is named, no number is known.
    if (kind !== "add" && oldLine) line.oldLine = oldLine++;
    if (kind !== "delete" && newLine) line.newLine = newLine++;
    return line;
  });
}

const count = (lines: readonly PlainLine[], kind: DiffLine["kind"]): number =>
  lines.filter((line) => line.kind === kind).length;

/** A patch as it is shown, file by file. */
export const parsePatchForDisplay = (patch: string): PatchFileView[] =>
  readSections(patch).map(({ lines: all, path }) => {
    const lines = numberLines(all.slice(0, MOST_LINES));
    const truncated = all.length > MOST_LINES;
    return { path, added: count(lines, "add"), deleted: count(lines, "delete"), lines, truncated };
  });

/** How much a patch changes in its files, however long it is. */
export const countPatchLines = (patch: string): { path: string; added: number; deleted: number }[] =>
  readSections(patch).map(({ lines, path }) => {
    return { path, added: count(lines, "add"), deleted: count(lines, "delete") };
  });
