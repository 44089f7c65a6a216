import { type Note, play } from "./bank.ts";
import { type Signal, samples } from "./signal.ts";

const letters: Record<string, number> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };

/** "C4" is middle C, "F#3" and "Bb3" lie below it. */
export function keyOf(name: string): number {
  const [, letter, sign, octave] = /^([A-G])([#b]?)(-?\d)$/.exec(name) ?? [];
  if (!letter) throw new Error(`${name} is no note`);
  return 12 * (Number(octave) + 1) + letters[letter]! + (sign === "#" ? 1 : sign === "b" ? -1 : 0);
}

interface Way {
  /** Seconds of one step. */
  step: number;
  program?: number;
  force?: number;
  /** Part of its time for which a note sounds. */
  hold?: number;
}

/** A tune, one word a step: a note, notes joined by "+", "-" to hold the one before, "." for silence. */
export function tune(text: string, { step, program = 0, force = 90, hold = 0.95 }: Way): Note[] {
  const words = text.trim().split(/\s+/);
  return words.flatMap((word, i) => {
    if (word === "-" || word === ".") return [];
    let steps = 1;
    while (words[i + steps] === "-") steps++;
    return word
      .split("+")
      .map((name) => ({ at: i * step, key: keyOf(name), length: steps * step * hold, force, program }));
  });
}

/** Drums, one line for each key of the kit: "X" loud, "x" normal, "o" soft, any other sign silence. */
export function drums(lines: Record<number, string>, { step, program = 0 }: Way): Note[] {
  const forces: Record<string, number> = { X: 118, x: 94, o: 58 };
  return Object.entries(lines).flatMap(([key, line]) =>
    [...line].flatMap((sign, i) => {
      const force = forces[sign];
      return force ? [{ at: i * step, key: Number(key), length: step * 0.9, force, program, drums: true }] : [];
    }),
  );
}

/** Plays notes so that the end runs into the beginning: what still sounds there goes on at the start. */
export async function loop(seconds: number, ...parts: Note[][]): Promise<Signal> {
  const whole = await play(parts.flat(), seconds + 2);
  const length = samples(seconds);
  const result = whole.slice(0, length);
  for (let i = length; i < whole.length; i++) result[i - length]! += whole[i]!;
  return result;
}
