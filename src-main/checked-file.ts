import type { FileHandle } from "node:fs/promises";
import { digestOfBytes, digestOfPart } from "./digest.ts";

/** A part of a file as it was received. */
export interface Part {
  start: number;
  size: number;
  digest: Promise<string>;
}

/** After so many bytes the disk is asked to keep what there is. It begins while more is on its way. */
const FLUSHED = 1 << 24;
/** So many bytes are copied at a time. */
const COPIED = 1 << 22;
/** They are used again and again: fresh memory takes longer than copying. */
const rooms: Buffer[] = [];

/** A new file, open for reading and writing. What was written is read again at once. */
export class CheckedFile {
  readonly parts: Part[] = [];
  private size = 0;
  private written = 0;
  private unsaved = 0;
  private lastWritten: Promise<unknown> = Promise.resolve();
  private readonly checks: Promise<unknown>[] = [];

  constructor(private readonly handle: FileHandle) {}

  /** Adds a part. The bytes must stay until this resolves. */
  async write(bytes: Uint8Array): Promise<void> {
    const digest = digestOfBytes(bytes);
    await Promise.all([this.add([{ size: bytes.byteLength, digest }], () => this.append(bytes)), digest]);
  }

  /** Adds parts that lie one after another in another file. Should they have changed there, this file is not finished. */
  async copy(from: FileHandle, parts: readonly Part[]): Promise<void> {
    const copies: Promise<void>[] = [];
    for (let first = 0, end = 0; first < parts.length; first = end) {
      const { start } = parts[first]!;
      let size = 0;
      while (end < parts.length && size < COPIED) size += parts[end++]!.size;
      const copy = async () => {
        const room = rooms.pop() ?? Buffer.allocUnsafeSlow(COPIED);
        for (let done = 0; done < size; ) {
          const { bytesRead } = await from.read(room, 0, Math.min(COPIED, size - done), start + done);
          if (bytesRead === 0) break;
          await this.append(room.subarray(0, bytesRead));
          done += bytesRead;
        }
        rooms.push(room);
      };
      copies.push(this.add(parts.slice(first, end), copy));
    }
    await Promise.all(copies);
  }

  /** Always to a given place: on Windows, reading in a thread moves the one where the file would go on by itself. */
  private async append(bytes: Uint8Array): Promise<void> {
    for (let done = 0; done < bytes.byteLength; ) {
      const { bytesWritten } = await this.handle.write(bytes, done, undefined, this.written);
      done += bytesWritten;
      this.written += bytesWritten;
    }
  }

  private async add(added: Omit<Part, "start">[], write: () => Promise<void>): Promise<void> {
    const first = this.parts.length;
    for (const { size, digest } of added) {
      this.parts.push({ start: this.size, size, digest });
      this.size += size;
    }
    const parts = this.parts.slice(first);
    const written = this.lastWritten.then(write);
    this.lastWritten = written;
    this.follow(written.then(() => Promise.all(parts.map((part) => this.check(part)))));
    await written;
    this.unsaved += parts.reduce((sum, { size }) => sum + size, 0);
    if (this.unsaved < FLUSHED) return;
    this.unsaved = 0;
    this.follow(this.handle.datasync());
  }

  private async check({ start, size, digest }: Part): Promise<void> {
    if ((await digestOfPart(this.handle.fd, start, size)) !== (await digest)) throw notKept();
  }

  /** It is heard of at the end. */
  private follow(check: Promise<unknown>): void {
    check.catch(() => {});
    this.checks.push(check);
  }

  /** Resolves once the disk holds exactly what was received. */
  async finish(): Promise<void> {
    await this.lastWritten;
    await Promise.all([...this.checks, this.handle.sync()]);
    if ((await this.handle.stat()).size !== this.size) throw notKept();
  }

  /** Resolves when nothing is being written or read any more. */
  async settle(): Promise<void> {
    await Promise.allSettled(this.checks);
  }
}

const notKept = () => new Error("The disk did not keep the file as it was written");
