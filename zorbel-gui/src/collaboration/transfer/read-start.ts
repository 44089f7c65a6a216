/*
 * Turns the host's announcement of a project, which arrives as an unknown value, into fields of
 * known types. Bad numbers that the transfer rests on reject the whole announcement, while wrong
 * texts or lists merely shrink to null or to what is usable in them.
 */
import type { StreamStart } from "../messages.ts";

type Facts =
  | "totalSize"
  | "checksum"
  | "currentEditingTarget"
  | "loadedExtensions"
  | "extensionURLs"
  | "stageWidth"
  | "stageHeight"
  | "syncSequence"
  | "project"
  | "confirmed";

/** What a client uses of the announcement of a project. */
export interface ReceivedStart extends Pick<StreamStart, Facts> {
  title: string | null;
}

const isText = (value: unknown): value is string => typeof value === "string";
export const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isText) : []);
const LONGEST_TITLE = 100;
/**
 * Cuts to 100 UTF-16 units; an empty text counts as no title.
 */
export const readTitle = (value: unknown): string | null =>
  isText(value) && value ? value.slice(0, LONGEST_TITLE) : null;

/** Null for one that no project can follow. */
export function readStart(payload: unknown): ReceivedStart | null {
  const sent = payload as Partial<Record<keyof StreamStart, unknown>>;
  const { totalSize, checksum, syncSequence, project } = sent;
  const counts = [totalSize, checksum, syncSequence, project];
  // Numbers sent as text fail here too, since `Number.isSafeInteger` converts nothing: "12" is
  // rejected. The checksum and the sequence may be zero or negative.
  if (!counts.every(Number.isSafeInteger) || Number(totalSize) <= 0 || Number(project) <= 0) return null;
  // An entry whose address is no text is dropped alone, and the others stay.
  const urls = Object.entries(sent.extensionURLs ?? {}).filter((entry): entry is [string, string] => isText(entry[1]));
  return {
    totalSize: Number(totalSize),
    checksum: Number(checksum),
    syncSequence: Number(syncSequence),
    project: Number(project),
    currentEditingTarget: isText(sent.currentEditingTarget) ? sent.currentEditingTarget : null,
    loadedExtensions: textsOf(sent.loadedExtensions),
    extensionURLs: Object.fromEntries(urls),
    stageWidth: Number(sent.stageWidth),
    stageHeight: Number(sent.stageHeight),
    confirmed: textsOf(sent.confirmed),
    title: readTitle(sent.title),
  };
}
