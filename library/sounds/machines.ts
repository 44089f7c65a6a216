/*
 * Builds the sounds of machines, vehicles and signals, nearly all by calculation. An entry is a
 * function, so nothing is computed until it is called, and a caller must await the result because
 * Helicopter comes from the sound bank. Most entries make raw tones or noise, place them in time
 * with `mix` or `repeated`, and then give the whole a volume curve. `room` or `squeezed` comes
 * last where it is used, so that echoes and saturation act on the finished shape. Lengths are
 * repeated by hand in the curves, so a changed duration must be changed in each of them.
 */
import { beep, engine, horn, metal, recorded, ring, rush, shower } from "./noises.ts";
import {
  backwards,
  curve,
  filter,
  harmonics,
  mix,
  noise,
  room,
  type Signal,
  shaped,
  squeezed,
  struck,
  tone,
  triangle,
  wobble,
} from "./signal.ts";
import { knock, repeated } from "./throat.ts";

export const machineSounds: Record<string, () => Signal | Promise<Signal>> = {
  Alarm: () => repeated([0, 0.12, 0.24, 0.36, 0.8, 0.92, 1.04, 1.16], () => beep(2050, 0.07)),
  "Beam Up": () => {
    // Both ends are positive, so the pitch climbs by equal ratios: halfway, at 0.7 seconds, it is
    // 260 * (1500 / 260) ** 0.5, about 624 and not the average 880.
    const rise = curve([0, 260], [1.4, 1500]);
    // The volume takes a root of a half sine, which stays real only while the sine is not
    // negative. A tone longer than 1.4 seconds would therefore end in NaN samples. The echoes are
    // added after the fade and ring on for 0.6 seconds.
    return room(
      shaped(
        mix(
          [0, tone(1.4, (time) => rise(time) * wobble(13, 0.04)(time))],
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
  // The rush fills the time from 0.1 to 0.19 seconds, so it is over just before the last knock at
  // 0.2.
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
  // The bump of 16 spans 0.5 to 1.7 seconds. Without `Math.max` its sine would be negative before
  // that and pull the start down to about 12.5 instead of 28. At the top, 1.1 seconds, the pitch
  // is 28 + 0.9 + 16, about 45.
  Engine: () =>
    shaped(
      engine(1.7, (time) => 28 + 3 * Math.sin(6 * time) + 16 * Math.max(0, Math.sin(((time - 0.5) / 1.2) * Math.PI))),
      curve([0, 0.05], [0.1, 0.9], [1.4, 1], [1.7, 0.02]),
    ),
  "Flying Saucer": () =>
    shaped(
      mix(
        [0, tone(1.8, (time) => 520 + 190 * Math.sin(2 * Math.PI * 3.2 * time))],
        [0, tone(1.8, (time) => 1045 + 380 * Math.sin(2 * Math.PI * 3.2 * time + 0.3)), 0.3],
      ),
      curve([0, 0.02], [0.3, 1], [1.4, 0.9], [1.8, 0.01]),
    ),
  Helicopter: recorded(125, 60, 2.2),
  // Odd and even strokes differ in pitch, and `i + 2` seeds the noise so that no two hisses are
  // the same. The ring starts at 0.2 and lasts 0.08, ending just where the next stroke begins at
  // 0.28.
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
  // The sign of a 20 Hz sine switches the volume between 1 and 0.1, which makes six pulses in 0.3
  // seconds. The curve is multiplied in to soften both ends.
  Phone: () =>
    repeated([0, 0.4], () =>
      shaped(
        mix([0, tone(0.3, 1320)], [0, tone(0.3, 1660), 0.8]),
        (time) =>
          (0.55 + 0.45 * Math.sign(Math.sin(2 * Math.PI * 20 * time))) *
          curve([0, 0.01], [0.01, 1], [0.28, 1], [0.3, 0.01])(time),
      ),
    ),
  Propeller: () =>
    shaped(
      engine(1.6, () => 78),
      (time) =>
        (0.75 + 0.25 * Math.sin(2 * Math.PI * 13 * time)) * curve([0, 0.05], [0.2, 1], [1.3, 1], [1.6, 0.01])(time),
    ),
  "Racing Car": () =>
    shaped(
      engine(1.9, curve([0, 190], [0.75, 200], [1.1, 140], [1.9, 128])),
      curve([0, 0.04], [0.85, 1], [1.1, 0.8], [1.9, 0.01]),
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
  // Shaping comes before squeezing, so the loud middle is pressed flat while the quiet start and
  // end are raised by up to 3.5 times.
  Rocket: () =>
    squeezed(
      shaped(
        filter(noise(2.1, 5), "low", curve([0, 300], [0.6, 1900], [2.1, 700]), 0.8),
        curve([0, 0.03], [0.35, 1], [1.2, 0.9], [2.1, 0.01]),
      ),
      3.5,
    ),
  // `i` picks the pitch for each start time, so both lists must keep the same length; the `!`
  // would hide a missing pitch.
  Satellite: () =>
    room(
      repeated([0, 0.2, 0.4, 0.85], (i) => beep([1480, 1760, 1480, 2220][i]!, 0.08, 0.1)),
      0.9,
      0.4,
    ),
  "Ship Horn": () => room(horn([87, 110, 131], 1.7, 0.82), 0.9, 0.3),
  // Each horn lasts exactly the 0.5 seconds to the next start. They join without a click because
  // `horn` fades nearly to nothing at its end.
  Siren: () => mix(...[0, 0.5, 1, 1.5].map((at, i) => [at, horn([i % 2 ? 585 : 440], 0.5, 0.6)] as const)),
  "Space Hum": () =>
    shaped(
      mix(
        [0, tone(2.6, 110), 0.7],
        [0, tone(2.6, 164.8), 0.6],
        [0, tone(2.6, (time) => 330 + 3 * Math.sin(2 * time), triangle), 0.6],
        [0, tone(2.6, (time) => 495 + 5 * Math.sin(3 * time)), 0.4],
        [0, tone(2.6, (time) => 880 + 12 * Math.sin(2.3 * time)), 0.12],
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
  Teleport: () => {
    // The pitch doubles every third of a second, from 300 to about 1950 at 0.9 seconds, and
    // trembles by 12 percent around that line.
    const up = shaped(
      tone(0.9, (time) => 300 * 2 ** (3 * time) * wobble(24, 0.12)(time)),
      (time) => Math.sin((Math.PI * time) / 0.9),
    );
    // The reversed ring swells up to its strike at 0.15 + 0.7 = 0.85 seconds, while the rising
    // tone is dying away. It is reversed before `room`, so the echoes still follow the sound.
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
  // Puffs 0 and 4 are at full strength and the others at 0.7, which gives a beat of four. The seed
  // `i + 1` gives each puff its own noise.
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
  // Each key makes a higher knock and, 0.055 seconds later, a lower and softer one. Both pitches
  // draw on the same `next` that `shower` uses for times and volumes, so one more draw here would
  // shift all later strokes.
  Typing: () =>
    shower(1.25, 12, 13, (i, next) =>
      mix([0, knock(1900 + 900 * next(), 0.011, i + 1)], [0.055, knock(1300 + 500 * next(), 0.012, i + 20), 0.5]),
    ),
  // The pitch swings between 70 and 150 sixty times a second, too fast to be heard as a melody, so
  // it roughens the tone. The 47 Hz gate is open for about 60 percent of each turn and otherwise
  // lets 0.15 through.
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
