/** What an element takes over from the groups around it, as far as the library knows it. */
const inherited = [
  "fill-rule",
  "stroke-width",
  "stroke-linecap",
  "stroke-linejoin",
  "stroke-miterlimit",
  "stroke-dasharray",
  "stroke-dashoffset",
  "paint-order",
  "image-rendering",
];
const own = ["opacity", "mix-blend-mode", "clip-path", "mask"];
const paints = ["fill", "stroke"];
const colors = [...paints, "stop-color"];

/** Ways to write a colour that the library does not know, or takes for something else. */
const unknown = ["currentcolor", "/", "gray", "var(", "inherit"];

/** Finds drawings whose attributes alone do not say how their elements look. */
export const NEEDS_STYLES = [
  "style",
  ...[...colors, "style"].flatMap((name) => unknown.map((part) => `[${name}*="${part}" i]:not([${name}*="url" i])`)),
  ":is([fill*=') '], [stroke*=') '])",
  "g:is([fill^='url'], [stroke^='url'], [visibility], [style*='url('], [style*=visibility])",
  // The library forgets these for shapes that have colours of their own.
  "g:is([fill-opacity^='0'], [stroke-opacity^='0'], [fill-opacity^='.'], [stroke-opacity^='.'], [style*='l-opacity'], [style*='e-opacity'])",
  ":is([style*=transform], [transform-origin], [vector-effect], [style*=vector-effect])",
  ":is([style*=image-rendering], g[image-rendering])",
  ":is([opacity$='%'], [fill-opacity$='%'], [stroke-opacity$='%'], [stop-opacity$='%'])",
  "[style*=background], [style*='%'], [pathLength], :is([stroke-width*='%'], [stroke-dasharray*='%'], [stroke-dashoffset*='%'])",
  ...["x", "y", "width", "height", "cx", "cy", "r", "rx", "ry", "x1", "y1", "x2", "y2"].map(
    (name) => `:not(svg, linearGradient, radialGradient, filter, mask, pattern):is([${name}$='%'], [${name}$='em'])`,
  ),
].join();

const SHAPES = "path, rect, circle, ellipse, line, polyline, polygon, image";

/** What an element says by itself, without style sheets. */
export const ownValue = (element: SVGElement, name: string): string =>
  element.style.getPropertyValue(name) || (element.getAttribute(name) ?? "");

/** What an element or the groups around it say by themselves, without style sheets. */
export function statedBy(element: SVGElement, name: string): string {
  for (let at: Element | null = element; at instanceof SVGElement; at = at.parentElement) {
    const value = ownValue(at, name);
    if (value && value !== "inherit") return value;
  }
  return "";
}

type Attributes = Record<string, string | null>;

/** The colour without its opacity, which the library takes from an attribute of its own. */
function paintOf(name: string, style: CSSStyleDeclaration): Attributes {
  const value = style.getPropertyValue(name);
  const opacityName = `${name === "stop-color" ? "stop" : name}-opacity`;
  const alpha = /^rgba\(.*, ([\d.]+)\)$/.exec(value)?.[1] ?? 1;
  const opacity = Number(alpha) * Number(style.getPropertyValue(opacityName));
  return { [name]: value, [opacityName]: opacity === 1 ? null : String(opacity) };
}

/** The transform around the point that the style names, as the attribute has it. */
function transformOf(element: SVGElement, style: CSSStyleDeclaration): string {
  if (style.transformOrigin === "0px 0px") return style.transform;
  const [x = 0, y = 0] = style.transformOrigin.split(" ").map(Number.parseFloat);
  const box = style.transformBox === "fill-box" ? (element as SVGGraphicsElement).getBBox() : { x: 0, y: 0 };
  const [left, top] = [x + box.x, y + box.y];
  const { a, b, c, d, e, f } = new DOMMatrix()
    .translate(left, top)
    .multiply(new DOMMatrix(style.transform))
    .translate(-left, -top);
  return `matrix(${[a, b, c, d, e, f].join(" ")})`;
}

/** How much larger the units of an element are than those of the document. */
export function scaleOf(element: SVGGraphicsElement): number {
  const { a, b, c, d } = element.getCTM() ?? new DOMMatrix();
  return Math.sqrt(Math.abs(a * d - b * c)) || 1;
}

