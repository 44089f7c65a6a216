/*
 * Shows the number of the project's blocks on a button in the editor's menu bar, with a list by
 * category that opens from it. Changes to the project restart a timer, and the count is made anew
 * once they pause. One widget is built at the start and moved into the menu bars as they appear,
 * so its listeners and its state outlast a bar that is replaced.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { eachNew, isEditing } from "../../shared/each-new.ts";
import { countBlocks } from "./count-blocks.ts";
import style from "./style.css?inline";

/** How long a project has to rest before its blocks are counted again, in milliseconds. */
const REST = 1000;

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const { vm } = tab.traps;
  const total = element("span", "");
  const toggle = element("button", "za-block-count-toggle", total);
  toggle.type = "button";
  const list = element("ul", "za-block-count-list");
  const widget = element("div", "za-block-count", toggle, list);
  tab.displayNoneWhileDisabled(widget);

  const createRow = (name: string, number: number, className: string) =>
    element("li", className, element("span", "", name), element("b", "", String(number)));
  const refresh = () => {
    // Clones are among the targets too; countBlocks takes the block maps they share once.
    const count = countBlocks(vm.runtime.targets.map(({ blocks }) => blocks._blocks));
    total.textContent = msg("blocks", { num: count.total });
    // The rows are left alone while the list is closed. That is enough because open refreshes them
    // before they are seen.
    if (list.hidden) return;
    list.replaceChildren(
      ...Array.from(count.categories, ([id, number]) =>
        createRow(msg(`category-${id}`), number, number ? "" : "za-block-count-none"),
      ),
      ...Array.from(count.extensions, ([id, number]) =>
        createRow(id[0]!.toUpperCase() + id.slice(1), number, "za-block-count-extension"),
      ),
    );
  };
  // The class on the body changes only when the list really opens or closes. Presses elsewhere
  // call open(false) again and again, which would otherwise clear the class even when this list
  // had not set it.
  const open = (isOpen: boolean) => {
    // As one of the bar's menus it lies above what floats over the editor.
    if (list.hidden === isOpen) document.body.classList.toggle("menu-open", isOpen);
    list.hidden = !isOpen;
    toggle.ariaExpanded = String(isOpen);
    if (isOpen) refresh();
  };
  // A new list is not hidden, so this closes it and gives the button its first aria-expanded.
  open(false);

  toggle.addEventListener("click", () => open(!!list.hidden));
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || list.hidden) return;
    // Caught on the document in the capture phase, the Escape that closes the list does not reach
    // the editor below as well.
    event.stopPropagation();
    open(false);
  };

  // The document's listeners are tied to the signal; those on the vm and its runtime take none, so
  // the function returned below has to remove them.
  tab.whileEnabled((signal) => {
    // The code area keeps the events of its own presses to itself.
    document.addEventListener("pointerup", ({ target }) => widget.contains(target as Node) || open(false), {
      capture: true,
      signal,
    });
    document.addEventListener("keydown", handleKey, { capture: true, signal });
    let timer = 0;
    const refreshLater = () => {
      // Each change starts the wait afresh, so a burst of changes ends in one count.
      clearTimeout(timer);
      timer = window.setTimeout(refresh, REST);
    };
    vm.on("PROJECT_CHANGED", refreshLater);
    vm.runtime.on("PROJECT_LOADED", refreshLater);
    // Changes made while the addon was off were not heard, so the count is made at once.
    refresh();
    return () => {
      vm.off("PROJECT_CHANGED", refreshLater);
      vm.runtime.off("PROJECT_LOADED", refreshLater);
      // Otherwise a count that was still waiting would run after the addon is switched off.
      clearTimeout(timer);
      open(false);
    };
  });

  for await (const menu of eachNew(tab, 'div[class^="menu-bar_main-menu_"]', { reduxCondition: isEditing })) {
    // Closing before the move also clears the menu-open class, which would otherwise stay on the
    // body.
    open(false);
    menu.append(widget);
  }
}

export const resources: AddonResources = { "blockcount.js": userscript, "style.css": style };
