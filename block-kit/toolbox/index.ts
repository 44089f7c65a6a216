/*
 * Puts the palette and the category column to use: their classes go onto the shared `kit` object
 * and into Blockly's registry, which injection asks for the toolbox and flyout to build. So
 * `installToolbox` has to run before a workspace with a toolbox is injected.
 */
import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { Category, CategoryMenu } from "./category-menu.ts";
import { installDataCategory } from "./data-category.ts";
import { VerticalFlyout } from "./palette.ts";
import { installToolboxWorkspace, Toolbox } from "./toolbox.ts";

/** The toolbox that every workspace starts with, until `updateToolbox` fills it. */
export const emptyToolbox = { kind: "categoryToolbox", contents: [] };

export function installToolbox(): void {
  const { Type, register, DEFAULT } = Blockly.registry;
  kit.VerticalFlyout = VerticalFlyout;
  kit.Flyout = VerticalFlyout;
  kit.Toolbox = Toolbox;
  kit.CategoryMenu = CategoryMenu;
  kit.Category = Category;
  kit.refreshStatusButtons = (workspace) => (workspace.getFlyout() as VerticalFlyout | null)?.refreshStatusButtons();
  // The last argument allows replacing Blockly's own entry; without it `register` throws for a
  // name already taken.
  register(Type.TOOLBOX, DEFAULT, Toolbox as never, true);
  register(Type.FLYOUTS_VERTICAL_TOOLBOX, DEFAULT, VerticalFlyout as never, true);
  installDataCategory();
  installToolboxWorkspace();
}
