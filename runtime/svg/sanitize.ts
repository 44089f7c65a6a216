import createDOMPurify, { type DOMPurify as Purifier } from "dompurify";
import { cleanStyle, cleanStyleSheet } from "./css.ts";
import { currentWindow } from "./dom.ts";
import { replaceHtmlLabels } from "./html-labels.ts";
import { withoutPhotos } from "./photos.ts";
import { findRootTag, SVG_NAMESPACE } from "./root-tag.ts";

const EMPTY_DRAWING = `<svg xmlns="${SVG_NAMESPACE}" width="0" height="0" viewBox="0 0 0 0"/>`;

const isFragment = (address: string) => /^\s*#/.test(address);
/** Some programs leave out or misspell the type of a picture, which browsers find out by themselves. */
const isEmbedded = (address: string) =>
  /^\s*data:(?:(?:image|img|font)\/|application\/octet-stream|[;,])/i.test(address);

/** The cleaning library as set up here; there once it was used, or at once in a page. */
export let DOMPurify: Purifier;
let purifierWindow: unknown = null;

function purifier(): Purifier {
  const window = currentWindow();
  if (purifierWindow === window) return DOMPurify;
  purifierWindow = window;
  DOMPurify = createDOMPurify(window);
  DOMPurify.setConfig({
    USE_PROFILES: { svg: true, svgFilters: true },
    ADD_TAGS: ["use"],
    // Browsers show nothing of an element that they don't know.
    KEEP_CONTENT: false,
    IN_PLACE: true,
  });
  DOMPurify.addHook("uponSanitizeElement", (node) => {
    if (node.nodeName.toLowerCase() !== "style") return;
    const css = node.textContent ?? "";
    const clean = cleanStyleSheet(css);
    if (clean !== css) node.textContent = clean;
  });
  // The library's list of attributes leaves out much that drawings use. Here everything stays that cannot act: events,
  // and addresses that lead outside, are what can.
  DOMPurify.addHook("uponSanitizeAttribute", (node, attribute) => {
    const name = attribute.attrName.toLowerCase();
    const value = attribute.attrValue;
    // Browsers refuse a whole drawing for a prefix that it does not explain. Only drawings with faults bring one here.
    const isUnexplained = name.includes(":") && !node.getAttributeNode(attribute.attrName)?.namespaceURI;
    if (name.startsWith("on") || isUnexplained) attribute.keepAttr = false;
    else if (/(?:^|:)(?:href|src|base)$/.test(name)) {
      const mayEmbed = /^(?:image|feimage)$/i.test(node.localName);
      attribute.keepAttr = isFragment(value) || (mayEmbed && isEmbedded(value));
    } else {
      const clean = cleanStyle(value);
      if (clean !== value) node.setAttribute(attribute.attrName, clean);
      attribute.forceKeepAttr = true;
      return;
    }
    attribute.forceKeepAttr = attribute.keepAttr || undefined;
  });
  return DOMPurify;
}

if (typeof window !== "undefined") purifier();

/** Entities of the document type, which some drawing programs use for namespaces. */
function expandEntities(text: string, start: number): string {
  const entities = new Map<string, string>();
  for (const [, name, double, single] of text.slice(0, start).matchAll(/<!ENTITY\s+(\S+)\s+(?:"([^"]*)"|'([^']*)')/g)) {
    const value = double ?? single ?? "";
    // Values without further entities cannot grow without end.
    if (!/[&<"']/.test(value)) entities.set(name!, value);
  }
  const body = text.slice(start);
  return entities.size ? body.replace(/&([\w.-]+);/g, (all, name: string) => entities.get(name) ?? all) : body;
}

/** The library knows elements by their plain names, so prefixes that stand for SVG are taken off. */
function takeOffPrefixes(body: string): string {
  const prefixes = [...body.matchAll(/xmlns:([\w-]+)\s*=\s*["']([^"']*)["']/g)];
  let plain = body;
  for (const [, prefix, namespace] of prefixes) {
    if (namespace === SVG_NAMESPACE) plain = plain.replace(new RegExp(`(</?)${prefix}:`, "g"), "$1");
  }
  const root = findRootTag(plain);
  return root && !root.attributes.has("xmlns") ? plain.replace(/^<svg/i, `<svg xmlns="${SVG_NAMESPACE}"`) : plain;
}

/** The library throws away what is marked as plain text, as many programs mark their style sheets. */
function takeOffPlainMarks(root: Element): void {
  const walker = root.ownerDocument.createTreeWalker(root, currentWindow().NodeFilter.SHOW_CDATA_SECTION);
  const sections: CDATASection[] = [];
  while (walker.nextNode()) sections.push(walker.currentNode as CDATASection);
  for (const section of sections) section.replaceWith(section.data);
}

function parse(text: string): Element | null {
  const root = findRootTag(text);
  if (!root) return null;
  const body = takeOffPrefixes(expandEntities(text, root.start));
  const parser = new (currentWindow().DOMParser)();
  const strict = parser.parseFromString(body, "image/svg+xml").documentElement;
  if (strict.namespaceURI === SVG_NAMESPACE && !strict.querySelector("parsererror")) {
    takeOffPlainMarks(strict);
    return strict;
  }
  // Not well-formed, or without its namespace: read as forgivingly as a page does.
  return parser.parseFromString(body, "text/html").querySelector("svg");
}

/** SVG text without scripts, events, embedded HTML, style imports and addresses that lead outside. */
const sanitizeSvgText = (text: string): string =>
  withoutPhotos(text, (light) => {
    const clean = purifier();
    const root = parse(light);
    if (!root) return EMPTY_DRAWING;
    replaceHtmlLabels(root);
    clean.sanitize(root);
    const { XMLSerializer } = currentWindow();
    return new XMLSerializer().serializeToString(root);
  });

/** The same for the UTF-8 bytes of an SVG. */
const sanitizeByteStream = (bytes: Uint8Array): Uint8Array =>
  new TextEncoder().encode(sanitizeSvgText(new TextDecoder().decode(bytes)));

export const sanitizeSvg = { sanitizeSvgText, sanitizeByteStream };
