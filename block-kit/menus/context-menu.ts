import type * as Blockly from "blockly/core";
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

type Builder = (items: ContextMenuItem[], block: Blockly.BlockSvg | null) => ContextMenuItem[];
type Target = "blocks";

const builders = new Map<object, { build: Builder; targets: readonly Target[] }>();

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
    kit.WidgetDiv.show(ContextMenu, rtl, () => menu.element.remove(), kit.getMainWorkspace?.());
    kit.WidgetDiv.DIV?.append(menu.element);
    place(menu.element, clientX, clientY, rtl);
    menu.focus();
  },

  hide(): void {
    // Add-ons undo their colouring of the layer in `hide`, so it is called whoever owns the layer.
    kit.WidgetDiv.hide(true);
  },

  /** Lets `build` change the items of every menu of a block before it shows. */
  addDynamicMenuItem(build: Builder, { targetNames }: { targetNames: readonly Target[] }): object {
    const handle = {};
    builders.set(handle, { build, targets: targetNames });
    return handle;
  },

  deleteDynamicMenuItem(handle: object): void {
    builders.delete(handle);
  },
};

/** The items with what the registered builders made of them. */
export function withDynamicItems(items: ContextMenuItem[], target: Target, block: Blockly.BlockSvg): ContextMenuItem[] {
  let result = items;
  for (const { build, targets } of builders.values()) {
    if (targets.includes(target)) result = build(result, block) ?? result;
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
