/*
 * Adds a mute icon and a volume slider to the project's controls. Neither keeps a volume of its
 * own: clicks and slider moves go to `projectVolume`, and its listener calls `show` to draw both
 * from there. Enabling the add-on applies the default volume, disabling it goes back to full.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addonTranslationsReady } from "../../runtime/messages.ts";
import { eachNew } from "../../shared/each-new.ts";
import { projectVolume } from "../../shared/project-volume.ts";
import hoverStyle from "./hover.css?inline";
import style from "./style.css?inline";

async function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI) {
  projectVolume.setupVolume(tab.traps.vm.runtime);
  const icon = element("span", "za-vol-slider-icon");
  Object.assign(icon, { role: "button", tabIndex: 0 });
  icon.addEventListener("click", () => projectVolume.setMuted(!projectVolume.isMuted()));

  const slider = element("input", "za-vol-slider-input");
  Object.assign(slider, { type: "range", min: "0", max: "100" });
  slider.addEventListener("input", () => projectVolume.setVolume(slider.valueAsNumber / 100));
  // The next keys are meant for the project.
  slider.addEventListener("pointerup", () => slider.blur());

  const container = element("div", "za-vol-slider", element("div", "za-vol-slider-inner", icon, slider));
  tab.displayNoneWhileDisabled(container);

  const show = () => {
    const volume = projectVolume.getVolume();
    slider.valueAsNumber = Math.round(volume * 100);
    // 0.3 is quiet, 0.5 already loud.
    icon.dataset.icon = volume === 0 ? "mute" : volume < 0.5 ? "quiet" : "loud";
    icon.title = msg(volume === 0 ? "unmute" : "mute");
    icon.ariaLabel = icon.title;
    slider.title = msg("volume");
    slider.ariaLabel = slider.title;
  };
  /** A project that is muted stays so. */
  const returnTo = (volume: number) => {
    // Set even while muted, so that unmuting later leads to this volume.
    projectVolume.setUnmutedVolume(volume);
    if (!projectVolume.isMuted()) projectVolume.setVolume(volume);
  };
  tab.whileEnabled(() => {
    const stopShowing = projectVolume.onVolumeChange(show);
    returnTo(settings.get("defVol") / 100);
    show();
    return () => {
      // Comes before the listener is taken off, so the slider still follows this last change.
      returnTo(1);
      stopShowing();
    };
  });

  // Goes on for as long as controls appear, moving the same container into each new one; code
  // after the loop would have to wait for it.
  for await (const _ of eachNew(tab, 'div[class*="controls_controls-container"]')) {
    tab.appendToSharedSpace({ space: "afterStopButton", element: container, order: 0 });
    // Draws once more when the translations are there, since `show` also sets the titles.
    void addonTranslationsReady.then(show);
  }
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "userstyle.css": style,
  "hover.css": hoverStyle,
};
