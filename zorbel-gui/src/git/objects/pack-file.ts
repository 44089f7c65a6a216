import { crc32 } from "#runtime/serialise/crc32.ts";
import { joinPieces } from "#runtime/serialise/pack.ts";
import { pause } from "#runtime/util/steps.ts";
import { ByteWriter, damagedHistory, fromHex, sha1, toHex } from "./bytes.ts";

// A pack holds many objects in one file, newer ones as changes to older ones, and comes with an index. Here its objects
// lie one by one in memory: a project's first version is large, and adding to a pack means to write all of it again.

const typeNames = ["", "commit", "tree", "blob", "tag"] as const;
export type ObjectType = Exclude<(typeof typeNames)[number], "">;
const OFFSET_DELTA = 6;
const NAMED_DELTA = 7;

export interface PackedObject {
  type: ObjectType;
  /** The object that this one is told as a change to. */
  base?: string;
  /** Of the content or change before packing. */
  size: number;
  data: Uint8Array;
  /** What an index says of the object's bytes, once it was worked out. */
  sum?: number;
}
export type PackedObjects = Map<string, PackedObject>;

const START = 12;
const HASH = 20;

function writeHeader({ type, base, size }: PackedObject): Uint8Array {
  const writer = new ByteWriter();
  const code = base ? NAMED_DELTA : typeNames.indexOf(type);
  let rest = Math.floor(size / 16);
  writer.push((code << 4) | (size % 16) | (rest && 128));
  for (; rest > 0; rest = Math.floor(rest / 128)) writer.push((rest % 128) | (rest > 127 ? 128 : 0));
  if (base) writer.append(fromHex(base));
  return writer.finish();
}

/** The pack ends with its own hash. */
export async function writePack(objects: Iterable<PackedObject>): Promise<Uint8Array<ArrayBuffer>> {
  const start = new Uint8Array(START);
  const pieces: Uint8Array[] = [start];
  let count = 0;
  for (const object of objects) {
    pieces.push(writeHeader(object), object.data);
    count++;
  }
  const view = new DataView(start.buffer);
  // "PACK", and the version.
  view.setUint32(0, 0x5041434b);
  view.setUint32(4, 2);
  view.setUint32(8, count);
  const pack = joinPieces([...pieces, new Uint8Array(HASH)]);
  const end = pack.length - HASH;
  pack.set(await sha1(pack.subarray(0, end)), end);
  return pack;
}

/** Up to which byte of a pack these objects reach that it begins with. */
export const packedSize = (objects: readonly PackedObject[]): number =>
  objects.reduce((size, object) => size + writeHeader(object).length + object.data.length, START);

/** Where things stand in an index of so many objects. */
function indexLayout(count: number) {
  const names = 8 + 256 * 4;
  const sums = names + count * HASH;
  const offsets = sums + count * 4;
  return { names, sums, offsets, largeOffsets: offsets + count * 4 };
}

/** The index of a pack that `writePack` made of these objects. */
export async function writeIndex(
  objects: ReadonlyMap<string, PackedObject>,
  pack: Uint8Array,
): Promise<Uint8Array<ArrayBuffer>> {
  const places = new Map<string, { offset: number; sum: number }>();
  let offset = START;
  for (const [oid, object] of objects) {
    const header = writeHeader(object);
    object.sum ??= await sumInSteps(object.data, crc32(header));
    places.set(oid, { offset, sum: object.sum });
    offset += header.length + object.data.length;
  }
  const { names, sums, offsets, largeOffsets } = indexLayout(places.size);
  const index = new Uint8Array(largeOffsets + 2 * HASH);
  const view = new DataView(index.buffer);
  view.setUint32(0, 0xff744f63);
  view.setUint32(4, 2);
  const oids = [...places.keys()].sort();
  for (const [i, oid] of oids.entries()) {
    index.set(fromHex(oid), names + i * HASH);
    view.setUint32(sums + i * 4, places.get(oid)!.sum);
    view.setUint32(offsets + i * 4, places.get(oid)!.offset);
  }
  // How many names begin with this byte or a smaller one.
  for (let byte = 0, count = 0; byte < 256; byte++) {
    while (count < oids.length && index[names + count * HASH]! <= byte) count++;
    view.setUint32(8 + byte * 4, count);
  }
  index.set(pack.subarray(-HASH), largeOffsets);
  index.set(await sha1(index.subarray(0, largeOffsets + HASH)), largeOffsets + HASH);
  return index;
}

