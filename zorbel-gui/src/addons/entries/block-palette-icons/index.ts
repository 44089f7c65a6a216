/*
 * Builds one style sheet from the fixed styles and a rule for each category's icon. The addon has
 * no script; the finished text is exported under the name that the manifest lists.
 */
import type { AddonResources } from "../../api.ts";
import myBlocks from "./icons/block_icon.svg";
import control from "./icons/control_icon.svg";
import events from "./icons/events_icon.svg";
import lists from "./icons/list_icon.svg";
import looks from "./icons/looks_icon.svg";
import motion from "./icons/motion_icon.svg";
import operators from "./icons/operators_icon.svg";
import sensing from "./icons/sensing_icon.svg";
import sound from "./icons/sound_icon.svg";
import variables from "./icons/variables_icon.svg";
import style from "./userstyle.css?inline";

/** By the id of the category. */
const icons = { motion, looks, sound, events, control, sensing, operators, variables, lists, myBlocks };

/**
 * Each key becomes part of a class name, so motion gives .zorbelCategoryId-motion. A key that
 * differs from the palette's id would match nothing, and that bubble would go without its icon.
 */
const rules = Object.entries(icons).map(
  ([id, address]) =>
    `.zorbelCategoryId-${id} .zorbelCategoryItemBubble::after { background-image: url("${address}"); }`,
);

/**
 * The rules come after the fixed styles, so at equal specificity they win.
 */
export const resources: AddonResources = { "userstyle.css": [style, ...rules].join("\n") };
