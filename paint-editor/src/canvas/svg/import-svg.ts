import { NO_TEXT_COLOR } from "../../colors/color-value.ts";
import { isGroup } from "../../items/kinds.ts";
import { pictureRead, rastersIn } from "../../items/loading.ts";
import { keepPixels, PIXELATED } from "../../items/raster-item.ts";
import { applyMatrices } from "../../items/scale.ts";
import { ensureClockwise } from "../../items/walk.ts";
import { paintLog } from "../../log.ts";
import paper from "../../paper.ts";
import { artBoardCenter, CANVAS_SCALE } from "../art-board.ts";
import { readViewBox } from "./frame.ts";
import { replaceByGroups } from "./groups.ts";
import { NEEDS_SIZE, sizeImages } from "./images.ts";
import { replaceMarkers } from "./markers.ts";
import { dropMissingPaints, fadePaints, splitAlpha } from "./paints.ts";
import { type FontInliner, mayNeedPictures, replaceByPicture, replaceByPictures } from "./pictures.ts";
import { completeDocument, readDocument } from "./read-document.ts";
import { outlineDashed, wrapClipped } from "./shapes.ts";
import { NEEDS_STYLES, writeStyles } from "./styles.ts";
import { layOutTexts, type TextLines } from "./texts.ts";
import { replaceUses } from "./uses.ts";

export interface ParsedSvg {
  item: paper.Item;
  /** Where the document's coordinates begin. */
  origin: paper.Point;
}

/** What has to be seen in the page before the library can take it over. */
const NEEDS_LAYOUT = `text, use, svg, a, switch, ${NEEDS_SIZE}, ${NEEDS_STYLES}`;

/** Lets the browser lay out a drawing, where it is not seen. */
async function inPage<Result>(root: SVGSVGElement, act: () => Result | Promise<Result>): Promise<Result> {
  const host = document.createElement("div");
  host.style.cssText = "position: absolute; width: 0; height: 0; overflow: hidden; color: black";
  host.inert = true;
  document.body.append(host);
  try {
    // The drawing's own style sheets stay in there.
    host.attachShadow({ mode: "open" }).append(root);
    return await act();
  } finally {
    host.remove();
  }
}

/** A document can have a colour behind all that it shows. */
function paintBackground(root: SVGSVGElement): void {
  const { backgroundColor } = getComputedStyle(root);
  if (/^rgba\(.*, 0\)$/.test(backgroundColor)) return;
  const background = document.createElementNS(root.namespaceURI!, "rect") as SVGRectElement;
  const [x = 0, y = 0] = readViewBox(root);
  for (const [name, value] of Object.entries({ x, y, width: "100%", height: "100%" }))
    background.setAttribute(name, String(value));
  background.style.cssText = `fill:${backgroundColor};stroke:none`;
  root.prepend(background);
}

/** The page reads some letters only when a text has them. Until then texts are measured with others. */
async function fontsLoaded(root: SVGSVGElement): Promise<void> {
  if (!root.querySelector("text")) return;
  root.getBBox();
  await document.fonts.ready;
}

/** Brings texts, uses, soft masks and the like into a form that the library draws as the browser does. */
async function adapt(root: SVGSVGElement, inlineFonts: FontInliner): Promise<Map<Element, TextLines>> {
  if (!root.matches(NEEDS_STYLES) && !root.querySelector(NEEDS_LAYOUT) && !mayNeedPictures(root)) return new Map();
  for (const sheet of root.querySelectorAll("style")) sheet.textContent = sheet.textContent.replace(/:root\b/g, "svg");
  return inPage(root, async () => {
    paintBackground(root);
    replaceUses(root);
    await sizeImages(root);
    replaceMarkers(root);
    replaceByGroups(root);
    await replaceByPictures(root, inlineFonts);
    await fontsLoaded(root);
    const texts = layOutTexts(root);
    for (const text of texts.keys()) splitAlpha(text as SVGElement);
    if (root.matches(NEEDS_STYLES) || root.querySelector(NEEDS_STYLES)) writeStyles(root);
    return texts;
  });
}

const XLINK = "http://www.w3.org/1999/xlink";

/** The addresses of pictures, taken out of the document: the library would load them a second time where it reads it. */
function takeAddresses(root: SVGSVGElement): Map<Element, string> {
  const addresses = new Map<Element, string>();
  for (const image of root.querySelectorAll("image")) {
    for (const namespace of [XLINK, null]) {
      const address = image.getAttributeNS(namespace, "href");
      if (address) addresses.set(image, address);
      image.removeAttributeNS(namespace, "href");
    }
  }
  return addresses;
}

interface LibraryHelpers {
  DomElement: { getStyles(element: Element): unknown };
  Base: { camelize(name: string): string };
}

/**
 * The attributes and styles of the elements say everything by now. The library asks the browser for the computed style of
 * each element all the same, and for the element's own style once for every attribute that SVG has. That takes most of
 * the time of an import.
 */
