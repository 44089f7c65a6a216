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

const properties = [
  ...(["direction", "display", "fill", "filter", "font", "opacity", "stroke"] as const),
  ...(["strokeLinecap", "strokeLinejoin", "strokeWidth", "textAnchor", "textShadow"] as const),
] as const;
type Styles = Pick<CSSStyleDeclaration, (typeof properties)[number]>;

/** Blocks lie below and beside the point where they begin; so much of a round top stands above it, in their own units. */
const ABOVE = 32;

/** Plain numbers: the browser takes long to read matrix objects, and there is one for each element. */
type View = Pick<DOMMatrix, "a" | "b" | "c" | "d" | "e" | "f">;

const TRANSLATION = /^translate\(\s*([-+.\de]+)[\s,]+([-+.\de]+)\s*\)$/;

/** Where an element lies whose parent lies there. */
function viewOf(element: SVGGraphicsElement, outer: View): View {
  const transform = element.getAttribute("transform");
  if (!transform) return outer;
  const [, x, y] = TRANSLATION.exec(transform) ?? [];
  if (x === undefined) {
    return [...element.transform.baseVal].reduce(
      (all, { matrix }) => all.multiply(matrix),
      DOMMatrix.fromMatrix(outer),
    );
  }
  const { a, b, c, d, e, f } = outer;
  return { a, b, c, d, e: a * Number(x) + c * Number(y) + e, f: b * Number(x) + d * Number(y) + f };
}

const numberIn = (element: Element, name: string): number => Number.parseFloat(element.getAttribute(name) ?? "0");

/** Each blank or comma stands between two numbers: "0,0 5,3". */
const throughPoints = (points: string): string => `M${points.trim().replace(/[\s,]+/g, " ")}`;

/** Outlines of the elements that have one. */
const outlines: Record<string, (element: Element) => string> = {
  path: (element) => element.getAttribute("d") ?? "",
  line: (element) => throughPoints(["x1", "y1", "x2", "y2"].map((name) => numberIn(element, name)).join()),
  polyline: (element) => throughPoints(element.getAttribute("points") ?? ""),
};

/** Paints elements of a drawing with the styles that the page gives them. */
class Painter {
  #context: CanvasRenderingContext2D;
  /** Asking the browser for the style of each element would take longest, and blocks have few different ones. */
  readonly #styles = new Map<string, Styles>();
  /** Many blocks have the same outline. */
  readonly #paths = new Map<string, Path2D>();
  /** Choosing a font takes time, even the same one. */
  #font = "";

  constructor(context: CanvasRenderingContext2D) {
    this.#context = context;
  }

