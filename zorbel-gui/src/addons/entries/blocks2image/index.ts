/*
 * Adds menu entries that save blocks as SVG or PNG: on the code area for all scripts, on a block
 * for that block and what hangs on it. Both menus share one builder of entries and differ in the
 * blocks they hand to the export.
 */
import type { BlockSvg } from "blockly/core";
import type { ContextMenuItem } from "#block-kit/menus/context-menu.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addMenuItems } from "../../shared/add-menu-items.ts";
import { exportPicture } from "./export-picture.ts";

function userscript({ addon: { tab }, msg }: AddonPublicAPI): void {
  const items = (what: "all" | "selected", enabled: boolean, blocks: () => BlockSvg[]): ContextMenuItem[] =>
    (["SVG", "PNG"] as const).map((format) => ({
      text: msg(`export_${what}_to_${format}`),
      enabled,
      // The blocks are fetched only once an entry is chosen, not when the menu opens.
      callback: () => exportPicture(blocks(), format),
    }));
  tab.createBlockContextMenu(
    (menu) => {
      // Asking the workspace for its blocks would have all of them made.
      const hasScripts = !!tab.traps.vm.editingTarget?.blocks.getScripts().length;
      return addMenuItems(
        menu,
        items("all", hasScripts, () => tab.traps.getWorkspace()?.getTopBlocks(false) ?? []),
      );
    },
    { workspace: true },
  );
  tab.createBlockContextMenu(
    (menu, block) =>
      addMenuItems(
        menu,
        items("selected", true, () => [block!]),
      ),
    { blocks: true },
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
