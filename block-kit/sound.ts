import { holdContext } from "#runtime/audio/hold.ts";

let context: AudioContext | null = null;

/** What the code area plays through. It is opened for the first sound, since that takes time, and rests after the last. */
export function openSound(): AudioContext {
  context ??= new AudioContext();
  holdContext(context)();
  return context;
}
