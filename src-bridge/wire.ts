/**
 * Messages between a page and the main process: a text with the JSON, then one binary frame for each array of bytes
 * in it, so that large files are neither encoded nor copied.
 */

type Path = (string | number)[];
type Bytes = ArrayBuffer | Uint8Array;

export function pack(message: object): [string, ...Bytes[]] {
  const found: Bytes[] = [];
  const paths: Path[] = [];
  const take = (value: unknown, path: Path): unknown => {
    if (value instanceof ArrayBuffer || value instanceof Uint8Array) {
      found.push(value);
      paths.push(path);
      return null;
    }
    if (Array.isArray(value)) return value.map((item, i) => take(item, [...path, i]));
    if (value !== null && typeof value === "object" && Object.getPrototypeOf(value) === Object.prototype) {
      return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, take(item, [...path, key])]));
    }
    return value;
  };
  const rest = take(message, []);
  return [JSON.stringify({ rest, paths }), ...found];
}

/** Puts the frames of one connection together again. */
export class Unpacker<Message> {
  private message: unknown;
  private paths: Path[] = [];

  /** The message, once its last frame has come. */
  take(frame: string | Bytes): Message | undefined {
    if (typeof frame === "string") {
      const { rest, paths } = JSON.parse(frame);
      this.message = rest;
      this.paths = paths;
    } else {
      const path = this.paths.shift();
      if (!path) throw new Error("Bytes without a place");
      let holder = this.message as Record<string | number, unknown>;
      for (const step of path.slice(0, -1)) holder = holder[step] as Record<string | number, unknown>;
      holder[path.at(-1)!] = frame;
    }
    return this.paths.length === 0 ? (this.message as Message) : undefined;
  }
}

/** First message of a page. */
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
