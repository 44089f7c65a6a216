import {
  curve,
  filter,
  harmonics,
  mix,
  noise,
  random,
  rate,
  type Signal,
  scaled,
  shaped,
  signal,
  struck,
} from "./signal.ts";

/** Resonances of the mouth, in Hertz, at a time. */
type Mouth = [time: number, first: number, second: number, third?: number];

/** What people say; animals have a shorter or longer mouth. */
export const vowels = {
  a: [780, 1250, 2600],
  e: [500, 1850, 2550],
  i: [290, 2300, 3050],
  o: [480, 850, 2500],
  u: [320, 750, 2300],
} as const;

interface Voice {
  seconds: number;
  pitch: (time: number) => number;
  mouth: Mouth[];
  volume?: (time: number) => number;
  /** How much air can be heard, from 0 to 1. */
  breath?: number;
  /** Trembling of the voice from one moment to the next. */
  rough?: number;
  seed?: number;
}

/** A voice: vocal cords, air, and the resonances of a mouth that moves. */
export function voice({ seconds, pitch, mouth, volume, breath = 0.06, rough = 0.012, seed = 1 }: Voice): Signal {
  const next = random(seed);
  let tremble = 0;
  const cords = harmonics(
    seconds,
    (time) => {
      tremble = tremble * 0.985 + (next() - 0.5) * 0.35;
      return Math.max(30, pitch(time) * (1 + rough * tremble));
    },
    (partial) => 1 / partial,
  );
  const air = filter(noise(seconds, seed + 7), "high", 700);
  const source = cords.map((sample, i) => sample * (1 - breath * 0.7) + air[i]! * breath * 1.6);
  const formant = (place: 1 | 2 | 3) =>
    curve(...mouth.map((point): [number, number] => [point[0], point[place] ?? point[2] * 1.7]));
  const result = mix(
    [0, filter(source, "band", formant(1), 5)],
    [0, filter(source, "band", formant(2), 9), 0.75],
    [0, filter(source, "band", formant(3), 11), 0.4],
    [0, filter(source, "band", 3800, 8), 0.14],
  );
  const loud = volume ?? curve([0, 0.001], [seconds * 0.12, 1], [seconds * 0.72, 0.8], [seconds, 0.001]);
  return shaped(result, loud);
}

/** Vowels one after the other, evenly spread over the time. */
export const saying = (seconds: number, letters: string, size = 1): Mouth[] =>
  [...letters].map((letter, i): Mouth => {
    const [first, second, third] = vowels[letter as keyof typeof vowels];
    return [(i / Math.max(1, letters.length - 1)) * seconds, first * size, second * size, third * size];
  });

/** A bird's call: a clear tone that glides through the points. */
export function whistle(seconds: number, ...points: [time: number, pitch: number][]): Signal {
  const pitch = curve(...points);
  let phase = 0;
  return signal(seconds, (time) => {
    phase += pitch(time) / rate;
    const loud = Math.sin(Math.PI * Math.min(1, time / seconds)) ** 0.6;
    return loud * (Math.sin(2 * Math.PI * phase) + 0.15 * Math.sin(4 * Math.PI * phase));
  });
}

/** The same sound several times; each time may be a little different. */
export const repeated = (times: readonly number[], make: (index: number) => Signal): Signal =>
  mix(...times.map((at, i) => [at, make(i)] as const));

/** A short burst of noise in one range: hooves, steps, knocks. */
export const knock = (frequency: number, decay: number, seed = 1, q = 4): Signal => {
  const strike = struck(0.0008, decay);
  const hit = shaped(filter(noise(decay + 0.01, seed), "band", frequency, q), strike);
  const body = signal(
    decay + 0.01,
    (time) => Math.sin(2 * Math.PI * frequency * time * (1 - time * 0.6)) * strike(time),
  );
  return mix([0, hit, 2.2], [0, scaled(body, 0.7)]);
};
