import { addresses } from "#distribution/product.ts";
import { initialCompilerOptions, initialOptions } from "../options.ts";
import type { ResizeMode } from "./scaffolding.ts";

export type CloudMode = "ws" | "local" | "";

const { framerate, height, hq, interpolation, runtimeOptions, turbo, width } = initialOptions;
const { fencing, maxClones, miscLimits } = runtimeOptions;

/**
 * What authors choose of how their page behaves, and what holds unless they do. The names are those of the packager's
 * settings files. The page reads them as they are, so whatever is added here is there at its start.
 */
export const makePageOptions = () => ({
  turbo,
  interpolation,
  framerate,
  highQualityPen: hq,
  maxClones,
  fencing,
  miscLimits,
  stageWidth: width,
  stageHeight: height,
  resizeMode: "preserve-ratio" as ResizeMode,
  autoplay: false,
  /** Each "#" becomes a digit at every start. */
  username: "player####",
  closeWhenStopped: false,
  /** By which cloud variables know the project. */
  projectId: "",
  controls: {
    greenFlag: { enabled: false },
    stopAll: { enabled: false },
    fullscreen: { enabled: false },
    pause: { enabled: false },
  },
  monitors: { editableLists: false, variableColor: "#ff8c1a", listColor: "#fc662c" },
  compiler: {
    ...initialCompilerOptions,
    /** Ships the scripts compiled. */
    compiledProject: false,
    obfuscateCompiledProject: false,
    obfuscateCompiledProjectLevel: "balanced" as "light" | "balanced" | "strong",
  },
  /** Lets the files of costumes and sounds go once they are loaded. */
  packagedRuntime: true,
  chunks: { gamepad: false, pointerlock: false },
  cloudVariables: {
    mode: (addresses.cloudServers.length ? "ws" : "local") as CloudMode | "custom",
    cloudHost: addresses.cloudServers[0] ?? "",
    custom: {} as Record<string, CloudMode>,
    specialCloudBehaviors: false,
    unsafeCloudBehaviors: false,
  },
  /** Keeps the machine from the page's global object; only its extensions reach it. */
  extensionsPrivateZorbelContext: false,
  maxTextureDimension: 2048,
});

export type PageOptions = ReturnType<typeof makePageOptions>;

/** What the packaged page is told about itself. It stands in the page as JSON. */
export interface PageSettings {
  options: PageOptions;
  colours: { accent: string; foreground: string };
  cloudHosts: string | string[];
  addons: Record<string, boolean>;
  /** Addresses of those that are loaded with the page. */
  extensions: string[];
  /** Scripts of extensions that the page holds itself, by their address. */
  extensionScripts: Record<string, string>;
  /** Code in comments that may run in place of blocks. */
  allowedCode: readonly string[];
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
