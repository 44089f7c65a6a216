import { isArchive, openArchive } from "#runtime/serialise/archive.ts";
import {
  type PackedFile,
  type PackedFiles,
  packRest,
  packStart,
  type ReadyPart,
  unpackFile,
} from "#runtime/serialise/pack.ts";
import { AddonHooks } from "../lib/addon-hooks.ts";
import { guiLog } from "../lib/log.ts";
import { closeAlertWithId, showStandardAlert } from "../reducers/alerts.ts";
import { endRequests, exclusively } from "./exclusive.ts";
import { toBytes, toText } from "./objects/bytes.ts";
import { type WrittenPack, writeRecord } from "./record.ts";
import { deleteRepository, getSettledFiles } from "./volume.ts";

type More = Record<string, unknown>;
interface ProjectWithRepository extends More {
  meta?: More & { platform?: More };
}

interface History {
  /** A record that has no history to show, or none that can be read. It stays in the file until there is a repository. */
  unread: unknown;
  /** The last record that was written, for saves that find the same history and for a history that cannot be written. */
  written: { revision: number; start: PackedFile; pack?: WrittenPack } | null;
}

/** That of the open project. A save goes on with the one that it began with. */
let history: History = { unread: null, written: null };

type GitAlert = "gitHistoryDamaged" | "gitHistoryNotSaved";
const tellUser = (alertId: GitAlert): void => {
  AddonHooks.appStateStore?.dispatch(showStandardAlert(alertId));
};
/** Of the project before. */
function closeAlerts(): void {
  const alerts: GitAlert[] = ["gitHistoryDamaged", "gitHistoryNotSaved"];
  for (const id of alerts) AddonHooks.appStateStore?.dispatch(closeAlertWithId(id));
}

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
  closeAlerts();
  history = { unread: null, written: null };
  // Whatever is neither an archive nor a project's text has no history.
  const record = (history.unread = await readStoredRecord(data).catch(() => null));
  if (record === null) return false;
  try {
    const { importRepositoryJson } = await import("./operations/import-record.ts");
    if (!(await importRepositoryJson(record))) return false;
    history.unread = null;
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
  if (!isArchive(bytes)) return toText(bytes);
  const project = await (await openArchive(bytes)).read("project.json");
  return project && toText(project);
}

/** A project's text has its history first, so that this part can be packed once for many saves. */
const START = '{"meta":{"platform":{"git":';

type Text = AsyncIterable<Uint8Array | ReadyPart> | Iterable<Uint8Array>;

async function* startText(record: Text): AsyncGenerator<Uint8Array | ReadyPart> {
  yield toBytes(START);
  yield* record;
}

/** The history as it is now, which is the last good one when it cannot be written. */
async function currentRecord(): Promise<History["written"]> {
  const own = history;
  const { revision } = getSettledFiles();
  if (own.written?.revision === revision) return own.written;
  try {
    const record = writeRecord(own.written?.pack);
    const text = record?.text ?? (own.unread === null ? null : [toBytes(JSON.stringify(own.unread))]);
    return (own.written = text && { revision, start: await packStart(startText(text)), pack: record?.pack });
  } catch (error) {
    guiLog.error("The project's history cannot be written", error);
    tellUser("gitHistoryNotSaved");
    return own.written;
  }
}

/** The members of a record as they follow others in its text, up to its end. */
function furtherMembers(record: object): string {
  const text = JSON.stringify(record);
  return text === "{}" ? "}" : `,${text.slice(1)}`;
}

/** What follows on the history. */
function writeRest(projectText: string): string {
  const { meta: { platform = {}, ...meta } = {}, ...project } = JSON.parse(projectText) as ProjectWithRepository;
  const { git: _old, yqGit: _older, ...more } = platform;
  return [more, meta, project].map(furtherMembers).join("");
}

/**
 * Puts the open project's history into its packed files. Those of a project without one stay as they are. While the files
 * are still being packed, another project may be opened; they get the history that belongs to them.
 */
export async function embedGitInProject(packing: PackedFiles | Promise<PackedFiles>): Promise<PackedFiles> {
  const [record, files] = await Promise.all([currentRecord(), packing]);
  if (!record) return files;
  const embed = async ([name, file]: PackedFiles[number]): Promise<PackedFiles[number]> => {
    if (name !== "project.json") return [name, file];
    return [name, await packRest(record.start, toBytes(writeRest(toText(await unpackFile(file)))))];
  };
  return Promise.all(files.map(embed));
}
