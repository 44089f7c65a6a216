import {
  configure,
  type FileEntry,
  Uint8ArrayReader,
  Uint8ArrayWriter,
  ZipReader,
} from "@zip.js/zip.js/lib/zip-core-native.js";

import { checkArchive } from "./bounds.ts";
import { type PackedFile, packFile } from "./pack.ts";

// The platform's own streams unpack beside the page; workers would only copy the bytes once more.
configure({ useWebWorkers: false });

export interface Archive {
  readonly names: readonly string[];
  /** By full name, else by the name behind the last slash, since some programs pack a folder; null when absent. */
  read(name: string): Promise<Uint8Array | null>;
}

const isMainFile = (name: string): boolean => /(^|\/)(project|sprite)\.json$/.test(name);

/** The file that describes the project or sprite. */
export const mainFileOf = ({ names }: Archive): string | undefined => names.find(isMainFile);

const baseName = (name: string): string => name.slice(name.lastIndexOf("/") + 1);

export function isArchive(data: Uint8Array): boolean {
  return data[0] === 0x50 && data[1] === 0x4b && (data[2] === 3 || data[2] === 5 || data[2] === 7);
}

/** What the archive holds of a file, packed or not; null when that is not plain to see. */
function packedContent(archive: Uint8Array, { compressedSize, encrypted, offset }: FileEntry): Uint8Array | null {
  const header = new DataView(archive.buffer, archive.byteOffset, archive.byteLength);
  const isHeader = offset + 30 <= archive.length && header.getUint32(offset, true) === 0x04034b50;
  if (encrypted || !isHeader) return null;
  const start = offset + 30 + header.getUint16(offset + 26, true) + header.getUint16(offset + 28, true);
  return start + compressedSize <= archive.length ? archive.subarray(start, start + compressedSize) : null;
}

async function readDirectory(data: Uint8Array): Promise<FileEntry[]> {
  const reader = new ZipReader(new Uint8ArrayReader(data), { strictness: "tolerant", filenameValidation: "tolerant" });
  return (await reader.getEntries()).filter((entry): entry is FileEntry => !entry.directory);
}

const unpack = (file: FileEntry): Promise<Uint8Array> =>
  file.getData(new Uint8ArrayWriter(file.uncompressedSize), { checkCrc32: false });

/** The files as they lie in an archive, to be put into another one. They share its bytes. */
export async function packedFilesOf(data: Uint8Array): Promise<Map<string, PackedFile>> {
  const files = new Map<string, PackedFile>();
  for (const file of await readDirectory(data)) {
    const { compressionMethod, externalFileAttributes, filename, rawLastModDate, signature, uncompressedSize } = file;
    const attributes = {
      date: Number(rawLastModDate),
      ...(file.versionMadeBy >> 8 === 3 && { mode: externalFileAttributes >>> 16 }),
    };
    const content = compressionMethod === 0 || compressionMethod === 8 ? packedContent(data, file) : null;
    files.set(filename, {
      ...(content && signature !== undefined
        ? { isPacked: compressionMethod === 8, crc: signature, size: uncompressedSize, pieces: [content] }
        : await packFile(filename, await unpack(file))),
      ...attributes,
    });
  }
  return files;
}

/** Opens a zip archive without unpacking it. Rejects when its directory cannot be read or promises too much. */
export async function openArchive(data: Uint8Array): Promise<Archive> {
  const files = await readDirectory(data);
  const sizes = files.map(({ uncompressedSize }) => uncompressedSize);
  checkArchive(data.length, sizes, files.find(({ filename }) => isMainFile(filename))?.uncompressedSize ?? 0);
  const byName = new Map(files.map((file) => [file.filename, file]));
  const byBaseName = new Map(files.map((file) => [baseName(file.filename), file]));
  return {
    names: files.map(({ filename }) => filename),
    async read(name) {
      const file = byName.get(name) ?? byBaseName.get(baseName(name));
      if (!file) return null;
      const stored = file.compressionMethod === 0 ? packedContent(data, file) : null;
      return stored?.slice() ?? unpack(file);
    },
  };
}
