import { finishAtOnce, type Steps } from "../util/steps.ts";
import { inStretches } from "./wav.ts";

/** Samples as the rest of the program hands them over. */
export interface SampleBuffer {
  readonly numberOfChannels: number;
  readonly sampleRate: number;
  readonly length: number;
  getChannelData(channel: number): Float32Array;
}

/** Platforms refuse buffers with fewer samples a second. */
const SLOWEST = 3000;

/** A buffer that can be played. It holds one silent sample at least, since the platform allows none without. */
export function* fillBuffer(sampleRate: number, channels: readonly Float32Array[]): Steps<AudioBuffer> {
  const repeats = Math.max(1, Math.ceil(SLOWEST / sampleRate));
  const buffer = new AudioBuffer({
    length: Math.max(1, (channels[0]?.length ?? 0) * repeats),
    numberOfChannels: Math.max(1, channels.length),
    sampleRate: sampleRate * repeats,
  });
  for (const [channel, samples] of channels.entries()) {
    const copy = buffer.getChannelData(channel);
    if (repeats === 1) {
      yield* inStretches(samples.length, (start, end) => copy.set(samples.subarray(start, end), start));
    } else for (const [i, sample] of samples.entries()) copy.fill(sample, i * repeats, (i + 1) * repeats);
  }
  return buffer;
}

export const makeBuffer = (...sound: Parameters<typeof fillBuffer>): AudioBuffer => finishAtOnce(fillBuffer(...sound));

export function toAudioBuffer(buffer: SampleBuffer): AudioBuffer {
  if (buffer instanceof AudioBuffer) return buffer;
  const channels = Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel));
  return makeBuffer(buffer.sampleRate, channels);
}
