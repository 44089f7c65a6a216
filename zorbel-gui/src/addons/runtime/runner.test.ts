// @vitest-environment fresh-jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { setPlayer } from "../../reducers/mode.ts";
import { createTestStore } from "../../testing/store.ts";
import type { AddonPublicAPI, AddonResources } from "../api.ts";
import type { AddonManifest } from "../manifest.ts";
import { AddonSettingsStore } from "../settings-store.ts";
import { addonMessagesEn } from "./messages.ts";
import { AddonRunner } from "./runner.ts";

let app: ReturnType<typeof createTestStore>;
beforeEach(() => {
  app = createTestStore();
});

/**
 * The cast is needed because `type` in the bare literal would widen to any string. The default
 * "plain" decides which conditions hold at the start.
 */
const settings = [
  { id: "look", name: "", type: "string", default: "plain", dynamic: true },
] as AddonManifest["settings"];

/**
 * The store knows this one add-on and no other, and what is in `more` wins over the values given
 * here. `load` hands out the given resources without importing anything.
 */
function create(id: string, more: Partial<AddonManifest>, resources: AddonResources) {
  const manifest = { name: id, description: "", tags: [], enabledByDefault: true, settings, ...more };
  const store = new AddonSettingsStore({ [id]: manifest });
  return { store, runner: new AddonRunner({ id, manifest, store, load: async () => ({ resources }) }) };
}

/**
 * In page order. The container and its sheets belong to the styles module and outlive a test:
 * "all" from the first test is still there in the third, which therefore checks with `toContain`.
 */
const sheets = () => [...document.querySelectorAll(".addons-styles > style")].map(({ textContent }) => textContent);

test("scripts and styles apply while their conditions hold and the add-on is on", async () => {
  const ran: string[] = [];
  const { runner, store } = create(
    "dress",
    {
      userscripts: [{ url: "a" }, { url: "b", if: { settings: { look: ["fancy", "wild"] } } }],
      userstyles: [{ url: "plain.css", if: { settings: { look: "plain" } } }, { url: "all.css" }],
    },
    { a: () => ran.push("a"), b: () => ran.push("b"), "plain.css": "plain", "all.css": [["shared", "all"]] },
  );
  const { self, settings } = runner.publicAPI.addon;
  const events: unknown[] = [];
  // Counting inside the listener shows that the sheets have already been swapped when the event
  // arrives.
  for (const type of ["disabled", "reenabled"]) self.addEventListener(type, () => events.push([type, sheets().length]));
  const look = () => document.documentElement.style.getPropertyValue("--dress-look");
  settings.addEventListener("change", () => events.push([look(), settings.get("look")]));
  await runner.run();
  expect(ran).toEqual(["a"]);
  expect(sheets()).toEqual(["plain", "all"]);
  // The runner does not listen to the store, so the page follows only once `settingsChanged` is
  // called.
  store.setAddonSetting("dress", "look", "wild");
  runner.settingsChanged();
  expect(sheets()).toEqual(["all"]);
  runner.dynamicDisable();
  expect(sheets()).toEqual([".addons-display-none-dress{display:none !important;}"]);
  runner.dynamicEnable();
  // Conditions are asked anew here: with "wild", b runs too, after the second run of a.
  runner.rerunUserscripts();
  expect(ran).toEqual(["a", "a", "b"]);
  // One sheet both times: the hiding one while the add-on is off, then "all", since "plain" no
  // longer fits the setting.
  expect(events).toEqual([
    ["wild", "wild"],
    ["disabled", 1],
    ["reenabled", 1],
  ]);
});

test("what is for the editor waits until the player is left, and takes notice that it was switched off", async () => {
  app.dispatch(setPlayer(true));
  const script = vi.fn();
  const more = { editorOnly: true, dynamicDisable: true, userscripts: [{ url: "a" }] };
  const { runner, store } = create("late", more, { a: script });
  const end = runner.run();
  // Has no effect, as `loading` is still true. What disables the add-on later is the switch in the
  // store, which `run` reads at its end.
  runner.dynamicDisable();
  store.setAddonEnabled("late", false);
  await new Promise((resolve) => setTimeout(resolve));
  expect(script).not.toHaveBeenCalled();
  app.dispatch(setPlayer(false));
  await end;
  // The script was called once all the same, because `run` looks at the switch after the scripts.
  expect([script.mock.calls.length, runner.isDisabled]).toEqual([1, true]);
});

test("a script that throws keeps the later ones from running, and the add-on can still be switched off", async () => {
  const later = vi.fn();
  const fail = () => {
    throw new Error("no");
  };
  const more = { userscripts: [{ url: "a" }, { url: "b" }], userstyles: [{ url: "c" }] };
  const { runner } = create("bad", more, { a: fail, b: later, c: "bad style" });
  // The error is thrown synchronously, so it leaves the loop over the scripts and rejects `run`. A
  // promise that a script returns and that rejects would only be logged.
  await expect(runner.run()).rejects.toThrow("no");
  expect(later).not.toHaveBeenCalled();
  expect(sheets()).toContain("bad style");
  // This relies on `loading` becoming false even after a failure; while it is true, switching off
  // is ignored.
  runner.dynamicDisable();
  expect(sheets()).not.toContain("bad style");
});

test("texts and resources are looked up by name", async () => {
  // Added to the very object that the English table holds, so the lookups find them without any
  // file being read.
  Object.assign(addonMessagesEn, {
    "words/less": "{a} < b",
    "words/count": "{n, plural, other {# & more}}",
    "_general/blocks/flag": "flag",
  });
  let api!: AddonPublicAPI;
  const script = (given: AddonPublicAPI) => {
    api = given;
  };
  const { runner } = create("words", { userscripts: [{ url: "a" }] }, { a: script, "icon.svg": "data:," });
  await runner.run();
  const { addon, msg, safeMsg } = api;
  // Only the text of the message is escaped: its "<" becomes "&#60;", while the value "<" goes in
  // as given. A leading slash makes the rest the whole key, and a key without a text comes back in
  // full.
  expect([
    safeMsg("less", { a: "<" }),
    safeMsg("count", { n: 5 }),
    msg("less", { a: 1 }),
    msg("/_general/blocks/flag"),
    msg("none"),
  ]).toEqual(["< &#60; b", "5 &#38; more", "1 < b", "flag", "words/none"]);
  expect(addon.self.getResource("/icon.svg")).toBe("data:,");
  // There is a resource "a", but it is a function, and only strings are given out.
  expect(() => addon.self.getResource("/a")).toThrow("Unknown asset: /a");
  expect(() => addon.settings.get("none")).toThrow("Unknown setting: none");
});
