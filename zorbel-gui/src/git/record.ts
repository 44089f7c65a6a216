import { joinPieces, packPart, type ReadyPart } from "#runtime/serialise/pack.ts";
import { fromBase64, toBase64 } from "#runtime/util/base64.ts";
import { pause } from "#runtime/util/steps.ts";
import { guiLog } from "../lib/log.ts";
import { toBytes, toHex } from "./objects/bytes.ts";
import { type PackedObject, packedSize, writeIndex, writePack } from "./objects/pack-file.ts";
import { GIT_FOLDER, getGitFileSystem, getSettledFiles, PACKS, REPOSITORY } from "./volume.ts";

/** A project's history as its file carries it: all files of the git folder. */
interface RepositoryRecord {
  version: 1;
  repoDir: string;
  /** In the file, data are a text. */
  entries: { path: string; encoding: "base64"; data: string | Uint8Array }[];
}

/** In bytes. As a text it is a third longer, and a project's text with half a billion letters cannot be read again. */
const MOST_BYTES = 300 * 2 ** 20;

/** Throws when no project file could hold the history. */
export function checkHistorySize(volume = getGitFileSystem()): void {
  let size = 0;
  for (const [, content] of volume.files(GIT_FOLDER)) size += content.length;
  for (const { data } of volume.packed.values()) size += data.length;
  if (size > MOST_BYTES) throw new Error("The history has become too large for the project file");
}

/** So many letters are written at a time. */
const PIECE = 4 << 20;
/** Three bytes make four letters. */
const STEP = (PIECE / 4) * 3;

/**
 * The pack as it was last written. After a commit it begins with the same objects, so that most of its text serves again;
 * whoever saves the same parts to the same file need not even send them.
 */
export interface WrittenPack {
  objects: readonly PackedObject[];
  /** Each of `STEP` bytes. */
  parts: readonly ReadyPart[];
}

interface WrittenRecord {
  text: AsyncIterable<Uint8Array | ReadyPart>;
  /** Complete when the text has been read. */
  pack: WrittenPack;
}

/** The text of the record, or null without a repository. */
export function writeRecord(before?: WrittenPack): WrittenRecord | null {
  const volume = getSettledFiles();
  if (!volume.has(GIT_FOLDER)) return null;
  checkHistorySize(volume);
  // Taken at once, since a commit may change the volume while the text is being written.
  const files = [...volume.files(GIT_FOLDER)];
  const packed = new Map(volume.packed);
  const parts: ReadyPart[] = [];
  return { text: writeText(files, packed, parts, before), pack: { objects: [...packed.values()], parts } };
}

/** Put together by hand: the data needs no quoting, and there is much of it. */
async function* writeText(
  files: [path: string, content: Uint8Array][],
  packed: ReadonlyMap<string, PackedObject>,
  parts: ReadyPart[],
  before?: WrittenPack,
): AsyncGenerator<Uint8Array | ReadyPart> {
  const objects = [...packed.values()];
  let pack: Uint8Array | null = null;
  if (objects.length > 0) {
    pack = await writePack(objects);
    const path = `${PACKS}/pack-${toHex(pack.subarray(-20))}`;
    files.push([`${path}.pack`, pack], [`${path}.idx`, await writeIndex(packed, pack)]);
  }
  let joined = `{"version":1,"repoDir":${JSON.stringify(REPOSITORY)},"entries":[`;
  for (const [i, [path, content]] of files.entries()) {
    const name = JSON.stringify(path.slice(REPOSITORY.length + 1));
    joined += `${i > 0 ? "," : ""}{"path":${name},"encoding":"base64","data":"`;
    if (content === pack) {
      yield toBytes(joined);
      joined = "";
      const same = before ? sameBytes(before.objects, objects) : 0;
      for (let at = 0; at < content.length; at += STEP) {
        // The first part tells the number of objects.
        const old = at > 0 && at + STEP <= same ? before?.parts[at / STEP] : undefined;
        parts.push(old ?? packPart(toBytes(toBase64(content.subarray(at, at + STEP)))));
        yield parts.at(-1)!;
      }
    } else {
      for (let at = 0; at < content.length; at += STEP) {
        joined += toBase64(content.subarray(at, at + STEP));
        if (joined.length < PIECE) continue;
        yield toBytes(joined);
        joined = "";
      }
    }
    joined += '"}';
  }
  yield toBytes(`${joined}]}`);
}

/** How many bytes two packs have in common at their start, but for the number of objects. */
function sameBytes(before: readonly PackedObject[], objects: readonly PackedObject[]): number {
  const end = objects.findIndex((object, i) => object !== before[i]);
  return packedSize(end < 0 ? objects : objects.slice(0, end));
}

const DATA = '"data":';

/**
 * Takes a record's text as it is being unpacked. What is in the files becomes bytes at once: the whole text would fill the
 * memory several times.
 */
export async function parseRecord(parts: AsyncIterable<Uint8Array>): Promise<unknown> {
  const decoder = new TextDecoder();
  const contents: Uint8Array[] = [];
  /** All but the contents, in whose places are their numbers. */
  let frame = "";
  let content: Uint8Array[] | null = null;
  let text = "";
  for await (const part of parts) {
    await pause();
    text += decoder.decode(part, { stream: true });
    for (;;) {
      // Inside of another text, the quotes would be marked.
      const end = text.indexOf(content ? '"' : `${DATA}"`);
      if (end < 0) break;
      if (content) {
        content.push(fromBase64(text.slice(0, end)));
        frame += contents.length;
        contents.push(content.length === 1 ? content[0]! : joinPieces(content));
        content = null;
        text = text.slice(end + 1);
      } else {
        frame += text.slice(0, end) + DATA;
        content = [];
        text = text.slice(end + DATA.length + 1);
      }
    }
    const done = content ? text.length - (text.length % 4) : Math.max(0, text.length - DATA.length);
    if (content) content.push(fromBase64(text.slice(0, done)));
    else frame += text.slice(0, done);
    text = text.slice(done);
  }
  const put = (name: string, value: unknown) => (name === "data" ? contents[Number(value)] : value);
  return JSON.parse(frame + text, put);
}

const isInside = (path: string): boolean => path.startsWith(".git/") && !path.split("/").includes("..");

/** Without an object or a branch, the history is damaged. Every other file can do without what it held. */
function readData({ path, data }: RepositoryRecord["entries"][number]): Uint8Array {
  try {
    return data instanceof Uint8Array ? data : fromBase64(data ?? "");
  } catch (error) {
    if (/^\.git\/(objects|refs|packed-refs)\b/.test(path)) throw error;
    guiLog.error(`${path} of the project's history cannot be read`, error);
    return new Uint8Array();
  }
}

/** The files that a record holds, or null when it names no branch. Throws when it cannot be read. */
export function readRecord(record: unknown): [path: string, content: Uint8Array][] | null {
  const { version, entries } = (record ?? {}) as Partial<RepositoryRecord>;
  if (version !== 1 || !Array.isArray(entries)) throw new Error("Unsupported git.json format");
  const files = entries.filter(
    (entry) => typeof entry?.path === "string" && entry.encoding === "base64" && isInside(entry.path),
  );
  if (!files.some(({ path }) => path.startsWith(".git/refs/heads/") || path === ".git/packed-refs")) return null;
  return files.map((entry) => [`${REPOSITORY}/${entry.path}`, readData(entry)]);
}
