/*
 * Checks the WAV reader and writer against files laid out byte by byte. `makeWav` puts a format
 * and some data into a whole file, and the table of cases feeds such files to `decodeWav`.
 * Compressed sound comes from a fixed file instead. The later tests send samples through the
 * writer and back, in one go and step by step, and the last one gives input that has to throw.
 */
import { expect, test } from "vitest";
import { decodeWav, encodeWav, writeWav } from "./wav.ts";

const text = (letters: string) => [...letters].map((letter) => letter.charCodeAt(0));
/**
 * Lowest byte first, as WAV files want it: `number(22050, 2)` gives 34 and 86.
 */
const number = (value: number, bytes: number) => Array.from({ length: bytes }, (_, i) => (value / 256 ** i) & 255);

interface Format {
  coding: number;
  bits: number;
  channelCount?: number;
  more?: number[];
}

/**
 * `claimedSize` changes the size written for the data chunk and not the data, so that a wrong size
 * can be tried. The 0 behind "RIFF" does not matter, since the reader does not look at that size.
 */
function makeWav({ coding, bits, channelCount = 1, more = [] }: Format, data: number[], claimedSize = data.length) {
  const width = (bits / 8) * channelCount;
  const format = [coding, channelCount].flatMap((value) => number(value, 2));
  format.push(...number(22050, 4), ...number(22050 * width, 4), ...number(width, 2), ...number(bits, 2), ...more);
  return Uint8Array.of(
    ...[...text("RIFF"), ...number(0, 4), ...text("WAVE")],
    // A chunk of an odd size is followed by a byte that belongs to nobody.
    ...[...text("LIST"), ...number(3, 4), 1, 2, 3, 0],
    ...[...text("fmt "), ...number(format.length, 4), ...format],
    ...[...text("data"), ...number(claimedSize, 4), ...data],
  );
}

const floats = (values: number[]) => [...new Uint8Array(Float32Array.from(values).buffer)];
const doubles = (values: number[]) => [...new Uint8Array(Float64Array.from(values).buffer)];
/**
 * Follows the first 16 bytes of the format chunk, so the pair 1, 0 lands at byte 24, where the
 * reader looks for the coding itself.
 */
const extension = [22, 0, 16, 0, 4, 0, 0, 0, 1, 0, ...Array(14).fill(7)];

test.each<[string, Uint8Array, number[][]]>([
  ["8 bits", makeWav({ coding: 1, bits: 8 }, [0, 128, 192]), [[-1, 0, 0.5]]],
  ["16 bits", makeWav({ coding: 1, bits: 16 }, [0, 128, 0, 0, 0, 64]), [[-1, 0, 0.5]]],
  ["24 bits", makeWav({ coding: 1, bits: 24 }, [0, 0, 128, 0, 0, 64, 0, 0, 224]), [[-1, 0.5, -0.25]]],
  ["32 bits", makeWav({ coding: 1, bits: 32 }, [0, 0, 0, 128, 0, 0, 0, 64]), [[-1, 0.5]]],
  ["fractions", makeWav({ coding: 3, bits: 32 }, floats([-1, Number.NaN, 0.25])), [[-1, 0, 0.25]]],
  ["long fractions", makeWav({ coding: 3, bits: 64 }, doubles([-1, 0.25])), [[-1, 0.25]]],
  ["the long format chunk", makeWav({ coding: 0xfffe, bits: 16, more: extension }, [0, 64]), [[0.5]]],
  [
    "two channels",
    makeWav({ coding: 1, bits: 8, channelCount: 2 }, [0, 192, 128, 64]),
    [
      [-1, 0],
      [0.5, -0.5],
    ],
  ],
  ["a size never filled in", makeWav({ coding: 1, bits: 16 }, [0, 64, 0, 128], 0xffffffff), [[0.5, -1]]],
  ["a size that stayed 0", makeWav({ coding: 1, bits: 16 }, [0, 64, 0, 128], 0), [[0.5, -1]]],
])("reads %s", (_, bytes, channels) => {
  // The bytes of an asset may begin anywhere in their memory.
  const moved = new Uint8Array(bytes.length + 1);
  moved.set(bytes, 1);
  // The view begins at the odd offset 1. Laying a Float32Array over that memory would throw; a
  // DataView reads it.
  const read = decodeWav(moved.subarray(1));
  expect(read.sampleRate).toBe(22050);
  expect(read.channels.map((samples) => [...samples])).toEqual(channels);
});

