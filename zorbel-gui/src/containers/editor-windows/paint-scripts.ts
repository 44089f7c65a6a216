import type { Size } from "#widgets/geometry.ts";

/** Where scripts lie in the code area as it was painted. */
export interface PaintedView {
  x: number;
  y: number;
  scale: number;
}

const SVG = "http://www.w3.org/2000/svg";
/** Marks the painted scripts. */
const MARK = "data-painted-scripts";

const properties = ["direction", "display", "fill", "font", "opacity", "stroke", "strokeWidth", "textAnchor"] as const;
type Styles = Pick<CSSStyleDeclaration, (typeof properties)[number]>;

/** Asking the browser for the style of each element would take longest, and blocks have few different ones. */
class StyleMemory {
  readonly #known = new Map<string, Styles>();

  of(element: SVGElement): Styles {
    const own = ["class", "fill", "stroke", "style"].map((name) => element.getAttribute(name));
    const key = [element.tagName, ...own, element.parentElement?.getAttribute("class")].join("|");
    let styles = this.#known.get(key);
    if (!styles) {
      const all = getComputedStyle(element);
      styles = Object.fromEntries(properties.map((name) => [name, all[name]])) as Styles;
      this.#known.set(key, styles);
    }
    return styles;
  }
}

function paint(context: CanvasRenderingContext2D, element: SVGGraphicsElement, styles: StyleMemory): void {
  const { direction, display, fill, font, opacity, stroke, strokeWidth, textAnchor } = styles.of(element);
  if (display === "none") return;
  context.save();
  for (const { matrix } of element.transform.baseVal) context.transform(...valuesOf(matrix));
  context.globalAlpha *= Number(opacity);
  const length = (name: string) => Number.parseFloat(element.getAttribute(name) ?? "0");
  const fillAndStroke = (path: Path2D) => {
    Object.assign(context, { fillStyle: fill, strokeStyle: stroke, lineWidth: Number.parseFloat(strokeWidth) });
    if (fill !== "none") context.fill(path);
    if (stroke !== "none") context.stroke(path);
  };
  switch (element.tagName) {
    case "g":
      for (const child of element.children) paint(context, child as SVGGraphicsElement, styles);
      break;
    case "path":
      fillAndStroke(new Path2D(element.getAttribute("d") ?? ""));
      break;
    case "rect": {
      const path = new Path2D();
      path.roundRect(length("x"), length("y"), length("width"), length("height"), length("rx"));
      fillAndStroke(path);
      break;
    }
    case "text":
      Object.assign(context, { direction, fillStyle: fill, font });
      context.textAlign = textAnchor === "middle" ? "center" : (textAnchor as "end" | "start");
      context.fillText(element.textContent, length("x"), length("y"));
      break;
    case "image":
      try {
        const image = element as SVGImageElement;
        context.drawImage(image, length("x"), length("y"), length("width"), length("height"));
      } catch {
        // It did not load, and cannot be seen on the block either.
      }
  }
  context.restore();
}

const valuesOf = ({ a, b, c, d, e, f }: DOMMatrix) => [a, b, c, d, e, f] as const;

const overlap = (one: DOMRect, other: DOMRect): boolean =>
  one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;

/**
 * A picture of the scripts that can be seen of a workspace, to take the place of their group in a copy of its drawing.
 * Thousands of elements would cost the browser time in each frame, wherever they stand.
 */
export function paintScripts(scripts: SVGGElement, { width, height }: Size): SVGElement {
  const canvas = document.createElement("canvas");
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  canvas.style.cssText = `display: block; width: ${width}px; height: ${height}px`;
  const context = canvas.getContext("2d")!;
  context.scale(devicePixelRatio, devicePixelRatio);
  const view = scripts.getCTM()!;
  context.transform(...valuesOf(view));
  const seen = scripts.ownerSVGElement!.getBoundingClientRect();
  const styles = new StyleMemory();
  for (const script of scripts.children) {
    if (overlap(script.getBoundingClientRect(), seen)) paint(context, script as SVGGraphicsElement, styles);
  }

  const place = document.createElementNS(SVG, "foreignObject");
  place.setAttribute("width", String(width));
  place.setAttribute("height", String(height));
  const back = (scripts.parentElement as unknown as SVGGraphicsElement).getCTM()!.inverse();
  place.setAttribute("transform", `matrix(${valuesOf(back).join(" ")})`);
  place.setAttribute(MARK, JSON.stringify({ x: view.e, y: view.f, scale: view.a } satisfies PaintedView));
  place.append(canvas);
  return place;
}

/** The painted scripts in a picture of the code area, those of the palette aside. */
export function findPaintedScripts(picture: Element): { element: Element; view: PaintedView } | null {
  const element = picture.querySelector(`.injectionDiv > .blocklySvg [${MARK}]`);
  return element && { element, view: JSON.parse(element.getAttribute(MARK)!) };
}