  #stylesOf(element: SVGElement): Styles {
    const own = (name: string) => element.getAttribute(name);
    const outer = element.parentElement?.getAttribute("class");
    const names = ["class", "fill", "stroke", "style", "data-shapes"].map(own);
    const key = [element.tagName, outer, ...names].join("|");
    let styles = this.#styles.get(key);
    if (!styles) {
      const all = getComputedStyle(element);
      styles = Object.fromEntries(properties.map((name) => [name, all[name]])) as Styles;
      // What glows does so only for the moment.
      styles.filter = styles.filter.replace(/none|url\([^)]*\)/g, "");
      this.#styles.set(key, styles);
    }
    return styles;
  }

  /** `around` are the filters of the groups that it stands in: they change colours, and so can be had one by one. */
  paint(element: SVGGraphicsElement, outer: View, around = ""): void {
    const { display, filter: own, opacity } = this.#stylesOf(element);
    if (display === "none") return;
    const view = viewOf(element, outer);
    const filter = own + around;
    const globalAlpha = Number(opacity);
    if (element.tagName !== "g") {
      this.#context.setTransform(...valuesOf(view));
      Object.assign(this.#context, { filter: filter || "none", globalAlpha });
      this.#draw(element);
      return;
    }
    if (view.f - ABOVE * view.d > this.#context.canvas.height) return;
    const paintAll = () => {
      // Reading the list of all children takes the browser longer.
      for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
        this.paint(child as SVGGraphicsElement, view, filter);
      }
    };
    if (globalAlpha === 1) paintAll();
    else this.#paintAsOne(paintAll, globalAlpha);
  }

  /** What lies over each other does not shine through. */
  #paintAsOne(paintAll: () => void, globalAlpha: number): void {
    const below = this.#context;
    const { height, width } = below.canvas;
    const layer = Object.assign(document.createElement("canvas"), { height, width });
    this.#context = layer.getContext("2d")!;
    this.#font = "";
    paintAll();
    this.#context = below;
    this.#font = "";
    below.resetTransform();
    Object.assign(below, { filter: "none", globalAlpha }).drawImage(layer, 0, 0);
  }

  #draw(element: SVGGraphicsElement): void {
    const context = this.#context;
    const length = (name: string) => numberIn(element, name);
    const outline = outlines[element.tagName]?.(element);
    if (outline !== undefined) this.#fillAndStroke(element, this.#pathOf(outline));
    switch (element.tagName) {
      case "rect": {
        const path = new Path2D();
        path.roundRect(length("x"), length("y"), length("width"), length("height"), length("rx"));
        this.#fillAndStroke(element, path);
        break;
      }
      case "text": {
        const { direction, fill, font, textAnchor, textShadow } = this.#stylesOf(element);
        const [, colour, right, down] = /^(rgba?\(.+?\)) (\S+)px (\S+)px/.exec(textShadow) ?? [];
        if (colour) this.#castShadow(colour, Number(right), Number(down));
        if (font !== this.#font) context.font = this.#font = font;
        context.direction = direction as CanvasDirection;
        context.textAlign = textAnchor === "middle" ? "center" : (textAnchor as "end" | "start");
        context.fillStyle = fill;
        let y = length("y");
        for (const line of element.childElementCount ? element.children : [element]) {
          if (line !== element) y += numberIn(line, "dy");
          context.fillText(line.textContent, length("x"), y);
        }
        if (colour) context.shadowColor = "transparent";
        break;
      }
      case "image":
        try {
          const image = element as SVGImageElement;
          context.drawImage(image, length("x"), length("y"), length("width"), length("height"));
        } catch {
          // It did not load, and cannot be seen on the block either.
        }
    }
  }

  /** Shadows take no part in the scale of what is painted. */
  #castShadow(shadowColor: string, right: number, down: number): void {
    const { a } = this.#context.getTransform();
    Object.assign(this.#context, { shadowColor, shadowOffsetX: right * a, shadowOffsetY: down * a });
  }

  #pathOf(outline: string): Path2D {
    let path = this.#paths.get(outline);
    if (!path) this.#paths.set(outline, (path = new Path2D(outline)));
    return path;
  }

  #fillAndStroke(element: SVGElement, path: Path2D): void {
    const { fill, stroke, strokeLinecap, strokeLinejoin, strokeWidth } = this.#stylesOf(element);
    const context = this.#context;
    if (fill !== "none") {
      context.fillStyle = fill;
      context.fill(path);
    }
    if (stroke !== "none") {
      context.strokeStyle = stroke;
      context.lineCap = strokeLinecap as CanvasLineCap;
      context.lineJoin = strokeLinejoin as CanvasLineJoin;
      context.lineWidth = Number.parseFloat(strokeWidth);
      context.stroke(path);
    }
  }
}

const valuesOf = ({ a, b, c, d, e, f }: View) => [a, b, c, d, e, f] as const;

const overlap = (one: DOMRect, other: DOMRect): boolean =>
  one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;

/**
 * A picture of the scripts that can be seen of a workspace, to take the place of their group in a copy of its drawing.
 * Thousands of elements would cost the browser time in each frame, wherever they stand. `used` may be the canvas of a
 * picture that is no longer shown.
 */
export function paintScripts(scripts: SVGGElement, { width, height }: Size, used?: HTMLCanvasElement): SVGElement {
  const canvas = used ?? document.createElement("canvas");
  // The browser keeps the memory of a canvas that keeps its size, and takes long to find some for another one.
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  canvas.style.cssText = `display: block; width: ${width}px; height: ${height}px`;
  const context = canvas.getContext("2d")!;
  const view = scripts.getCTM()!;
  const matrix = new DOMMatrix().scale(devicePixelRatio).multiply(view);
  const seen = scripts.ownerSVGElement!.getBoundingClientRect();
  const painter = new Painter(context);
  for (const script of scripts.children) {
    if (overlap(script.getBoundingClientRect(), seen)) painter.paint(script as SVGGraphicsElement, matrix);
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

/** The canvases of a picture, in the order in which its parts were painted. */
export const canvasesOf = (picture: Element): HTMLCanvasElement[] => [
  ...picture.querySelectorAll<HTMLCanvasElement>(`[${MARK}] > canvas`),
];

/** The painted scripts in a picture of the code area, those of the palette aside. */
export function findPaintedScripts(picture: Element): { element: Element; view: PaintedView } | null {
  const element = picture.querySelector(`.injectionDiv > .blocklySvg [${MARK}]`);
  return element && { element, view: JSON.parse(element.getAttribute(MARK)!) };
}

/** The size that an element of a picture was given when it was drawn. */
export const paintedSize = (element: Element): Size => ({
  width: numberIn(element, "width"),
  height: numberIn(element, "height"),
});

export const findPaintedPalette = (picture: Element): Element | null =>
  picture.querySelector(`.injectionDiv > .blocklyFlyout [${MARK}]`);
