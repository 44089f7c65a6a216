/** An element read from XML text; names keep their case, prefixes too. */
export interface XmlElement {
  name: string;
  attributes: Record<string, string>;
  children: XmlElement[];
  /** The text directly inside, without that of child elements. */
  text: string;
}

const named: Record<string, string> = { lt: "<", gt: ">", amp: "&", quot: '"', apos: "'", nbsp: "\u00a0" };

const decode = (text: string): string =>
  text.includes("&")
    ? text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex?: string, decimal?: string, name?: string) => {
        if (name !== undefined) return named[name] ?? whole;
        const code = hex === undefined ? Number(decimal) : Number.parseInt(hex, 16);
        return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
      })
    : text;

const escapes: Record<string, string> = { "<": "&lt;", ">": "&gt;", "&": "&amp;", '"': "&quot;", "'": "&apos;" };

/** For text and attribute values alike. Line breaks are kept by number, or attributes would lose them. */
export const escapeXml = (text: string): string =>
  // Nearly all texts are ids and plain words.
  !/[<>&"'\p{Cc}\uFFFE\uFFFF]/u.test(text) ? text : escapeMarks(text);

/** Whether elements and attributes may be called so. Prefixes would have to be declared. */
export const isXmlName = (text: string): boolean => /^[\p{L}_][\p{L}\p{N}_.-]*$/u.test(text) && text !== "xmlns";

/** XML cannot carry most control characters at all, nor the two that are no characters. */
const dropForbidden = (text: string): string => text.replace(/[^\P{Cc}\t\n\r\x7f-\x9f]|[\uFFFE\uFFFF]/gu, "");

const escapeMarks = (text: string): string =>
  dropForbidden(text)
    .replace(/[<>&"']/g, (c) => escapes[c]!)
    .replace(/[\t\n\r]/g, (c) => `&#${c.charCodeAt(0)};`);

/** An element of a page as text that can be read again: the browser alone writes what it then refuses. */
export const writeXml = (element: Node): string => dropForbidden(new XMLSerializer().serializeToString(element));

/** Reads one XML document without a page; throws on text that is not well formed. */
export function parseXml(source: string): XmlElement {
  const token =
    /<!--[\s\S]*?-->|<!\[CDATA\[([\s\S]*?)\]\]>|<[?!][^>]*>|<\/\s*([^\s>]+)\s*>|<([^\s/>]+)((?:\s+[^\s=/>]+\s*=\s*(?:"[^"]*"|'[^']*'))*)\s*(\/?)>|([^<]+)/gy;
  const root: XmlElement = { name: "", attributes: {}, children: [], text: "" };
  const open: XmlElement[] = [root];
  while (token.lastIndex < source.length) {
    const at = token.lastIndex;
    const match = token.exec(source);
    if (!match) throw new Error(`The XML is not well formed at character ${at}.`);
    const [, cdata, closing, opening, attributes, empty, text] = match;
    const parent = open[open.length - 1]!;
    if (cdata !== undefined) parent.text += cdata;
    else if (text !== undefined) parent.text += decode(text);
    else if (closing !== undefined) {
      if (open.length === 1 || parent.name !== closing)
        throw new Error(`The XML closes "${closing}", which is not open.`);
      open.pop();
    } else if (opening !== undefined) {
      const element: XmlElement = { name: opening, attributes: {}, children: [], text: "" };
      for (const [, name, double, single] of attributes!.matchAll(/([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g)) {
        element.attributes[name!] = decode(double ?? single ?? "");
      }
      parent.children.push(element);
      if (!empty) open.push(element);
    }
  }
  if (open.length > 1) throw new Error(`The XML never closes "${open[open.length - 1]!.name}".`);
  if (root.children.length !== 1) throw new Error("The XML has no single root element.");
  return root.children[0]!;
}
