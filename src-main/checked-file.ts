import type { FileHandle } from "node:fs/promises";
import { crc32 } from "node:zlib";
import type { StreamPart, Stretch } from "#bridge/types.ts";
import { readStretches } from "./stretches.ts";

/** After so many bytes the disk is asked to keep what there is. It begins while more is on its way. */
const FLUSHED = 1 << 24;

/** A new file, open for reading and writing. What was written is read again at once. */
export class CheckedFile {
  private size = 0;
  /** All that was received. */
  readonly content: Stretch[] = [];
  private written = 0;
  private unsaved = 0;
  private lastWritten: Promise<unknown> = Promise.resolve();
  private lastChecked: Promise<unknown> = Promise.resolve();
  private readonly steps: Promise<unknown>[] = [];

  constructor(
    private readonly handle: FileHandle,
    /** Its stretches can be taken over. Should they have changed there, this file is not finished. */
    private readonly old: FileHandle | null,
  ) {}

  /** Adds parts, and gives the stretches where they lie now. The bytes must stay until this resolves. */
  async write(bytes: Uint8Array, parts: readonly StreamPart[]): Promise<Stretch[]> {
    let taken = 0;
    const places = parts.map((part): Stretch => {
      const isNew = typeof part === "number";
      const size = isNew ? part : part[1];
      const sum = isNew ? crc32(bytes.subarray(taken, (taken += size))) : part[2];
      this.size += size;
      return [this.size - size, size, sum];
    });
    const written = this.lastWritten.then(() => this.put(bytes, parts));
    this.lastWritten = written;
    this.content.push(...places);
    const before = this.lastChecked;
    this.lastChecked = this.follow(written.then(() => before).then(() => this.check(places)));
    await written;
    this.unsaved += places.reduce((sum, [, size]) => sum + size, 0);
    if (this.unsaved >= FLUSHED) {
      this.unsaved = 0;
      this.follow(this.handle.datasync());
    }
    return places;
  }

  private async put(bytes: Uint8Array, parts: readonly StreamPart[]): Promise<void> {
    let taken = 0;
    let next = 0;
    /** New parts that follow one another are written as one. */
    const takeNew = () => {
      const first = taken;
      for (let part = parts[next]; typeof part === "number"; part = parts[++next]) taken += part;
      return bytes.subarray(first, taken);
    };
    /** Goes on until it needs more of the old file than it was given. */
    const add = async (old: Uint8Array[]) => {
      const pieces = [takeNew()];
      for (const piece of old) {
        next++;
        pieces.push(piece, takeNew());
      }
      await this.append(pieces);
    };
    const stretches = parts.filter((part) => typeof part !== "number");
    if (stretches.length > 0) {
      if (!this.old) throw new Error("There is no file to take parts from");
      for await (const group of readStretches(this.old, stretches)) await add(group);
    }
    await add([]);
  }

  /** Always to a given place: on Windows, reading moves the one where the file would go on by itself. */
  private async append(pieces: Uint8Array[]): Promise<void> {
    for (let rest = pieces; rest.some(({ length }) => length > 0); ) {
      const { bytesWritten } = await this.handle.writev(rest, this.written);
      this.written += bytesWritten;
      const size = rest.reduce((sum, { length }) => sum + length, 0);
      // A full disk takes what fits, and says so only when it is asked again.
      rest = bytesWritten < size ? [Buffer.concat(rest).subarray(bytesWritten)] : [];
    }
  }

  private async check(places: readonly Stretch[]): Promise<void> {
    let next = 0;
    for await (const group of readStretches(this.handle, places)) {
      for (const bytes of group) if (crc32(bytes) !== places[next++]![2]) throw notKept();
    }
  }

  /** It is heard of at the end. */
  private follow(step: Promise<unknown>): Promise<unknown> {
    step.catch(() => {});
    this.steps.push(step);
    return step;
  }

  /** Resolves once the disk holds exactly what was received. */
  async finish(): Promise<void> {
    await this.lastWritten;
    await Promise.all([...this.steps, this.handle.sync()]);
    if ((await this.handle.stat()).size !== this.size) throw notKept();
  }

  /** Resolves when nothing is being written or read any more. */
  async settle(): Promise<void> {
    await Promise.allSettled(this.steps);
  }
}

const notKept = () => new Error("The disk did not keep the file as it was written");
