import { fitFrame, readViewBox } from "./frame.ts";
import { findNamed, SVG } from "./references.ts";

const LINES = "path, line, polyline, polygon";

/** What parts of a marker take over from it, and not from the line that has it. */
const inherited = [
  "fill",
  "fill-opacity",
  "fill-rule",
  "stroke",
  "stroke-opacity",
  "stroke-width",
  "stroke-linecap",
  "stroke-linejoin",
  "stroke-miterlimit",
  "stroke-dasharray",
  "stroke-dashoffset",
];

/** Markers between the ends of a line stand where it bends, which only its own text tells. */
const hasInnerMarkers = (line: SVGGeometryElement, { markerMid }: CSSStyleDeclaration): boolean =>
  markerMid !== "none" && (line.localName !== "path" || /[a-z][^a-z]+[a-y]/i.test(line.getAttribute("d") ?? ""));

/** Where a marker lies at an end of the line, and in which direction the line runs there. */
function endOf(line: SVGGeometryElement, isStart: boolean): { x: number; y: number; angle: number } {
  const length = line.getTotalLength();
  const step = Math.min(length / 50, 0.1);
  const [from, to] = isStart ? [0, step] : [length - step, length];
  const [first, second] = [line.getPointAtLength(from), line.getPointAtLength(to)];
  const { x, y } = isStart ? first : second;
  return { x, y, angle: (Math.atan2(second.y - first.y, second.x - first.x) * 180) / Math.PI };
}

/** A part of the marker's document in which its point of reference lies at the origin. */
function frameOf(marker: SVGMarkerElement): SVGSVGElement {
  const frame = document.createElementNS(SVG, "svg");
  const [width, height] = [marker.markerWidth.baseVal.value, marker.markerHeight.baseVal.value];
  for (const name of ["viewBox", "preserveAspectRatio", "overflow", "class"]) {
    if (marker.hasAttribute(name)) frame.setAttribute(name, marker.getAttribute(name)!);
  }
  frame.setAttribute("width", String(width));
  frame.setAttribute("height", String(height));
  fitFrame(frame);
  const [left = 0, top = 0, boxWidth = width, boxHeight = height] = readViewBox(frame);
  frame.setAttribute("x", String(((left - marker.refX.baseVal.value) * width) / boxWidth));
  frame.setAttribute("y", String(((top - marker.refY.baseVal.value) * height) / boxHeight));
  const style = getComputedStyle(marker);
  for (const name of inherited) frame.style.setProperty(name, style.getPropertyValue(name));
  frame.style.overflow = style.overflow;
  frame.append(...marker.cloneNode(true).childNodes);
  return frame;
}

/** Lets parts that take the colours of the line have them by themselves. */
function colorLike({ fill, stroke }: CSSStyleDeclaration, frame: SVGSVGElement): void {
  for (const part of [frame, ...frame.querySelectorAll<SVGElement>("*")]) {
    for (const name of ["fill", "stroke"]) {
      const value = part.style.getPropertyValue(name) || part.getAttribute(name);
      if (value === "context-stroke") part.style.setProperty(name, stroke);
      if (value === "context-fill") part.style.setProperty(name, fill);
    }
  }
}

/** The arrowhead or the like at one end of a line. */
function headOf(marker: SVGMarkerElement, line: SVGGeometryElement, isStart: boolean): SVGGElement {
  const style = getComputedStyle(line);
  const { x, y, angle } = endOf(line, isStart);
  const orient = marker.getAttribute("orient") ?? "0";
  const turned = orient.startsWith("auto") ? angle : Number.parseFloat(orient) || 0;
  const isBack = isStart && orient === "auto-start-reverse";
  const scale = marker.getAttribute("markerUnits") === "userSpaceOnUse" ? 1 : Number.parseFloat(style.strokeWidth);
  const head = document.createElementNS(SVG, "g");
  const transform = `translate(${x} ${y}) rotate(${turned + (isBack ? 180 : 0)}) scale(${scale})`;
  head.setAttribute("transform", `${line.getAttribute("transform") ?? ""} ${transform}`);
  const frame = frameOf(marker);
  colorLike(style, frame);
  head.append(frame);
  return head;
}

/** Makes shapes of the arrowheads and the like at the ends of lines. */
export function replaceMarkers(root: SVGSVGElement): void {
  if (!root.querySelector("marker")) return;
  for (const line of root.querySelectorAll<SVGGeometryElement>(LINES)) {
    if (line.closest("defs, marker, symbol, clipPath, mask, pattern")) continue;
    const style = getComputedStyle(line);
    const { markerStart, markerEnd, opacity, filter, mask, clipPath } = style;
    if (markerStart === "none" && markerEnd === "none") continue;
    const hasEffects = opacity !== "1" || [filter, mask, clipPath].some((effect) => effect !== "none");
    if (hasEffects || hasInnerMarkers(line, style) || !line.getTotalLength()) continue;
    const heads = [markerStart, markerEnd].flatMap((value, i) => {
      const marker = findNamed(root, value);
      return marker instanceof SVGMarkerElement ? [headOf(marker, line, i === 0)] : [];
    });
    line.style.setProperty("marker", "none", "important");
    const group = document.createElementNS(SVG, "g");
    line.replaceWith(group);
    group.append(line, ...heads);
  }
}
