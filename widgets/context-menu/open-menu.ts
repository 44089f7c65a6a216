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

export const isContextMenuOpen = (id: string): boolean => openMenu?.id === id;

/** Closes the open context menu; scripts without this module send the same window event. */
export function hideContextMenus(): void {
  window.dispatchEvent(new Event(HIDE_EVENT));
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The context menu with this id while it is open. */
export function useOpenMenu(id: string): OpenMenu | null {
  // The framework remembers the state before the last one too. With the menu itself, that is its trigger and all around it.
  const place = useSyncExternalStore(subscribe, () => (openMenu?.id === id ? `${openMenu.x},${openMenu.y}` : null));
  return place === null ? null : openMenu;
}
