import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { compactStyles, lowerHeader } from "./look.ts";

const SOUNDS = 2;
const SOUND_BUTTON = '[class*="sound-editor_tool-button_"], [class*="sound-editor_effect-button_"]';

const remeasure = () => window.dispatchEvent(new Event("resize"));

async function userscript({ addon: { settings, tab } }: AddonPublicAPI) {
  tab.whileEnabled(() => {
    const restoreHeader = lowerHeader();
    remeasure();
    return () => {
      restoreHeader();
      remeasure();
    };
  });

  /** It goes with each change of the tab, and the next one may be long in coming. */
  let soundEditor: WeakRef<Element> | null = null;
  /** The icons say what stands below them otherwise. */
  const nameIcons = () => {
    const isHidden = !tab.isDisabled && settings.get("hideLabels");
    for (const button of soundEditor?.deref()?.querySelectorAll(SOUND_BUTTON) ?? []) {
      const icon = button.querySelector("img")!;
      // Screen readers pass over a picture without a text of its own, and over its hint.
      icon.alt = isHidden ? button.textContent : "";
      if (isHidden) icon.title = icon.alt;
      else icon.removeAttribute("title");
    }
  };
  tab.whileEnabled((signal) => {
    nameIcons();
    settings.addEventListener("change", nameIcons, { signal });
    return nameIcons;
  });
  for (;;) {
    soundEditor = new WeakRef(
      await tab.waitForElement('div[class^="sound-editor_editor-container_"]', {
        markAsSeen: true,
        reduxCondition: ({ zorbelGui: { editorTab, mode } }) =>
          editorTab.activeTabIndex === SOUNDS && !mode.isPlayerOnly,
      }),
    );
    nameIcons();
  }
}

export const resources: AddonResources = { "userscript.js": userscript, ...compactStyles };
