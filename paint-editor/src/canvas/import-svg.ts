import { isGroup } from "../items/kinds.ts";
import { applyMatrices } from "../items/scale.ts";
import { ensureClockwise } from "../items/walk.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import { artBoardCenter, CANVAS_SCALE } from "./art-board.ts";

export interface ParsedSvg {
  item: paper.Item;
  /** Where the document's coordinates begin. */
  origin: paper.Point;
}

/** The document's own tags without the prefix that some programs write, and with the namespace that some leave out. */
function repairTags(text: string): string {
  const plain = text.replace(/<(\/?)\s*svg:/g, "<$1");
  const [tag] = /<svg [^>]*>/.exec(plain) ?? [];
  return tag && !tag.includes("xmlns=") ? plain.replace("<svg ", '<svg xmlns="http://www.w3.org/2000/svg" ') : plain;
}

/** What SVG takes for granted and the library does not. */
const defaults = {
  fill: "black",
  "stroke-miterlimit": "4",
  "font-family": "Times New Roman, serif",
  "font-size": "16",
};

/**
 * Without a style sheet, the attributes and styles of the elements say everything. The library asks the browser for the
 * computed style of each element all the same, which takes most of the time of an import.
 */
function withoutStyleSheets<Result>(root: Element, act: () => Result): Result {
  if (root.querySelector("style, [class]")) return act();
  const { DomElement } = paper as unknown as { DomElement: { getStyles(element: Element): unknown } };
  const { getStyles } = DomElement;
  const nothing = {};
  DomElement.getStyles = () => nothing;
  try {
    return act();
  } finally {
    DomElement.getStyles = getStyles;
  }
}

/** The drawing of an SVG, not yet in the project, or null when it has none. */
export function parseSvg(text: string): ParsedSvg | null {
  const root = new DOMParser().parseFromString(repairTags(text), "text/xml").documentElement;
  const [x = 0, y = 0] = (root.getAttribute("viewBox") ?? "")
    .split(/[\s,]+/)
    .filter(Boolean)
    .map(Number);
  let item: paper.Item | null = null;
  try {
    if (root.localName === "svg") {
      for (const [name, value] of Object.entries(defaults)) {
        if (!root.hasAttribute(name)) root.setAttribute(name, value);
      }
      const options = { expandShapes: true, insert: false, applyMatrix: false };
      item = withoutStyleSheets(root, () => paper.project.importSVG(root as unknown as SVGElement, options as object));
    }
  } catch (error) {
    paintLog.error("SVG import failed:", error);
  }
  if (!item) return null;
  return { item, origin: Number.isNaN(x + y) ? new paper.Point(0, 0) : new paper.Point(x, y) };
}

/** A group that only gathers what it holds. */
const isPlainGroup = (item: paper.Item): item is paper.Group =>
  isGroup(item) && !item.clipped && item.opacity === 1 && item.blendMode === "normal";

/**
 * Puts a drawing onto the art board: at the canvas's scale, with the rotation centre of the costume in the middle. Without
 * one, the middle of the drawing lies there.
 */
export function placeSvg({ item, origin }: ParsedSvg, layer: paper.Layer, center: paper.Point | null): void {
  // What lies outside the document's own frame stays visible.
  if (isGroup(item) && item.clipped) item.children.find((child) => child.clipMask)!.remove();
  const middle = center ? center.subtract(origin) : new paper.Point(item.bounds.size).divide(2);
  // One step for all transforms of the document and our own: the tools work on paths in canvas units.
  item.matrix.prepend(new paper.Matrix().translate(artBoardCenter).scale(CANVAS_SCALE).translate(middle.negate()));
  applyMatrices(item);
  let root = item;
  if (isPlainGroup(root) && root.children.length === 1) {
    root = root.firstChild;
    root.remove();
  }
  ensureClockwise(root);
  layer.insertChild(0, root);
  if (isPlainGroup(root)) {
    for (const child of [...root.children]) if (isGroup(child) && child.children.length === 0) child.remove();
    root.ungroup();
  }
}
