/** How an instrument sounds. Times are in seconds, pitches are multiples of the note's. */
export interface Instrument {
  /** Strength of each harmonic, the fundamental first. */
  harmonics: readonly number[];
  attack: number;
  /** How fast a struck or plucked note dies away; 0 for one that is held. */
  decay: number;
  release: number;
  /** A filter that closes from the first pitch to the second, as strings lose their edge. */
  brightness?: readonly [from: number, to: number];
  /** Tones beside the harmonics, as metal and wood have them. */
  overtones?: readonly { pitch: number; gain: number; decay: number }[];
  /** Wavering of the pitch, in hundredths of a half tone. */
  vibrato?: number;
  gain?: number;
}

/** In the order of the menu: Piano is number 1. */
export const instruments: readonly Instrument[] = [
  // Piano, Electric Piano, Organ
  { harmonics: [1, 0.5, 0.28, 0.16, 0.1, 0.06], attack: 0.004, decay: 1.6, release: 0.18, brightness: [9, 3] },
  {
    harmonics: [1, 0.12, 0.2, 0.04],
    attack: 0.006,
    decay: 1.9,
    release: 0.2,
    overtones: [{ pitch: 7, gain: 0.16, decay: 0.12 }],
  },
  { harmonics: [1, 0.7, 0.45, 0.5, 0, 0.3, 0, 0.3], attack: 0.02, decay: 0, release: 0.06, gain: 0.6 },
  // Guitar, Electric Guitar, Bass
  { harmonics: [1, 0.7, 0.5, 0.3, 0.2, 0.12], attack: 0.003, decay: 1, release: 0.15, brightness: [12, 2.5] },
  {
    harmonics: [1, 0.8, 0.7, 0.5, 0.42, 0.33, 0.25, 0.2],
    attack: 0.004,
    decay: 2.4,
    release: 0.12,
    brightness: [9, 5],
    gain: 0.6,
  },
  { harmonics: [1, 0.6, 0.25, 0.1], attack: 0.006, decay: 1.2, release: 0.1, brightness: [6, 2], gain: 1.3 },
  // Pizzicato, Cello, Banjo, Mandolin
  { harmonics: [1, 0.5, 0.3, 0.12], attack: 0.003, decay: 0.28, release: 0.1, brightness: [8, 2] },
  {
    harmonics: [1, 0.75, 0.6, 0.4, 0.35, 0.2, 0.15],
    attack: 0.09,
    decay: 0,
    release: 0.18,
    brightness: [6, 6],
    vibrato: 9,
    gain: 0.6,
  },
  { harmonics: [1, 0.8, 0.8, 0.5, 0.4, 0.3], attack: 0.002, decay: 0.35, release: 0.08, brightness: [16, 4] },
  { harmonics: [1, 0.9, 0.5, 0.45, 0.25, 0.2], attack: 0.002, decay: 0.6, release: 0.1, brightness: [14, 4] },
  // Trombone, Clarinet, Saxophone, Trumpet
  {
    harmonics: [1, 0.9, 0.7, 0.45, 0.25, 0.12],
    attack: 0.06,
    decay: 0,
    release: 0.1,
    brightness: [3, 6],
    vibrato: 4,
    gain: 0.6,
  },
  { harmonics: [1, 0.05, 0.65, 0.04, 0.4, 0.03, 0.2], attack: 0.04, decay: 0, release: 0.08, gain: 0.65 },
  {
    harmonics: [1, 0.8, 0.75, 0.5, 0.4, 0.3, 0.2],
    attack: 0.04,
    decay: 0,
    release: 0.09,
    brightness: [5, 7],
    vibrato: 8,
    gain: 0.5,
  },
  {
    harmonics: [0.8, 1, 0.95, 0.8, 0.55, 0.4, 0.28, 0.18],
    attack: 0.03,
    decay: 0,
    release: 0.08,
    brightness: [4, 10],
    vibrato: 5,
    gain: 0.45,
  },
  // Ring Organ, Music Box, Steel Drum
  { harmonics: [1, 0, 0.4, 0, 0.15], attack: 0.12, decay: 0, release: 0.35, vibrato: 14, gain: 0.7 },
  {
    harmonics: [1, 0.1],
    attack: 0.002,
    decay: 1.1,
    release: 0.5,
    overtones: [
      { pitch: 4.02, gain: 0.3, decay: 0.4 },
      { pitch: 8.1, gain: 0.12, decay: 0.15 },
    ],
  },
  {
    harmonics: [1, 0.55, 0.22],
    attack: 0.006,
    decay: 0.7,
    release: 0.25,
    overtones: [
      { pitch: 2.98, gain: 0.25, decay: 0.35 },
      { pitch: 4.96, gain: 0.12, decay: 0.2 },
    ],
  },
  // Marimba, Chimes, Bell Kit
  {
    harmonics: [1],
    attack: 0.003,
    decay: 0.45,
    release: 0.2,
    overtones: [{ pitch: 3.93, gain: 0.35, decay: 0.09 }],
    gain: 1.2,
  },
  {
    harmonics: [0.8],
    attack: 0.003,
    decay: 2.6,
    release: 1.2,
    overtones: [
      { pitch: 2.76, gain: 0.5, decay: 1.6 },
      { pitch: 5.4, gain: 0.3, decay: 0.9 },
      { pitch: 8.93, gain: 0.15, decay: 0.4 },
    ],
    gain: 0.7,
  },
  {
    harmonics: [1],
    attack: 0.002,
    decay: 1.6,
    release: 0.9,
    overtones: [
      { pitch: 2, gain: 0.4, decay: 1 },
      { pitch: 2.4, gain: 0.35, decay: 0.8 },
      { pitch: 5.2, gain: 0.2, decay: 0.3 },
    ],
    gain: 0.7,
  },
];
