import { findOpaqueBounds } from "../../bitmap/pixels.ts";
import type { Frame } from "./frame.ts";
import { lineReach } from "./groups.ts";
import { findNamed, SVG } from "./references.ts";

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
  "[spreadMethod=reflect], [spreadMethod=repeat], [fr]:not([fr='0']), style, [style*='clip-path']",
  "textPath, text:is([rotate], :has([rotate])), [writing-mode], [style*=writing-mode]",
  "[lengthAdjust=spacingAndGlyphs], [font-variant], [style*=font-variant]",
  "text:is([fill^=url], [style*='fill:url'])",
].join();

/** A line of so many letters would hold up the page for seconds each time that the canvas is drawn. */
const LONG_LINE = 500_000;

const STRIPS = 12;

const isLong = (path: Element): boolean => (path.getAttribute("d")?.length ?? 0) > LONG_LINE;

/** The greatest and the least size that a unit has by a transform, depending on its direction. */
function scalesOf({ a, b, c, d }: DOMMatrixReadOnly): [number, number] {
  const [sum, area] = [a * a + b * b + c * c + d * d, Math.abs(a * d - b * c)];
  const difference = Math.sqrt(Math.max(0, sum * sum - 4 * area * area));
  return [Math.sqrt((sum + difference) / 2), Math.sqrt(Math.max(0, sum - difference) / 2)];
}

/** Whether lines are wider in one direction than in another one. The library knows one width for all. */
function isUneven(matrix: DOMMatrixReadOnly, width = Number.POSITIVE_INFINITY): boolean {
  const [most, least] = scalesOf(matrix);
  return most > 1.25 * least && (most - least) * width > 1.5;
}

const mayStretch = (root: SVGSVGElement): boolean =>
  /none/.test(root.getAttribute("preserveAspectRatio") ?? "") ||
  [...root.querySelectorAll<SVGGraphicsElement>("[transform]")].some(({ transform }) =>
    [...(transform?.baseVal ?? [])].some(({ matrix }) => isUneven(matrix)),
  );

/** Whether a drawing may hold something which has to become a picture. */
export const mayNeedPictures = (root: SVGSVGElement): boolean =>
  root.querySelector(MAYBE_FOREIGN) !== null || [...root.querySelectorAll("path")].some(isLong) || mayStretch(root);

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

/** Masks that tell no place of their own reach a tenth beyond what they mask, and cut its lines there. */
function cutsLines(mask: Element | null, element: SVGGraphicsElement): boolean {
  if (!mask || mask.getAttribute("maskUnits") === "userSpaceOnUse") return false;
  const { width, height } = element.getBBox();
  return lineReach(element) > Math.min(width, height) / 10;
}

/** Whether the library knows only a part of what the clip, pattern or gradient says. */
const isUnusual = (definition: Element | null): boolean => definition?.matches(MAYBE_FOREIGN) ?? false;

/** Some programs tell the length of every text, mostly the one that it has anyway. */
function isWidened(text: SVGTextElement): boolean {
  if (!text.matches("[lengthAdjust=spacingAndGlyphs][textLength]")) return false;
  const length = text.getAttribute("textLength")!;
  const wanted = text.textLength.baseVal.value;
  text.removeAttribute("textLength");
  const own = text.getComputedTextLength();
  text.setAttribute("textLength", length);
  return Math.abs(wanted / own - 1) > 0.05;
}

