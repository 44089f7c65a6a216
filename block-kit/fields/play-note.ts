import { openSound } from "../sound.ts";

/** A short soft tone, so that one hears which key was pressed. */
export function playNote(note: number): void {
  const context = openSound();
  const start = context.currentTime;
  const tone = context.createOscillator();
  const volume = context.createGain();
  tone.type = "triangle";
  tone.frequency.value = 440 * 2 ** ((note - 69) / 12);
  volume.gain.setValueAtTime(0.25, start);
  volume.gain.exponentialRampToValueAtTime(0.001, start + 0.5);
  tone.connect(volume).connect(context.destination);
  tone.start(start);
  tone.stop(start + 0.5);
}
