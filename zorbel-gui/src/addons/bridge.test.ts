// @vitest-environment fresh-jsdom
import { expect, test, vi } from "vitest";
import { createTestStore } from "../testing/store.ts";

test("a change in the settings window waits for an editor that is still opening its project", async () => {
  history.replaceState(null, "", "?addons=");
  const channels: Record<string, { onmessage?: (event: { data: unknown }) => void }> = {};
  // A plain function, since it is called with `new` and an arrow function cannot be. `this` is the
  // new channel, kept by name so that the test can post to it.
  const open = function (this: object, name: string) {
    channels[name] = this;
  };
  // Must precede the imports, because channels.ts opens its channels as soon as it is loaded.
  vi.stubGlobal("BroadcastChannel", open);
  createTestStore();
  const [{ startAddons }, { addonSettingsStore }, { buildId }] = await Promise.all([
    import("./bridge.ts"),
    import("./settings-store.ts"),
    import("./build-id.ts"),
  ]);
  const heard: unknown[] = [];
  addonSettingsStore.addEventListener("addon-changed", ({ detail }) => {
    // Notes whether the add-on runtime was already there when the change was heard.
    heard.push([detail.addonId, "addonAPI" in globalThis]);
  });
  let endOpening = () => {};
  const ready = new Promise<void>((resolve) => {
    endOpening = resolve;
  });
  const started = startAddons({ reload: () => {}, ready });
  // Arrives before the opening has ended, so it has to be held back and not lost.
  channels["addons-change"]!.onmessage!({ data: { version: buildId, store: { pause: { enabled: false, any: 1 } } } });
  endOpening();
  await started;
  await vi.waitFor(() => expect(heard).toEqual([["pause", true]]));
});
