/*
 * Reads the variables and lists of a project's targets in bounded pieces, so that an answer stays
 * small however much data there is. Reading one variable, slicing a list and searching a list
 * share one path: the target and the entry are resolved first, the caller's numbers are brought
 * into range, and single values are shortened before they go out. The summary and the health
 * report walk whole targets instead. A target or entry that is not found comes back as a result
 * with an error text.
 */
import type { Target } from "#runtime/model/target.ts";
import { listItems, type Variable } from "#runtime/model/variable.ts";
import { _getTargetName, _getVirtualPathMapForTargets } from "../files/paths.ts";
import { lowered, ProjectFiles, type TargetArguments, type ToolResult, wholeNumber } from "./project-files.ts";

interface DataArguments extends TargetArguments {
  variableId?: unknown;
  name?: unknown;
  [more: string]: unknown;
}

type DataKind = "variable" | "list";

/**
 * Either sign is enough, so an entry of type "list" whose value is no array counts as a list too.
 * Code that uses the value as an array needs it repaired or read through listItems.
 */
export const isList = ({ type, value }: Variable): boolean => type === "list" || Array.isArray(value);

const LONGEST_PREVIEW = 240;

/** A value short enough for a tool's result. */
export function truncateForResult(value: unknown): unknown {
  if (value === null || value === undefined || typeof value === "number" || typeof value === "boolean") return value;
  // Stays undefined when JSON.stringify throws, as it does on a cycle or a bigint, or has no text
  // to give, as for a function; String takes over then.
  let text: string | undefined;
  try {
    text = typeof value === "string" ? value : JSON.stringify(value);
  } catch {
    // It holds itself.
  }
  if (text === undefined) return String(value);
  // A string of 300 characters comes out as its first 240 and "... [truncated 60 chars]". A long
  // object turns into a piece of its JSON text, while a short one goes out below as the object
  // itself.
  if (text.length > LONGEST_PREVIEW)
    return `${text.slice(0, LONGEST_PREVIEW)}... [truncated ${text.length - LONGEST_PREVIEW} chars]`;
  return value;
}

const MOST_ITEMS = 1000;
const MOST_VISITED = 100_000;

const SHORT_NAMES_HINT =
  'Many one-letter/generated-looking data names exist. Prefer meaningful names and use custom block parameters via argument.reporter_string_number({ $field_VALUE: "param" }) instead of creating variables for parameters.';

/** Reads variables and lists in pieces, however large they are. */
export class DataTools extends ProjectFiles {
  private resolveData(given: DataArguments, type: DataKind) {
    const target = this.findTargetToRead(given);
    if (!target) return { error: "Target not found." };
    const variable = Object.values(target.variables).find((each) => {
      if (isList(each) !== (type === "list")) return false;
      // The empty name is barred because a call without a name would otherwise match an entry
      // whose name is empty. With both id and name given, the first entry that fits either one
      // wins.
      return each.id === given.variableId || (lowered(given.name) !== "" && lowered(each.name) === lowered(given.name));
    });
    if (!variable) return { error: `${type} not found.` };
    const head = { targetId: target.id, targetName: _getTargetName(target), id: variable.id, name: variable.name };
    return { head, variable };
  }

  readVariable(given: DataArguments): ToolResult {
    const { error, head, variable } = this.resolveData(given, "variable");
    if (!variable) return { success: false, error };
    const { isCloud, value } = variable;
    const about = { success: true, ...head, type: "variable", valueType: typeof value };
    if (typeof value !== "string") return { ...about, value: truncateForResult(value), truncated: false, isCloud };
    const { length } = value;
    // Naming either bound moves the default end from 240 to the full length: of 1000 characters, a
    // plain call shows 0 to 240, and startChar 900 alone shows 900 to 1000.
    const isSlice = given.startChar !== undefined || given.endChar !== undefined;
    const startChar = wholeNumber(given.startChar, 0, 0);
    const endChar = wholeNumber(given.endChar, isSlice ? length : 240, Number.NEGATIVE_INFINITY, length);
    // A negative end counts back from the end of the text: -100 of 1000 characters means 900, and
    // -2000 stops at 0.
    const end = endChar < 0 ? Math.max(0, length + endChar) : endChar;
    const truncated = endChar < length || startChar > 0;
    return {
      ...about,
      length,
      startChar,
      endChar,
      value: value.slice(startChar, Math.max(startChar, end)),
      truncated,
      isCloud,
    };
  }

