/*
 * Makes the sounds of people and creatures, and the short jingles. Voices are mostly built by
 * call, which turns a string of vowels and a few pitch points into one utterance; laughs, crowds
 * and chatter then lay many of these over one another. The jingles and some singers go through
 * play instead, whose result may arrive later, so users of both tables have to await what they
 * get. Random draws come from fixed seeds and are taken in order, so an added or moved next()
 * changes every draw after it.
 */
import { play } from "./bank.ts";
import { ring } from "./noises.ts";
import { keyOf, tune } from "./score.ts";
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
  tone,
  wobble,
} from "./signal.ts";
import { knock, repeated, saying, voice, vowels } from "./throat.ts";

/**
 * The times in `points` are seconds within the utterance, while the vowels spread themselves
 * evenly over it. Volume and roughness are left to the defaults of voice.
 */
const call = (
  seconds: number,
  letters: string,
  points: [number, number][],
  { size = 1, breath = 0.08, seed = 1 } = {},
): Signal => voice({ seconds, pitch: curve(...points), mouth: saying(seconds, letters, size), breath, seed });

/**
 * Breath without a voice; the half sine lets it start and end in silence.
 */
const puff = (seconds: number, frequency: number, seed = 1): Signal =>
  shaped(filter(noise(seconds, seed), "band", frequency, 0.8), (time) => Math.sin((Math.PI * time) / seconds));

function laugh(pitch: number, letter: string, size: number, count: number, seed: number): Signal {
  return repeated(
    Array.from({ length: count }, (_, i) => i * 0.17),
    (i) => {
      // Each "ha" starts 5 percent of the base pitch lower than the last: for 300 Hertz 336, 321,
      // 306 and so on. The factor reaches zero after 22 syllables, so `count` must stay well below
      // that.
      const top = pitch * (1.12 - 0.05 * i);
      // Doubling the letter gives the mouth the same shape at 0 and at 0.13, so it holds still.
      const ha = call(
        0.13,
        letter + letter,
        [
          [0, top],
          [0.13, top * 0.84],
        ],
        { size, breath: 0.22, seed: seed + i },
      );
      // The puff is the "h", and the voice sets in halfway through it. The syllable is over at
      // 0.16, just before the next one at 0.17.
      return mix([0, puff(0.06, 1300, seed + i), 0.35], [0.03, ha]);
    },
  );
}

/** A crowd that calls out together. */
const crowd = (letters: string, from: number, to: number, seconds: number): Signal =>
  mix(
    ...Array.from({ length: 12 }, (_, i) => {
      const next = random(i + 3);
      // This draw is thrown away, but it shifts the ones below; without it all twelve voices would
      // change.
      next();
      // Spreads the voices over four registers with some scatter: the factor runs from 1 to 1.15
      // for i = 0 and from 1.96 to 2.11 for i = 3.
      const high = 1 + (i % 4) * 0.32 + next() * 0.15;
      return [
        next() * 0.18,
        call(
          seconds * (0.85 + 0.3 * next()),
          letters,
          [
            [0, from * high],
            [0.25, to * high],
            [seconds * 1.2, to * high * 0.8],
          ],
          { size: 0.95 + 0.25 * next(), breath: 0.25, seed: i + 1 },
        ),
      ] as const;
    }),
  );

