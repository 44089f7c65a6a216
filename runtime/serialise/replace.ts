import { directoryEnd, inflate, joinPieces, lengthOf, type PackedFile, placeFile } from "./pack.ts";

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

interface Entry {
  name: string;
  /** Of the record within the directory. */
  start: number;
  end: number;
  /** Of the file's first byte in the archive. */
  offset: Field;
  packedSize: number;
  isPacked: boolean;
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
    entries.push({
      name: new TextDecoder().decode(bytes.subarray(start + 46, start + 46 + nameLength)),
      start,
      end: next,
      offset: new Field(records, start, OFFSET),
      packedSize: new Field(records, start, PACKED_SIZE).value,
      isPacked: records.getUint16(start + 10, true) !== 0,
    });
    start = next;
  }
  const size = entries.at(-1)?.end ?? 0;
  return { bytes: bytes.subarray(0, size), offset, entries, comment: archive.subarray(end + 20) };
}

async function readContent(archive: Uint8Array, { isPacked, offset, packedSize }: Entry): Promise<Uint8Array> {
  const header = new DataView(archive.buffer, archive.byteOffset + offset.value);
  const start = offset.value + 30 + header.getUint16(26, true) + header.getUint16(28, true);
  const data = archive.subarray(start, start + packedSize);
  return isPacked ? inflate(data) : data;
}

/**
 * Gives a file of an archive another content, which `change` makes of the old one, and null when there is no such file.
 * All others stay as they lie. The new content comes last, so that they only move towards the start and their places
 * still fit into their fields.
 */
export async function replaceFile(
  archive: Uint8Array,
  name: string,
  change: (content: Uint8Array) => Promise<PackedFile>,
): Promise<Uint8Array<ArrayBuffer>[] | null> {
  const { bytes, offset, entries, comment } = readDirectory(archive);
  const old = entries.findLast((entry) => entry.name === name);
  if (!old) return null;
  const file = await change(await readContent(archive, old));
  const oldOffset = old.offset.value;
  const later = entries.filter((entry) => entry.offset.value > oldOffset);
  // Up to the next file, since more may follow than the content, as a check sum that was not known before.
  const next = later.reduce((nearest, entry) => Math.min(nearest, entry.offset.value), offset);
  const gap = next - oldOffset;
  for (const entry of later) entry.offset.value -= gap;
  const place = offset - gap;
  const { pieces, record } = placeFile(name, file, place);
  const directory = joinPieces([bytes.subarray(0, old.start), record, bytes.subarray(old.end)]);
  const end = directoryEnd(entries.length, directory.length, place + lengthOf(pieces));
  return [
    archive.subarray(0, oldOffset),
    archive.subarray(next, offset),
    ...pieces,
    joinPieces([directory, end.subarray(0, -2), comment]),
  ] as Uint8Array<ArrayBuffer>[];
}
