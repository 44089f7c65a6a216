// @vitest-environment fresh-jsdom
import { beforeEach, expect, test, vi } from "vitest";
import type { TargetEntry } from "#runtime/model/target.ts";
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { setCustomUI } from "../../reducers/pq.ts";
import type { AppStore } from "../../reducers/store.ts";
import { updateTargets } from "../../reducers/targets.ts";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { EditorWindows } from "./editor-windows.ts";
import { SPRITES, STAGE } from "./places.ts";

let store: AppStore;
let windows: EditorWindows;
let load: (...names: string[]) => void;
let edit: (name: string) => void;

/**
 * Each call stands for another start of the page: the new instance shares the store but not the
 * desk of earlier ones, so it knows of them only what was stored. The first setSurroundings() also
 * subscribes it to the store.
 */
function open(): EditorWindows {
  const opened = new EditorWindows(store);
  opened.setSurroundings({ desktop: { width: 1280, height: 752 }, stage: { width: 484, height: 434 }, isRtl: false });
  return opened;
}

/** The targets of the windows, the active one in brackets. */
const shown = () =>
  windows
    .getDesk()
    .windows.map(({ id, targetId }) => (id === windows.getDesk().activeId ? `[${targetId}]` : targetId))
    .join(" ");
const idOf = (target: string) => windows.getDesk().windows.find(({ targetId }) => targetId === target)!.id;

beforeEach(() => {
  localStorage.clear();
  const vm = Object.assign(createFakeVm(), {
    editingTarget: { id: "a" },
    // Looks edit up when called, as it is assigned only further down.
    setEditingTarget: (id: string) => edit(id),
    workspaceXml: () => "</variables>",
  });
  const stage = { id: "stage" };
  // The stage has to be one and the same object in each call. #follow compares it by identity and
  // takes another one for another project, which would set up the windows anew.
  Object.assign(vm.runtime, { flushWorkspace() {}, getTargetById: () => stage, getTargetForStage: () => stage });
  store = createTestStore({ vm });
  let names: string[] = [];
  edit = (name) => {
    // Comes before the dispatch, because #follow ignores a store whose edited target is not yet
    // that of the runtime.
    vm.editingTarget = { id: name };
    const entries = ["stage", ...names].map((id) => ({ id, name: id, isStage: id === "stage" }));
    store.dispatch(updateTargets(entries as TargetEntry[], name));
  };
  load = (...loaded) => {
    names = loaded;
    edit(loaded[0]);
  };
  windows = open();
  load("a", "b", "c");
});

test("a target is shown in the window that it has, else in the active one, else in a new one", () => {
  expect(shown()).toBe("[a]");
  windows.openEditorForTarget("b");
  expect(shown()).toBe("[b]");
  windows.toggleLock(idOf("b"));
  windows.openEditorForTarget("c");
  expect(shown()).toBe("b [c]");
  windows.openEditorForTarget("b");
  expect(shown()).toBe("[b] c");
  // Others than the windows choose as well.
  edit("a");
  // The window of c is not locked, but only the active one may be reused. That is b, which is
  // locked, so a gets a third window.
  expect(shown()).toBe("b c [a]");
  edit("c");
  expect(shown()).toBe("b [c] a");
});

test("the window that was used last takes the place of a closed one, and none outlives its target", () => {
  for (const next of ["b", "c"]) {
    windows.toggleLock(idOf(next === "b" ? "a" : "b"));
    windows.openEditorForTarget(next);
  }
  // Activation gives a the highest zIndex, above c and b. With a closed, c has the highest one
  // left.
  windows.activate(idOf("a"));
  windows.close(idOf("a"));
  expect(shown()).toBe("b [c]");
  load("b");
  expect(shown()).toBe("[b]");
  store.dispatch(activateTab(COSTUMES_TAB_INDEX));
  windows.close(idOf("b"));
  expect(shown()).toBe("");
  windows.openEditorForTarget("b");
  expect(shown()).toBe("[b]");
  expect(windows.getDesk().windows[0]!.activeTabIndex).toBe(BLOCKS_TAB_INDEX);
  windows.close(idOf("b"));
  // The edited target is still b, so its id alone would open nothing. Only the return of customUI
  // from false to true makes #follow open a window again.
  for (const isInWindows of [false, true]) store.dispatch(setCustomUI(isInWindows));
  expect(shown()).toBe("[b]");
});

test("windows keep their places while the editor is opened every week, also when nobody moves them", () => {
  const DAY = 24 * 60 * 60 * 1000;
  vi.useFakeTimers({ toFake: ["Date"] });
  const stageAfter = (days: number) => {
    vi.setSystemTime(Date.now() + days * DAY);
    const { minimized, places } = open().getDesk();
    return [places[STAGE]!.x, minimized];
  };
  const first = windows.getDesk().places[STAGE]!;
  windows.setPlace(STAGE, { ...first, x: 33 });
  windows.minimize(STAGE);
  // The second look comes ten days after the change but five after the last start. As eight days
  // without a start are too long below, it is the start in between that keeps the states.
  expect([stageAfter(5), stageAfter(5)]).toEqual([
    [33, [STAGE]],
    [33, [STAGE]],
  ]);
  expect(stageAfter(8)).toEqual([first.x, []]);
  // What has been forgotten does not come back with the next change.
  windows = open();
  // Only the place is set here, so the stage must not be minimized again by what was stored
  // before.
  windows.setPlace(STAGE, { ...first, x: 44 });
  expect(stageAfter(1)).toEqual([44, []]);
  vi.useRealTimers();
});

test("sprites that were moved out of full screen are not back in it with the next start", () => {
  windows.toggleFullScreen(SPRITES);
  expect(open().getDesk().isSpritesFullPage).toBe(true);
  windows.setPlace(SPRITES, { ...windows.getDesk().places[SPRITES], ...windows.getOwnSize(SPRITES) });
  expect(open().getDesk().isSpritesFullPage).toBe(false);
});

test("what was moved in one editor stays there when something else is moved in another one", () => {
  // Opened before the stage is moved, so it still holds the old place of the stage when it stores
  // that of the sprites.
  const other = open();
  const moved = { x: 300, y: 100, width: 484, height: 434 };
  const sprites = { x: 100, y: 200, width: 484, height: 300 };
  windows.setPlace(STAGE, moved);
  other.setPlace(SPRITES, sprites);
  expect(open().getDesk().places).toMatchObject({ [STAGE]: moved, [SPRITES]: sprites });
});
