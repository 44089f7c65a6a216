import { isArchive, openArchive, takeAside } from "#runtime/serialise/archive.ts";
import {
  joinPieces,
  type PackedFile,
  type PackedFiles,
  type PackedValue,
  packAround,
  packValue,
  unpackFile,
  unpackValue,
} from "#runtime/serialise/pack.ts";
import { AddonHooks } from "../lib/addon-hooks.ts";
import { guiLog } from "../lib/log.ts";
import { closeAlertWithId, showStandardAlert } from "../reducers/alerts.ts";
import { endRequests, inTurn, unpackLater } from "./exclusive.ts";
import { toBytes, toText } from "./objects/bytes.ts";
import { parseRecord, type WrittenPack, writeRecord } from "./record.ts";
import { deleteRepository, getSettledFiles, isRepositoryInitialized } from "./volume.ts";

type ProjectData = ArrayBuffer | Uint8Array | string | null;
type More = Record<string, unknown>;
interface ProjectWithRepository extends More {
  meta?: More & { platform?: More };
}

interface History {
  /** A record that has no history to show, or none that can be read. It stays in the file until there is a repository. */
  unread: unknown;
  /**
   * The last record that was written or opened, for saves that find the same history and for a history that cannot be
   * written.
   */
  written: { revision: number; record: PackedValue; pack?: WrittenPack } | null;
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

/** Whether the open project has a history, be it one that nobody has looked at yet. */
export const hasHistory = (): boolean =>
  isRepositoryInitialized() || history.written?.revision === getSettledFiles().revision;

/** The history as it will be written if nobody changes it. */
export const packedHistory = (): readonly Uint8Array[] => history.written?.record.pieces ?? [];

/** A project's text has its history first, so that it can be packed once for many saves, and passed over. */
const START = '{"meta":{"platform":{"git":';

/**
 * Takes over the history that a project's file carries; a file without one leaves the window without one. Gives true when
 * there was a history, and never fails: a damaged one is reported to the user and kept for the next save. What was passed
 * over when the project was loaded stays packed until the repository is needed. `loaded` spares reading the data again.
 */
export function importGitFromProject(data: ProjectData, loaded?: ProjectWithRepository): Promise<boolean> {
  // What was under way belongs to the project before.
  endRequests();
  const aside = data && typeof data !== "string" && takeAside(data instanceof Uint8Array ? data.buffer : data);
  const isPacked = aside && toText(aside.before) === START;
  return inTurn(() => (isPacked ? keepHistory(aside) : takeHistory(data, loaded)));
}

async function beginHistory(): Promise<History> {
  unpackLater(null);
  await deleteRepository();
  closeAlerts();
  history = { unread: null, written: null };
  return history;
}

async function keepHistory(record: PackedValue): Promise<boolean> {
  const own = await beginHistory();
  const written = (own.written = { revision: getSettledFiles().revision, record });
  unpackLater(async () => {
    await unpackRecord(() => parseRecord(unpackValue(record)));
    // The repository is there now, but has not changed.
    written.revision = getSettledFiles().revision;
  });
  return true;
}

async function takeHistory(data: ProjectData, loaded?: ProjectWithRepository): Promise<boolean> {
  const own = await beginHistory();
  // Whatever is neither an archive nor a project's text has no history.
  const record = (own.unread = loaded ? recordOf(loaded) : await readStoredRecord(data).catch(() => null));
  if (record === null || !(await unpackRecord(async () => record))) return false;
  own.unread = null;
  return true;
}

/** Makes the repository. False when there is none, or none that can be read. */
async function unpackRecord(read: () => Promise<unknown>): Promise<boolean> {
  try {
    const { importRepositoryJson } = await import("./operations/import-record.ts");
    return await importRepositoryJson(await read());
  } catch (error) {
    guiLog.error("The project's history cannot be read", error);
    tellUser("gitHistoryDamaged");
    return false;
  }
}

const recordOf = ({ meta: { platform } = {} }: ProjectWithRepository): unknown =>
  platform?.git ?? platform?.yqGit ?? null;

async function readStoredRecord(data: ProjectData): Promise<unknown> {
  const text = await readProjectText(data);
  // A project's text can be very long, and most projects have no history.
  if (!text || !/"(git|yqGit)"/.test(text)) return null;
  return recordOf(JSON.parse(text));
}

async function readProjectText(data: ProjectData): Promise<string | null> {
  if (data === null || typeof data === "string") return data;
  // The page shows the project that was just loaded first.
  await new Promise((resolve) => setTimeout(resolve));
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  if (!isArchive(bytes)) return toText(bytes);
  const project = await (await openArchive(bytes)).read("project.json");
  return project && toText(project);
}

/** The history as it is now, which is the last good one when it cannot be written. */
async function currentRecord(): Promise<History["written"]> {
  const own = history;
  const { revision } = getSettledFiles();
  if (own.written?.revision === revision) return own.written;
  try {
    const record = writeRecord(own.written?.pack);
    const text = record?.text ?? (own.unread === null ? null : [toBytes(JSON.stringify(own.unread))]);
    return (own.written = text && { revision, record: await packValue(text), pack: record?.pack });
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

const META = ',"meta":';

/** The text of a project without its last member, and that. Null where this is not `meta`: no other one ends there. */
function splitAtMeta(text: string): { before: string; meta: ProjectWithRepository["meta"] } | null {
  const at = text.lastIndexOf(META);
  try {
    return at < 0 ? null : { before: text.slice(1, at), meta: JSON.parse(text.slice(at + META.length, -1)) };
  } catch {
    return null;
  }
}

/** What follows on the history. To read a large project only for this would hold the page up. */
function writeRest(projectText: string): string {
  const split = splitAtMeta(projectText);
  const { meta: { platform = {}, ...meta } = {}, ...project }: ProjectWithRepository = split
    ? { meta: split.meta }
    : JSON.parse(projectText);
  const { git: _old, yqGit: _older, ...more } = platform;
  return [more, meta].map(furtherMembers).join("") + (split ? `,${split.before}}` : furtherMembers(project));
}

/** `project.json` with a history in it. */
const packWithHistory = (project: Uint8Array, record: PackedValue): Promise<PackedFile> =>
  packAround(toBytes(START), record, toBytes(writeRest(toText(project))));

/**
 * Puts the open project's history into its packed files. Those of a project without one stay as they are. While the files
 * are still being packed, another project may be opened; they get the history that belongs to them.
 */
export async function embedGitInProject(packing: PackedFiles | Promise<PackedFiles>): Promise<PackedFiles> {
  const [written, files] = await Promise.all([currentRecord(), packing]);
  if (!written) return files;
  const embed = async ([name, file]: PackedFiles[number]): Promise<PackedFiles[number]> => [
    name,
    name === "project.json" ? await packWithHistory(await unpackFile(file), written.record) : file,
  ];
  return Promise.all(files.map(embed));
}

const FILE = /^history-(\d+)-(\d+)-(\d+)$/;
export const isHistoryFile = (name: string): boolean => FILE.test(name);

/**
 * The open project's history as a file of its own, named by what it holds, or null. Many copies of a project can share it.
 */
export async function readHistoryFile(): Promise<[name: string, data: Uint8Array] | null> {
  const written = await currentRecord();
  if (!written) return null;
  const { crc, pieces, size, sum } = written.record;
  return [`history-${crc}-${sum}-${size}`, joinPieces(pieces)];
}

/** Puts such a file back into the bytes of a `project.json`. */
export function embedHistoryFile(project: Uint8Array, name: string, data: Uint8Array): Promise<PackedFile> {
  const [crc, sum, size] = FILE.exec(name)!.slice(1).map(Number) as [number, number, number];
  return packWithHistory(project, { isPacked: true, crc, pieces: [data], size, sum });
}
