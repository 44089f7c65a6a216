import { crc32 } from "#runtime/serialise/crc32.ts";
import { ByteWriter, fromHex, sha1, toHex } from "./bytes.ts";

// Packs hold many objects in one file, newer ones as changes to older ones. A pack comes with an index of its objects.

export const typeNames = ["", "commit", "tree", "blob", "tag"] as const;
export type ObjectType = "commit" | "tree" | "blob" | "tag";
const OFFSET_DELTA = 6;
const NAMED_DELTA = 7;

/** Header, length of the hash at the end. */
const START = 12;
const HASH = 20;

export interface PackEntry {
  /** Undefined for a change to another object. */
  type?: ObjectType;
  base?: { offset: number } | { oid: string };
  /** Of the content or change before packing. */
  size: number;
  packed: Uint8Array;
}

/** An object that is to be written: its content, or the change that makes it from an object of the same pack. */
export interface NewEntry {
  oid: string;
  type: ObjectType;
  size: number;
  baseOid?: string;
  packed: Uint8Array;
}

export class PackFile {
  /** Where each object begins. */
  private readonly offsets = new Map<string, number>();
  private readonly sums = new Map<string, number>();
  private readonly ends = new Map<number, number>();

  constructor(
    readonly pack: Uint8Array,
    index: Uint8Array,
  ) {
    const view = new DataView(index.buffer, index.byteOffset, index.length);
    if (view.getUint32(0) !== 0xff744f63 || view.getUint32(4) !== 2) throw new Error("A pack's index cannot be read");
    const count = view.getUint32(8 + 255 * 4);
    const [names, sums] = [8 + 256 * 4, 8 + 256 * 4 + count * HASH];
    const [offsets, largeOffsets] = [sums + count * 4, sums + count * 8];
    for (let i = 0; i < count; i++) {
      const oid = toHex(index.subarray(names + i * HASH, names + (i + 1) * HASH));
      const offset = view.getUint32(offsets + i * 4);
      const isLarge = offset >= 2 ** 31;
      this.offsets.set(oid, isLarge ? Number(view.getBigUint64(largeOffsets + (offset - 2 ** 31) * 8)) : offset);
      this.sums.set(oid, view.getUint32(sums + i * 4));
    }
    const sorted = [...this.offsets.values()].sort((a, b) => a - b);
    for (const [i, offset] of sorted.entries()) this.ends.set(offset, sorted[i + 1] ?? pack.length - HASH);
  }

  has(oid: string): boolean {
    return this.offsets.has(oid);
  }

  offsetOf(oid: string): number | undefined {
    return this.offsets.get(oid);
  }

  oidAt(offset: number): string {
    for (const [oid, start] of this.offsets) if (start === offset) return oid;
    throw new Error("A pack's index does not fit the pack");
  }

  readEntry(offset: number): PackEntry {
    const { pack } = this;
    const end = this.ends.get(offset);
    if (end === undefined) throw new Error("A pack's index does not fit the pack");
    let at = offset;
    const type = (pack[at]! >> 4) & 7;
    let size = pack[at]! & 15;
    for (let scale = 16; pack[at++]! & 128; scale *= 128) size += (pack[at]! & 127) * scale;
    if (type === OFFSET_DELTA) {
      let distance = pack[at]! & 127;
      while (pack[at++]! & 128) distance = (distance + 1) * 128 + (pack[at]! & 127);
      return { base: { offset: offset - distance }, size, packed: pack.subarray(at, end) };
    }
    if (type === NAMED_DELTA) {
      return { base: { oid: toHex(pack.subarray(at, at + HASH)) }, size, packed: pack.subarray(at + HASH, end) };
    }
    return { type: typeNames[type] as ObjectType, size, packed: pack.subarray(at, end) };
  }

  /** A pack ends with the hash of all that stands before. */
  async verify(): Promise<void> {
    const end = this.pack.length - HASH;
    if (toHex(await sha1(this.pack.subarray(0, end))) !== toHex(this.pack.subarray(end))) {
      throw new Error("A pack of the history is damaged");
    }
  }

  /** This pack with more objects at its end. What is there stays as it lies. */
  async extend(entries: readonly NewEntry[]): Promise<{ name: string; pack: Uint8Array; index: Uint8Array }> {
    const [offsets, sums] = [new Map(this.offsets), new Map(this.sums)];
    let length = this.pack.length - HASH;
    const pieces = [this.pack.subarray(START, length)];
    for (const entry of entries) {
      const baseOffset = entry.baseOid === undefined ? undefined : offsets.get(entry.baseOid);
      const header = writeEntryHeader(entry, baseOffset === undefined ? undefined : length - baseOffset);
      offsets.set(entry.oid, length);
      sums.set(entry.oid, await sumInSteps(entry.packed, crc32(header)));
      pieces.push(header, entry.packed);
      length += header.length + entry.packed.length;
    }
    const pack = new Uint8Array(length + HASH);
    writeStart(pack, offsets.size);
    let at = START;
    for (const piece of pieces) {
      pack.set(piece, at);
      at += piece.length;
    }
    const hash = await sha1(pack.subarray(0, length));
    pack.set(hash, length);
    return { name: `pack-${toHex(hash)}`, pack, index: await writeIndex(offsets, sums, hash) };
  }
}

