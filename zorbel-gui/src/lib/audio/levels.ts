/** Samples that one level of a waveform stands for. */
export const CHUNK = 1024;

/** The loudness of some samples: 0 for silence, above 1 for what is very loud. */
export function computeChunkLevel(samples: Float32Array, start: number, end: number, scale = 0.55): number {
  if (end === start) return 0;
  let sum = 0;
  for (let i = start; i < end; i++) sum += samples[i]! * samples[i]!;
  return Math.sqrt(Math.sqrt(sum / (end - start)) / scale);
}

export function computeChunkLevels(samples: Float32Array, chunkSize = CHUNK): number[] {
  const levels: number[] = [];
  for (let i = 0; i < samples.length; i += chunkSize) {
    levels.push(computeChunkLevel(samples, i, Math.min(i + chunkSize, samples.length)));
  }
  return levels;
}

/** Less than a frame's time on a slow machine. */
const SLICE = 1024 * CHUNK;

/** The same for a sound of any length, whose parts are read with room for other work in between. */
export async function computeLevelsOfLong(
  length: number,
  read: (start: number, end: number) => Float32Array,
  isWanted: () => boolean,
): Promise<number[] | null> {
  const levels: number[] = [];
  for (let i = 0; i < length; i += SLICE) {
    if (i > 0) await new Promise((resolve) => setTimeout(resolve));
    if (!isWanted()) return null;
    levels.push(...computeChunkLevels(read(i, i + SLICE)));
  }
  return levels;
}
