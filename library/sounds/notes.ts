/*
 * Turns a table of instruments into one sound for each note, all played by the sound bank. Each
 * row gives a program, a lowest octave, two times and a list of notes. The list is split into
 * words, and each word becomes a key number and a name. Keys are worked out while the module
 * loads, but playing waits until an entry is called.
 */
import { play } from "./bank.ts";
import { keyOf } from "./score.ts";
import type { Signal } from "./signal.ts";

interface Instrument {
  name: string;
  program: number;
  /** Of its lowest C. */
  octave: number;
  /** How long a key is held and how long the note may ring after that. */
  held: number;
  ringing: number;
  notes: string;
}

/**
 * The apostrophe marks the C an octave above the first one.
 */
const scale = "C D E F G A B C'";
const chord = "C E G C'";

const instruments: Instrument[] = [
  { name: "Accordion", program: 21, octave: 4, held: 1, ringing: 0.4, notes: chord },
  { name: "Bass", program: 33, octave: 2, held: 1, ringing: 0.3, notes: scale },
  { name: "Bell", program: 14, octave: 5, held: 1.5, ringing: 1, notes: chord },
  { name: "Flute", program: 73, octave: 5, held: 0.9, ringing: 0.3, notes: chord },
  { name: "Guitar", program: 24, octave: 3, held: 1.3, ringing: 0.4, notes: scale },
  { name: "Harp", program: 46, octave: 4, held: 1.2, ringing: 0.6, notes: chord },
  { name: "Organ", program: 19, octave: 4, held: 1, ringing: 0.4, notes: chord },
  { name: "Piano", program: 0, octave: 4, held: 1.3, ringing: 0.5, notes: scale },
  { name: "Saxophone", program: 65, octave: 4, held: 0.9, ringing: 0.3, notes: chord },
  { name: "Steel Drum", program: 114, octave: 4, held: 0.8, ringing: 0.6, notes: chord },
  { name: "Trumpet", program: 56, octave: 4, held: 0.9, ringing: 0.3, notes: chord },
  { name: "Violin", program: 40, octave: 4, held: 1, ringing: 0.3, notes: chord },
  { name: "Xylophone", program: 13, octave: 5, held: 0.4, ringing: 0.5, notes: scale },
];

export const noteSounds: Record<string, () => Promise<Signal>> = Object.fromEntries(
  instruments.flatMap(({ name, program, octave, held, ringing, notes }) =>
    notes.split(" ").map((note) => {
      const isHigh = note.endsWith("'");
      // With octave 4, "C'" becomes "C5", which is key 72, under a name such as "Piano C High".
      // `keyOf` throws on a bad name, so a wrong letter in the table stops the module from
      // loading.
      const key = keyOf(`${note[0]}${octave + (isHigh ? 1 : 0)}`);
      // The key is let go after `held`, but the sound lasts longer so that the note can fade: 1.3
      // + 0.5 = 1.8 seconds for the piano.
      const make = () => play([{ at: 0, key, length: held, program }], held + ringing);
      return [`${name} ${note[0]}${isHigh ? " High" : ""}`, make];
    }),
  ),
);