/** The window stays usable meanwhile. */
async function sumInSteps(data: Uint8Array, before: number): Promise<number> {
  const step = 4 << 20;
  let sum = before;
  for (let start = 0; start < data.length; start += step) {
    if (start > 0) await new Promise((resolve) => setTimeout(resolve));
    sum = crc32(data.subarray(start, start + step), sum);
  }
  return sum;
}

function writeStart(pack: Uint8Array, count: number): void {
  const view = new DataView(pack.buffer);
  // "PACK", and the version.
  view.setUint32(0, 0x5041434b);
  view.setUint32(4, 2);
  view.setUint32(8, count);
}

/** A pack without objects, to be extended. */
export function emptyPack(): PackFile {
  const index = new Uint8Array(8 + 256 * 4);
  new DataView(index.buffer).setBigUint64(0, 0xff744f6300000002n);
  return new PackFile(new Uint8Array(START + HASH), index);
}

/** An object on its way to a server; its base is named. */
export interface SentEntry {
  type?: ObjectType;
  baseOid?: string;
  size: number;
  packed: Uint8Array;
}

/** A pack that is sent and not kept, so that it needs no index. */
export async function writeSentPack(entries: readonly SentEntry[]): Promise<Uint8Array[]> {
  const start = new Uint8Array(START);
  writeStart(start, entries.length);
  const pieces: Uint8Array[] = [start];
  for (const { type, baseOid, size, packed } of entries) {
    const writer = new ByteWriter();
    writeTypeAndSize(writer, baseOid ? NAMED_DELTA : typeNames.indexOf(type!), size);
    if (baseOid) writer.append(fromHex(baseOid));
    pieces.push(writer.finish(), packed);
  }
  return [...pieces, await sha1(new Uint8Array(await new Blob(pieces as BlobPart[]).arrayBuffer()))];
}

function writeTypeAndSize(writer: ByteWriter, code: number, size: number): void {
  let rest = Math.floor(size / 16);
  writer.push((code << 4) | (size % 16) | (rest && 128));
  for (; rest > 0; rest = Math.floor(rest / 128)) writer.push((rest % 128) | (rest > 127 ? 128 : 0));
}

/** Type and size, and for a change how far before it its base begins. `size` is that of the content before packing. */
function writeEntryHeader({ type, size }: NewEntry, distance: number | undefined): Uint8Array {
  const writer = new ByteWriter();
  writeTypeAndSize(writer, distance === undefined ? typeNames.indexOf(type) : OFFSET_DELTA, size);
  if (distance !== undefined) {
    const bytes = [distance % 128];
    for (let left = Math.floor(distance / 128); left > 0; left = Math.floor(left / 128))
      bytes.unshift(128 | (--left % 128));
    writer.append(Uint8Array.from(bytes));
  }
  return writer.finish();
}

async function writeIndex(
  offsets: ReadonlyMap<string, number>,
  sums: ReadonlyMap<string, number>,
  packHash: Uint8Array,
): Promise<Uint8Array> {
  const oids = [...offsets.keys()].sort();
  const large = oids.filter((oid) => offsets.get(oid)! >= 2 ** 31);
  const index = new Uint8Array(8 + 256 * 4 + oids.length * (HASH + 8) + large.length * 8 + 2 * HASH);
  const view = new DataView(index.buffer);
  view.setUint32(0, 0xff744f63);
  view.setUint32(4, 2);
  let names = 8 + 256 * 4;
  let sumAt = names + oids.length * HASH;
  let offsetAt = sumAt + oids.length * 4;
  let largeAt = offsetAt + oids.length * 4;
  const counts = new Uint32Array(256);
  for (const oid of oids) {
    const hash = fromHex(oid);
    index.set(hash, names);
    counts[hash[0]!]!++;
    view.setUint32(sumAt, sums.get(oid)!);
    const offset = offsets.get(oid)!;
    view.setUint32(offsetAt, offset < 2 ** 31 ? offset : 2 ** 31 + large.indexOf(oid));
    if (offset >= 2 ** 31) {
      view.setBigUint64(largeAt, BigInt(offset));
      largeAt += 8;
    }
    names += HASH;
    sumAt += 4;
    offsetAt += 4;
  }
  // How many names begin with this byte or a smaller one.
  let total = 0;
  for (const [byte, count] of counts.entries()) view.setUint32(8 + byte * 4, (total += count));
  index.set(packHash, largeAt);
  index.set(await sha1(index.subarray(0, largeAt + HASH)), largeAt + HASH);
  return index;
}
