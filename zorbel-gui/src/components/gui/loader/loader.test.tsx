// @vitest-environment fresh-jsdom
import { expect, it, vi } from "vitest";
import { isDialogOpen } from "#runtime/util/element.ts";
import { render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { Loader } from "./loader.tsx";

// Both rows go through the same steps. Only the words differ, by whether the loading state is one
// with an ID.
it.each([
  ["LOADING_VM_FILE_UPLOAD", "Loading assets (3/12) …"],
  ["LOADING_VM_WITH_ID", "Downloading assets (3/12) …"],
])("shows how far loading has come, until the project is there (%s)", async (loadingState, text) => {
  const vm = createFakeVm();
  // The loader reads these counts as it mounts; 0 of 0 gives an empty bar and the sentence without
  // numbers.
  const runtime = Object.assign(vm.runtime, {
    finishedAssetRequests: 0,
    totalAssetRequests: 0,
    resetProgress: vi.fn(),
  });
  const page = render(<Loader />, createTestStore({ vm, projectState: { loadingState } }));
  const bar = document.querySelector<HTMLElement>('[class^="loader_bar_"]')!;
  const shown = () => [bar.style.width, document.querySelector('[class^="loader_status_"]')!.textContent];
  expect(shown()).toEqual(["0px", "Loading project …"]);
  vm.emit("ASSET_PROGRESS", 3, 12);
  // Nothing to count was shown before, so this report need not wait: 3 of 12 is 25%.
  expect(shown()).toEqual(["25%", text]);
  // The one that is left out at first shows as well, though nothing follows.
  vm.emit("ASSET_PROGRESS", 6, 12);
  // 6 of 12 comes too soon after the last one and is drawn by a timer.
  await vi.waitFor(() => expect(shown()[0]).toBe("50%"));
  // A complete count is drawn at once, however soon it comes.
  vm.emit("ASSET_PROGRESS", 12, 12);
  const last = shown();
  expect(last[0]).toBe("100%");

  runtime.emit("PROJECT_LOADED");
  // Would empty the bar if progress were still followed.
  vm.emit("ASSET_PROGRESS", 0, 0);
  runtime.emit("PROJECT_LOADED");
  expect(shown()).toEqual(last);
  expect(runtime.resetProgress).toHaveBeenCalledOnce();
  page.unmount();
});

it("keeps the keys from what is behind it", () => {
  const vm = createFakeVm();
  Object.assign(vm.runtime, { finishedAssetRequests: 0, totalAssetRequests: 0 });
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  const page = render(<Loader isFullScreen />, createTestStore({ vm }));
  const box = document.activeElement!;
  const tab = new KeyboardEvent("keydown", { key: "Tab", bubbles: true, cancelable: true });
  // dispatchEvent gives false when a listener has prevented the default, so the last value shows
  // that Tab was held back.
  expect([isDialogOpen(), box === field, box.dispatchEvent(tab)]).toEqual([true, false, false]);
  page.unmount();
  expect([isDialogOpen(), document.activeElement]).toEqual([false, field]);
});
