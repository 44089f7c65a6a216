/*
 * Puts a button beside the green flag that pauses and resumes the project, and lets Alt+X do the
 * same. Both end in `toggle`, which only sets `pauseControl`. Picture and title follow its
 * "change" event instead of the click, so the keys update them too.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { eachNew } from "../../shared/each-new.ts";
import pauseIcon from "./pause.svg";
import playIcon from "./play.svg";
import style from "./style.css?inline";

async function userscript({ addon: { tab }, msg }: AddonPublicAPI) {
  const { pauseControl } = tab.traps.vm.runtime;
  const toggle = () => pauseControl.setPaused(!pauseControl.isPaused());

  const button = element("img", "pause-btn");
  Object.assign(button, { draggable: false, role: "button", tabIndex: 0 });
  button.dataset.zaId = `addon-pause-btn-${tab._id}`;
  button.addEventListener("click", () => {
    toggle();
    // The next keys are meant for the project.
    button.blur();
  });
  const showState = () => {
    const title = msg(pauseControl.isPaused() ? "play" : "pause");
    Object.assign(button, { src: pauseControl.isPaused() ? playIcon : pauseIcon, alt: title, title });
  };
  tab.displayNoneWhileDisabled(button);

  tab.whileEnabled((signal) => {
    showState();
    pauseControl.on("change", showState);
    document.addEventListener(
      "keydown",
      (event) => {
        // Where Alt changes the character typed, as Option does on macOS, `key` is not "x"; the
        // key code 88 still names the key.
        if (!event.altKey || (event.key.toLowerCase() !== "x" && event.keyCode !== 88)) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        // A key that is held down repeats itself.
        if (!event.repeat) toggle();
      },
      { capture: true, signal },
    );
    // Without its button, a project left paused could not be resumed from here.
    return () => {
      pauseControl.off("change", showState);
      pauseControl.setPaused(false);
    };
  });

  // The same element is handed over for each new flag, so its listeners and state carry over.
  for await (const _ of eachNew(tab, 'img[class^="green-flag"]')) {
    tab.appendToSharedSpace({ space: "afterGreenFlag", element: button, order: 0 });
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
