import { pause } from "../util/steps.ts";
import type { Aside } from "./aside.ts";
import { crc32, joinSums } from "./crc32.ts";
import { packLetters } from "./letters.ts";
import { directoryEnd, directoryRecord, localHeader, type WrittenEntry } from "./write-directory.ts";

/**
 * Writes archives. The bytes of files that are only stored go into the result as they are, so that a large project is
 * neither copied nor summed up anew at each save.
 */

export type ArchiveFiles = Iterable<readonly [name: string, data: Uint8Array]>;

/** Formats that are packed already; packing them again costs time and gains nothing. */
const packedFormats = /\.(png|jpe?g|gif|webp|mp3|ogg|m4a|flac|woff2?)$/i;

const sampleSize = 1 << 14;

/** Up to here nobody notices that the page stands still. */
const AT_ONCE = 1 << 17;

/** So many bytes of larger ones are packed or unpacked at a time. Each of these may become a thousand. */
const STREAMED = 1 << 16;

function* inSteps(pieces: readonly Uint8Array[]): Generator<Uint8Array> {
  for (const piece of pieces) {
    for (let at = 0; at < piece.length; at += STREAMED) yield piece.subarray(at, at + STREAMED);
  }
}

/** Lets the page go on between the steps. Written by hand: a blob would take the bytes to another process first. */
function streamOf(pieces: readonly Uint8Array[]): ReadableStream<Uint8Array<ArrayBuffer>> {
  const [first] = pieces as [Uint8Array<ArrayBuffer>];
  if (pieces.length === 1 && first.length <= AT_ONCE) return new Response(first).body!;
  const steps = inSteps(pieces);
  return new ReadableStream({
    async pull(controller) {
      await pause();
      const { done, value } = steps.next();
      if (done) controller.close();
      else controller.enqueue(value as Uint8Array<ArrayBuffer>);
    },
  });
}

async function deflate(data: Uint8Array): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  // Not by a response: the page would draw a frame before it tells that a small file is packed.
  const reader = streamOf([data]).pipeThrough(new CompressionStream("deflate-raw")).getReader();
  for (let part = await reader.read(); !part.done; part = await reader.read()) parts.push(part.value);
  return joinPieces(parts);
}

/** Unpacks bytes while the page goes on. Throws when there are more than `size`: they could fill the memory. */
async function* unpackParts(pieces: readonly Uint8Array[], size: number): AsyncGenerator<Uint8Array> {
  const reader = streamOf(pieces).pipeThrough(new DecompressionStream("deflate-raw")).getReader();
  let length = 0;
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    length += part.value.length;
    if (length > size) {
      void reader.cancel();
      throw new Error("A file of the archive is longer than promised.");
    }
    yield part.value;
  }
}

/** Rejects when the bytes do not come to `size`: a small archive could promise little and fill the memory. */
async function inflate(pieces: readonly Uint8Array[], size: number): Promise<Uint8Array> {
  const whole = new Uint8Array(size);
  let length = 0;
  for await (const part of unpackParts(pieces, size)) {
    whole.set(part, length);
    length += part.length;
  }
  if (length < size) throw new Error("A file of the archive is shorter than promised.");
  return whole;
}

/** Whether packing makes a file noticeably smaller; music hardly shrinks, speech does. */
async function isWorthPacking(name: string, data: Uint8Array): Promise<boolean> {
  if (packedFormats.test(name)) return false;
  if (data.length < 16 * sampleSize) return true;
  const middle = data.length >> 1;
  return (await deflate(data.subarray(middle, middle + sampleSize))).length < 0.85 * sampleSize;
}

/** What was found out about a file's bytes, which never change. */
interface Known {
  crc: number;
  isWorthPacking?: boolean;
  /** Packing a recorded sound again at each save would take seconds. */
  packed?: Uint8Array;
}
const known = new WeakMap<Uint8Array, Known>();
/** What packed bytes were made of. */
const unpacked = new WeakMap<Uint8Array, Uint8Array>();

function knownOf(data: Uint8Array): Known {
  const found = known.get(data) ?? { crc: crc32(data) };
  known.set(data, found);
  return found;
}

/** The check sum that an archive keeps of a file with these bytes. */
export const checkSumOf = (data: Uint8Array): number => knownOf(data).crc;

