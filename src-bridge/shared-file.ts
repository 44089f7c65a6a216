/**
 * Large arrays of bytes reach the main process through a file in the page's private storage, which both can read. A
 * request would copy them again and again on its way, and take three times as long.
 */

import { PLACE_SIZE } from "./wire.ts";

const PREFIX = "pq-bytes-";

/** Only workers may write to such a file directly. What earlier pages left behind is not locked, so it can go. */
const WORKER = `const open = async (name) => {
  const folder = await navigator.storage.getDirectory();
  for await (const old of folder.keys()) {
    if (old.startsWith("${PREFIX}")) await folder.removeEntry(old).catch(() => {});
  }
  const file = await folder.getFileHandle(name, { create: true });
  const access = await file.createSyncAccessHandle();
  onmessage = ({ data: { buffer, size, at } }) => {
    let isWritten = false;
    try {
      isWritten = access.write(new Uint8Array(buffer, 0, size), { at }) === size;
    } catch {}
    postMessage({ buffer, isWritten }, [buffer]);
  };
};
onmessage = ({ data: name }) => open(name).then(() => postMessage(""), (error) => postMessage(String(error)));`;

/** A file that is written takes its places in turn. After it, in milliseconds, their memory is for others. */
const KEPT_FOR = 1000;

interface Place {
  at: number;
  /** Travels to the worker and back. */
  buffer: ArrayBuffer | null;
}

interface Written {
  buffer: ArrayBuffer;
  isWritten: boolean;
}

export class SharedFile {
  private readonly free: Place[] = [];
  private count = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** The worker answers in the order of its messages. */
  private readonly answers: ((written: Written) => void)[] = [];

  private constructor(private readonly worker: Worker) {
    worker.onmessage = ({ data }) => this.answers.shift()!(data);
  }

  /** `locate` tells the main process the name of the file. Rejects where the browser has no such files. */
  static async open(locate: (name: string) => Promise<void>): Promise<SharedFile> {
    const name = PREFIX + crypto.randomUUID();
    const script = URL.createObjectURL(new Blob([WORKER], { type: "text/javascript" }));
    const worker = new Worker(script);
    try {
      await new Promise<void>((resolve, reject) => {
        worker.onmessage = ({ data: problem }) => (problem ? reject(new Error(problem)) : resolve());
        worker.onerror = reject;
        setTimeout(reject, 5000, new Error("The shared file does not open"));
        worker.postMessage(name);
      });
      await locate(name);
      return new SharedFile(worker);
    } catch (error) {
      worker.terminate();
      throw error;
    } finally {
      URL.revokeObjectURL(script);
    }
  }

  /** Writes the bytes and keeps them in their place until `take` has finished. False when they could not be written. */
  async lend(bytes: ArrayBuffer | Uint8Array, take: (at: number, size: number) => Promise<void>): Promise<boolean> {
    const size = bytes.byteLength;
    const place = this.free.pop() ?? { at: PLACE_SIZE * this.count++, buffer: null };
    const { at } = place;
    const buffer = place.buffer ?? new ArrayBuffer(PLACE_SIZE);
    new Uint8Array(buffer).set(bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes));
    const written = await new Promise<Written>((resolve) => {
      this.answers.push(resolve);
      this.worker.postMessage({ buffer, size, at }, [buffer]);
    });
    place.buffer = written.buffer;
    try {
      if (written.isWritten) await take(at, size);
    } finally {
      this.free.push(place);
      clearTimeout(this.timer);
      this.timer = setTimeout(() => {
        for (const rest of this.free) rest.buffer = null;
      }, KEPT_FOR);
    }
    return written.isWritten;
  }
}
