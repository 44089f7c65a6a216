/**
 * How a project runs, and what each one begins with. The editor, the packager and packaged pages take names and values from
 * here.
 */
export const initialOptions = {
  /** Steps per second; 0 is one per display frame. */
  framerate: 30,
  opsPerFrame: 1,
  runtimeOptions: {
    /** May be infinity. */
    maxClones: 300,
    miscLimits: true,
    fencing: true,
    offscreenDrawableCulling: false,
  },
  interpolation: false,
  turbo: false,
  /** Pen lines and drawings are as sharp as the screen. */
  hq: false,
  width: 480,
  height: 360,
};

/** They belong to the user and outlive the project. */
export const initialCompilerOptions = { enabled: true, warpTimer: false };

export type RuntimeOptions = typeof initialOptions.runtimeOptions;
export type CompilerOptions = typeof initialCompilerOptions;

/** Those that are given. They may come from a file or from somebody else. */
export interface ProjectOptions extends Partial<Omit<typeof initialOptions, "runtimeOptions">> {
  runtimeOptions?: Record<string, unknown>;
}
