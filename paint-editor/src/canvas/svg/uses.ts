import { findReferred, SVG } from "./references.ts";

/** Parts that use each other can grow without end. */
const MOST_ELEMENTS = 20_000;

const GEOMETRY = /^((xlink:)?href|x|y|width|height|transform)$/;

/** A symbol or document is drawn in the size that the use gives it. */
function frameOf(use: Element, source: Element): Element {
  const frame = document.createElementNS(SVG, "svg");
  for (const name of ["viewBox", "preserveAspectRatio", "overflow"]) {
    if (source.hasAttribute(name)) frame.setAttribute(name, source.getAttribute(name)!);
  }
  for (const name of ["width", "height"]) {
    frame.setAttribute(name, use.getAttribute(name) ?? source.getAttribute(name) ?? "100%");
  }
  frame.append(...source.cloneNode(true).childNodes);
  return frame;
}

/** Puts a copy of the used part in the place of each `use`, where it takes over the colours around it. */
export function replaceUses(root: SVGSVGElement): void {
  let room = MOST_ELEMENTS;
  const replace = (use: Element, around: readonly Element[]) => {
    const source = findReferred(root, use);
    if (source) room -= source.querySelectorAll("*").length + 1;
    if (!source || source.contains(use) || around.includes(source) || room < 0) return use.remove();
    const group = document.createElementNS(SVG, "g");
    for (const { name, value } of use.attributes) if (!GEOMETRY.test(name)) group.setAttribute(name, value);
    const [x, y] = [use.getAttribute("x") ?? 0, use.getAttribute("y") ?? 0];
    group.setAttribute("transform", `${use.getAttribute("transform") ?? ""} translate(${x},${y})`);
    group.append(/^(symbol|svg)$/.test(source.localName) ? frameOf(use, source) : source.cloneNode(true));
    use.replaceWith(group);
    for (const inner of group.querySelectorAll("use")) replace(inner, [...around, source]);
  };
  // The shapes of a clip may not stand in groups, and the library finds them by itself.
  for (const use of root.querySelectorAll("use")) if (!use.closest("clipPath")) replace(use, []);
}
