import type { FileHandle } from "node:fs/promises";
import { crc32 } from "node:zlib";
import type { Stretch } from "#bridge/types.ts";
import { STRETCH_SIZE } from "#bridge/wire.ts";

/** Stretches with no more between them are read together. */
const GAP = 1 << 12;
/** They are used again and again: fresh memory takes longer than copying. */
const rooms: Buffer[] = [];

/**
 * Gives the bytes of stretches, those of neighbours together. They stay until the next ones are asked for. No stretch may
 * be larger than `STRETCH_SIZE`.
 */
export async function* readStretches(file: FileHandle, stretches: readonly Stretch[]): AsyncGenerator<Uint8Array[]> {
  const room = rooms.pop() ?? Buffer.allocUnsafeSlow(STRETCH_SIZE);
  try {
    for (let first = 0, next = 0; first < stretches.length; first = next) {
      const [start, least] = stretches[first]!;
      let end = start + least;
      for (next++; next < stretches.length; next++) {
        const [at, size] = stretches[next]!;
        if (at < end || at > end + GAP || at + size > start + STRETCH_SIZE) break;
        end = at + size;
      }
      for (let at = start; at < end; ) {
        const { bytesRead } = await file.read(room, at - start, end - at, at);
        if (bytesRead === 0) throw new Error("The file has become shorter");
        at += bytesRead;
      }
      yield stretches.slice(first, next).map(([at, size]) => room.subarray(at - start, at - start + size));
    }
  } finally {
    rooms.push(room);
  }
}

/**
 * What a file holds where it is said to hold bytes with these sums: the stretches that can be copied from it, or null
 * where it holds something else.
 */
export async function compareStretches(file: FileHandle, said: readonly Stretch[]): Promise<(Stretch[] | null)[]> {
  const found = said.map(([start, size]) =>
    Array.from({ length: Math.ceil(size / STRETCH_SIZE) }, (_, i): Stretch => {
      const done = i * STRETCH_SIZE;
      return [start + done, Math.min(STRETCH_SIZE, size - done), 0];
    }),
  );
  const sums = said.map(() => 0);
  const all = found.flatMap((stretches, i) => stretches.map((stretch) => ({ stretch, i })));
  let next = 0;
  for await (const group of readStretches(file, found.flat())) {
    for (const bytes of group) {
      const { stretch, i } = all[next++]!;
      stretch[2] = crc32(bytes);
      sums[i] = found[i]!.length === 1 ? stretch[2] : crc32(bytes, sums[i]);
    }
  }
  return found.map((stretches, i) => (sums[i] === said[i]![2] ? stretches : null));
}
