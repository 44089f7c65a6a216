/*
 * Computes animal sounds as Signals, without recordings. `animalSounds` maps a sound's name to a
 * function, so a sound costs time only when it is called for. A recipe typically makes a source
 * such as a voice, whistle, tone or noise, gives it curves of pitch and loudness over time, and
 * joins the parts with `mix` or `repeated` at start times in seconds. Where a seed is passed, it
 * is fixed or comes from the index, so that repeats differ.
 */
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
import { knock, repeated, saying, voice, whistle } from "./throat.ts";

/**
 * A larger size makes the bark longer and lowers its pitch and mouth frequencies: 1.35 gives 0.27
 * seconds with a peak near 385 instead of 520. The first rise of the volume stays at 0.015
 * seconds, so the size must exceed 1/6 to keep the points in order.
 */
function bark(size: number, seed: number): Signal {
  const seconds = 0.2 * size;
  return squeezed(
    voice({
      seconds,
      pitch: curve([0, 240 / size], [0.05 * size, 520 / size], [seconds, 210 / size]),
      mouth: [
        [0, 420 / size, 1000 / size],
        [0.05 * size, 950 / size, 1650 / size],
        [seconds, 450 / size, 900 / size],
      ],
      volume: curve([0, 0.02], [0.015, 1], [0.09 * size, 0.9], [seconds, 0.002]),
      breath: 0.4,
      rough: 0.05,
      seed,
    }),
    2.5,
  );
}

/** Deep rough sounds of large animals. */
function throat(
  seconds: number,
  pitch: (time: number) => number,
  open: (time: number) => number,
  rough: number,
  seed: number,
): Signal {
  const rumble = voice({
    seconds,
    pitch,
    mouth: [0, 0.25, 0.5, 0.75, 1].map((part) => {
      const width = open(part * seconds);
      // A closed throat (0) gives 300 and 800, an open one (1) 720 and 1500, so the colour
      // brightens as the animal opens up.
      return [part * seconds, 300 + 420 * width, 800 + 700 * width, 2400];
    }),
    // The voice keeps a quarter of its volume even when closed; the last line of this function
    // does the fading.
    volume: (time) => 0.25 + 0.75 * open(time),
    breath: 0.45,
    rough: 0.09,
    seed,
  });
  // The loudness beats 27 times a second between 1 - rough and 1 + 0.6 * rough: for 0.7 from 0.3
  // to 1.42. Half of each beat rests at the lower value.
  const rattling = shaped(rumble, (time) => 1 - rough + rough * Math.max(0, Math.sin(2 * Math.PI * 27 * time)) * 1.6);
  // Full loudness from an opening of 0.25 upwards, and a fade below that: 0.01 leaves 0.04. It
  // comes after squeezing, so the tail set here is not squeezed again.
  return shaped(squeezed(rattling, 3), (time) => Math.min(1, open(time) * 4));
}

/**
 * The pitch starts 12 percent high and ends 18 percent low. The attack is fixed at 0.02 seconds,
 * which must come before 0.7 of the length, so calls need more than about 0.03 seconds.
 */
const quack = (pitch: number, seconds: number, seed: number): Signal =>
  squeezed(
    voice({
      seconds,
      pitch: curve([0, pitch * 1.12], [seconds * 0.3, pitch], [seconds, pitch * 0.82]),
      mouth: [
        [0, 650, 1500],
        [seconds * 0.35, 1100, 1950],
        [seconds, 700, 1400],
      ],
      volume: curve([0, 0.01], [0.02, 1], [seconds * 0.7, 0.8], [seconds, 0.003]),
      breath: 0.12,
      rough: 0.04,
      seed,
    }),
    4,
  );

