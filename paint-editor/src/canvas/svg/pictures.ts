import { findOpaqueBounds } from "../../bitmap/pixels.ts";
import type { Frame } from "./frame.ts";

/** Pixels for a unit of the document: enough for a stage that is shown large. */
const RESOLUTION = 4;
/** Larger drawings are shown smaller on the stage, and their pictures would take seconds. */
const MAX_PIXELS = 3_000_000;
/** Where a picture lies is found out in a small one. */
const SEARCH_SIDE = 400;

const SHAPES = "path, rect, circle, ellipse, polygon, polyline, line, text, image, use";

/** Finds what the vector library may not know. */
const MAYBE_FOREIGN = [
  "[mask], [filter], [marker-start], [marker-mid], [marker-end], [style*=mask], [style*=filter], [style*=marker]",
  "clipPath:is([clipPathUnits=objectBoundingBox], [clip-path], [style*=clip-path], :has(text, [clip-path]))",
  "pattern:not([patternUnits=userSpaceOnUse]), pattern[patternContentUnits=objectBoundingBox], pattern[*|href]",
  "[spreadMethod=reflect], [spreadMethod=repeat], style, [style*='clip-path']",
  "textPath, text:is([rotate], :has([rotate])), [writing-mode], [style*=writing-mode]",
].join();

/** A line of so many letters would hold up the page for seconds each time that the canvas is drawn. */
const LONG_LINE = 500_000;

const STRIPS = 12;

const isLong = (path: Element): boolean => (path.getAttribute("d")?.length ?? 0) > LONG_LINE;

/** Whether a drawing may hold something which has to become a picture. */
export const mayNeedPictures = (root: SVGSVGElement): boolean =>
  root.querySelector(MAYBE_FOREIGN) !== null || [...root.querySelectorAll("path")].some(isLong);

