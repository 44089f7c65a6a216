import { inkBounds } from "../items/ink-bounds.ts";
import { isSeen } from "../items/kinds.ts";
import { PIXELATED } from "../items/raster-item.ts";
import paper from "../paper.ts";
import { type ItemSize, strokeReach } from "./drawn-bounds.ts";
import { SVG } from "./svg/references.ts";

/** An item as it was at one moment. Drawings that were recorded one after the other share the records of what stayed. */
export interface ItemRecord {
  /** What the vector library makes the item from again. The pictures in it are `Picture`s. */
  readonly json: unknown;
  /** Written when it is first needed. */
  svg?: ItemSvg;
}

/** An item in canvas units, and the gradients and masks that it refers to. */
export interface ItemSvg extends ItemSize {
  drawn: string;
  definitions: string;
}

/** Stands for the pixels of a raster in a record, where the library would write them out as text. */
class Picture {
  constructor(readonly element: HTMLImageElement | HTMLCanvasElement) {}
}

interface Pixels {
  /** Never drawn into. */
  picture: Picture;
  address?: string;
}
const pixelsOf = new WeakMap<paper.Raster, Pixels>();

function copyOf(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const copy = document.createElement("canvas");
  copy.width = canvas.width;
  copy.height = canvas.height;
  copy.getContext("2d")!.drawImage(canvas, 0, 0);
  return copy;
}

function readPixels(raster: paper.Raster): Pixels {
  let pixels = pixelsOf.get(raster);
  if (!pixels) {
    pixels = { picture: new Picture(raster.image ?? copyOf(raster.canvas)) };
    pixelsOf.set(raster, pixels);
  }
  return pixels;
}

/** To be called when something was drawn into a raster. */
export const forgetPixels = (raster: paper.Item): boolean => pixelsOf.delete(raster as paper.Raster);

function rastersIn(item: paper.Item): paper.Raster[] {
  if (item instanceof paper.Raster) return [item];
  return (item.children ?? []).flatMap(rastersIn);
}

/** Writing out pixels takes long, so while `act` runs the library gets what is known of them. */
function withKnownPixels<Result>(item: paper.Item, act: () => Result): Result {
  const rasters = rastersIn(item);
  for (const raster of rasters) {
    const pixels = readPixels(raster);
    Object.defineProperties(raster, {
      source: { configurable: true, get: () => pixels.picture },
      toDataURL: { configurable: true, value: () => (pixels.address ??= addressOf(pixels.picture.element)) },
    });
  }
  try {
    return act();
  } finally {
    for (const raster of rasters as Partial<paper.Raster>[]) {
      delete raster.source;
      delete raster.toDataURL;
    }
  }
}

const addressOf = (element: HTMLImageElement | HTMLCanvasElement): string =>
  element instanceof HTMLImageElement ? element.src : element.toDataURL();

/** What SVG takes for granted, or what only texts need. */
const defaults: Record<string, string> = {
  "fill-rule": "nonzero",
  stroke: "none",
  "stroke-linecap": "butt",
  "stroke-linejoin": "miter",
  "stroke-dasharray": "",
  "stroke-dashoffset": "0",
  "paint-order": "fill",
  "letter-spacing": "0",
  "text-anchor": "start",
};
const strokeOnly = ["stroke-width", "stroke-miterlimit"];
const textOnly = ["font-family", "font-weight", "font-size", "text-anchor", "letter-spacing"];

function tidy(node: Element): void {
  const remove = (names: string[]) => {
    for (const name of names) node.removeAttribute(name);
  };
  remove(Object.keys(defaults).filter((name) => node.getAttribute(name) === defaults[name]));
  for (const text of [node, ...node.querySelectorAll("text")]) {
    if (text.localName === "text") text.setAttribute("xml:space", "preserve");
  }
  // A group hands its other attributes on.
  if (node.localName === "g") return;
  if (!node.hasAttribute("stroke")) remove(strokeOnly);
  if (node.localName !== "text") remove(textOnly);
}

/** The library writes what items have noted, and knows no way to say this. */
function writePixelated(drawn: Element): void {
  for (const image of [drawn, ...drawn.querySelectorAll("image")]) {
    if (image.localName !== "image" || !image.getAttribute("data-paper-data")?.includes(PIXELATED)) continue;
    image.removeAttribute("data-paper-data");
    image.setAttribute("image-rendering", PIXELATED);
  }
}

/** Clips have a rule of their own. */
function writeClipRules(definitions: Element | null): void {
  for (const shape of definitions?.querySelectorAll("clipPath [fill-rule]") ?? []) {
    shape.setAttribute("clip-rule", shape.getAttribute("fill-rule")!);
  }
}

const XLINK = "http://www.w3.org/1999/xlink";

/** The elements as text, to stand in a document that declares both namespaces. */
function toText(elements: readonly Element[]): string {
  if (elements.length === 0) return "";
  const parent = document.createElementNS(SVG, "svg");
  parent.setAttributeNS("http://www.w3.org/2000/xmlns/", "xmlns:xlink", XLINK);
  parent.append(...elements);
  const text = new XMLSerializer().serializeToString(parent);
  return text.slice(text.indexOf(">") + 1, text.lastIndexOf("<"));
}

/** Records an item of the drawing. */
export const recordItem = (item: paper.Item): ItemRecord => ({
  json: withKnownPixels(item, () => item.exportJSON({ asString: false })),
});

/** Writes an item as SVG. */
export function writeItem(item: paper.Item): ItemSvg {
  // Ids must differ between the items of one drawing.
  const options = { idPrefix: `i${item.id}-` } as object;
  const node = withKnownPixels(item, () => item.exportSVG(options)) as SVGElement;
  const definitions = node.querySelector("defs");
  const drawn = definitions ? node.lastElementChild! : node;
  writePixelated(drawn);
  writeClipRules(definitions);
  tidy(drawn);
  return {
    drawn: toText([drawn]),
    definitions: toText([...(definitions?.children ?? [])]),
    // The library's own rectangle would keep the item, and the whole drawing that it was in.
    bounds: isSeen(item) ? inkBounds(item).clone() : null,
    strokeReach: strokeReach(item),
  };
}

/** Puts pictures in place of their stand-ins. Canvases are copied, since tools draw into them. */
function revive(json: unknown): unknown {
  if (Array.isArray(json)) return json.map(revive);
  if (typeof json !== "object" || json === null) return json;
  const { source, size, ...rest } = json as { source?: unknown; size?: unknown };
  if (source instanceof Picture) {
    const { element } = source;
    return { ...rest, image: element instanceof HTMLCanvasElement ? copyOf(element) : element };
  }
  return Object.fromEntries(Object.entries(json).map(([key, value]) => [key, revive(value)]));
}

/** Makes the item again. It lies nowhere yet. */
export const makeRecordedItem = (record: ItemRecord): paper.Item => {
  const item = paper.project.activeLayer.importJSON(revive(record.json) as string);
  item.remove();
  return item;
};
