// How a value travels: its JSON, then the lists of bytes and samples in it as they are. A message is cut into frames,
// since a data channel refuses large ones; the first byte of a frame tells whether the message ends with it.

const LONGEST_FRAME = 200_000;
/** In bytes. Files travel whole, and a long piece of music is large, but nobody may fill the memory of others. */
export const LONGEST_MESSAGE = 512 * 1024 * 1024;

type List = Uint8Array | Float32Array;
/** Stands in the JSON where a list was. */
const PLACE = "\0list";

const encoder = new TextEncoder();
const decoder = new TextDecoder();
/** Samples begin at multiples of their size. */
const aligned = (length: number) => Math.ceil(length / 4) * 4;

export function encode(value: unknown): Uint8Array {
  const found: List[] = [];
  const body = JSON.stringify(value, (_key, item: unknown) =>
    item instanceof Uint8Array || item instanceof Float32Array ? { [PLACE]: found.push(item) - 1 } : item,
  );
  const sizes = found.map((list) => [list instanceof Uint8Array ? 0 : 1, list.byteLength]);
  const head = encoder.encode(`${JSON.stringify(sizes)}\n${body}`);
  let end = aligned(4 + head.length);
  const starts = found.map((list) => {
    const start = end;
    end = aligned(start + list.byteLength);
    return start;
  });
  const bytes = new Uint8Array(end);
  new DataView(bytes.buffer).setUint32(0, head.length);
  bytes.set(head, 4);
  found.forEach((list, index) => {
    bytes.set(new Uint8Array(list.buffer, list.byteOffset, list.byteLength), starts[index]);
  });
  return bytes;
}

/** Throws when the bytes are not those of a value. */
export function decode(bytes: Uint8Array): unknown {
  const headLength = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength).getUint32(0);
  const head = decoder.decode(bytes.subarray(4, 4 + headLength));
  const split = head.indexOf("\n");
  let end = aligned(4 + headLength);
  const found = (JSON.parse(head.slice(0, split)) as [number, number][]).map(([kind, length]) => {
    const start = end;
    end = aligned(start + length);
    // Lists that lie over each other would fill the memory with copies of the same bytes.
    if (!(length >= 0) || start + length > bytes.length) throw new Error("A list is longer than its message");
    const copy = bytes.slice(start, start + length);
    return kind === 0 ? copy : new Float32Array(copy.buffer, 0, Math.floor(copy.length / 4));
  });
  const body = head.slice(split + 1);
  if (found.length === 0) return JSON.parse(body);
  return JSON.parse(body, (_key, item) =>
    typeof item === "object" && item !== null && PLACE in item ? found[item[PLACE] as number] : item,
  );
}

/** Throws when nobody would take it. */
export function* framesOf(message: Uint8Array): Generator<Uint8Array> {
  if (message.length > LONGEST_MESSAGE) throw new Error("A message is too long");
  for (let start = 0; start < message.length; start += LONGEST_FRAME) {
    const part = message.subarray(start, start + LONGEST_FRAME);
    const frame = new Uint8Array(part.length + 1);
    frame[0] = start + LONGEST_FRAME >= message.length ? 1 : 0;
    frame.set(part, 1);
    yield frame;
  }
}

/** Puts frames together again. */
export class Frames {
  #parts: Uint8Array[] = [];
  #length = 0;

  /** The message that ends with this frame; null when more is to come. Throws when it is too long. */
  add(frame: Uint8Array): Uint8Array | null {
    this.#length += frame.length - 1;
    if (this.#length > LONGEST_MESSAGE) throw new Error("A message is too long");
    this.#parts.push(frame.subarray(1));
    if (frame[0] !== 1) return null;
    const message = new Uint8Array(this.#length);
    let end = 0;
    for (const part of this.#parts) {
      message.set(part, end);
      end += part.length;
    }
    this.#parts = [];
    this.#length = 0;
    return message;
  }
}
