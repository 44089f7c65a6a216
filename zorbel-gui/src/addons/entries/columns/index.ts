/*
 * Splits the category menu into two tables and puts it above the palette. Filling a menu triggers
 * the split, for the main workspace as well as for other menus of the same class. For the main
 * workspace, an observer also passes the size of the band on to the stylesheet as custom
 * properties and lays out the palette again. Switching off puts the rows back into one table and
 * restores the side-by-side layout.
 */
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";
import style from "./style.css?inline";

const BUTTON_Y = "--za-add-extension-button-y";
const WIDTH = "--za-columns-width";
/** Height of the button that adds extensions, which stands in the last row, with the gap below it. */
const BUTTON_SPACE = 33;

type CategoryMenu = CodeWorkspace["toolbox_"]["categoryMenu_"];

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { CategoryMenu } = await tab.traps.getBlockly();
  const secondTables = new WeakMap<CategoryMenu, HTMLElement>();
  /** Extensions and categories of the user stand in a table of their own below the others. */
  const divide = (menu: CategoryMenu) => {
    let table = secondTables.get(menu);
    if (!table) {
      table = element("div", "zorbelCategoryMenu zorbelCategorySecondMenu");
      secondTables.set(menu, table);
      menu.parentHtml_.append(table);
    }
    const rows = menu.categories_.filter(({ isBuiltIn }) => !isBuiltIn).map(({ row_ }) => row_);
    // If the table already holds exactly these rows, the page is left alone. Otherwise
    // replaceChildren moves them, and they leave the first table, as an element has one parent.
    const isDivided = rows.length === table.childElementCount && rows.every((row) => table.contains(row));
    if (!isDivided) table.replaceChildren(...rows);
  };
  // Also in the menus that are drawn for the pictures of other windows.
  tab.wrap(CategoryMenu.prototype, "populate", function (next, tree) {
    // Must run first, since divide works on the categories that it creates.
    next(tree);
    divide(this);
  });

  tab.whileEnabled(() => {
    document.body.classList.add("za-columns-enabled");
    return () => document.body.classList.remove("za-columns-enabled");
  });

  withWorkspace(tab, (workspace) => {
    const toolbox = workspace.getToolbox();
    const { categoryMenu_: menu, HtmlDiv: band } = toolbox;
    const panel = band.closest<HTMLElement>('[class*="gui_tab-panel_"]');
    divide(menu);
    const layOut = (isAbove: boolean) => {
      // The flag is set before the toolbox takes its position, and the palette flows last, around
      // the result.
      toolbox.isAbove_ = isAbove;
      toolbox.position();
      workspace.getFlyout().reflow();
    };
    const observer = new ResizeObserver(() => {
      // A band 300 pixels high puts the button at 267.
      panel?.style.setProperty(BUTTON_Y, `${band.offsetHeight - BUTTON_SPACE}px`);
      panel?.style.setProperty(WIDTH, `${band.offsetWidth}px`);
      layOut(true);
    });
    observer.observe(band);
    layOut(true);
    return () => {
      observer.disconnect();
      for (const name of [BUTTON_Y, WIDTH]) panel?.style.removeProperty(name);
      // Appending in the order of the category list brings all rows back into one table in their
      // proper order.
      menu.table?.append(...menu.categories_.map(({ row_ }) => row_));
      secondTables.get(menu)?.remove();
      // Otherwise the next divide would fill a table that is no longer in the page.
      secondTables.delete(menu);
      layOut(false);
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
