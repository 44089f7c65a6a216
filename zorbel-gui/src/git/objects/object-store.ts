import { GIT_FOLDER, type Volume } from "../volume.ts";
import { pack, sha1, toBytes, toHex, toText, unpack } from "./bytes.ts";
import { applyDelta } from "./delta.ts";
import { emptyPack, type NewEntry, type ObjectType, PackFile, type SentEntry } from "./pack-file.ts";

export interface GitObject {
  type: ObjectType;
  content: Uint8Array;
}

/** An object that may not be in the repository yet. */
export interface NewObject extends GitObject {
  oid: string;
  /** An older object that this one resembles, and how to tell what changed. */
  base?: { oid: string; makeDelta: (base: Uint8Array, content: Uint8Array) => Uint8Array };
}

const PACKS = `${GIT_FOLDER}/objects/pack`;
/** An object is read by applying at most this many changes. */
const MOST_STEPS = 32;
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

export async function hashObject(type: ObjectType, content: Uint8Array): Promise<string> {
  const header = toBytes(`${type} ${content.length}\0`);
  const whole = new Uint8Array(header.length + content.length);
  whole.set(header);
  whole.set(content, header.length);
  return toHex(await sha1(whole));
}

/**
 * Reads the objects of the repository, and writes new ones so that they take little room: projects are large and change
 * little from one version to the next.
 */
export class ObjectStore {
  private packs = new Map<string, PackFile>();
  private revision = -1;

  constructor(private readonly volume: Volume) {}

  has(oid: string): boolean {
    return this.volume.has(looseFile(oid)) || this.findPack(oid) !== undefined;
  }

  async read(oid: string): Promise<GitObject> {
    if (this.volume.has(looseFile(oid))) return readLoose((await this.volume.readFile(looseFile(oid))) as Uint8Array);
    const file = this.findPack(oid);
    if (!file) throw new Error(`The history lacks the object ${oid}`);
    const { steps, start } = await this.stepsTo(oid, file);
    return { type: start.type, content: await takeSteps(start.content, steps) };
  }

  /**
   * Only objects that are not there yet are written. A base may be among those before its object. `onProgress` hears how
   * many are ready.
   */
  async write(objects: readonly NewObject[], onProgress?: (done: number, total: number) => void): Promise<void> {
    const added = new Map<string, NewObject>();
    for (const object of objects) if (!added.has(object.oid) && !this.has(object.oid)) added.set(object.oid, object);
    if (added.size === 0) return;
    // A change and its base must lie in the same pack.
    const bases = [...added.values()].flatMap(({ base }) => (base ? [base.oid] : []));
    const home = bases.map((oid) => this.findPack(oid)).find(Boolean) ?? this.allPacks().values().next().value;
    const waiting = [...added.values()];
    const entries: NewEntry[] = [];
    while (entries.length < waiting.length) {
      onProgress?.(entries.length, waiting.length);
      const batch = waiting.slice(entries.length, entries.length + BATCH);
      entries.push(...(await Promise.all(batch.map((object) => this.makeEntry(object, added, home)))));
    }
    const { name, pack: extended, index } = await (home ?? emptyPack()).extend(entries);
    this.volume.adopt(`${PACKS}/${name}.pack`, extended);
    this.volume.adopt(`${PACKS}/${name}.idx`, index);
    const old = [...this.packs].find(([, file]) => file === home)?.[0];
    if (old && old !== name) for (const kind of ["pack", "idx"]) await this.volume.unlink(`${PACKS}/${old}.${kind}`);
  }

  /** An object as a server takes it. A change is sent as one when the server has its base, or gets it too. */
  async prepare(oid: string, hasBase: (oid: string) => boolean): Promise<SentEntry> {
    const file = this.volume.has(looseFile(oid)) ? undefined : this.findPack(oid);
    if (file) {
      const { base, ...entry } = file.readEntry(file.offsetOf(oid)!);
      if (!base) return entry;
      const baseOid = "oid" in base ? base.oid : file.oidAt(base.offset);
      if (hasBase(baseOid)) return { ...entry, baseOid };
    }
    const { type, content } = await this.read(oid);
    return { type, size: content.length, packed: await pack(content) };
  }

