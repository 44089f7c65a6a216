import type { Point } from "#widgets/geometry.ts";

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
  const picture = findDropElement(point)?.querySelector("[data-editor-window-snapshot] .injectionDiv > .blocklySvg");
  const palette = picture?.parentElement?.querySelector(".blocklyFlyout")?.getBoundingClientRect();
  const matrix = picture?.querySelector<SVGGElement>(".blocklyBlockCanvas")?.getScreenCTM();
  if (!matrix || (palette && point.x >= palette.left && point.x <= palette.right)) return null;
  const { x, y } = DOMPoint.fromPoint(point).matrixTransform(matrix.inverse());
  return { x, y };
}
