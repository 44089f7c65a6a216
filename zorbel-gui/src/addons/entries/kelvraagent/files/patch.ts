import { normalizeVirtualPath } from "./paths.ts";
import { normalizeDslLine, splitLines } from "./sections.ts";

export interface PatchFileUpdate {
  path: string;
  /** Lines that begin with " ", "-" or "+". */
  hunks: string[][];
  /** The whole new text, instead of hunks. */
  replacementContent?: string;
}

const isFence = (line: string | undefined): boolean => line?.trim().startsWith("```") ?? false;

function withoutFences(lines: string[]): string {
  if (!isFence(lines[0])) return lines.join("\n");
  return lines.slice(1, isFence(lines.at(-1)) ? -1 : undefined).join("\n");
}

/** Reads a patch. Throws when it has another form. */
export function parsePatchText(patch: string): PatchFileUpdate[] {
  const updates: (PatchFileUpdate & { raw: string[] })[] = [];
  let hunk: string[] | null = null;
  for (const line of splitLines(patch)) {
    const update = updates.at(-1);
    if (line === "*** Begin Patch" || line === "*** End Patch") continue;
    if (/^\*\*\* (Add|Delete) File:/.test(line)) {
      throw new Error("Virtual Zorbel patches may only update existing writable files.");
    }
    if (line.startsWith("*** Update File:")) {
      updates.push({ path: normalizeVirtualPath(line.slice("*** Update File:".length)), hunks: [], raw: [] });
      hunk = null;
    } else if (line.startsWith("@@")) {
      if (!update) throw new Error("Patch hunk appears before an Update File header.");
      if (update.raw.length) {
        throw new Error(`Cannot mix raw replacement content and hunk patch lines in ${update.path}.`);
      }
      hunk = [];
      update.hunks.push(hunk);
    } else if (!update) {
      if (line.trim()) throw new Error(`Unexpected patch line before file header: ${line}`);
    } else if (line.startsWith("\\ No newline at end of file")) continue;
    else if (hunk) hunk.push(/^[ +-]/.test(line) ? line : ` ${line}`);
    else update.raw.push(line);
  }
  if (updates.length === 0) throw new Error("Patch contains no file updates.");
  return updates.map(({ path, hunks, raw }) => {
    const filled = hunks.filter((lines) => lines.length > 0);
    // Empty lines at the end belong to the patch, not to the new text.
    if (!filled.length && !raw.some((line) => line.trim())) {
      throw new Error(`Patch update for ${path} has no hunks or replacement content.`);
    }
    return filled.length ? { path, hunks: filled } : { path, hunks: [], replacementContent: withoutFences(raw) };
  });
}

/** Where lines stand that differ only in what does not count, or nothing. */
function findNormalizedLineMatch(
  lines: readonly string[],
  old: readonly string[],
): [start: number, end: number] | null {
  const wanted = old.map(normalizeDslLine);
  while (wanted.length && wanted.at(-1) === "") wanted.pop();
  if (!wanted.some(Boolean)) return null;
  const forms = lines.map(normalizeDslLine);
  for (let start = 0; start + wanted.length <= forms.length; start++) {
    if (wanted.every((form, i) => forms[start + i] === form)) return [start, start + wanted.length];
  }
  return null;
}

/** Where lines stand to the letter, from a line on. */
function findLines(
  lines: readonly string[],
  old: readonly string[],
  from: number,
): [start: number, end: number] | null {
  for (let start = from; start + old.length <= lines.length; start++) {
    if (old.every((line, i) => lines[start + i] === line)) return [start, start + old.length];
  }
  return null;
}

export function applyPatchHunks(content: string, hunks: readonly (readonly string[])[]): string {
  let lines = content === "" ? [] : splitLines(content);
  let position = 0;
  for (const hunk of hunks) {
    const old = hunk.filter((line) => !line.startsWith("+")).map((line) => line.slice(1));
    const next = hunk.filter((line) => !line.startsWith("-")).map((line) => line.slice(1));
    const place = findLines(lines, old, position) ?? findNormalizedLineMatch(lines, old);
    if (!place) {
      throw new Error(`Patch hunk did not match current virtual file content:\n${old.join("\n").slice(0, 500)}`);
    }
    const [start, end] = place;
    lines = [...lines.slice(0, start), ...next, ...lines.slice(end)];
    position = start + next.length;
  }
  return lines.join("\n");
}
