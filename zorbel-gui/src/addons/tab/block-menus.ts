import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { ContextMenuItem } from "#block-kit/menus/context-menu.ts";
import type { AddonTab } from "./tab.ts";

type MenuCallback = (items: ContextMenuItem[], block: BlockSvg | null) => ContextMenuItem[];

/** The menus that a callback changes: of the empty code area, of its blocks, of the palette, of comments. */
export type BlockMenuKinds = Partial<Record<"workspace" | "blocks" | "flyout" | "comments", boolean>>;

interface Registration extends BlockMenuKinds {
  tab: AddonTab;
  callback: MenuCallback;
}

const keys = new Set<string>();
let registrations: Registration[] = [];

/** What the menu that opens belongs to. */
function openingMenu(kit: Kit): { kind: keyof BlockMenuKinds; block: BlockSvg | null } {
  const gesture = (kit.getMainWorkspace() as { currentGesture_?: InstanceType<Kit["Gesture"]> } | null)
    ?.currentGesture_;
  const block = gesture?.targetBlock_ ?? null;
  if (gesture?.flyout_) return { kind: "flyout", block };
  if (gesture?.startBubble_) return { kind: "comments", block };
  return { kind: block ? "blocks" : "workspace", block };
}

/** Every menu of the block editor passes through the kit's `show`. */
function changeMenus(kit: Kit): void {
  const { show } = kit.ContextMenu;
  kit.ContextMenu.show = function (event, items, rtl) {
    const { kind, block } = openingMenu(kit);
    let result = items;
    for (const { callback, tab, [kind]: isMeant } of registrations) {
      if (!isMeant || tab.isDisabled) continue;
      try {
        result = callback(result, block) ?? result;
      } catch (error) {
        console.error("Error while calling context menu callback: ", error);
      }
    }
    show.call(this, event, result, rtl);
  };
}

export function createBlockContextMenu(
  tab: AddonTab,
  callback: MenuCallback,
  { workspace = false, blocks = false, flyout = false, comments = false }: BlockMenuKinds = {},
): void {
  const key = JSON.stringify([tab._id, workspace, blocks, flyout, comments, String(callback)]);
  if (keys.has(key)) return;
  if (!keys.size) void tab.traps.getBlockly().then(changeMenus);
  keys.add(key);
  registrations.push({ tab, callback, workspace, blocks, flyout, comments });
  registrations = registrations.toSorted((one, other) => one.tab._menuOrder - other.tab._menuOrder);
}
