import type { Point } from "#widgets/geometry.ts";
import { BACKPACK, SNAPSHOT } from "../../lib/active-root.ts";
import { isInside } from "../../lib/drag/client-point.ts";
import { findPaintedScripts } from "../editor-windows/paint-scripts.ts";

const CODE = "[data-za-active-editor-root]";

/** What lies uppermost at a point: the live editor area, the tile or window of a target, or another window. */
function findUppermost({ x, y }: Point): Element | null {
  for (const element of document.elementsFromPoint(x, y)) {
    const place = element.closest(`[data-block-drop-target-id], ${CODE}, [data-window-id]`);
    if (place) return place;
  }
  return null;
}

/** Whether something covers the code area, or what lies beyond its edges, at a point. */
export const isCodeCovered = (point: Point): boolean => findUppermost(point)?.matches(CODE) === false;

function isOnBackpack(place: Element | null, point: Point): boolean {
  const strip = place?.querySelector(`${SNAPSHOT} ${BACKPACK} > div`);
  return Boolean(strip && isInside(point, strip.getBoundingClientRect()));
}

/** Whether a point lies on the opened backpack in the picture of a window. There is one backpack for all of them. */
export const isOnPicturedBackpack = (point: Point): boolean => isOnBackpack(findUppermost(point), point);

function findDropElement(point: Point): Element | null {
  const uppermost = findUppermost(point);
  return uppermost?.matches("[data-block-drop-target-id]") && !isOnBackpack(uppermost, point) ? uppermost : null;
}

/** Id of the target that would get blocks at a point. */
export const findBlockDropTarget = (point: Point): string | null =>
  findDropElement(point)?.getAttribute("data-block-drop-target-id") ?? null;

/** The same for what tiles take by themselves: only windows count. */
export const findDropWindowTarget = (point: Point): string | null =>
  findDropElement(point)?.matches("[data-window-id]") ? findBlockDropTarget(point) : null;

/** Where in its code area that is, if a window shows that place. Scripts count `x` from the side where reading starts. */
export function findPlaceInCode(point: Point, isRtl: boolean): Point | null {
  const picture = findDropElement(point)?.querySelector(SNAPSHOT);
  const painted = picture && findPaintedScripts(picture);
  const palette = picture?.querySelector(".blocklyFlyout")?.getBoundingClientRect();
  const area = painted?.element.getBoundingClientRect();
  // On the window's title or below its scripts it would lie out of sight.
  if (!area || !isInside(point, area) || (palette && isInside(point, palette))) return null;
  const { x, y, scale } = painted!.view;
  const fromLeft = (point.x - area.left - x) / scale;
  return { x: isRtl ? -fromLeft : fromLeft, y: (point.y - area.top - y) / scale };
}
