import { startAudioContext } from "#runtime/audio/start.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiLog } from "../log.ts";

let shared: AudioContext | null = null;

/**
 * The one context through which the editor itself plays; null where there is no sound. The project has its own, which is
 * silent while the project is paused.
 */
export function getSharedAudioContext({ runtime }: VirtualMachine): AudioContext | null {
  if (!runtime.audioEngine) return null;
  if (shared) return shared;
  try {
    shared = new AudioContext();
    startAudioContext(shared);
  } catch (error) {
    guiLog.error("could not create shared audio context; sound-related features will not be available", error);
  }
  return shared;
}
