import { checkHistoryObject } from "#runtime/serialise/bounds.ts";
import { joinPieces } from "#runtime/serialise/pack.ts";
import { ByteWriter, damagedHistory } from "./bytes.ts";

// A delta tells how a content is made of pieces of an older one and of new bytes. The form is git's.

/** The largest piece that one step can copy. */
const MOST_COPIED = 0xffffff;
const MOST_INSERTED = 127;

function writeSize(writer: ByteWriter, size: number): void {
  let rest = size;
  for (; rest > 127; rest = Math.floor(rest / 128)) writer.push((rest % 128) | 128);
  writer.push(rest);
}

/** Steps that follow on another are joined. */
export class DeltaWriter {
  private readonly writer = new ByteWriter();
  private copied = { start: 0, end: 0 };

  constructor(
    baseSize: number,
    private readonly target: Uint8Array,
  ) {
    writeSize(this.writer, baseSize);
    writeSize(this.writer, target.length);
  }

  copy(start: number, end: number): void {
    if (end === start) return;
    if (start === this.copied.end) this.copied.end = end;
    else {
      this.flush();
      this.copied = { start, end };
    }
  }

  /** Bytes of the target that the base does not have. */
  insert(start: number, end: number): void {
    if (end === start) return;
    this.flush();
    for (let at = start; at < end; at += MOST_INSERTED) {
      const piece = this.target.subarray(at, Math.min(at + MOST_INSERTED, end));
      this.writer.push(piece.length);
      this.writer.append(piece);
    }
  }

  finish(): Uint8Array<ArrayBuffer> {
    this.flush();
    return this.writer.finish();
  }

  private flush(): void {
    const { start, end } = this.copied;
    for (let at = start; at < end; at += MOST_COPIED) this.writeCopy(at, Math.min(MOST_COPIED, end - at));
    this.copied = { start: 0, end: 0 };
  }

  /** Only the bytes that are not zero are written; the first byte tells which. */
  private writeCopy(offset: number, size: number): void {
    const bytes = [offset, offset >>> 8, offset >>> 16, offset >>> 24, size, size >>> 8, size >>> 16].map(
      (n) => n & 255,
    );
    this.writer.push(bytes.reduce((flags, byte, i) => flags | (byte && 1 << i), 128));
    for (const byte of bytes) if (byte) this.writer.push(byte);
  }
}

function readSize(delta: Uint8Array, at: number): [size: number, next: number] {
  let size = 0;
  for (let scale = 1; ; scale *= 128) {
    const byte = delta[at++]!;
    size += (byte & 127) * scale;
    if (!(byte & 128)) return [size, at];
  }
}

/** More are joined, so that a row of changes cannot come to more pieces than there is memory for. */
const MOST_PIECES = 10_000;

/** Bytes made of pieces of others, which are copied only in the end: most changes pass nearly all of a project on. */
export class Joined {
  private pieces: Uint8Array[] = [];
  private ends: number[] = [];

  constructor(start?: Uint8Array) {
    if (start) this.add(start);
  }

  get length(): number {
    return this.ends.at(-1) ?? 0;
  }

  add(piece: Uint8Array): void {
    if (piece.length === 0) return;
    if (this.pieces.length === MOST_PIECES) {
      this.pieces = [this.finish()];
      this.ends = [this.length];
    }
    this.ends.push(this.length + piece.length);
    this.pieces.push(piece);
  }

  addPartOf({ ends, pieces }: Joined, start: number, end: number): void {
    let first = 0;
    for (let last = ends.length; first < last; ) {
      const middle = (first + last) >> 1;
      if (ends[middle]! > start) last = middle;
      else first = middle + 1;
    }
    for (let i = first; i < pieces.length; i++) {
      const begin = i > 0 ? ends[i - 1]! : 0;
      if (begin >= end) return;
      this.add(pieces[i]!.subarray(Math.max(0, start - begin), end - begin));
    }
  }

