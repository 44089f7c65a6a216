import { isGroup } from "../items/kinds.ts";
import { applyMatrices, scaleAbout } from "../items/scale.ts";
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
      item = paper.project.importSVG(
        root as unknown as SVGElement,
        { expandShapes: true, insert: false, applyMatrix: false } as object,
      );
    }
  } catch (error) {
    paintLog.error("SVG import failed:", error);
  }
  if (!item) return null;
  // The tools work on paths in canvas units.
  applyMatrices(item);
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
  const { width, height } = item.bounds;
  let root = item;
  // What lies outside the document's own frame stays visible.
  if (isGroup(root) && root.clipped) root.children.find((child) => child.clipMask)!.remove();
  if (isPlainGroup(root) && root.children.length === 1) {
    root = root.firstChild;
    root.remove();
  }
  ensureClockwise(root);
  scaleAbout(root, CANVAS_SCALE, new paper.Point(0, 0));
  root.translate(
    artBoardCenter.subtract(center ? center.subtract(origin).multiply(CANVAS_SCALE) : new paper.Point(width, height)),
  );
  layer.insertChild(0, root);
  if (isPlainGroup(root)) {
    for (const child of [...root.children]) if (isGroup(child) && child.children.length === 0) child.remove();
    root.ungroup();
  }
}
