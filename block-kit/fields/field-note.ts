/*
 * Adds a piano to the typed number of `FieldNumber`. Pressing a key writes its note into the
 * editor, plays it and draws the keyboard again, which moves the mark to the chosen key. The
 * octave is kept apart from the value, so leafing through octaves changes no note.
 */
import { kit } from "../kit.ts";
import { FieldNumber } from "./field-number.ts";
import { playNote } from "./play-note.ts";
import { html, openPopup } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldNote: typeof FieldNote;
  }
}

const NAMES = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];
const BLACK = new Set([1, 3, 6, 8, 10]);
const HIGHEST = 130;

/**
 * The second remainder keeps the index from going below 0: -1 gives 11 and reads "B (-1)".
 */
const noteName = (note: number): string => `${NAMES[((note % 12) + 12) % 12]} (${note})`;

/** A note by its number: typed, or played on a keyboard of one octave. */
export class FieldNote extends FieldNumber {
  private octave = 5;

  protected override showHelper_(): void {
    // Note 61 opens octave 5, which starts at 60; so does an empty text.
    this.octave = Math.floor((Number(this.getValue()) || 60) / 12);
    const board = html("div", "blocklyPiano");
    this.drawKeys(board);
    openPopup(this, board);
  }

  private drawKeys(board: HTMLElement): void {
    const chosen = Number(this.getValue());
    const keys = Array.from({ length: 13 }, (_, i) => {
      const note = this.octave * 12 + i;
      const key = html("button", BLACK.has(i % 12) ? "blocklyPianoKey blocklyPianoBlack" : "blocklyPianoKey");
      key.title = noteName(note);
      key.classList.toggle("blocklyPianoChosen", note === chosen);
      key.addEventListener("pointerdown", (event) => {
        event.preventDefault();
        this.setEditorValue_(String(note));
        playNote(note);
        this.drawKeys(board);
      });
      // Names run one behind the counted octave: in octave 5, the outer keys read C4 and C5.
      if (i % 12 === 0) key.append(`C${this.octave - 1 + Math.floor(i / 12)}`);
      return key;
    });
    const step = (by: number, text: string) => {
      const button = html("button", "blocklyPianoOctave", text);
      // Stepping up ends at octave 10, which starts at 120, since 11 would start at 132.
      button.disabled = (this.octave + by) * 12 > HIGHEST || this.octave + by < 0;
      button.addEventListener("pointerdown", (event) => {
        event.preventDefault();
        this.octave += by;
        this.drawKeys(board);
      });
      return button;
    };
    board.replaceChildren(step(-1, "‹"), html("div", "blocklyPianoKeys", ...keys), step(1, "›"));
  }
}

export const makeNote = (value: unknown) => new kit.FieldNote(String(value ?? "60"));