export const voiceSounds: Record<string, () => Signal | Promise<Signal>> = {
  "Alien Talk": () => {
    // Made outside the callback, so the draws run on from syllable to syllable; made inside, all
    // nine would sound alike.
    const next = random(6);
    return repeated(
      Array.from({ length: 9 }, (_, i) => i * 0.12),
      () => {
        const [from, to] = [300 + 700 * next(), 300 + 900 * next()];
        return shaped(
          tone(0.1, (time) => (from + ((to - from) * time) / 0.1) * wobble(95, 0.35)(time)),
          (time) => Math.sin((Math.PI * time) / 0.1) ** 0.5,
        );
      },
    );
  },
  Chatter: () => {
    const next = random(11);
    const letters = Object.keys(vowels);
    return repeated([0, 0.13, 0.25, 0.4, 0.6, 0.72, 0.86, 1], (i) => {
      // The pitch below is drawn before pick runs, although pick is written first. The index stays
      // within the five vowels because next() is below 1.
      const pick = () => letters[Math.floor(next() * letters.length)]!;
      const pitch = 230 + 70 * next();
      return call(
        0.12,
        pick() + pick(),
        [
          [0, pitch],
          [0.12, pitch * (0.85 + 0.25 * next())],
        ],
        { size: 1.2, seed: i + 1 },
      );
    });
  },
  Cheer: async () => {
    // mix needs finished signals, so the clapping has to be awaited first.
    const clapping = await play([{ at: 0, key: 60, length: 2.2, program: 126, force: 110 }], 2.5);
    return mix([0, clapping, 9], [0.05, crowd("ieea", 190, 300, 1.3), 0.16]);
  },
  // The noise grows brighter and is loudest late, then breaks off within 0.03 seconds, which makes
  // it sound like air drawn in.
  Gasp: () =>
    shaped(
      filter(noise(0.45, 4), "band", curve([0, 900], [0.45, 2100]), 1.6),
      curve([0, 0.03], [0.3, 1], [0.42, 0.9], [0.45, 0.01]),
    ),
  Ghost: () => {
    const moan = voice({
      seconds: 1.9,
      // The sine has no 2 * Math.PI, so it sways slowly: up to 470 Hertz at about 0.6 seconds and
      // down to 290 at about 1.8, close to the end.
      pitch: (time) => (380 + 90 * Math.sin(2.6 * time)) * wobble(5.5, 0.018)(time),
      mouth: saying(1.9, "uou", 1),
      volume: (time) => Math.sin((Math.PI * time) / 1.9),
      breath: 0.25,
    });
    return room(moan, 1.2, 0.5);
  },
  Hey: () =>
    mix(
      [0, puff(0.07, 1500), 0.4],
      [
        0.04,
        call(
          0.36,
          "eei",
          [
            [0, 250],
            [0.12, 310],
            [0.36, 225],
          ],
          { size: 1.12 },
        ),
      ],
    ),
  Kiss: () =>
    mix(
      [
        0,
        shaped(
          filter(noise(0.13, 3), "band", curve([0, 1100], [0.13, 2600]), 4),
          curve([0, 0.02], [0.11, 0.6], [0.13, 0.05]),
        ),
      ],
      [0.13, knock(1900, 0.02, 4), 1.2],
    ),
  Laugh: () => laugh(300, "a", 1.1, 5, 2),
  Robot: () => {
    const next = random(21);
    return repeated([0, 0.11, 0.2, 0.33, 0.42, 0.55, 0.68], (i) => {
      // Picks one of 14 steps, seven equal ones to an octave, from 420 to about 1522 Hertz. Every
      // third beep then glides up to 1.6 times its pitch, and only odd partials sound, which makes
      // it hollow.
      const pitch = 420 * 2 ** (Math.floor(next() * 14) / 7);
      const glide = i % 3 === 2 ? 1.6 : 1;
      return shaped(
        harmonics(
          0.09,
          (time) => pitch * glide ** (time / 0.09),
          (partial) => (partial % 2 ? 1 / partial : 0),
        ),
        curve([0, 0.02], [0.005, 1], [0.08, 0.9], [0.09, 0.01]),
      );
    });
  },
  "Singer Aah": () =>
    play(
      [
        { at: 0, key: 67, length: 1.5, program: 85, force: 100 },
        { at: 0, key: 67, length: 1.5, program: 52, force: 88 },
      ],
      2,
    ),
  "Singers Chord": () =>
    play(
      ["C4", "E4", "G4", "C5"].map((name) => ({ at: 0, key: keyOf(name), length: 1.7, program: 52, force: 92 })),
      2.3,
    ),
  // The breath in ends at 0.3, and a pause of 0.12 comes before the burst. Hiss and voice of the
  // burst are squeezed together, so they act as one sound.
  Sneeze: () =>
    mix(
      [
        0,
        call(
          0.3,
          "aa",
          [
            [0, 230],
            [0.3, 340],
          ],
          { breath: 0.4, size: 1.1 },
        ),
        0.6,
      ],
      [
        0.42,
        squeezed(
          mix(
            [0, puff(0.22, 3800, 3), 2.2],
            [
              0.03,
              call(
                0.24,
                "iu",
                [
                  [0, 430],
                  [0.24, 240],
                ],
                { breath: 0.3, size: 1.1 },
              ),
            ],
          ),
          2,
        ),
      ],
    ),
  "Uh-Oh": () =>
    mix(
      [
        0,
        call(
          0.15,
          "aa",
          [
            [0, 290],
            [0.15, 270],
          ],
          { size: 1.1 },
        ),
      ],
      [
        0.23,
        call(
          0.33,
          "oou",
          [
            [0, 225],
            [0.33, 205],
          ],
          { size: 1.1 },
        ),
      ],
    ),
  "Witch Laugh": () =>
    mix(
      [0, squeezed(laugh(560, "i", 1.05, 7, 5), 2.5)],
      [
        1.2,
        squeezed(
          call(
            0.5,
            "ie",
            [
              [0, 690],
              [0.5, 380],
            ],
            { breath: 0.25, seed: 9 },
          ),
          2.5,
        ),
        0.8,
      ],
    ),
  Wow: () =>
    call(
      0.65,
      "uaau",
      [
        [0, 210],
        [0.25, 330],
        [0.65, 190],
      ],
      { size: 1.1 },
    ),
  // Repeated letters hold a vowel: the five fall at 0, 0.375, 0.75, 1.125 and 1.5, so the mouth
  // stays at "a" for the first quarter.
  Yawn: () =>
    call(
      1.5,
      "aaoou",
      [
        [0, 230],
        [0.45, 330],
        [1.5, 150],
      ],
      { breath: 0.35, size: 1.05 },
    ),
  Yeah: () =>
    call(
      0.55,
      "iea",
      [
        [0, 260],
        [0.16, 370],
        [0.55, 250],
      ],
      { size: 1.12 },
    ),
};

