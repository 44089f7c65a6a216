import { fromBase64, toBase64 } from "#runtime/util/base64.ts";
import { toBytes, toHex } from "./objects/bytes.ts";
import { writeIndex, writePack } from "./objects/pack-file.ts";
import { GIT_FOLDER, getGitFileSystem, getSettledFiles, PACKS, REPOSITORY, type Volume } from "./volume.ts";

/** A project's history as its file carries it: all files of the git folder. */
interface RepositoryRecord {
  version: 1;
  repoDir: string;
  entries: { path: string; encoding: "base64"; data: string }[];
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

/** The text of the record, or null without a repository. */
export function writeRecord(): AsyncIterable<Uint8Array> | null {
  const volume = getSettledFiles();
  if (!volume.has(GIT_FOLDER)) return null;
  checkHistorySize(volume);
  return joinTexts(writeEntries(volume));
}

async function* joinTexts(texts: AsyncIterable<string>): AsyncGenerator<Uint8Array> {
  let joined = "";
  for await (const text of texts) {
    joined += text;
    if (joined.length < PIECE) continue;
    yield toBytes(joined);
    joined = "";
  }
  yield toBytes(joined);
}

/** Put together by hand: the data needs no quoting, and there is much of it. */
async function* writeEntries(volume: Volume): AsyncGenerator<string> {
  const files = [...volume.files(GIT_FOLDER)];
  if (volume.packed.size > 0) {
    const pack = await writePack(volume.packed.values());
    const path = `${PACKS}/pack-${toHex(pack.subarray(-20))}`;
    files.push([`${path}.pack`, pack], [`${path}.idx`, await writeIndex(volume.packed, pack)]);
  }
  yield `{"version":1,"repoDir":${JSON.stringify(REPOSITORY)},"entries":[`;
  for (const [i, [path, content]] of files.entries()) {
    const name = JSON.stringify(path.slice(REPOSITORY.length + 1));
    yield `${i > 0 ? "," : ""}{"path":${name},"encoding":"base64","data":"`;
    // Three bytes make four letters.
    const step = (PIECE / 4) * 3;
    for (let at = 0; at < content.length; at += step) yield toBase64(content.subarray(at, at + step));
    yield '"}';
  }
  yield "]}";
}

const isInside = (path: string): boolean => path.startsWith(".git/") && !path.split("/").includes("..");

/** The files that a record holds, or null when it names no branch. Throws when it cannot be read. */
export function readRecord(record: unknown): [path: string, content: Uint8Array][] | null {
  const { version, entries } = (record ?? {}) as Partial<RepositoryRecord>;
  if (version !== 1 || !Array.isArray(entries)) throw new Error("Unsupported git.json format");
  const files = entries.filter(
    (entry) => typeof entry?.path === "string" && entry.encoding === "base64" && isInside(entry.path),
  );
  if (!files.some(({ path }) => path.startsWith(".git/refs/heads/") || path === ".git/packed-refs")) return null;
  return files.map(({ path, data }) => [`${REPOSITORY}/${path}`, fromBase64(data ?? "")]);
}
