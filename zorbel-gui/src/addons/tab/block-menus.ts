/*
 * Lets add-ons change the context menus of the block editor. Registrations gather in one list for
 * all add-ons, and the first of them hooks a single function into the kit once that is there. When
 * a menu is built, this function passes the items through the callbacks in turn, so that a later
 * callback sees what earlier ones did.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { ContextMenuItem, MenuKind } from "#block-kit/menus/context-menu.ts";
import type { AddonTab } from "./tab.ts";

type MenuCallback = (items: ContextMenuItem[], block: BlockSvg | null) => ContextMenuItem[];

/** The menus that a callback changes: of the empty code area, of its blocks, of the palette, of comments. */
export type BlockMenuKinds = Partial<Record<MenuKind, boolean>>;

interface Registration extends BlockMenuKinds {
  tab: AddonTab;
  callback: MenuCallback;
}

const keys = new Set<string>();
let registrations: Registration[] = [];

function changeItems(items: ContextMenuItem[], block: BlockSvg | null, kind: MenuKind): ContextMenuItem[] {
  let result = items;
  for (const { callback, tab, [kind]: isMeant } of registrations) {
    if (!isMeant || tab.isDisabled) continue;
    // One that fails half-way leaves the menu as it was.
    const changed = [...result];
    try {
      // A callback may return a list of its own, or return nothing and change its copy in place.
      result = callback(changed, block) ?? changed;
    } catch (error) {
      console.error("Error while calling context menu callback: ", error);
    }
  }
  return result;
}

function changeMenus({ ContextMenu }: Kit): void {
  ContextMenu.addDynamicMenuItem(changeItems, { targetNames: ["workspace", "blocks", "flyout", "comments"] });
}

export function createBlockContextMenu(
  tab: AddonTab,
  callback: MenuCallback,
  { workspace = false, blocks = false, flyout = false, comments = false }: BlockMenuKinds = {},
): void {
  const key = JSON.stringify([tab._id, workspace, blocks, flyout, comments, String(callback)]);
  if (keys.has(key)) return;
  // Has to come before the key is added: an empty set marks the first registration, the only one
  // that hooks into the kit.
  if (!keys.size) void tab.traps.getBlockly().then(changeMenus);
  keys.add(key);
  registrations.push({ tab, callback, workspace, blocks, flyout, comments });
  // The sort is stable, so callbacks of equal order run as they were registered.
  registrations = registrations.toSorted((one, other) => one.tab._menuOrder - other.tab._menuOrder);
}
