import { webcrypto } from "node:crypto";
import fs, { type FileHandle } from "node:fs/promises";
import path from "node:path";
import { noteTemporary, removeUnfinished, temporaryName } from "./unfinished-files.ts";

export interface WriteStream {
  /** The target is still as an earlier stream has left it, so that its parts can be repeated. */
  readonly isUntouched: boolean;
  /** Gives the number by which the next stream can repeat this part. */
  write(bytes: Uint8Array): Promise<number>;
  /** Writes what the target holds as its part of that number, which is another one from now on. */
  repeat(part: number): Promise<number>;
  /** Moves the file over the target once the disk holds exactly the bytes received. */
  close(): Promise<FinishedFile>;
  /** Leaves the target as it was. Does nothing after a successful `close`. */
  abort(): Promise<void>;
}

/** A file as a stream has left it. */
export interface FinishedFile {
  ino: number;
  mtimeMs: number;
  parts: readonly Part[];
}

/** The last writer of each path. The next one waits for it. */
const writers = new Map<string, Promise<void>>();

/** The target is replaced whole or stays as it was. */
export async function writeFileAtomic(file: string, data: string | Uint8Array): Promise<void> {
  const stream = await openWriteStream(file);
  await stream.write(typeof data === "string" ? Buffer.from(data) : data);
  await stream.close();
}

/** `before` is how an earlier stream has left the file. */
export async function openWriteStream(file: string, before?: FinishedFile): Promise<WriteStream> {
  const target = await resolveLink(path.resolve(file));
  const earlier = writers.get(target);
  let release!: () => void;
  const mine = new Promise<void>((resolve) => (release = resolve));
  const last = (earlier ?? Promise.resolve()).then(() => mine);
  writers.set(target, last);
  last.then(() => writers.get(target) === last && writers.delete(target));
  await earlier;
  try {
    return await openTemporary(target, release, before);
  } catch (error) {
    release();
    throw error;
  }
}

/** The file, unless somebody has changed it. What is open stays as it is, whoever replaces it. */
async function openUntouched(file: string, { ino, mtimeMs }: FinishedFile): Promise<FileHandle | null> {
  const handle = await fs.open(file, "r").catch(() => null);
  const stat = await handle?.stat();
  if (stat?.ino === ino && stat.mtimeMs === mtimeMs) return handle;
  await handle?.close();
  return null;
}

async function openTemporary(target: string, release: () => void, before?: FinishedFile): Promise<WriteStream> {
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
  const handle: FileHandle = await fs.open(temporary, "wx", 0o666).catch(async (error) => {
    await forget();
    throw error;
  });
  const old = before ? await openUntouched(target, before) : null;
  const received: Part[] = [];
  let size = 0;
  let room = Buffer.alloc(0);
  let state: "open" | "done" | "failed" = "open";
  let failure: unknown;
  let queue = Promise.resolve();

  const discard = async () => {
    await old?.close().catch(() => {});
    await handle.close().catch(() => {});
    await fs.rm(temporary, { force: true }).catch(() => {});
    await forget();
    release();
  };
  // One step after another; the first error is that of all later steps too.
  const step = <T>(work: () => Promise<T>): Promise<T> => {
    const result = queue.then(async () => {
      if (state === "failed") throw failure;
      if (state === "done") throw new Error("The file is already closed");
      try {
        return await work();
      } catch (error) {
        state = "failed";
        failure = error;
        await discard();
        throw error;
      }
    });
    queue = result.then(
      () => {},
      () => {},
    );
    return result;
  };

  const append = async (bytes: Uint8Array, hash: Promise<string>): Promise<number> => {
    const number = received.push({ start: size, size: bytes.byteLength, hash });
    size += bytes.byteLength;
    for (let done = 0; done < bytes.byteLength; ) done += (await handle.write(bytes, done)).bytesWritten;
    return number - 1;
  };

  return {
    isUntouched: old !== null,
    write: (bytes) => step(() => append(bytes, hashOf(bytes))),
    repeat: (number) =>
      step(async () => {
        const part = before?.parts[number];
        if (!old || !part) throw new Error("The file has no such part");
        // Fresh memory for each part would take longer than copying it.
        if (room.length < part.size) room = Buffer.allocUnsafe(part.size);
        const bytes = room.subarray(0, part.size);
        await old.read(bytes, 0, part.size, part.start);
        // If these are not the bytes of then, the file will not be what it should, and does not replace the old one.
        return append(bytes, part.hash);
      }),
    close: () =>
      step(async () => {
        if (mode !== null) await handle.chmod(mode);
        const [isWhole] = await Promise.all([holds(temporary, size, received), handle.sync()]);
        if (!isWhole) throw new Error("The disk did not keep the file as it was written");
        const { ino, mtimeMs } = await handle.stat();
        await handle.close();
        // Some systems replace no file that is open.
        await old?.close();
        await fs.rename(temporary, target);
        await syncFolder(folder);
        await forget();
        state = "done";
        release();
        return { ino, mtimeMs, parts: received };
      }),
    abort: async () => {
      await queue;
      if (state !== "open") return;
      state = "failed";
      failure = new Error("Writing was aborted");
      await discard();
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

/** A part of the file as it was received. Parts are hashed on several processor cores at once. */
interface Part {
  start: number;
  size: number;
  hash: Promise<string>;
}

async function hashOf(bytes: Uint8Array): Promise<string> {
  return Buffer.from(await webcrypto.subtle.digest("SHA-512", bytes)).toString("hex");
}

/** Whether the file on the disk consists of exactly these parts. */
async function holds(file: string, size: number, parts: readonly Part[]): Promise<boolean> {
  const handle = await fs.open(file, "r");
  try {
    if ((await handle.stat()).size !== size) return false;
    const rest = [...parts];
    const check = async (): Promise<boolean> => {
      let room = Buffer.alloc(0);
      for (let part = rest.pop(); part; part = rest.pop()) {
        if (room.length < part.size) room = Buffer.allocUnsafe(part.size);
        const { bytesRead } = await handle.read(room, 0, part.size, part.start);
        if (bytesRead !== part.size) return false;
        if ((await hashOf(room.subarray(0, part.size))) !== (await part.hash)) return false;
      }
      return true;
    };
    return (await Promise.all([check(), check(), check(), check()])).every(Boolean);
  } finally {
    await handle.close();
  }
}

/** Without it a power cut can undo the move. Not every system offers it. */
async function syncFolder(folder: string): Promise<void> {
  const handle = await fs.open(folder, "r").catch(() => null);
  await handle?.sync().catch(() => {});
  await handle?.close();
}
