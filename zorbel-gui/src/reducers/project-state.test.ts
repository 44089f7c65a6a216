/*
 * Checks the life cycle of a project as a table of transitions, trying each listed action from
 * every loading state and not just from those that accept it. Special cases follow for changes of
 * the project id, for errors, and for the functions that pick an action by loading state. A helper
 * runs one action through the reducer and swaps an untouched state for a fixed marker object, so
 * that "nothing changed" can be tested by identity.
 */
import { describe, expect, it } from "vitest";
import {
  doneCreatingProject,
  doneUpdatingProject,
  type LoadingState,
  LoadingStates,
  onFetchedProjectData,
  onLoadedProject,
  type ProjectId,
  type ProjectState,
  projectStateInitialState,
  projectStateReducer,
  requestProjectUpload,
} from "./project-state.ts";

/**
 * Puts the reducer into the given state with project id 7 unless told otherwise, and sends it one
 * action by name. Building the action by hand reaches those whose creators are not exported, at
 * the price of a cast past the type check.
 */
const run = (from: LoadingState, name: string, fields = {}, projectId: ProjectId = "7"): ProjectState => {
  // The spread makes a fresh object, so the reducer can't return the marker itself by passing its
  // input through.
  const state = { ...projectStateInitialState, loadingState: from, projectId };
  const next = projectStateReducer(state, { type: `zorbel-gui/project-state/${name}`, ...fields } as never);
  return next === state ? projectStateInitialState : next;
};
/** What `run` gives for an action that changes nothing. */
const unchanged = projectStateInitialState;

// Action, accepted states, next state, project id afterwards (7 before; 9 in the action).
const transitions: [string, LoadingState[], LoadingState, ProjectId][] = [
  ["DONE_FETCHING_WITH_ID", ["FETCHING_WITH_ID"], "LOADING_VM_WITH_ID", "7"],
  ["DONE_FETCHING_DEFAULT", ["FETCHING_NEW_DEFAULT"], "LOADING_VM_NEW_DEFAULT", "7"],
  ["DONE_LOADING_VM_WITH_ID", ["LOADING_VM_WITH_ID"], "SHOWING_WITH_ID", "7"],
  ["DONE_LOADING_VM_WITHOUT_ID", ["LOADING_VM_FILE_UPLOAD", "LOADING_VM_NEW_DEFAULT"], "SHOWING_WITHOUT_ID", "0"],
  ["DONE_LOADING_VM_TO_SAVE", ["LOADING_VM_FILE_UPLOAD"], "AUTO_UPDATING", "7"],
  [
    "START_LOADING_VM_FILE_UPLOAD",
    ["NOT_LOADED", "SHOWING_WITH_ID", "SHOWING_WITHOUT_ID"],
    "LOADING_VM_FILE_UPLOAD",
    "7",
  ],
  ["RETURN_TO_SHOWING", LoadingStates, "SHOWING_WITH_ID", "7"],
  ["START_FETCHING_NEW", ["SHOWING_WITH_ID", "SHOWING_WITHOUT_ID"], "FETCHING_NEW_DEFAULT", "0"],
  ["START_UPDATING_BEFORE_CREATING_NEW", ["SHOWING_WITH_ID"], "UPDATING_BEFORE_NEW", "7"],
  ["DONE_UPDATING_BEFORE_NEW", ["UPDATING_BEFORE_NEW"], "FETCHING_NEW_DEFAULT", "0"],
  ["START_CREATING_NEW", ["SHOWING_WITHOUT_ID"], "CREATING_NEW", "7"],
  ["DONE_CREATING_NEW", ["CREATING_NEW"], "SHOWING_WITH_ID", "9"],
  ["START_AUTO_UPDATING", ["SHOWING_WITH_ID"], "AUTO_UPDATING", "7"],
  ["START_MANUAL_UPDATING", ["SHOWING_WITH_ID"], "MANUAL_UPDATING", "7"],
  ["DONE_UPDATING", ["AUTO_UPDATING", "MANUAL_UPDATING"], "SHOWING_WITH_ID", "7"],
  ["START_UPDATING_BEFORE_CREATING_COPY", ["SHOWING_WITH_ID"], "UPDATING_BEFORE_COPY", "7"],
  ["DONE_UPDATING_BEFORE_COPY", ["UPDATING_BEFORE_COPY"], "CREATING_COPY", "7"],
  ["DONE_CREATING_COPY", ["CREATING_COPY"], "SHOWING_WITH_ID", "9"],
  ["START_REMIXING", ["SHOWING_WITH_ID"], "REMIXING", "7"],
  ["DONE_REMIXING", ["REMIXING"], "SHOWING_WITH_ID", "9"],
];

