/*
 * Runs the window's project through fetching, loading, showing, creating and updating as a state
 * machine. Each action is accepted only in certain loading states, and elsewhere the reducer
 * returns the state untouched, so a late or repeated event does no harm to the state. Callers
 * report events with their current loading state to functions that choose the fitting action or
 * give null, and dispatch what comes back. Fetched data waits in the state until the runtime has
 * loaded it. The predicates at the end group loading states for code that only wants to know the
 * phase.
 */
import { action, slice } from "#widgets/slice.ts";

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
/**
 * Object.keys is typed as plain strings, hence the cast. It holds because each key equals its
 * value in the object above.
 */
export const LoadingStates = Object.keys(LoadingState) as LoadingState[];

/** The id of a project that has none of its own: the default project, or one that only a file holds. */
export const defaultProjectId = "0";

/**
 * Null means that no project was asked for yet. Ids are compared strictly, so the number 7 and the
 * string "7" count as two different ids.
 */
export type ProjectId = string | number | null;
/** What the fetcher brought and the runtime loads: archive bytes or project text. */
export type ProjectData = string | Uint8Array | ArrayBuffer | null;

export interface ProjectState {
  loadingState: LoadingState;
  /**
   * Changes as soon as a fetch is asked for, so during FETCHING_WITH_ID it already names the
   * project to come.
   */
  projectId: ProjectId;
  /**
   * Filled when a fetch is done, and emptied once the fetched project has loaded.
   */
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

export const setProjectId = action(`${PREFIX}SET_PROJECT_ID`, (projectId: ProjectId) => ({ projectId }));
export const projectStateError = action(`${PREFIX}START_ERROR`, (error?: unknown) => ({ error }));
/**
 * Not exported: it is sent through onLoadedProject when loading fails but the window can go on
 * showing a project.
 */
const returnToShowing = action(`${PREFIX}RETURN_TO_SHOWING`);

const startUpload = action(`${PREFIX}START_LOADING_VM_FILE_UPLOAD`);
const startFetchingNew = action(`${PREFIX}START_FETCHING_NEW`);
const startUpdatingBeforeNew = action(`${PREFIX}START_UPDATING_BEFORE_CREATING_NEW`);
export const createProject = action(`${PREFIX}START_CREATING_NEW`);
export const autoUpdateProject = action(`${PREFIX}START_AUTO_UPDATING`);
export const manualUpdateProject = action(`${PREFIX}START_MANUAL_UPDATING`);
export const saveProjectAsCopy = action(`${PREFIX}START_UPDATING_BEFORE_CREATING_COPY`);
export const remixProject = action(`${PREFIX}START_REMIXING`);

/**
 * The property names here have to match those that takeData and takeId read in the reducer.
 */
const withData = (projectData: ProjectData) => ({ projectData });
const withId = (projectId: ProjectId) => ({ projectId });
const doneFetchingWithId = action(`${PREFIX}DONE_FETCHING_WITH_ID`, withData);
const doneFetchingDefault = action(`${PREFIX}DONE_FETCHING_DEFAULT`, withData);
const doneLoadingWithId = action(`${PREFIX}DONE_LOADING_VM_WITH_ID`);
const doneLoadingWithoutId = action(`${PREFIX}DONE_LOADING_VM_WITHOUT_ID`);
const doneLoadingToSave = action(`${PREFIX}DONE_LOADING_VM_TO_SAVE`);
const doneCreatingNew = action(`${PREFIX}DONE_CREATING_NEW`, withId);
const doneCreatingCopy = action(`${PREFIX}DONE_CREATING_COPY`, withId);
const doneRemixing = action(`${PREFIX}DONE_REMIXING`, withId);
const doneUpdating = action(`${PREFIX}DONE_UPDATING`);
const doneUpdatingBeforeNew = action(`${PREFIX}DONE_UPDATING_BEFORE_NEW`);
const doneUpdatingBeforeCopy = action(`${PREFIX}DONE_UPDATING_BEFORE_COPY`);

/**
 * False for null and for "0", the two ways to say that a project has no id of its own.
 */
const hasRealId = (id: ProjectId) => id !== null && id !== defaultProjectId;

function changeProjectId(state: ProjectState, projectId: ProjectId): ProjectState {
  // Before the first project, no id asks for the default one.
  const isFirst = projectId === null && state.loadingState === "NOT_LOADED";
  // An id that is already set must not start a second fetch. The first request is the exception,
  // as null equals the initial id and would otherwise never bring up the default project.
  if (projectId === state.projectId && !isFirst) return state;
  // Does not look at the loading state: a different real id starts a fetch even from ERROR.
  if (hasRealId(projectId)) return { ...state, loadingState: "FETCHING_WITH_ID", projectId };
  // An unsaved project on show never gives way to the default project by itself.
  if (state.loadingState === "SHOWING_WITHOUT_ID") return state;
  // Null is turned into "0" here, so the fetcher gets a usable id.
  return { ...state, loadingState: "FETCHING_NEW_DEFAULT", projectId: defaultProjectId };
}

/**
 * Decides by what is left to show. A failed fetch or load of a project ends in ERROR, while a
 * failed save goes back to the project that is still open. Null means that the error is ignored
 * altogether, and is not even recorded.
 */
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
      // A project that was never saved still has the id "0" and has to stay one without id, or it
      // would be taken for one that can be updated.
      return hasRealId(projectId) ? "SHOWING_WITH_ID" : "SHOWING_WITHOUT_ID";
    // Covers the states with no such work under way, and also LOADING_VM_FILE_UPLOAD, whose
    // failure is handled by returning to the project on show.
    default:
      return null;
  }
}

