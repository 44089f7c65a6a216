import { statedBy } from "./styles.ts";

const SVG = "http://www.w3.org/2000/svg";

/** What counts for a shape together with its clip, and not for the shape alone. */
const outer = ["transform", "opacity", "clip-path", "mask", "mix-blend-mode"];

const ownValue = (element: SVGElement, name: string): string =>
  element.style.getPropertyValue(name) || (element.getAttribute(name) ?? "");

/** Puts clipped shapes into groups that have the clip. The library would lose much of what such a shape says itself. */
export function wrapClipped(root: SVGSVGElement): void {
  const shapes = "path, rect, circle, ellipse, polygon, polyline, line, text, image";
  for (const shape of root.querySelectorAll<SVGElement>(shapes)) {
    if (!["clip-path", "mask"].some((name) => ownValue(shape, name).startsWith("url"))) continue;
    const group = document.createElementNS(SVG, "g");
    for (const name of outer) {
      const value = ownValue(shape, name);
      if (value) group.setAttribute(name, value);
      shape.removeAttribute(name);
      shape.style.removeProperty(name);
    }
    shape.replaceWith(group);
    group.append(shape);
  }
}

/** The outline of a shape from where its dashes begin. */
function outlineOf(shape: SVGElement): string {
  const read = (name: string) => Number.parseFloat(shape.getAttribute(name) ?? "0") || 0;
  const isRect = shape.localName === "rect";
  const [width, height] = [read("width"), read("height")];
  const limit = (radius: number, side: number) => (isRect ? Math.min(radius, side / 2) : radius);
  const rx = limit(read("rx") || read("r") || read("ry"), width);
  const ry = limit(read("ry") || read("r") || read("rx"), height);
  const arc = (x: number, y: number) => `a${rx} ${ry} 0 0 1 ${x} ${y}`;
  if (!isRect) return `M${read("cx") + rx} ${read("cy")}${arc(-rx, ry)}${arc(-rx, -ry)}${arc(rx, -ry)}${arc(rx, ry)}z`;
  const start = `M${read("x") + rx} ${read("y")}`;
  if (!rx) return `${start}h${width}v${height}h${-width}z`;
  const [across, down] = [width - 2 * rx, height - 2 * ry];
  return `${start}h${across}${arc(rx, ry)}v${down}${arc(-rx, ry)}h${-across}${arc(-rx, -ry)}v${-down}${arc(rx, -ry)}z`;
}

/** The library's own outlines begin elsewhere, and with them dashes, of which charts and progress rings are made. */
export function outlineDashed(root: SVGSVGElement): void {
  for (const shape of root.querySelectorAll<SVGElement>("rect, circle, ellipse")) {
    if (!/\d/.test(statedBy(shape, "stroke-dasharray"))) continue;
    const path = document.createElementNS(SVG, "path");
    for (const { name, value } of shape.attributes) path.setAttribute(name, value);
    path.setAttribute("d", outlineOf(shape));
    shape.replaceWith(path);
  }
}
