/*
 * Couples two colour pickers through their redux actions. When the user starts the eye dropper of
 * the paint editor, the picker of the stage starts with the same callback, and the end of either
 * ends the other. The class `PICKING` on the body marks that they are coupled.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./style.css?inline";

const PICKING = "za-stage-color-picker-picking";

function userscript({ addon: { tab } }: AddonPublicAPI): void {
  const { redux } = tab;
  const isPicking = () => document.body.classList.contains(PICKING);
  const stopPicking = (): void => {
    if (!isPicking()) return;
    // The class goes before the dispatch, so the listener for the end of the stage's picker finds
    // nothing to do and the two don't call each other in a circle.
    document.body.classList.remove(PICKING);
    if (!redux.state.zorbelGui.colorPicker.active) return;
    redux.dispatch({ type: "zorbel-gui/color-picker/DEACTIVATE_COLOR_PICKER" });
  };
  const putEyeDropperAway = (): void => {
    const { active, previousTool } = redux.state.zorbelPaint.color.eyeDropper;
    if (!active) return;
    redux.dispatch({ type: "zorbel-paint/eye-dropper/DEACTIVATE_COLOR_PICKER" });
    previousTool?.activate();
  };

  tab.whileEnabled((signal) => {
    /** Scripts press the button of the eye dropper too, and don't mean the stage. */
    let isUserClick = false;
    const note = ({ isTrusted }: Event) => {
      isUserClick = isTrusted;
    };
    // Capturing on the window comes before the button's own handler, so `isUserClick` is up to
    // date when the eye dropper starts.
    window.addEventListener("click", note, { capture: true, signal });

    const stopListening = [
      redux.on(["zorbel-paint/eye-dropper/ACTIVATE_COLOR_PICKER"], ({ action: { callback } }) => {
        if (!isUserClick) return;
        document.body.classList.add(PICKING);
        redux.dispatch({ type: "zorbel-gui/color-picker/ACTIVATE_COLOR_PICKER", callback });
      }),
      redux.on(["zorbel-paint/eye-dropper/DEACTIVATE_COLOR_PICKER"], stopPicking),
      // The stage has given its colour, or the user has pressed Escape.
      redux.on(["zorbel-gui/color-picker/DEACTIVATE_COLOR_PICKER"], () => {
        // Waits until the running dispatch is over; `putEyeDropperAway` then reads the state
        // afresh.
        if (isPicking()) queueMicrotask(putEyeDropperAway);
      }),
    ];
    return () => {
      // With the listeners gone first, an eye dropper in use stays active for the drawing.
      for (const stop of stopListening) stop();
      stopPicking();
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
