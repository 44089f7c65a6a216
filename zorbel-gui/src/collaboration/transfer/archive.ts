import { crc32 } from "#runtime/serialise/crc32.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import { pause } from "#runtime/util/steps.ts";

export const CHUNK_SIZE = 65_536;
/** Packing fewer bytes takes as long as sending them. */
const SMALL = 1 << 18;
/** Bytes that are summed up at a time. */
const STEP = 1 << 20;

export interface ProjectArchive {
  pieces: Uint8Array[];
  totalSize: number;
  /** Signed. */
  checksum: number;
}

/** Packs the files of a project. The page goes on meanwhile, however many there are. */
export async function packProject(files: Record<string, Uint8Array>): Promise<ProjectArchive> {
  const size = Object.values(files).reduce((sum, data) => sum + data.length, 0);
  const pieces = await packArchive(Object.entries(files), size > SMALL);
  let checksum = 0;
  let totalSize = 0;
  for (const piece of pieces) {
    totalSize += piece.length;
    for (let at = 0; at < piece.length; at += STEP) {
      checksum = crc32(piece.subarray(at, at + STEP), checksum);
      await pause();
    }
  }
  return { pieces, totalSize, checksum: checksum | 0 };
}

/** The archive in equal chunks; only the last one may be shorter. They share its bytes where they can. */
export function* chunksOf(pieces: Iterable<Uint8Array>): Generator<Uint8Array> {
  let begun: Uint8Array[] = [];
  let length = 0;
  for (const piece of pieces) {
    for (let at = 0; at < piece.length; ) {
      const part = piece.subarray(at, at + CHUNK_SIZE - length);
      begun.push(part);
      at += part.length;
      length += part.length;
      if (length < CHUNK_SIZE) continue;
      yield begun.length === 1 ? part : joinPieces(begun);
      begun = [];
      length = 0;
    }
  }
  if (length > 0) yield joinPieces(begun);
}

/** Puts an archive together from its chunks and checks it. */
export class ArrivingArchive {
  readonly #chunks: Uint8Array[] = [];
  receivedSize = 0;

  constructor(
    readonly totalSize: number,
    readonly checksum: number,
  ) {}

  add(chunk: Uint8Array): void {
    this.#chunks.push(chunk);
    this.receivedSize += chunk.length;
  }

  async finish(): Promise<Uint8Array<ArrayBuffer>> {
    const { totalSize, receivedSize, checksum } = this;
    if (receivedSize !== totalSize) {
      throw new Error(`Stream incomplete: received ${receivedSize} bytes, expected ${totalSize} bytes`);
    }
    const whole = new Uint8Array(totalSize);
    let found = 0;
    let at = 0;
    for (const chunk of this.#chunks) {
      whole.set(chunk, at);
      at += chunk.length;
      found = crc32(chunk, found);
      await pause();
    }
    if ((found | 0) !== checksum) throw new Error(`Checksum mismatch: expected ${checksum}, got ${found | 0}`);
    return whole;
  }
}

/** Bytes as they come off the wire; null for anything else. */
export function readBytes(value: unknown): Uint8Array | null {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  if (ArrayBuffer.isView(value)) return new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
  return Array.isArray(value) && value.every((byte) => typeof byte === "number") ? Uint8Array.from(value) : null;
}
