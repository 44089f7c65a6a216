/*
 * Builds everyday noises by name, each computed when its function is called: noise, tones and
 * rings are filtered, given a loudness over time and laid over one another with mix. A layer in
 * mix is a start in seconds, a signal and, where given, a weight. Curves are lists of time and
 * value that usually end with their layer, so a new length has to be carried into each list as
 * well. Many numbers that add an index are seeds, which keeps repeated hits from being copies of
 * one another.
 */
import { bubble, metal, recorded, ring, rush, shower, thump } from "./noises.ts";
import {
  curve,
  filter,
  harmonics,
  mix,
  noise,
  random,
  room,
  type Signal,
  shaped,
  squeezed,
  struck,
  tone,
  wobble,
} from "./signal.ts";
import { knock, repeated, whistle } from "./throat.ts";

/**
 * The recorded(...) entries are called while this table is built and must return a function
 * themselves; the others do their work only when asked.
 */
export const thingSounds: Record<string, () => Signal | Promise<Signal>> = {
  Anvil: () => mix([0, ring(840, 1.1, metal)], [0, knock(2600, 0.02, 3), 0.8]),
  Applause: recorded(126, 60, 2.6),
  // The hiss peaks at 0.26 and the hit lands at 0.29, before the hiss ends. From 0.3 the low tone
  // quivers 26 times a second while it dies away.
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
        (time) => curve([0, 520], [0.2, 900], [0.35, 700], [0.7, 1250])(time) * wobble(38, 0.03)(time),
        (partial) => 0.7 ** partial,
      ),
      (time) => (0.55 + 0.45 * Math.sin(2 * Math.PI * 19 * time)) * Math.sin((Math.PI * time) / 0.7) ** 0.5,
    ),
  "Bat Hit": () => mix([0, knock(1150, 0.05, 5, 2), 1.2], [0, knock(480, 0.08, 6)], [0, thump(160, 0.1), 0.5]),
  Bell: recorded(14, 62, 2.6),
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
  // The pitch swings around 170 Hertz and settles there as the exponential fades. It starts at 170
  // * (1 + 0.9 * 0.35), about 224, and can't fall below 170 * 0.73, about 124, so it stays
  // positive. The 5 * time inside the sine makes the swings quicken.
  Boing: () =>
    shaped(
      harmonics(
        0.9,
        (time) => 170 * (1 + 0.9 * Math.exp(-time * 4) * (0.35 + 0.65 * Math.sin(2 * Math.PI * (9 + 5 * time) * time))),
        (partial) => 0.55 ** (partial - 1),
      ),
      struck(0.004, 1.3),
    ),
  // Eight starts and eight pitches belong together by index; an extra start without a pitch would
  // hand undefined to ring, which the "!" hides from the type check.
  Bones: () =>
    repeated([0, 0.09, 0.17, 0.24, 0.3, 0.42, 0.47, 0.52], (i) =>
      ring([520, 640, 580, 760, 690, 850, 610, 540][i]!, 0.09, [
        [1, 1],
        [2.9, 0.5],
        [5.1, 0.2],
      ]),
    ),
  Bowling: () => {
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
    // The pins fall at 0.88, just before the rolling ends at 0.9, so no silence opens between
    // them.
    return mix([0, rolling, 1.6], [0.88, pins, 1], [0.88, thump(140, 0.15), 0.6]);
  },
  Cards: () => {
    // The power makes the cards speed up: the first gap is about 0.031 seconds, the last about
    // 0.013. The pitch climbs along with them, from 2100 to 2100 + 55 * 25 = 3475 Hertz.
    const times = Array.from({ length: 26 }, (_, i) => 0.62 * (1 - (1 - i / 26) ** 1.3));
    return repeated(times, (i) => knock(2100 + 55 * i, 0.013, i + 1, 1.4));
  },
  Click: () => mix([0, knock(2400, 0.012, 3)], [0.045, knock(1700, 0.01, 5), 0.6]),
  Cloth: () =>
    repeated([0, 0.3], (i) =>
      rush(
        0.34,
        [
          [0, 2600 + 700 * i],
          [0.16, 4600],
          [0.34, 3000],
        ],
        [
          [0, 0.02],
          [0.09, 1],
          [0.2, 0.45],
          [0.34, 0.01],
        ],
        0.7,
        i + 7,
      ),
    ),
  Crack: () =>
    mix(
      [0, knock(1800, 0.02, 2, 1.5)],
      [0.05, shower(0.2, 16, 4, (i, next) => knock(1300 + 3000 * next(), 0.012, i + 3, 2))],
    ),
  // Nine hits share four pitches, so the remainder keeps the index in range and the ninth gets
  // 1500 again. The seeds run from 1 to 9 for the clack and from 20 to 28 for the body, so the two
  // never share one.
  Dice: () =>
    repeated([0, 0.07, 0.12, 0.2, 0.26, 0.38, 0.46, 0.5, 0.53], (i) =>
      mix([0, knock([1500, 1900, 1350, 2100][i % 4]!, 0.022, i + 1)], [0, knock(380, 0.04, i + 20), 0.5]),
    ),
  "Door Creak": () => {
    const next = random(9);
    const pulses: number[] = [];
    // A creak is a row of clicks so dense that their spacing is heard as pitch. The gap is about
    // 0.0062 seconds at both ends and 0.0122 in the middle, which lowers the pitch there, and
    // next() varies it by up to 8 percent. The step is always above zero, which is what ends the
    // loop.
    for (let time = 0; time < 1.05; ) {
      pulses.push(time);
      time += (0.0062 + 0.006 * Math.sin((Math.PI * time) / 1.05) ** 2) * (0.92 + 0.16 * next());
    }
    const creak = repeated(pulses, (i) => knock(520, 0.009, (i % 5) + 1, 5));
    // The clicks pass through a moving resonance, with a little of the plain clicks kept. After
    // 1.08 the sine would turn negative and its root would be NaN, so the time is held there.
    return shaped(
      mix([0, filter(creak, "band", curve([0, 700], [0.5, 1250], [1.1, 800]), 2.5), 2], [0, creak, 0.2]),
      (time) => Math.sin((Math.PI * Math.min(time, 1.08)) / 1.08) ** 0.5,
    );
  },
  "Door Knock": () =>
    repeated([0, 0.2, 0.4], (i) => mix([0, knock(210, 0.11, i + 1, 3)], [0, knock(620, 0.045, i + 5), 0.7])),
  Explosion: () => {
    const blast = squeezed(
      shaped(filter(noise(1.4, 7), "low", curve([0, 6000], [0.15, 1500], [1.4, 130]), 0.7), struck(0.002, 1.7)),
      6,
    );
    // The thump joins after squeezed, so the strong squeezing acts on the noise alone.
    return mix([0, blast], [0, thump(62, 0.6), 0.9]);
  },
  // The remainder lets the steps alternate between 235 and 265 Hertz, like two feet; the scuff
  // follows each step by 0.012 seconds.
  Footsteps: () =>
    repeated([0, 0.36, 0.72, 1.08], (i) =>
      mix(
        [0, knock(235 + 30 * (i % 2), 0.07, i + 1, 2)],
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
  "Golf Putt": () =>
    mix(
      [0, knock(1900, 0.025, 3, 2)],
      [0.05, shaped(filter(noise(0.75, 5), "band", 420, 1), (time) => 0.16 * (1 - time / 0.75))],
      [0.8, repeated([0, 0.07, 0.12, 0.155], (i) => knock(760 + 60 * i, 0.05, i + 4, 5)), 0.8],
    ),
  // The ratios are not whole numbers, such as 98 * 1.47 = 144 Hertz, which gives metal its unclear
  // pitch. The noise swells until 0.25 after its start instead of starting loud. Both layers go
  // through room together, so they share one echo.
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
  // The index is 0 for the first honk, which picks 300 Hertz, and 1 for the second, which picks
  // 330. Each rises by 160 * 0.22, about 35 Hertz. The second and third partials are louder than
  // the first, at 1 against 0.8, which makes the tone nasal.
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
  // Each bite gives shower its own seed. The seeds of the knocks do overlap, as i = 0, j = 1 and i
  // = 1, j = 0 both give 2, but their pitch and decay are drawn anew.
  Munch: () =>
    repeated([0, 0.32, 0.64, 0.96], (i) =>
      shower(0.16, 30, i + 5, (j, next) => knock(900 + 2600 * next(), 0.008 + 0.012 * next(), i + j + 1, 2)),
    ),
  // Each crackle is a 0.03 second grain whose half sine begins and ends at zero, so its edges
  // don't click. The 0.03 in the noise and in the sine must stay equal.
  Paper: () =>
    shower(0.6, 44, 4, (i, next) =>
      shaped(filter(noise(0.03, i + 1), "band", 2600 + 3600 * next(), 1), (time) => Math.sin((Math.PI * time) / 0.03)),
    ),
  "Party Horn": () =>
    shaped(
      harmonics(
        0.75,
        (time) => curve([0, 330], [0.12, 470], [0.6, 490], [0.75, 360])(time) * wobble(42, 0.015)(time),
        (partial) => 0.86 ** partial,
      ),
      curve([0, 0.02], [0.05, 0.9], [0.6, 1], [0.75, 0.005]),
    ),
  Pop: () =>
    mix(
      [0, shaped(tone(0.09, curve([0, 280], [0.05, 950], [0.09, 1100])), struck(0.002, 0.11))],
      [0, knock(1500, 0.008, 2), 0.35],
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
  // The blades' hiss rises until 0.1 and drops by 0.12; the snip at 0.115 falls into that drop.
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
  // The loudness beats 31 times a second between 0.2 and 1.2. Math.max cuts off the negative half
  // of each wave before squaring; without it both halves would count and the beat would double to
  // 62. The breath out starts at 1, after a pause of 0.15.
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
  Squish: () =>
    shaped(
      mix(
        [0, filter(noise(0.32, 6), "band", curve([0, 500], [0.15, 1300], [0.32, 350]), 2.5)],
        [0, shower(0.28, 18, 3, (_, next) => bubble(250 + 500 * next(), 0.04)), 0.7],
      ),
      curve([0, 0.05], [0.06, 1], [0.32, 0.01]),
    ),
  // The second stroke starts 0.1 seconds after the first has ended.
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
  Thud: () => mix([0, thump(78, 0.2)], [0, knock(260, 0.06, 5, 1.5), 0.9]),
  // Even beats are the higher tick at 2300 Hertz, odd ones the lower tock at 1700.
  Tick: () =>
    repeated([0, 0.5, 1, 1.5], (i) =>
      mix([0, knock(i % 2 ? 1700 : 2300, 0.014, i + 1, 5)], [0, knock(700, 0.012, i + 6), 0.3]),
    ),
  Whistle: () => {
    // Two tones 130 Hertz apart rub against each other, and pitch and loudness all waver at the
    // same 34 times a second, as with a pea in the whistle. `seconds` must be above 0.06, or the
    // point at seconds - 0.04 would come before the one at 0.02.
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
  Zipper: () => {
    // The power below 1 makes the teeth pass faster and faster: the first gap is about 0.028
    // seconds, the last about 0.008. The pitch rises from 2300 to 2300 + 45 * 51 = 4595 Hertz.
    const teeth = Array.from({ length: 52 }, (_, i) => 0.55 * (i / 52) ** 0.75);
    return repeated(teeth, (i) => knock(2300 + 45 * i, 0.008, i + 1, 2));
  },
};