/** Goes on to the next loading state, and takes over what the action brings. In any other state the action is ignored. */
const move =
  <Sent>(from: readonly LoadingState[], to: LoadingState, take?: (sent: Sent) => Partial<ProjectState>) =>
  (state: ProjectState, sent: Sent): ProjectState =>
    from.includes(state.loadingState) ? { ...state, loadingState: to, ...take?.(sent) } : state;

/**
 * Picks the one field by name, since what it returns is spread into the state and the rest of the
 * action must stay out.
 */
const takeData = ({ projectData }: Pick<ProjectState, "projectData">) => ({ projectData });
const takeId = ({ projectId }: Pick<ProjectState, "projectId">) => ({ projectId });
const loseId = () => ({ projectId: defaultProjectId });
/** The runtime has it now, and it may be large. */
const loseData = () => ({ projectData: null });

/**
 * Constant, so that the two names keep their literal types where a list of loading states is
 * expected.
 */
const SHOWING = ["SHOWING_WITH_ID", "SHOWING_WITHOUT_ID"] as const;

/**
 * Longer jobs are chains of these steps. Saving a copy goes from SHOWING_WITH_ID to
 * UPDATING_BEFORE_COPY, then to CREATING_COPY, and back to SHOWING_WITH_ID with the new id. An
 * uploaded file that can be saved goes straight to AUTO_UPDATING and keeps the project id, whereas
 * without saving it becomes a project with id "0". Steps without a third argument change nothing
 * but the loading state.
 */
export const projectStateReducer = slice(projectStateInitialState)
  .on(doneFetchingWithId, move(["FETCHING_WITH_ID"], "LOADING_VM_WITH_ID", takeData))
  .on(doneFetchingDefault, move(["FETCHING_NEW_DEFAULT"], "LOADING_VM_NEW_DEFAULT", takeData))
  .on(doneLoadingWithId, move(["LOADING_VM_WITH_ID"], "SHOWING_WITH_ID", loseData))
  .on(
    doneLoadingWithoutId,
    move(["LOADING_VM_FILE_UPLOAD", "LOADING_VM_NEW_DEFAULT"], "SHOWING_WITHOUT_ID", () => ({
      ...loseId(),
      ...loseData(),
    })),
  )
  .on(doneLoadingToSave, move(["LOADING_VM_FILE_UPLOAD"], "AUTO_UPDATING"))
  .on(startUpload, move(["NOT_LOADED", ...SHOWING], "LOADING_VM_FILE_UPLOAD"))
  .on(startFetchingNew, move(SHOWING, "FETCHING_NEW_DEFAULT", loseId))
  .on(startUpdatingBeforeNew, move(["SHOWING_WITH_ID"], "UPDATING_BEFORE_NEW"))
  .on(doneUpdatingBeforeNew, move(["UPDATING_BEFORE_NEW"], "FETCHING_NEW_DEFAULT", loseId))
  .on(createProject, move(["SHOWING_WITHOUT_ID"], "CREATING_NEW"))
  .on(doneCreatingNew, move(["CREATING_NEW"], "SHOWING_WITH_ID", takeId))
  .on(autoUpdateProject, move(["SHOWING_WITH_ID"], "AUTO_UPDATING"))
  .on(manualUpdateProject, move(["SHOWING_WITH_ID"], "MANUAL_UPDATING"))
  .on(doneUpdating, move(["AUTO_UPDATING", "MANUAL_UPDATING"], "SHOWING_WITH_ID"))
  .on(saveProjectAsCopy, move(["SHOWING_WITH_ID"], "UPDATING_BEFORE_COPY"))
  .on(doneUpdatingBeforeCopy, move(["UPDATING_BEFORE_COPY"], "CREATING_COPY"))
  .on(doneCreatingCopy, move(["CREATING_COPY"], "SHOWING_WITH_ID", takeId))
  .on(remixProject, move(["SHOWING_WITH_ID"], "REMIXING"))
  .on(doneRemixing, move(["REMIXING"], "SHOWING_WITH_ID", takeId))
  .on(setProjectId, (state, { projectId }) => changeProjectId(state, projectId))
  .on(returnToShowing, (state) =>
    hasRealId(state.projectId)
      ? { ...state, loadingState: "SHOWING_WITH_ID" }
      : { ...state, loadingState: "SHOWING_WITHOUT_ID", projectId: defaultProjectId },
  )
  .on(projectStateError, (state, { error }) => {
    const loadingState = stateAfterError(state);
    // Without a next state the error is dropped as well, and the same object is returned.
    return loadingState ? { ...state, loadingState, error } : state;
  });

