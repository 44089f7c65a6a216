/*
 * Connects the settings, the panel beside the zoom and the drags that snap. All of them share one
 * options object: the panel writes to it and the drags read it at every step, so a choice takes
 * effect without starting anew. Snapping is put in place while the add-on is enabled, and the same
 * options serve again when it comes back.
 */
import check from "lucide-static/icons/check.svg?raw";
import magnet from "lucide-static/icons/magnet.svg?raw";
import cross from "lucide-static/icons/x.svg?raw";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { PaintControls, type PanelRow, paintControlsStyle } from "../../shared/paint-controls.ts";
import { startSnapping } from "./drags.ts";
import { readOptions, snapFromNames, snapToNames } from "./options.ts";

/** Of the panel. The settings allow more. */
const MAX_THRESHOLD = 50;

function userscript({ addon: { self, settings, tab }, msg }: AddonPublicAPI): void {
  const options = readOptions(settings);
  const { snapFrom, snapTo } = options;
  // The color is the one setting followed later on. The rest is read once, and from then on the
  // panel has the say.
  settings.addEventListener("change", () => {
    options.guideColor = settings.get("guide-color");
  });

  tab.whileEnabled(() => {
    const stop = startSnapping(options);
    return () => {
      stop();
      // A drag that is under way goes on without it.
      options.enabled = false;
    };
  });

  const isNothingOn = (names: Record<string, boolean>) => !Object.values(names).includes(true);
  const choices = [
    { value: false, label: msg("off"), icon: cross },
    { value: true, label: msg("on"), icon: check },
  ];
  const rows: PanelRow[] = [
    {
      kind: "number",
      label: msg("threshold"),
      min: 4,
      max: MAX_THRESHOLD,
      get: () => options.threshold,
      set: (value) => {
        options.threshold = value;
      },
    },
    { kind: "separator" },
    { kind: "title", label: msg("snapTo") },
    ...snapToNames.map<PanelRow>((name) => ({
      kind: "choice",
      label: msg(name),
      choices,
      get: () => snapTo[name],
      set: (value) => {
        snapTo[name] = value;
        // Any choice made here turns snapping on, even one for "off". Whether something is left to
        // snap to is looked at when the panel closes.
        options.enabled = true;
      },
    })),
    { kind: "separator" },
    { kind: "title", label: msg("snapFrom") },
    ...snapFromNames.map<PanelRow>((name) => ({
      kind: "choice",
      label: msg(name),
      choices,
      get: () => snapFrom[name],
      set: (value) => {
        snapFrom[name] = value;
      },
    })),
  ];
  const controls = new PaintControls(tab, {
    name: "za-paint-snap",
    order: 2,
    icon: magnet,
    toggleTitle: msg("toggle"),
    settingsTitle: msg("settings"),
    rows,
    isOn: () => options.enabled,
    toggle: () => {
      options.enabled = !options.enabled;
      // Switched on with nothing chosen, snapping would do nothing, so the center is chosen on
      // either side that is empty.
      if (options.enabled && isNothingOn(snapTo)) snapTo.pageCenter = true;
      if (options.enabled && isNothingOn(snapFrom)) snapFrom.boxCenter = true;
    },
    onClose: () => {
      // One empty side is enough: without targets, or without points that snap to them, the button
      // would say "on" for nothing.
      if (isNothingOn(snapTo) || isNothingOn(snapFrom)) options.enabled = false;
    },
  });
  self.addEventListener("reenabled", () => {
    // Disabling has set this to false, so without this line snapping would come back switched off.
    options.enabled = true;
    controls.show();
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": [paintControlsStyle] };
