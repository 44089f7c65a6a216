import type { VirtualMachine } from "#runtime/vm.ts";

/** The one context through which the window plays; null where there is no sound. */
export const getSharedAudioContext = ({ runtime }: VirtualMachine): AudioContext | null =>
  (runtime.audioEngine?.audioContext ?? null) as AudioContext | null;