function withoutStyleSheets<Result>(root: Element, act: () => Result): Result {
  const { DomElement, Base } = paper as unknown as LibraryHelpers;
  const { getStyles } = DomElement;
  const { camelize } = Base;
  const nothing = {};
  DomElement.getStyles = () => nothing;
  const names = new Map<string, string>();
  Base.camelize = (name) => {
    if (!names.has(name)) names.set(name, camelize(name));
    return names.get(name)!;
  };
  for (const element of root.querySelectorAll(":not([style])"))
    Object.defineProperty(element, "style", { value: null });
  try {
    return act();
  } finally {
    DomElement.getStyles = getStyles;
    Base.camelize = camelize;
  }
}

/** Browsers draw a damaged path up to its fault, from where on the library knows no places. */
function cutAtFault(item: paper.Item): void {
  for (const child of item.children ?? []) cutAtFault(child);
  if (!(item instanceof paper.Path)) return;
  const fault = item.segments.findIndex(({ point, handleIn }) => Number.isNaN(point.x + point.y + handleIn.x));
  if (fault !== -1) item.removeSegments(fault);
}

/** Null when the library finds nothing in the drawing. */
async function read(root: SVGSVGElement, texts: Map<Element, TextLines>): Promise<paper.Item | null> {
  const addresses = takeAddresses(root);
  // The library puts them into their places when they have been read: also those that the browser still knows.
  const pictures: Promise<unknown>[] = [];
  const processItem = ({ item, node }: { item: paper.Item; node: Element }) => {
    const known = texts.get(node);
    if (known)
      Object.assign(item, { content: known.lines.join("\n") }, known.lineHeight && { lineHeight: known.lineHeight });
    if (known && !item.fillColor) item.fillColor = new paper.Color(NO_TEXT_COLOR);
    if (node.matches("path, polygon, polyline")) cutAtFault(item);
    const address = addresses.get(node);
    // A clipped picture comes in a group with its clip.
    for (const raster of address ? rastersIn(item) : []) {
      raster.source = address!;
      pictures.push(pictureRead(raster));
      if (node.getAttribute("image-rendering") === PIXELATED) keepPixels(raster);
    }
  };
  const options = { expandShapes: true, insert: false, applyMatrix: false, processItem } as object;
  const item: paper.Item | null = withoutStyleSheets(root, () => paper.project.importSVG(root, options));
  await Promise.all(pictures);
  // Those that lie in files of their own don't come along. Whoever copied them would wait for them.
  for (const raster of item ? rastersIn(item) : []) if (!raster.width) raster.remove();
  if (item?.children?.some(({ bounds }) => Number.isNaN(bounds.x + bounds.width)))
    throw new Error("Some places are none.");
  return item;
}

/** Reads an SVG into a drawing that is not yet in the project. Null when the text is none. */
export async function parseSvg(text: string, inlineFonts: FontInliner = (svg) => svg): Promise<ParsedSvg | null> {
  const root = readDocument(text);
  if (!root) return null;
  const [x = 0, y = 0] = readViewBox(root);
  completeDocument(root);
  const whole = root.cloneNode(true) as SVGSVGElement;
  const item = await adapt(root, inlineFonts)
    .then((texts) => {
      dropMissingPaints(root);
      fadePaints(root);
      outlineDashed(root);
      wrapClipped(root);
      return read(root, texts);
    })
    .catch((error: unknown) => {
      if (paper.project) paintLog.warn("a drawing opens as one picture", error);
      return null;
    });
  // The editor was closed in the meantime.
  if (!paper.project) return null;
  // An edit stores what is shown, so whatever the library cannot read must be there as a picture.
  const shown =
    item ?? (await inPage(whole, () => replaceByPicture(whole, inlineFonts)).then(() => read(whole, new Map())));
  return shown ? { item: shown, origin: Number.isNaN(x + y) ? new paper.Point(0, 0) : new paper.Point(x, y) } : null;
}

/** A group that only gathers what it holds. */
const isPlainGroup = (item: paper.Item): item is paper.Group =>
  isGroup(item) && !item.clipped && item.opacity === 1 && item.blendMode === "normal";

/**
 * Puts a drawing onto the art board: at the canvas's scale, with the rotation centre of the costume in the middle. Without
 * one, the middle of the drawing lies there.
 */
export function placeSvg({ item, origin }: ParsedSvg, layer: paper.Layer, center: paper.Point | null): void {
  // The frame still tells the document's size here.
  const middle = center ? center.subtract(origin) : new paper.Point(item.bounds.size).divide(2);
  // What lies outside of it stays visible.
  if (isGroup(item) && item.clipped) item.children.find((child) => child.clipMask)!.remove();
  // One step for all transforms of the document and our own: the tools work on paths in canvas units.
  item.matrix.prepend(new paper.Matrix().translate(artBoardCenter).scale(CANVAS_SCALE).translate(middle.negate()));
  applyMatrices(item);
  let root = item;
  if (isPlainGroup(root) && root.children.length === 1) {
    root = root.firstChild;
    root.remove();
  }
  ensureClockwise(root);
  layer.insertChild(0, root);
  if (isPlainGroup(root)) {
    for (const child of [...root.children]) if (isGroup(child) && child.children.length === 0) child.remove();
    // An empty one would stay as it is.
    if (root.children.length > 0) root.ungroup();
    else root.remove();
  }
}
