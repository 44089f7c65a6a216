import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";
import style from "./style.css?inline";

const BUTTON_Y = "--za-add-extension-button-y";
const WIDTH = "--za-columns-width";
/** Height of the button that adds extensions, which stands in the last row, with the gap below it. */
const BUTTON_SPACE = 33;

/** Extensions and categories of the user stand in a table of their own below the others. */
function divide(menu: CodeWorkspace["toolbox_"]["categoryMenu_"], secondTable: HTMLElement): void {
  const rows = menu.categories_.filter(({ isBuiltIn }) => !isBuiltIn).map(({ row_ }) => row_);
  const isDivided = rows.length === secondTable.childElementCount && rows.every((row) => secondTable.contains(row));
  if (!isDivided) secondTable.replaceChildren(...rows);
}

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { CategoryMenu } = await tab.traps.getBlockly();
  const secondTables = new WeakMap<object, HTMLElement>();
  tab.wrap(CategoryMenu.prototype, "populate", function (next, tree) {
    next(tree);
    const secondTable = secondTables.get(this);
    if (secondTable) divide(this, secondTable);
  });

  tab.whileEnabled(() => {
    document.body.classList.add("za-columns-enabled");
    return () => document.body.classList.remove("za-columns-enabled");
  });

  withWorkspace(tab, (workspace) => {
    const toolbox = workspace.getToolbox();
    const { categoryMenu_: menu, HtmlDiv: band } = toolbox;
    const panel = band.closest<HTMLElement>('[class*="gui_tab-panel_"]');
    const secondTable = element("div", "zorbelCategoryMenu zorbelCategorySecondMenu");
    secondTables.set(menu, secondTable);
    divide(menu, secondTable);
    menu.parentHtml_.append(secondTable);
    const layOut = (isAbove: boolean) => {
      toolbox.isAbove_ = isAbove;
      toolbox.position();
      workspace.getFlyout().reflow();
    };
    const observer = new ResizeObserver(() => {
      panel?.style.setProperty(BUTTON_Y, `${band.offsetHeight - BUTTON_SPACE}px`);
      panel?.style.setProperty(WIDTH, `${band.offsetWidth}px`);
      layOut(true);
    });
    observer.observe(band);
    layOut(true);
    return () => {
      observer.disconnect();
      for (const name of [BUTTON_Y, WIDTH]) panel?.style.removeProperty(name);
      secondTables.delete(menu);
      menu.table?.append(...menu.categories_.map(({ row_ }) => row_));
      secondTable.remove();
      layOut(false);
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
