import { currentWindow } from "./dom.ts";
import { completeRoot, SVG_NAMESPACE } from "./root-tag.ts";
import { sanitizeSvg } from "./sanitize.ts";

/** Gives an SVG of another program its namespaces, a size and a `viewBox`. Throws when the bytes are no SVG. */
export function fixForVanilla(bytes: Uint8Array): Uint8Array {
  const text = completeRoot(new TextDecoder().decode(bytes));
  if (text === null) throw new Error("This is not an SVG picture.");
  return new TextEncoder().encode(text);
}

/** The cleaned root element of an SVG text, with a size. */
export function loadSvgString(text: string): SVGSVGElement {
  const clean = sanitizeSvg.sanitizeSvgText(text);
  const { DOMParser } = currentWindow();
  const parsed = new DOMParser().parseFromString(completeRoot(clean) ?? clean, "image/svg+xml");
  return parsed.documentElement as unknown as SVGSVGElement;
}

export function serializeSvgToString(element: Element): string {
  const { XMLSerializer } = currentWindow();
  return new XMLSerializer().serializeToString(element);
}

export const SvgElement = {
  /** An element in the SVG namespace. */
  create(name: string, attributes: Record<string, string | number> = {}): SVGElement {
    const element = currentWindow().document.createElementNS(SVG_NAMESPACE, name) as SVGElement;
    for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value));
    return element;
  },
};
