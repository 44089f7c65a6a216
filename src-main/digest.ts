import * as crypto from "node:crypto";
import * as fs from "node:fs";
import os from "node:os";
import { Worker } from "node:worker_threads";

/** Bytes, or a part of an open file. */
type Source = Uint8Array | { file: number; start: number; size: number };

/** Null when the file ends before the part does. Also runs in threads, so that it uses nothing but its arguments. */
function digest(source: Source, { createHash }: typeof crypto, { readSync }: typeof fs): string | null {
  const hash = createHash("sha512");
  if (source instanceof Uint8Array) return hash.update(source).digest("hex");
  const { file, start, size } = source;
  const room = Buffer.allocUnsafe(Math.min(size, 1 << 18));
  for (let done = 0; done < size; ) {
    const length = readSync(file, room, 0, Math.min(room.length, size - done), start + done);
    if (length === 0) return null;
    hash.update(room.subarray(0, length));
    done += length;
  }
  return hash.digest("hex");
}

const THREAD = `
const { parentPort } = require("node:worker_threads");
const digest = ${digest};
parentPort.on("message", (source) => {
  try {
    parentPort.postMessage({ result: digest(source, require("node:crypto"), require("node:fs")) });
  } catch (error) {
    parentPort.postMessage({ error });
  }
});`;

interface Answer {
  result: string | null;
  error?: Error;
}

interface Thread {
  worker: Worker;
  /** They are answered in turn. */
  waiting: { resolve(result: string | null): void; reject(error: Error): void }[];
}

const MOST = Math.max(1, Math.min(4, os.availableParallelism() - 1));
const threads: Thread[] = [];

function startThread(): Thread {
  const worker = new Worker(THREAD, { eval: true });
  const thread: Thread = { worker, waiting: [] };
  worker.on("message", ({ result, error }: Answer) => {
    const { resolve, reject } = thread.waiting.shift()!;
    if (thread.waiting.length === 0) worker.unref();
    if (error) reject(error);
    else resolve(result);
  });
  worker.on("error", (error) => {
    threads.splice(threads.indexOf(thread), 1);
    for (const { reject } of thread.waiting) reject(error);
  });
  threads.push(thread);
  return thread;
}

/** Up to here asking a thread takes longer than the work. */
const SMALL = 1 << 18;

async function digestOf(source: Source, size: number): Promise<string | null> {
  if (size <= SMALL) return digest(source, crypto, fs);
  const [least] = threads.toSorted((a, b) => a.waiting.length - b.waiting.length);
  const thread = least && (least.waiting.length === 0 || threads.length === MOST) ? least : startThread();
  return new Promise((resolve, reject) => {
    // Only while it works does it keep the process alive.
    thread.worker.ref();
    thread.waiting.push({ resolve, reject });
    thread.worker.postMessage(source);
  });
}

/** The bytes must stay until this resolves: those of a shared buffer are not copied. */
export const digestOfBytes = async (bytes: Uint8Array): Promise<string> => (await digestOf(bytes, bytes.length))!;

/** Null when the file ends before the part does. */
export const digestOfPart = (file: number, start: number, size: number): Promise<string | null> =>
  digestOf({ file, start, size }, size);