// A count of 20 would end the sound before its last block, so the reader ignores it and gives all
// 43 samples.
test.each([
  { count: 40, read: 40 },
  { count: 20, read: 43 },
])("reads IMA ADPCM in two channels, with a last block cut short and a count of $count", ({ count, read }) => {
  // Coded elsewhere from 40 samples of the two waves below.
  const file =
    "UklGRnQAAABXQVZFZm10IBQAAAARAAIAIlYAACJWAAAYAAQAAgARAGZhY3QEAAAAKAAAAGRhdGFAAAAAAAA8AAAANgBFMiISNTQzJIGp69sjIyIC" +
    "tBdAABpOMQDLy7qqiLq9zZqIMUTLvLy81NI8APUDOgA1NEMzy7u8ug==";
  const bytes = Buffer.from(file, "base64");
  bytes.writeUInt32LE(count, bytes.indexOf("fact") + 8);
  const { channels } = decodeWav(bytes);
  // A sound that ends in its first block, and whose writer did not count at all.
  bytes.writeUInt32LE(0, bytes.indexOf("fact") + 8);
  // A count of 0 must not cut the sound to nothing. The reader's lower bound of 0 sees to that
  // where the only block is shorter than a full one.
  expect(decodeWav(bytes.subarray(0, -48)).channels[0]).toHaveLength(9);
  for (const [channel, length] of [6, 11].entries()) {
    expect(channels[channel]).toHaveLength(read);
    const faults = [...channels[channel]!.slice(0, 40)].map(
      (sample, i) => sample - (20000 / 32768) * Math.sin(i / length),
    );
    expect(Math.max(...faults.map(Math.abs))).toBeLessThan(0.012);
  }
});

test("writes what it read without a change, and cuts off what is too loud", () => {
  const samples = Float32Array.of(-1, 1 / 32768, -1 / 32768, 32767 / 32768, 1.5, -1.5, Number.NaN);
  const written = encodeWav(44100, [samples, samples.toReversed()]);
  const read = decodeWav(written);
  expect(read.sampleRate).toBe(44100);
  // 1.5 becomes 49152 and is cut to 32767, -1.5 is cut to -32768, and NaN is stored as 0.
  expect([...read.channels[0]!]).toEqual([...samples.slice(0, 4), 32767 / 32768, -1, 0]);
  expect(encodeWav(read.sampleRate, read.channels)).toEqual(written);
});

test("stops on the way through a long sound, and loses nothing there", () => {
  const samples = Float32Array.from({ length: 1_100_000 }, (_, i) => ((i * 7) % 32768) / 32768);
  const work = writeWav(44100, [samples, samples.toReversed()]);
  let stops = 0;
  let step = work.next();
  for (; !step.done; step = work.next()) stops++;
  // A stretch is 524288 samples, so each channel takes three with two stops between them. More
  // than two stops show that both channels are interrupted.
  expect(stops).toBeGreaterThan(2);
  const [left, right] = decodeWav(step.value).channels;
  expect(left!.findIndex((sample, i) => sample !== samples[i])).toBe(-1);
  expect(right!.findIndex((sample, i) => sample !== samples.at(-1 - i))).toBe(-1);
});

test("refuses what it cannot read or write", () => {
  expect(() => decodeWav(Uint8Array.from(text("ID3 not a wav file")))).toThrow();
  expect(() => decodeWav(makeWav({ coding: 85, bits: 16 }, [0, 0]))).toThrow(/85/);
  // The cut falls inside the format chunk, 8 bytes after its content begins.
  expect(() => decodeWav(makeWav({ coding: 1, bits: 16 }, []).subarray(0, 40))).toThrow();
  expect(() => encodeWav(44100, [])).toThrow();
  expect(() => encodeWav(44100, [new Float32Array(2), new Float32Array(3)])).toThrow();
});
