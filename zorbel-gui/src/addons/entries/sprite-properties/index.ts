/*
 * Opens and closes the sprite properties panel by swapping two classes on the body, which also
 * serve as the only record of its state. Both buttons, double-clicks in the sprite list, changed
 * settings and the automatic collapse end in show. Listeners live as long as the addon is enabled,
 * while the endless loop at the bottom catches each new panel element and furnishes it with the
 * buttons.
 */
import chevronSvg from "lucide-static/icons/chevron-up.svg?raw";
import { element } from "#runtime/util/element.ts";
import { greyIcon, whiteIcon } from "#widgets/icons/index.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { HIDDEN, isShownAtFirst, SHOWN } from "./at-first.ts";
import infoSvg from "./info.svg?raw";
import style from "./userstyle.css?inline";

const WIDE = "za-sprite-properties-wide-locale";
const PANE = '[class^="sprite-selector_sprite-selector_"]';

function createButton(className: string, icon: string): HTMLButtonElement {
  const image = element("img", "");
  Object.assign(image, { alt: "", draggable: false, src: icon });
  const button = element("button", className, image);
  button.type = "button";
  return button;
}

async function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI) {
  const { classList } = document.body;
  const openButton = createButton("za-sprite-properties-info-btn", whiteIcon(infoSvg));
  const closeButton = createButton("za-sprite-properties-close-btn", greyIcon(chevronSvg));
  let panel: HTMLElement | null = null;

  const show = (isShown: boolean) => {
    classList.toggle(SHOWN, isShown);
    classList.toggle(HIDDEN, !isShown);
  };
  const toggle = () => show(!classList.contains(SHOWN));

  for (const [button, other] of [
    [openButton, closeButton],
    [closeButton, openButton],
  ] as const) {
    // A click made with the keyboard has a detail of 0, while the mouse counts its clicks from 1.
    button.addEventListener("click", ({ detail }) => {
      toggle();
      // The pressed button is gone now, and the keyboard goes on at the other one.
      if (detail === 0) other.focus();
    });
  }

  /** The selected tile has the button that opens the panel. */
  const placeOpenButton = () => {
    const tile = panel?.parentElement?.querySelector('[class*="sprite-selector-item_is-selected"]');
    // The check of the parent ends the cycle: appending the button again, even in the same place,
    // is a childList change that would call the observer once more, and so on without end.
    if (!tile) openButton.remove();
    else if (openButton.parentElement !== tile) tile.append(openButton);
  };
  const observer = new MutationObserver(placeOpenButton);

  const checkLabels = () => classList.toggle(WIDE, !!panel?.querySelector('[class*="label_input-group-column_"]'));

  // Called on enabling and for each new panel, whichever comes first. The observer is cut off
  // before anything else, so it doesn't go on watching the tiles of an earlier panel, and stays
  // off when there is no panel or the addon is disabled.
  const furnish = () => {
    observer.disconnect();
    const sprites = panel?.parentElement?.querySelector('[class^="sprite-selector_items-wrapper_"]');
    if (!panel || !sprites || tab.isDisabled) return;
    for (const [button, text] of [
      [openButton, msg("open-properties-panel-tooltip")],
      [closeButton, msg("close-properties-panel-tooltip")],
    ] as const) {
      Object.assign(button, { title: text, ariaLabel: text });
    }
    panel.append(closeButton);
    // Pictures of running projects change all the time, and are none of these.
    observer.observe(sprites, { attributeFilter: ["class"], childList: true, subtree: true });
    placeOpenButton();
    checkLabels();
    // It is as it should be from the start, and moves only when somebody asks for it.
    for (const animation of panel.getAnimations()) animation.finish();
  };

  /** Hides the panel when nobody is busy with it any more. */
  const collapse = (pane: Element) => {
    // The direction picker hangs directly under the body, outside the pane, so neither the hover
    // nor the focus check would notice somebody using it.
    const isBusy =
      pane.matches(":hover") ||
      panel?.contains(document.activeElement) ||
      document.querySelector('body > .Popover [class*="direction-picker_button-row_"]');
    if (settings.get("autoCollapse") && !isBusy) show(false);
  };

  tab.whileEnabled((signal) => {
    let wasShownAtFirst = isShownAtFirst(settings.get);
    show(wasShownAtFirst);
    furnish();

    let pressed: EventTarget | null = null;
    document.addEventListener(
      "click",
      ({ detail, target }) => {
        // The two clicks of a double-click have details 1 and 2. If the first opens the panel
        // through the info button, the second can land on the bare tile; without the remembered
        // target it would count as a double-click there and close the panel again.
        if (detail === 1) pressed = target;
        if (detail !== 2 || !(target instanceof Element)) return;
        // The first click of the two may have been one on the button, which is gone then.
        const isOnControl = [pressed, target].some((each) => each instanceof Element && each.closest("button, input"));
        if (!isOnControl && target.closest('[class^="sprite-selector_scroll-wrapper_"]')) toggle();
      },
      { signal },
    );
    // The mouseleave event doesn't bubble, so the body hears of it only while capturing. It then
    // comes for inner elements too, which the match with PANE sorts out.
    document.body.addEventListener(
      "mouseleave",
      ({ target }) => target instanceof Element && target.matches(PANE) && collapse(target),
      { capture: true, signal },
    );
    document.body.addEventListener(
      "focusout",
      ({ target }) => {
        const pane = target instanceof Element && panel?.contains(target) && target.closest(PANE);
        // Where the focus goes is known afterwards.
        if (pane) setTimeout(() => !signal.aborted && collapse(pane));
      },
      { signal },
    );
    settings.addEventListener(
      "change",
      () => {
        const isShown = isShownAtFirst(settings.get);
        // Another animation speed leaves isShown as it was, so a panel that the user has opened
        // stays open. Turning hideByDefault off changes it from false to true and opens the panel.
        // With autoCollapse on, isShown is false and any change of a setting closes it.
        if (settings.get("autoCollapse") || isShown !== wasShownAtFirst) show(isShown);
        wasShownAtFirst = isShown;
      },
      { signal },
    );
    const stop = tab.redux.on(["zorbel-gui/StageSize/SET_STAGE_SIZE"], () =>
      setTimeout(() => !signal.aborted && checkLabels()),
    );
    // The signal ends the listeners above; the rest has to be undone by hand. With both classes
    // gone the panel is neither held open nor closed.
    return () => {
      stop();
      observer.disconnect();
      openButton.remove();
      closeButton.remove();
      classList.remove(SHOWN, HIDDEN, WIDE);
    };
  });

  for (;;) {
    // Marking the element as seen makes the next round wait for another one instead of spinning on
    // the same panel. It is kept even while the addon is disabled, so that furnish finds it upon
    // enabling.
    panel = await tab.waitForElement('div[class^="sprite-info_sprite-info_"]', {
      markAsSeen: true,
      reduxCondition: ({ zorbelGui }) => !zorbelGui.mode.isPlayerOnly,
    });
    furnish();
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": style };
