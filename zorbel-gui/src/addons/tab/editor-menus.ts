/*
 * Puts entries of add-ons into the editor's own context menus, those of tiles and monitors.
 * Registrations wait in a map until a menu opens. The listener then asks each for its items, drops
 * those that don't belong to what was right-clicked, and appends the rest to the menu. A fixed
 * entry is stored as a function that returns it, so that fixed and dynamic registrations take the
 * same path. Elements are built anew for each opening, bound to the context that their callback
 * receives when chosen.
 */
import { flushSync } from "react-dom";
import { classNames } from "#widgets/class-names.ts";
import contextMenuStyles from "#widgets/context-menu/context-menu.module.css";
import { hideContextMenus } from "#widgets/context-menu/index.ts";
import { menuHooks } from "../../lib/editor-hooks/menus.ts";
import type { SharedSpace } from "./shared-spaces.ts";
import type { AddonTab } from "./tab.ts";

/** What was right-clicked. */
export interface EditorMenuContext {
  /**
   * The whole menu that is opening, not a single entry of it.
   */
  menuItem: HTMLElement;
  target: HTMLElement;
  /** "sprite", "costume", "sound", or "monitor_" with the monitor's look. */
  type: string;
  name: string;
  itemId: string | number;
  index: number;
}

export interface EditorMenuOptions {
  label: string;
  /**
   * If left out, the entry is for each type that its position allows.
   */
  types?: readonly string[];
  condition?: (context: EditorMenuContext) => boolean;
  /** Draws a line above the entry. */
  border?: boolean;
  dangerous?: boolean;
  className?: string;
  position: SharedSpace;
  order?: number;
}

export type MenuAction = (context: EditorMenuContext) => void;
type EditorMenuItem = EditorMenuOptions & { callback: MenuAction };
/** Asked at every opening. */
export type DynamicItems = (
  type: string,
  context: EditorMenuContext,
) => readonly (EditorMenuItem | null | undefined)[] | EditorMenuItem | null | undefined;

interface Registration {
  tab: AddonTab;
  items: DynamicItems;
}

/** By what tells them apart when a script runs again: its callbacks are then others with the same text. */
const registrations = new Map<string, Registration>();

/**
 * Callbacks of the same text with the same settings share a key, and the first registration stays.
 * Options left out count as their defaults: no `border` and `border: false` give the same key.
 */
function keyOf(addonId: string, callback: unknown, options?: EditorMenuOptions): string {
  const { className = "", dangerous, border, order = null, position = "", types = [] } = options ?? {};
  const settings = { className, dangerous: !!dangerous, border: !!border, order, position, types };
  return `${addonId}::${options ? JSON.stringify(settings) : "__dynamic__"}::${callback}`;
}

/** Tiles and monitors have places of their own, also for entries that are for every type. */
const belongsInto = ({ condition, position, types }: EditorMenuOptions, context: EditorMenuContext): boolean =>
  (position === "monitor") === context.type.startsWith("monitor_") &&
  (!types || types.includes(context.type)) &&
  (!condition || condition(context));

function createEntry(tab: AddonTab, item: EditorMenuItem, context: EditorMenuContext): HTMLElement {
  const entry = document.createElement("div");
  entry.className = classNames(
    contextMenuStyles.menuItem,
    item.border && contextMenuStyles.menuItemBordered,
    item.dangerous && contextMenuStyles.menuItemDanger,
    "za-ctx-menu",
    item.className,
  );
  entry.role = "menuitem";
  entry.tabIndex = -1;
  const label = document.createElement("span");
  label.textContent = item.label;
  entry.append(label);
  tab.displayNoneWhileDisabled(entry, { display: "block" });
  const choose = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
    // The callback finds the page without the menu.
    flushSync(hideContextMenus);
    item.callback(context);
  };
  // Acts on the press already. The click that follows a real press has a `detail` of 1 or more and
  // is passed over below, so the action runs once.
  entry.addEventListener("mousedown", (event) => event.button === 0 && choose(event));
  // Clicks of scripts and of assistive technology come without a press.
  entry.addEventListener("click", (event) => event.detail === 0 && choose(event));
  return entry;
}

menuHooks.contextMenuOpening.on("addons", ({ menu, trigger, type, id, name, index }) => {
  const context: EditorMenuContext = { menuItem: menu, target: trigger, type, name, itemId: id, index };
  for (const { tab, items } of registrations.values()) {
    // A registration that throws loses only its remaining items: those appended before stay, and
    // the next registrations still get their turn.
    try {
      for (const item of [items(type, context)].flat()) {
        // For the position "monitor" and the type "sprite", `belongsInto` compares true with
        // false, and the entry is dropped.
        if (!item || !belongsInto(item, context)) continue;
        const element = createEntry(tab, item, context);
        tab.appendToSharedSpace({ space: item.position, order: item.order ?? 0, scope: menu, element });
      }
    } catch (error) {
      console.error(`The entries of the add-on ${tab._id} are missing from a menu:`, error);
    }
  }
});

export function createEditorContextMenu(
  tab: AddonTab,
  callback: MenuAction | DynamicItems,
  options?: EditorMenuOptions,
): void {
  const key = keyOf(tab._id, callback, options);
  if (registrations.has(key)) return;
  // Without options the callback is not an action but the source of the items.
  const item = options && { ...options, callback: callback as MenuAction };
  registrations.set(key, { tab, items: item ? () => item : (callback as DynamicItems) });
}