  finish(): Uint8Array<ArrayBuffer> {
    return joinPieces(this.pieces);
  }
}

/** `stored`: how many bytes of the history base and delta are made of. */
export function applyDelta(base: Joined, delta: Uint8Array, stored: number): Joined {
  const [baseSize, sizeAt] = readSize(delta, 0);
  const [size, start] = readSize(delta, sizeAt);
  // A few bytes can copy the base a thousand times.
  checkHistoryObject(stored, size);
  const target = new Joined();
  for (let at = start; at < delta.length && target.length <= size; ) {
    const step = delta[at++]!;
    if (step < 128) {
      target.add(delta.subarray(at, (at += step)));
      continue;
    }
    const [a, b, c, d, e, f, g] = Array.from({ length: 7 }, (_, i) => (step & (1 << i) ? delta[at++]! : 0)) as number[];
    const offset = a! + b! * 2 ** 8 + c! * 2 ** 16 + d! * 2 ** 24;
    target.addPartOf(base, offset, offset + (e! + f! * 2 ** 8 + g! * 2 ** 16 || 0x10000));
  }
  if (base.length !== baseSize || target.length !== size) {
    throw damagedHistory("A change does not fit its base");
  }
  return target;
}

/** Content is looked for in pieces of this many bytes. */
const PIECE = 16;
const FACTOR = 0x01000193;
/** What the first byte of a piece counts in its sum. */
const FIRST = Array.from({ length: PIECE - 1 }).reduce<number>((power) => Math.imul(power, FACTOR), 1);

/** Sums of all pieces from `start` on, each made of the one before. */
class Sums {
  sum = 0;
  constructor(
    private readonly bytes: Uint8Array,
    private at: number,
  ) {
    for (let i = at; i < at + PIECE; i++) this.sum = (Math.imul(this.sum, FACTOR) + bytes[i]!) | 0;
  }
  next(): void {
    const { bytes, at } = this;
    this.sum = (Math.imul(this.sum - Math.imul(bytes[at]!, FIRST), FACTOR) + bytes[at + PIECE]!) | 0;
    this.at++;
  }
}

/**
 * Writes a range of the target with whatever it has in common with a part of the base, which begins at `offset` there.
 */
export function writeDifference(
  writer: DeltaWriter,
  base: Uint8Array,
  offset: number,
  target: Uint8Array,
  [start, end]: readonly [start: number, end: number],
): void {
  const bits = Math.max(4, 32 - Math.clz32(base.length / PIECE));
  /** One place in the base for each sum, counted from 1. */
  const places = new Int32Array(1 << bits);
  const slot = (sum: number) => Math.imul(sum, 0x9e3779b1) >>> (32 - bits);
  for (let at = base.length - PIECE; at >= 0; at -= PIECE) places[slot(new Sums(base, at).sum)] = at + 1;

  let written = start;
  let at = start;
  let sums = at + PIECE <= end ? new Sums(target, at) : null;
  while (sums && at + PIECE <= end) {
    let found = places[slot(sums.sum)]! - 1;
    let length = 0;
    if (found >= 0) {
      while (at + length < end && found + length < base.length && base[found + length] === target[at + length])
        length++;
    }
    if (length < PIECE) {
      if (++at + PIECE <= end) sums.next();
      continue;
    }
    // The piece may have begun earlier.
    let matched = at;
    while (matched > written && found > 0 && base[found - 1] === target[matched - 1]) {
      matched--;
      found--;
    }
    writer.insert(written, matched);
    written = at + length;
    writer.copy(offset + found, offset + found + written - matched);
    at = written;
    sums = at + PIECE <= end ? new Sums(target, at) : null;
  }
  writer.insert(written, end);
}

export function makeDelta(base: Uint8Array, target: Uint8Array): Uint8Array<ArrayBuffer> {
  const writer = new DeltaWriter(base.length, target);
  writeDifference(writer, base, 0, target, [0, target.length]);
  return writer.finish();
}
