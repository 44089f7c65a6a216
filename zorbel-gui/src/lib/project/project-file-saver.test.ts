// @vitest-environment fresh-jsdom
import { beforeEach, expect, it, vi } from "vitest";
import { type ProjectFileHandle, setFileHandle } from "../../reducers/pq.ts";
import { projectStateInitialState } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ProjectFileSaver } from "./project-file-saver.ts";
import { getProjectFilename } from "./project-filename.ts";

/**
 * The saver tells a cancel from a failure by the error's name, so the tests have to choose it.
 */
const named = (name: string) => Object.assign(new Error("No file selected"), { name });

/** A file in memory. `write` may be given another behaviour. */
function createFile(name: string) {
  // Each createWritable gives this same object, so the calls of several saves add up on one set of
  // spies.
  const writable = { write: vi.fn(async () => {}), close: vi.fn(async () => {}), abort: vi.fn(async () => {}) };
  const handle: ProjectFileHandle = {
    name,
    getFile: async () => new File([], name),
    createWritable: async () => writable,
  };
  return { ...writable, handle };
}

let vm: ReturnType<typeof createFakeVm>;
let store: AppStore;
const gui = () => store.getState().zorbelGui;
const alerts = () => gui().alerts.alertsList.map(({ alertId }) => alertId);

// The project starts as changed, so that a save which counts shows as a turn to false. The loading
// state has to be one that shows a project, or the saver returns before doing anything.
beforeEach(() => {
  vm = createFakeVm();
  store = createTestStore({
    vm,
    projectChanged: true,
    projectState: { ...projectStateInitialState, loadingState: "SHOWING_WITHOUT_ID" },
  });
});

it("binds the project to a new file, asked for once, and takes its name as title", async () => {
  const { handle, write } = createFile("My Game.zb3");
  const askForFile = vi.fn(async () => handle);
  // Two savers share one store, because the guard against a second dialog is kept by store and not
  // by saver.
  const doubleClick = [1, 2].map(() => new ProjectFileSaver(store, askForFile).smartSave());
  await Promise.all(doubleClick);
  expect(askForFile).toHaveBeenCalledOnce();
  expect(write).toHaveBeenCalledOnce();
  expect([gui().pq.fileHandle, gui().projectTitle, gui().projectChanged]).toEqual([handle, "My Game", false]);
  // The "saving" alert waits in a timer that the end of the save clears. The pause would let a
  // timer that was left running show its alert.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(alerts()).toEqual(["pqSaveToDiskSuccess"]);
});

it("changes nothing when the user chooses no file, but reports a write that fails under the same name", async () => {
  const { handle, write, abort } = createFile("Game.zb3");
  await new ProjectFileSaver(store, () => Promise.reject(named("AbortError"))).saveAsNew();
  expect([alerts(), gui().projectChanged]).toEqual([[], true]);

  // The same name that meant a cancel in the dialog is now a failed write: the writable is
  // aborted, the alert appears and the file is not bound.
  write.mockRejectedValueOnce(named("AbortError"));
  await new ProjectFileSaver(store, async () => handle).saveAsNew();
  expect(abort).toHaveBeenCalledOnce();
  expect([alerts(), gui().projectChanged, gui().pq.fileHandle]).toEqual([["savingError"], true, null]);
});

it("saves what was done while the project went to a new file to that one, and leaves the former file alone", async () => {
  const [former, next] = [createFile("Before.zb3"), createFile("After.zb3")];
  store.dispatch(setFileHandle(former.handle));
  // The change arrives in the middle of the first write and makes that save outdated. The save
  // started here finds the move under way and waits for it, so it takes the new handle.
  next.write.mockImplementationOnce(async () => {
    await Promise.resolve();
    vm.emit("PROJECT_CHANGED", "editor");
    void saver.smartSave();
  });
  const saver = new ProjectFileSaver(store, async () => next.handle);
  await saver.saveAsNew();
  // saveAsNew waits for its own write only, so the second one has to be waited for here.
  await vi.waitFor(() => expect(next.close).toHaveBeenCalledTimes(2));
  expect(former.write).not.toHaveBeenCalled();
  expect(gui().projectChanged).toBe(false);
});

it("counts a picture that was being encoded when the user saved as saved", async () => {
  const { handle } = createFile("Game.zb3");
  // The change is reported only when the edit ends. Were the saver listening before it had waited
  // for pending edits, this event would make the save outdated.
  const encoding = new Promise((resolve) => setTimeout(resolve)).then(() => void vm.emit("PROJECT_CHANGED", "editor"));
  vm.pendingEdits.add(encoding);
  vm.saveProjectZb3 = () => encoding.then(() => []);
  await new ProjectFileSaver(store, async () => handle).saveAsNew();
  expect(gui().projectChanged).toBe(false);
});

it("never binds a project to the file of one that was closed during its save", async () => {
  const { handle, write } = createFile("Old.zb3");
  // Another project arrives during the write, so the handle, the title and the saved mark of the
  // old one must not reach it.
  write.mockImplementationOnce(async () => vm.loadProject("another one"));
  await new ProjectFileSaver(store, async () => handle).saveAsNew();
  expect([gui().pq.fileHandle, gui().projectTitle, gui().projectChanged]).toEqual([null, "", true]);
});

// The limit of 100 holds for the title without its extension. The bird takes two code units, at
// positions 99 and 100, so the cut leaves half of it, which is dropped, and 99 letters remain.
it.each([
  ["", "Project.zb3"],
  ["a/b", "a/b.zb3"],
  ["x".repeat(150), `${"x".repeat(100)}.zb3`],
  [`${"x".repeat(99)}🐦`, `${"x".repeat(99)}.zb3`],
])("suggests a file name for the title %j", (title, fileName) => {
  expect(getProjectFilename(title, "Project")).toBe(fileName);
});
