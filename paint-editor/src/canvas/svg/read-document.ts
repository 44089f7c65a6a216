import { paintFontFamilies } from "../../store/fonts.ts";
import { fitFrame } from "./frame.ts";
import { completeGradients } from "./gradients.ts";
import { hasAlpha, splitAlpha } from "./paints.ts";
import { parseDrawing } from "./parse-drawing.ts";

/** The document's own tags without the prefix that some programs write, and with the namespace that some leave out. */
function repairTags(text: string): string {
  const plain = text.replace(/<(\/?)\s*svg:/g, "<$1");
  const [tag] = /<svg [^>]*>/.exec(plain) ?? [];
  return tag && !tag.includes("xmlns=") ? plain.replace("<svg ", '<svg xmlns="http://www.w3.org/2000/svg" ') : plain;
}

/** The stage's font, not the browser's own that has this name without quotes. */
const quoteSerif = (text: string): string =>
  text.replace(/(font-family\s*(?:=\s*["']|:)\s*)Serif(?=\s*[;"'}<,])/g, "$1&quot;Serif&quot;");

/** What SVG takes for granted and the library does not. The font is the one that the stage takes for such texts. */
const defaults = {
  fill: "black",
  "stroke-miterlimit": "4",
  "font-family": paintFontFamilies.SANS_SERIF,
  "font-size": "16",
};

const NO_NUMBER = /NaN|undefined|null|Infinity/;
const NUMBERS = /^(?:[xy][12]?|[cfd][xy]|r[xy]?|width|height|stroke-width)$/;

/**
 * Charts are often written with places that could not be worked out, such as "NaN". Browsers take no notice of them; the
 * library would know no place for the whole drawing. And of several elements with one name, it would take the last one.
 */
function dropFaults(root: SVGSVGElement): void {
  const ids = new Set<string>();
  for (const element of root.querySelectorAll<SVGElement>("*")) {
    if (ids.has(element.id)) element.removeAttribute("id");
    else if (element.id) ids.add(element.id);
    for (const { name, value } of [...element.attributes]) {
      const isFault = NUMBERS.test(name) ? !/\d/.test(value) : name === "transform" && NO_NUMBER.test(value);
      if (isFault) element.removeAttribute(name);
      if (/^(?:fill|stroke|stop-color|style)$/.test(name) && hasAlpha(value)) splitAlpha(element);
    }
  }
}

/** The library knows the highlight of a gradient only by both its coordinates. */
function completeHighlights(root: SVGSVGElement): void {
  for (const gradient of root.querySelectorAll("radialGradient[fx], radialGradient[fy]")) {
    for (const axis of ["x", "y"]) {
      if (!gradient.hasAttribute(`f${axis}`))
        gradient.setAttribute(`f${axis}`, gradient.getAttribute(`c${axis}`) ?? "50%");
    }
  }
}

/** The library draws nothing where browsers take one radius for both. */
function completeEllipses(root: SVGSVGElement): void {
  for (const ellipse of root.querySelectorAll("ellipse:not([rx][ry])")) {
    for (const [name, other] of [
      ["rx", "ry"],
      ["ry", "rx"],
    ] as const) {
      if (!ellipse.hasAttribute(name)) ellipse.setAttribute(name, ellipse.getAttribute(other) ?? "0");
    }
  }
}

/** The library fills the shapes of a clip by the rule for others. */
function readClipRules(root: SVGSVGElement): void {
  for (const shape of root.querySelectorAll<SVGElement>("clipPath *")) {
    const named = shape.closest<SVGElement>("[clip-rule], [style*=clip-rule]");
    shape.setAttribute("fill-rule", named?.style.clipRule || named?.getAttribute("clip-rule") || "nonzero");
    shape.style.removeProperty("fill-rule");
  }
}

/** The library puts what a pattern shows into one more group each time it is stored. */
function unwrapPatterns(root: SVGSVGElement): void {
  for (const group of root.querySelectorAll("pattern g:only-child")) {
    if (group.attributes.length === 0) group.replaceWith(...group.childNodes);
  }
}

/** The document that a text describes, or null. */
export function readDocument(text: string): SVGSVGElement | null {
  const root = parseDrawing(quoteSerif(repairTags(text)));
  return root instanceof SVGSVGElement ? root : null;
}

/** Lets a document say all that browsers know without it and the library does not, as far as that needs no page. */
export function completeDocument(root: SVGSVGElement): void {
  fitFrame(root);
  for (const [name, value] of Object.entries(defaults)) if (!root.hasAttribute(name)) root.setAttribute(name, value);
  dropFaults(root);
  completeGradients(root);
  completeHighlights(root);
  completeEllipses(root);
  readClipRules(root);
  unwrapPatterns(root);
}
