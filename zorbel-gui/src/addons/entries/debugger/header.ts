/*
 * Builds the clickable pieces of the debugger's header and states what a tab has to supply to be
 * shown there. Tabs hand over ready-made elements, and learn through show and hide whether they
 * are the selected one, so that each can keep its own notion of being visible.
 */
import { element } from "#runtime/util/element.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { AddonPublicAPI } from "../../api.ts";

type Tab = AddonPublicAPI["addon"]["tab"];

const ACCENT = "#855cd6";

/** What the window shows of a tab while it is selected. */
export interface DebuggerTab {
  tab: HTMLElement;
  content: HTMLElement;
  buttons: HTMLElement[];
  show(): void;
  hide(): void;
}

/** Icons are line drawings as texts. */
export function createHeaderButton(
  tab: Tab,
  { className = "", description, icon, text }: { className?: string; description?: string; icon: string; text: string },
): HTMLElement {
  const image = element("img", "");
  Object.assign(image, { src: whiteIcon(icon), alt: "", draggable: false });
  const button = element(
    "div",
    tab.zorbelClass("card_shrink-expand-button", { others: className }),
    image,
    element("span", "", text),
  );
  // An empty description stays an empty tooltip; the text stands in only when none is given.
  return Object.assign(button, { role: "button", tabIndex: 0, draggable: false, title: description ?? text });
}

export function createHeaderTab(tab: Tab, { icon, text }: { icon: string; text: string }): HTMLElement {
  const image = tab.recolorable();
  Object.assign(image, { alt: "", draggable: false });
  // An SVG loaded as an image takes no colour from the page, so the accent is written into it
  // before encoding. btoa throws for characters above U+00FF, so an icon has to do without them.
  image.src = `data:image/svg+xml;base64,${btoa(icon.replaceAll("currentColor", ACCENT))}`;
  const item = Object.assign(element("li", "", image, element("span", "", text)), {
    role: "tab",
    tabIndex: 0,
    title: text,
  });
  // A list item does not turn keys into clicks by itself. Preventing the default keeps the space
  // bar from scrolling the page as well.
  item.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    item.click();
  });
  return item;
}