/** So many bytes are summed up at a time: a few milliseconds' work. */
const STEP = 1 << 23;

/** The same for bytes that nobody has summed up yet. The page goes on meanwhile. */
export async function findCheckSum(data: Uint8Array): Promise<number> {
  let crc = 0;
  for (let at = 0; at < data.length; at += STEP) {
    if (at > 0) await pause();
    crc = crc32(data.subarray(at, at + STEP), crc);
  }
  known.set(data, { crc });
  return crc;
}

export interface FileAttributes {
  /** As archives store it. */
  date?: number;
  /** Of Unix: whether the file may be executed, or is a link. */
  mode?: number;
}

export const lengthOf = (pieces: readonly Uint8Array[]): number =>
  pieces.reduce((length, piece) => length + piece.length, 0);

/** A file as it lies in an archive. */
export interface PackedFile extends FileAttributes {
  isPacked: boolean;
  crc: number;
  size: number;
  pieces: Uint8Array[];
  aside?: Aside;
}

/** One that readers can pass over: a value in a file of JSON, packed by itself. */
export interface PackedValue extends PackedFile {
  /** Check sum of the pieces. */
  sum: number;
}

export type PackedFiles = readonly (readonly [name: string, file: PackedFile])[];

export async function packFile(name: string, data: Uint8Array, isPacking = true): Promise<PackedFile> {
  const facts = knownOf(data);
  const isPacked = isPacking && (facts.isWorthPacking ??= await isWorthPacking(name, data));
  const piece = isPacked ? (facts.packed ??= await deflate(data)) : data;
  if (isPacked) unpacked.set(piece, data);
  return { isPacked, crc: facts.crc, size: data.length, pieces: [piece] };
}

/** The largest block of packed data that holds plain bytes. */
const blockSize = 0xffff;

/** A part of a value, ready for it and for later ones that have the same part. */
export interface ReadyPart {
  piece: Uint8Array;
  /** Check sum of the piece. */
  sum: number;
  /** Check sum of what was packed. */
  crc: number;
  size: number;
}

function packPlain(data: Uint8Array): ReadyPart {
  const piece = frame(data);
  return { piece, sum: crc32(piece), crc: crc32(data), size: data.length };
}

/** For letters of base64, in an even number. */
export function packPart(letters: Uint8Array): ReadyPart {
  const piece = packLetters(letters);
  return { piece, sum: crc32(piece), crc: crc32(letters), size: letters.length };
}

type Parts = AsyncIterable<Uint8Array | ReadyPart> | Iterable<Uint8Array | ReadyPart>;

/**
 * A value that serves again in another file. It comes in parts, so that the page goes on between them; plain bytes should
 * be few, since they are not packed.
 */
export async function packValue(parts: Parts): Promise<PackedValue> {
  const value: PackedValue = { isPacked: true, crc: 0, size: 0, sum: 0, pieces: [] };
  for await (const part of parts) {
    const { piece, sum, crc, size } = part instanceof Uint8Array ? packPlain(part) : part;
    value.pieces.push(piece);
    value.sum = joinSums(value.sum, sum, piece.length);
    value.crc = joinSums(value.crc, crc, size);
    value.size += size;
    await pause();
  }
  return value;
}

function frame(data: Uint8Array): Uint8Array {
  const blocks = new Uint8Array(data.length + 5 * Math.ceil(data.length / blockSize));
  const view = new DataView(blocks.buffer);
  for (let start = 0, at = 0; start < data.length; start += blockSize, at += 5 + blockSize) {
    const part = data.subarray(start, start + blockSize);
    view.setUint16(at + 1, part.length, true);
    view.setUint16(at + 3, ~part.length, true);
    blocks.set(part, at + 5);
  }
  return blocks;
}

/** For so few bytes it takes longer to pack them than to write them as they are. */
const SMALL = 1 << 15;

function frameEnd(data: Uint8Array): Uint8Array {
  const block = data.length > 0 ? frame(data) : new Uint8Array([0, 0, 0, 255, 255]);
  // It is the last one.
  block[0] = 1;
  return block;
}

