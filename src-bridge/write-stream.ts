import { call } from "./common.ts";
import type { FileId, OpenedStream, StreamPart, WriteStream } from "./types.ts";
import { namedByContent, PLACE_SIZE } from "./wire.ts";

/** How many messages are on their way at a time: while one is written, the next ones already travel. */
const UNDER_WAY = 3;
/** Pieces of so few bytes are made anew for each file. */
const TINY = 1 << 10;

/** By which parts a file holds its pieces since this page has last written it; tiny ones are known by their content. */
interface Places {
  large: WeakMap<Uint8Array, number[]>;
  tiny: Map<string, number[]>;
}
const places = new Map<FileId, Places>();

export async function startWriteStream(id: FileId): Promise<WriteStream> {
  const { stream, isUntouched } = await call<OpenedStream>("openWriteStream", id);
  const before = isUntouched ? places.get(id) : undefined;
  const now: Places = { large: new WeakMap(), tiny: new Map() };
  const underWay: Promise<void>[] = [];
  let count = 0;
  let turn: Promise<void> = Promise.resolve();

  /** What the file gets for a piece. */
  const partsOf = (piece: Uint8Array): StreamPart[] => {
    const content = piece.length <= TINY ? namedByContent(piece) : null;
    const old = content === null ? before?.large.get(piece) : before?.tiny.get(content);
    const parts = old?.map((part): StreamPart => [part, part]) ?? split(piece);
    const numbers = parts.map(() => count++);
    if (content === null) now.large.set(piece, numbers);
    else now.tiny.set(content, numbers);
    return parts;
  };

  const send = async (parts: StreamPart[]) => {
    const sent = call<void>("writeParts", stream, parts);
    sent.catch(() => {});
    underWay.push(sent);
    if (underWay.length >= UNDER_WAY) await underWay.shift();
  };

  const sendAll = async (pieces: readonly Uint8Array[]) => {
    let message: StreamPart[] = [];
    let size = 0;
    for (const part of pieces.flatMap(partsOf)) {
      const last = message.at(-1);
      // What lies together in the file is taken over together.
      if (Array.isArray(part) && Array.isArray(last) && last[1] === part[0] - 1) last[1] = part[1];
      else message.push(part);
      if (part instanceof Uint8Array) size += part.length;
      if (size < PLACE_SIZE) continue;
      await send(message);
      message = [];
      size = 0;
    }
    await send(message);
    await Promise.all(underWay);
  };

  return Object.freeze({
    write(data: ArrayBuffer | Uint8Array | readonly Uint8Array[]) {
      // Single bytes may change later, so that their array must not be known again.
      const single = data instanceof ArrayBuffer ? new Uint8Array(data) : data instanceof Uint8Array && data.subarray();
      const sent = turn.then(() => sendAll(single ? [single] : (data as readonly Uint8Array[])));
      turn = sent.catch(() => {});
      return sent;
    },
    async close() {
      await call("closeWriteStream", stream);
      places.set(id, now);
    },
    abort: () => call<void>("abortWriteStream", stream),
  });
}

function split(piece: Uint8Array): Uint8Array[] {
  const count = Math.ceil(piece.length / PLACE_SIZE);
  return Array.from({ length: count }, (_, i) => piece.subarray(i * PLACE_SIZE, (i + 1) * PLACE_SIZE));
}
