import type { Point } from "#widgets/geometry.ts";
import { findPaintedScripts } from "../../containers/editor-windows/paint-scripts.ts";
import { SNAPSHOT } from "../active-root.ts";
import { isInside } from "./client-point.ts";

/** The tile or window of a target that lies at a point, unless the code area covers it there. */
function findDropElement({ x, y }: Point): Element | null {
  for (const element of document.elementsFromPoint(x, y)) {
    const place = element.closest("[data-block-drop-target-id]");
    if (place || element.closest("[data-za-active-editor-root]")) return place;
  }
  return null;
}

/** Id of the target that would get blocks at a point. */
export const findBlockDropTarget = (point: Point): string | null =>
  findDropElement(point)?.getAttribute("data-block-drop-target-id") ?? null;

/** Where in its code area that is, if a window shows it. */
export function findPlaceInCode(point: Point): Point | null {
  const picture = findDropElement(point)?.querySelector(SNAPSHOT);
  const painted = picture && findPaintedScripts(picture);
  const palette = picture?.querySelector(".blocklyFlyout")?.getBoundingClientRect();
  if (!painted || (palette && isInside(point, palette))) return null;
  const { left, top } = painted.element.getBoundingClientRect();
  const { x, y, scale } = painted.view;
  return { x: (point.x - left - x) / scale, y: (point.y - top - y) / scale };
}
