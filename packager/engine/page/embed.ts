import { base85encode } from "#runtime/packaged/base85.ts";
import { CHUNK_TYPE } from "#runtime/packaged/load-project.ts";
import { pause } from "#runtime/util/steps.ts";

const CHUNK_SIZE = 65536;
const encoder = new TextEncoder();
const end = encoder.encode("</script>\n");

function projectChunk(data: Uint8Array): Uint8Array {
  const begin = encoder.encode(`<script type="${CHUNK_TYPE}" data-size="${data.length}">`);
  const padded = new Uint8Array(Math.ceil(data.length / 4) * 4);
  padded.set(data);
  const length = (padded.length / 4) * 5;
  const target = new Uint8Array(begin.length + length + end.length);
  target.set(begin);
  base85encode(padded, target, begin.length);
  target.set(end, begin.length + length);
  return target;
}

/** The bytes as elements that no browser runs, and that the page reads one after another. Gives way in between. */
export async function* projectChunks(
  data: Uint8Array,
  report: (progress: number) => void,
): AsyncGenerator<Uint8Array, void> {
  for (let start = 0; start < data.length; start += CHUNK_SIZE) {
    report(start / data.length);
    yield projectChunk(data.subarray(start, start + CHUNK_SIZE));
    await pause();
  }
}

/** JSON that may stand inside a script element. */
export const scriptJson = (value: unknown): string => JSON.stringify(value).replace(/</g, "\\u003c");
