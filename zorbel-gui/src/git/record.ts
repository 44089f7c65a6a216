import { fromBase64, toBase64 } from "#runtime/util/base64.ts";
import { GIT_FOLDER, getGitFileSystem, getSettledFiles, REPOSITORY } from "./volume.ts";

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
  if (size > MOST_BYTES) throw new Error("The history has become too large for the project file");
}

/** The text of the record, or null without a repository. */
export function writeRecord(): string | null {
  const volume = getSettledFiles();
  if (!volume.has(GIT_FOLDER)) return null;
  checkHistorySize(volume);
  const entries: string[] = [];
  for (const [path, content] of volume.files(GIT_FOLDER)) {
    const name = JSON.stringify(path.slice(REPOSITORY.length + 1));
    // Put together by hand: the data needs no quoting, and there is much of it.
    entries.push(`{"path":${name},"encoding":"base64","data":"${toBase64(content)}"}`);
  }
  return `{"version":1,"repoDir":${JSON.stringify(REPOSITORY)},"entries":[${entries.join(",")}]}`;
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
