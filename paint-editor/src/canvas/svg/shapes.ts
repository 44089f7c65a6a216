import { SVG } from "./references.ts";
import { ownValue, statedBy } from "./styles.ts";

const SHAPES = "path, rect, circle, ellipse, polygon, polyline, line, text, image";

/** What counts for an element together with its clip, and not for the element alone. */
const outer = ["transform", "opacity", "mix-blend-mode"];

/** Puts an element into a group that takes over the clip of this name. */
function wrap(element: SVGElement, clip: string): void {
  const group = document.createElementNS(SVG, "g");
  for (const name of [...outer, clip]) {
    const value = ownValue(element, name);
    if (value) group.setAttribute(name, value);
    element.removeAttribute(name);
    element.style.removeProperty(name);
  }
  element.replaceWith(group);
  group.append(element);
}

/**
 * Gives clips groups of their own. The library would lose much of what a clipped shape says itself, and draws one clip alone
 * for a group.
 */
export function wrapClipped(root: SVGSVGElement): void {
  for (const element of root.querySelectorAll<SVGElement>(`g, ${SHAPES}`)) {
    const clips = ["mask", "clip-path"].filter((name) => ownValue(element, name).startsWith("url"));
    const kept = element.localName === "g" ? 1 : 0;
    for (const clip of clips.slice(0, clips.length - kept)) wrap(element, clip);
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
