import { type Aside, asideField } from "./aside.ts";
import type { FileAttributes } from "./pack.ts";

/** Midnight of 14 March 2024 as archives store it, so that equal content gives equal bytes everywhere. */
const fixedDate = (((2024 - 1980) << 9) | (3 << 5) | 14) << 16;

export interface WrittenEntry extends FileAttributes {
  name: Uint8Array;
  isPacked: boolean;
  crc: number;
  packedSize: number;
  size: number;
  offset: number;
  aside?: Aside;
}

/** Old fields hold no more; a larger value stands in an additional one of 64 bits. */
const largest = 0xffffffff;
const setLarge = (view: DataView, at: number, value: number): void => view.setBigUint64(at, BigInt(value), true);

/** The fields that stand alike before a file and in the directory at the end. */
function writeFields(
  view: DataView,
  at: number,
  { name, isPacked, crc, packedSize, size, date = fixedDate }: WrittenEntry,
): void {
  view.setUint16(at, 20, true);
  // Names are UTF-8.
  view.setUint16(at + 2, 0x0800, true);
  view.setUint16(at + 4, isPacked ? 8 : 0, true);
  view.setUint32(at + 6, date, true);
  view.setUint32(at + 10, crc, true);
  view.setUint32(at + 14, packedSize, true);
  view.setUint32(at + 18, size, true);
  view.setUint16(at + 22, name.length, true);
}

/** What stands before the file. */
export function localHeader(entry: WrittenEntry): Uint8Array {
  const header = new Uint8Array(30 + entry.name.length);
  const view = new DataView(header.buffer);
  view.setUint32(0, 0x04034b50, true);
  writeFields(view, 4, entry);
  header.set(entry.name, 30);
  return header;
}

export function directoryRecord(entry: WrittenEntry): Uint8Array {
  const isFar = entry.offset >= largest;
  const aside = entry.aside ? asideField(entry.aside) : new Uint8Array();
  const additional = aside.length + (isFar ? 12 : 0);
  const record = new Uint8Array(46 + entry.name.length + additional);
  const view = new DataView(record.buffer);
  view.setUint32(0, 0x02014b50, true);
  view.setUint16(4, 20, true);
  if (entry.mode !== undefined) {
    // Only then is the mode read: when the archive says that it was made on Unix.
    view.setUint8(5, 3);
    view.setUint16(40, entry.mode, true);
  }
  writeFields(view, 6, entry);
  view.setUint32(42, Math.min(entry.offset, largest), true);
  record.set(entry.name, 46);
  record.set(aside, 46 + entry.name.length);
  view.setUint16(30, additional, true);
  if (isFar) {
    view.setUint16(record.length - 12, 1, true);
    view.setUint16(record.length - 10, 8, true);
    setLarge(view, record.length - 8, entry.offset);
  }
  return record;
}

/** What follows the directory. Its last 22 bytes are the record that every archive ends with. */
export function directoryEnd(count: number, size: number, offset: number): Uint8Array {
  const isLarge = count >= 0xffff || offset >= largest;
  const end = new Uint8Array(isLarge ? 98 : 22);
  if (isLarge) {
    const view = new DataView(end.buffer);
    view.setUint32(0, 0x06064b50, true);
    setLarge(view, 4, 44);
    view.setUint16(12, 45, true);
    view.setUint16(14, 45, true);
    setLarge(view, 24, count);
    setLarge(view, 32, count);
    setLarge(view, 40, size);
    setLarge(view, 48, offset);
    // Where the record above begins.
    view.setUint32(56, 0x07064b50, true);
    setLarge(view, 64, offset + size);
    view.setUint32(72, 1, true);
  }
  const view = new DataView(end.buffer, end.length - 22);
  view.setUint32(0, 0x06054b50, true);
  view.setUint16(8, Math.min(count, 0xffff), true);
  view.setUint16(10, Math.min(count, 0xffff), true);
  view.setUint32(12, size, true);
  view.setUint32(16, Math.min(offset, largest), true);
  return end;
}
