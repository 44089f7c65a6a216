// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it } from "vitest";
import { showStandardAlert } from "../../reducers/alerts.ts";
import { setFullScreen } from "../../reducers/mode.ts";
import { setRestore } from "../../reducers/restore-deletion.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { VMListenerHOC } from "./vm-listener-hoc.tsx";

/**
 * Mounts the wrapper around a component that draws nothing. The fake machine gets empty versions
 * of the two methods that the effects may call, and the tests send its events by hand.
 */
function listen() {
  const vm = Object.assign(createFakeVm(), { postIOData() {}, emitTargetsUpdate() {} });
  const store = createTestStore({ vm });
  const Page = VMListenerHOC(() => null);
  return { vm, store, page: render(<Page />, store) };
}

// The order matters: nothing clears the mark in between, so the event that must be ignored has to
// come before the one that counts. Both arrive in full screen and differ only in their origin.
it("counts edits that end while the project is presented as work, but not what the player does", () => {
  const { vm, store, page } = listen();
  act(() => store.dispatch(setFullScreen(true)));
  act(() => void vm.emit("PROJECT_CHANGED", "stage"));
  expect(store.getState().zorbelGui.projectChanged).toBe(false);
  act(() => void vm.emit("PROJECT_CHANGED", "editor"));
  expect(store.getState().zorbelGui.projectChanged).toBe(true);
  page.unmount();
});

// Both leftovers are put into the store first; otherwise the empty values at the end would prove
// nothing.
it("offers nothing of the project before for restoring or downloading", () => {
  const { vm, store, page } = listen();
  store.dispatch(setRestore({ restoreFun: () => {}, deletedItem: "Costume" }));
  store.dispatch(showStandardAlert("savingError"));
  act(() => void vm.emit("PROJECT_LOADED"));
  expect(store.getState().zorbelGui.restoreDeletion).toEqual({ restoreFun: null, deletedItem: "" });
  expect(store.getState().zorbelGui.alerts.alertsList).toEqual([]);
  page.unmount();
});
