import { SVG } from "./references.ts";
import { lengthsOf, setAttributes } from "./styles.ts";

const FRAME = /^(xmlns.*|x|y|width|height|viewBox|preserveAspectRatio|(xlink:)?href)$/;

/** How far the lines of what an element holds can reach beyond its box. */
export function lineReach(element: SVGGraphicsElement): number {
  const widths = [element, ...element.querySelectorAll("*")].map((part) => {
    const { stroke, strokeWidth } = getComputedStyle(part);
    return stroke === "none" ? 0 : Number.parseFloat(strokeWidth);
  });
  return Math.max(...widths) / 2;
}

/** The frame of an inner document in its own units, if that cuts something off. */
function cuttingFrame(element: SVGSVGElement, toParent: DOMMatrixInit): DOMRect | null {
  if (getComputedStyle(element).overflow === "visible") return null;
  const [x, y, width, height] = [element.x, element.y, element.width, element.height].map(
    ({ baseVal }) => baseVal.value,
  ) as [number, number, number, number];
  const inner = DOMMatrix.fromMatrix(toParent).inverse();
  const [start, end] = [inner.transformPoint({ x, y }), inner.transformPoint({ x: x + width, y: y + height })];
  const frame = new DOMRect(start.x, start.y, end.x - start.x, end.y - start.y);
  const box = element.getBBox();
  const reach = lineReach(element) - 0.01;
  const isWithin =
    box.x - reach >= frame.left &&
    box.y - reach >= frame.top &&
    box.x + box.width + reach <= frame.right &&
    box.y + box.height + reach <= frame.bottom;
  return isWithin ? null : frame;
}

/** Puts what a group holds into another one that shows only what lies in the frame. */
function cutTo({ x, y, width, height }: DOMRect, group: Element, id: string): void {
  const clip = document.createElementNS(SVG, "clipPath");
  const rect = document.createElementNS(SVG, "rect");
  for (const [name, value] of Object.entries({ x, y, width, height })) rect.setAttribute(name, String(value));
  clip.id = id;
  clip.append(rect);
  const inner = document.createElementNS(SVG, "g");
  inner.setAttribute("clip-path", `url(#${id})`);
  inner.append(...group.childNodes);
  const definitions = document.createElementNS(SVG, "defs");
  definitions.append(clip);
  group.append(definitions, inner);
}

/** Links, and documents in the document, become groups, which are all that the library knows. */
export function replaceByGroups(root: SVGSVGElement): void {
  for (const choice of root.querySelectorAll("switch")) {
    const shown = [...choice.children].find((child) => child.getClientRects().length > 0);
    choice.replaceWith(...(shown ? [shown] : []));
  }
  // What is a share of an inner document would become one of the whole.
  for (const part of root.querySelectorAll<SVGElement>(":scope svg *")) setAttributes(part, lengthsOf(part));
  for (const [i, element] of root.querySelectorAll<SVGGraphicsElement>("svg, a").entries()) {
    const group = document.createElementNS(SVG, "g");
    let frame: DOMRect | null = null;
    for (const { name, value } of element.attributes) if (!FRAME.test(name)) group.setAttribute(name, value);
    if (element instanceof SVGSVGElement) {
      const parent = element.parentElement as unknown as SVGGraphicsElement;
      const toParent = parent.getScreenCTM()!.inverse().multiply(element.getScreenCTM()!);
      const { a, b, c, d, e, f } = toParent;
      group.setAttribute("transform", `matrix(${[a, b, c, d, e, f].join(" ")})`);
      frame = cuttingFrame(element, toParent);
    }
    group.append(...element.childNodes);
    if (frame) cutTo(frame, group, `frame-${i}`);
    element.replaceWith(group);
  }
}
