import { useSyncExternalStore } from "react";

/** The one context menu that is open. */
export interface OpenMenu {
  id: string;
  x: number;
  y: number;
  trigger: HTMLElement;
}

const HIDE_EVENT = "zorbel-context-menu-hide";

let openMenu: OpenMenu | null = null;
const listeners = new Set<() => void>();

function setOpenMenu(menu: OpenMenu | null): void {
  if (menu === openMenu) return;
  // Back to where the keyboard was, before an entry opens a dialog that remembers this place.
  if (document.activeElement?.closest("[role=menu]")) openMenu?.trigger.focus({ preventScroll: true });
  openMenu = menu;
  for (const listener of [...listeners]) listener();
}

if (typeof window !== "undefined") window.addEventListener(HIDE_EVENT, () => setOpenMenu(null));

export function showContextMenu(menu: OpenMenu): void {
  setOpenMenu(menu);
}

/** Closes the open context menu; scripts without this module send the same window event. */
export function hideContextMenus(): void {
  window.dispatchEvent(new Event(HIDE_EVENT));
}

export function useOpenMenu(): OpenMenu | null {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => openMenu,
  );
}
