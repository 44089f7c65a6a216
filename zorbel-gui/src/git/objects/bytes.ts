import { checkHistoryObject } from "#runtime/serialise/bounds.ts";
import { joinPieces } from "#runtime/serialise/pack.ts";
import { pause } from "#runtime/util/steps.ts";

/** Several times faster than `encode` alone for long texts, as long as they hold only plain letters. */
export function toBytes(text: string): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  const bytes = new Uint8Array(text.length);
  return encoder.encodeInto(text, bytes).read === text.length ? bytes : encoder.encode(text);
}
export const toText = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

export const toHex = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");

export const fromHex = (text: string): Uint8Array =>
  Uint8Array.from(text.match(/../g) ?? [], (pair) => parseInt(pair, 16));

/** So many bytes go through a stream at a time, with room for the page in between. */
const STEP = 1 << 20;
/** While unpacking, since each of them may become a thousand. */
const PACKED_STEP = 1 << 16;

/** Written by hand: a blob would take the bytes to another process first. `onPart` hears how many have come out so far. */
async function pass(
  data: Uint8Array,
  stream: CompressionStream | DecompressionStream,
  step: number,
  onPart?: (length: number) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const write = async () => {
    const writer = stream.writable.getWriter();
    for (let at = 0; at < data.length; at += step) {
      await writer.write(data.subarray(at, at + step) as Uint8Array<ArrayBuffer>);
      if (data.length > step) await pause();
    }
    await writer.close();
  };
  const read = async () => {
    const parts: Uint8Array[] = [];
    let length = 0;
    const reader = stream.readable.getReader();
    try {
      for (let next = await reader.read(); !next.done; next = await reader.read()) {
        parts.push(next.value);
        length += next.value.length;
        onPart?.(length);
      }
    } finally {
      // The writing would wait for ever.
      reader.cancel().catch(() => {});
    }
    return joinPieces(parts);
  };
  const [whole] = await Promise.all([read(), write()]);
  return whole;
}

export const pack = (data: Uint8Array) => pass(data, new CompressionStream("deflate"), STEP);

/** Throws when the data is damaged, or becomes more than a history can hold. */
export const unpack = (data: Uint8Array) =>
  pass(data, new DecompressionStream("deflate"), PACKED_STEP, (length) => checkHistoryObject(data.length, length));

export async function sha1(data: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest("SHA-1", data as Uint8Array<ArrayBuffer>));
}

/** All damages are one to the user; the log has the detail. */
export const damagedHistory = (detail: string): Error =>
  new Error("The history of this project is damaged", { cause: detail });

/** Gathers small numbers and larger pieces of bytes. */
export class ByteWriter {
  private bytes = new Uint8Array(1024);
  length = 0;

  push(byte: number): void {
    if (this.length === this.bytes.length) this.grow(1);
    this.bytes[this.length++] = byte;
  }

  append(more: Uint8Array): void {
    if (this.length + more.length > this.bytes.length) this.grow(more.length);
    this.bytes.set(more, this.length);
    this.length += more.length;
  }

  finish(): Uint8Array<ArrayBuffer> {
    return this.bytes.slice(0, this.length);
  }

  private grow(room: number): void {
    const larger = new Uint8Array(Math.max(this.bytes.length * 2, this.length + room));
    larger.set(this.bytes.subarray(0, this.length));
    this.bytes = larger;
  }
}
