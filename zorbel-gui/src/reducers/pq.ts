import { slice } from "#widgets/slice.ts";
import {
  type EditorBackground,
  getStoredEditorBackground,
  normalizeEditorBackground,
  setStoredEditorBackground,
} from "../lib/editor-background/editor-background.ts";
import {
  defaultToolboxLayout,
  getStoredCustomUI,
  getStoredToolboxLayout,
  setStoredCustomUI,
  setStoredToolboxLayout,
  type ToolboxLayout,
} from "../lib/stored-settings.ts";

export interface CompilerOptions {
  enabled: boolean;
  warpTimer: boolean;
}
export interface RuntimeOptions {
  maxClones: number;
  miscLimits: boolean;
  fencing: boolean;
  offscreenDrawableCulling: boolean;
}
export interface CompileError {
  sprite: string;
  error: unknown;
  id?: unknown;
}

/** The file that the window's project is saved to. */
export interface ProjectFileHandle {
  name: string;
  getFile(): Promise<File>;
  createWritable(): Promise<{
    write(data: Blob | ArrayBuffer | Uint8Array): Promise<void>;
    close(): Promise<void>;
    /** Leaves the file as it was. */
    abort(): Promise<void>;
  }>;
}

/** Settings of this editor, and what it mirrors of the runtime's options. */
export interface PqState {
  framerate: number;
  opsPerFrame: number;
  interpolation: boolean;
  customUI: boolean;
  editorBackground: EditorBackground;
  toolboxLayout: ToolboxLayout;
  cloud: boolean;
  username: string;
  highQualityPen: boolean;
  compilerOptions: CompilerOptions;
  runtimeOptions: RuntimeOptions;
  isWindowFullScreen: boolean;
  /** Width and height of the window's area. */
  dimensions: [number, number];
  author: { username: string; thumbnail: string };
  description: { instructions: string; credits: string };
  /** Newest first, at most eight. */
  compileErrors: CompileError[];
  fileHandle: ProjectFileHandle | null;
  usernameInvalid: boolean;
  hasCloudVariables: boolean;
  cloudHost: string;
  platformMismatchDetails: { platform: unknown; callback: (() => void) | null };
  projectError: unknown;
}

const initialState: PqState = {
  framerate: 30,
  opsPerFrame: 1,
  interpolation: false,
  customUI: getStoredCustomUI(),
  editorBackground: getStoredEditorBackground(),
  toolboxLayout: getStoredToolboxLayout(defaultToolboxLayout),
  cloud: true,
  username: "",
  highQualityPen: false,
  compilerOptions: { enabled: true, warpTimer: false },
  runtimeOptions: { maxClones: 300, miscLimits: true, fencing: true, offscreenDrawableCulling: false },
  isWindowFullScreen: false,
  dimensions: [0, 0],
  author: { username: "", thumbnail: "" },
  description: { instructions: "", credits: "" },
  compileErrors: [],
  fileHandle: null,
  usernameInvalid: false,
  hasCloudVariables: false,
  cloudHost: "",
  platformMismatchDetails: { platform: null, callback: null },
  projectError: null,
};

const MOST_COMPILE_ERRORS = 8;

const replace =
  <Field extends keyof PqState>(field: Field) =>
  (state: PqState, action: Pick<PqState, Field>): PqState => ({ ...state, [field]: action[field] });