/** Short pieces of music that say what has happened. */
export const jingles: Record<string, () => Signal | Promise<Signal>> = {
  // The second note is about 1.5 times the first, a fifth higher, and starts while the first still
  // rings.
  Correct: () =>
    mix(
      [
        0,
        ring(784, 0.5, [
          [1, 1],
          [2, 0.4],
          [3, 0.15],
        ]),
      ],
      [
        0.12,
        ring(1175, 0.8, [
          [1, 1],
          [2, 0.4],
          [3, 0.15],
        ]),
      ],
    ),
  Creepy: () =>
    play(
      [
        ...tune("E3+F3+B3 - - - - - - -", { step: 0.22, program: 44, force: 100 }),
        ...tune(". . . . E6 . Eb6 .", { step: 0.22, program: 8, force: 80 }),
      ],
      2.2,
    ),
  Danger: () =>
    play(
      [
        ...tune("C3+F#3+A3 - - - .", { step: 0.26, program: 61, force: 120 }),
        ...tune("C2 C2 C2 C2 C2 - .", { step: 0.13, program: 47, force: 118 }),
      ],
      1.9,
    ),
  // The three parts have 16 steps each, 1.92 seconds in all. They line up by column, so a step
  // added to one part has to be added to the others.
  Fanfare: () =>
    play(
      [
        ...tune("G4 G4 G4 C5+E4 - - G4 - C5+E5+G5 - - - - - . .", { step: 0.12, program: 56, force: 108 }),
        ...tune(". . . C3 - - G2 - C3 - - - - - . .", { step: 0.12, program: 57, force: 100 }),
        ...tune(". . . C2 . . G2 . C2 C2 C2 C2 C2 . . .", { step: 0.12, program: 47, force: 108 }),
      ],
      2.3,
    ),
  "Game Over": () =>
    play(
      [
        ...tune("G4 . E4 . C4 . B3 Bb3 A3 - - -", { step: 0.15, program: 80, force: 90, hold: 0.8 }),
        ...tune("C3 . . . A2 . . . F2 - - -", { step: 0.15, program: 38, force: 90 }),
      ],
      2.1,
    ),
  "Guitar Strum": () =>
    play(
      ["C3", "E3", "G3", "C4", "E4", "G4"].map((name, i) => ({
        at: i * 0.022,
        key: keyOf(name),
        length: 1.8,
        program: 25,
        force: 96,
      })),
      2.2,
    ),
  Lose: () => play(tune("Bb3 - A3 - Ab3 - G3 - - - - -", { step: 0.16, program: 57, force: 104 }), 2.3),
  Magic: () => {
    const run = ["C5", "E5", "G5", "B5", "D6", "E6", "G6", "B6", "C7"];
    // Two instruments play the same run at the same moments, the second one softer.
    return play(
      [
        ...run.map((name, i) => ({ at: i * 0.055, key: keyOf(name), length: 1, program: 98, force: 86 })),
        ...run.map((name, i) => ({ at: i * 0.055, key: keyOf(name), length: 0.9, program: 9, force: 62 })),
      ],
      1.9,
    );
  },
  // Six starts and six pitches belong together by index.
  Sparkle: () =>
    repeated([0, 0.06, 0.13, 0.19, 0.28, 0.4], (i) =>
      ring([2637, 3136, 3951, 3520, 4699, 5274][i]!, 0.6, [
        [1, 1],
        [2.7, 0.25],
      ]),
    ),
  Tada: () =>
    play(
      [
        ...tune("C4+E4+G4 . C4+E4+G4+C5 - - - - .", { step: 0.17, program: 61, force: 112 }),
        ...tune("C2 . C2 - . . . .", { step: 0.17, program: 47, force: 112 }),
      ],
      1.9,
    ),
  // Both parts have ten steps; the chords fall on the fourth and seventh, together with the high
  // C.
  Win: () =>
    play(
      [
        ...tune("C5 E5 G5 C6 . G5 C6 - - -", { step: 0.1, program: 13, force: 104 }),
        ...tune("C4 . . C4+E4+G4 . . C4+E4+G4 - - -", { step: 0.1, program: 61, force: 96 }),
      ],
      1.7,
    ),
  // A flat pitch with slowly fading odd partials gives the buzz; 0.04 seconds of silence separate
  // the two.
  Wrong: () =>
    repeated([0, 0.2], () =>
      shaped(
        harmonics(
          0.16,
          () => 155,
          (partial) => (partial % 2 ? 0.85 ** partial : 0),
        ),
        curve([0, 0.02], [0.005, 1], [0.15, 1], [0.16, 0.01]),
      ),
    ),
};
