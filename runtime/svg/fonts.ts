import { toBase64 } from "../util/base64.ts";
import { hasUnusualLetters, letterRules, loadLetters } from "./letters.ts";

/** A font of the project, as the font manager keeps it. */
export interface CustomFont {
  system: boolean;
  name: string;
  /** A ready font-family value, fallback included. */
  family: string;
  data?: Uint8Array | ArrayBuffer | string;
  format?: string;
}

/** The families that drawings may name. Costumes store these values, so they never change. */
export const fontFamilies = {
  SANS_SERIF: "Sans Serif",
  SERIF: "Serif",
  HANDWRITING: "Handwriting",
  MARKER: "Marker",
  CURLY: "Curly",
  PIXEL: "Pixel",
  MOPED_LIKE: "Zorbel",
  CHINESE: "Noto Sans CJK SC, PingFang SC, Microsoft YaHei, sans-serif",
  JAPANESE: "Noto Sans CJK JP, Hiragino Sans, Yu Gothic, sans-serif",
  KOREAN: "Noto Sans CJK KR, Apple SD Gothic Neo, Malgun Gothic, sans-serif",
} as const;

type FontRules = Record<string, string>;

const noFonts: FontRules = {};
let getFonts: (() => FontRules) | null = null;

/** Registers where the @font-face rules of the stage fonts come from. */
export function setStageFonts(source: () => FontRules): void {
  getFonts = source;
}

/** Family -> @font-face rule. Filled in place later, so read it at each use. */
export const getStageFonts = (): FontRules => getFonts?.() ?? noFonts;

const encoded = new WeakMap<object, string>();

function fontAddress({ data, format = "ttf" }: CustomFont): string {
  if (typeof data === "string") return data;
  let address = encoded.get(data!);
  if (!address) {
    address = `data:font/${format};base64,${toBase64(data instanceof Uint8Array ? data : new Uint8Array(data!))}`;
    encoded.set(data!, address);
  }
  return address;
}

const family = `(?:"[^"]*"|'[^']*'|[^"',;}<>]+)`;
/** What stands before the family in the short form: at the least a size, which a line's height may follow. */
const shortForm = `\\bfont\\s*:[^;}<>"']*?\\d(?:[a-z]+|%)(?:\\s*/\\s*[\\w.%]+)?\\s`;
/** A list in a style ends with its last family: the style itself can end there. */
const familyUses = new RegExp(
  `font-family\\s*=\\s*(?:"([^"]*)"|'([^']*)')|(?:font-family\\s*:|${shortForm})\\s*(${family}(?:\\s*,\\s*${family})*)`,
  "g",
);

/** The font families that an SVG text names, in attributes and in styles. */
function namedFamilies(text: string): Set<string> {
  const families = new Set<string>();
  for (const [, double, single, style] of text.replace(/&(?:quot|apos|#3[49]);/g, "'").matchAll(familyUses)) {
    for (const name of (double ?? single ?? style ?? "").split(",")) {
      families.add(name.replace(/["']/g, "").trim().toLowerCase());
    }
  }
  return families;
}

const familyLists = /font-family\s*(?:=\s*(?:"[^"]*"|'[^']*')|:(?:&\w+;|[^;}<>])*)/g;
const bareSerif = /(=\s*["']\s*|[:,]\s*)Serif(?=\s*(?:[;"',}]|$))/g;

/**
 * Without quotes it would mean the browser's own font with serifs. It may follow another family, for which it stands in
 * when that one is missing.
 */
const quoteSerif = (text: string): string =>
  text.replace(familyLists, (list) => list.replace(bareSerif, "$1&quot;Serif&quot;"));

/** Right after the root's start tag fonts are embedded; quoted values may contain ">". */
const rootTag = /<(?:[\w-]+:)?svg(?=[\s>])(?:"[^"]*"|'[^']*'|[^>"'])*>/;
const fontlessText = /<(?:[\w-]+:)?text(?=[\s/>])(?![^>]*\bfont-family)/;

/** Whether an SVG text shows letters in fonts that an image has to bring along. */
export const needsFonts = (text: string): boolean => /font-family(?!="none")/.test(text) || fontlessText.test(text);

/** Texts that name no font get that of new ones. The one that browsers choose differs from machine to machine. */
function nameUsualFont(text: string): string {
  if (!fontlessText.test(text)) return text;
  return text.replace(rootTag, (root) =>
    /\sfont-family\s*=/.test(root) ? root : root.replace(/^<[\w:-]+/, `$& font-family="${fontFamilies.SANS_SERIF}"`),
  );
}

/** The font families in which a drawing's texts show, in small letters. */
export const familiesIn = (drawing: string): Set<string> => namedFamilies(nameUsualFont(drawing));

/**
 * Reads the letters of a drawing that the main files of its stage fonts lack. Without them browsers would mix two fonts in
 * one word. Null when there is nothing to wait for, as nearly always.
 */
export const loadDrawingLetters = (drawing: string): Promise<unknown> | null =>
  hasUnusualLetters(drawing) ? loadLetters(drawing, familiesIn(drawing)) : null;

/** Embeds the fonts that an SVG text needs, so that it shows with them as a plain image. */
export function inlineSvgFonts(drawing: string, customFonts: readonly CustomFont[] = []): string {
  const text = nameUsualFont(drawing);
  if (!text.includes("font-family")) return text;
  const named = namedFamilies(text);
  const rules = Object.entries(getStageFonts())
    .filter(([family]) => named.has(family.toLowerCase()))
    .map(([, rule]) => rule);
  rules.push(...letterRules(text, named));
  for (const font of customFonts) {
    if (font.system || !font.data || !named.has(font.name.toLowerCase())) continue;
    rules.push(`@font-face{font-family:"${font.name.replace(/["\\<]/g, "")}";src:url("${fontAddress(font)}");}`);
  }
  if (rules.length === 0) return text;
  return quoteSerif(text).replace(rootTag, (root) => `${root}<defs><style>${rules.join("")}</style></defs>`);
}

/** Typefaces of older drawings, by the stage family that looks most like them. */
const OLD_FONTS: [RegExp, string][] = [
  [/^(?:helvetica|arial|verdana|sans-serif)\b/i, fontFamilies.SANS_SERIF],
  [/^(?:donegal|georgia|times|serif)\b/i, fontFamilies.SERIF],
  [/^(?:gloria|comic)\b/i, fontFamilies.HANDWRITING],
  [/^permanent marker\b/i, fontFamilies.MARKER],
  [/^mystery\b/i, fontFamilies.CURLY],
];

/** Turns the font names of older project formats into stage families, in place. */
export function convertFonts(element: Element): void {
  const convert = (names: string) => {
    const first = names.replace(/["']/g, "").trim();
    return OLD_FONTS.find(([pattern]) => pattern.test(first))?.[1] ?? null;
  };
  for (const part of [element, ...element.querySelectorAll("[font-family], [style*='font-family']")]) {
    const attribute = part.getAttribute("font-family");
    const family = attribute && convert(attribute);
    if (family) part.setAttribute("font-family", family);
    const style = part.getAttribute("style");
    if (!style?.includes("font-family")) continue;
    part.setAttribute(
      "style",
      style.replace(/(font-family\s*:\s*)([^;]+)/g, (all, name: string, value: string) => {
        const styled = convert(value);
        return styled ? `${name}${styled}` : all;
      }),
    );
  }
}
