import { directoryEnd, joinPieces, lengthOf, type PackedFile, placeFile } from "./pack.ts";

/** Where an offset stands in a record of the directory: in its own field, or among the large values behind the name. */
function placeOfOffset(view: DataView, record: number): { at: number; isLarge: boolean } {
  const isFull = (field: number) => view.getUint32(record + field, true) === 0xffffffff;
  if (!isFull(42)) return { at: record + 42, isLarge: false };
  let at = record + 46 + view.getUint16(record + 28, true);
  while (view.getUint16(at, true) !== 1) at += 4 + view.getUint16(at + 2, true);
  // The sizes come first, if they are there.
  return { at: at + 4 + (isFull(24) ? 8 : 0) + (isFull(20) ? 8 : 0), isLarge: true };
}

interface Entry {
  name: string;
  /** Of the record within the directory. */
  start: number;
  end: number;
  /** Of the file's first byte in the archive. */
  offset: number;
  moveTo(offset: number): void;
}

interface Directory {
  bytes: Uint8Array;
  /** In the archive. */
  offset: number;
  entries: Entry[];
  /** Length and text of the archive's comment. */
  comment: Uint8Array;
}

/** A copy of the directory, with its entries. */
function readDirectory(archive: Uint8Array): Directory {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.length);
  let end = archive.length - 22;
  while (end >= 0 && view.getUint32(end, true) !== 0x06054b50) end--;
  if (end < 0) throw new Error("The archive has no directory.");
  let count = view.getUint16(end + 10, true);
  let offset = view.getUint32(end + 16, true);
  if (end >= 20 && view.getUint32(end - 20, true) === 0x07064b50) {
    const large = Number(view.getBigUint64(end - 12, true));
    count = Number(view.getBigUint64(large + 32, true));
    offset = Number(view.getBigUint64(large + 48, true));
  }
  const bytes = archive.slice(offset, end);
  const records = new DataView(bytes.buffer);
  const entries: Entry[] = [];
  for (let start = 0; entries.length < count; ) {
    if (records.getUint32(start, true) !== 0x02014b50) throw new Error("The archive's directory is damaged.");
    const nameLength = records.getUint16(start + 28, true);
    const next = start + 46 + nameLength + records.getUint16(start + 30, true) + records.getUint16(start + 32, true);
    const { at, isLarge } = placeOfOffset(records, start);
    entries.push({
      name: new TextDecoder().decode(bytes.subarray(start + 46, start + 46 + nameLength)),
      start,
      end: next,
      offset: isLarge ? Number(records.getBigUint64(at, true)) : records.getUint32(at, true),
      moveTo: (place) => (isLarge ? records.setBigUint64(at, BigInt(place), true) : records.setUint32(at, place, true)),
    });
    start = next;
  }
  const size = entries.at(-1)?.end ?? 0;
  return { bytes: bytes.subarray(0, size), offset, entries, comment: archive.subarray(end + 20) };
}

/**
 * Gives a file of an archive another content, and null when there is no such file. All others stay as they lie. The new
 * content comes last, so that they only move towards the start and their places still fit into their fields.
 */
export function replaceFile(archive: Uint8Array, name: string, file: PackedFile): Uint8Array<ArrayBuffer>[] | null {
  const { bytes, offset, entries, comment } = readDirectory(archive);
  const old = entries.findLast((entry) => entry.name === name);
  if (!old) return null;
  const later = entries.filter((entry) => entry.offset > old.offset);
  // Up to the next file, since more may follow than the content, as a check sum that was not known before.
  const next = later.reduce((nearest, entry) => Math.min(nearest, entry.offset), offset);
  const gap = next - old.offset;
  for (const entry of later) entry.moveTo(entry.offset - gap);
  const place = offset - gap;
  const { pieces, record } = placeFile(name, file, place);
  const directory = joinPieces([bytes.subarray(0, old.start), record, bytes.subarray(old.end)]);
  const end = directoryEnd(entries.length, directory.length, place + lengthOf(pieces));
  return [
    archive.subarray(0, old.offset),
    archive.subarray(next, offset),
    ...pieces,
    joinPieces([directory, end.subarray(0, -2), comment]),
  ] as Uint8Array<ArrayBuffer>[];
}
