/*
 * Computes the sounds of things and machines, and takes a few from the sound bank. `effectSounds`
 * maps names to functions; the four made by `recorded` return a Promise, the others a Signal at
 * once, so a caller must be ready for both. The recorded ones release their note 0.3 seconds
 * before the end, which leaves room for it to die away. The helpers above the table build
 * recurring parts such as ringing partials, coloured noise and showers of grains. Recipes place
 * these with `mix` or `repeated` at start times in seconds, with an optional strength last.
 */
import { play } from "./bank.ts";
import {
  backwards,
  curve,
  filter,
  harmonics,
  mix,
  noise,
  random,
  room,
  type Signal,
  shaped,
  signal,
  silence,
  squeezed,
  struck,
  tone,
  triangle,
} from "./signal.ts";
import { knock, repeated, whistle } from "./throat.ts";

/** A struck piece of metal or glass: partials that ring for different times. */
export function ring(
  pitch: number,
  seconds: number,
  partials: [ratio: number, strength: number][],
  attack = 0.001,
): Signal {
  return mix(
    ...partials.map(([ratio, strength], i) => {
      // The place in the list, not the ratio, sets how long a partial rings: with 1.1 seconds the
      // first gets 1.1, the second 0.76 and the fifth 0.39. Partials are therefore listed from the
      // longest ringing to the shortest.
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
 * Apart from the first, the ratios are not whole numbers, so the partials do not melt into one
 * clear note, which is what makes it sound like struck metal.
 */
const metal: [number, number][] = [
  [1, 1],
  [2.76, 0.6],
  [5.4, 0.4],
  [8.93, 0.25],
  [11.2, 0.15],
];
const _bellMetal: [number, number][] = [
  [0.5, 0.35],
  [1, 1],
  [1.19, 0.5],
  [1.5, 0.35],
  [2, 0.6],
  [2.74, 0.3],
  [3.76, 0.18],
];

/** Noise that rushes past: its colour follows the points. */
const rush = (seconds: number, points: [number, number][], volume: [number, number][], q = 1.2, seed = 3): Signal =>
  shaped(filter(noise(seconds, seed), "band", curve(...points), q), curve(...volume));

/** Many small sounds at chance moments. */
function shower(
  seconds: number,
  count: number,
  seed: number,
  make: (index: number, next: () => number) => Signal,
): Signal {
  const next = random(seed);
  // These five draws are thrown away. Their number belongs to the sound: another count shifts the
  // whole sequence, and with it the times, pitches and strengths in the showers.
  for (let i = 0; i < 5; i++) next();
  // The silence gives the mix its full length even when the last grain ends early. The order of
  // the draws matters: start time, then whatever `make` draws, then strength.
  return mix(
    [0, silence(seconds)],
    ...Array.from({ length: count }, (_, i) => [next() * seconds * 0.94, make(i, next), 0.4 + 0.6 * next()] as const),
  );
}

/**
 * The pitch climbs to 2.1 times its start, so 900 ends at 1890. The cap at 1 keeps the sine from
 * going negative past the end, where the power of 0.8 would give NaN.
 */
const bubble = (pitch: number, seconds = 0.06): Signal =>
  shaped(
    tone(seconds, (time) => pitch * (1 + (1.1 * time) / seconds)),
    (time) => Math.sin(Math.PI * Math.min(1, time / seconds)) ** 0.8,
  );

const thump = (pitch: number, seconds: number): Signal => {
  const strike = struck(0.002, seconds);
  // The exponential in the phase makes the pitch start at double and drop back within a few
  // hundredths of a second: 62 begins at 124 and is near 85 after 0.02 seconds.
  return signal(
    seconds,
    (time) => Math.sin(2 * Math.PI * pitch * (time + 0.02 * (1 - Math.exp(-time * 50)))) * strike(time),
  );
};

/**
 * `bright` is the strength ratio from one partial to the next: 0.75 gives 1, 0.75, 0.56. The
 * length must exceed 0.08 seconds, or the fade would begin before the rise has ended.
 */
const horn = (pitches: number[], seconds: number, bright = 0.75): Signal =>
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

const engine = (seconds: number, turns: (time: number) => number, seed = 2): Signal => {
  // Partials that are multiples of four are raised, so the fourth (0.43) is louder than the second
  // (0.40) and the third (0.29).
  const beat = harmonics(seconds, turns, (partial) => (partial % 4 === 0 ? 1.3 : 0.7) / partial ** 0.8);
  return squeezed(mix([0, filter(beat, "low", 900)], [0, filter(noise(seconds, seed), "band", 300, 0.7), 0.25]), 1.6);
};

/**
 * Only odd partials sound: with 0.35 the first, third and fifth get 1, 0.35 and 0.12. The rise of
 * 0.004 and the fall of 0.008 seconds prevent clicks, and the length must be greater than both
 * together.
 */
const beep = (pitch: number, seconds: number, partials = 0.35): Signal =>
  shaped(
    harmonics(
      seconds,
      () => pitch,
      (partial) => (partial % 2 ? partials ** ((partial - 1) / 2) : 0),
    ),
    curve([0, 0.01], [0.004, 1], [seconds - 0.008, 1], [seconds, 0.005]),
  );

/** What the sound bank has recorded. */
const recorded = (program: number, key: number, seconds: number) => () =>
  play([{ at: 0, key, length: seconds - 0.3, program, force: 110 }], seconds);

export const effectSounds: Record<string, () => Signal | Promise<Signal>> = {
  Applause: recorded(126, 60, 2.6),
  Bell: recorded(14, 62, 2.6),
  Helicopter: recorded(125, 60, 2.2),
  Waves: recorded(122, 60, 3.6),
  Alarm: () => repeated([0, 0.12, 0.24, 0.36, 0.8, 0.92, 1.04, 1.16], () => beep(2050, 0.07)),
  Anvil: () => mix([0, ring(840, 1.1, metal)], [0, knock(2600, 0.02, 3), 0.8]),
  // The flight gets louder until 0.26 seconds, the hit comes at 0.29, and the shaft then quivers:
  // a tone of 190 times a sine of 26, dying away quickly.
  Arrow: () =>
    mix(
      [
        0,
        rush(
          0.3,
          [
            [0, 900],
            [0.3, 3400],
          ],
          [
            [0, 0.02],
            [0.26, 1],
            [0.3, 0.3],
          ],
          2,
        ),
      ],
      [0.29, knock(260, 0.09, 2), 1.3],
      [0.3, shaped(tone(0.35, 190), (time) => Math.exp(-time * 11) * Math.sin(2 * Math.PI * 26 * time)), 0.6],
    ),
  "Ball Bounce": () =>
    mix(
      [0, thump(115, 0.22)],
      [0, knock(700, 0.03, 4), 0.5],
      [
        0.001,
        ring(330, 0.12, [
          [1, 0.25],
          [1.6, 0.15],
        ]),
      ],
    ),
  "Balloon Squeak": () =>
    shaped(
      harmonics(
        0.7,
        (time) =>
          curve([0, 520], [0.2, 900], [0.35, 700], [0.7, 1250])(time) * (1 + 0.03 * Math.sin(2 * Math.PI * 38 * time)),
        (partial) => 0.7 ** partial,
      ),
      (time) => (0.55 + 0.45 * Math.sin(2 * Math.PI * 19 * time)) * Math.sin((Math.PI * time) / 0.7) ** 0.5,
    ),
  "Bat Hit": () => mix([0, knock(1150, 0.05, 5, 2), 1.2], [0, knock(480, 0.08, 6)], [0, thump(160, 0.1), 0.5]),
  "Beam Up": () => {
    // Both tones follow this one rise, the second at 1.5 times the pitch. The 13 in the first tone
    // returns in the loudness, so the wobble is heard in pitch and volume at once.
    const rise = curve([0, 260], [1.4, 1500]);
    return room(
      shaped(
        mix(
          [0, tone(1.4, (time) => rise(time) * (1 + 0.04 * Math.sin(2 * Math.PI * 13 * time)))],
          [0, tone(1.4, (time) => rise(time) * 1.5), 0.5],
        ),
        (time) => (0.7 + 0.3 * Math.sin(2 * Math.PI * 13 * time)) * Math.sin((Math.PI * time) / 1.4) ** 0.5,
      ),
      0.6,
      0.3,
    );
  },
  "Bicycle Bell": () =>
    repeated([0, 0.34], (i) =>
      repeated([0, 0.045, 0.09, 0.135, 0.18], () =>
        ring(2350 + 30 * i, 0.5, [
          [1, 1],
          [1.52, 0.6],
          [2.7, 0.3],
        ]),
      ),
    ),
  // The 34 grains of 0.008 to 0.018 seconds overlap within 0.17 seconds and become one crunch.
  Bite: () => shower(0.17, 34, 3, (i, next) => knock(1400 + 3600 * next(), 0.008 + 0.01 * next(), i + 1, 2)),
  "Blow Out": () =>
    rush(
      0.5,
      [
        [0, 700],
        [0.2, 1500],
        [0.5, 600],
      ],
      [
        [0, 0.02],
        [0.08, 1],
        [0.3, 0.7],
        [0.5, 0.01],
      ],
      0.8,
    ),
  // The spring swings around a raised pitch and settles towards 170 as the exponential dies away.
  // Since the time is in the rate as well, the swing quickens from 9 to 18 turns a second over the
  // 0.9 seconds.
  Boing: () =>
    shaped(
      harmonics(
        0.9,
        (time) => 170 * (1 + 0.9 * Math.exp(-time * 4) * (0.35 + 0.65 * Math.sin(2 * Math.PI * (9 + 5 * time) * time))),
        (partial) => 0.55 ** (partial - 1),
      ),
      struck(0.004, 1.3),
    ),
  // The eight pitches belong to the eight start times; a start without a pitch would hand
  // undefined to `ring`.
  Bones: () =>
    repeated([0, 0.09, 0.17, 0.24, 0.3, 0.42, 0.47, 0.52], (i) =>
      ring([520, 640, 580, 760, 690, 850, 610, 540][i]!, 0.09, [
        [1, 1],
        [2.9, 0.5],
        [5.1, 0.2],
      ]),
    ),
  Bowling: () => {
    // The rolling grows from a quarter to full loudness as the ball runs, with 9 slow bumps a
    // second.
    const rolling = shaped(
      filter(noise(0.9, 4), "low", 210),
      (time) => (0.25 + 0.75 * (time / 0.9)) * (0.8 + 0.2 * Math.sin(2 * Math.PI * 9 * time)),
    );
    const pins = shower(0.4, 26, 8, (_i, next) =>
      ring(900 + 900 * next(), 0.1, [
        [1, 1],
        [2.4, 0.5],
      ]),
    );
    // Pins and thump start at 0.88, just before the rolling ends at 0.9, so no gap opens at the
    // impact.
    return mix([0, rolling, 1.6], [0.88, pins, 1], [0.88, thump(140, 0.15), 0.6]);
  },
  Bubbles: () => shower(1.3, 22, 6, (_, next) => bubble(330 + 800 * next(), 0.045 + 0.05 * next())),
  Camera: () =>
    mix(
      [0, knock(3100, 0.012, 2)],
      [0.035, knock(1900, 0.02, 4)],
      [
        0.1,
        rush(
          0.09,
          [
            [0, 4200],
            [0.09, 5200],
          ],
          [
            [0, 0.2],
            [0.05, 0.35],
            [0.09, 0.05],
          ],
          3,
        ),
      ],
      [0.2, knock(2600, 0.014, 7)],
    ),
  "Car Horn": () => mix([0, horn([415, 523], 0.16)], [0.26, horn([415, 523], 0.42)]),
  Cards: () => {
    // The power of 1.3 makes the cards fall faster and faster: the first gap is about 0.031
    // seconds and the last about 0.013.
    const times = Array.from({ length: 26 }, (_, i) => 0.62 * (1 - (1 - i / 26) ** 1.3));
    return repeated(times, (i) => knock(2100 + 55 * i, 0.013, i + 1, 1.4));
  },
  Click: () => mix([0, knock(2400, 0.012, 3)], [0.045, knock(1700, 0.01, 5), 0.6]),
  Crack: () =>
    mix(
      [0, knock(1800, 0.02, 2, 1.5)],
      [0.05, shower(0.2, 16, 4, (i, next) => knock(1300 + 3000 * next(), 0.012, i + 3, 2))],
    ),
  Dice: () =>
    repeated([0, 0.07, 0.12, 0.2, 0.26, 0.38, 0.46, 0.5, 0.53], (i) =>
      mix([0, knock([1500, 1900, 1350, 2100][i % 4]!, 0.022, i + 1)], [0, knock(380, 0.04, i + 20), 0.5]),
    ),
  "Door Creak": () => {
    const next = random(9);
    const pulses: number[] = [];
    for (let time = 0; time < 1.05; ) {
      pulses.push(time);
      // The gap is about 0.0062 seconds at either end and 0.0122 in the middle, give or take 8
      // percent, so the creak slows and then quickens. It stays above zero, which lets the loop
      // end.
      time += (0.0062 + 0.006 * Math.sin((Math.PI * time) / 1.05) ** 2) * (0.92 + 0.16 * next());
    }
    const creak = repeated(pulses, (i) => knock(520, 0.009, (i % 5) + 1, 5));
    // The last knock can run past the 1.05 seconds. Holding the time at 1.08 keeps the sine from
    // going negative there, as its square root would be NaN.
    return shaped(
      mix([0, filter(creak, "band", curve([0, 700], [0.5, 1250], [1.1, 800]), 2.5), 2], [0, creak, 0.2]),
      (time) => Math.sin((Math.PI * Math.min(time, 1.08)) / 1.08) ** 0.5,
    );
  },
  "Door Knock": () =>
    repeated([0, 0.2, 0.4], (i) => mix([0, knock(210, 0.11, i + 1, 3)], [0, knock(620, 0.045, i + 5), 0.7])),
  // The engine idles around 28 for half a second, is then revved up by as much as 16 at 1.1
  // seconds and settles again by 1.7; `Math.max` cuts off the negative part before 0.5.
  Engine: () =>
    shaped(
      engine(1.7, (time) => 28 + 3 * Math.sin(6 * time) + 16 * Math.max(0, Math.sin(((time - 0.5) / 1.2) * Math.PI))),
      curve([0, 0.05], [0.1, 0.9], [1.4, 1], [1.7, 0.02]),
    ),
  Eruption: () => {
    // The falling cutoff takes the brightness out of the noise, so the burst turns into a deep
    // rumble. The grains mixed in below stop starting earlier, within the first 1.7 of 2.3
    // seconds.
    const rumble = squeezed(
      shaped(
        filter(noise(2.3, 4), "low", curve([0, 900], [0.5, 300], [2.3, 110]), 0.8),
        curve([0, 0.05], [0.05, 1], [1, 0.8], [2.3, 0.01]),
      ),
      5,
    );
    return mix([0, rumble], [0.05, shower(1.7, 40, 3, (i, next) => knock(250 + 900 * next(), 0.04, i + 1)), 0.35]);
  },
  // A cutoff that drops from 6000 to 130 turns a sharp crack into a rumble. The thump of 62 adds a
  // low push at the start.
  Explosion: () => {
    const blast = squeezed(
      shaped(filter(noise(1.4, 7), "low", curve([0, 6000], [0.15, 1500], [1.4, 130]), 0.7), struck(0.002, 1.7)),
      6,
    );
    return mix([0, blast], [0, thump(62, 0.6), 0.9]);
  },
  // The two slow sines keep the low noise between 0.1 and 0.9, so it flickers but never goes out
  // under the crackle.
  Fire: () =>
    mix(
      [
        0,
        shaped(
          filter(noise(1.9, 6), "low", 420),
          (time) => 0.5 + 0.25 * Math.sin(8 * time) + 0.15 * Math.sin(21 * time),
        ),
        0.9,
      ],
      [0, shower(1.9, 60, 5, (i, next) => knock(1200 + 4200 * next(), 0.004 + 0.01 * next(), i + 1, 2)), 0.8],
    ),
  "Flying Saucer": () =>
    shaped(
      mix(
        [0, tone(1.8, (time) => 520 + 190 * Math.sin(2 * Math.PI * 3.2 * time))],
        [0, tone(1.8, (time) => 1045 + 380 * Math.sin(2 * Math.PI * 3.2 * time + 0.3)), 0.3],
      ),
      curve([0, 0.02], [0.3, 1], [1.4, 0.9], [1.8, 0.01]),
    ),
  Footsteps: () =>
    repeated([0, 0.36, 0.72, 1.08], (i) =>
      mix(
        [0, knock(150 + 25 * (i % 2), 0.07, i + 1, 2)],
        [
          0.012,
          rush(
            0.07,
            [
              [0, 1900],
              [0.07, 1100],
            ],
            [
              [0, 0.5],
              [0.07, 0.02],
            ],
            1,
            i + 3,
          ),
          0.5,
        ],
      ),
    ),
  Fuse: () =>
    mix(
      [
        0,
        rush(
          1.4,
          [
            [0, 5200],
            [1.4, 6400],
          ],
          [
            [0, 0.1],
            [0.1, 0.7],
            [1.3, 0.8],
            [1.4, 0.01],
          ],
          0.8,
        ),
      ],
      [0, shower(1.35, 50, 8, (i, next) => knock(2600 + 3500 * next(), 0.006, i + 1)), 0.9],
    ),
  // The attack of 0.03 seconds softens the blow, and the noise swells for a quarter of a second,
  // as a gong blooms after it is struck.
  Gong: () =>
    room(
      mix(
        [
          0,
          ring(
            98,
            3.4,
            [
              [1, 1],
              [1.47, 0.8],
              [2.09, 0.9],
              [2.56, 0.7],
              [3.4, 0.6],
              [4.2, 0.5],
              [5.6, 0.35],
              [7.1, 0.25],
            ],
            0.03,
          ),
        ],
        [0.02, shaped(filter(noise(1.5, 3), "band", 1500, 0.6), curve([0, 0.01], [0.25, 0.3], [1.5, 0.003])), 0.5],
      ),
      0.9,
      0.2,
    ),
  Heartbeat: () => repeated([0, 0.78], () => mix([0, thump(62, 0.17)], [0.2, thump(52, 0.2), 0.75])),
  // The second honk is higher, and both climb by about 35 over their 0.22 seconds. The second and
  // third partials are louder than the first, which makes the tone nasal.
  Honk: () =>
    repeated([0, 0.3], (i) =>
      shaped(
        harmonics(
          0.22,
          (time) => (i ? 330 : 300) + 160 * time,
          (partial) => (partial === 2 || partial === 3 ? 1 : 0.8 ** partial),
        ),
        curve([0, 0.02], [0.02, 1], [0.15, 0.9], [0.22, 0.004]),
      ),
    ),
  Keys: () =>
    shower(0.75, 20, 5, (_, next) =>
      ring(2800 + 3600 * next(), 0.16 + 0.15 * next(), [
        [1, 1],
        [1.7, 0.6],
        [2.6, 0.3],
      ]),
    ),
  // One turn takes 0.28 seconds: a knock, a hiss at 0.07 and a clink at 0.2. Odd and even turns
  // use different pitches, so the pattern of pitches repeats after two.
  Machine: () =>
    repeated([0, 0.28, 0.56, 0.84, 1.12, 1.4], (i) =>
      mix(
        [0, knock(i % 2 ? 240 : 180, 0.08, i + 1, 2)],
        [
          0.07,
          rush(
            0.14,
            [
              [0, 2200],
              [0.14, 1200],
            ],
            [
              [0, 0.1],
              [0.03, 0.4],
              [0.14, 0.01],
            ],
            1.5,
            i + 2,
          ),
        ],
        [0.2, ring(i % 2 ? 980 : 820, 0.08, metal), 0.25],
      ),
    ),
  Paper: () =>
    shower(0.6, 44, 4, (i, next) =>
      shaped(filter(noise(0.03, i + 1), "band", 2600 + 3600 * next(), 1), (time) => Math.sin((Math.PI * time) / 0.03)),
    ),
  "Party Horn": () =>
    shaped(
      harmonics(
        0.75,
        (time) =>
          curve([0, 330], [0.12, 470], [0.6, 490], [0.75, 360])(time) * (1 + 0.015 * Math.sin(2 * Math.PI * 42 * time)),
        (partial) => 0.86 ** partial,
      ),
      curve([0, 0.02], [0.05, 0.9], [0.6, 1], [0.75, 0.005]),
    ),
  // The sign of the sine switches the loudness between 1 and 0.1, 20 times a second, like a bell
  // hammer; the curve rounds off the ends of each ring.
  Phone: () =>
    repeated([0, 0.4], () =>
      shaped(
        mix([0, tone(0.3, 1320)], [0, tone(0.3, 1660), 0.8]),
        (time) =>
          (0.55 + 0.45 * Math.sign(Math.sin(2 * Math.PI * 20 * time))) *
          curve([0, 0.01], [0.01, 1], [0.28, 1], [0.3, 0.01])(time),
      ),
    ),
  Pop: () =>
    mix(
      [0, shaped(tone(0.09, curve([0, 280], [0.05, 950], [0.09, 1100])), struck(0.002, 0.11))],
      [0, knock(1500, 0.008, 2), 0.35],
    ),
  // The engine turns at 78 and the loudness throbs 13 times a second, exactly one throb for six
  // turns, so the two stay in step.
  Propeller: () =>
    shaped(
      engine(1.6, () => 78),
      (time) =>
        (0.75 + 0.25 * Math.sin(2 * Math.PI * 13 * time)) * curve([0, 0.05], [0.2, 1], [1.3, 1], [1.6, 0.01])(time),
    ),
  Punch: () =>
    mix(
      [0, thump(95, 0.14)],
      [0, knock(520, 0.05, 3, 1.2), 1.2],
      [
        0,
        rush(
          0.05,
          [
            [0, 3000],
            [0.05, 900],
          ],
          [
            [0, 0.8],
            [0.05, 0.02],
          ],
        ),
      ],
    ),
  "Racing Car": () =>
    shaped(
      engine(1.9, curve([0, 190], [0.75, 200], [1.1, 140], [1.9, 128])),
      curve([0, 0.04], [0.85, 1], [1.1, 0.8], [1.9, 0.01]),
    ),
  Racket: () =>
    mix(
      [
        0,
        ring(620, 0.13, [
          [1, 1],
          [1.6, 0.5],
          [2.3, 0.4],
        ]),
      ],
      [0, knock(1300, 0.025, 3), 0.9],
    ),
  "Radio Beep": () =>
    mix(
      [
        0,
        rush(
          0.55,
          [
            [0, 2100],
            [0.55, 2000],
          ],
          [
            [0, 0.25],
            [0.55, 0.25],
          ],
          0.9,
        ),
      ],
      [0.55, tone(0.2, 2475), 0.7],
    ),
  // About 108 drops a second, each only 0.005 seconds long, lie over a steady hiss that fills the
  // gaps between them.
  Rain: () =>
    mix(
      [0, shaped(filter(noise(2.4, 3), "high", 1600), () => 0.22)],
      [0, shower(2.4, 260, 7, (i, next) => knock(1800 + 4200 * next(), 0.005, i + 1, 2)), 0.6],
    ),
  Rocket: () =>
    squeezed(
      shaped(
        filter(noise(2.1, 5), "low", curve([0, 300], [0.6, 1900], [2.1, 700]), 0.8),
        curve([0, 0.03], [0.35, 1], [1.2, 0.9], [2.1, 0.01]),
      ),
      3.5,
    ),
  Satellite: () =>
    room(
      repeated([0, 0.2, 0.4, 0.85], (i) => beep([1480, 1760, 1480, 2220][i]!, 0.08, 0.1)),
      0.9,
      0.4,
    ),
  "School Bell": () =>
    repeated(
      Array.from({ length: 26 }, (_, i) => i * 0.055),
      () =>
        ring(1850, 0.4, [
          [1, 1],
          [1.48, 0.8],
          [2.3, 0.5],
          [3.4, 0.3],
        ]),
    ),
  // The blades slide for 0.12 seconds with rising noise, and the snip lands at 0.115, on the end
  // of the slide.
  Scissors: () =>
    repeated([0, 0.28], (i) =>
      mix(
        [
          0,
          rush(
            0.12,
            [
              [0, 3500],
              [0.12, 7500],
            ],
            [
              [0, 0.05],
              [0.1, 0.8],
              [0.12, 0.1],
            ],
            2.5,
            i + 2,
          ),
        ],
        [0.115, knock(4100, 0.016, i + 4), 1.2],
      ),
    ),
  "Ship Horn": () => room(horn([87, 110, 131], 1.7, 0.82), 0.9, 0.3),
  // Two pitches take turns; each horn lasts as long as the distance to the next start, so one
  // follows the other without a gap.
  Siren: () => mix(...[0, 0.5, 1, 1.5].map((at, i) => [at, horn([i % 2 ? 585 : 440], 0.5, 0.6)] as const)),
  Sizzle: () =>
    mix(
      [
        0,
        rush(
          1.5,
          [
            [0, 5200],
            [1.5, 4300],
          ],
          [
            [0, 0.05],
            [0.06, 1],
            [1.5, 0.08],
          ],
          0.6,
        ),
      ],
      [0, shower(1.4, 90, 6, (i, next) => knock(3000 + 4000 * next(), 0.004, i + 1)), 0.6],
    ),
  "Slide Whistle Down": () => whistle(0.9, [0, 1650], [0.9, 420]),
  "Slide Whistle Up": () => whistle(0.8, [0, 430], [0.8, 1700]),
  Slurp: () =>
    shaped(
      mix(
        [
          0,
          rush(
            0.75,
            [
              [0, 500],
              [0.75, 2100],
            ],
            [
              [0, 0.05],
              [0.1, 0.6],
              [0.75, 0.5],
            ],
            3,
          ),
        ],
        [0, shower(0.7, 30, 4, (_, next) => bubble(500 + 900 * next(), 0.025)), 0.5],
      ),
      curve([0, 0.05], [0.1, 1], [0.68, 1], [0.75, 0.01]),
    ),
  Snap: () =>
    repeated([0, 0.14], (i) => mix([0, knock(1500 + 300 * i, 0.02, i + 2, 2)], [0, knock(3400, 0.008, i + 5), 0.8])),
  // Breathing in rattles 31 times a second over a floor of 0.2; after a pause of 0.15 seconds
  // comes the softer breath out at 1.
  Snore: () =>
    mix(
      [
        0,
        shaped(
          filter(noise(0.85, 4), "band", 330, 1.1),
          (time) => (0.2 + Math.max(0, Math.sin(2 * Math.PI * 31 * time)) ** 2) * Math.sin((Math.PI * time) / 0.85),
        ),
        2,
      ],
      [
        1,
        rush(
          0.75,
          [
            [0, 900],
            [0.75, 600],
          ],
          [
            [0, 0.02],
            [0.2, 0.5],
            [0.75, 0.01],
          ],
          1,
        ),
      ],
    ),
  "Space Hum": () =>
    shaped(
      mix(
        [0, tone(2.6, 82)],
        [0, tone(2.6, 123.4), 0.7],
        [0, tone(2.6, (time) => 247 + 3 * Math.sin(2 * time), triangle), 0.3],
        [0, tone(2.6, (time) => 495 + 5 * Math.sin(3 * time)), 0.15],
      ),
      (time) => Math.sin((Math.PI * time) / 2.6) * (0.8 + 0.2 * Math.sin(9 * time)),
    ),
  "Space Whoosh": () =>
    room(
      rush(
        1.2,
        [
          [0, 300],
          [0.6, 2600],
          [1.2, 500],
        ],
        [
          [0, 0.02],
          [0.55, 1],
          [1.2, 0.01],
        ],
        4,
      ),
      0.7,
      0.4,
    ),
  Splash: () =>
    mix(
      [
        0,
        rush(
          0.75,
          [
            [0, 2600],
            [0.2, 1500],
            [0.75, 700],
          ],
          [
            [0, 0.05],
            [0.02, 1],
            [0.2, 0.4],
            [0.75, 0.005],
          ],
          0.5,
        ),
      ],
      [0, thump(110, 0.12), 0.5],
      [0.12, shower(0.5, 16, 4, (_, next) => bubble(500 + 900 * next(), 0.04)), 0.45],
    ),
  Squish: () =>
    shaped(
      mix(
        [0, filter(noise(0.32, 6), "band", curve([0, 500], [0.15, 1300], [0.32, 350]), 2.5)],
        [0, shower(0.28, 18, 3, (_, next) => bubble(250 + 500 * next(), 0.04)), 0.7],
      ),
      curve([0, 0.05], [0.06, 1], [0.32, 0.01]),
    ),
  "Steam Whistle": () =>
    mix(
      [0, mix([0, horn([523, 659, 784], 0.4, 0.35)], [0.5, horn([523, 659, 784], 0.8, 0.35)])],
      [
        0,
        rush(
          1.3,
          [
            [0, 3000],
            [1.3, 3200],
          ],
          [
            [0, 0.1],
            [0.1, 0.35],
            [1.3, 0.01],
          ],
          0.7,
        ),
      ],
    ),
  Sweep: () =>
    repeated([0, 0.42], (i) =>
      rush(
        0.32,
        [
          [0, 1900],
          [0.32, 3300],
        ],
        [
          [0, 0.02],
          [0.12, 1],
          [0.32, 0.01],
        ],
        0.9,
        i + 4,
      ),
    ),
  "Sword Clash": () =>
    mix(
      [
        0,
        ring(1480, 0.7, [
          [1, 1],
          [1.34, 0.8],
          [2.17, 0.7],
          [3.42, 0.5],
          [4.8, 0.3],
        ]),
      ],
      [0, knock(3600, 0.02, 3), 1],
      [
        0.02,
        rush(
          0.25,
          [
            [0, 6000],
            [0.25, 8000],
          ],
          [
            [0, 0.4],
            [0.25, 0.01],
          ],
          2,
        ),
        0.5,
      ],
    ),
  Teleport: () => {
    // The pitch doubles three times a second, so it rises from 300 to about 1950 in 0.9 seconds.
    const up = shaped(
      tone(0.9, (time) => 300 * 2 ** (3 * time) * (1 + 0.12 * Math.sin(2 * Math.PI * 24 * time))),
      (time) => Math.sin((Math.PI * time) / 0.9),
    );
    // The reversed ring swells instead of dying away and is loudest near 0.15 + 0.7 = 0.85
    // seconds, just before the rising tone ends.
    return room(
      mix(
        [0, up],
        [
          0.15,
          backwards(
            ring(1900, 0.7, [
              [1, 1],
              [1.5, 0.6],
            ]),
          ),
          0.4,
        ],
      ),
      0.6,
      0.3,
    );
  },
  Thud: () => mix([0, thump(78, 0.2)], [0, knock(260, 0.06, 5, 1.5), 0.9]),
  Thunder: () => {
    const crack = shaped(filter(noise(0.4, 2), "low", curve([0, 5000], [0.4, 700])), struck(0.002, 0.5));
    const roll = shaped(
      filter(filter(noise(2.6, 9), "low", 170), "low", 260),
      (time) => Math.exp(-time * 1.1) * (0.6 + 0.4 * Math.sin(7 * time + 2 * Math.sin(3.3 * time))),
    );
    // Two low filters in a row leave little of the roll, so a strength of 7 lifts it against the
    // crack.
    return squeezed(mix([0, crack, 0.9], [0.05, roll, 7]), 1.6);
  },
  Tick: () =>
    repeated([0, 0.5, 1, 1.5], (i) =>
      mix([0, knock(i % 2 ? 1700 : 2300, 0.014, i + 1, 5)], [0, knock(700, 0.012, i + 6), 0.3]),
    ),
  // Eight puffs come 0.2 seconds apart; the first of every four is at full loudness and the rest
  // at 0.7, which gives the chugging beat.
  Train: () =>
    repeated([0, 0.2, 0.4, 0.6, 0.8, 1, 1.2, 1.4], (i) =>
      rush(
        0.17,
        [
          [0, 1300],
          [0.17, 600],
        ],
        [
          [0, 0.05],
          [0.02, i % 4 ? 0.7 : 1],
          [0.17, 0.01],
        ],
        0.6,
        i + 1,
      ),
    ),
  "Train Horn": () => room(mix([0, horn([311, 370, 466], 0.45)], [0.52, horn([311, 370, 466], 0.9)]), 0.7, 0.25),
  Typing: () =>
    shower(1.25, 12, 13, (i, next) =>
      mix([0, knock(1900 + 900 * next(), 0.011, i + 1)], [0.055, knock(1300 + 500 * next(), 0.012, i + 20), 0.5]),
    ),
  Water: () =>
    mix(
      [0, shaped(filter(noise(2, 3), "band", 1100, 0.5), () => 0.25)],
      [0, shower(2, 110, 4, (_, next) => bubble(350 + 1100 * next(), 0.025 + 0.04 * next())), 0.5],
    ),
  "Water Drop": () => room(mix([0, bubble(900, 0.05)], [0.035, bubble(1500, 0.035), 0.4]), 0.5, 0.4),
  Whistle: () => {
    // The two tones lie about 130 apart and beat against each other, while pitch and loudness
    // swing together 34 times a second. The length must exceed 0.06 seconds, as the rise takes
    // 0.02 and the fall 0.04.
    const blow = (seconds: number) =>
      shaped(
        mix(
          [0, tone(seconds, (time) => 2350 + 60 * Math.sin(2 * Math.PI * 34 * time))],
          [0, tone(seconds, (time) => 2480 + 70 * Math.sin(2 * Math.PI * 34 * time)), 0.7],
          [
            0,
            rush(
              seconds,
              [
                [0, 2400],
                [seconds, 2400],
              ],
              [
                [0, 0.4],
                [seconds, 0.4],
              ],
              3,
            ),
            0.6,
          ],
        ),
        (time) =>
          (0.72 + 0.28 * Math.sin(2 * Math.PI * 34 * time)) *
          curve([0, 0.02], [0.02, 1], [seconds - 0.04, 0.9], [seconds, 0.01])(time),
      );
    return mix([0, blow(0.16)], [0.22, blow(0.55)]);
  },
  Whoosh: () =>
    rush(
      0.45,
      [
        [0, 450],
        [0.22, 2100],
        [0.45, 600],
      ],
      [
        [0, 0.01],
        [0.2, 1],
        [0.45, 0.01],
      ],
      1.6,
    ),
  // Two bands of noise wander at unrelated speeds, so the gusts do not sound regular. The sines
  // move the lower band between 140 and 900 at most, so its frequency stays above zero.
  Wind: () =>
    shaped(
      mix(
        [
          0,
          filter(noise(2.6, 3), "band", (time) => 520 + 260 * Math.sin(2.1 * time) + 120 * Math.sin(5.3 * time), 4),
          1.2,
        ],
        [0, filter(noise(2.6, 5), "band", (time) => 1150 + 350 * Math.sin(1.7 * time + 1), 7), 0.6],
      ),
      (time) => Math.sin((Math.PI * time) / 2.6) ** 0.7,
    ),
  "Wood Knock": () =>
    repeated([0, 0.32], (i) => mix([0, knock(430 + 40 * i, 0.08, i + 2, 6)], [0, knock(1250, 0.025, i + 7), 0.7])),
  Writing: () =>
    repeated([0, 0.13, 0.24, 0.4, 0.53, 0.68], (i) =>
      rush(
        0.1,
        [
          [0, 3000 + 500 * (i % 3)],
          [0.1, 4300],
        ],
        [
          [0, 0.05],
          [0.04, 1],
          [0.1, 0.02],
        ],
        2,
        i + 2,
      ),
    ),
  // The comparison with -0.3 leaves the arc open for about 60 percent of each of the 47 cycles a
  // second and drops it to 0.15 for the rest, so it crackles instead of buzzing evenly.
  Zap: () =>
    squeezed(
      shaped(
        mix(
          [
            0,
            harmonics(
              0.5,
              (time) => 110 + 40 * Math.sin(2 * Math.PI * 60 * time),
              (partial) => 0.95 ** partial,
            ),
          ],
          [0, noise(0.5, 3), 0.6],
        ),
        (time) => (Math.sin(2 * Math.PI * 47 * time) > -0.3 ? 1 : 0.15) * struck(0.002, 0.8)(time),
      ),
      2,
    ),
};
