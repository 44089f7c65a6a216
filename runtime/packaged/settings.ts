import type { ResizeMode } from "./scaffolding.ts";

export type CloudMode = "ws" | "local" | "";

/** What the packaged page is told about itself. It stands in the page as JSON. */
export interface PageSettings {
  stage: { width: number; height: number; resizeMode: ResizeMode };
  editableLists: boolean;
  packagedRuntime: boolean;
  /** Each "#" becomes a digit at every start. */
  username: string;
  colours: { accent: string; foreground: string };
  cloud: {
    mode: CloudMode | "custom";
    hosts: string | string[];
    projectId: string;
    custom: Record<string, CloudMode>;
  };
  controls: { greenFlag: boolean; pause: boolean; stopAll: boolean; fullscreen: boolean };
  turbo: boolean;
  interpolation: boolean;
  framerate: number;
  highQualityPen: boolean;
  maxTextureDimension: number;
  runtimeOptions: { fencing: boolean; miscLimits: boolean; maxClones: number };
  compilerOptions: { enabled: boolean; warpTimer: boolean };
  addons: Record<string, boolean>;
  /** Addresses, or whole sources as data URLs. */
  extensions: string[];
  /** Leaves nothing of the project on the page's global object. */
  isPrivate: boolean;
  closeWhenStopped: boolean;
  autoplay: boolean;
  /** What the author adds. It sees `scaffolding` and `vm`. */
  customScript: string;
  project: ProjectPlace;
}

/**
 * Where the project is. `chunks`: in the page itself. `archive`: beside it, as "project.zip". `files`: beside it, in the
 * folder "assets". With `isCompiled` its scripts are texts of their own.
 */
export interface ProjectPlace {
  from: "chunks" | "archive" | "files";
  isCompiled: boolean;
  /** Bytes in the chunks. */
  size: number;
}
