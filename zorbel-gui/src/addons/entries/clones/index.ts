/*
 * Builds one counter element and keeps it in step with the runtime's number of clones. A regular
 * look redraws it when the number differs from the one last drawn; a settings change or a new
 * controls bar redraws it at once.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { eachNew } from "../../shared/each-new.ts";
import style from "./style.css?inline";

/** Milliseconds from one look at the number to the next. */
const INTERVAL = 100;

async function userscript({ addon, msg }: AddonPublicAPI) {
  const { settings, tab } = addon;
  const { runtime } = tab.traps.vm;
  const count = element("span", "clone-count");
  const container = element(
    "div",
    "clone-container-container",
    element("span", "clone-icon"),
    element("div", "clone-container", count),
  );
  container.dataset.zaId = "addon-clones";
  tab.displayNoneWhileDisabled(container);

  // No count is -1, so the first look finds a difference and draws.
  let shown = -1;
  const show = () => {
    const { _cloneCounter: clones, runtimeOptions } = runtime;
    shown = clones;
    const isFull = clones >= runtimeOptions.maxClones;
    // With a limit of 3, counts of 0, 2 and 3 give "none", "" and "full".
    container.dataset.count = clones === 0 ? "none" : isFull ? "full" : "";
    count.dataset.str = settings.get("showicononly") ? String(clones) : msg("clones", { cloneCount: clones });
    container.hidden = clones === 0 || !(tab.editorMode === "editor" || settings.get("projectpage"));
  };
  settings.addEventListener("change", show);

  afterStep(addon, () => runtime._cloneCounter !== shown && show(), INTERVAL);

  for await (const _ of eachNew(tab, 'div[class*="controls_controls-container"]')) {
    // The same element is put into each new bar, then redrawn because the editor mode may have
    // changed.
    tab.appendToSharedSpace({ space: "afterStopButton", element: container, order: 2 });
    show();
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
