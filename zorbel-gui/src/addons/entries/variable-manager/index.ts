/*
 * Adds a tab for variables after the sounds tab and shows a VariablesPanel while it is selected.
 * The tab index in the store decides: a click merely dispatches it, and follow then marks the tab
 * and opens or closes the panel. This is repeated for each new tab list and whenever the addon is
 * switched on or off. Meanwhile the panel is refreshed at intervals and commits its edits when the
 * project asks for them.
 */
import variableIcon from "lucide-static/icons/variable.svg?raw";
import { element } from "#runtime/util/element.ts";
import { queryActive } from "../../../lib/active-root.ts";
import { activateTab, SOUNDS_TAB_INDEX } from "../../../reducers/editor-tab.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { eachNew, isEditing } from "../../shared/each-new.ts";
import style from "./style.css?inline";
import { VariablesPanel } from "./variables-panel.ts";

const VARIABLES_TAB_INDEX = 3;
/** Milliseconds from one look at the values to the next. */
const INTERVAL = 100;

async function userscript(api: AddonPublicAPI): Promise<void> {
  const { addon, msg } = api;
  const { tab } = addon;
  const panel = new VariablesPanel(api);

  const icon = tab.recolorable();
  // An SVG used as an image takes no colour from the page around it, so currentColor has to be
  // replaced by a real one.
  icon.src = `data:image/svg+xml;base64,${btoa(variableIcon.replaceAll("currentColor", "#855cd6"))}`;
  const item = element(
    "li",
    tab.zorbelClass("gui_tab", "tabs_tab", { others: "za-var-manager-tab" }),
    icon,
    msg("variables"),
  );
  Object.assign(icon, { alt: "", draggable: false });
  item.id = "za-variable-manager-tab";
  item.dataset.zaId = "addon-variable-manager-tab";
  panel.root.setAttribute("aria-labelledby", item.id);
  tab.displayNoneWhileDisabled(item, { display: "flex" });
  item.addEventListener("click", () => tab.redux.dispatch(activateTab(VARIABLES_TAB_INDEX)));

  // There may be several class names in the string, and classList.toggle throws on a name with a
  // space in it.
  const selected = tab.zorbelClass("gui_is-selected", "tabs_tab-selected").split(" ");
  const follow = () => {
    const isSelected = tab.redux.state.zorbelGui.editorTab.activeTabIndex === VARIABLES_TAB_INDEX;
    // A window of the editor may still remember the tab.
    if (isSelected && tab.isDisabled) tab.redux.dispatch(activateTab(SOUNDS_TAB_INDEX));
    for (const name of selected) item.classList.toggle(name, isSelected);
    const container = queryActive('[class^="gui_tabs_"]');
    // Without a container on the page the panel is closed even if its tab is selected; the loop
    // below calls again once there is a new tab list.
    if (isSelected && !tab.isDisabled && container) panel.open(container);
    else panel.close();
  };
  // What is being typed goes to the project first, of which the store hears too.
  tab.redux.on(["zorbel-gui/navigation/ACTIVATE_TAB"], () => queueMicrotask(follow));
  const place = () => tab.appendToSharedSpace({ space: "afterSoundTab", element: item, order: 3 });
  tab.onSwitch(() => {
    // A hidden tab is a neighbour too, for which the one before it keeps room.
    if (tab.isDisabled) item.remove();
    else place();
    // Switching the addon off while its tab is selected has to close the panel and move on to the
    // sounds tab, which follow does.
    follow();
  });
  tab.traps.vm.runtime.on("EDITS_WANTED", () => panel.commit());
  afterStep(addon, () => panel.refresh(), INTERVAL);

  for await (const _ of eachNew(tab, 'ul[class*="gui_tab-list_"]', { reduxCondition: isEditing })) {
    // A new tab list doesn't contain the item yet. While the addon is disabled it stays out, but
    // follow still runs, in case the store has this tab selected.
    if (!tab.isDisabled) place();
    follow();
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
