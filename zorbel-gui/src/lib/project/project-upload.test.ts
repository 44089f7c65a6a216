// @vitest-environment fresh-jsdom
import { act, createElement } from "react";
import { createIntl } from "react-intl";
import { afterEach, expect, it, vi } from "vitest";
import { ProjectFetcherHOC } from "../../containers/project/project-fetcher-hoc.tsx";
import type { ProjectFileHandle } from "../../reducers/pq.ts";
import { setProjectChanged } from "../../reducers/project-changed.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { getProjectTitleFromFilename, loadChosenFile } from "./project-upload.ts";

const intl = createIntl({ locale: "en" });
/**
 * The handles are compared by identity only, so a name is enough.
 */
const oldHandle = { name: "old.zb3" } as ProjectFileHandle;
const newHandle = { name: "new" } as ProjectFileHandle;

afterEach(() => vi.unstubAllGlobals());

/**
 * Sets up a store whose project is bound to oldHandle, so that each test can see whether a load
 * keeps, replaces or drops that file.
 */
function openProject({ changed = false, loadingState = "SHOWING_WITHOUT_ID" } = {}) {
  const vm = createFakeVm();
  // Taken from a store of its own, so that pq and projectState keep their other defaults when
  // single fields are replaced.
  const initial = createTestStore().getState().zorbelGui;
  const store = createTestStore({
    vm,
    projectChanged: changed,
    pq: { ...initial.pq, fileHandle: oldHandle },
    projectState: { ...initial.projectState, loadingState, projectId: "0" },
  });
  const load = (name: string) =>
    loadChosenFile(store, intl, { file: new File(["{}"], name), handle: newHandle }, false);
  return { vm, load, store, gui: () => store.getState().zorbelGui };
}

// Only a name ending in lower-case .zb3 binds the new file. A .zb2 file still gives its title, and
// .ZB3 gives neither. The old handle goes in every case, or the next save would write the new
// project over old.zb3.
it.each([
  { name: "Game.zb3", title: "Game", handle: newHandle },
  { name: "Game.zb2", title: "Game", handle: null },
  { name: "Game.ZB3", title: "", handle: null },
])("binds later saves after loading $name", async ({ name, title, handle }) => {
  const { load, gui } = openProject();
  await load(name);
  expect(gui().projectTitle).toBe(title);
  expect(gui().pq.fileHandle).toBe(handle);
  expect(gui().projectState.loadingState).toBe("SHOWING_WITHOUT_ID");
  expect(gui().modals.loadingProject).toBe(false);
});

// After a failed load, the former file stays bound only if its project is still in the runtime.
// The error is kept and shown either way, and the loading state returns to showing a project.
it.each([
  { what: "left the open project alone", empties: false, handle: oldHandle },
  { what: "emptied the runtime", empties: true, handle: null },
])("never binds a file that did not load and $what", async ({ empties, handle }) => {
  const { vm, load, gui } = openProject();
  vm.loadProject.mockImplementation(async () => {
    // Acts as a load that fails after the former project is already gone.
    if (empties) vm.runtime.targets = [];
    throw new Error("damaged");
  });
  await load("Damaged.zb3");
  expect(gui().pq.fileHandle).toBe(handle);
  expect(gui().pq.projectError).toEqual(new Error("damaged"));
  expect(gui().modals.invalidProjectModal).toBe(true);
  expect(gui().projectState.loadingState).toBe("SHOWING_WITHOUT_ID");
});

it("keeps unsaved work and its file when the user says no, or while another load is under way", async () => {
  vi.stubGlobal("confirm", () => false);
  const declined = openProject({ changed: true });
  await declined.load("Game.zb3");
  // This project has no changes to lose, so it is the loading state that stops the load.
  const busy = openProject({ loadingState: "FETCHING_NEW_DEFAULT" });
  await busy.load("Game.zb3");
  for (const { vm, gui } of [declined, busy]) {
    // A refused load must not have stopped the project that is still open.
    expect(vm.quit).not.toHaveBeenCalled();
    expect(gui().pq.fileHandle).toBe(oldHandle);
    expect(gui().modals.loadingProject).toBe(false);
  }
});

it("counts a project as saved when it arrives, not when another one failed to take its place", async () => {
  const { vm, load, gui, store } = openProject();
  // The wrapped component draws nothing; it is mounted so that what ProjectFetcherHOC does on
  // store changes takes part in the test.
  const page = render(createElement(ProjectFetcherHOC(() => null)), store);
  // Marked as changed after mounting, so that the mount itself cannot clear the mark.
  act(() => store.dispatch(setProjectChanged()));
  vi.stubGlobal("confirm", () => true);
  // Fails once only, so the second load goes through and shows the difference.
  vm.loadProject.mockRejectedValueOnce(new Error("damaged"));
  await act(() => load("Damaged.zb3"));
  expect(gui().projectChanged).toBe(true);
  await act(() => load("Game.zb3"));
  expect(gui().projectChanged).toBe(false);
  page.unmount();
});

it("has its title by the time it is shown", async () => {
  const { vm, load, store, gui } = openProject();
  const titles = new Set<string>();
  // Subscribing inside the load leaves out the state from before it. Each title seen while the
  // project counts as shown is collected, so a title set too late would leave the former, empty
  // one in the set beside "Game".
  vm.loadProject.mockImplementation(async () => {
    store.subscribe(() => {
      if (gui().projectState.loadingState === "SHOWING_WITHOUT_ID") titles.add(gui().projectTitle);
    });
  });
  await load("Game.zb3");
  expect([...titles]).toEqual(["Game"]);
});

// The extension is taken off as well, so 150 letters and .zb3 leave exactly 100 letters.
it("cuts titles to 100 characters", () => {
  expect(getProjectTitleFromFilename(`${"x".repeat(150)}.zb3`)).toBe("x".repeat(100));
});
