import { stripBlockIdComments } from "../ucf/comments.ts";

/** One script of a target's file, under its marker line. */
export interface ScriptSection {
  scriptId: string;
  /** Lines count from 1. */
  markerLine: number;
  startLine: number;
  endLine: number;
  /** Where `code` begins, which is without the empty lines around it. */
  codeLine: number;
  code: string;
}

type Code = Pick<ScriptSection, "code">;

/** What has to differ for a script to count as changed. */
const normalizedCode = ({ code }: Code): string => stripBlockIdComments(code).replace(/[ \t]+$/gm, "");

/** Whether a script says the same as before. Most do, to the letter. */
export const isSameScript = (one: Code | undefined, other: Code | undefined): boolean =>
  one !== undefined &&
  other !== undefined &&
  (one.code === other.code || normalizedCode(one) === normalizedCode(other));

export const scriptMarkerPattern = /^\/\/\s*@script\s+(\S+)(?:\s.*)?$/;

export const splitLines = (text: string): string[] => text.split(text.includes("\r") ? /\r\n?|\n/ : "\n");

/** The file's own head ends with a line, since the target's id in it may hold the sign for an end. */
const fileHead = /^\/\* @zorbel-target[\s\S]*?^\s*\*\//gm;

/** Leaves its lines empty, so that all others keep their numbers. */
export const withoutFileHead = (text: string): string =>
  text.replace(fileHead, (head) => head.replace(/[^\r\n]+/g, ""));

export function splitScriptSections(text: string): ScriptSection[] {
  // New scripts may stand above the head.
  const lines = splitLines(withoutFileHead(text));
  const markers = lines.flatMap((line, i) => {
    const id = scriptMarkerPattern.exec(line)?.[1];
    return id ? [{ id, line: i + 1 }] : [];
  });
  return markers.map(({ id, line }, i) => {
    const endLine = markers[i + 1] ? markers[i + 1]!.line - 1 : lines.length;
    const own = lines.slice(line, endLine);
    const code = own.join("\n").trim();
    const codeLine =
      line +
      1 +
      Math.max(
        0,
        own.findIndex((text) => text.trim() !== ""),
      );
    return { scriptId: id, markerLine: line, startLine: line + 1, endLine, codeLine, code };
  });
}

const longBroadcast =
  /event\.(broadcast|broadcastandwait)\(\{\s*BROADCAST_INPUT:\s*event\.broadcast_menu\(\{\s*\$field_BROADCAST_OPTION:\s*("[^"\\]*"|'[^'\\]*')\s*\}\)\s*\}\)/g;

/** How a line is compared when a patch does not fit to the letter. */
export function normalizeDslLine(line: string): string {
  const trimmed = line.trim();
  if (/^path\s*:/i.test(trimmed)) return "path:<virtual>";
  if (/^targetId\s*:/i.test(trimmed)) return "targetId:<runtime>";
  return trimmed
    .replace(/\s*\/\/\s*blockId\s*:.*$/i, "")
    .trim()
    .replace(/;+$/, "")
    .replace(/\s+/g, " ")
    .replace(/\u200b|\\u200b/gi, "")
    .replace(longBroadcast, "event.$1({ BROADCAST_INPUT: $2 })");
}
