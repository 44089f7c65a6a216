import { Field } from "blockly/core";

/**
 * Widths of the texts on blocks. They are measured on a canvas in the font that the page's sheets give the
 * text, which works in hidden workspaces too and costs no layout. The record may be replaced from outside
 * by an empty one when the font has changed.
 */
type WidthCache = Record<string, number>;
export type FieldWithWidths = typeof Field & { cacheWidths_: WidthCache };

let context: CanvasRenderingContext2D | null = null;

interface TextMetricsOfFont {
  /** Height of capitals and of small letters above the baseline. */
  capital: number;
  small: number;
}
const metrics = new Map<string, TextMetricsOfFont>();

let knownWidths: WidthCache | undefined;

function widthCache(): WidthCache {
  const widths = ((Field as FieldWithWidths).cacheWidths_ ??= {});
  if (widths !== knownWidths) fonts.clear();
  knownWidths = widths;
  return widths;
}

/**
 * The font of each class of texts. Read anew after a moment, since a sheet of the page may have changed it: to tell it,
 * the browser has to style all that is new in the page.
 */
const fonts = new Map<string, string>();
const FRESH = 200;
let readAt = 0;

/**
 * Texts in which nothing is ever written, one for each class. To tell the font of a text that has just been made, the
 * browser would first have to style all the new blocks around it.
 */
const samples = new Map<string, Element>();

function sampleFor(element: Element, className: string): Element | null {
  const known = samples.get(className);
  if (known?.isConnected) return known;
  const drawing = element.closest(".injectionDiv")?.querySelector(".blocklySvg > defs");
  if (!drawing) return null;
  const sample = document.createElementNS("http://www.w3.org/2000/svg", "text");
  sample.setAttribute("class", className);
  drawing.append(sample);
  samples.set(className, sample);
  return sample;
}

function readFont(element: Element): string {
  const { fontFamily, fontSize, fontStyle, fontWeight } = getComputedStyle(element);
  return fontSize ? `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}` : "";
}

function fontFor(element: Element): string {
  const now = performance.now();
  if (now - readAt > FRESH) {
    fonts.clear();
    readAt = now;
    // All at once: between one text and the next, new blocks come that would have to be styled first.
    for (const [className, sample] of samples) if (sample.isConnected) fonts.set(className, readFont(sample));
  }
  const key = element.getAttribute("class") ?? "";
  let font = fonts.get(key);
  if (font === undefined) {
    const sample = sampleFor(element, key) ?? element;
    font = readFont(sample);
    // An element outside the page has no style yet.
    if (font && sample.isConnected) fonts.set(key, font);
  }
  return font;
}

function canvas(font: string): CanvasRenderingContext2D | null {
  context ??= document.createElement("canvas").getContext("2d");
  if (context && font) context.font = font;
  return context;
}

export function textWidth(element: Element, text: string): number {
  if (!text) return 0;
  // First, since it forgets the fonts when they have changed.
  widthCache();
  return widthInFont(fontFor(element), text);
}

export function widthInFont(font: string, text: string): number {
  const cache = widthCache();
  const key = `${font}\n${text}`;
  return (cache[key] ??= canvas(font)?.measureText(text).width ?? text.length * 8);
}

/** How far below the middle of a line the baseline lies, so that the letters stand in its middle to the eye. */
export function baselineShift(element: Element): number {
  const font = fontFor(element);
  let found = metrics.get(font);
  if (!found) {
    const measure = (text: string) => canvas(font)?.measureText(text).actualBoundingBoxAscent ?? 10;
    found = { capital: measure("H"), small: measure("x") };
    metrics.set(font, found);
  }
  return (found.capital + found.small) / 4;
}
