import type { FileAttributes } from "./pack.ts";

/** Fields that may be too small for huge files, in the order in which their large values then stand behind the name. */
const SIZE = 24;
const PACKED_SIZE = 20;
const OFFSET = 42;

class Field {
  private readonly at: number;
  private readonly isLarge: boolean;

  constructor(
    private readonly view: DataView,
    record: number,
    field: number,
  ) {
    const isFull = (each: number) => view.getUint32(record + each, true) === 0xffffffff;
    this.isLarge = isFull(field);
    this.at = record + field;
    if (!this.isLarge) return;
    this.at = record + 46 + view.getUint16(record + 28, true);
    while (view.getUint16(this.at, true) !== 1) this.at += 4 + view.getUint16(this.at + 2, true);
    const fields = [SIZE, PACKED_SIZE, OFFSET];
    this.at += 4 + 8 * fields.slice(0, fields.indexOf(field)).filter(isFull).length;
  }

  get value(): number {
    return this.isLarge ? Number(this.view.getBigUint64(this.at, true)) : this.view.getUint32(this.at, true);
  }

  set value(value: number) {
    if (this.isLarge) this.view.setBigUint64(this.at, BigInt(value), true);
    else this.view.setUint32(this.at, value, true);
  }
}

export interface Entry extends FileAttributes {
  name: string;
  /** Of the record within the directory. */
  start: number;
  end: number;
  /** Of the file's first byte in the archive. */
  offset: Field;
  packedSize: number;
  size: number;
  crc: number;
  /** How it is packed: 0 for not at all, 8 for the usual way. */
  method: number;
  flags: number;
}

interface Directory {
  bytes: Uint8Array;
  /** In the archive. */
  offset: number;
  entries: Entry[];
  /** Length and text of the archive's comment. */
  comment: Uint8Array;
}

/** A copy of the directory, with its entries. Throws when it is not where it should be. */
export function readDirectory(archive: Uint8Array): Directory {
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
  // Not by "slice", which for the buffers of Node.js makes no copy.
  const bytes = new Uint8Array(archive.subarray(offset, end));
  const records = new DataView(bytes.buffer);
  const decoder = new TextDecoder();
  const entries: Entry[] = [];
  for (let start = 0; entries.length < count; ) {
    if (records.getUint32(start, true) !== 0x02014b50) throw new Error("The archive's directory is damaged.");
    const nameLength = records.getUint16(start + 28, true);
    const next = start + 46 + nameLength + records.getUint16(start + 30, true) + records.getUint16(start + 32, true);
    // Only archives that were made on Unix have one.
    const mode = records.getUint8(start + 5) === 3 ? records.getUint16(start + 40, true) : undefined;
    entries.push({
      name: decoder.decode(bytes.subarray(start + 46, start + 46 + nameLength)),
      start,
      end: next,
      offset: new Field(records, start, OFFSET),
      packedSize: new Field(records, start, PACKED_SIZE).value,
      size: new Field(records, start, SIZE).value,
      crc: records.getUint32(start + 16, true),
      method: records.getUint16(start + 10, true),
      flags: records.getUint16(start + 8, true),
      date: records.getUint32(start + 12, true),
      ...(mode !== undefined && { mode }),
    });
    start = next;
  }
  const size = entries.at(-1)?.end ?? 0;
  return { bytes: bytes.subarray(0, size), offset, entries, comment: archive.subarray(end + 20) };
}

/** What the archive holds of a file. Throws when there is no file. */
export function packedBytes(archive: Uint8Array, { offset: { value: offset }, packedSize }: Entry): Uint8Array {
  const header = new DataView(archive.buffer, archive.byteOffset + offset, 30);
  const start = offset + 30 + header.getUint16(26, true) + header.getUint16(28, true);
  if (header.getUint32(0, true) !== 0x04034b50 || start + packedSize > archive.length) {
    throw new Error("The archive's directory names a file that is not there.");
  }
  return archive.subarray(start, start + packedSize);
}
