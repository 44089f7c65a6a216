import { Colours, isDark } from "./colours.ts";
import comments from "./comments/comments.css?raw";
import fields from "./fields/fields.css?raw";
import menus from "./menus/menus.css?raw";
import toolbox from "./toolbox/toolbox.css?raw";
import workspace from "./workspace/workspace.css?raw";

const ID = "zorbel-blocks-style";
const images = ["check", "comment-collapse", "comment-expand", "comment-delete", "eyedropper", "backspace", "remove"];

/** Colours that the table has no key for, in light and dark. */
const ownColours = (dark: boolean): Record<string, string> =>
  dark
    ? { comment: "#423f24", "comment-bar": "#545030", "comment-border": "#6e693f", "comment-text": "#f2efdc" }
    : { comment: "#fff9d6", "comment-bar": "#ffeb94", "comment-border": "#e3c84f", "comment-text": "#575e75" };

/**
 * Writes the kit's style sheet anew for the colours in force and the folder of images.
 * The rules read them from custom properties of the page: "--blocks-" and the key, "--blocks-image-" and the name.
 */
export function renewStyleSheet(media: string): void {
  const properties = Object.entries({ ...Colours, ...ownColours(isDark()) })
    .filter(([, value]) => typeof value !== "object")
    .map(([key, value]) => `--blocks-${key}: ${value};`);
  const urls = images.map((name) => `--blocks-image-${name}: url("${media}${name}.svg");`);
  const line = `--blocks-menu-line: ${Colours.contextMenuBorder};`;

  let element = document.getElementById(ID);
  if (!element) {
    element = document.createElement("style");
    element.id = ID;
  }
  element.textContent = `:root { ${[...properties, ...urls, line].join(" ")} }\n${workspace}${fields}${toolbox}${menus}${comments}`;
  // Right behind the library's own sheet, so that every other sheet of the page wins.
  const library = document.getElementById("blockly-common-style");
  if (library) library.after(element);
  else document.head.prepend(element);
}
