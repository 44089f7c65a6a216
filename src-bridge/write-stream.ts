import { call } from "./common.ts";
import type { FileId, OpenedStream, WriteStream } from "./types.ts";
import { PLACE_SIZE } from "./wire.ts";

/** How many parts are on their way at a time: while one is written, the next ones already travel. */
const UNDER_WAY = 3;

/** For bytes that never change: the parts of a file in which they were when this page has last written it. */
const lasting = new Map<FileId, WeakMap<Uint8Array, number[]>>();

export async function startWriteStream(id: FileId): Promise<WriteStream> {
  const { stream, isUntouched } = await call<OpenedStream>("openWriteStream", id);
  const before = isUntouched ? lasting.get(id) : undefined;
  const known = new WeakMap<Uint8Array, number[]>();
  const underWay: Promise<unknown>[] = [];
  let lastSent: Promise<unknown> = Promise.resolve();

  const send = async (
    bytes: Uint8Array,
    old: number[] | undefined,
    turn: Promise<unknown>,
    parts: Promise<number>[],
  ) => {
    await turn;
    for (let start = 0; start < bytes.length; start += PLACE_SIZE) {
      const part = old
        ? call<number>("repeatPart", stream, old[parts.length])
        : call<number>("writeBytes", stream, bytes.subarray(start, start + PLACE_SIZE));
      part.catch(() => {});
      parts.push(part);
      underWay.push(part);
      if (underWay.length >= UNDER_WAY) await underWay.shift();
    }
  };

  return Object.freeze({
    async write(bytes: ArrayBuffer | Uint8Array, isLasting = false) {
      const parts: Promise<number>[] = [];
      const all = bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
      const sent = send(all, isLasting ? before?.get(all) : undefined, lastSent, parts);
      lastSent = sent.catch(() => {});
      await sent;
      const numbers = await Promise.all(parts);
      if (isLasting) known.set(all, numbers);
    },
    async close() {
      await call("closeWriteStream", stream);
      lasting.set(id, known);
    },
    abort: () => call<void>("abortWriteStream", stream),
  });
}
