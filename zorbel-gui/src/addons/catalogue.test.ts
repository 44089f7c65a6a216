/*
 * Checks the built-in records against the run order and against the settings store itself. A trial
 * store takes each condition, default and preset, and what it throws is gathered as text, so that
 * one run shows the problems of the whole catalogue.
 */
import { expect, it } from "vitest";
import { builtinAddonManifests as manifests } from "./catalogue.ts";
import type { AddonCondition } from "./manifest.ts";
import { runOrder } from "./run-order.ts";
import { AddonSettingsStore } from "./settings-store.ts";

it("has a record for each addon of the run order", () => {
  // Only the beginning is compared, as records outside the run order follow after it.
  expect(Object.keys(manifests).slice(0, runOrder.length)).toEqual(runOrder);
});

it("has records that hold together", () => {
  const problems: string[] = [];
  const store = new AddonSettingsStore(manifests);
  const attempt = (what: string, work: () => void) => {
    try {
      work();
    } catch (error) {
      problems.push(`${what}: ${(error as Error).message}`);
    }
  };
  const unique = (what: string, entries: { id: string }[] = []) => {
    // The ids a, b, a make a set of two for three entries, which is reported.
    if (new Set(entries.map(({ id }) => id)).size < entries.length) problems.push(`${what} has an id twice`);
  };
  for (const [id, { info, settings = [], presets = [], userscripts = [], userstyles = [] }] of Object.entries(
    manifests,
  )) {
    for (const list of [info, settings, presets]) unique(id, list);
    const conditions: (AddonCondition | undefined)[] = [...settings, ...userscripts, ...userstyles].map(
      (row) => row.if,
    );
    for (const condition of conditions) attempt(`${id}, a condition`, () => store.evaluateCondition(id, condition));
    for (const setting of settings) {
      if (setting.type === "select") unique(`${id}, ${setting.id}`, setting.potentialValues);
      // A default has to be a value that the store would also accept from the user.
      attempt(`${id}, default of ${setting.id}`, () => store.setAddonSetting(id, setting.id, setting.default));
    }
    for (const preset of presets) attempt(`${id}, ${preset.id}`, () => store.applyAddonPreset(id, preset.id));
  }
  expect(problems).toEqual([]);
});
