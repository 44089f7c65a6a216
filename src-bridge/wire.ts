/**
 * Messages between a page and the main process are JSON over one WebSocket. Small arrays of bytes from the page stand in
 * them as letters. Others go beside them, each as the body of a request to the page's own server or through a file that
 * both share: no text has to hold them.
 */

// Scripts of the page may replace them later.
const { parse, stringify } = JSON;

type Path = (string | number)[];
export type Bytes = ArrayBuffer | Uint8Array;

/** Bytes that the main process reads while it sends them, so that it never holds a large file. */
export class ByteSource {
  constructor(
    readonly byteLength: number,
    readonly read: () => AsyncIterable<Uint8Array>,
  ) {}
}

interface Packed {
  rest: unknown;
  /** Where each array of bytes belongs, and the name that it travels under. */
  bytes: [Path, string][];
}

export const BRIDGE_PATH = "/.bridge";
/** Header of the requests that carry bytes. */
export const SECRET_HEADER = "x-pq-secret";
/** Before a letter for each byte, which is the name of small arrays. */
export const CONTENT = ":";
export const namedByContent = (data: Bytes): string => {
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  let name = CONTENT;
  // Not spread, and few at a time: this is many times faster.
  for (let start = 0; start < bytes.length; start += 1 << 12)
    name += String.fromCharCode.apply(null, bytes.subarray(start, start + (1 << 12)) as unknown as number[]);
  return name;
};

/** Largest array of bytes that goes through the file which page and main process share. */
export const PLACE_SIZE = 8 * 1024 * 1024;
/** Largest part of a file that is copied and checked as one. More would need fresh memory, which takes longer than copying. */
export const STRETCH_SIZE = 2 * 1024 * 1024;

/** The text of a message. `keep` takes each array of bytes and names it. */
export function pack<Kind extends Bytes | ByteSource = Bytes>(message: object, keep: (bytes: Kind) => string): string {
  const packed: Packed = { rest: null, bytes: [] };
  const take = (value: unknown, path: Path): unknown => {
    if (value instanceof ArrayBuffer || value instanceof Uint8Array || value instanceof ByteSource) {
      packed.bytes.push([path, keep(value as Kind)]);
      return null;
    }
    if (Array.isArray(value)) return value.map((item, i) => take(item, [...path, i]));
    if (value !== null && typeof value === "object" && Object.getPrototypeOf(value) === Object.prototype) {
      return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, take(item, [...path, key])]));
    }
    return value;
  };
  packed.rest = take(message, []);
  return stringify(packed);
}

/** Only what stands in the message itself: what a record inherits belongs to all others as well. */
function ownRecord(value: unknown, member: string | number): Record<string | number, unknown> {
  if (typeof value === "object" && value !== null && Object.hasOwn(value, member))
    return value as Record<string, unknown>;
  throw new Error("A message puts bytes where it has no place for them");
}

export async function unpack<Message>(
  text: string,
  fetchBytes: (name: string) => Bytes | Promise<Bytes>,
): Promise<Message> {
  const { rest, bytes } = parse(text) as Packed;
  for (const [path, name] of bytes) {
    const last = path.pop()!;
    let holder = rest;
    for (const step of path) holder = ownRecord(holder, step)[step];
    ownRecord(holder, last)[last] = await fetchBytes(name);
  }
  return rest as Message;
}

/** First text of a page's connection. */
export interface Hello {
  secret: string;
}
export interface Call {
  id: number;
  operation: string;
  args: unknown[];
}
export interface Answer {
  id: number;
  result?: unknown;
  error?: { name: string; message: string };
}
export interface Event {
  event: string;
  args: unknown[];
}
