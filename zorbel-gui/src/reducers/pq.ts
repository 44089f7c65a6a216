/*
 * Holds the editor's own settings and a copy of runtime options, along with facts about the open
 * project such as its author, file and compile errors. Action creators wrap a value under the name
 * of the state field it belongs to, and the reducer then mostly copies that one field over. Three
 * settings start from stored values and are written back to storage by their action creators, so
 * the reducer itself stays free of side effects. The background is normalized on its way into the
 * state, and the list of compile errors is kept short.
 */
import { type CompilerOptions, initialCompilerOptions, initialOptions, type RuntimeOptions } from "#runtime/options.ts";
import { action, slice } from "#widgets/slice.ts";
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

/**
 * What went wrong while compiling, and in which sprite. The error may be of any type, so check it
 * before reading a message from it.
 */
export interface CompileError {
  sprite: string;
  error: unknown;
  id?: unknown;
}

/** What is asked of a file that is to be opened. Its content may only be read then. */
export type ProjectSource = Pick<File, "name" | "arrayBuffer">;

/** The file that the window's project is saved to. An error named "WriteError" tells the user why that was not possible. */
export interface ProjectFileHandle {
  name: string;
  getFile(): Promise<ProjectSource>;
  /**
   * Writing goes in steps: open a writable, write to it, then close it to finish or abort it to
   * give up.
   */
  createWritable(): Promise<{
    /** The pieces of a list never change, so that they need not be sent to the same file again. */
    write(data: Blob | ArrayBuffer | Uint8Array | readonly Uint8Array[]): Promise<void>;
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
  /**
   * Null as long as no file has been chosen to save to.
   */
  fileHandle: ProjectFileHandle | null;
  usernameInvalid: boolean;
  hasCloudVariables: boolean;
  cloudHost: string;
  /**
   * Both parts are set by one action, so a callback never stays behind from an earlier platform.
   */
  platformMismatchDetails: { platform: unknown; callback: (() => void) | null };
  projectError: unknown;
}

/**
 * Evaluated once, when the module loads. The three stored settings are read at that moment, and a
 * later change in storage does not reach this state without an action.
 */
const initialState: PqState = {
  framerate: initialOptions.framerate,
  opsPerFrame: initialOptions.opsPerFrame,
  interpolation: initialOptions.interpolation,
  customUI: getStoredCustomUI(),
  editorBackground: getStoredEditorBackground(),
  toolboxLayout: getStoredToolboxLayout(defaultToolboxLayout),
  cloud: true,
  username: "",
  highQualityPen: initialOptions.hq,
  compilerOptions: initialCompilerOptions,
  runtimeOptions: initialOptions.runtimeOptions,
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

// These three are kept for the next window as well.
export const setCustomUI = action("pq/SET_CUSTOM_UI", (customUI: boolean) => {
  // Storing happens as the action is made, not when it is dispatched, so a call whose result is
  // thrown away still changes what the next window starts with.
  setStoredCustomUI(customUI);
  return { customUI };
});
export const setEditorBackground = action("pq/SET_EDITOR_BACKGROUND", (editorBackground: EditorBackground) => {
  // Passes the value on as it came. The reducer normalizes it before it enters the state.
  setStoredEditorBackground(editorBackground);
  return { editorBackground };
});
export const setToolboxLayout = action("pq/SET_TOOLBOX_LAYOUT", (toolboxLayout: ToolboxLayout) => {
  setStoredToolboxLayout(toolboxLayout);
  return { toolboxLayout };
});

/**
 * Only records the rate for the interface. Making or reducing this action does not set it in the
 * runtime, and the same goes for the other options mirrored here.
 */
export const setFramerateState = action("pq/SET_FRAMERATE", (framerate: number) => ({ framerate }));
export const setOpsPerFrameState = action("pq/SET_OPSPERFRAME", (opsPerFrame: number) => ({ opsPerFrame }));
export const setInterpolationState = action("pq/SET_INTERPOLATION", (interpolation: boolean) => ({ interpolation }));
export const setCompilerOptionsState = action("pq/SET_COMPILER_OPTIONS", (compilerOptions: CompilerOptions) => ({
  compilerOptions,
}));
export const setRuntimeOptionsState = action("pq/SET_RUNTIME_OPTIONS", (runtimeOptions: RuntimeOptions) => ({
  runtimeOptions,
}));
export const setUsername = action("pq/SET_USERNAME", (username: string) => ({ username }));
export const setCloud = action("pq/SET_CLOUD", (cloud: boolean) => ({ cloud }));
export const setHighQualityPenState = action("pq/SET_HIGH_QUALITY_PEN", (highQualityPen: boolean) => ({
  highQualityPen,
}));
const setWindowFullScreen = action("pq/SET_WINDOW_FULLSCREEN", (isWindowFullScreen: boolean) => ({
  isWindowFullScreen,
}));
export const setDimensions = action("pq/SET_DIMENSIONS", (dimensions: [number, number]) => ({ dimensions }));
export const setAuthor = action("pq/SET_AUTHOR", (author: PqState["author"]) => ({ author }));
export const setDescription = action("pq/SET_DESCRIPTION", (description: PqState["description"]) => ({ description }));
export const addCompileError = action("pq/ADD_COMPILE_ERROR", (error: CompileError) => ({ error }));
export const clearCompileErrors = action("pq/CLEAR_COMPILE_ERRORS");
/**
 * Null lets go of the current file.
 */
export const setFileHandle = action("pq/SET_FILE_HANDLE", (fileHandle: ProjectFileHandle | null) => ({ fileHandle }));
export const setUsernameInvalid = action("pq/SET_USERNAME_INVALID", (usernameInvalid: boolean) => ({
  usernameInvalid,
}));
export const setHasCloudVariables = action("pq/SET_HAS_CLOUD_VARIABLES", (hasCloudVariables: boolean) => ({
  hasCloudVariables,
}));
export const setCloudHost = action("pq/SET_CLOUD_HOST", (cloudHost: string) => ({ cloudHost }));
/**
 * Takes two arguments and sends them side by side. The reducer packs them into the one field that
 * holds them.
 */
export const setPlatformMismatchDetails = action(
  "pq/SET_PLATFORM_MISMATCH_DETAILS",
  (platform: unknown, callback: (() => void) | null) => ({ platform, callback }),
);
export const setProjectError = action("pq/SET_PROJECT_ERROR", (projectError: unknown) => ({ projectError }));

/**
 * Bounds the list, since a project with many failing scripts could otherwise make it grow without
 * end. When eight errors are held, a ninth goes to the front and the oldest drops off the back.
 */
const MOST_COMPILE_ERRORS = 8;

/**
 * Builds a reducer step that copies one field from the action. The action has to carry the value
 * under the field's own name, and the types enforce this: replace("cloud") accepts only an action
 * with a cloud property. Nothing else of the action, such as its type, gets into the state. The
 * result is a new object even if the value is the same as before.
 */
const replace =
  <Field extends keyof PqState>(field: Field) =>
  (state: PqState, action: Pick<PqState, Field>): PqState => ({ ...state, [field]: action[field] });

/**
 * Fields that need more than a copy have their own steps: the background is normalized, a new
 * compile error is put before the older ones, clearing them sets an empty list, and the platform
 * details are put together from two values. A new plain field needs an entry in the state, an
 * initial value, an action that uses its name, and a line here.
 */
export const pqReducer = slice(initialState)
  .on(setFramerateState, replace("framerate"))
  .on(setOpsPerFrameState, replace("opsPerFrame"))
  .on(setCustomUI, replace("customUI"))
  .on(setEditorBackground, (state, { editorBackground }) => ({
    ...state,
    editorBackground: normalizeEditorBackground(editorBackground),
  }))
  .on(setToolboxLayout, replace("toolboxLayout"))
  .on(setInterpolationState, replace("interpolation"))
  .on(setCompilerOptionsState, replace("compilerOptions"))
  .on(setRuntimeOptionsState, replace("runtimeOptions"))
  .on(setUsername, replace("username"))
  .on(setCloud, replace("cloud"))
  .on(setHighQualityPenState, replace("highQualityPen"))
  .on(setWindowFullScreen, replace("isWindowFullScreen"))
  .on(setDimensions, replace("dimensions"))
  .on(setAuthor, replace("author"))
  .on(setDescription, replace("description"))
  .on(addCompileError, (state, { error }) => ({
    ...state,
    compileErrors: [error, ...state.compileErrors].slice(0, MOST_COMPILE_ERRORS),
  }))
  .on(clearCompileErrors, (state) => ({ ...state, compileErrors: [] }))
  .on(setFileHandle, replace("fileHandle"))
  .on(setUsernameInvalid, replace("usernameInvalid"))
  .on(setHasCloudVariables, replace("hasCloudVariables"))
  .on(setCloudHost, replace("cloudHost"))
  .on(setPlatformMismatchDetails, (state, { platform, callback }) => ({
    ...state,
    platformMismatchDetails: { platform, callback },
  }))
  .on(setProjectError, replace("projectError"));
