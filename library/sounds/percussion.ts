/*
 * Makes the percussion sounds by sending notes to the sound bank. Each name in the key table
 * becomes a single stroke of 2 seconds, and the entries after it play patterns or tuned drums.
 * Nothing is played until an entry is called.
 */
import { type Note, play } from "./bank.ts";
import type { Signal } from "./signal.ts";

/** Keys of the drum kits, as all sound banks have them. */
const keys: Record<string, number> = {
  Agogo: 67,
  "Bass Drum": 36,
  "Bongo High": 60,
  "Bongo Low": 61,
  Castanets: 85,
  Clap: 39,
  Claves: 75,
  "Conga High": 63,
  "Conga Low": 64,
  Cowbell: 56,
  "Crash Cymbal": 49,
  Guiro: 74,
  "Hi-Hat": 42,
  "Hi-Hat Open": 46,
  "Ride Cymbal": 51,
  "Rim Click": 37,
  "Snare Drum": 38,
  "Splash Cymbal": 55,
  Tambourine: 54,
  Timbales: 65,
  "Tom High": 50,
  "Tom Low": 45,
  "Tom Middle": 47,
  Triangle: 81,
  Vibraslap: 58,
  "Wood Block": 76,
};

/**
 * With `drums` set, the key chooses an instrument of the kit and not a pitch.
 */
const hit = (key: number, at = 0, force = 110): Note => ({
  at,
  key,
  length: 1.5,
  force,
  drums: true,
});

export const percussionSounds: Record<string, () => Promise<Signal>> = {
  ...Object.fromEntries(Object.entries(keys).map(([name, key]) => [name, () => play([hit(key)], 2)])),
  "Drum Roll": () => {
    // The force climbs by 2 a stroke, and odd strokes get 6 more, like two uneven hands: 46, 54,
    // 50, 58 and so on up to 118. The last stroke falls at 33 * 0.045 = 1.485, just before the
    // closing blow at 1.56.
    const strokes = Array.from({ length: 34 }, (_, i) => hit(38, i * 0.045, 46 + 2 * i + (i % 2) * 6));
    return play([...strokes, hit(38, 1.56, 125), hit(36, 1.56, 120), hit(49, 1.56, 105)], 2.9);
  },
  // Two toms fall in pitch, then snare and bass drum strike together, with the splash cymbal 0.02
  // seconds behind.
  Joke: () =>
    play([hit(47, 0, 105), hit(45, 0.17, 105), hit(38, 0.36, 112), hit(36, 0.36, 112), hit(55, 0.38, 112)], 1.8),
  Maracas: () =>
    play(
      [0, 0.2, 0.4, 0.5, 0.6].map((at, i) => hit(70, at, i % 2 ? 84 : 115)),
      1,
    ),
  "Sleigh Bells": () =>
    play(
      [0, 0.26, 0.52, 0.78].map((at) => hit(83, at, 112)),
      1.6,
    ),
  // There is no `drums` flag here, so `program` picks the instrument and key 48 is a pitch, the C
  // an octave below middle C.
  Taiko: () => play([{ at: 0, key: 48, length: 1.5, force: 118, program: 116 }], 1.8),
  Timpani: () => play([{ at: 0, key: 43, length: 1.6, force: 115, program: 47 }], 2),
};
