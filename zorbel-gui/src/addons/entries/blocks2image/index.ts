import type { BlockSvg } from "blockly/core";
import type { ContextMenuItem } from "#block-kit/menus/context-menu.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addMenuItems } from "../../shared/add-menu-items.ts";
import { exportPicture } from "./export-picture.ts";

function userscript({ addon: { tab }, msg }: AddonPublicAPI): void {
  const items = (what: "all" | "selected", blocks: BlockSvg[]): ContextMenuItem[] =>
    (["SVG", "PNG"] as const).map((format) => ({
      text: msg(`export_${what}_to_${format}`),
      enabled: blocks.length > 0,
      callback: () => exportPicture(blocks, format),
    }));
  tab.createBlockContextMenu(
    (menu) => addMenuItems(menu, items("all", tab.traps.getWorkspace()?.getTopBlocks(false) ?? [])),
    { workspace: true },
  );
  tab.createBlockContextMenu((menu, block) => addMenuItems(menu, items("selected", [block!])), { blocks: true });
}

export const resources: AddonResources = { "userscript.js": userscript };
