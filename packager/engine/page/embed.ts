import { base85encode } from "#runtime/packaged/base85.ts";
import { CHUNK_TYPE } from "#runtime/packaged/load-project.ts";

const CHUNK_SIZE = 65536;
const encoder = new TextEncoder();

/** The bytes as elements that no browser runs, and that the page reads one after another. */
export function projectChunks(data: Uint8Array): Uint8Array {
  const count = Math.ceil(data.length / CHUNK_SIZE);
  const begin = (size: number) => encoder.encode(`<script type="${CHUNK_TYPE}" data-size="${size}">`);
  const end = encoder.encode("</script>\n");
  const target = new Uint8Array(count * (begin(CHUNK_SIZE).length + end.length + (CHUNK_SIZE / 4) * 5));
  let length = 0;
  const add = (bytes: Uint8Array) => {
    target.set(bytes, length);
    length += bytes.length;
  };
  for (let start = 0; start < data.length; start += CHUNK_SIZE) {
    const chunk = data.subarray(start, start + CHUNK_SIZE);
    add(begin(chunk.length));
    const padded = new Uint8Array(Math.ceil(chunk.length / 4) * 4);
    padded.set(chunk);
    base85encode(padded, target, length);
    length += (padded.length / 4) * 5;
    add(end);
  }
  return target.subarray(0, length);
}

/** JSON that may stand inside a script element. */
export const scriptJson = (value: unknown): string => JSON.stringify(value).replace(/</g, "\\u003c");
