import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { ContextMenu, type ContextMenuItem, showMenuOf, withDynamicItems } from "./context-menu.ts";
import { installFocusRule } from "./focus-rule.ts";
import { blockItems, variableItems, workspaceItems } from "./items.ts";
import { installOverlays } from "./overlays.ts";

/** Opens the menu of a block; in the palette it holds only what concerns its variable or custom block. */
export function showBlockMenu(block: BlockSvg, event: Event): void {
  if (block.workspace.isReadOnly() || !block.contextMenu) return;
  const items: ContextMenuItem[] = block.isInFlyout ? variableItems(block) : blockItems(block, event);
  // Definitions add their own items, and scripts may take them away.
  block.customContextMenu?.(items as never);
  const kind = block.isInFlyout ? "flyout" : "blocks";
  // Those of the palette are made anew all the time.
  showMenuOf(block.isInFlyout ? null : block, event, withDynamicItems(items, kind, block), block.RTL);
}

export function installMenus(): void {
  installFocusRule();
  installOverlays();
  kit.ContextMenu = ContextMenu;
  Blockly.WorkspaceSvg.prototype.showContextMenu = function (event: Event) {
    if (this.isReadOnly() || this.isFlyout) return;
    kit.ContextMenu.show(event, withDynamicItems(workspaceItems(this, event as MouseEvent), "workspace"), this.RTL);
  };
}
