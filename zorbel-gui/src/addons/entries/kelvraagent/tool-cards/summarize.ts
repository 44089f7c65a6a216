/*
 * Turns one tool call into the single line of text that stands for it on screen. Calls that still
 * run and calls that failed are settled first; the others are looked up by tool name in a table of
 * small functions, which read the loose records of arguments and result and fall back from one
 * value to the next. A tool without an entry is described by the names in its result, or by a
 * general text when there are none.
 */
import type { ToolCallStatus } from "../chat/export.ts";
import { msg } from "../texts.ts";
import { countScripts, listOf } from "./changes.ts";

export type Fields = Record<string, unknown>;

/** The first of these values that says something, as text. */
const firstOf = (...values: unknown[]): string => String(values.find(Boolean) ?? "");

/** What a step has brought, in one line, by the tool's name. */
const summaries: Readonly<Record<string, (args: Fields, result: Fields) => string>> = {
  // One changed file with 2 script operations gives "1 file, 2 script changes". When countScripts
  // finds none, only the files are counted, and without files a general text remains.
  applyPatch: (_args, result) => {
    const files = listOf(result.changedFiles).length;
    const scripts = countScripts(result);
    if (!files) return msg("tools.summary-patched");
    return scripts ? msg("tools.summary-synced", { files, scripts }) : msg("tools.files-changed", { n: files });
  },
  getDiagnostics: (_args, { valid }) => msg(valid ? "tools.summary-valid" : "tools.summary-invalid"),
  readFile: (args, { endLine, path, startLine, totalLines }) =>
    msg("tools.summary-lines", {
      path: firstOf(path, args.path, msg("tools.file")),
      from: firstOf(startLine, 1),
      to: firstOf(endLine, totalLines, "?"),
    }),
  searchFiles: summarizeMatches,
  searchBlocks: summarizeMatches,
  getBlockHelp: ({ opcode }, { dslCall, success }) =>
    success
      ? msg("tools.summary-block", { block: firstOf(dslCall, opcode, msg("tools.block")) })
      : msg("tools.summary-no-block"),
  getZorbelGuide: (args, { title, topic }) =>
    msg("tools.summary-guide", { title: firstOf(title, topic, args.topic, msg("tools.guide")) }),
  getProjectOverview: (_args, { files }) => msg("tools.summary-overview", { n: listOf(files).length }),
  listFiles: (_args, result) =>
    msg("tools.summary-listed", { n: listOf(Array.isArray(result) ? result : result.files).length }),
};

/** The sprite, costume, variable or extension that a step was about, by its name. */
export function subjectOf({ costumeName, deletedCostumeName, extension, name, targetName }: Fields): string {
  // The Set lets a costume that is named like its sprite appear once; the filter then drops what
  // is missing or not text.
  const names = [targetName, name, costumeName ?? deletedCostumeName, (extension as Fields | undefined)?.name];
  return [...new Set(names)].filter((each) => typeof each === "string" && each).join(" · ");
}

/** Looking for mistakes and finding some counts as failed, but has brought what it should. */
export const hasFoundMistakes = ({ diagnostics, error }: Fields): boolean => !error && listOf(diagnostics).length > 0;

function summarizeMatches(_args: Fields, { matchCount, matches }: Fields): string {
  // A matchCount of 0 is kept, since ?? passes over null and undefined only.
  return msg("tools.summary-found", { n: Number(matchCount ?? listOf(matches).length) });
}

export function summarizeToolCall(
  name: string,
  args: Fields,
  result: Fields | undefined,
  status: ToolCallStatus,
): string {
  if (status === "running") return msg("tools.summary-running");
  // A check that ran and found mistakes is let through to its tool's own wording below.
  if (status === "error" && !hasFoundMistakes(result ?? {}))
    return firstOf(result?.error, result?.message, msg("tools.summary-error"));
  // Without hasOwn, a tool name such as "toString" would find the method that the table inherits
  // from Object.
  const summarize = Object.hasOwn(summaries, name) ? summaries[name] : undefined;
  return summarize?.(args, result ?? {}) ?? firstOf(subjectOf(result ?? {}), msg("tools.summary-success"));
}