// Actions that depend on the loading state. Null: the event does not fit it, and nothing is dispatched.

export const requestNewProject = (needSave: boolean) => (needSave ? startUpdatingBeforeNew() : startFetchingNew());

/**
 * The loading state tells which of the two fetches has ended. If the window has moved on in the
 * meantime, the data is not taken.
 */
export function onFetchedProjectData(projectData: ProjectData, loadingState: LoadingState) {
  if (loadingState === "FETCHING_WITH_ID") return doneFetchingWithId(projectData);
  if (loadingState === "FETCHING_NEW_DEFAULT") return doneFetchingDefault(projectData);
  return null;
}

export function onLoadedProject(loadingState: LoadingState, canSave: boolean, success: boolean) {
  switch (loadingState) {
    case "LOADING_VM_WITH_ID":
      // After a failure the id decides whether the window returns to a project with or without id.
      return success ? doneLoadingWithId() : returnToShowing();
    case "LOADING_VM_FILE_UPLOAD":
      // Has to come before the question of saving, or a file that failed to load would be saved
      // over the project.
      if (!success) return returnToShowing();
      return canSave ? doneLoadingToSave() : doneLoadingWithoutId();
    case "LOADING_VM_NEW_DEFAULT":
      // There is no other project to fall back on when the default one fails, so this ends in
      // ERROR.
      return success ? doneLoadingWithoutId() : projectStateError();
    default:
      return null;
  }
}

export function requestProjectUpload(loadingState: LoadingState) {
  // Has to name the same states as the reducer's step for startUpload, which would ignore the
  // action in others. The predicate is defined further down, which works because this runs only
  // after the module has loaded.
  return loadingState === "NOT_LOADED" || getIsShowingProject(loadingState) ? startUpload() : null;
}

/**
 * Three ways of creating end in the same loading state with the new id, but each has its own
 * action, which is accepted only in its own state.
 */
export function doneCreatingProject(projectId: ProjectId, loadingState: LoadingState) {
  if (loadingState === "CREATING_NEW") return doneCreatingNew(projectId);
  if (loadingState === "CREATING_COPY") return doneCreatingCopy(projectId);
  if (loadingState === "REMIXING") return doneRemixing(projectId);
  return null;
}

export function doneUpdatingProject(loadingState: LoadingState) {
  // Automatic and manual saves end alike. The other two updates are only the first half of a job,
  // and their actions lead on to the copy or the new project.
  if (loadingState === "AUTO_UPDATING" || loadingState === "MANUAL_UPDATING") return doneUpdating();
  if (loadingState === "UPDATING_BEFORE_COPY") return doneUpdatingBeforeCopy();
  if (loadingState === "UPDATING_BEFORE_NEW") return doneUpdatingBeforeNew();
  return null;
}

// Questions about a loading state.

const isOneOf =
  (...states: LoadingState[]) =>
  (state: LoadingState) =>
    states.includes(state);

export const getIsFetching = isOneOf("FETCHING_WITH_ID", "FETCHING_NEW_DEFAULT");
/**
 * Includes the default project, which has the id "0", but no uploaded file.
 */
export const getIsLoadingWithId = isOneOf("LOADING_VM_WITH_ID", "LOADING_VM_NEW_DEFAULT");
export const getIsLoading = isOneOf("LOADING_VM_FILE_UPLOAD", "LOADING_VM_WITH_ID", "LOADING_VM_NEW_DEFAULT");
export const getIsLoadingUpload = isOneOf("LOADING_VM_FILE_UPLOAD");
export const getIsCreatingNew = isOneOf("CREATING_NEW");
/**
 * Spans the way to a new project, from fetching and loading the default one to creating it on the
 * server side of a save, so it overlaps with the fetching and loading predicates.
 */
export const getIsAnyCreatingNewState = isOneOf("FETCHING_NEW_DEFAULT", "LOADING_VM_NEW_DEFAULT", "CREATING_NEW");
export const getIsCreatingCopy = isOneOf("CREATING_COPY");
export const getIsManualUpdating = isOneOf("MANUAL_UPDATING");
export const getIsRemixing = isOneOf("REMIXING");
/**
 * Takes in the saves that come before a copy or a new project, not only those that stand alone.
 */
export const getIsUpdating = isOneOf("AUTO_UPDATING", "MANUAL_UPDATING", "UPDATING_BEFORE_COPY", "UPDATING_BEFORE_NEW");
export const getIsShowingProject = isOneOf("SHOWING_WITH_ID", "SHOWING_WITHOUT_ID");
export const getIsShowingWithId = isOneOf("SHOWING_WITH_ID");
export const getIsShowingWithoutId = isOneOf("SHOWING_WITHOUT_ID");
export const getIsError = isOneOf("ERROR");
