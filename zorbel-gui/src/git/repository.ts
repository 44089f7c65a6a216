import { isArchive, openArchive } from "#runtime/serialise/archive.ts";
import { type PackedFile, packRest, packStart } from "#runtime/serialise/pack.ts";
import { replaceFile } from "#runtime/serialise/replace.ts";
import { AddonHooks } from "../lib/addon-hooks.ts";
import { guiLog } from "../lib/log.ts";
import { showStandardAlert } from "../reducers/alerts.ts";
import { endRequests, exclusively } from "./exclusive.ts";
import { writeRecord } from "./record.ts";
import { deleteRepository, getSettledFiles } from "./volume.ts";

type More = Record<string, unknown>;
interface ProjectWithRepository extends More {
  meta?: More & { platform?: More };
}

/** A record that has no history to show, or none that can be read. It stays in the file until there is a repository. */
let unread: unknown = null;
/** The last record that was written, for saves that find the same history and for a history that cannot be written. */
let written: { revision: number; text: string; start?: PackedFile } | null = null;

const tellUser = (alertId: string): void => {
  AddonHooks.appStateStore?.dispatch(showStandardAlert(alertId));
};

/**
 * Takes over the history that a project's file carries; a file without one leaves the window without one. Gives true when
 * there was a history, and never fails: a damaged one is reported to the user and kept for the next save.
 */
export function importGitFromProject(data: ArrayBuffer | Uint8Array | string | null): Promise<boolean> {
  // What was under way belongs to the project before.
  endRequests();
  return exclusively(() => takeHistory(data));
}

async function takeHistory(data: ArrayBuffer | Uint8Array | string | null): Promise<boolean> {
  await deleteRepository();
  written = null;
  // Whatever is neither an archive nor a project's text has no history.
  const record = (unread = await readStoredRecord(data).catch(() => null));
  if (record === null) return false;
  try {
    const { importRepositoryJson } = await import("./operations/import-record.ts");
    if (!(await importRepositoryJson(record))) return false;
    unread = null;
    return true;
  } catch (error) {
    guiLog.error("The project's history cannot be read", error);
    tellUser("gitHistoryDamaged");
    return false;
  }
}

async function readStoredRecord(data: ArrayBuffer | Uint8Array | string | null): Promise<unknown> {
  const text = await readProjectText(data);
  // A project's text can be very long, and most projects have no history.
  if (!text || !/"(git|yqGit)"/.test(text)) return null;
  const platform = (JSON.parse(text) as ProjectWithRepository).meta?.platform;
  return platform?.git ?? platform?.yqGit ?? null;
}

async function readProjectText(data: ArrayBuffer | Uint8Array | string | null): Promise<string | null> {
  if (data === null || typeof data === "string") return data;
  // The page shows the project that was just loaded first.
  await new Promise((resolve) => setTimeout(resolve));
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  if (!isArchive(bytes)) return new TextDecoder().decode(bytes);
  const project = await (await openArchive(bytes)).read("project.json");
  return project && new TextDecoder().decode(project);
}

/** The history as it is now, which is the last good one when it cannot be written. */
function currentRecord(): typeof written {
  const { revision } = getSettledFiles();
  if (written?.revision === revision) return written;
  try {
    const text = writeRecord() ?? (unread === null ? null : JSON.stringify(unread));
    return (written = text === null ? null : { revision, text });
  } catch (error) {
    guiLog.error("The project's history cannot be written", error);
    tellUser("gitHistoryNotSaved");
    return written;
  }
}

/** The open project's history as JSON text, or null when it has none. */
export async function exportRepositoryJson(): Promise<string | null> {
  return currentRecord()?.text ?? null;
}

/** The members of a record as they follow others in its text, up to its end. */
function furtherMembers(record: object): string {
  const text = JSON.stringify(record);
  return text === "{}" ? "}" : `,${text.slice(1)}`;
}

/** The text of a project with a history, which comes first so that this part can be packed once for many saves. */
function splitText(projectText: string, history: string): [start: string, rest: string] {
  const { meta: { platform = {}, ...meta } = {}, ...project } = JSON.parse(projectText) as ProjectWithRepository;
  const { git: _old, yqGit: _older, ...more } = platform;
  return [`{"meta":{"platform":{"git":${history}`, [more, meta, project].map(furtherMembers).join("")];
}

/** Puts the open project's history into the text of its project.json. A failure leaves the text as it was. */
export async function addRepositoryToProject(projectText: string): Promise<string> {
  try {
    const history = await exportRepositoryJson();
    return history === null ? projectText : splitText(projectText, history).join("");
  } catch {
    return projectText;
  }
}

/** Several times faster than `encode` for texts of many megabytes, as long as they hold only plain letters. */
function toBytes(text: string): Uint8Array {
  const encoder = new TextEncoder();
  const bytes = new Uint8Array(text.length);
  return encoder.encodeInto(text, bytes).read === text.length ? bytes : encoder.encode(text);
}

/**
 * Puts the open project's history into its archive, which comes back in pieces that belong together one after another.
 * An archive of a project without a history stays as it is.
 */
export async function embedGitInProject(data: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>[]> {
  const archive = new Uint8Array(data);
  const record = currentRecord();
  const project = record && (await (await openArchive(archive)).read("project.json"));
  if (!record || !project) return [archive];
  const [start, rest] = splitText(new TextDecoder().decode(project), record.text);
  record.start ??= packStart(toBytes(start));
  const file = await packRest(record.start, new TextEncoder().encode(rest));
  return replaceFile(archive, "project.json", file) ?? [archive];
}