/** The window stays usable meanwhile. */
async function sumInSteps(data: Uint8Array, before: number): Promise<number> {
  const step = 4 << 20;
  let sum = before;
  for (let start = 0; start < data.length; start += step) {
    await pause();
    sum = crc32(data.subarray(start, start + step), sum);
  }
  return sum;
}

/** Takes a pack apart. Throws when it is not what was once written. */
export async function readPack(pack: Uint8Array, index: Uint8Array): Promise<PackedObjects> {
  const end = pack.length - HASH;
  if (toHex(await sha1(pack.subarray(0, end))) !== toHex(pack.subarray(end))) {
    throw damagedHistory("A pack of the history is damaged");
  }
  const offsets = readOffsets(index);
  const oids = new Map(Array.from(offsets, ([oid, offset]) => [offset, oid]));
  const sorted = [...oids.keys()].sort((a, b) => a - b);
  const objects: PackedObjects = new Map();
  // A change is of the type of its base, which may come later.
  const changes: PackedObject[] = [];
  for (const [i, offset] of sorted.entries()) {
    const object = readObject(pack, offset, sorted[i + 1] ?? end, oids);
    objects.set(oids.get(offset)!, object);
    if (object.base) changes.push(object);
  }
  const typed = new Set<PackedObject>();
  for (const change of changes) change.type = typeOf(change, objects, typed);
  return objects;
}

function readOffsets(index: Uint8Array): Map<string, number> {
  const view = new DataView(index.buffer, index.byteOffset, index.length);
  if (view.getUint32(0) !== 0xff744f63 || view.getUint32(4) !== 2)
    throw damagedHistory("A pack's index cannot be read");
  const count = view.getUint32(8 + 255 * 4);
  const { names, offsets, largeOffsets } = indexLayout(count);
  const found = new Map<string, number>();
  for (let i = 0; i < count; i++) {
    const offset = view.getUint32(offsets + i * 4);
    const large = largeOffsets + (offset - 2 ** 31) * 8;
    const oid = toHex(index.subarray(names + i * HASH, names + (i + 1) * HASH));
    found.set(oid, offset < 2 ** 31 ? offset : Number(view.getBigUint64(large)));
  }
  return found;
}

/** What stands before an object's bytes, which begin at `start`. A base is given by its name or its place. */
export function readHeader(pack: Uint8Array, offset: number) {
  let at = offset;
  const code = (pack[at]! >> 4) & 7;
  let size = pack[at]! & 15;
  for (let scale = 16; pack[at++]! & 128; scale *= 128) size += (pack[at]! & 127) * scale;
  let base: string | number | undefined;
  if (code === OFFSET_DELTA) {
    let distance = pack[at]! & 127;
    while (pack[at++]! & 128) distance = (distance + 1) * 128 + (pack[at]! & 127);
    base = offset - distance;
  } else if (code === NAMED_DELTA) base = toHex(pack.subarray(at, (at += HASH)));
  return { type: (typeNames[code] || "blob") as ObjectType, base, size, start: at };
}

function readObject(pack: Uint8Array, offset: number, end: number, oids: Map<number, string>): PackedObject {
  const { base, start, ...header } = readHeader(pack, offset);
  const baseOid = typeof base === "number" ? oids.get(base) : base;
  if (base !== undefined && !baseOid) throw damagedHistory("A change in the history has no base");
  return { ...header, base: baseOid, data: pack.subarray(start, end) };
}

/** Each object on the way is typed as well, so that a long row of changes is walked once. */
function typeOf(object: PackedObject, objects: PackedObjects, typed: Set<PackedObject>): ObjectType {
  const way = new Set<PackedObject>();
  let found: PackedObject | undefined = object;
  // A base may also lie elsewhere; only files are large enough to be told as changes to those.
  while (found?.base && !typed.has(found) && !way.has(found)) {
    way.add(found);
    found = objects.get(found.base);
  }
  const type = found && !way.has(found) ? found.type : object.type;
  for (const each of way) {
    each.type = type;
    typed.add(each);
  }
  return type;
}
