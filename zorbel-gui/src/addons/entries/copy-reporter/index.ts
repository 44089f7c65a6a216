/*
 * Puts values on the clipboard in two ways. An entry in the context menu of monitors reads its
 * text from the page when it is chosen, while value bubbles get a button that holds the text it
 * was made with. The button comes in by wrapping makeValueBox, so it is added whenever a box is
 * made.
 */
import copyIcon from "lucide-static/icons/copy.svg?raw";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./style.css?inline";

const copy = (text: string): Promise<void> => navigator.clipboard.writeText(text);

async function userscript({ addon: { self, tab }, msg }: AddonPublicAPI): Promise<void> {
  tab.createEditorContextMenu(() => ({
    className: "copy",
    types: ["monitor_default", "monitor_large", "monitor_slider"],
    position: "monitor",
    order: 0,
    label: msg("copy-value"),
    callback({ target, type }) {
      const name = type === "monitor_large" ? "monitor_large-value_" : "monitor_value_";
      // Matches a part of the class attribute, so whatever surrounds the name there does not
      // matter. A missing element or an empty text copies nothing.
      const text = target.querySelector<HTMLElement>(`[class*="${name}"]`)?.textContent;
      if (text) void copy(text);
    },
  }));

  const makeButton = (text: string): HTMLElement => {
    const button = document.createElement("img");
    Object.assign(button, {
      alt: msg("copy-to-clipboard"),
      className: "za-copy-reporter-icon",
      role: "button",
      tabIndex: 0,
    });
    button.src = self.getResource("/copy.svg");
    button.addEventListener("click", () => copy(text));
    // An image gets no click from the keyboard even with the role of a button, so Enter and space
    // are handled here.
    button.addEventListener("keydown", ({ key }) => /^(Enter| )$/.test(key) && copy(text));
    tab.displayNoneWhileDisabled(button);
    return button;
  };

  const kit = await tab.traps.getBlockly();
  tab.wrap(kit, "makeValueBox", (next, value) => {
    const box = next(value);
    box.tabIndex = 0;
    // The editor would copy the block. With a text selected, that is meant.
    box.addEventListener("keydown", (event) => {
      // Only the propagation stops. The default action stays, so the browser still copies the
      // selected text.
      if (event.code === "KeyC" && (event.altKey || event.ctrlKey || event.metaKey)) event.stopPropagation();
    });
    // Compares with the empty string alone, so 0 and false still get a button.
    if (value !== "") box.prepend(makeButton(String(value)));
    return box;
  });
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "style.css": style,
  "copy.svg": `data:image/svg+xml,${encodeURIComponent(copyIcon.replace("currentColor", "#858585"))}`,
};
