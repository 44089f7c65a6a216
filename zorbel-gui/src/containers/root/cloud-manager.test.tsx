// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { EditorProps } from "../../lib/editor-props.ts";
import { setUsername } from "../../reducers/pq.ts";
import { manualUpdateProject } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { CloudManagerHOC } from "./cloud-manager-hoc.tsx";

/**
 * Replaces the browser's socket. It counts as open from the start, but its handlers run only when
 * a test calls them.
 */
class FakeSocket {
  /**
   * The stub hides the real class with its constants, so code that reads WebSocket.OPEN finds the
   * value here.
   */
  static readonly OPEN = 1;
  static opened: FakeSocket[] = [];
  readyState = 1;
  readonly lines: { user: string; method: string; name?: string }[] = [];
  onopen = () => {};
  onclose = (_event: { code: number }) => {};
  constructor(readonly address: string) {
    FakeSocket.opened.push(this);
  }
  send(line: string) {
    this.lines.push(JSON.parse(line));
  }
  close() {
    // 3 is the standard's CLOSED state, which drops the socket from open() while it stays in
    // opened.
    this.readyState = 3;
  }
}
const open = () => FakeSocket.opened.filter(({ readyState }) => readyState === 1);

let page: ReturnType<typeof render> | undefined;
let store: AppStore;
let cloudVariables: string[];

function createVm() {
  const vm = createFakeVm();
  // hasCloudData looks at cloudVariables when called, so a test can change the variables without
  // building another vm.
  return Object.assign(vm, {
    runtime: Object.assign(vm.runtime, { hasCloudData: () => cloudVariables.length > 0 }),
    setCloudProvider: vi.fn(),
    postIOData: vi.fn(),
  });
}
let vm: ReturnType<typeof createVm>;
const setCloudVariables = (names: string[]) => {
  // Set before the event, so that listeners and hasCloudData agree.
  cloudVariables = names;
  act(() => void vm.emit("HAS_CLOUD_DATA_UPDATE", names.length > 0));
};

const Editor = CloudManagerHOC(() => null);
const owner: EditorProps = { canSave: true, cloudHost: "wss://cloud.example", hasCloudPermission: true };

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("WebSocket", FakeSocket);
  // The static list outlives a test and has to be emptied.
  FakeSocket.opened = [];
  cloudVariables = ["☁ a"];
  vm = createVm();
  // A throwaway store supplies the default slices, of which only the fields that matter here are
  // overridden.
  const { projectState, pq } = createTestStore().getState().zorbelGui;
  store = createTestStore({
    vm,
    pq: { ...pq, username: "Ada" },
    projectState: { ...projectState, loadingState: "SHOWING_WITH_ID", projectId: "42" },
  });
});
afterEach(() => {
  // Unmounting comes first, so the cleanup still runs against the fake socket and timers.
  page?.unmount();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it("joins when the project gets its first cloud variable, and leaves with the last one", () => {
  cloudVariables = [];
  page = render(<Editor {...owner} />, store);
  expect(open()).toEqual([]);
  setCloudVariables(["☁ a"]);
  expect(open()).toMatchObject([{ address: "wss://cloud.example" }]);
  expect(store.getState().zorbelGui.alerts.alertsList).toMatchObject([{ alertId: "cloudInfo" }]);
  // Saving is no reason to leave.
  act(() => store.dispatch(manualUpdateProject()));
  // Saving leaves the showing state, which ends the effect that joins but not the one that leaves.
  expect(open()).toHaveLength(1);
  setCloudVariables([]);
  expect(open()).toEqual([]);
  expect(vm.setCloudProvider).toHaveBeenLastCalledWith(null);
});

it("comes back under another name, when the server refuses the first", () => {
  page = render(<Editor {...owner} />, store);
  act(() => open()[0]!.onclose({ code: 4002 }));
  const { modals, pq } = store.getState().zorbelGui;
  expect([modals.usernameModal, pq.usernameInvalid]).toEqual([true, true]);
  // A new name makes a new room, so the manager leaves the old one and joins again: two sockets in
  // all.
  act(() => store.dispatch(setUsername("Bo")));
  expect(FakeSocket.opened).toHaveLength(2);
  open()[0]!.onopen();
  expect(open()[0]!.lines).toMatchObject([{ method: "handshake", user: "Bo" }]);
});

it.each<[string, EditorProps]>([
  ["without a server", { cloudHost: undefined }],
  ["without permission", { hasCloudPermission: false }],
  ["after someone could have changed the project", { canSave: false }],
])("stays alone %s", (_why, change) => {
  // Each row overrides one property of an otherwise admitted owner. The canSave row also relies on
  // the default state counting the editor as already entered.
  page = render(<Editor {...owner} {...change} />, store);
  expect(open()).toEqual([]);
});
