import { Inflate } from "pako";
import { checkHistoryObject } from "#runtime/serialise/bounds.ts";
import { pause } from "#runtime/util/steps.ts";
import { unpack } from "./bytes.ts";
import { applyDelta, Joined } from "./delta.ts";
import { hashObject } from "./object-store.ts";
import { type PackedObject, type PackedObjects, readHeader } from "./pack-file.ts";

/** So many bytes are unpacked at a time. */
const STEP = 1 << 18;

/** An object whose name is not known yet: it has to be worked out from the content. */
interface Unnamed {
  offset: number;
  object: PackedObject;
  oid?: string;
}

interface Held {
  content: Uint8Array | null;
}

/** Unpacks what begins here. The packed bytes themselves do not tell where they end. */
async function unpackNext(
  pack: Uint8Array,
  start: number,
  size: number,
): Promise<{ content: Uint8Array; end: number }> {
  checkHistoryObject(pack.length, size);
  const inflate = new Inflate({ chunkSize: Math.max(1024, Math.min(STEP, size)) });
  const content = new Uint8Array(size);
  let length = 0;
  inflate.onData = (part) => {
    if (length + part.length > size) throw new Error("The server's answer is damaged");
    content.set(part, length);
    length += part.length;
  };
  let at = start;
  while (!inflate.ended) {
    if (at >= pack.length) throw new Error("The server's answer is damaged");
    const part = pack.subarray(at, at + STEP);
    inflate.push(part, false);
    if (inflate.err) throw new Error("The server's answer is damaged");
    at += part.length - inflate.strm.avail_in;
    await pause();
  }
  return { content, end: at };
}

/**
 * Takes a pack apart that came without an index. `onProgress` hears how many objects were read. The window can be
 * used meanwhile.
 */
export async function indexPack(
  pack: Uint8Array,
  onProgress: (done: number, total: number) => void,
): Promise<PackedObjects> {
  const count = new DataView(pack.buffer, pack.byteOffset).getUint32(8);
  const objects: PackedObjects = new Map();
  // A pack may hold an object twice.
  let named = 0;
  /** Changes by what they change: where it begins in the pack, or its name. */
  const changes = new Map<number | string, Unnamed[]>();

  // Of a long row of large versions only two are in memory at a time: whoever passes one on lets it go.
  const nameChanges = async ({ offset, oid, object }: Unnamed, held: Held): Promise<void> => {
    const following = [...(changes.get(offset) ?? []), ...(changes.get(oid!) ?? [])];
    following.sort((a, b) => Number(changes.has(a.offset)) - Number(changes.has(b.offset)));
    for (const [i, change] of following.entries()) {
      const next: Held = {
        content: applyDelta(new Joined(held.content!), await unpack(change.object.data), pack.length).finish(),
      };
      if (i === following.length - 1) held.content = null;
      Object.assign(change.object, { type: object.type, base: oid });
      change.oid = await hashObject(object.type, next.content!);
      objects.set(change.oid, change.object);
      named++;
      await nameChanges(change, next);
    }
  };

  const whole: Unnamed[] = [];
  for (let at = 12, i = 0; i < count; i++) {
    const { start, base, ...header } = readHeader(pack, at);
    const { content, end } = await unpackNext(pack, start, header.size);
    const found: Unnamed = { offset: at, object: { ...header, data: pack.subarray(start, end) } };
    if (base === undefined) {
      whole.push(found);
      objects.set((found.oid = await hashObject(header.type, content)), found.object);
      named++;
    } else changes.set(base, [...(changes.get(base) ?? []), found]);
    at = end;
    onProgress(i, count);
  }
  for (const found of whole) {
    const isBase = changes.has(found.offset) || changes.has(found.oid!);
    if (isBase) await nameChanges(found, { content: await unpack(found.object.data) });
  }
  if (named < count) throw new Error("The server's answer is damaged");
  return objects;
}
