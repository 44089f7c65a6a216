import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import type { Desk } from "../../containers/editor-windows/editor-windows.ts";
import { SPRITES } from "../../containers/editor-windows/places.ts";

/**
 * A window that is closed, minimised or brought back takes its buttons with it. Who works with keys goes on at what
 * stands in its place; after a click the keys belong to the project.
 */
export function useKeptFocus(room: RefObject<HTMLElement | null>, desk: Desk): void {
  const last = useRef<{ element: HTMLElement; id: string } | null>(null);
  useEffect(() => {
    const element = room.current!;
    const note = ({ target }: FocusEvent) => {
      const button = target as HTMLElement;
      const { minimizedId, windowId } = button.closest<HTMLElement>(PLACES)?.dataset ?? {};
      const id = windowId ?? minimizedId;
      last.current = id !== undefined && button.matches(":focus-visible") ? { element: button, id } : null;
    };
    element.addEventListener("focusin", note);
    return () => element.removeEventListener("focusin", note);
  }, [room]);
  useLayoutEffect(() => {
    if (!last.current || last.current.element.isConnected || document.activeElement !== document.body) return;
    const places = [...room.current!.querySelectorAll<HTMLElement>(PLACES)];
    const find = (id: string | null) =>
      places.find(({ dataset }) => id !== null && (dataset.windowId ?? dataset.minimizedId) === id);
    const next = find(last.current.id) ?? find(desk.activeId) ?? find(SPRITES);
    last.current = null;
    (next?.matches("button") ? next : next?.querySelector<HTMLElement>("button"))?.focus();
  }, [room, desk]);
}

const PLACES = "[data-window-id], [data-minimized-id]";
