/*
 * Connects the onion skins to the paint editor and to their controls by the zoom buttons. The
 * addon settings give only the starting values; from then on the controls change one options
 * object, which the OnionLayer holds as well and reads at each update. While the addon is enabled,
 * the layer follows the paint editor, and store events ask it to look again.
 */
import layers from "lucide-static/icons/layers.svg?raw";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { PaintControls, type PanelRow, paintControlsStyle } from "../../shared/paint-controls.ts";
import { OnionLayer } from "./onion-layer.ts";
import { type OnionOptions, readTint } from "./skins.ts";

function userscript({ addon: { settings, tab }, console, msg }: AddonPublicAPI): void {
  // The layer keeps a reference to this very object, so it has to be changed in place and never
  // replaced. It outlives a switching off and on of the addon.
  const options: OnionOptions = {
    enabled: settings.get("default"),
    previous: settings.get("previous"),
    next: settings.get("next"),
    opacity: settings.get("opacity"),
    opacityStep: settings.get("opacityStep"),
    layering: settings.get("layering"),
    mode: settings.get("mode"),
  };
  const tints = { before: readTint(settings.get("beforeTint")), after: readTint(settings.get("afterTint")) };
  const skins = new OnionLayer(tab.traps.vm, options, tints, (error) => console.error(error));
  const update = () => skins.update();

  tab.whileEnabled(() => {
    const stops = [
      skins.follow(),
      // Costumes are sorted, added and changed, by others too; and the user zooms in.
      tab.redux.on(["zorbel-gui/targets/UPDATE_TARGET_LIST", "zorbel-paint/view/UPDATE_VIEW_BOUNDS"], update),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  });

  /** Whoever changes something wants to see it, unless that leaves nothing to be seen. */
  const set = (changes: Partial<OnionOptions>) => {
    Object.assign(options, changes);
    // With previous 1, next 0 and opacity 0 this gives false, and the update below removes the
    // skins.
    options.enabled = options.previous + options.next > 0 && options.opacity > 0;
    // The layering is not part of what update() compares, so a layer that is already there has to
    // be moved here.
    if (changes.layering) skins.arrange();
    update();
  };
  const number = (name: "previous" | "next" | "opacity" | "opacityStep"): PanelRow => ({
    kind: "number",
    label: msg(name),
    min: 0,
    max: 100,
    isLive: true,
    get: () => options[name],
    set: (value) => set({ [name]: value }),
  });
  const choice = (name: "mode" | "layering", ...values: string[]): PanelRow => ({
    kind: "choice",
    label: msg(name),
    choices: values.map((value) => ({ value, label: msg(value) })),
    get: () => options[name],
    set: (value) => set({ [name]: value }),
  });

  new PaintControls(tab, {
    name: "za-onion",
    order: 1,
    icon: layers,
    toggleTitle: msg("toggle"),
    settingsTitle: msg("settings"),
    rows: [
      number("previous"),
      number("next"),
      number("opacity"),
      number("opacityStep"),
      choice("mode", "merge", "tint"),
      choice("layering", "front", "behind"),
    ],
    isOn: () => options.enabled,
    toggle: () => {
      options.enabled = !options.enabled;
      // Switching on has to show something: counts of 0 and 0 become one previous costume, and an
      // opacity of 0 becomes 25.
      if (options.enabled && options.previous + options.next === 0) options.previous = 1;
      if (options.enabled && options.opacity === 0) options.opacity = 25;
      update();
    },
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": [paintControlsStyle] };
