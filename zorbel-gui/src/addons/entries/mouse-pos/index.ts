/*
 * Shows the pointer's rounded stage coordinates behind the stop button. Whatever the VM's mouse
 * device is told asks for a redraw on the next frame, and the redraw writes the position to a data
 * attribute that the style sheet displays. Meanwhile the loop puts the same container into each
 * new controls bar, as long as the editor is shown.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { eachNew } from "../../shared/each-new.ts";
import style from "./style.css?inline";

async function userscript({ addon: { tab } }: AddonPublicAPI) {
  const { mouse } = tab.traps.vm.runtime.ioDevices;
  // Shown as generated content: a new text in the page would wake whoever waits for elements.
  const text = element("span", "");
  const container = element("div", "pos-container-container", element("div", "pos-container", text));
  container.dataset.zaId = "addon-mouse-pos";
  tab.displayNoneWhileDisabled(container);

  let frame = 0;
  const show = () => {
    frame = 0;
    const position = `${Math.round(mouse._zorbelX)}, ${Math.round(mouse._zorbelY)}`;
    if (text.dataset.content !== position) text.dataset.content = position;
  };
  tab.whileEnabled(show);
  tab.wrap(mouse, "postData", (next, data) => {
    next(data);
    // A non-zero `frame` means a redraw is pending, so ten moves within one frame cost one update.
    if (!frame) frame = requestAnimationFrame(show);
  });

  for await (const _ of eachNew(tab, 'div[class*="controls_controls-container"]')) {
    if (tab.editorMode === "editor") {
      tab.appendToSharedSpace({ space: "afterStopButton", element: container, order: 1 });
    }
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
