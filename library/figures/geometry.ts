// The vector library outside a page: it looks for a window in `self`, and does without one when it finds none.
const globals = globalThis as { self?: unknown };
globals.self ??= { navigator: { userAgent: "" } };

export const { default: geometry } = await import("paper/dist/paper-core.js");

geometry.setup(new geometry.Size(1, 1));
geometry.settings.insertItems = false;

/** A shape from the data of an SVG path. */
export function pathFrom(data: string, fillRule: "nonzero" | "evenodd" = "nonzero"): paper.PathItem {
  const path = geometry.PathItem.create(data);
  path.fillRule = fillRule;
  return path;
}

export const rectangle = (left: number, top: number, right: number, bottom: number, radius = 0): paper.PathItem =>
  new geometry.Path.Rectangle(
    new geometry.Rectangle(left, top, right - left, bottom - top),
    new geometry.Size(radius, radius),
  );

export const ellipse = (x: number, y: number, radiusX: number, radiusY = radiusX): paper.PathItem =>
  new geometry.Path.Ellipse(new geometry.Rectangle(x - radiusX, y - radiusY, 2 * radiusX, 2 * radiusY));

export const polygon = (...points: [number, number][]): paper.PathItem =>
  new geometry.Path({ segments: points, closed: true });

/** A soft closed outline through the points. */
export function blob(...points: [number, number][]): paper.PathItem {
  const path = new geometry.Path({ segments: points, closed: true });
  path.smooth({ type: "catmull-rom", factor: 0.5 });
  return path;
}

/** Cutting leaves crumbs where two outlines nearly meet: nobody sees them, but they can be selected. */
export function withoutCrumbs(path: paper.PathItem): paper.PathItem {
  if (!(path instanceof geometry.CompoundPath)) return path;
  const crumbs = (path.children as paper.Path[]).filter((ring) => Math.abs(ring.area) < 0.05);
  for (const crumb of crumbs) crumb.remove();
  return path;
}
