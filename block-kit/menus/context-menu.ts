import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { Menu } from "./menu.ts";

declare module "../kit.ts" {
  interface Kit {
    ContextMenu: typeof ContextMenu;
  }
}

export interface ContextMenuItem {
  /** Shown as it is. */
  text: string;
  enabled?: boolean;
  callback?: () => void;
  /** Draws a line above the item. */
  separator?: boolean;
}

/** What a menu is for: the empty code area, a block of it, one of the palette, a comment. */
export type MenuKind = "workspace" | "blocks" | "flyout" | "comments";
type Builder = (items: ContextMenuItem[], block: BlockSvg | null, kind: MenuKind) => ContextMenuItem[];

interface BuilderOptions {
  targetNames: readonly MenuKind[];
  /** Whoever has a higher one comes later, and so stands further down. Others come in the order in which they began. */
  place?: number;
}

const builders = new Map<object, BuilderOptions & { build: Builder }>();

/** The block or comment that the open menu is about. */
let subject: object | null = null;

/** All menus that a right click opens in the code area and the palette. */
export const ContextMenu = {
  show(event: Event, items: ContextMenuItem[], rtl = false): void {
    kit.WidgetDiv.hide(true);
    if (!items.length) return;
    const { clientX = 0, clientY = 0 } = event as Partial<PointerEvent>;
    const menu = new Menu(
      items.map(({ text, enabled, callback, separator }) => ({
        text,
        enabled: enabled !== false,
        border: separator,
        run: () => {
          kit.ContextMenu.hide();
          callback?.();
        },
      })),
      { kind: "blocklyContextMenu", rtl, openedAt: { x: clientX, y: clientY } },
    );
    const opened = new AbortController();
    const opener = document.activeElement;
    const dispose = () => {
      subject = null;
      opened.abort();
      const hadFocus = document.activeElement === menu.element;
      menu.element.remove();
      // Blocks get the keyboard back by themselves, categories don't.
      if (hadFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
    kit.WidgetDiv.show(ContextMenu, rtl, dispose, kit.getMainWorkspace?.());
    kit.WidgetDiv.DIV?.append(menu.element);
    place(menu.element, clientX, clientY, rtl);
    menu.focus();
    // The library closes it only for presses in a workspace.
    const closeOutside = ({ target }: PointerEvent) => menu.element.contains(target as Node) || kit.ContextMenu.hide();
    document.addEventListener("pointerdown", closeOutside, { capture: true, signal: opened.signal });
  },

  hide(): void {
    // Add-ons undo their colouring of the layer in `hide`, so it is called whoever owns the layer.
    kit.WidgetDiv.hide(true);
  },

  /** Lets `build` change the items of every menu of these kinds before it shows. */
  addDynamicMenuItem(build: Builder, options: BuilderOptions): object {
    const handle = {};
    builders.set(handle, { ...options, build });
    return handle;
  },

  deleteDynamicMenuItem(handle: object): void {
    builders.delete(handle);
  },
};

/** Opens a menu that closes when what it is about goes: others may delete it meanwhile. */
export function showMenuOf(owner: object | null, event: Event, items: ContextMenuItem[], rtl: boolean): void {
  kit.ContextMenu.show(event, items, rtl);
  if (items.length > 0) subject = owner;
}

export function closeMenuOf(owner: object): void {
  if (owner === subject) kit.ContextMenu.hide();
}

/** The items with what the registered builders made of them. */
export function withDynamicItems(
  items: ContextMenuItem[],
  kind: MenuKind,
  block: BlockSvg | null = null,
): ContextMenuItem[] {
  const meant = [...builders.values()].filter(({ targetNames }) => targetNames.includes(kind));
  let result = items;
  for (const { build } of meant.toSorted(({ place: one = 0 }, { place: other = 0 }) => one - other)) {
    result = build(result, block, kind) ?? result;
  }
  return result;
}

/** Opens at the pointer, and turns to the other side where the window ends. */
function place(element: HTMLElement, x: number, y: number, rtl: boolean): void {
  const layer = element.parentElement as HTMLElement;
  Object.assign(layer.style, { left: "0", top: "0", height: "" });
  const origin = layer.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = element;
  const { clientWidth, clientHeight } = document.documentElement;
  const wanted = rtl ? x - width : x;
  const turned = rtl ? x : x - width;
  const fits = wanted >= 0 && wanted + width <= clientWidth;
  const left = Math.max(0, Math.min(fits ? wanted : turned, clientWidth - width));
  const top = y + height <= clientHeight ? y : Math.max(0, y - height);
  layer.style.left = `${left - origin.left}px`;
  layer.style.top = `${top - origin.top}px`;
}
