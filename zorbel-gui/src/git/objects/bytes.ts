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

/** Written by hand: a blob would take the bytes to another process first. */
async function pass(
  data: Uint8Array,
  stream: CompressionStream | DecompressionStream,
): Promise<Uint8Array<ArrayBuffer>> {
  const writer = stream.writable.getWriter();
  const write = async () => {
    for (let at = 0; at < data.length; at += STEP) {
      await writer.write(data.subarray(at, at + STEP) as Uint8Array<ArrayBuffer>);
      if (data.length > STEP) await pause();
    }
    await writer.close();
  };
  const [whole] = await Promise.all([new Response(stream.readable).arrayBuffer(), write()]);
  return new Uint8Array(whole);
}

export const pack = (data: Uint8Array) => pass(data, new CompressionStream("deflate"));
export const unpack = (data: Uint8Array) => pass(data, new DecompressionStream("deflate"));

export async function sha1(data: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest("SHA-1", data as Uint8Array<ArrayBuffer>));
}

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
