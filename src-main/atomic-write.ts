import type { Stats } from "node:fs";
import fs, { type FileHandle } from "node:fs/promises";
import path from "node:path";
import type { StreamPart, Stretch } from "#bridge/types.ts";
import { CheckedFile } from "./checked-file.ts";
import { compareStretches } from "./stretches.ts";
import { noteTemporary, removeUnfinished, temporaryName } from "./unfinished-files.ts";

export interface WriteStream {
  /** The target is still as it was left or read, so that stretches of it can be taken over. */
  readonly isUntouched: boolean;
  /** The target holds something that the caller has neither read nor written. */
  readonly isForeign: boolean;
  /** Adds the bytes, or the parts that they belong to. Gives the stretches that hold the parts once this is the target. */
  write(bytes: Uint8Array, parts?: readonly StreamPart[]): Promise<Stretch[]>;
  /** Moves the file over the target once the disk holds exactly the bytes received. */
  close(): Promise<void>;
  /** Leaves the target as it was. Does nothing after a successful `close`. */
  abort(): Promise<void>;
}

/** By this a file is known again. */
export interface FileVersion {
  ino: number;
  mtimeMs: number;
  /** Everything in it, in its order. Some disks later tell another time or number of a file that nobody has changed. */
  content: readonly Stretch[];
}

/** What somebody knows of a file: how it was when he last read or wrote it. */
export interface KnownFile {
  version?: FileVersion;
}

/** `sum` is the check sum of all that is in it. */
export const versionOf = ({ ino, mtimeMs, size }: Stats, sum: number): FileVersion => ({
  ino,
  mtimeMs,
  content: [[0, size, sum]],
});

/** The last writer of each path. The next one waits for it. */
const writers = new Map<string, Promise<void>>();

/** Before the process ends: what is being written is finished, or gone, unless its disk no longer answers. */
export async function settleWriters(): Promise<void> {
  const patience = new Promise((resolve) => setTimeout(resolve, 5000).unref());
  await Promise.race([Promise.all(writers.values()), patience]);
}

/** The target is replaced whole or stays as it was. */
export async function writeFileAtomic(file: string, data: string | Uint8Array): Promise<void> {
  const stream = await openWriteStream(file);
  await stream.write(typeof data === "string" ? Buffer.from(data) : data);
  await stream.close();
}

/** Where paths lead to that are being looked up. */
const lookups = new Map<string, Promise<string>>();

/** Who asks first writes first: a disk that has to wake up may answer two look-ups in any order. */
async function lookUp(file: string): Promise<string> {
  const earlier = lookups.get(file);
  const lookup = earlier ? earlier.then(() => resolveLink(file)) : resolveLink(file);
  lookups.set(file, lookup);
  const target = await lookup;
  if (lookups.get(file) === lookup) lookups.delete(file);
  return target;
}

/** `known` is looked at when all earlier writers are done, and updated before the next one begins. */
export async function openWriteStream(file: string, known: KnownFile = {}): Promise<WriteStream> {
  const target = await lookUp(path.resolve(file));
  const earlier = writers.get(target);
  let release!: () => void;
  const mine = new Promise<void>((resolve) => (release = resolve));
  const last = (earlier ?? Promise.resolve()).then(() => mine);
  writers.set(target, last);
  last.then(() => writers.get(target) === last && writers.delete(target));
  await earlier;
  try {
    return await openTemporary(target, release, known);
  } catch (error) {
    release();
    throw error;
  }
}

/** Whether the file still holds what it held. That is read only where the system tells of a change. */
async function isSame(file: FileHandle, version: FileVersion): Promise<boolean> {
  const { ino, mtimeMs, size } = await file.stat();
  if (ino === version.ino && mtimeMs === version.mtimeMs) return true;
  if (size !== version.content.reduce((sum, [, length]) => sum + length, 0)) return false;
  if ((await compareStretches(file, version.content)).includes(null)) return false;
  Object.assign(version, { ino, mtimeMs });
  return true;
}

/** The file, unless somebody has changed it. What is open stays as it is, whoever replaces it. */
async function openUntouched(file: string, version: FileVersion): Promise<FileHandle | null> {
  const handle = await fs.open(file, "r").catch(() => null);
  if (handle && (await isSame(handle, version))) return handle;
  await handle?.close();
  return null;
}

