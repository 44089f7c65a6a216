import {
  configure,
  type FileEntry,
  Uint8ArrayReader,
  Uint8ArrayWriter,
  ZipReader,
  ZipWriter,
} from "@zip.js/zip.js/lib/zip-core-native.js";

// The platform's own streams pack and unpack beside the page; workers would only copy the bytes once more.
configure({ useWebWorkers: false });

export type ArchiveFiles = Iterable<readonly [name: string, data: Uint8Array]>;

export interface Archive {
  readonly names: readonly string[];
  /** By full name, else by the name behind the last slash, since some programs pack a folder; null when absent. */
  read(name: string): Promise<Uint8Array | null>;
}

const baseName = (name: string): string => name.slice(name.lastIndexOf("/") + 1);

export function isArchive(data: Uint8Array): boolean {
  return data[0] === 0x50 && data[1] === 0x4b && (data[2] === 3 || data[2] === 5 || data[2] === 7);
}

/** The content of a file that was stored without packing, taken straight out of the archive. */
function storedContent(archive: Uint8Array, { compressionMethod, encrypted, offset, uncompressedSize }: FileEntry) {
  const header = new DataView(archive.buffer, archive.byteOffset, archive.byteLength);
  const isHeader = offset + 30 <= archive.length && header.getUint32(offset, true) === 0x04034b50;
  if (compressionMethod !== 0 || encrypted || !isHeader) return null;
  const start = offset + 30 + header.getUint16(offset + 26, true) + header.getUint16(offset + 28, true);
  return start + uncompressedSize <= archive.length ? archive.slice(start, start + uncompressedSize) : null;
}

/** Opens a zip archive without unpacking it. Rejects when its directory cannot be read. */
export async function openArchive(data: Uint8Array): Promise<Archive> {
  const reader = new ZipReader(new Uint8ArrayReader(data), { strictness: "tolerant", filenameValidation: "tolerant" });
  const files = (await reader.getEntries()).filter((entry): entry is FileEntry => !entry.directory);
  const byName = new Map(files.map((file) => [file.filename, file]));
  const byBaseName = new Map(files.map((file) => [baseName(file.filename), file]));
  return {
    names: files.map(({ filename }) => filename),
    async read(name) {
      const file = byName.get(name) ?? byBaseName.get(baseName(name));
      if (!file) return null;
      const stored = storedContent(data, file);
      if (stored) return stored;
      return file.getData(new Uint8ArrayWriter(file.uncompressedSize), { checkCrc32: false });
    },
  };
}

/** Midnight of 14 March 2024 as archives store it, so that equal content gives equal bytes everywhere. */
const fixedDate = (((2024 - 1980) << 9) | (3 << 5) | 14) << 16;

/** Formats that are packed already; packing them again costs time and gains nothing. */
const packedFormats = /\.(png|jpe?g|gif|webp|mp3|ogg|m4a|flac|woff2?)$/i;

const sampleSize = 1 << 14;

/** Whether packing makes a file noticeably smaller; music hardly shrinks, speech does. */
async function isWorthPacking(name: string, data: Uint8Array): Promise<boolean> {
  if (packedFormats.test(name)) return false;
  if (data.length < 16 * sampleSize) return true;
  const middle = data.length >> 1;
  const sample = new Blob([data.subarray(middle, middle + sampleSize) as Uint8Array<ArrayBuffer>]);
  const packed = await new Response(sample.stream().pipeThrough(new CompressionStream("deflate-raw"))).arrayBuffer();
  return packed.byteLength < 0.85 * sampleSize;
}

const lengthOf = (pieces: readonly Uint8Array[]): number => pieces.reduce((length, piece) => length + piece.length, 0);

/** Packs the files in the given order. The pieces belong together one after another. Level 0 only stores. */
export async function packArchive(files: ArchiveFiles, level = 6): Promise<Uint8Array<ArrayBuffer>[]> {
  let fresh: Uint8Array[] = [];
  const writable = new WritableStream<Uint8Array>({
    write(piece) {
      fresh.push(piece);
    },
  });
  const writer = new ZipWriter(writable, {
    rawLastModDate: fixedDate,
    extendedTimestamp: false,
    msDosCompatible: true,
    zip64: false,
  });
  const pieces: Uint8Array[] = [];
  for (const [name, data] of files) {
    const isPacked = level > 0 && (await isWorthPacking(name, data));
    await writer.add(name, new Uint8ArrayReader(data), { level: isPacked ? level : 0 });
    // Header, content, check sum: the library copies what it stores. The given bytes take the copy's place, so that
    // a large project is not in memory once more.
    if (!isPacked && lengthOf(fresh.slice(1, -1)) === data.length) fresh.splice(1, fresh.length - 2, data);
    pieces.push(...fresh);
    fresh = [];
  }
  await writer.close();
  return [...pieces, ...fresh] as Uint8Array<ArrayBuffer>[];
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
