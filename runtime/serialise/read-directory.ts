import { type Aside, readAside } from "./aside.ts";
import type { FileAttributes } from "./pack.ts";

/** Fields that may be too small for huge files, in the order in which their large values then stand behind the name. */
const SIZE = 24;
const PACKED_SIZE = 20;
const OFFSET = 42;

/** The value of such a field in a record of the directory. */
function readField(view: DataView, record: number, field: number): number {
  const isFull = (each: number) => view.getUint32(record + each, true) === 0xffffffff;
  if (!isFull(field)) return view.getUint32(record + field, true);
  let at = record + 46 + view.getUint16(record + 28, true);
  while (view.getUint16(at, true) !== 1) at += 4 + view.getUint16(at + 2, true);
  const fields = [SIZE, PACKED_SIZE, OFFSET];
  at += 4 + 8 * fields.slice(0, fields.indexOf(field)).filter(isFull).length;
  return Number(view.getBigUint64(at, true));
}

export interface Entry extends FileAttributes {
  name: string;
  /** Of the file's first byte in the archive. */
  offset: number;
  packedSize: number;
  size: number;
  crc: number;
  /** How it is packed: 0 for not at all, 8 for the usual way. */
  method: number;
  flags: number;
  aside?: Aside;
}

/** Throws when the directory is not where it should be. */
export function readDirectory(archive: Uint8Array): Entry[] {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.length);
  let end = archive.length - 22;
  // No comment is longer.
  const first = Math.max(0, end - 0xffff);
  while (end >= first && view.getUint32(end, true) !== 0x06054b50) end--;
  if (end < first) throw new Error("The archive has no directory.");
  let count = view.getUint16(end + 10, true);
  let offset = view.getUint32(end + 16, true);
  if (end >= 20 && view.getUint32(end - 20, true) === 0x07064b50) {
    const large = Number(view.getBigUint64(end - 12, true));
    count = Number(view.getBigUint64(large + 32, true));
    offset = Number(view.getBigUint64(large + 48, true));
  }
  const decoder = new TextDecoder();
  const entries: Entry[] = [];
  while (entries.length < count) {
    if (view.getUint32(offset, true) !== 0x02014b50) throw new Error("The archive's directory is damaged.");
    const nameLength = view.getUint16(offset + 28, true);
    const next = offset + 46 + nameLength + view.getUint16(offset + 30, true);
    // Only archives that were made on Unix have one.
    const mode = view.getUint8(offset + 5) === 3 ? view.getUint16(offset + 40, true) : undefined;
    entries.push({
      name: decoder.decode(archive.subarray(offset + 46, offset + 46 + nameLength)),
      offset: readField(view, offset, OFFSET),
      packedSize: readField(view, offset, PACKED_SIZE),
      size: readField(view, offset, SIZE),
      crc: view.getUint32(offset + 16, true),
      method: view.getUint16(offset + 10, true),
      flags: view.getUint16(offset + 8, true),
      date: view.getUint32(offset + 12, true),
      aside: readAside(archive.subarray(offset + 46 + nameLength, next)),
      ...(mode !== undefined && { mode }),
    });
    offset = next + view.getUint16(offset + 32, true);
  }
  return entries;
}

/** What the archive holds of a file. Throws when there is no file. */
export function packedBytes(archive: Uint8Array, { offset, packedSize }: Entry): Uint8Array {
  const header = new DataView(archive.buffer, archive.byteOffset + offset, 30);
  const start = offset + 30 + header.getUint16(26, true) + header.getUint16(28, true);
  if (header.getUint32(0, true) !== 0x04034b50 || start + packedSize > archive.length) {
    throw new Error("The archive's directory names a file that is not there.");
  }
  return archive.subarray(start, start + packedSize);
}