export const animalSounds: Record<string, () => Signal> = {
  Baa: () => {
    const shake = wobble(8.5, 0.045);
    const cry = voice({
      seconds: 1,
      pitch: (time) => 340 * shake(time) * (1 - 0.12 * time),
      mouth: [
        [0, 350, 1300],
        [0.12, 820, 1650],
        [1, 700, 1500],
      ],
      breath: 0.14,
      rough: 0.03,
    });
    // Loudness shakes at the same 8.5 as the pitch, so both tremble together.
    return shaped(cry, wobble(8.5, 0.42));
  },
  Bark: () => bark(1, 3),
  "Bark Twice": () => mix([0, bark(1, 3)], [0.32, bark(0.94, 5)]),
  Buzz: () => {
    // Two sines of unrelated speed keep the wing beat drifting between 182 and 228. Even partials
    // are weaker than their odd neighbours would suggest, by the factor 0.6.
    const wings = harmonics(
      1.3,
      (time) => 205 + 16 * Math.sin(7 * time) + 7 * Math.sin(23 * time),
      (partial) => (partial % 2 ? 1 : 0.6) / partial,
    );
    return shaped(
      filter(filter(wings, "band", 900, 0.7), "low", 4200),
      curve([0, 0.02], [0.25, 0.8], [0.7, 1], [1.3, 0.02]),
    );
  },
  Camel: () =>
    squeezed(
      voice({
        seconds: 1.5,
        pitch: (time) => curve([0, 96], [0.4, 168], [1, 150], [1.5, 84])(time) * wobble(13, 0.05)(time),
        mouth: saying(1.5, "uoaou", 0.8),
        volume: curve([0, 0.02], [0.3, 0.8], [1, 1], [1.5, 0.004]),
        breath: 0.3,
        rough: 0.12,
        seed: 6,
      }),
      3,
    ),
  Chirp: () => repeated([0, 0.16, 0.3], (i) => whistle(0.09, [0, 3100 + 150 * i], [0.035, 4300], [0.09, 2900])),
  Cluck: () => {
    const short = (seed: number) => quack(420, 0.085, seed);
    const last = voice({
      seconds: 0.38,
      pitch: curve([0, 430], [0.14, 760], [0.38, 520]),
      mouth: saying(0.38, "oae", 1.35),
      breath: 0.1,
      rough: 0.03,
    });
    return mix([0, short(1)], [0.17, short(2)], [0.32, short(3)], [0.5, last, 1.6]);
  },
  Crickets: () =>
    repeated([0, 0.42, 0.84, 1.26, 1.68], () =>
      repeated([0, 0.038, 0.076], (i) =>
        shaped(tone(0.024, 4500 + 40 * i), (time) => Math.sin((Math.PI * time) / 0.024) ** 1.5),
      ),
    ),
  Crow: () =>
    repeated([0, 0.48], (i) =>
      squeezed(
        voice({
          seconds: 0.36,
          pitch: curve([0, 430], [0.08, 520], [0.36, 400 - 10 * i]),
          mouth: [
            [0, 800, 1500],
            [0.1, 1250, 1900],
            [0.36, 950, 1600],
          ],
          breath: 0.55,
          rough: 0.12,
          seed: i + 2,
        }),
        4,
      ),
    ),
  Dolphin: () => {
    // The power below 1 bunches the clicks: the first gap is about 0.049 seconds, the last about
    // 0.015. The last click starts near 0.325 and so ends before the whistle at 0.36.
    const clicks = Array.from({ length: 16 }, (_, i) => 0.34 * (i / 16) ** 0.7);
    return mix(
      [0, repeated(clicks, (i) => knock(5200 + 90 * i, 0.008, i + 1)), 0.5],
      [0.36, whistle(0.3, [0, 4200], [0.12, 8200], [0.22, 6800], [0.3, 9000]), 0.8],
      [0.72, whistle(0.26, [0, 7800], [0.13, 4800], [0.26, 7200]), 0.8],
    );
  },
  Donkey: () =>
    repeated([0, 0.85], (i) => {
      // One bray is a high breathy "ie" and then a low "ao". The pair ends at 0.36 + 0.44 = 0.8
      // seconds, just before the second bray at 0.85.
      const call = (seconds: number, pitch: number, letters: string, breath: number) =>
        voice({
          seconds,
          pitch: curve([0, pitch * 0.9], [seconds * 0.4, pitch], [seconds, pitch * 0.8]),
          mouth: saying(seconds, letters, 0.95),
          breath,
          rough: 0.09,
          seed: i + 2,
        });
      return squeezed(mix([0, call(0.34, 640, "ie", 0.5), 0.7], [0.36, call(0.44, 260, "ao", 0.25)]), 4);
    }),
  Eagle: () =>
    squeezed(
      shaped(
        harmonics(
          0.95,
          (time) => (2900 - 900 * time) * wobble(31, 0.02)(time),
          (partial) => 0.6 ** (partial - 1),
        ),
        curve([0, 0.02], [0.05, 1], [0.5, 0.7], [0.95, 0.01]),
      ),
      1.5,
    ),
  Elephant: () => {
    const blast = voice({
      seconds: 1.25,
      pitch: (time) => curve([0, 330], [0.22, 620], [0.8, 660], [1.25, 420])(time) * wobble(17, 0.02)(time),
      mouth: [
        [0, 700, 1500],
        [0.25, 1250, 2300],
        [1.25, 900, 1700],
      ],
      breath: 0.3,
      rough: 0.06,
    });
    return room(squeezed(blast, 6), 0.5, 0.25);
  },
  // The cutoff falls from 900 to 350 within the 0.11 seconds of a flap. A noise longer than 0.18
  // seconds would take it below zero.
  Flap: () =>
    repeated([0, 0.13, 0.26, 0.39, 0.52], (i) =>
      shaped(
        filter(noise(0.11, i + 1), "low", (time) => 900 - 5000 * time, 1),
        curve([0, 0.02], [0.03, 1], [0.11, 0.01]),
      ),
    ),
  Gallop: () => {
    // The index modulo 3 gives the hooves of each group the same three pitches, and the start
    // times come in groups of three, 0.46 seconds apart. Adding a beat to one group would shift
    // the pitches of the later ones.
    const hoof = (i: number) =>
      mix([0, knock([420, 560, 360][i % 3]!, 0.05, i + 1)], [0, knock(1500, 0.012, i + 9), 0.35]);
    return repeated([0, 0.11, 0.21, 0.46, 0.57, 0.67, 0.92, 1.03, 1.13], hoof);
  },
  Growl: () =>
    throat(
      1.1,
      (time) => 74 + 10 * Math.sin(5 * time),
      curve([0, 0.05], [0.3, 0.42], [0.8, 0.36], [1.1, 0.01]),
      0.7,
      4,
    ),
  Hiss: () =>
    shaped(
      filter(filter(noise(0.85, 5), "high", 3200), "band", 6500, 0.8),
      curve([0, 0.02], [0.08, 1], [0.5, 0.7], [0.85, 0.01]),
    ),
  Howl: () => {
    const call = voice({
      seconds: 2,
      pitch: (time) => curve([0, 290], [0.45, 640], [1.3, 620], [2, 340])(time) * wobble(5, 0.008)(time),
      mouth: saying(2, "uoou", 1.15),
      volume: curve([0, 0.01], [0.3, 0.9], [1.3, 1], [2, 0.005]),
    });
    return room(call, 0.9, 0.35);
  },
  Koala: () =>
    repeated([0, 0.62, 1.24], (i) => {
      // The first snort rises and the second falls, like breath going in and out. Together they
      // take 0.57 seconds, so a pair is over before the next at 0.62.
      const snort = (seconds: number, from: number, to: number, seed: number) =>
        voice({
          seconds,
          pitch: curve([0, from], [seconds, to]),
          mouth: saying(seconds, "uo", 0.75),
          breath: 0.55,
          rough: 0.25,
          seed,
        });
      return squeezed(mix([0, snort(0.3, 62, 96, i + 1), 0.7], [0.31, snort(0.26, 118, 66, i + 5)]), 4);
    }),
  Meow: () =>
    voice({
      seconds: 0.8,
      pitch: curve([0, 480], [0.2, 690], [0.45, 640], [0.8, 410]),
      mouth: [
        [0, 330, 1900, 3200],
        [0.16, 480, 2900, 3800],
        [0.42, 1150, 2000, 3600],
        [0.8, 520, 1050, 3000],
      ],
      volume: curve([0, 0.02], [0.12, 0.5], [0.32, 1], [0.6, 0.7], [0.8, 0.003]),
    }),
  Monkey: () => {
    const call = (pitch: number, letter: string, seconds: number, seed: number) =>
      voice({
        seconds,
        pitch: curve([0, pitch * 0.85], [seconds * 0.5, pitch], [seconds, pitch * 0.8]),
        mouth: saying(seconds, letter, 1.2),
        volume: curve([0, 0.01], [0.04, 1], [seconds, 0.004]),
        breath: 0.2,
        rough: 0.03,
        seed,
      });
    return mix(
      [0, call(430, "uu", 0.17, 1)],
      [0.22, call(460, "uu", 0.17, 2)],
      [0.46, call(640, "aa", 0.15, 3)],
      [0.66, call(690, "aa", 0.15, 4)],
      [0.85, call(660, "aa", 0.18, 5)],
    );
  },
  Moo: () =>
    voice({
      seconds: 1.5,
      pitch: curve([0, 118], [0.35, 152], [1, 146], [1.5, 104]),
      mouth: [
        [0, 240, 800],
        [0.3, 310, 760],
        [0.7, 480, 900],
        [1.5, 330, 720],
      ],
      volume: curve([0, 0.02], [0.25, 0.7], [0.7, 1], [1.2, 0.7], [1.5, 0.003]),
      breath: 0.1,
      rough: 0.02,
    }),
  Neigh: () => {
    const cry = voice({
      seconds: 1.45,
      pitch: (time) => curve([0, 620], [0.15, 1250], [0.7, 980], [1.45, 420])(time) * wobble(11, 0.07)(time),
      mouth: [
        [0, 700, 1800],
        [0.3, 1100, 2400],
        [1.45, 600, 1500],
      ],
      breath: 0.3,
      rough: 0.05,
    });
    return squeezed(shaped(cry, wobble(11, 0.35)), 2.5);
  },
  Oink: () =>
    repeated([0, 0.3], (i) => {
      const snort = voice({
        seconds: 0.2,
        pitch: curve([0, 95], [0.1, 130], [0.2, 80 + 10 * i]),
        mouth: [
          [0, 420, 1300],
          [0.1, 620, 1900],
          [0.2, 380, 1100],
        ],
        breath: 0.6,
        rough: 0.2,
        seed: i + 3,
      });
      return squeezed(snort, 5);
    }),
  Owl: () => {
    // A second harmonic at 0.22 keeps the tone from being a bare sine. The rise ends at 0.06
    // seconds, so a hoot must last longer than about 0.086 for its curve points to stay in order.
    const hoot = (seconds: number, pitch: number) =>
      shaped(
        tone(
          seconds,
          (time) => pitch * wobble(6, 0.012)(time),
          (phase) => Math.sin(2 * Math.PI * phase) + 0.22 * Math.sin(4 * Math.PI * phase),
        ),
        curve([0, 0.01], [0.06, 1], [seconds * 0.7, 0.8], [seconds, 0.004]),
      );
    return room(mix([0, hoot(0.28, 365)], [0.5, hoot(0.16, 385)], [0.72, hoot(0.5, 360)]), 0.6, 0.3);
  },
  Parrot: () =>
    mix(
      [0, quack(760, 0.2, 2)],
      [0.28, quack(820, 0.16, 3)],
      [0.52, whistle(0.32, [0, 1500], [0.16, 2500], [0.32, 1700]), 0.4],
    ),
  Penguin: () => repeated([0, 0.2, 0.4, 0.62], (i) => quack(310 + 20 * i, i === 3 ? 0.38 : 0.14, i + 1)),
  Purr: () => {
    const rumble = filter(
      mix(
        [0, noise(1.8, 3), 0.7],
        [
          0,
          harmonics(
            1.8,
            () => 52,
            (partial) => 1 / partial,
          ),
        ],
      ),
      "low",
      420,
    );
    // There are 25 pulses a second; the cube makes them narrow, and 0.15 keeps a murmur between
    // them.
    const pulses = (time: number) => 0.15 + Math.max(0, Math.sin(2 * Math.PI * 25 * time)) ** 3;
    // Squaring the sine makes two swells out of one turn, so the 1.8 seconds hold two breaths
    // between 0.55 and 1.
    const breathing = (time: number) => 0.55 + 0.45 * Math.sin(2 * Math.PI * (time / 1.8) - 0.5) ** 2;
    return shaped(rumble, (time) => pulses(time) * breathing(time));
  },
  Quack: () => mix([0, quack(265, 0.2, 1)], [0.27, quack(250, 0.24, 2)]),
  Ribbit: () => {
    const croak = (seconds: number, low: number, seed: number) => {
      const next = random(seed);
      // There are 62 knocks a second, each nudged by a little chance so that the rattle is not
      // quite even. A croak of 0.14 seconds gets 9 of them, since 8.68 is rounded.
      const beats = Array.from({ length: Math.round(seconds * 62) }, (_, i) => i / 62 + next() * 0.001);
      return repeated(beats, (i) => knock(low + (i / beats.length) * 420, 0.016, i + seed, 3));
    };
    return mix([0, croak(0.14, 620, 2)], [0.19, croak(0.2, 900, 5), 1.2]);
  },
  Roar: () =>
    room(
      throat(
        1.5,
        curve([0, 95], [0.3, 150], [1.5, 68]),
        curve([0, 0.08], [0.22, 1], [0.9, 0.75], [1.5, 0.01]),
        0.55,
        7,
      ),
      0.6,
      0.25,
    ),
  Rooster: () => {
    const call = (seconds: number, from: number, top: number, to: number, seed: number) =>
      voice({
        seconds,
        pitch: curve([0, from], [seconds * 0.35, top], [seconds, to]),
        mouth: saying(seconds, "oao", 1.45),
        volume: curve([0, 0.01], [0.02, 1], [seconds * 0.8, 0.85], [seconds, 0.003]),
        breath: 0.14,
        rough: 0.035,
        seed,
      });
    // Three short calls climb towards the last one, which is the longest and falls from 900 to
    // 520.
    return squeezed(
      mix(
        [0, call(0.16, 480, 640, 560, 1)],
        [0.2, call(0.13, 600, 760, 700, 2)],
        [0.36, call(0.34, 700, 930, 860, 3)],
        [0.74, call(0.8, 820, 900, 520, 4)],
      ),
      3,
    );
  },
  Seal: () => repeated([0, 0.34, 0.66], (i) => bark(1.35, i + 11)),
  Squeak: () => repeated([0, 0.15], (i) => whistle(0.11, [0, 1900 + 200 * i], [0.04, 2900], [0.11, 2300])),
  Tweet: () =>
    mix(
      [0, whistle(0.12, [0, 2600], [0.06, 3900], [0.12, 3000])],
      [0.18, whistle(0.12, [0, 2700], [0.06, 4000], [0.12, 3100])],
      [
        0.4,
        repeated([0, 0.06, 0.12, 0.18, 0.24, 0.3], (i) => whistle(0.045, [0, 4300 - 110 * i], [0.045, 3300 - 80 * i])),
      ],
    ),
  Whale: () => {
    const song = (seconds: number, ...points: [number, number][]) =>
      shaped(
        tone(
          seconds,
          (time) => curve(...points)(time) * wobble(4.5, 0.012)(time),
          (phase) =>
            Math.sin(2 * Math.PI * phase) + 0.4 * Math.sin(4 * Math.PI * phase) + 0.15 * Math.sin(6 * Math.PI * phase),
        ),
        (time) => Math.sin((Math.PI * time) / seconds) ** 0.7,
      );
    // The first song runs for 1.3 seconds and the second starts at 1.25, so one fades into the
    // other.
    return room(
      mix([0, song(1.3, [0, 190], [0.7, 410], [1.3, 300])], [1.25, song(1.2, [0, 520], [0.5, 330], [1.2, 150])]),
      1.4,
      0.5,
    );
  },
};
