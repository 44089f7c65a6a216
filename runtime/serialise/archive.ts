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
      return file.getData(new Uint8ArrayWriter(file.uncompressedSize), { checkCrc32: false });
    },
  };
}

/** Midnight of 14 March 2024 as archives store it, so that equal content gives equal bytes everywhere. */
const fixedDate = (((2024 - 1980) << 9) | (3 << 5) | 14) << 16;

/** Formats that are packed already; packing them again costs time and gains nothing. */
const packedFormats = /\.(png|jpe?g|gif|webp|mp3|ogg|m4a|flac|woff2?)$/i;

async function pack(files: ArchiveFiles, writable: WritableStream<Uint8Array>, level: number): Promise<void> {
  const writer = new ZipWriter(writable, {
    rawLastModDate: fixedDate,
    extendedTimestamp: false,
    msDosCompatible: true,
    zip64: false,
    level,
  });
  for (const [name, data] of files) {
    await writer.add(name, new Uint8ArrayReader(data), packedFormats.test(name) ? { level: 0 } : {});
  }
  await writer.close();
}

/** Packs the files in the given order. The pieces belong together one after another. Level 0 only stores. */
export async function packArchive(files: ArchiveFiles, level = 6): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  const writable = new WritableStream<Uint8Array>({
    write(piece) {
      pieces.push(piece as Uint8Array<ArrayBuffer>);
    },
  });
  await pack(files, writable, level);
  return pieces;
}

export function joinPieces(pieces: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return whole;
}
