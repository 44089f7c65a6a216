import {
  configure,
  type FileEntry,
  Uint8ArrayReader,
  Uint8ArrayWriter,
  ZipReader,
} from "@zip.js/zip.js/lib/zip-core-native.js";
import type { ArchivedFile } from "./archive.ts";

// The platform's own streams unpack beside the page; workers would only copy the bytes once more.
configure({ useWebWorkers: false });

/** For archives that other programs made in their own ways, or that have suffered. Rejects when there is no reading one. */
export async function unusualFiles(data: Uint8Array): Promise<ArchivedFile[]> {
  const reader = new ZipReader(new Uint8ArrayReader(data), { strictness: "tolerant", filenameValidation: "tolerant" });
  const files = (await reader.getEntries()).filter((entry): entry is FileEntry => !entry.directory);
  return files.map((file) => ({
    name: file.filename,
    size: file.uncompressedSize,
    crc: file.signature ?? 0,
    attributes: {
      date: Number(file.rawLastModDate),
      ...(file.versionMadeBy >> 8 === 3 && { mode: file.externalFileAttributes >>> 16 }),
    },
    packed: null,
    unpack: () => file.getData(new Uint8ArrayWriter(file.uncompressedSize), { checkCrc32: false }),
  }));
}