/** On a slow disk somebody else may have saved while the new file was written. The next save then asks about it. */
async function refuseChanged(file: string, version: FileVersion): Promise<void> {
  const handle = await openUntouched(file, version);
  await handle?.close();
  if (handle || !(await fs.stat(file).catch(() => null))) return;
  throw Object.assign(new Error("The file was changed while it was saved"), { code: "EBUSY" });
}

/** For each stretch that a file is said to hold, those that a stream can take over; null when it does not hold it. */
export async function findStretches(
  file: string,
  version: FileVersion,
  said: readonly Stretch[],
): Promise<(Stretch[] | null)[]> {
  const handle = await openUntouched(file, version);
  if (!handle) return said.map(() => null);
  try {
    const { size } = await handle.stat();
    // Said of another file, such as the one that a new project begins with.
    if (said.some(([start, length]) => start + length > size)) return said.map(() => null);
    return await compareStretches(handle, said);
  } finally {
    await handle.close();
  }
}

async function openTemporary(target: string, release: () => void, known: KnownFile): Promise<WriteStream> {
  const folder = path.dirname(target);
  await removeUnfinished(folder);
  const temporary = path.join(folder, temporaryName(path.basename(target).slice(0, 60)));
  const mode = await fs.stat(target).then(
    (stat) => stat.mode & 0o7777,
    () => null,
  );
  // Moving a file over another asks only the folder; a file that its owner protected is to stay.
  if (mode !== null) await fs.access(target, fs.constants.W_OK);
  const forget = await noteTemporary(temporary);
  const handle: FileHandle = await fs.open(temporary, "wx+", 0o666).catch(async (error) => {
    await forget();
    throw error;
  });
  const old = known.version ? await openUntouched(target, known.version) : null;
  const written = new CheckedFile(handle, old);
  const steps: Promise<unknown>[] = [];
  let state: "open" | "done" | "failed" = "open";
  let failure: unknown;

  const discard = async (reason: unknown) => {
    state = "failed";
    failure = reason;
    await written.settle();
    await old?.close().catch(() => {});
    await handle.close().catch(() => {});
    await fs.rm(temporary, { force: true }).catch(() => {});
    await forget();
    release();
  };
  /** The first error is that of all later steps too. */
  const step = <T>(work: () => Promise<T>): Promise<T> => {
    const result = (async () => {
      if (state === "done") throw new Error("The file is already closed");
      try {
        if (state === "open") return await work();
      } catch (error) {
        if (state === "open") await discard(error);
      }
      throw failure;
    })();
    steps.push(result);
    return result;
  };

  return {
    isUntouched: old !== null,
    isForeign: known.version !== undefined && old === null && mode !== null,
    write: (bytes, parts = [bytes.length]) => step(() => written.write(bytes, parts)),
    close: () =>
      step(async () => {
        if (mode !== null) await handle.chmod(mode);
        await written.finish();
        await handle.close();
        if (known.version) await refuseChanged(target, known.version);
        // As long as it is open, the old file need not be cleared away. Windows replaces no file that is open.
        if (process.platform === "win32") await old?.close();
        await fs.rename(temporary, target);
        await syncFolder(folder);
        await forget();
        state = "done";
        // Only now: some disks set the time when the file is closed.
        const stat = await fs.stat(target).catch(() => null);
        known.version = stat ? { ino: stat.ino, mtimeMs: stat.mtimeMs, content: written.content } : undefined;
        release();
        void old?.close().catch(() => {});
      }),
    abort: async () => {
      await Promise.allSettled(steps);
      if (state === "open") await discard(new Error("Writing was aborted"));
    },
  };
}

/** A link keeps pointing to its file, also to one that does not exist yet. */
async function resolveLink(file: string): Promise<string> {
  let target = file;
  for (let depth = 0; depth < 40; depth++) {
    const next = await fs.readlink(target).catch(() => null);
    if (next === null) break;
    target = path.resolve(path.dirname(target), next);
  }
  const folder = await fs.realpath(path.dirname(target)).catch(() => path.dirname(target));
  return path.join(folder, path.basename(target));
}

/** Without it a power cut can undo the move. Not every system offers it. */
async function syncFolder(folder: string): Promise<void> {
  const handle = await fs.open(folder, "r").catch(() => null);
  await handle?.sync().catch(() => {});
  await handle?.close();
}
