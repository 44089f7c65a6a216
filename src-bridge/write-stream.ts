import { call } from "./common.ts";
import type {
  FileContent,
  FileId,
  KeptFile,
  OpenedStream,
  StoredPiece,
  StreamPart,
  Stretch,
  WriteStream,
} from "./types.ts";
import { PLACE_SIZE, STRETCH_SIZE } from "./wire.ts";

/** How many messages are on their way at a time: while one is written, the next ones already travel. */
const UNDER_WAY = 3;
/** Pieces of fewer bytes are sent anew for each file: that takes less time than finding them in the old one. */
const SMALL = 1 << 14;

/** The stretches that together hold a piece. */
type Place = Stretch[];

/** What this page knows of its files, which is true of those that nobody else has changed. */
const places = new Map<FileId, WeakMap<Uint8Array, Place>>();

/** New bytes or a stretch of the old file, and which stretch of the piece's place it becomes. */
interface Part {
  content: Uint8Array | Stretch;
  place: Place;
  index: number;
}

/** What this page knew of the file need not be true of what it reads now. */
export function getFile(id: FileId): Promise<FileContent> {
  places.delete(id);
  return call("getFile", id);
}

/** What is being found out about files. */
const searches = new Map<FileId, Promise<void>>();
/** In milliseconds. After that, sending everything is faster. */
const LONGEST_WAIT = 1000;

export async function findPieces(id: FileId, said: readonly StoredPiece[]): Promise<void> {
  const known = places.get(id) ?? new WeakMap<Uint8Array, Place>();
  places.set(id, known);
  const stretches = said.map(({ data, start, sum }): Stretch => [start, data.length, sum]);
  const search = call<(Place | null)[]>("findStretches", id, stretches).then((found) => {
    for (const [i, place] of found.entries()) if (place) known.set(said[i]!.data, place);
  });
  searches.set(id, search);
  await search.finally(() => searches.get(id) === search && searches.delete(id));
}

export async function startWriteStream(id: FileId): Promise<WriteStream | KeptFile> {
  const tooLate = new Promise<void>((resolve) => setTimeout(resolve, LONGEST_WAIT));
  await Promise.race([searches.get(id), tooLate]).catch(() => {});
  const known = places.get(id);
  // After a failure the file is written whole.
  places.delete(id);
  const opened = await call<OpenedStream | KeptFile>("openWriteStream", id);
  if (typeof opened === "string") return opened;
  const { stream, isUntouched } = opened;
  const before = (isUntouched && known) || new WeakMap<Uint8Array, Place>();
  const now = new WeakMap<Uint8Array, Place>();
  const underWay: Promise<void>[] = [];
  let turn: Promise<void> = Promise.resolve();

  const partsOf = (piece: Uint8Array): Part[] => {
    const place: Place = [];
    if (piece.length >= SMALL) now.set(piece, place);
    return (before.get(piece) ?? split(piece)).map((content, index) => ({ content, place, index }));
  };

  const write = async (message: readonly Part[]) => {
    const added = message.flatMap(({ content }) => (content instanceof Uint8Array ? content : []));
    const parts = message.map(({ content }): StreamPart => (content instanceof Uint8Array ? content.length : content));
    const stretches = await call<Stretch[]>("writeParts", stream, join(added), parts);
    for (const [i, { place, index }] of message.entries()) place[index] = stretches[i]!;
  };

  const send = async (message: readonly Part[]) => {
    const sent = write(message);
    sent.catch(() => {});
    underWay.push(sent);
    if (underWay.length >= UNDER_WAY) await underWay.shift();
  };

  const sendAll = async (pieces: readonly Uint8Array[]) => {
    let message: Part[] = [];
    let size = 0;
    for (const part of pieces.flatMap(partsOf)) {
      const { content } = part;
      const length = content instanceof Uint8Array ? content.length : content[1];
      if (size + length > PLACE_SIZE) {
        await send(message);
        message = [];
        size = 0;
      }
      message.push(part);
      size += length;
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
  } satisfies WriteStream);
}

function split(piece: Uint8Array): Uint8Array[] {
  const count = Math.ceil(piece.length / STRETCH_SIZE);
  return Array.from({ length: count }, (_, i) => piece.subarray(i * STRETCH_SIZE, (i + 1) * STRETCH_SIZE));
}

function join(pieces: readonly Uint8Array[]): Uint8Array {
  const size = pieces.reduce((sum, { length }) => sum + length, 0);
  const [first, ...others] = pieces;
  if (first) {
    // Parts of one piece lie together already.
    let end = first.byteOffset + first.length;
    const areTogether = others.every(({ buffer, byteOffset, length }) => {
      const isNext = buffer === first.buffer && byteOffset === end;
      end += length;
      return isNext;
    });
    if (areTogether) return new Uint8Array(first.buffer, first.byteOffset, size);
  }
  const whole = new Uint8Array(size);
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}