describe("loading states", () => {
  it.each(transitions)("%s", (name, accepted, loadingState, projectId) => {
    // Going through all states also proves the refusals: DONE_REMIXING has to work from REMIXING
    // and do nothing in the other states.
    for (const from of LoadingStates) {
      // Each action gets an id and data, even if it has no use for them. A row that still expects
      // id 7 thereby shows that the 9 was not taken over.
      const next = run(from, name, { projectId: "9", projectData: "data" });
      // The second argument of the other expectation names the starting state when it fails, as
      // one test covers them all.
      if (accepted.includes(from)) expect(next).toMatchObject({ loadingState, projectId });
      else expect(next, from).toBe(unchanged);
    }
  });

  it("keeps fetched data until the runtime has it", () => {
    const fetched = run("FETCHING_NEW_DEFAULT", "DONE_FETCHING_DEFAULT", { projectData: "data" });
    expect(fetched.projectData).toBe("data");
    // The action is chosen from the state just reached, as a caller would do it. Without
    // permission to save, this is DONE_LOADING_VM_WITHOUT_ID, which drops the data.
    const loaded = onLoadedProject(fetched.loadingState, false, true)!;
    expect(projectStateReducer(fetched, loaded).projectData).toBeNull();
  });

  it("returns to a project without id when there is none", () => {
    // The missing id is also replaced by "0", so that a project on show has an id other than null.
    const next = run("ERROR", "RETURN_TO_SHOWING", {}, null);
    expect(next).toMatchObject({ loadingState: "SHOWING_WITHOUT_ID", projectId: "0" });
  });

  // State and id before, new id, state and id afterwards (null: nothing changes).
  it.each<[LoadingState, ProjectId, ProjectId, LoadingState | null, ProjectId?]>([
    ["SHOWING_WITH_ID", "7", "7", null],
    ["NOT_LOADED", null, "0", "FETCHING_NEW_DEFAULT", "0"],
    ["NOT_LOADED", null, null, "FETCHING_NEW_DEFAULT", "0"],
    ["LOADING_VM_FILE_UPLOAD", null, null, null],
    ["NOT_LOADED", "7", null, "FETCHING_NEW_DEFAULT", "0"],
    ["SHOWING_WITHOUT_ID", "7", "0", null],
    ["SHOWING_WITHOUT_ID", "0", "9", "FETCHING_WITH_ID", "9"],
    ["SHOWING_WITH_ID", "7", "0", "FETCHING_NEW_DEFAULT", "0"],
    ["ERROR", "7", "9", "FETCHING_WITH_ID", "9"],
  ])("SET_PROJECT_ID in %s from %s to %s", (from, before, projectId, loadingState, after) => {
    // Equal ids change nothing, except that null in NOT_LOADED still asks for the default project.
    // The same pair of nulls during an upload is ignored. Going from 7 to "0" fetches the default
    // project from SHOWING_WITH_ID, but not from SHOWING_WITHOUT_ID.
    const next = run(from, "SET_PROJECT_ID", { projectId }, before);
    if (loadingState) expect(next).toMatchObject({ loadingState, projectId: after });
    else expect(next).toBe(unchanged);
  });

  it("ends in ERROR only when no project is on show", () => {
    const error = new Error("broken");
    const after = Object.fromEntries(
      LoadingStates.map((from) => {
        const next = run(from, "START_ERROR", { error });
        // Gives null if the action was ignored, false if the state changed without keeping the
        // error, and otherwise the new loading state.
        return [from, next === unchanged ? null : next.error === error && next.loadingState];
      }),
    );
    // The whole table is compared, so a loading state added later fails here until someone decides
    // what an error does in it.
    expect(after).toEqual({
      NOT_LOADED: null,
      ERROR: null,
      AUTO_UPDATING: "SHOWING_WITH_ID",
      CREATING_COPY: "SHOWING_WITH_ID",
      CREATING_NEW: "SHOWING_WITH_ID",
      FETCHING_NEW_DEFAULT: "ERROR",
      FETCHING_WITH_ID: "ERROR",
      LOADING_VM_FILE_UPLOAD: null,
      LOADING_VM_NEW_DEFAULT: "ERROR",
      LOADING_VM_WITH_ID: "ERROR",
      MANUAL_UPDATING: "SHOWING_WITH_ID",
      REMIXING: "SHOWING_WITH_ID",
      SHOWING_WITH_ID: null,
      SHOWING_WITHOUT_ID: null,
      UPDATING_BEFORE_COPY: "SHOWING_WITH_ID",
      UPDATING_BEFORE_NEW: "SHOWING_WITH_ID",
    });
    // CREATING_NEW depends on the id: the table above used 7 and went back to SHOWING_WITH_ID,
    // while "0" means that there is no saved project to return to.
    expect(run("CREATING_NEW", "START_ERROR", { error }, "0").loadingState).toBe("SHOWING_WITHOUT_ID");
  });

  it("makes an action only where the event fits", () => {
    // Types look like "zorbel-gui/project-state/DONE_REMIXING", so the part at index 2 is the
    // name.
    const shortType = (action: { type: string } | null) => action?.type.split("/")[2];
    // Maps each state for which an action is made to the name of that action, and leaves out those
    // that give null. Comparing the result as a whole catches an action made in a state where none
    // belongs.
    const fitting = (create: (state: LoadingState) => { type: string } | null) =>
      Object.fromEntries(LoadingStates.flatMap((state) => (create(state) ? [[state, shortType(create(state))]] : [])));

    expect(fitting((state) => onFetchedProjectData("data", state))).toEqual({
      FETCHING_NEW_DEFAULT: "DONE_FETCHING_DEFAULT",
      FETCHING_WITH_ID: "DONE_FETCHING_WITH_ID",
    });
    expect(fitting((state) => onLoadedProject(state, false, true))).toEqual({
      LOADING_VM_FILE_UPLOAD: "DONE_LOADING_VM_WITHOUT_ID",
      LOADING_VM_NEW_DEFAULT: "DONE_LOADING_VM_WITHOUT_ID",
      LOADING_VM_WITH_ID: "DONE_LOADING_VM_WITH_ID",
    });
    // Permission to save makes no difference once loading has failed.
    expect(fitting((state) => onLoadedProject(state, true, false))).toEqual({
      LOADING_VM_FILE_UPLOAD: "RETURN_TO_SHOWING",
      LOADING_VM_NEW_DEFAULT: "START_ERROR",
      LOADING_VM_WITH_ID: "RETURN_TO_SHOWING",
    });
    expect(shortType(onLoadedProject("LOADING_VM_FILE_UPLOAD", true, true))).toBe("DONE_LOADING_VM_TO_SAVE");
    // The order is that of the list of loading states, and the comparison of arrays depends on it.
    expect(Object.keys(fitting(requestProjectUpload))).toEqual(["NOT_LOADED", "SHOWING_WITH_ID", "SHOWING_WITHOUT_ID"]);
    expect(fitting((state) => doneCreatingProject("9", state))).toEqual({
      CREATING_COPY: "DONE_CREATING_COPY",
      CREATING_NEW: "DONE_CREATING_NEW",
      REMIXING: "DONE_REMIXING",
    });
    expect(fitting(doneUpdatingProject)).toEqual({
      AUTO_UPDATING: "DONE_UPDATING",
      MANUAL_UPDATING: "DONE_UPDATING",
      UPDATING_BEFORE_COPY: "DONE_UPDATING_BEFORE_COPY",
      UPDATING_BEFORE_NEW: "DONE_UPDATING_BEFORE_NEW",
    });
  });
});
