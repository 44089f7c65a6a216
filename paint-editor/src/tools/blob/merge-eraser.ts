import { paintingLayer } from "../../canvas/layers.ts";
import { subtract } from "../../items/boolean.ts";
import { hasFill, hasOutline, isCompoundPath, isGroup } from "../../items/kinds.ts";
import { removeItem } from "../../items/remove-item.ts";
import { separateCompoundPath, withLookOf } from "../../items/separate.ts";
import paper from "../../paper.ts";

/** Within an outline that is not filled there is nothing to erase. */
function touches(eraser: paper.PathItem, path: paper.PathItem): boolean {
  if (hasFill(path)) return path.intersects(eraser);
  const lines = (isCompoundPath(path) ? path.children : [path]) as paper.Path[];
  return (
    path.getIntersections(eraser).length > 0 || lines.some(({ firstSegment }) => eraser.contains(firstSegment.point))
  );
}

/** The paths that an eraser may touch, also those in groups. */
function findErased(eraser: paper.PathItem): paper.PathItem[] {
  const paths: paper.PathItem[] = [];
  const visit = (item: paper.Item) => {
    if (!item.visible || item.clipMask || item.guide || !item.bounds.intersects(eraser.bounds)) return;
    if (isGroup(item)) item.children.forEach(visit);
    else if (item instanceof paper.PathItem && touches(eraser, item)) paths.push(item);
  };
  paintingLayer().children.forEach(visit);
  return paths;
}

/** What is left of the area of a path. */
function cutArea(path: paper.PathItem, eraser: paper.PathItem): paper.PathItem[] {
  const rest = subtract(path, eraser);
  // Better the old shape than none.
  if (!rest) return [path.clone({ insert: false })];
  if (isCompoundPath(rest)) return separateCompoundPath(rest);
  return rest.isEmpty() ? [] : [rest];
}

/** What is left of a path as a line. */
function cutLine(path: paper.PathItem, eraser: paper.PathItem): paper.PathItem[] {
  const rest = path.subtract(eraser, { insert: false, trace: false });
  const pieces = isCompoundPath(rest) ? (rest.removeChildren() as paper.PathItem[]) : [rest];
  return pieces.filter((piece) => !piece.isEmpty()).map((piece) => withLookOf(piece, path));
}

function cut(path: paper.PathItem, eraser: paper.PathItem): paper.PathItem[] {
  if (!hasFill(path)) return cutLine(path, eraser);
  if (!(path instanceof paper.Path) || path.closed || !hasOutline(path)) return cutArea(path, eraser);
  // Between the ends of an open path its area has no outline, which it would get as a closed one.
  const [area, line] = [path.clone({ insert: false }), path.clone({ insert: false })];
  area.strokeColor = null;
  line.fillColor = null;
  return [...cutArea(area, eraser), ...cutLine(line, eraser)];
}

/**
 * Takes the shape of an eraser out of the selected paths that it touches; if there are none, out of all. What falls apart
 * becomes several items. The last step changes the drawing. Returns whether there was anything to erase.
 */
export function* mergeEraser(eraser: paper.PathItem): Generator<void, boolean> {
  const touched = findErased(eraser);
  const selected = touched.filter((path) => path.selected);
  const cuts: { path: paper.PathItem; rest: paper.PathItem[] }[] = [];
  for (const path of selected.length > 0 ? selected : touched) {
    cuts.push({ path, rest: cut(path, eraser) });
    yield;
  }
  if (selected.length === 0) paper.project.deselectAll();
  for (const { path, rest } of cuts) {
    path.parent.insertChildren(path.index, rest);
    removeItem(path);
  }
  return cuts.length > 0;
}
