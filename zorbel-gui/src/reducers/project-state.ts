import { slice } from "#widgets/slice.ts";

/** Where the window's project is in its life. */
export const LoadingState = {
  NOT_LOADED: "NOT_LOADED",
  ERROR: "ERROR",
  AUTO_UPDATING: "AUTO_UPDATING",
  CREATING_COPY: "CREATING_COPY",
  CREATING_NEW: "CREATING_NEW",
  FETCHING_NEW_DEFAULT: "FETCHING_NEW_DEFAULT",
  FETCHING_WITH_ID: "FETCHING_WITH_ID",
  LOADING_VM_FILE_UPLOAD: "LOADING_VM_FILE_UPLOAD",
  LOADING_VM_NEW_DEFAULT: "LOADING_VM_NEW_DEFAULT",
  LOADING_VM_WITH_ID: "LOADING_VM_WITH_ID",
  MANUAL_UPDATING: "MANUAL_UPDATING",
  REMIXING: "REMIXING",
  SHOWING_WITH_ID: "SHOWING_WITH_ID",
  SHOWING_WITHOUT_ID: "SHOWING_WITHOUT_ID",
  UPDATING_BEFORE_COPY: "UPDATING_BEFORE_COPY",
  UPDATING_BEFORE_NEW: "UPDATING_BEFORE_NEW",
} as const;
export type LoadingState = keyof typeof LoadingState;
export const LoadingStates = Object.keys(LoadingState) as LoadingState[];

/** The id of a project that has none of its own: the default project, or one that only a file holds. */
export const defaultProjectId = "0";

export type ProjectId = string | number | null;
/** What the fetcher brought and the runtime loads: archive bytes or project text. */
export type ProjectData = string | Uint8Array | ArrayBuffer | null;

export interface ProjectState {
  loadingState: LoadingState;
  projectId: ProjectId;
  projectData: ProjectData;
  /** The last failure. No later success clears it. */
  error: unknown;
}

export const projectStateInitialState: ProjectState = {
  loadingState: "NOT_LOADED",
  projectId: null,
  projectData: null,
  error: null,
};

const PREFIX = "zorbel-gui/project-state/";
const hasRealId = (id: ProjectId) => id !== null && id !== defaultProjectId;

interface Transition {
  from: readonly LoadingState[];
  to: LoadingState;
  /** The project loses its id. */
  toDefault?: true;
  /** The field that the action replaces. */
  takes?: "projectId" | "projectData";
}

const SHOWING = ["SHOWING_WITH_ID", "SHOWING_WITHOUT_ID"] as const;

const transitions: Record<string, Transition> = {
  DONE_FETCHING_WITH_ID: { from: ["FETCHING_WITH_ID"], to: "LOADING_VM_WITH_ID", takes: "projectData" },
  DONE_FETCHING_DEFAULT: { from: ["FETCHING_NEW_DEFAULT"], to: "LOADING_VM_NEW_DEFAULT", takes: "projectData" },
  DONE_LOADING_VM_WITH_ID: { from: ["LOADING_VM_WITH_ID"], to: "SHOWING_WITH_ID" },
  DONE_LOADING_VM_WITHOUT_ID: {
    from: ["LOADING_VM_FILE_UPLOAD", "LOADING_VM_NEW_DEFAULT"],
    to: "SHOWING_WITHOUT_ID",
    toDefault: true,
  },
  DONE_LOADING_VM_TO_SAVE: { from: ["LOADING_VM_FILE_UPLOAD"], to: "AUTO_UPDATING" },
  START_LOADING_VM_FILE_UPLOAD: { from: ["NOT_LOADED", ...SHOWING], to: "LOADING_VM_FILE_UPLOAD" },
  START_FETCHING_NEW: { from: SHOWING, to: "FETCHING_NEW_DEFAULT", toDefault: true },
  START_UPDATING_BEFORE_CREATING_NEW: { from: ["SHOWING_WITH_ID"], to: "UPDATING_BEFORE_NEW" },
  DONE_UPDATING_BEFORE_NEW: { from: ["UPDATING_BEFORE_NEW"], to: "FETCHING_NEW_DEFAULT", toDefault: true },
  START_CREATING_NEW: { from: ["SHOWING_WITHOUT_ID"], to: "CREATING_NEW" },
  DONE_CREATING_NEW: { from: ["CREATING_NEW"], to: "SHOWING_WITH_ID", takes: "projectId" },
  START_AUTO_UPDATING: { from: ["SHOWING_WITH_ID"], to: "AUTO_UPDATING" },
  START_MANUAL_UPDATING: { from: ["SHOWING_WITH_ID"], to: "MANUAL_UPDATING" },
  DONE_UPDATING: { from: ["AUTO_UPDATING", "MANUAL_UPDATING"], to: "SHOWING_WITH_ID" },
  START_UPDATING_BEFORE_CREATING_COPY: { from: ["SHOWING_WITH_ID"], to: "UPDATING_BEFORE_COPY" },
  DONE_UPDATING_BEFORE_COPY: { from: ["UPDATING_BEFORE_COPY"], to: "CREATING_COPY" },
  DONE_CREATING_COPY: { from: ["CREATING_COPY"], to: "SHOWING_WITH_ID", takes: "projectId" },
  START_REMIXING: { from: ["SHOWING_WITH_ID"], to: "REMIXING" },
  DONE_REMIXING: { from: ["REMIXING"], to: "SHOWING_WITH_ID", takes: "projectId" },
};

