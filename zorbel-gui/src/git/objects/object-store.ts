import { checkHistoryObject } from "#runtime/serialise/bounds.ts";
import { joinPieces, lengthOf } from "#runtime/serialise/pack.ts";
import { GIT_FOLDER, type Volume } from "../volume.ts";
import { damagedHistory, pack, sha1, toBytes, toHex, toText, unpack } from "./bytes.ts";
import { applyDelta, Joined } from "./delta.ts";
import type { ObjectType, PackedObject } from "./pack-file.ts";

export interface GitObject {
  type: ObjectType;
  content: Uint8Array;
}

/** An object that may not be in the repository yet. */
export interface NewObject extends GitObject {
  oid: string;
  /** An older object that this one resembles, and how to tell what changed since that or another one before it. */
  base?: { oid: string; makeDelta: (base: Base) => Promise<Uint8Array> };
  /** As it came from elsewhere. */
  packed?: PackedObject;
}

/** Reading it can take long. */
export interface Base {
  oid: string;
  read: () => Promise<Uint8Array>;
}

/** An object is read by applying at most this many changes. */
const MOST_STEPS = 32;
/** Other programs write at most so many. */
const MOST_BASES = 4095;
/** A change that is not worth its while is not stored as one. */
const WORTH = 0.5;
/** So many objects are packed at a time. */
const BATCH = 10;

const hashes = new WeakMap<Uint8Array, Promise<string>>();

/** The name of a file's content. It is remembered with the bytes, which never change. */
export function hashBlob(content: Uint8Array): Promise<string> {
  const known = hashes.get(content) ?? hashObject("blob", content);
  hashes.set(content, known);
  return known;
}

const hashPieces = async (type: ObjectType, pieces: readonly Uint8Array[]) => {
  const length = lengthOf(pieces);
  const whole = joinPieces([toBytes(`${type} ${length}\0`), ...pieces]);
  return { oid: toHex(await sha1(whole)), content: whole.subarray(whole.length - length) };
};

const rememberBlob = (oid: string, content: Uint8Array): void => {
  hashes.set(content, Promise.resolve(oid));
};

export const hashObject = async (type: ObjectType, content: Uint8Array) => (await hashPieces(type, [content])).oid;

/** Puts a large file together. Its name comes along, since it is made of a copy anyway. */
export async function joinBlob(pieces: readonly Uint8Array[]): Promise<Uint8Array> {
  const { oid, content } = await hashPieces("blob", pieces);
  rememberBlob(oid, content);
  return content;
}

/**
 * Reads the objects of the repository, and writes new ones so that they take little room: projects are large and change
 * little from one version to the next.
 */
export class ObjectStore {
  constructor(private readonly volume: Volume) {}

  has(oid: string): boolean {
    return this.volume.packed.has(oid) || this.volume.has(looseFile(oid));
  }

  /** Throws when the object is not what its name says: a folder could hold itself. */
  async read(oid: string): Promise<GitObject> {
    const { steps, start } = this.stepsTo(oid);
    const object = start.object ? await unpackObject(start.object) : await this.readLoose(start.oid);
    const stored = lengthOf(steps.map(({ data }) => data)) + (start.object?.data ?? object.content).length;
    let changed = new Joined(object.content);
    for (const { data } of steps) changed = applyDelta(changed, await unpack(data), stored);
    if (steps.length > 0) object.content = changed.finish();
    if ((await hashObject(object.type, object.content)) !== oid) {
      throw damagedHistory(`The object ${oid} is not what its name says`);
    }
    if (object.type === "blob") rememberBlob(oid, object.content);
    return object;
  }

  /**
   * Only objects that are not there yet are written. A base may be among them. `onProgress` hears how many are ready.
   */
  async write(objects: readonly NewObject[], onProgress?: (done: number, total: number) => void): Promise<void> {
    const added = new Map<string, NewObject>();
    for (const object of objects) if (!this.has(object.oid)) added.set(object.oid, object);
    const waiting = [...added.values()];
    for (let done = 0; done < waiting.length; done += BATCH) {
      onProgress?.(done, waiting.length);
      const batch = waiting.slice(done, done + BATCH);
      const packed = await Promise.all(batch.map((object) => this.pack(object, added)));
      for (const [i, { oid }] of batch.entries()) this.volume.addPacked(oid, packed[i]!);
    }
    // Whatever could not be read again must not get into the history.
    for (const { oid, content } of waiting) {
      const { steps, start } = this.stepsTo(oid);
      const pieces = [...steps, start.object!].map(({ data }) => data);
      checkHistoryObject(lengthOf(pieces), content.length);
    }
  }

  /** An object as a server takes it. A change is sent as one when the server has its base, or gets it too. */
  async prepare(oid: string, hasBase: (oid: string) => boolean): Promise<PackedObject> {
    const found = this.volume.packed.get(oid);
    if (found && (!found.base || hasBase(found.base))) return found;
    const { type, content } = await this.read(oid);
    return { type, size: content.length, data: await pack(content) };
  }

  private async pack({ type, content, base, packed }: NewObject, added: Map<string, NewObject>): Promise<PackedObject> {
    const oid = base && (added.has(base.oid) ? base.oid : this.findBase(base.oid));
    if (oid) {
      const read = async () => added.get(oid)?.content ?? (await this.read(oid)).content;
      const delta = await base.makeDelta({ oid, read });
      if (delta.length < WORTH * content.length) {
        return { type, base: oid, size: delta.length, data: await pack(delta) };
      }
    }
    return packed && !packed.base ? packed : { type, size: content.length, data: await pack(content) };
  }

  /** After many steps a way begins anew at its first object. One that begins in a loose file cannot go on in a pack. */
  private findBase(oid: string): string | null {
    const { steps, start } = this.stepsTo(oid);
    if (!start.object) return null;
    return steps.length < MOST_STEPS ? oid : start.oid;
  }

  /** The changes that lead to an object, and what they begin with: an object without a base, or one in a file. */
  private stepsTo(oid: string): { steps: PackedObject[]; start: { oid: string; object?: PackedObject } } {
    const steps: PackedObject[] = [];
    const seen = new Set<string>();
    for (let next = oid; ; ) {
      const object = this.volume.packed.get(next);
      if (!object?.base) return { steps: steps.reverse(), start: { oid: next, object } };
      if (seen.has(next) || seen.size > MOST_BASES) throw damagedHistory("A change has no beginning");
      seen.add(next);
      steps.push(object);
      next = object.base;
    }
  }

  private async readLoose(oid: string): Promise<GitObject> {
    if (!this.volume.has(looseFile(oid))) throw damagedHistory(`The object ${oid} is missing`);
    const whole = await unpack((await this.volume.readFile(looseFile(oid))) as Uint8Array);
    const end = whole.indexOf(0);
    return { type: toText(whole.subarray(0, end)).split(" ")[0] as ObjectType, content: whole.subarray(end + 1) };
  }
}

const unpackObject = async ({ type, data }: PackedObject): Promise<GitObject> => ({
  type,
  content: await unpack(data),
});

const looseFile = (oid: string): string => `${GIT_FOLDER}/objects/${oid.slice(0, 2)}/${oid.slice(2)}`;