/** Shares of the document and of the font's size as plain numbers. */
export function lengthsOf(element: SVGElement): Attributes {
  const lengths: Attributes = {};
  for (const { name, value } of element.attributes) {
    if (!/(%|em|ex|ch)\s*$/.test(value)) continue;
    const length = (element as unknown as Record<string, SVGAnimatedLength | undefined>)[name]?.baseVal;
    if (length instanceof SVGLength) lengths[name] = String(length.value);
  }
  return lengths;
}

/** Places and sizes, which style sheets can tell as well. */
const geometry: Record<string, readonly string[]> = {
  circle: ["cx", "cy", "r"],
  ellipse: ["cx", "cy", "rx", "ry"],
  rect: ["x", "y", "width", "height", "rx", "ry"],
};

function geometryOf({ localName }: Element, style: CSSStyleDeclaration): Attributes {
  const entries = (geometry[localName] ?? []).map((name) => {
    const value = style.getPropertyValue(name);
    return [name, value === "auto" ? null : value] as const;
  });
  return Object.fromEntries(entries.filter(([, value]) => !value?.endsWith("%")));
}

/** The dashes and the width of a line in the units of the drawing; both can be shares of it, dashes also of the line. */
function lineLengthsOf(element: SVGElement, style: CSSStyleDeclaration): Attributes {
  const { width, height } = element.ownerSVGElement!.viewBox.baseVal;
  const share = Math.hypot(width, height) / Math.SQRT2 / 100;
  const total = element.hasAttribute("pathLength") ? Number.parseFloat(element.getAttribute("pathLength")!) : 0;
  const dash = total > 0 && element instanceof SVGGeometryElement ? element.getTotalLength() / total : 1;
  const lengthsOf = (name: string, factor: number) =>
    style
      .getPropertyValue(name)
      .replace(/([\d.]+)(px|%)/g, (_, length, unit) => String(length * factor * (unit === "%" ? share : 1)));
  return {
    "stroke-width": lengthsOf("stroke-width", 1),
    "stroke-dasharray": lengthsOf("stroke-dasharray", dash),
    "stroke-dashoffset": lengthsOf("stroke-dashoffset", dash),
  };
}

function attributesOf(element: SVGElement): Attributes {
  const style = getComputedStyle(element);
  if (element.localName === "stop") return { ...paintOf("stop-color", style), style: null };
  const isShape = element.matches(SHAPES);
  const names = isShape ? [...own, ...inherited] : own;
  const attributes: Attributes = Object.fromEntries(names.map((name) => [name, style.getPropertyValue(name)]));
  // A hidden group may hold parts that show.
  attributes.visibility = element.localName === "g" ? null : style.visibility;
  if (element.localName !== "text") attributes.style = null;
  if (style.display === "none") attributes.display = "none";
  if (style.transform !== "none") attributes.transform = transformOf(element, style);
  attributes["transform-origin"] = null;
  if (!isShape) return attributes;
  const paintsOf = paints.map((name) => paintOf(name, style));
  Object.assign(attributes, ...paintsOf, geometryOf(element, style), lengthsOf(element), lineLengthsOf(element, style));
  if (style.vectorEffect === "non-scaling-stroke") {
    // It stays as wide as it is, however its groups scale it.
    attributes["stroke-width"] = String(Number.parseFloat(style.strokeWidth) / scaleOf(element as SVGGraphicsElement));
    attributes["vector-effect"] = null;
  }
  return attributes;
}

export function setAttributes(element: Element, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null) element.removeAttribute(name);
    else element.setAttribute(name, value);
  }
}

/**
 * Writes how the elements of a drawing look, which lies in the page, into their own attributes, so that it needs neither
 * style sheets nor the groups around them. Texts tell their style already.
 */
export function writeStyles(root: SVGSVGElement): void {
  const elements = [...root.querySelectorAll<SVGElement>(`g, stop, text, ${SHAPES}`)];
  // All is read before anything changes, or the browser would work out all styles anew for each element.
  const all = elements.map(attributesOf);
  for (const [i, element] of elements.entries()) setAttributes(element, all[i]!);
  for (const sheet of root.querySelectorAll("style")) sheet.remove();
}
