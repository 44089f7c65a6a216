/*
 * Holds the building blocks that the machine and nature sounds share. Each one makes a raw signal
 * from tones, partials or seeded noise and multiplies it by a volume over time. `recorded`
 * differs: it returns a function that asks the sound bank only when called. Volume curves are
 * written in seconds, so very short lengths can put their points out of order.
 */
import { play } from "./bank.ts";
import {
  curve,
  filter,
  harmonics,
  mix,
  noise,
  random,
  type Signal,
  shaped,
  signal,
  silence,
  squeezed,
  struck,
  tone,
} from "./signal.ts";

/** A struck piece of metal or glass: partials that ring for different times. */
export function ring(
  pitch: number,
  seconds: number,
  partials: [ratio: number, strength: number][],
  attack = 0.001,
): Signal {
  return mix(
    ...partials.map(([ratio, strength], i) => {
      // Later partials die sooner: with 0.5 seconds the first falls to a thousandth in 0.5, the
      // third in 0.5 / 1.9, about 0.26.
      const strike = struck(attack, seconds / (1 + i * 0.45));
      return [
        0,
        signal(seconds, (time) => Math.sin(2 * Math.PI * pitch * ratio * time) * strike(time)),
        strength,
      ] as const;
    }),
  );
}
/**
 * Apart from the first, the ratios are not whole numbers, so the partials don't blend into one
 * clear note as those of `harmonics` do.
 */
export const metal: [number, number][] = [
  [1, 1],
  [2.76, 0.6],
  [5.4, 0.4],
  [8.93, 0.25],
  [11.2, 0.15],
];

/** Noise that rushes past: its colour follows the points. */
export const rush = (
  seconds: number,
  points: [number, number][],
  volume: [number, number][],
  q = 1.2,
  seed = 3,
): Signal => shaped(filter(noise(seconds, seed), "band", curve(...points), q), curve(...volume));

/** Many small sounds at chance moments. */
export function shower(
  seconds: number,
  count: number,
  seed: number,
  make: (index: number, next: () => number) => Signal,
): Signal {
  // One generator serves everything, in a fixed order for each sound: its time, whatever `make`
  // draws, then its volume from 0.4 to 1. The silence sets the least length; a late sound that
  // runs past `seconds` makes the result longer.
  const next = random(seed);
  for (let i = 0; i < 5; i++) next();
  return mix(
    [0, silence(seconds)],
    ...Array.from({ length: count }, (_, i) => [next() * seconds * 0.94, make(i, next), 0.4 + 0.6 * next()] as const),
  );
}

/**
 * The pitch rises to 2.1 times its start, from 900 to 1890 for example. `Math.min` keeps the sine
 * from turning negative, where the power 0.8 would give NaN.
 */
export const bubble = (pitch: number, seconds = 0.06): Signal =>
  shaped(
    tone(seconds, (time) => pitch * (1 + (1.1 * time) / seconds)),
    (time) => Math.sin(Math.PI * Math.min(1, time / seconds)) ** 0.8,
  );

/** A dull blow. Small loudspeakers only play its overtones. */
export const thump = (pitch: number, seconds: number): Signal => {
  const strike = struck(0.002, seconds);
  // The extra term in the phase makes the pitch start at double and sink quickly: 110 begins at
  // 220 and is near 150 after 0.02 seconds.
  return signal(seconds, (time) => {
    const phase = 2 * Math.PI * pitch * (time + 0.02 * (1 - Math.exp(-time * 50)));
    return (Math.sin(phase) + 0.5 * Math.sin(2 * phase) + 0.35 * Math.sin(3 * phase)) * strike(time);
  });
};

/**
 * `seconds` must be more than 0.08, or the fall would begin before the rise ends.
 */
export const horn = (pitches: number[], seconds: number, bright = 0.75): Signal =>
  shaped(
    mix(
      ...pitches.map(
        (pitch) =>
          [
            0,
            harmonics(
              seconds,
              () => pitch,
              (partial) => bright ** (partial - 1),
            ),
          ] as const,
      ),
    ),
    curve([0, 0.01], [0.03, 1], [seconds - 0.05, 0.95], [seconds, 0.003]),
  );

export const engine = (seconds: number, turns: (time: number) => number): Signal => {
  // Every fourth partial is stronger, so with 28 turns a second the accent lies at 112. `turns`
  // must stay above zero, as `harmonics` divides by it.
  const beat = harmonics(seconds, turns, (partial) => (partial % 4 === 0 ? 1.3 : 0.7) / partial ** 0.8);
  return squeezed(mix([0, filter(beat, "low", 900)], [0, filter(noise(seconds, 2), "band", 300, 0.7), 0.25]), 1.6);
};

/**
 * Only odd partials sound: with 0.35 the first, third and fifth have strengths 1, 0.35 and about
 * 0.12. `seconds` must be more than 0.012 for the curve points to stay in order.
 */
export const beep = (pitch: number, seconds: number, partials = 0.35): Signal =>
  shaped(
    harmonics(
      seconds,
      () => pitch,
      (partial) => (partial % 2 ? partials ** ((partial - 1) / 2) : 0),
    ),
    curve([0, 0.01], [0.004, 1], [seconds - 0.008, 1], [seconds, 0.005]),
  );

/** What the sound bank has recorded. */
export const recorded = (program: number, key: number, seconds: number) => () =>
  play([{ at: 0, key, length: seconds - 0.3, program, force: 110 }], seconds);
