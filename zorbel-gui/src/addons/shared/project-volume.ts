import type { VirtualMachine } from "#runtime/vm.ts";

type Runtime = VirtualMachine["runtime"];

let runtime: Runtime | null = null;
let volume = 1;
let unmutedVolume = 1;
const listeners = new Set<() => void>();

function apply(): void {
  if (runtime?.audioEngine) runtime.audioEngine.volume = volume;
}

/** The volume of the whole project, one for all add-ons: 1 is its usual loudness, 0 is silence. */
export const projectVolume = {
  setupVolume(of: Runtime): void {
    if (runtime) return;
    runtime = of;
    apply();
    if (runtime.audioEngine) return;
    runtime.once("PROJECT_LOADED", () => {
      apply();
      if (!of.audioEngine) console.error("could not get audio engine; sound-related addons will not work");
    });
  },

  getVolume: () => volume,

  setVolume(value: number): void {
    volume = value;
    apply();
    for (const listener of listeners) listener();
  },

  isMuted: () => volume === 0,

  /** To which volume the project returns. Silence is none. */
  setUnmutedVolume(value: number): void {
    if (value > 0) unmutedVolume = value;
  },

  setMuted(isMuted: boolean): void {
    if (isMuted) projectVolume.setUnmutedVolume(volume);
    projectVolume.setVolume(isMuted ? 0 : unmutedVolume);
  },

  /** Gives a function that ends it. When nobody is left who shows the volume, the project is as loud as ever. */
  onVolumeChange(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      if (listeners.size) return;
      unmutedVolume = 1;
      projectVolume.setVolume(1);
    };
  },
};