type Handlers = Parameters<typeof slice<ProjectState>>[1];

const handlers: Handlers = Object.fromEntries(
  Object.entries(transitions).map(([name, { from, to, toDefault, takes }]) => [
    PREFIX + name,
    (state, action) => {
      if (!from.includes(state.loadingState)) return state;
      return {
        ...state,
        loadingState: to,
        ...(toDefault && { projectId: defaultProjectId }),
        ...(takes && { [takes]: action[takes] }),
      };
    },
  ]),
);

function returnToShowing(state: ProjectState): ProjectState {
  return hasRealId(state.projectId)
    ? { ...state, loadingState: "SHOWING_WITH_ID" }
    : { ...state, loadingState: "SHOWING_WITHOUT_ID", projectId: defaultProjectId };
}

function changeProjectId(state: ProjectState, projectId: ProjectId): ProjectState {
  if (projectId === state.projectId) return state;
  if (hasRealId(projectId)) return { ...state, loadingState: "FETCHING_WITH_ID", projectId };
  // An unsaved project on show never gives way to the default project by itself.
  if (state.loadingState === "SHOWING_WITHOUT_ID") return state;
  return { ...state, loadingState: "FETCHING_NEW_DEFAULT", projectId: defaultProjectId };
}

function stateAfterError({ loadingState, projectId }: ProjectState): LoadingState | null {
  switch (loadingState) {
    case "FETCHING_NEW_DEFAULT":
    case "FETCHING_WITH_ID":
    case "LOADING_VM_NEW_DEFAULT":
    case "LOADING_VM_WITH_ID":
      return "ERROR";
    case "AUTO_UPDATING":
    case "CREATING_COPY":
    case "MANUAL_UPDATING":
    case "REMIXING":
    case "UPDATING_BEFORE_COPY":
    case "UPDATING_BEFORE_NEW":
      return "SHOWING_WITH_ID";
    case "CREATING_NEW":
      return hasRealId(projectId) ? "SHOWING_WITH_ID" : "SHOWING_WITHOUT_ID";
    default:
      return null;
  }
}

export const projectStateReducer = slice<ProjectState>(projectStateInitialState, {
  ...handlers,
  [`${PREFIX}SET_PROJECT_ID`]: (state, { projectId }) => changeProjectId(state, projectId),
  [`${PREFIX}RETURN_TO_SHOWING`]: returnToShowing,
  [`${PREFIX}START_ERROR`]: (state, { error }) => {
    const loadingState = stateAfterError(state);
    return loadingState ? { ...state, loadingState, error } : state;
  },
});

// Creators. Those that may return null say so: the event then does not fit the state, and nothing is dispatched.

const action = <Fields extends object>(name: string, fields?: Fields) => ({ type: PREFIX + name, ...fields }) as const;

export const setProjectId = (projectId: ProjectId) => action("SET_PROJECT_ID", { projectId });
export const requestNewProject = (needSave: boolean) =>
  action(needSave ? "START_UPDATING_BEFORE_CREATING_NEW" : "START_FETCHING_NEW");