/** A file with a value between its first bytes, which should be few, and the rest. */
export async function packAround(before: Uint8Array, value: PackedValue, rest: Uint8Array): Promise<PackedFile> {
  const start = packPlain(before);
  const { crc, size, sum } = value;
  return {
    isPacked: true,
    crc: crc32(rest, joinSums(start.crc, crc, size)),
    size: start.size + size + rest.length,
    pieces: [start.piece, ...value.pieces, rest.length < SMALL ? frameEnd(rest) : await deflate(rest)],
    aside: { at: start.size, size, crc, packedAt: start.piece.length, packedSize: lengthOf(value.pieces), sum },
  };
}

/** The text of a value alone, in parts: all of it may be too much for the memory. */
export const unpackValue = ({ pieces, size }: PackedValue): AsyncGenerator<Uint8Array> =>
  unpackParts([...pieces, frameEnd(new Uint8Array())], size);

/** What stands in place of a value that is passed over. */
const NOTHING = new TextEncoder().encode("null");

/**
 * Unpacks a file but for the value that was set aside in it. Gives null where the file does not hold what it promises:
 * other programs may have packed it anew.
 */
export async function unpackAround(file: PackedFile, aside: Aside): Promise<Uint8Array | null> {
  const { at, packedAt, packedSize } = aside;
  const packed = file.pieces.length === 1 ? file.pieces[0]! : joinPieces(file.pieces);
  const pieces = [packed.subarray(0, packedAt), frame(NOTHING), packed.subarray(packedAt + packedSize)];
  const size = file.size - aside.size + NOTHING.length;
  if (!(size >= at + NOTHING.length)) return null;
  const text = await inflate(pieces, size).catch(() => null);
  if (!text) return null;
  const crc = joinSums(crc32(text.subarray(0, at)), aside.crc, aside.size);
  return crc32(text.subarray(at + NOTHING.length), crc) === file.crc ? text : null;
}

/** What an archive holds from `offset` on, and the file's record in the directory. */
function placeFile(name: string, file: PackedFile, offset: number) {
  const { pieces: _, ...facts } = file;
  const packedSize = lengthOf(file.pieces);
  const entry: WrittenEntry = { ...facts, name: new TextEncoder().encode(name), packedSize, offset };
  return { pieces: [localHeader(entry), ...file.pieces], record: directoryRecord(entry) };
}

export async function packFiles(files: ArchiveFiles, isPacking = true): Promise<PackedFiles> {
  const packed: [string, PackedFile][] = [];
  for (const [name, data] of files) packed.push([name, await packFile(name, data, isPacking)]);
  return packed;
}

/** Puts the files into an archive in the given order. The pieces belong together one after another. */
export const packArchive = async (files: ArchiveFiles, isPacking = true): Promise<Uint8Array<ArrayBuffer>[]> =>
  placeFiles(await packFiles(files, isPacking));

/** The same for files that are packed already. */
export function placeFiles(files: Iterable<readonly [name: string, file: PackedFile]>): Uint8Array<ArrayBuffer>[] {
  const all: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const [name, file] of files) {
    const { pieces, record } = placeFile(name, file, offset);
    all.push(...pieces);
    directory.push(record);
    offset += lengthOf(pieces);
  }
  // As one, since who writes them to a file handles each piece by itself.
  all.push(joinPieces([...directory, directoryEnd(directory.length, lengthOf(directory), offset)]));
  return all as Uint8Array<ArrayBuffer>[];
}

export function joinPieces(pieces: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(lengthOf(pieces));
  let offset = 0;
  for (const piece of pieces) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return whole;
}

/** Packs a file that was only put into an archive, if that makes it noticeably smaller. */
export async function packStored(name: string, file: PackedFile): Promise<PackedFile> {
  if (file.isPacked || packedFormats.test(name)) return file;
  const data = joinPieces(file.pieces);
  return (await isWorthPacking(name, data)) ? { ...file, isPacked: true, pieces: [await deflate(data)] } : file;
}

/** A copy, also of bytes that were only stored. */
export async function unpackFile({ isPacked, pieces, size }: PackedFile): Promise<Uint8Array> {
  if (!isPacked) return joinPieces(pieces);
  const source = pieces.length === 1 && unpacked.get(pieces[0]!);
  return source ? source.slice() : inflate(pieces, size);
}
