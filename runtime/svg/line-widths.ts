import { loadSvgString, serializeSvgToString } from "./document.ts";

const lengths = ["stroke-width", "stroke-dasharray", "stroke-dashoffset"];

/** How much larger an element's units are shown than those of the page. */
function scaleOf(element: SVGGraphicsElement): number {
  const { a, b, c, d } = element.getScreenCTM() ?? new DOMMatrix();
  return Math.sqrt(Math.abs(a * d - b * c)) || 1;
}

const multiply = (value: string, factor: number): string =>
  value.replace(/[\d.]+(?=px|,|$)/g, (number) => String(Number(number) * factor));

/**
 * Some lines are to be as wide as they say however large they are shown. In a picture they would get thinner the more
 * pixels it has, so they get the width that they have at the drawing's own size.
 */
export function fixLineWidths(text: string): string {
  if (!text.includes("non-scaling-stroke")) return text;
  // Cleaned, since it goes into the page for a moment.
  const root = loadSvgString(text);
  const host = document.createElement("div");
  host.style.cssText = "position: absolute; width: 0; height: 0; overflow: hidden";
  host.inert = true;
  host.attachShadow({ mode: "open" }).append(root);
  document.documentElement.append(host);
  try {
    const lines = [...root.querySelectorAll<SVGGraphicsElement>("*")].filter(
      (element) => getComputedStyle(element).vectorEffect === "non-scaling-stroke",
    );
    for (const element of lines) {
      const [style, scale] = [getComputedStyle(element), scaleOf(element)];
      for (const name of lengths) element.style.setProperty(name, multiply(style.getPropertyValue(name), 1 / scale));
      element.style.setProperty("vector-effect", "none");
    }
    return serializeSvgToString(root);
  } finally {
    host.remove();
  }
}
