/*
 * Starts the built-in add-ons that are on and keeps them in step with the page. On loading it
 * requests the translations, sets the body classes, listens for changed settings and then starts
 * one runner per enabled add-on, in manifest order. Runners stay in one list, also when switched
 * off, and later changes, remounts and reruns go through it. The global addonAPI offers these
 * functions to the page.
 */
import type { AddonModule } from "../api.ts";
import { addonCode, builtinAddonManifests } from "../catalogue.ts";
import { addonSettingsStore } from "../settings-store.ts";
import { runPendingChecks } from "../tab/element-waits.ts";
import { REMOUNT_ACTIONS, stateBridge } from "../tab/state-bridge.ts";
import { loadTranslations } from "./messages.ts";
import { AddonRunner } from "./runner.ts";
import { updateAllUserstyles } from "./styles.ts";

/** Every add-on that was started in this page, in order. */
const instances: AddonRunner[] = [];

const findRunner = (id: string) => instances.find((runner) => runner.id === id);

function runAddon(id: string): void {
  const load = addonCode[id] as (() => Promise<AddonModule>) | undefined;
  if (!load) return;
  const runner = new AddonRunner({ id, manifest: builtinAddonManifests[id]!, load, store: addonSettingsStore });
  // Listed before it runs, so that a settings change during loading already finds it.
  instances.push(runner);
  // Not awaited: the next add-on starts meanwhile, and a failure is reported by the runner it
  // belongs to.
  runner.run().catch((error) => runner.reportFailure(error));
}

// Marks on the body

function updateBodyClasses(): void {
  const { mode, stageSize } = stateBridge.state.zorbelGui;
  const { isFullScreen, isPlayerOnly } = mode;
  const { classList } = document.body;
  classList.toggle("za-small-stage", stageSize.stageSize === "small" && !isFullScreen && !isPlayerOnly);
  // The player in full screen keeps this class, whereas full screen rules out the one for the
  // small stage.
  classList.toggle("za-body-editor", !isPlayerOnly || isFullScreen);
}

// After parts of the interface were mounted anew

const pruneDisconnectedSeenElements = () => {
  for (const { tab } of instances) tab.pruneSeenElements({ disconnectedOnly: true });
};

/** Lets add-ons find their places again. The made-up actions reach only them, never the store. */
function refreshAfterDomRemount(): void {
  pruneDisconnectedSeenElements();
  requestAnimationFrame(() => {
    // Pruned once more, since further elements may have left the page before this frame.
    pruneDisconnectedSeenElements();
    const { state } = stateBridge;
    const meta = { synthetic: true, reason: "addon-dom-remount" } as const;
    // Both states are the same object, so a listener that compares them sees no change and has to
    // go by the action's type.
    for (const type of REMOUNT_ACTIONS) stateBridge.send({ action: { type, meta }, prev: state, next: state });
    runPendingChecks();
  });
}

/** Add-ons whose scripts are not run again, and whose elements stay. */
const _rerunExclude = new Set(Object.keys(builtinAddonManifests).filter((id) => builtinAddonManifests[id]!.runsOnce));

function cleanupAllAddonInjectedDOM(): void {
  for (const element of document.querySelectorAll<HTMLElement>("[data-za-id]")) {
    const id = element.dataset.zaId!;
    // The id is searched as a substring, so any element whose id contains that of an excluded
    // add-on stays.
    const stays = [..._rerunExclude].some((addon) => id.includes(addon) || element.classList.contains(`za-${addon}`));
    // Direct children of the body stay as well.
    if (!stays && element.parentNode !== document.body) element.remove();
  }
}

function rerunAllUserscripts(): void {
  cleanupAllAddonInjectedDOM();
  for (const runner of instances) {
    if (_rerunExclude.has(runner.id) || runner.isDisabled) continue;
    try {
      // Caught one by one, so that an add-on that throws does not keep the following ones from
      // running.
      runner.rerunUserscripts();
    } catch (error) {
      console.error("Error while rerunning addon userscripts", error);
    }
  }
}

/** A page global. The editor calls `refreshAfterDomRemount`; the rest is for add-ons and for a look from the console. */
export const addonAPI = {
  resetAllSeenElements() {
    for (const { tab } of instances) tab.resetSeenElements();
  },
  pruneDisconnectedSeenElements,
  refreshAfterDomRemount,
  _rerunExclude,
  // Changes the very set that cleanup and rerun read, so it counts from the next rerun on.
  addToRerunExclude: (id: string) => void _rerunExclude.add(id),
  removeFromRerunExclude: (id: string) => void _rerunExclude.delete(id),
  cleanupAllAddonInjectedDOM,
  rerunAllUserscripts,
  isAddonLoaded(id: string) {
    const runner = findRunner(id);
    if (!runner) return { loaded: false, loading: false, disabled: false, exists: false };
    // Loaded means no more than that loading is over; a disabled add-on can be loaded too.
    return { loaded: !runner.loading, loading: runner.loading, disabled: runner.isDisabled, exists: true };
  },
};

// The start

loadTranslations(stateBridge.state.locales.locale);
stateBridge.on(
  ["zorbel-gui/StageSize/SET_STAGE_SIZE", "zorbel-gui/mode/SET_FULL_SCREEN", "zorbel-gui/mode/SET_PLAYER"],
  updateBodyClasses,
);
// The listener hears later actions only, so the first state is applied by hand.
updateBodyClasses();

addonSettingsStore.addEventListener("addon-changed", ({ detail: { addonId, dynamicDisable, dynamicEnable } }) => {
  // Changes to add-ons that are not built in end here.
  if (!Object.hasOwn(builtinAddonManifests, addonId)) return;
  const runner = findRunner(addonId);
  // Sheets of others may depend on it as well.
  if (runner) runner.settingsChanged();
  else updateAllUserstyles();
  if (dynamicEnable && runner) runner.dynamicEnable();
  else if (dynamicEnable) runAddon(addonId);
  else if (dynamicDisable) runner?.dynamicDisable();
});

// Comes after the listener is in place.
for (const id of Object.keys(builtinAddonManifests)) {
  if (addonSettingsStore.getAddonEnabled(id)) runAddon(id);
}

Object.assign(globalThis, { addonAPI });
