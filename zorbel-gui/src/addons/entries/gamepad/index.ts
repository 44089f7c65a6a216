/*
 * Feeds a controller's input to the project while the addon is enabled, and puts a button into the
 * stage header that opens the popup for its mappings. The input and the popup share one `lib`, so
 * what is mapped in the popup applies to the running input. The header comes last because it may
 * first wait for a controller. After that a loop without an end moves the same button into each
 * new header row.
 */
import gamepad from "lucide-static/icons/gamepad-2.svg?raw";
import type { Renderer } from "#runtime/renderer/index.ts";
import { GamepadInput } from "#runtime/stage/gamepad/gamepad-input.ts";
import { cursorStyles } from "#runtime/stage/gamepad/stage-cursor.ts";
import { element } from "#runtime/util/element.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { eachNew } from "../../shared/each-new.ts";
import editorStyle from "./gamepadlib.css?inline";
import { createGamepadPopup } from "./popup.ts";
import style from "./style.css?inline";

async function userscript(api: AddonPublicAPI) {
  const { settings, tab } = api.addon;
  const renderer = tab.traps.vm.renderer as Renderer;
  const input = new GamepadInput(tab.traps.vm, renderer.canvas);
  const { cursor, lib } = input;
  // Runs at each enabling, and the function it returns runs at each disabling. The layer around
  // the cursor is removed whole, since `addOverlay` is called again next time.
  tab.whileEnabled(() => {
    renderer.addOverlay(cursor.element);
    const layer = cursor.element.parentElement!;
    // Above monitors and questions.
    layer.style.zIndex = "50";
    input.setActive(true);
    return () => {
      input.setActive(false);
      layer.remove();
    };
  });

  const text = api.msg("settings");
  const image = element("img", tab.zorbelClass("stage-header_stage-button-icon"));
  Object.assign(image, { src: greyIcon(gamepad), alt: text, draggable: false });
  const content = element("div", tab.zorbelClass("button_content"), image);
  const button = element("span", tab.zorbelClass("button_outlined-button", "stage-header_stage-button"), content);
  Object.assign(button, { role: "button", tabIndex: 0, title: text });
  const openPopup = createGamepadPopup(api, lib);
  button.addEventListener("click", ({ detail }) => {
    // After the popup the keys are for the project again, unless it was opened by key.
    if (detail > 0) button.blur();
    openPopup();
  });
  const container = element("div", "za-gamepad-container", button);
  tab.displayNoneWhileDisabled(container);

  if (settings.get("hide")) {
    // From then on it stays.
    await new Promise<void>((resolve) => {
      const waiting = new AbortController();
      // Whichever comes first ends the wait, a controller or the setting being turned off.
      // Aborting removes the listener, and a second call changes nothing, as a promise settles
      // once.
      const end = () => {
        waiting.abort();
        resolve();
      };
      settings.addEventListener("change", () => settings.get("hide") || end(), { signal: waiting.signal });
      void lib.gamepadConnected().then(end);
    });
  }

  const rows = 'div[class*="stage-header_stage-size-row"], div[class*="stage-header_fullscreen-buttons-row_"]';
  for await (const row of eachNew(tab, rows, { alsoAfter: ["zorbel-gui/mode/SET_FULL_SCREEN"] })) {
    // There is one container for both headers, so placing it in one takes it out of the other.
    if (row.closest('[class*="stage-header_stage-size-row"]')) {
      tab.appendToSharedSpace({ space: "stageHeader", element: container, order: 1 });
    } else {
      tab.appendToSharedSpace({ space: "fullscreenStageHeader", element: container, order: 0 });
    }
  }
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "style.css": cursorStyles + style,
  "gamepadlib.css": editorStyle,
};
