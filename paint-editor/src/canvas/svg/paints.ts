import { findById, readAddress, SVG } from "./references.ts";
import { ownValue, statedBy } from "./styles.ts";

const SHAPES = "path, rect, circle, ellipse, polygon, polyline, line, text";

/** The colours of an element, and what makes them fainter. */
const opacities = { fill: "fill-opacity", stroke: "stroke-opacity", "stop-color": "stop-opacity" };

/** Whether a colour or a style may say how much shows through. */
export const hasAlpha = (value: string): boolean => /#(?:[\da-f]{4}|[\da-f]{8})\b|rgba|hsla/i.test(value);

/** Takes apart colours that are half-transparent themselves. The library forgets that where an opacity is told as well. */
export function splitAlpha(element: SVGElement): void {
  // What a group says of its own colour must not fade those of the shapes in it.
  if (!element.matches(`stop, ${SHAPES}`)) return;
  for (const [name, opacityName] of Object.entries(opacities)) {
    // Those of gradients may fade further.
    if (!ownValue(element, opacityName) && name !== "stop-color") continue;
    element.style.setProperty(name, ownValue(element, name));
    const [, color, alpha] = /^rgba\((.*), ([\d.]+)\)$/.exec(element.style.getPropertyValue(name)) ?? [];
    if (!color) continue;
    element.style.setProperty(name, `rgb(${color})`);
    element.style.setProperty(
      opacityName,
      String(Number(alpha) * Number.parseFloat(ownValue(element, opacityName) || "1")),
    );
  }
}

/** Shapes whose gradient has gone show the colour that is named beside it, or none. */
export function dropMissingPaints(root: SVGSVGElement): void {
  const painted = root.querySelectorAll<SVGElement>("[fill^=url], [stroke^=url], [style*='url(']");
  const ids = new Set(painted.length > 0 ? [...root.querySelectorAll("[id]")].map(({ id }) => id) : []);
  for (const element of painted) {
    for (const name of ["fill", "stroke"]) {
      const address = readAddress(ownValue(element, name));
      if (address && !ids.has(address.id)) element.style.setProperty(name, address.otherwise || "none");
    }
  }
}

const FADED = ":is([fill-opacity], [stroke-opacity], [style*=fill-opacity], [style*=stroke-opacity])";

/** Makes what a gradient or pattern paints fainter. */
function fade(paint: Element, opacity: number): void {
  for (const stop of paint.querySelectorAll<SVGElement>("stop")) {
    stop.setAttribute("stop-opacity", String(Number(statedBy(stop, "stop-opacity") || 1) * opacity));
    stop.style.removeProperty("stop-opacity");
  }
  if (paint.localName !== "pattern") return;
  const group = document.createElementNS(SVG, "g");
  group.setAttribute("opacity", String(opacity));
  group.append(...paint.childNodes);
  paint.append(group);
}

/** The library draws gradients and patterns as if what they paint were never half-transparent. So that moves into them. */
export function fadePaints(root: SVGSVGElement): void {
  if (!root.querySelector("linearGradient, radialGradient, pattern") || !root.querySelector(FADED)) return;
  const faded = new Map<string, string>();
  for (const shape of root.querySelectorAll<SVGElement>(SHAPES)) {
    for (const name of ["fill", "stroke"]) {
      const id = readAddress(statedBy(shape, name))?.id;
      const opacity = id ? Number(statedBy(shape, `${name}-opacity`) || 1) : 1;
      if (!id || opacity >= 1) continue;
      const key = `${id}-${opacity}`;
      if (!faded.has(key)) {
        const paint = findById(root, id);
        if (!paint) continue;
        const own = paint.cloneNode(true) as Element;
        own.id = `${key}-${root.querySelectorAll("*").length}`;
        fade(own, opacity);
        paint.after(own);
        faded.set(key, own.id);
      }
      shape.style.setProperty(name, `url("#${faded.get(key)}")`);
      shape.style.setProperty(`${name}-opacity`, "1");
    }
  }
}