  /** Throws when a pack is not what was once written. */
  async verify(): Promise<void> {
    await Promise.all(Array.from(this.allPacks().values(), (file) => file.verify()));
  }

  private async makeEntry(object: NewObject, added: Map<string, NewObject>, home?: PackFile): Promise<NewEntry> {
    const { oid, type, content } = object;
    const change = object.base && (await this.makeChange(object, object.base, added, home));
    if (change) return { oid, type, size: change.delta.length, baseOid: change.oid, packed: await pack(change.delta) };
    return { oid, type, size: content.length, packed: await pack(content) };
  }

  private async makeChange(
    { content }: NewObject,
    { oid, makeDelta }: NonNullable<NewObject["base"]>,
    added: Map<string, NewObject>,
    home?: PackFile,
  ): Promise<{ oid: string; delta: Uint8Array } | null> {
    let base = oid;
    let baseContent = added.get(oid)?.content;
    if (!baseContent) {
      if (!home?.has(oid)) return null;
      const { steps, start } = await this.stepsTo(oid, home);
      // A long way begins anew at its first object.
      const isLong = steps.length >= MOST_STEPS;
      if (isLong) base = start.oid;
      if (!home.has(base)) return null;
      baseContent = isLong ? start.content : await takeSteps(start.content, steps);
    }
    const delta = makeDelta(baseContent, content);
    return delta.length < WORTH * content.length ? { oid: base, delta } : null;
  }

  /** The changes that lead to an object, and the whole object that they begin with. */
  private async stepsTo(
    oid: string,
    file: PackFile,
  ): Promise<{ steps: Uint8Array[]; start: GitObject & { oid: string } }> {
    const steps: Uint8Array[] = [];
    const seen = new Set<number>();
    let offset = file.offsetOf(oid)!;
    for (;;) {
      if (seen.has(offset)) throw new Error("A change in the history is its own base");
      seen.add(offset);
      const { type, base, packed } = file.readEntry(offset);
      if (type) {
        const content = await unpack(packed);
        return { steps: steps.reverse(), start: { oid: file.oidAt(offset), type, content } };
      }
      steps.push(packed);
      const next = base && ("offset" in base ? base.offset : file.offsetOf(base.oid));
      if (next === undefined) {
        // The base may lie outside the pack.
        const outside = (base as { oid: string }).oid;
        return { steps: steps.reverse(), start: { oid: outside, ...(await this.read(outside)) } };
      }
      offset = next;
    }
  }

  private findPack(oid: string): PackFile | undefined {
    for (const file of this.allPacks().values()) if (file.has(oid)) return file;
    return undefined;
  }

  /** Packs are named by their content, so one that was read stays as it is. */
  private allPacks(): Map<string, PackFile> {
    if (this.revision === this.volume.revision) return this.packs;
    const files = new Map(this.volume.files(PACKS));
    const packs = new Map<string, PackFile>();
    for (const [path, index] of files) {
      const name = /([^/]+)\.idx$/.exec(path)?.[1];
      const content = name && files.get(`${PACKS}/${name}.pack`);
      if (content) packs.set(name, this.packs.get(name) ?? new PackFile(content, index));
    }
    this.packs = packs;
    this.revision = this.volume.revision;
    return packs;
  }
}

async function takeSteps(start: Uint8Array, steps: readonly Uint8Array[]): Promise<Uint8Array> {
  let content = start;
  for (const step of steps) content = applyDelta(content, await unpack(step));
  return content;
}

const looseFile = (oid: string): string => `${GIT_FOLDER}/objects/${oid.slice(0, 2)}/${oid.slice(2)}`;

async function readLoose(packed: Uint8Array): Promise<GitObject> {
  const whole = await unpack(packed);
  const end = whole.indexOf(0);
  return { type: toText(whole.subarray(0, end)).split(" ")[0] as ObjectType, content: whole.subarray(end + 1) };
}
