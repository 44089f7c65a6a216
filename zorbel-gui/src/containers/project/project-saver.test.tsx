// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { guiStorage } from "../../lib/storage/gui-storage.ts";
import { closeAlertWithId, showStandardAlert } from "../../reducers/alerts.ts";
import { setProjectChanged, setProjectUnchanged } from "../../reducers/project-changed.ts";
import { createProject, manualUpdateProject, saveProjectAsCopy, setProjectId } from "../../reducers/project-state.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ProjectFetcherHOC } from "./project-fetcher-hoc.tsx";
import { ProjectSaverHOC } from "./project-saver-hoc.tsx";
import { ProjectTitleHOC } from "./project-title-hoc.tsx";

/**
 * The innermost component draws nothing, since only the effects of the wrappers are tested.
 */
const Saver = ProjectFetcherHOC(ProjectSaverHOC(() => null));
/**
 * Advances the fake clock inside act, so that React has applied the updates before anything is
 * checked. With 0 it still lets settled promises run their callbacks.
 */
const settle = (milliseconds = 0) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

let page: ReturnType<typeof render>;
beforeEach(() => vi.useFakeTimers());
// Unmounting comes first, so that its cleanup meets the fake clock on which the timers were set.
afterEach(() => {
  page.unmount();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Begins with project "42" on show. The default server returns the id that it is given, and "43"
 * when it gets null, as for a new project.
 */
function showProject(canSave: boolean, server = vi.fn(async (id: unknown) => ({ id: String(id ?? 43) }))) {
  const vm = createFakeVm();
  // One asset is already stored and one is not, so a save should upload only the second.
  vm.assets = [
    { assetId: "known", clean: true },
    { assetId: "new", clean: false },
  ];
  // The default project state is borrowed from a throwaway store, so that only the loading state
  // and the id need to be set.
  const { projectState } = createTestStore().getState().zorbelGui;
  const store = createTestStore({
    vm,
    projectTitle: "Game",
    projectState: { ...projectState, loadingState: "SHOWING_WITH_ID", projectId: "42" },
  });
  const upload = vi.spyOn(guiStorage, "store").mockResolvedValue({ status: "ok" } as never);
  page = render(<Saver canSave={canSave} onUpdateProjectData={server as never} />, store);
  const alerts = () => store.getState().zorbelGui.alerts.alertsList.map(({ alertId }) => alertId);
  return { store, server, upload, vm, alerts, gui: () => store.getState().zorbelGui };
}

it("saves changed work once, ten minutes after the first change, with its new assets only", async () => {
  const { store, server, upload, gui } = showProject(true);
  // Changes at 0 and 299 seconds leave the clock at 598, just short of the 600 counted from the
  // first. Three more seconds pass that mark, whereas a timer restarted by the second change would
  // end at 899.
  for (let i = 0; i < 2; i++) {
    act(() => store.dispatch(setProjectChanged()));
    await settle(299_000);
  }
  expect(server).not.toHaveBeenCalled();
  await settle(3000);
  expect(server).toHaveBeenCalledTimes(1);
  // The fourth argument of store is the asset id.
  expect(upload.mock.calls.map(([, , , id]) => id)).toEqual(["new"]);
  expect(gui().projectChanged).toBe(false);
  expect(gui().projectState.loadingState).toBe("SHOWING_WITH_ID");
});

it("saves later changes too when its time came with nothing to save", async () => {
  const { store, server } = showProject(true);
  act(() => store.dispatch(setProjectChanged()));
  // This does not stop the running timer, which ends at 600 seconds with nothing to save. The
  // later change is saved only because the timer's id was cleared from the store at that point.
  act(() => store.dispatch(setProjectUnchanged()));
  await settle(600_000);
  expect(server).not.toHaveBeenCalled();
  act(() => store.dispatch(setProjectChanged()));
  await settle(600_000);
  expect(server).toHaveBeenCalledTimes(1);
});

it("keeps the open project when the editor is mounted anew with the id that it began with", () => {
  // A promise that never settles keeps the project in its fetching state, so no project data is
  // needed.
  const fetch = vi.spyOn(globalThis, "fetch").mockReturnValue(new Promise(() => {}));
  // The fetcher calls clear before it asks for a project, so the fake machine needs one.
  const store = createTestStore({ vm: Object.assign(createFakeVm(), { clear() {} }) });
  const draw = () => (page = render(<Saver projectId="example.org/a" />, store));
  draw();
  expect(fetch).toHaveBeenCalledWith("https://example.org/a");
  page.unmount();
  // Another project is opened while the editor is unmounted. Mounting again with the first id must
  // not count as a new id.
  store.dispatch(setProjectId("example.org/b"));
  draw();
  expect(store.getState().zorbelGui.projectState.projectId).toBe("example.org/b");
});

it("only asks before leaving where there is no project server", async () => {
  const { store, server } = showProject(false);
  // dispatchEvent returns false when a listener has called preventDefault, so false means that the
  // browser would ask.
  const leave = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  expect(leave()).toBe(true);
  act(() => store.dispatch(showStandardAlert("saving")));
  expect(leave()).toBe(false);
  // With nothing changed, only the "saving" alert held the page back, so leaving is free again.
  act(() => store.dispatch(closeAlertWithId("saving")));
  expect(leave()).toBe(true);
  act(() => store.dispatch(setProjectChanged()));
  // An hour covers six intervals of 600 seconds, and still nothing is sent because canSave is
  // false.
  await settle(3_600_000);
  expect(server).not.toHaveBeenCalled();
  expect(leave()).toBe(false);
});

it("tells the server what a copy is made of, and shows the new project", async () => {
  const { store, server, gui, alerts } = showProject(true);
  act(() => store.dispatch(saveProjectAsCopy()));
  await settle();
  // A copy is sent with null for its id and names its origin in the third argument. The server's
  // "43" then becomes the id of the open project.
  expect(server).toHaveBeenLastCalledWith(null, '{"meta":{}}', { originalId: "42", isCopy: 1, title: "Game" });
  expect(gui().projectState.projectId).toBe("43");
  expect(alerts()).toEqual(["createCopySuccess"]);
});

it("keeps what is changed during a save for the next one", async () => {
  const { store, server, vm, gui } = showProject(true);
  // The change is reported from within the server call, after the project has been written out but
  // before the save is over, so this save cannot contain it.
  server.mockImplementationOnce(async () => {
    vm.emit("PROJECT_CHANGED", "code");
    return { id: "42" };
  });
  act(() => store.dispatch(setProjectChanged()));
  act(() => store.dispatch(manualUpdateProject()));
  await settle();
  expect(gui().projectChanged).toBe(true);
  await settle(600_000);
  // One call is the manual save, the other the automatic save of the change that came in during
  // it.
  expect(server).toHaveBeenCalledTimes(2);
  expect(gui().projectChanged).toBe(false);
});

it("keeps the project as changed when the server refuses it", async () => {
  const { store, gui, alerts } = showProject(true, vi.fn().mockRejectedValue(503));
  act(() => store.dispatch(setProjectChanged()));
  act(() => store.dispatch(manualUpdateProject()));
  await settle();
  expect(alerts()).toContain("savingError");
  // The flag has to survive the refusal, since both the next automatic save and the question on
  // leaving depend on it.
  expect(gui().projectChanged).toBe(true);
  expect(gui().projectState.loadingState).toBe("SHOWING_WITH_ID");
});

it("takes a copy for failed that the server gives no id", async () => {
  // The answer arrives without an error but carries no id, so there is no new project to switch to
  // and "42" stays open.
  const { store, gui, alerts } = showProject(true, vi.fn().mockResolvedValue({}));
  act(() => store.dispatch(saveProjectAsCopy()));
  await settle();
  expect(alerts()).toContain("creatingError");
  expect(gui().projectState).toMatchObject({ loadingState: "SHOWING_WITH_ID", projectId: "42" });
});

it("keeps the title of a project that the server does not take", async () => {
  const { projectState } = createTestStore().getState().zorbelGui;
  const vm = createFakeVm();
  const store = createTestStore({ vm, projectState: { ...projectState, loadingState: "SHOWING_WITHOUT_ID" } });
  const Titled = ProjectTitleHOC(ProjectSaverHOC(() => null));
  // canCreateNew is not given, so the saver creates nothing by itself and the one creation is the
  // one dispatched below.
  page = render(<Titled canSave onUpdateProjectData={vi.fn().mockRejectedValue(503)} projectTitle="Game" />, store);
  act(() => store.dispatch(createProject()));
  await settle();
  const { alerts, projectTitle } = store.getState().zorbelGui;
  // Exactly one alert also shows that the failed creation was not tried again.
  expect(alerts.alertsList.map(({ alertId }) => alertId)).toEqual(["creatingError"]);
  expect(projectTitle).toBe("Game");
});
