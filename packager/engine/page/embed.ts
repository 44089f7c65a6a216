import { base85encode } from "#runtime/packaged/base85.ts";
import { CHUNK_TYPE } from "#runtime/packaged/load-project.ts";

const CHUNK_SIZE = 65536;

/** The bytes as elements that no browser runs, and that the page reads one after another. */
export function* projectChunks(data: Uint8Array): Generator<string> {
  for (let start = 0; start < data.length; start += CHUNK_SIZE) {
    const chunk = data.subarray(start, start + CHUNK_SIZE);
    yield `<script type="${CHUNK_TYPE}" data-size="${chunk.length}">${base85encode(chunk)}</script>\n`;
  }
}

/** JSON that may stand inside a script element. */
export const scriptJson = (value: unknown): string => JSON.stringify(value).replace(/</g, "\\u003c");
