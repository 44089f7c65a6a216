/*
 * Adds one button to the row of stage sizes; a click sets the shared `stageHidden` state, and a
 * subscription redraws the button from that state, whoever changed it. The button is made once and
 * moved into whichever row is current, as the editor may build that row anew.
 */
import { element } from "#runtime/util/element.ts";
import { NEUTRAL } from "#widgets/icons/icon.ts";
import { layoutHooks } from "../../../lib/editor-hooks/layout.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import iconSvg from "./icon.svg?raw";
import style from "./style.css?inline";

const { stageHidden } = layoutHooks;

/** The theme's colour takes its place. */
const ACCENT = "#855cd6";

/** Sizes of a stage that stands in a column. */
const SIZES =
  '[class*="gui_stage-and-target-wrapper_"] [class*="stage-header_stage-size-toggle-group_"] > div[class*="toggle-buttons_row_"]';

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const icon = tab.recolorable();
  icon.className = tab.zorbelClass("stage-header_stage-button-icon");
  Object.assign(icon, { alt: "", draggable: false });
  const button = element("button", tab.zorbelClass("toggle-buttons_button", { others: "za-hide-stage-button" }), icon);
  const title = msg("hide-stage");
  Object.assign(button, { type: "button", title, ariaLabel: title });
  // Only hides: a second click changes nothing, and showing the stage again is left to others that
  // set the state.
  button.addEventListener("click", () => stageHidden.set(true));

  // `prepend` moves the existing button, so calling this twice makes no second one. Without a row
  // it does nothing.
  const place = () => document.querySelector(SIZES)?.prepend(button);
  const show = () => {
    const isHidden = stageHidden.get();
    button.ariaPressed = String(isHidden);
    // An image does not inherit the page's colour, so the colour is written into the SVG before it
    // is encoded.
    icon.src = `data:image/svg+xml;base64,${btoa(iconSvg.replaceAll("currentColor", isHidden ? ACCENT : NEUTRAL))}`;
  };
  // Switching off ends the subscription before the state is reset, so the removed button is not
  // redrawn. The reset gives the stage back, as no button would be left to tell that it is hidden.
  tab.whileEnabled(() => {
    place();
    show();
    const stopFollowing = stageHidden.subscribe(show);
    return () => {
      stopFollowing();
      button.remove();
      stageHidden.set(false);
    };
  });

  // Windows have no place for it, and it would keep the whole header that it stood in.
  tab.redux.on(["pq/SET_CUSTOM_UI"], ({ next }) => {
    if (next.zorbelGui.pq.customUI) button.remove();
  });

  for (;;) {
    // Each row is handed out once, so the loop sleeps until a new one appears. Rows that come
    // while the addon is off are passed over; `place` finds the current one when it is switched
    // on.
    await tab.waitForElement(SIZES, { markAsSeen: true });
    if (!tab.isDisabled) place();
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