/** The element that a style names by its address. */
function named(root: Element, value: string): Element | null {
  const id = /url\(["']?#([^"')]+)/.exec(value)?.[1];
  return id ? root.querySelector(`[id="${CSS.escape(id)}"]`) : null;
}

/** A mask is a shape for the editor when it only shows or hides. */
function isSoftMask(mask: Element | null): boolean {
  if (!mask) return false;
  if (mask.getAttribute("maskContentUnits") === "objectBoundingBox" || mask.querySelector("text, image")) return true;
  const full = getComputedStyle(mask).maskType === "alpha" ? /^rgb\(/ : /^rgb\(255, 255, 255\)$/;
  return [...mask.querySelectorAll(SHAPES)].some((shape) => {
    const { fill, opacity, fillOpacity, stroke } = getComputedStyle(shape);
    return !full.test(fill) || opacity !== "1" || fillOpacity !== "1" || stroke !== "none";
  });
}

/** Whether the library knows only a part of what the clip, pattern or gradient says. */
const isUnusual = (definition: Element | null): boolean => definition?.matches(MAYBE_FOREIGN) ?? false;

function isForeign(root: Element, element: Element): boolean {
  const style = getComputedStyle(element);
  const { mask, filter, markerStart, markerMid, markerEnd, clipPath } = style;
  if (filter !== "none" || [markerStart, markerMid, markerEnd].some((marker) => marker !== "none")) return true;
  if (mask !== "none" && isSoftMask(named(root, mask))) return true;
  if (clipPath !== "none" && (!clipPath.startsWith("url") || isUnusual(named(root, clipPath)))) return true;
  if (!element.matches(SHAPES)) return false;
  if (style.stroke !== "none" && isLong(element)) return true;
  if (element.localName === "text") {
    if (style.writingMode !== "horizontal-tb" || element.matches("[rotate], :has([rotate], textPath)")) return true;
  }
  return [style.fill, style.stroke].some((paint) => paint.startsWith("url") && isUnusual(named(root, paint)));
}

/** The elements that the vector library cannot draw as the stage does. The outermost ones hold the others. */
function findPictures(root: SVGSVGElement): SVGGraphicsElement[] {
  if (!mayNeedPictures(root)) return [];
  const found: SVGGraphicsElement[] = [];
  for (const element of root.querySelectorAll<SVGGraphicsElement>(`g, ${SHAPES}`)) {
    if (found.at(-1)?.contains(element) || element.closest("defs, mask, clipPath, symbol, marker, pattern")) continue;
    if (isForeign(root, element)) found.push(element);
  }
  return found;
}

/** The document with one element alone, as it is drawn without the effects of the groups around it. */
function isolate(root: SVGSVGElement, element: Element): SVGSVGElement {
  const path: number[] = [];
  for (let at = element; at !== root; at = at.parentElement!) path.unshift([...at.parentElement!.children].indexOf(at));
  const copy = root.cloneNode(true) as SVGSVGElement;
  let at: Element = copy;
  for (const index of path) {
    const next = at.children[index]!;
    for (const other of [...at.children]) {
      if (
        other !== next &&
        !other.matches("defs, style, mask, clipPath, filter, marker, pattern, linearGradient, radialGradient")
      ) {
        (other as SVGElement).style.display = "none";
      }
    }
    if (at !== copy) (at as SVGElement).style.cssText += ";opacity:1;mask:none;filter:none;clip-path:none";
    at = next;
  }
  return copy;
}

/** Embeds the fonts that an SVG names: images know none of those of the page. */
export type FontInliner = (svg: string) => string | Promise<string>;

/** A part of the document, at so many pixels for a unit. */
async function draw(
  root: SVGSVGElement,
  part: Frame,
  scale: number,
  inlineFonts: FontInliner,
): Promise<HTMLCanvasElement> {
  const canvas = document.createElement("canvas");
  canvas.width = Math.ceil(part.width * scale);
  canvas.height = Math.ceil(part.height * scale);
  root.setAttribute("viewBox", [part.x, part.y, canvas.width / scale, canvas.height / scale].join(" "));
  root.setAttribute("width", String(canvas.width));
  root.setAttribute("height", String(canvas.height));
  const image = new Image();
  const text = await inlineFonts(new XMLSerializer().serializeToString(root));
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(text)}`;
  await image.decode();
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  const { width, height } = canvas;
  // What takes long is drawn in strips, between which the page gets a turn.
  const strip = text.length > LONG_LINE ? Math.ceil(height / STRIPS) : height;
  for (let top = 0; top < height; top += strip) {
    const rows = Math.min(strip, height - top);
    context.drawImage(image, 0, top, width, rows, 0, top, width, rows);
    if (strip === height) break;
    // Browsers put off drawing until somebody looks.
    context.getImageData(0, top, 1, 1);
    await new Promise((resolve) => setTimeout(resolve));
  }
  return canvas;
}

/** What is drawn of a document as a picture in its place; null when that is nothing. */
async function pictureOf(root: SVGSVGElement, frame: Frame, inlineFonts: FontInliner): Promise<SVGImageElement | null> {
  const searchScale = SEARCH_SIDE / Math.max(frame.width, frame.height);
  const search = await draw(root, frame, searchScale, inlineFonts);
  const found = findOpaqueBounds(search.getContext("2d")!.getImageData(0, 0, search.width, search.height));
  if (!found.width) return null;
  // Soft edges may be too faint to be seen in the small one.
  const [left, top] = [Math.max(0, found.x - 1), Math.max(0, found.y - 1)];
  const part = {
    x: frame.x + left / searchScale,
    y: frame.y + top / searchScale,
    width: (Math.min(search.width, found.x + found.width + 1) - left) / searchScale,
    height: (Math.min(search.height, found.y + found.height + 1) - top) / searchScale,
  };
  const scale = Math.min(RESOLUTION, Math.sqrt(MAX_PIXELS / (part.width * part.height)));
  const canvas = await draw(root, part, scale, inlineFonts);
  const picture = document.createElementNS("http://www.w3.org/2000/svg", "image");
  const place = { x: part.x, y: part.y, width: canvas.width / scale, height: canvas.height / scale };
  for (const [name, value] of Object.entries(place)) picture.setAttribute(name, String(value));
  picture.setAttribute("href", canvas.toDataURL());
  return picture;
}

function frameOf(root: SVGSVGElement): Frame {
  const { x, y, width, height } = root.viewBox.baseVal;
  return width
    ? { x, y, width, height }
    : { x: 0, y: 0, width: root.width.baseVal.value, height: root.height.baseVal.value };
}

/** Puts a picture in the place of each element that has a soft mask, a filter or the like. */
export async function replaceByPictures(root: SVGSVGElement, inlineFonts: FontInliner): Promise<void> {
  // All are taken out first: none has to carry the pictures of the others.
  const found = findPictures(root).map((element) => ({ element, alone: isolate(root, element) }));
  for (const { element, alone } of found) {
    const picture = await pictureOf(alone, frameOf(root), inlineFonts);
    if (!picture) {
      element.remove();
      continue;
    }
    // It shows the element in the document's own coordinates, and lies in a group that may have others.
    const parent = element.parentElement as unknown as SVGGraphicsElement;
    if (parent !== (root as SVGGraphicsElement)) {
      const toRoot = root.getScreenCTM()!.inverse().multiply(parent.getScreenCTM()!);
      const { a, b, c, d, e, f } = toRoot.inverse();
      picture.setAttribute("transform", `matrix(${[a, b, c, d, e, f].join(" ")})`);
    }
    element.replaceWith(picture);
  }
}

/** The whole drawing as one picture, for one that the library cannot read. */
export async function replaceByPicture(root: SVGSVGElement, inlineFonts: FontInliner): Promise<void> {
  const picture = await pictureOf(root.cloneNode(true) as SVGSVGElement, frameOf(root), inlineFonts);
  root.replaceChildren(...(picture ? [picture] : []));
}
