/*
 * Mutes or unmutes the project on Ctrl or Cmd+click on the green flag, and shows an icon behind
 * the stop button while it is muted. Clicks only change the shared volume state; the icon follows
 * through the volume listener, so changes made elsewhere show as well.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { eachNew } from "../../shared/each-new.ts";
import muteIcon from "../../shared/mute.svg";
import { projectVolume } from "../../shared/project-volume.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI) {
  projectVolume.setupVolume(tab.traps.vm.runtime);
  const icon = element("img", "za-mute-project-icon");
  Object.assign(icon, { alt: "", draggable: false, loading: "lazy", src: muteIcon });
  Object.assign(icon.style, { flexShrink: 0, userSelect: "none" });
  tab.displayNoneWhileDisabled(icon);

  const toggle = (event: MouseEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    const flag = (event.target as Element).closest<HTMLElement>('[class^="green-flag_green-flag"]');
    if (!flag) return;
    event.preventDefault();
    // Caught on the document in the capture phase, the event never reaches the flag, which would
    // start the project.
    event.stopPropagation();
    projectVolume.setMuted(!projectVolume.isMuted());
    // The next keys are meant for the project.
    flag.blur();
  };
  tab.whileEnabled((signal) => {
    const show = () => {
      icon.hidden = !projectVolume.isMuted();
    };
    show();
    const stopShowing = projectVolume.onVolumeChange(show);
    // On macOS, Ctrl+click arrives as `contextmenu` rather than `click`.
    for (const type of ["click", "contextmenu"] as const) {
      document.addEventListener(type, toggle, { capture: true, signal });
    }
    return () => {
      // Unmuting comes before `stopShowing`, so the icon is still updated. Without it, the project
      // would stay silent with no way left here to turn the sound on.
      if (projectVolume.isMuted()) projectVolume.setMuted(false);
      stopShowing();
    };
  });

  for await (const _ of eachNew(tab, 'div[class*="controls_controls-container"]')) {
    tab.appendToSharedSpace({ space: "afterStopButton", element: icon, order: 0 });
  }
}

export const resources: AddonResources = { "userscript.js": userscript };
