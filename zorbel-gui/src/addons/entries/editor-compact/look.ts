/*
 * Holds the compact look as stylesheets and a header height, for the addon's script and the early
 * start to share. The height is added to the stage's hook under the addon's id.
 */
import { stageHooks } from "../../../lib/editor-hooks/stage.ts";
import addMenus from "./styles/add-menus.css?inline";
import assets from "./styles/assets.css?inline";
import code from "./styles/code.css?inline";
import dialogs from "./styles/dialogs.css?inline";
import hideLabels from "./styles/hide-labels.css?inline";
import menuBar from "./styles/menu-bar.css?inline";
import menuIcons from "./styles/menu-icons.css?inline";
import page from "./styles/page.css?inline";
import spriteProperties from "./styles/sprite-properties.css?inline";
import sprites from "./styles/sprites.css?inline";
import stageHeader from "./styles/stage-header.css?inline";
import tabs from "./styles/tabs.css?inline";

/**
 * The keys have to match the `url` entries under `userstyles` in the manifest. Order counts in the
 * joined sheet, since of equally specific rules the later one wins.
 */
export const compactStyles = {
  "userstyle.css": [page, menuBar, stageHeader, tabs, code, sprites, addMenus, assets, dialogs].join("\n"),
  "menu-icons.css": menuIcons,
  "hide-labels.css": hideLabels,
  "sprite-properties.css": spriteProperties,
};

/** Gives what the stage's buttons need less to the picture. Returns how to undo it. */
export const lowerHeader = (): (() => void) => stageHooks.headerHeight.add("editor-compact", () => 32);
