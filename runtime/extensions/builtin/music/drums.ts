/** One stroke of a drum: tones that fall in pitch, and noise through a filter. Times in seconds, pitches in Hz. */
export interface Drum {
  tones?: readonly { from: number; to: number; length: number; gain: number; wave?: OscillatorType }[];
  noise?: { filter: BiquadFilterType; frequency: number; sharpness?: number; length: number; gain: number };
  /** Further strokes after the first one. */
  repeats?: readonly number[];
}

const scrape = (count: number, gap: number): number[] => Array.from({ length: count }, (_, i) => (i + 1) * gap);

/** In the order of the menu: Snare Drum is number 1. */
export const drums: readonly Drum[] = [
  // Snare Drum, Bass Drum, Side Stick
  {
    tones: [{ from: 240, to: 170, length: 0.1, gain: 0.5 }],
    noise: { filter: "highpass", frequency: 1400, length: 0.17, gain: 0.6 },
  },
  { tones: [{ from: 150, to: 46, length: 0.32, gain: 1.2 }] },
  {
    tones: [{ from: 1700, to: 1500, length: 0.03, gain: 0.4, wave: "triangle" }],
    noise: { filter: "bandpass", frequency: 2600, length: 0.03, gain: 0.7 },
  },
  // Crash Cymbal, Open Hi-Hat, Closed Hi-Hat
  { noise: { filter: "highpass", frequency: 4200, length: 1.5, gain: 0.5 } },
  { noise: { filter: "highpass", frequency: 7000, length: 0.42, gain: 0.45 } },
  { noise: { filter: "highpass", frequency: 7600, length: 0.07, gain: 0.45 } },
  // Tambourine, Hand Clap, Claves, Wood Block
  { noise: { filter: "bandpass", frequency: 8200, sharpness: 2, length: 0.14, gain: 0.9 }, repeats: [0.05] },
  { noise: { filter: "bandpass", frequency: 1300, sharpness: 1.2, length: 0.1, gain: 0.9 }, repeats: [0.012, 0.026] },
  { tones: [{ from: 2500, to: 2500, length: 0.06, gain: 0.6 }] },
  { tones: [{ from: 860, to: 780, length: 0.08, gain: 0.8, wave: "triangle" }] },
  // Cowbell, Triangle, Bongo, Conga
  {
    tones: [
      { from: 562, to: 562, length: 0.28, gain: 0.25, wave: "square" },
      { from: 845, to: 845, length: 0.28, gain: 0.2, wave: "square" },
    ],
  },
  {
    tones: [
      { from: 4100, to: 4100, length: 1.3, gain: 0.22 },
      { from: 6370, to: 6370, length: 0.9, gain: 0.12 },
    ],
  },
  { tones: [{ from: 480, to: 390, length: 0.16, gain: 0.9 }] },
  { tones: [{ from: 250, to: 205, length: 0.26, gain: 1 }] },
  // Cabasa, Guiro, Vibraslap, Cuica
  { noise: { filter: "bandpass", frequency: 9000, sharpness: 1, length: 0.05, gain: 0.7 }, repeats: [0.06] },
  {
    noise: { filter: "bandpass", frequency: 3400, sharpness: 4, length: 0.02, gain: 1 },
    repeats: scrape(12, 0.02),
  },
  {
    tones: [{ from: 1900, to: 1900, length: 0.02, gain: 0.3, wave: "triangle" }],
    repeats: scrape(18, 0.032),
  },
  { tones: [{ from: 330, to: 620, length: 0.22, gain: 0.6, wave: "triangle" }] },
];
