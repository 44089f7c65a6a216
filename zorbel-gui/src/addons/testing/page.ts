/*
 * Starts the editor with the add-ons and settings that the address names, and puts a promise of
 * its parts on the global object, where a test picks them up. The order of the steps counts:
 * probes are registered before the ids are checked, and settings are in place before the add-ons
 * start. The wrapped console notes which add-ons have failed, so that the last wait does not hang
 * on them.
 */
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { addonCode } from "../catalogue.ts";
import type { StoredSettings } from "../settings-store.ts";
import { showEditor } from "./editor.tsx";
import type { EditorParts } from "./open-editor.ts";
import { addProbes, probes, told } from "./probes.ts";

const settings: Record<string, StoredSettings> = JSON.parse(new URLSearchParams(location.search).get("settings")!);

// The engine catches what add-ons throw. Here it counts as an error of the page.
const failed = new Set<string>();
const { error } = console;
// "The add-on hello has failed" gives the id "hello", and the second value goes to reportError as
// an uncaught error of the page. Other messages are only printed.
console.error = (...values) => {
  error(...values);
  const [, id] = /^The add-on (\S+) has failed/.exec(String(values[0])) ?? [];
  if (!id) return;
  failed.add(id);
  reportError(values[1]);
};

async function start(): Promise<EditorParts> {
  addProbes(probes);
  for (const id of Object.keys(settings)) if (!addonCode[id]) throw new Error(`There is no code of an add-on "${id}".`);
  await showEditor();
  const { addonSettingsStore } = await import("../settings-store.ts");
  for (const [id, values] of Object.entries(settings)) {
    for (const [setting, value] of Object.entries(values)) addonSettingsStore.setAddonSetting(id, setting, value);
  }
  const { startAddons } = await import("../bridge.ts");
  await startAddons({ reload: () => told.push("reload") });
  const { addonAPI } = await import("../runtime/index.ts");
  while (Object.keys(settings).some((id) => addonAPI.isAddonLoaded(id).loading && !failed.has(id))) {
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
  const store = AddonHooks.appStateStore!;
  return { vm: store.getState().zorbelGui.vm, store, hooks: AddonHooks };
}

/** What the tests of add-ons reach of their page. */
const testPage = {
  started: start(),
  told,
  async change(id: string, values: StoredSettings): Promise<void> {
    const { addonSettingsStore } = await import("../settings-store.ts");
    // Stored values that are not named here are kept.
    addonSettingsStore.setStore({ [id]: { ...addonSettingsStore.getAddonStorage(id), ...values } });
  },
};
export type TestPage = typeof testPage;

Object.assign(globalThis, { testPage });
