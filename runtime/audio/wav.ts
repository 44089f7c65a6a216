import { finishAtOnce, type Steps } from "../util/steps.ts";
import { decodeAdpcm } from "./adpcm.ts";

export interface Samples {
  sampleRate: number;
  /** One list of samples from -1 to 1 for each channel, all of one length. */
  channels: Float32Array[];
}

/** Codings that the format chunk names. */
const PCM = 1;
const FLOAT = 3;
const ADPCM = 17;
/** The coding itself stands further behind, in the first bytes of a long id. */
const EXTENSIBLE = 0xfffe;

const viewOf = (bytes: Uint8Array, start = 0, end = bytes.length) =>
  new DataView(bytes.buffer, bytes.byteOffset + start, end - start);

const textAt = (bytes: Uint8Array, start: number) => String.fromCharCode(...bytes.subarray(start, start + 4));

export const isWav = (bytes: Uint8Array) => textAt(bytes, 0) === "RIFF" && textAt(bytes, 8) === "WAVE";

/** The first chunk of each name. */
function readChunks(bytes: Uint8Array): Map<string, DataView> {
  const chunks = new Map<string, DataView>();
  const view = viewOf(bytes);
  for (let start = 12; start + 8 <= bytes.length; ) {
    const name = textAt(bytes, start);
    const size = view.getUint32(start + 4, true);
    start += 8;
    // Files that were written as a stream, or were cut off, claim more than there is, or never learned their size.
    const end = name === "data" && size === 0 ? bytes.length : Math.min(start + size, bytes.length);
    if (!chunks.has(name)) chunks.set(name, viewOf(bytes, start, end));
    start += size + (size % 2);
  }
  return chunks;
}

type ReadSample = (view: DataView, place: number) => number;

/** By the bytes of a sample. Only samples of one byte have no sign. */
const wholeNumbers: Record<number, ReadSample> = {
  1: (view, place) => (view.getUint8(place) - 128) / 128,
  2: (view, place) => view.getInt16(place, true) / 32768,
  3: (view, place) => (view.getInt16(place + 1, true) * 256 + view.getUint8(place)) / 8388608,
  4: (view, place) => view.getInt32(place, true) / 2147483648,
};
/** One that is no number would silence all that an effect makes of the samples behind it. */
const orSilence = (sample: number) => (Number.isFinite(sample) ? sample : 0);
const fractions: Record<number, ReadSample> = {
  4: (view, place) => orSilence(view.getFloat32(place, true)),
  8: (view, place) => orSilence(view.getFloat64(place, true)),
};

/** Samples that are read or written in one go: a few milliseconds of work. */
const STRETCH = 2 ** 19;

/** Does something with each stretch of a sound, and offers to stop between two of them. */
export function* inStretches(length: number, act: (start: number, end: number) => void): Steps<void> {
  for (let start = 0; start < length; start += STRETCH) {
    if (start > 0) yield;
    act(start, Math.min(start + STRETCH, length));
  }
}

function* decodePcm(data: DataView, channelCount: number, width: number, read: ReadSample): Steps<Samples["channels"]> {
  const frameSize = width * channelCount;
  const length = Math.floor(data.byteLength / frameSize);
  const channels = Array.from({ length: channelCount }, () => new Float32Array(length));
  const readStretch = (samples: Float32Array, channel: number, start: number, end: number) => {
    for (let i = start, place = start * frameSize + channel * width; i < end; i++, place += frameSize) {
      samples[i] = read(data, place);
    }
  };
  for (const [channel, samples] of channels.entries()) {
    yield* inStretches(length, (start, end) => readStretch(samples, channel, start, end));
  }
  return channels;
}

/** Reads PCM and IMA ADPCM; throws on anything else. */
export function* readWav(bytes: Uint8Array): Steps<Samples> {
  if (!isWav(bytes)) throw new Error("This is not a WAV file.");
  const chunks = readChunks(bytes);
  const format = chunks.get("fmt ");
  const data = chunks.get("data");
  if (!format || format.byteLength < 16 || !data) throw new Error("The WAV file is not complete.");

  const named = format.getUint16(0, true);
  const coding = named === EXTENSIBLE && format.byteLength >= 26 ? format.getUint16(24, true) : named;
  const channelCount = format.getUint16(2, true);
  const sampleRate = format.getUint32(4, true);
  if (channelCount === 0 || sampleRate === 0) throw new Error("The WAV file has no channels or no rate.");

  if (coding === ADPCM) {
    const blockSize = format.getUint16(12, true);
    const channels = decodeAdpcm(data, channelCount, blockSize);
    // The last block is filled up; this chunk knows where the sound really ends. Some programs count wrongly there.
    const facts = chunks.get("fact");
    const length = facts && facts.byteLength >= 4 ? facts.getUint32(0, true) : 0;
    const samplesInBlock = (2 * blockSize) / channelCount - 7;
    const isInLastBlock = length > Math.max(0, channels[0]!.length - samplesInBlock);
    return { sampleRate, channels: isInLastBlock ? channels.map((samples) => samples.slice(0, length)) : channels };
  }
  const width = Math.ceil(format.getUint16(14, true) / 8);
  const read = { [PCM]: wholeNumbers, [FLOAT]: fractions }[coding]?.[width];
  if (!read) throw new Error(`The WAV file has the unknown coding ${coding} with ${width} bytes a sample.`);
  return { sampleRate, channels: yield* decodePcm(data, channelCount, width, read) };
}

export const decodeWav = (bytes: Uint8Array): Samples => finishAtOnce(readWav(bytes));

/** Writes 16-bit PCM. What was read from such a file comes out as it was. */
export function* writeWav(sampleRate: number, channels: readonly Float32Array[]): Steps<Uint8Array<ArrayBuffer>> {
  const length = channels[0]?.length ?? 0;
  if (channels.length === 0 || channels.some((samples) => samples.length !== length))
    throw new Error("A sound needs channels of one length.");
  if (!(sampleRate > 0)) throw new Error(`${sampleRate} is no sample rate.`);
  const rate = Math.round(sampleRate);
  const frameSize = 2 * channels.length;
  const bytes = new Uint8Array(44 + length * frameSize);
  const view = viewOf(bytes);
  const write = (place: number, text: string) => bytes.set(new TextEncoder().encode(text), place);
  write(0, "RIFF");
  view.setUint32(4, bytes.length - 8, true);
  write(8, "WAVEfmt ");
  view.setUint32(16, 16, true);
  view.setUint16(20, PCM, true);
  view.setUint16(22, channels.length, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * frameSize, true);
  view.setUint16(32, frameSize, true);
  view.setUint16(34, 16, true);
  write(36, "data");
  view.setUint32(40, length * frameSize, true);
  const writeStretch = (samples: Float32Array, channel: number, start: number, end: number) => {
    // Half the time of Math.round, and the same result.
    for (let i = start, place = 44 + 2 * channel + start * frameSize; i < end; i++, place += frameSize) {
      const sample = Math.floor(samples[i]! * 32768 + 0.5);
      view.setInt16(place, Math.max(-32768, Math.min(32767, sample)), true);
    }
  };
  for (const [channel, samples] of channels.entries()) {
    yield* inStretches(length, (start, end) => writeStretch(samples, channel, start, end));
  }
  return bytes;
}

export const encodeWav = (...sound: Parameters<typeof writeWav>): Uint8Array<ArrayBuffer> =>
  finishAtOnce(writeWav(...sound));
