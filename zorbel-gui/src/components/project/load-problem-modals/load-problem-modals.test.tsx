// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { VMListenerHOC } from "../../../containers/root/vm-listener-hoc.tsx";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { Dialogs } from "../../gui/dialogs.tsx";
import { formatProjectError } from "./invalid-project-modal.tsx";
import { describePlatform } from "./unknown-platform-modal.tsx";

// Replaced by an empty component, so the dialogs can be rendered without the real manager and what
// it needs.
vi.mock("../../../containers/project/restore-points/restore-point-manager.tsx", () => ({
  RestorePointManager: () => null,
}));
// `openPage` installs fake timers, which would otherwise carry over to the next test.
afterEach(() => vi.useRealTimers());

function openPage() {
  // Must come before the render, so that timers started on mount are fake as well.
  vi.useFakeTimers();
  const vm = Object.assign(createFakeVm(), { postIOData() {}, emitTargetsUpdate() {} });
  const store = createTestStore({ vm });
  const Page = VMListenerHOC(Dialogs);
  return { page: render(<Page />, store), store, vm };
}

// The first test: afterwards the dialog is loaded.
it("lets a load go on when the warning is closed before the dialog itself has come", () => {
  const { page, vm } = openPage();
  const load = vi.fn();
  act(() => vm.runtime.emit("PLATFORM_MISMATCH", { name: "One" }, load));
  // The import is not awaited, so after 300 ms the dialog still holds its status placeholder, and
  // it is this one that gets closed.
  act(() => vi.advanceTimersByTime(300));
  expect(document.querySelector("[role=dialog] [role=status]")).not.toBeNull();
  click(document.querySelector("[role=dialog] [role=button]")!);
  expect(load).toHaveBeenCalledOnce();
  page.unmount();
});

it("lets every load go on that waits for the warning, once it could be read", async () => {
  const { page, store, vm } = openPage();
  const loads = [vi.fn(), vi.fn()];
  act(() => vm.runtime.emit("PLATFORM_MISMATCH", { name: "One" }, loads[0]));
  act(() => vm.runtime.emit("PLATFORM_MISMATCH", { name: "Two" }, loads[1]));
  await act(() => vi.dynamicImportSettled());
  const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "I understand")!;
  // The button takes effect after a full second: the click at 990 ms releases nothing, the one at
  // 1000 ms releases both loads.
  act(() => vi.advanceTimersByTime(990));
  click(button);
  expect(loads.map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  act(() => vi.advanceTimersByTime(10));
  click(button);
  expect(loads.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect(store.getState().zorbelGui.modals.unknownPlatformModal).toBe(false);
  page.unmount();
});

// Covers both parts, each part alone, and the fallback "(?)" for a name that is no string and for
// no platform at all.
it.each([
  [{ name: "X", url: "Y" }, "X (Y)"],
  [{ name: "X", url: "" }, "X"],
  [{ url: "Y" }, "Y"],
  [{ name: 5 }, "(?)"],
  [null, "(?)"],
])("describes the platform %j", (platform, description) => {
  expect(describePlatform(platform)).toBe(description);
});

it("ends every report with where it comes from", () => {
  for (const error of [new Error("validationError"), "text", null]) {
    // The dot matches no line break and `$` without the m flag means the end of the text, so the
    // browser line has to be the last. Null and a plain string show that no Error object is
    // needed.
    expect(formatProjectError(error)).toMatch(/\n\n---\n\nURL: .+\nUser-Agent: .+$/);
  }
});
