/*
 * Puts a search field on top of the dropdown menus of blocks, and lets what is typed there become
 * the name of a new variable, list or broadcast. dropdownCreate adds the creation entries with an
 * empty name, the wrapped show rates them for each query and keeps the query in typed, and
 * onItemSelected reads typed when one of them is chosen.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { creations, isFree, rate } from "./entries.ts";
import { addSearchField } from "./search-field.ts";
import style from "./userscript.css?inline";

const findCreation = (value: string | undefined) => creations.find(({ id }) => id === value);

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const { vm } = tab.traps;
  const { DropDownDiv, FieldVariable } = await tab.traps.getBlockly();
  /** What stands in the field of the menu that was opened last. */
  let typed = "";

  tab.wrap(DropDownDiv, "show", (next, owner, ...place) => {
    const content = DropDownDiv.getContentDiv();
    const menu = content.querySelector<HTMLElement>(".blocklyDropdownMenu");
    if (!menu) return next(owner, ...place);
    const field = addSearchField(menu, {
      rate(row, query) {
        // The first ranking runs while the field is added and still empty, so typed does not keep
        // a name from an earlier menu.
        typed = query;
        const { value = "" } = row.dataset;
        const creation = findCreation(value);
        if (!creation) return rate(row.textContent, value, query);
        // A creation entry is hidden while nothing is typed or the name is taken. Otherwise its 0
        // ranks it below exact matches and names that start with the query.
        if (!query || !isFree(query, creation, vm)) return -1;
        row.querySelector(".goog-menuitem-content")!.lastChild!.textContent = msg(creation.id, { name: query });
        return 0;
      },
      isChoiceNeeded: owner instanceof FieldVariable && owner.defaultType_ === "broadcast_msg",
      close: () => DropDownDiv.hide(),
    });
    tab.displayNoneWhileDisabled(field, { display: "flex" });
    const isBelow = next(owner, ...place);
    // It stays as it is while rows are hidden, and new names are divided into lines.
    const { height, width } = getComputedStyle(content);
    // Read only after next, so that these are the sizes of the opened menu with the field in it.
    Object.assign(content.style, { height, width });
    menu.style.width = getComputedStyle(menu).width;
    return isBelow;
  });

  tab.wrap(FieldVariable.prototype, "dropdownCreate", function (next) {
    const offered = creations.filter(({ type }) => type === this.defaultType_);
    return [...next(), ...offered.map(({ id }): [string, string] => [msg(id, { name: "" }), id])];
  });
  tab.wrap(FieldVariable.prototype, "onItemSelected", function (next, menu, item) {
    const creation = findCreation(item.getValue());
    if (creation) this.chooseNew(typed, creation.isLocal);
    else next(menu, item);
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "userscript.css": style };
