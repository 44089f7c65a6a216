import { filter, rate, type Signal, samples, scaled, squeezed } from "./signal.ts";

/** What all sounds of the library keep to, in decibels. */
const wantedLoudness = -18;
const highestPeak = -2.5;

const decibels = (value: number) => 20 * Math.log10(Math.max(value, 1e-9));

/** Loudness of the loudest 0.2 seconds; the ear hears low tones less than high ones. */
function loudness(sound: Signal): number {
  const heard = filter(sound, "high", 90);
  const bright = filter(heard, "high", 1500);
  const window = Math.min(sound.length, samples(0.2));
  let [sum, loudest] = [0, 0];
  for (let i = 0; i < sound.length; i++) {
    // High tones count half as much again.
    heard[i]! += 0.58 * bright[i]!;
    sum += heard[i]! ** 2;
    if (i >= window) sum -= heard[i - window]! ** 2;
    loudest = Math.max(loudest, sum);
  }
  // Short sounds seem softer than long ones.
  return decibels(Math.sqrt(loudest / Math.max(window, samples(0.2))));
}

export const peak = (sound: Signal) => decibels(sound.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0));

/** Makes a sound ready for the library: no silence around it, soft ends, and as loud as the others. */
export function master(sound: Signal, { loops = false } = {}): Signal {
  // What lies below hearing only takes room.
  let result = filter(sound, "high", 25);
  if (!loops) result = trimmed(result);
  const gain = 10 ** ((wantedLoudness - loudness(result)) / 20);
  result = louderClicks(limited(scaled(result, gain)));
  return softEnds(result, loops ? 0.002 : 0.001, loops ? 0.004 : Math.min(0.06, result.length / rate / 6));
}

function trimmed(sound: Signal): Signal {
  const level = 10 ** ((peak(sound) - 52) / 20);
  const first = sound.findIndex((sample) => Math.abs(sample) > level);
  const last = sound.findLastIndex((sample) => Math.abs(sample) > level);
  return sound.slice(Math.max(0, first - samples(0.003)), last + samples(0.01));
}

/** Turns the sound down around peaks that are too high, and up again slowly. */
function limited(sound: Signal): Signal {
  const most = 10 ** (highestPeak / 20);
  const ahead = samples(0.003);
  const gains = new Float32Array(sound.length).fill(1);
  for (let i = 0; i < sound.length; i++) {
    const needed = most / Math.max(most, Math.abs(sound[i]!));
    if (needed < 1) for (let j = Math.max(0, i - ahead); j <= i; j++) gains[j] = Math.min(gains[j]!, needed);
  }
  let gain = 1;
  const back = 1 / samples(0.08);
  return sound.map((sample, i) => {
    gain = Math.min(gains[i]!, gain + back);
    return sample * gain;
  });
}

/** Clicks reach the highest peak long before they are as loud as other sounds: they are made fuller instead. */
function louderClicks(sound: Signal): Signal {
  const most = 10 ** (highestPeak / 20);
  let result = sound;
  for (let drive = 1.5; loudness(result) < wantedLoudness - 3 && drive < 12; drive *= 1.3) {
    result = scaled(squeezed(sound, drive / most), most);
  }
  return result;
}

function softEnds(sound: Signal, first: number, last: number): Signal {
  const [rise, fall] = [samples(first), samples(last)];
  const smooth = (part: number) => 0.5 - 0.5 * Math.cos(Math.PI * Math.min(1, part));
  return sound.map((sample, i) => sample * smooth(i / rise) * smooth((sound.length - 1 - i) / fall));
}