  readListSlice(given: DataArguments): ToolResult {
    const { error, head, variable } = this.resolveData(given, "list");
    if (!variable) return { success: false, error };
    const all = listItems(variable);
    const start = wholeNumber(given.start, 0, 0);
    const slice = all.slice(start, start + wholeNumber(given.count, 100, 0, MOST_ITEMS)).map(truncateForResult);
    // truncated speaks of items after the slice only: 250 items read from 100 with a count of 100
    // give 200 < 250, and 200 is the next start.
    return {
      success: true,
      ...head,
      type: "list",
      length: all.length,
      start,
      count: slice.length,
      maxCount: MOST_ITEMS,
      items: slice,
      truncated: start + slice.length < all.length,
    };
  }

  searchList(given: DataArguments): ToolResult {
    const { error, head, variable } = this.resolveData(given, "list");
    if (!variable) return { success: false, error };
    const { query } = given;
    const words = String(query ?? "").toLowerCase();
    // Every string includes the empty one, so an empty query would match every item.
    if (!words) return { success: false, error: "query is required." };
    const all = listItems(variable);
    const start = wholeNumber(given.start, 0, 0);
    const limit = wholeNumber(given.limit, 20, 1, 100);
    // One call looks at no more than MOST_VISITED items. Of 150,000 items searched from 0 it stops
    // at 100,000, and with fewer matches than the limit, truncated says that a call starting there
    // can go on.
    const end = Math.min(all.length, start + wholeNumber(given.maxVisited, MOST_VISITED, 1, MOST_VISITED));
    const matches: { index: number; value: unknown }[] = [];
    for (let index = start; index < end && matches.length < limit; index++) {
      if (String(all[index]).toLowerCase().includes(words))
        matches.push({ index, value: truncateForResult(all[index]) });
    }
    const truncated = end < all.length && matches.length < limit;
    const visited = Math.max(0, end - start);
    return { success: true, ...head, length: all.length, query, start, visited, limit, matches, truncated };
  }

  getDataSummary(given: TargetArguments & { names?: unknown; sampleCount?: unknown }): ToolResult {
    // The lower bound of 1 matters for the last items: slice(-0) would return the whole list.
    const sampleCount = wholeNumber(given.sampleCount, 10, 1, 100);
    const one = given.targetId || given.targetName ? this.findTargetToRead(given) : undefined;
    const names = new Set((Array.isArray(given.names) ? given.names : []).map(lowered).filter(Boolean));
    const targets = (one ? [one] : this.targets).map((target) => {
      const data = Object.values(target.variables).filter(({ name }) => !names.size || names.has(lowered(name)));
      return {
        targetId: target.id,
        targetName: _getTargetName(target),
        variables: data
          .filter((variable) => !isList(variable))
          .map(({ id, name, value }) => ({ id, name, valueType: typeof value, preview: truncateForResult(value) })),
        lists: data.filter(isList).map((list) => ({
          id: list.id,
          name: list.name,
          length: listItems(list).length,
          first: listItems(list).slice(0, sampleCount).map(truncateForResult),
          last: listItems(list).slice(-sampleCount).map(truncateForResult),
        })),
      };
    });
    return { success: true, sampleCount, targets };
  }

  /** What makes a project's data hard to work with. */
  protected _getDataHealth(targets: readonly Target[], listRepairs: readonly unknown[]) {
    const paths = _getVirtualPathMapForTargets(targets);
    const duplicateVariables: unknown[] = [];
    const duplicateLists: unknown[] = [];
    const suspiciousGeneratedNames: unknown[] = [];
    for (const target of targets) {
      const path = paths.get(target.id);
      const groups = new Map<string, Variable[]>();
      const short: { id: string; name: string; type: DataKind }[] = [];
      for (const variable of Object.values(target.variables)) {
        const type = isList(variable) ? "list" : "variable";
        // A message may well bear the name of a variable.
        const key = JSON.stringify([type, variable.type, variable.name]);
        // Groups live within one target, so a sprite and the stage may share a name without being
        // reported.
        groups.set(key, [...(groups.get(key) ?? []), variable]);
        // Matches one letter with at most one digit, such as "x" or "i2", but neither "x10" nor
        // "up".
        if (/^[a-z]\d?$/i.test(variable.name)) short.push({ id: variable.id, name: variable.name, type });
      }
      for (const group of groups.values()) {
        if (group.length < 2) continue;
        const report = { path, name: group[0]!.name, ids: group.map(({ id }) => id) };
        (isList(group[0]!) ? duplicateLists : duplicateVariables).push(report);
      }
      if (short.length >= 10) {
        suspiciousGeneratedNames.push({
          path,
          count: short.length,
          sample: short.slice(0, 16),
          hint: SHORT_NAMES_HINT,
        });
      }
    }
    // The repairs before this have left none that is no list.
    const found = { listRepairs, duplicateVariables, duplicateLists, nonArrayLists: [], suspiciousGeneratedNames };
    // Repairs count against health although they are already done, and each report must be an
    // array for its length to be asked.
    return { ...found, healthy: Object.values(found).every((reports) => reports.length === 0) };
  }
}