export const pqReducer = slice<PqState>(initialState, {
  "pq/SET_FRAMERATE": replace("framerate"),
  "pq/SET_OPSPERFRAME": replace("opsPerFrame"),
  "pq/SET_CUSTOM_UI": replace("customUI"),
  "pq/SET_EDITOR_BACKGROUND": (state, { editorBackground }) => ({
    ...state,
    editorBackground: normalizeEditorBackground(editorBackground),
  }),
  "pq/SET_TOOLBOX_LAYOUT": replace("toolboxLayout"),
  "pq/SET_INTERPOLATION": replace("interpolation"),
  "pq/SET_COMPILER_OPTIONS": replace("compilerOptions"),
  "pq/SET_RUNTIME_OPTIONS": replace("runtimeOptions"),
  "pq/SET_USERNAME": replace("username"),
  "pq/SET_CLOUD": replace("cloud"),
  "pq/SET_HIGH_QUALITY_PEN": replace("highQualityPen"),
  "pq/SET_WINDOW_FULLSCREEN": replace("isWindowFullScreen"),
  "pq/SET_DIMENSIONS": replace("dimensions"),
  "pq/SET_AUTHOR": replace("author"),
  "pq/SET_DESCRIPTION": replace("description"),
  "pq/ADD_COMPILE_ERROR": (state, { error }) => ({
    ...state,
    compileErrors: [error, ...state.compileErrors].slice(0, MOST_COMPILE_ERRORS),
  }),
  "pq/CLEAR_COMPILE_ERRORS": (state) => ({ ...state, compileErrors: [] }),
  "pq/SET_FILE_HANDLE": replace("fileHandle"),
  "pq/SET_USERNAME_INVALID": replace("usernameInvalid"),
  "pq/SET_HAS_CLOUD_VARIABLES": replace("hasCloudVariables"),
  "pq/SET_CLOUD_HOST": replace("cloudHost"),
  "pq/SET_PLATFORM_MISMATCH_DETAILS": (state, { platform, callback }) => ({
    ...state,
    platformMismatchDetails: { platform, callback },
  }),
  "pq/SET_PROJECT_ERROR": replace("projectError"),
});

// These three are kept for the next window as well.
export function setCustomUI(customUI: boolean) {
  setStoredCustomUI(customUI);
  return { type: "pq/SET_CUSTOM_UI", customUI };
}
export function setEditorBackground(editorBackground: EditorBackground) {
  setStoredEditorBackground(editorBackground);
  return { type: "pq/SET_EDITOR_BACKGROUND", editorBackground };
}
export function setToolboxLayout(toolboxLayout: ToolboxLayout) {
  setStoredToolboxLayout(toolboxLayout);
  return { type: "pq/SET_TOOLBOX_LAYOUT", toolboxLayout };
}

export const setFramerateState = (framerate: number) => ({ type: "pq/SET_FRAMERATE", framerate });
export const setOpsPerFrameState = (opsPerFrame: number) => ({ type: "pq/SET_OPSPERFRAME", opsPerFrame });
export const setInterpolationState = (interpolation: boolean) => ({ type: "pq/SET_INTERPOLATION", interpolation });
export const setCompilerOptionsState = (compilerOptions: CompilerOptions) => ({
  type: "pq/SET_COMPILER_OPTIONS",
  compilerOptions,
});
export const setRuntimeOptionsState = (runtimeOptions: RuntimeOptions) => ({
  type: "pq/SET_RUNTIME_OPTIONS",
  runtimeOptions,
});
export const setUsername = (username: string) => ({ type: "pq/SET_USERNAME", username });
export const setCloud = (cloud: boolean) => ({ type: "pq/SET_CLOUD", cloud });
export const setHighQualityPenState = (highQualityPen: boolean) => ({
  type: "pq/SET_HIGH_QUALITY_PEN",
  highQualityPen,
});
export const setDimensions = (dimensions: [number, number]) => ({ type: "pq/SET_DIMENSIONS", dimensions });
export const setAuthor = (author: PqState["author"]) => ({ type: "pq/SET_AUTHOR", author });
export const setDescription = (description: PqState["description"]) => ({ type: "pq/SET_DESCRIPTION", description });
export const addCompileError = (error: CompileError) => ({ type: "pq/ADD_COMPILE_ERROR", error });
export const clearCompileErrors = () => ({ type: "pq/CLEAR_COMPILE_ERRORS" });
export const setFileHandle = (fileHandle: ProjectFileHandle | null) => ({ type: "pq/SET_FILE_HANDLE", fileHandle });
export const setUsernameInvalid = (usernameInvalid: boolean) => ({ type: "pq/SET_USERNAME_INVALID", usernameInvalid });
export const setHasCloudVariables = (hasCloudVariables: boolean) => ({
  type: "pq/SET_HAS_CLOUD_VARIABLES",
  hasCloudVariables,
});
export const setCloudHost = (cloudHost: string) => ({ type: "pq/SET_CLOUD_HOST", cloudHost });
export const setPlatformMismatchDetails = (platform: unknown, callback: (() => void) | null) => ({
  type: "pq/SET_PLATFORM_MISMATCH_DETAILS",
  platform,
  callback,
});
export const setProjectError = (projectError: unknown) => ({ type: "pq/SET_PROJECT_ERROR", projectError });
