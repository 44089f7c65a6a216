import { useLayoutEffect, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import boxStyles from "#widgets/layout/box.module.css";
import { setActiveRoot } from "../../lib/active-root.ts";
import styles from "./gui.module.css";

/**
 * The element of the editor area. There is one for all arrangements and windows: it moves between them with all that is
 * in it, which takes a moment only and loses nothing.
 */
export function useLiveArea(): HTMLElement {
  const [area] = useState(() => {
    const element = document.createElement("div");
    element.className = classNames(styles.editorWrapper, boxStyles.box);
    return element;
  });
  useLayoutEffect(() => {
    setActiveRoot(area);
    return () => setActiveRoot(null);
  }, [area]);
  return area;
}

type Movable = HTMLElement & { moveBefore?(node: Node, next: Node | null): void };

/** Puts the area first into an element, scrolled as it was. */
export function placeLiveArea(area: HTMLElement, place: HTMLElement): void {
  if (area.parentElement === place) return;
  if (area.isConnected && (place as Movable).moveBefore) (place as Movable).moveBefore!(area, place.firstChild);
  else place.prepend(area);
}