export const createProject = () => action("START_CREATING_NEW");
export const autoUpdateProject = () => action("START_AUTO_UPDATING");
export const manualUpdateProject = () => action("START_MANUAL_UPDATING");
export const saveProjectAsCopy = () => action("START_UPDATING_BEFORE_CREATING_COPY");
export const remixProject = () => action("START_REMIXING");
export const projectStateError = (error?: unknown) => action("START_ERROR", { error });

export function onFetchedProjectData(projectData: ProjectData, loadingState: LoadingState) {
  if (loadingState === "FETCHING_WITH_ID") return action("DONE_FETCHING_WITH_ID", { projectData });
  if (loadingState === "FETCHING_NEW_DEFAULT") return action("DONE_FETCHING_DEFAULT", { projectData });
  return null;
}

export function onLoadedProject(loadingState: LoadingState, canSave: boolean, success: boolean) {
  switch (loadingState) {
    case "LOADING_VM_WITH_ID":
      return action(success ? "DONE_LOADING_VM_WITH_ID" : "RETURN_TO_SHOWING");
    case "LOADING_VM_FILE_UPLOAD":
      if (!success) return action("RETURN_TO_SHOWING");
      return action(canSave ? "DONE_LOADING_VM_TO_SAVE" : "DONE_LOADING_VM_WITHOUT_ID");
    case "LOADING_VM_NEW_DEFAULT":
      return success ? action("DONE_LOADING_VM_WITHOUT_ID") : projectStateError();
    default:
      return null;
  }
}

export function requestProjectUpload(loadingState: LoadingState) {
  const fits = loadingState === "NOT_LOADED" || getIsShowingProject(loadingState);
  return fits ? action("START_LOADING_VM_FILE_UPLOAD") : null;
}

export function doneCreatingProject(projectId: ProjectId, loadingState: LoadingState) {
  if (loadingState === "CREATING_NEW") return action("DONE_CREATING_NEW", { projectId });
  if (loadingState === "CREATING_COPY") return action("DONE_CREATING_COPY", { projectId });
  if (loadingState === "REMIXING") return action("DONE_REMIXING", { projectId });
  return null;
}

export function doneUpdatingProject(loadingState: LoadingState) {
  if (loadingState === "AUTO_UPDATING" || loadingState === "MANUAL_UPDATING") return action("DONE_UPDATING");
  if (loadingState === "UPDATING_BEFORE_COPY") return action("DONE_UPDATING_BEFORE_COPY");
  if (loadingState === "UPDATING_BEFORE_NEW") return action("DONE_UPDATING_BEFORE_NEW");
  return null;
}

// Questions about a loading state.

const isOneOf =
  (...states: LoadingState[]) =>
  (state: LoadingState) =>
    states.includes(state);

export const getIsFetching = isOneOf("FETCHING_WITH_ID", "FETCHING_NEW_DEFAULT");
export const getIsLoadingWithId = isOneOf("LOADING_VM_WITH_ID", "LOADING_VM_NEW_DEFAULT");
export const getIsLoading = isOneOf("LOADING_VM_FILE_UPLOAD", "LOADING_VM_WITH_ID", "LOADING_VM_NEW_DEFAULT");
export const getIsLoadingUpload = isOneOf("LOADING_VM_FILE_UPLOAD");
export const getIsCreatingNew = isOneOf("CREATING_NEW");
export const getIsAnyCreatingNewState = isOneOf("FETCHING_NEW_DEFAULT", "LOADING_VM_NEW_DEFAULT", "CREATING_NEW");
export const getIsCreatingCopy = isOneOf("CREATING_COPY");
export const getIsManualUpdating = isOneOf("MANUAL_UPDATING");
export const getIsRemixing = isOneOf("REMIXING");
export const getIsUpdating = isOneOf("AUTO_UPDATING", "MANUAL_UPDATING", "UPDATING_BEFORE_COPY", "UPDATING_BEFORE_NEW");
export const getIsShowingProject = isOneOf("SHOWING_WITH_ID", "SHOWING_WITHOUT_ID");
export const getIsShowingWithId = isOneOf("SHOWING_WITH_ID");
export const getIsShowingWithoutId = isOneOf("SHOWING_WITHOUT_ID");
export const getIsError = isOneOf("ERROR");