const nameOf = (family: string): string => family.replace(/["']/g, "").trim().toLowerCase();

/** Fonts that a drawing brings along, and that the page does not have. */
function ownFonts(root: Element): Set<string> {
  const rules = [...root.querySelectorAll("style")].flatMap(({ textContent }) => [
    ...textContent.matchAll(/@font-face\s*\{[^}]*?font-family\s*:\s*([^;}]+)/g),
  ]);
  const fonts = new Set(rules.map(([, family]) => nameOf(family!)));
  for (const { family } of document.fonts) fonts.delete(nameOf(family));
  return fonts;
}

/** A text with letters that the editor's texts cannot have. */
function hasUnusualLetters(text: SVGTextElement, fonts: ReadonlySet<string>): boolean {
  return [text, ...text.querySelectorAll("tspan")].some((part) => {
    const { fontFamily, fontVariantCaps } = getComputedStyle(part);
    return fontVariantCaps !== "normal" || fonts.has(nameOf(fontFamily.split(",")[0]!));
  });
}

function isForeign(root: Element, element: SVGGraphicsElement, fonts: ReadonlySet<string>): boolean {
  const style = getComputedStyle(element);
  const { mask, filter, markerStart, markerMid, markerEnd, clipPath } = style;
  if (filter !== "none") return true;
  const masking = mask === "none" ? null : findNamed(root, mask);
  if (isSoftMask(masking) || cutsLines(masking, element)) return true;
  if (clipPath !== "none" && (!clipPath.startsWith("url") || isUnusual(findNamed(root, clipPath)))) return true;
  if (!element.matches(SHAPES)) return false;
  if ([markerStart, markerMid, markerEnd].some((marker) => marker !== "none")) return true;
  if (style.stroke !== "none" && isLong(element)) return true;
  if (style.stroke !== "none" && !element.matches("text, image") && style.vectorEffect === "none") {
    const matrix = element.getCTM();
    if (matrix && isUneven(matrix, Number.parseFloat(style.strokeWidth))) return true;
  }
  if (element instanceof SVGTextElement) {
    if (style.writingMode !== "horizontal-tb" || element.matches("[rotate], :has([rotate], textPath)")) return true;
    // The library would scale a pattern twice.
    if (findNamed(root, style.fill)?.localName === "pattern") return true;
    if (isWidened(element) || hasUnusualLetters(element, fonts)) return true;
  }
  return [style.fill, style.stroke].some((paint) => paint.startsWith("url") && isUnusual(findNamed(root, paint)));
}

/** The elements that the vector library cannot draw as the stage does. The outermost ones hold the others. */
function findPictures(root: SVGSVGElement): SVGGraphicsElement[] {
  if (!mayNeedPictures(root)) return [];
  const found: SVGGraphicsElement[] = [];
  const fonts = ownFonts(root);
  for (const element of root.querySelectorAll<SVGGraphicsElement>(`g, ${SHAPES}`)) {
    if (found.at(-1)?.contains(element) || element.closest("defs, mask, clipPath, symbol, marker, pattern")) continue;
    if (isForeign(root, element, fonts)) found.push(element);
  }
  return found;
}

const DEFINITIONS = "defs, style, mask, clipPath, filter, marker, pattern, linearGradient, radialGradient";

/** Style sheets can ask how many elements stand beside each other, and which. */
const COUNTING = /:(?:nth|first|last|only)-|[+~]/;

/** What others may need of an element that is not shown itself. */
function hiddenCopy(element: Element, keepsPlace: boolean): Element[] {
  if (element.matches(DEFINITIONS)) return [element.cloneNode(true) as Element];
  const inner = [...element.children].flatMap((child) => hiddenCopy(child, false));
  if (inner.length === 0 && !keepsPlace) return [];
  const copy = element.cloneNode() as SVGElement;
  if (inner.length === 0) copy.style.display = "none";
  copy.append(...inner);
  return [copy];
}

/** The document with one element alone, as it is drawn without the effects of the groups around it. */
function isolate(root: SVGSVGElement, element: Element): SVGSVGElement {
  const keepsPlaces = [...root.querySelectorAll("style")].some((sheet) => COUNTING.test(sheet.textContent));
  let copy = element.cloneNode(true) as SVGElement;
  for (let at = element; at !== root; at = at.parentElement!) {
    const parent: Element = at.parentElement!;
    const around = parent.cloneNode() as SVGElement;
    for (const part of parent.children) around.append(...(part === at ? [copy] : hiddenCopy(part, keepsPlaces)));
    if (parent !== root) around.style.cssText += ";opacity:1;mask:none;filter:none;clip-path:none";
    copy = around;
  }
  return copy as SVGSVGElement;
}

/** Embeds the fonts that an SVG names: images know none of those of the page. */
export type FontInliner = (svg: string) => string | Promise<string>;

/** A document as an image that is sharp in any size. */
async function load(
  root: SVGSVGElement,
  inlineFonts: FontInliner,
): Promise<{ image: HTMLImageElement; isLong: boolean }> {
  const image = new Image();
  const text = await inlineFonts(new XMLSerializer().serializeToString(root));
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(text)}`;
  await image.decode();
  return { image, isLong: text.length > LONG_LINE };
}

/** A part of an image, which counts in its pixels, in another size. */
async function draw(
  { image, isLong }: { image: HTMLImageElement; isLong: boolean },
  part: Frame,
  scale: number,
): Promise<HTMLCanvasElement> {
  const canvas = document.createElement("canvas");
  canvas.width = Math.ceil(part.width * scale);
  canvas.height = Math.ceil(part.height * scale);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  const { width, height } = canvas;
  // What takes long is drawn in strips, between which the page gets a turn.
  const strip = isLong ? Math.ceil(height / STRIPS) : height;
  for (let top = 0; top < height; top += strip) {
    const rows = Math.min(strip, height - top);
    context.drawImage(image, part.x, part.y + top / scale, width / scale, rows / scale, 0, top, width, rows);
    if (strip === height) break;
    // Browsers put off drawing until somebody looks.
    context.getImageData(0, top, 1, 1);
    await new Promise((resolve) => setTimeout(resolve));
  }
  return canvas;
}

/** What is drawn of a document as a picture in its place; null when that is nothing. */
async function pictureOf(root: SVGSVGElement, frame: Frame, inlineFonts: FontInliner): Promise<SVGImageElement | null> {
  // Pixels of the image for a unit.
  const density = SEARCH_SIDE / Math.max(frame.width, frame.height);
  const [width, height] = [Math.ceil(frame.width * density), Math.ceil(frame.height * density)];
  root.setAttribute("viewBox", [frame.x, frame.y, width / density, height / density].join(" "));
  root.setAttribute("width", String(width));
  root.setAttribute("height", String(height));
  const drawing = await load(root, inlineFonts);
  const search = await draw(drawing, { x: 0, y: 0, width, height }, 1);
  const found = findOpaqueBounds(search.getContext("2d")!.getImageData(0, 0, width, height));
  if (!found.width) return null;
  // Soft edges may be too faint to be seen in the small one.
  const [left, top] = [Math.max(0, found.x - 1), Math.max(0, found.y - 1)];
  const part = {
    x: left,
    y: top,
    width: Math.min(width, found.x + found.width + 1) - left,
    height: Math.min(height, found.y + found.height + 1) - top,
  };
  const scale = Math.min(RESOLUTION / density, Math.sqrt(MAX_PIXELS / (part.width * part.height)));
  const canvas = await draw(drawing, part, scale);
  const picture = document.createElementNS(SVG, "image");
  const place = {
    x: frame.x + left / density,
    y: frame.y + top / density,
    width: canvas.width / scale / density,
    height: canvas.height / scale / density,
  };
  for (const [name, value] of Object.entries(place)) picture.setAttribute(name, String(value));
  picture.setAttribute("href", canvas.toDataURL());
  return picture;
}

function frameOf(root: SVGSVGElement): Frame {
  const { x, y, width, height } = root.viewBox.baseVal;
  return { x, y, width, height };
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
