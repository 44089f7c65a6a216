// @vitest-environment jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { setFramerateState } from "../../../reducers/pq.ts";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { AdvancedSettingsModal } from "./settings-modal.tsx";

afterEach(() => vi.unstubAllGlobals());

it("takes a rate of one's own from the help, which opens as soon as the setting is on", async () => {
  const vm = Object.assign(createFakeVm(), { setFramerate: (rate: number) => store.dispatch(setFramerateState(rate)) });
  const store = createTestStore({ vm });
  const page = render(<AdvancedSettingsModal />, store);
  const rate = () => store.getState().zorbelGui.pq.framerate;
  const row = document.querySelector<HTMLInputElement>("input[type=checkbox]")!;
  const link = () =>
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.includes("other than 30"));
  expect(link()).toBeUndefined();
  click(row);
  expect(rate()).toBe(60);

  for (const [answer, result] of [
    ["45 fps", 45],
    ["fast", 45],
    [null, 45],
    ["0", 0],
  ] as const) {
    vi.stubGlobal("prompt", async () => answer);
    await act(async () => link()!.click());
    expect(rate()).toBe(result);
  }
  expect(row.checked).toBe(true);
  click(row);
  expect(rate()).toBe(30);
  page.unmount();
});
