import { readWav, type Samples, writeWav } from "#runtime/audio/index.ts";
import type { AssetLike } from "#runtime/model/records.ts";
import { finishInTurns } from "#runtime/util/steps.ts";
import type { AssetContext } from "./context.ts";

export interface MergedSound {
  asset: AssetLike;
  length: { rate: number; sampleCount: number };
}

/** Files round to steps of this size, and the editor makes one channel of several. */
const STEP = 1 / 32768;

/** The stretch that is no longer as it was, and what is there now. */
function changeSince(base: Float32Array, now: Float32Array) {
  const isSame = (i: number, j: number) => Math.abs(base[i]! - now[j]!) < STEP;
  const shorter = Math.min(base.length, now.length);
  let start = 0;
  while (start < shorter && isSame(start, start)) start++;
  let left = 0;
  while (left < shorter - start && isSame(base.length - 1 - left, now.length - 1 - left)) left++;
  return { start, end: base.length - left, samples: now.subarray(start, now.length - left) };
}

function mix({ channels }: Samples): Float32Array {
  const [first = new Float32Array(0), ...others] = channels;
  if (others.length === 0) return first;
  return first.map((sample, i) => others.reduce((sum, other) => sum + other[i]!, sample) / channels.length);
}

/**
 * Puts together what two people have made of one sound at the same time, each in a part of his own. Nothing when the parts
 * overlap, or when it is no WAV file: then the later version counts.
 */
export async function mergeSounds(
  { files }: AssetContext,
  base: AssetLike,
  theirs: AssetLike,
  mine: AssetLike,
): Promise<MergedSound | null> {
  const versions: Samples[] = [];
  try {
    for (const { data } of [base, theirs, mine]) versions.push(await finishInTurns(readWav(data)));
  } catch {
    return null;
  }
  const rate = versions[0]!.sampleRate;
  if (versions.some(({ sampleRate }) => sampleRate !== rate)) return null;
  const [old, ...edited] = versions.map(mix) as [Float32Array, ...Float32Array[]];
  const [first, second] = edited.map((now) => changeSince(old, now)).sort((a, b) => a.start - b.start || a.end - b.end);
  if (first!.end > second!.start) return null;
  const parts = [
    old.subarray(0, first!.start),
    first!.samples,
    old.subarray(first!.end, second!.start),
    second!.samples,
    old.subarray(second!.end),
  ];
  const samples = new Float32Array(parts.reduce((length, part) => length + part.length, 0));
  let place = 0;
  for (const part of parts) {
    samples.set(part, place);
    place += part.length;
  }
  const asset = await files.take("wav", await finishInTurns(writeWav(rate, [samples])));
  return { asset, length: { rate, sampleCount: samples.length } };
}
