// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { ExtensionDebugService } from "#runtime/debug/extension-debug.ts";
import { setFramerateState } from "../../../reducers/pq.ts";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { AdvancedSettingsModal, KelvraSettingsModal } from "./settings-modal.tsx";

// The stubbed prompt, debug service and socket are globals, so without this one test's stubs would
// still be in place for the next.
afterEach(() => vi.unstubAllGlobals());

it("takes a rate of one's own from the help, which opens as soon as the setting is on", async () => {
  // The arrow looks up `store` only when it is called, so it may name the constant that is
  // declared after it. As the real rows do, the test changes the rate through the vm and reads it
  // from the store.
  const vm = Object.assign(createFakeVm(), { setFramerate: (rate: number) => store.dispatch(setFramerateState(rate)) });
  const store = createTestStore({ vm });
  const page = render(<AdvancedSettingsModal />, store);
  const rate = () => store.getState().zorbelGui.pq.framerate;
  const row = document.querySelector<HTMLInputElement>("input[type=checkbox]")!;
  // Searched afresh at each call, because the link is not in the document until the help has
  // opened.
  const link = () =>
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.includes("other than 30"));
  expect(link()).toBeUndefined();
  click(row);
  expect(rate()).toBe(60);

  // The rows build on one another. "45 fps" is read as 45, "fast" and a cancelled question leave
  // that 45 alone, and "0" is a finite number and is taken.
  for (const [answer, result] of [
    ["45 fps", 45],
    ["fast", 45],
    [null, 45],
    ["0", 0],
  ] as const) {
    vi.stubGlobal("prompt", async () => answer);
    // The handler awaits the answer, so act has to be awaited as well; otherwise the rate would be
    // read before it is set.
    await act(async () => link()!.click());
    expect(rate()).toBe(result);
  }
  expect(row.checked).toBe(true);
  // The rate is 0 here, which still counts as on, so this click switches off and gives 30.
  click(row);
  expect(rate()).toBe(30);
  page.unmount();
});

it("goes on saying that no code editor could be reached, after the end of the connection too", () => {
  const service = new ExtensionDebugService();
  vi.stubGlobal("ZorbelExtensionDebug", service);
  vi.stubGlobal(
    "WebSocket",
    class {
      static OPEN = 1;
    },
  );
  const page = render(<KelvraSettingsModal />);
  service.connect();
  act(() => {
    // A browser reports an error first and the close after it. The close must not replace the
    // message about the failure.
    service.ws!.onerror!(new Event("error"));
    service.ws!.onclose!({} as CloseEvent);
  });
  expect(document.querySelector('[role="status"]')!.textContent).toBe("Connection failed (server not available)");
  page.unmount();
});
