import { crc32 } from "./crc32.ts";

/**
 * Writes archives. The bytes of files that are only stored go into the result as they are, so that a large project is
 * neither copied nor summed up anew at each save.
 */

export type ArchiveFiles = Iterable<readonly [name: string, data: Uint8Array]>;

/** Formats that are packed already; packing them again costs time and gains nothing. */
const packedFormats = /\.(png|jpe?g|gif|webp|mp3|ogg|m4a|flac|woff2?)$/i;

const sampleSize = 1 << 14;

async function deflate(data: Uint8Array): Promise<Uint8Array> {
  const source = new Blob([data as Uint8Array<ArrayBuffer>]).stream();
  return new Uint8Array(await new Response(source.pipeThrough(new CompressionStream("deflate-raw"))).arrayBuffer());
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
}
const known = new WeakMap<Uint8Array, Known>();

function knownOf(data: Uint8Array): Known {
  const found = known.get(data) ?? { crc: crc32(data) };
  known.set(data, found);
  return found;
}

/** Midnight of 14 March 2024 as archives store it, so that equal content gives equal bytes everywhere. */
const fixedDate = (((2024 - 1980) << 9) | (3 << 5) | 14) << 16;

interface Entry {
  name: Uint8Array;
  isPacked: boolean;
  crc: number;
  packedSize: number;
  size: number;
  offset: number;
}

/** The fields that stand alike before a file and in the directory at the end. */
function writeFields(view: DataView, at: number, { name, isPacked, crc, packedSize, size }: Entry): void {
  view.setUint16(at, 20, true);
  // Names are UTF-8.
  view.setUint16(at + 2, 0x0800, true);
  view.setUint16(at + 4, isPacked ? 8 : 0, true);
  view.setUint32(at + 6, fixedDate, true);
  view.setUint32(at + 10, crc, true);
  view.setUint32(at + 14, packedSize, true);
  view.setUint32(at + 18, size, true);
  view.setUint16(at + 22, name.length, true);
}

function localHeader(entry: Entry): Uint8Array {
  const header = new Uint8Array(30 + entry.name.length);
  const view = new DataView(header.buffer);
  view.setUint32(0, 0x04034b50, true);
  writeFields(view, 4, entry);
  header.set(entry.name, 30);
  return header;
}

function directoryRecord(entry: Entry): Uint8Array {
  const record = new Uint8Array(46 + entry.name.length);
  const view = new DataView(record.buffer);
  view.setUint32(0, 0x02014b50, true);
  view.setUint16(4, 20, true);
  writeFields(view, 6, entry);
  view.setUint32(42, entry.offset, true);
  record.set(entry.name, 46);
  return record;
}

function directoryEnd(count: number, size: number, offset: number): Uint8Array {
  const end = new Uint8Array(22);
  const view = new DataView(end.buffer);
  view.setUint32(0, 0x06054b50, true);
  view.setUint16(8, count, true);
  view.setUint16(10, count, true);
  view.setUint32(12, size, true);
  view.setUint32(16, offset, true);
  return end;
}

const lengthOf = (pieces: readonly Uint8Array[]): number => pieces.reduce((length, piece) => length + piece.length, 0);

/** Puts the files into an archive in the given order. The pieces belong together one after another. */
export async function packArchive(files: ArchiveFiles, isPacking = true): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces: Uint8Array[] = [];
  const entries: Entry[] = [];
  let offset = 0;
  for (const [name, data] of files) {
    const facts = knownOf(data);
    const isPacked = isPacking && (facts.isWorthPacking ??= await isWorthPacking(name, data));
    const content = isPacked ? await deflate(data) : data;
    const entry: Entry = {
      name: new TextEncoder().encode(name),
      isPacked,
      crc: facts.crc,
      packedSize: content.length,
      size: data.length,
      offset,
    };
    const header = localHeader(entry);
    entries.push(entry);
    pieces.push(header, content);
    offset += header.length + content.length;
  }
  const directory = entries.map(directoryRecord);
  pieces.push(...directory, directoryEnd(entries.length, lengthOf(directory), offset));
  return pieces as Uint8Array<ArrayBuffer>[];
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
