/*
 * Applies the look of six add-ons in one synchronous pass. Four hand over their sheets as inlined
 * text, under the add-on's id; the other two have functions of their own. Importing the sheets
 * directly avoids going through the add-ons' index modules.
 */
import menuIcons from "./entries/custom-menu-bar/menu-icons.css?inline";
import menuLabels from "./entries/custom-menu-bar/menu-labels.css?inline";
import reverseOrder from "./entries/editor-buttons-reverse-order/userstyle.css?inline";
import { lookCompactFromStart } from "./entries/editor-compact/from-start.ts";
import stageLeft from "./entries/editor-stage-left/stageleft.css?inline";
import removeBackpack from "./entries/pq-remove-backpack/remove-backpack.css?inline";
import { foldPropertiesFromStart } from "./entries/sprite-properties/from-start.ts";
import { styleFromStart } from "./runtime/style-from-start.ts";

/** Add-ons start once the editor is there. The look of these is there before, or everything would move then. */
export function lookAsChosenFromStart(): void {
  lookCompactFromStart();
  foldPropertiesFromStart();
  // This add-on has two sheets, so both go in one call, keyed by file name.
  styleFromStart("custom-menu-bar", { "menu-icons.css": menuIcons, "menu-labels.css": menuLabels });
  styleFromStart("editor-buttons-reverse-order", { "userstyle.css": reverseOrder });
  styleFromStart("editor-stage-left", { "stageleft.css": stageLeft });
  styleFromStart("pq-remove-backpack", { "remove-backpack.css": removeBackpack });
}
