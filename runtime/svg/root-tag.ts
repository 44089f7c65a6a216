export const SVG_NAMESPACE = "http://www.w3.org/2000/svg";
const XLINK_NAMESPACE = "http://www.w3.org/1999/xlink";

/** Size of an SVG that tells none, as browsers have it. */
const UNKNOWN_SIZE: [number, number] = [300, 150];

const UNITS: Record<string, number> = {
  "": 1,
  px: 1,
  pt: 4 / 3,
  pc: 16,
  in: 96,
  cm: 96 / 2.54,
  mm: 96 / 25.4,
  em: 16,
  ex: 8,
};

/** The start tag of the root element. */
interface RootTag {
  start: number;
  end: number;
  name: string;
  attributes: Map<string, string>;
}

/** What may stand before the root: declarations, comments, a document type with its own entities. */
const PROLOGUE =
  /^(?:\uFEFF|\s+|<\?[\s\S]*?\?>|<!--[\s\S]*?-->|<!DOCTYPE(?:"[^"]*"|'[^']*'|[^>"'[])*(?:\[[\s\S]*?\]\s*)?>)/i;
const ROOT = /^<((?:[\w-]+:)?svg)(?=[\s/>])((?:"[^"]*"|'[^']*'|[^>"'])*)>/i;

export function findRootTag(text: string): RootTag | null {
  let start = 0;
  for (;;) {
    // Slices are cheap here; the texts can be megabytes long.
    const head = PROLOGUE.exec(text.slice(start));
    if (!head) break;
    start += head[0].length;
  }
  const tag = ROOT.exec(text.slice(start));
  if (!tag) return null;
  const attributes = new Map<string, string>();
  for (const [, name, double, single] of tag[2]!.matchAll(/([^\s=/]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g)) {
    attributes.set(name!, double ?? single ?? "");
  }
  return { start, end: start + tag[0].length, name: tag[1]!, attributes };
}

/** A length in pixels, or null for none and for a share of something unknown. */
function readLength(text: string | undefined): number | null {
  const parts = /^\s*\+?(\d*\.?\d+(?:e[-+]?\d+)?|\d+\.)\s*([a-z]*)\s*$/i.exec(text ?? "");
  const unit = parts && UNITS[parts[2]!.toLowerCase()];
  return unit ? Number(parts[1]) * unit : null;
}

const viewBoxOf = (attributes: Map<string, string>): number[] =>
  (attributes.get("viewBox") ?? "")
    .trim()
    .split(/[\s,]+/)
    .map(Number);

function sizeOf(attributes: Map<string, string>, unknown = UNKNOWN_SIZE): [number, number] {
  const width = readLength(attributes.get("width"));
  const height = readLength(attributes.get("height"));
  if (width && height) return [width, height];
  const viewBox = viewBoxOf(attributes);
  const [, , boxWidth, boxHeight] = viewBox;
  if (viewBox.length !== 4 || !(boxWidth! >= 0) || !(boxHeight! >= 0)) {
    return [width ?? unknown[0], height ?? unknown[1]];
  }
  // One side alone keeps the drawing's proportions. A side of 0 counts as none.
  if (width && boxWidth) return [width, (width * boxHeight!) / boxWidth];
  if (height && boxHeight) return [(height * boxWidth!) / boxHeight, height];
  return [boxWidth!, boxHeight!];
}

/** Width and height of an SVG text in pixels; `unknown` stands in for what it does not tell. Needs no document. */
export function getSvgSize(text: string, unknown = UNKNOWN_SIZE): [number, number] {
  const root = findRootTag(text);
  return root ? sizeOf(root.attributes, unknown) : [0, 0];
}

/** What the top left corner of an SVG text is called in its own coordinates. */
export function getSvgOrigin(text: string): [number, number] {
  const root = findRootTag(text);
  const [x, y] = root ? viewBoxOf(root.attributes) : [];
  return Number.isFinite(x) && Number.isFinite(y) ? [x!, y!] : [0, 0];
}

const escapeAttribute = (text: string) => text.replaceAll('"', "&quot;").replaceAll("<", "&lt;");

/**
 * The text with its namespaces, its size in pixels and a `viewBox` written into the root tag, as an image element needs
 * them; null when the text is no SVG.
 */
export function completeRoot(text: string): string | null {
  const root = findRootTag(text);
  if (!root) return null;
  const { attributes, name } = root;
  const [width, height] = sizeOf(attributes);
  const prefix = name.includes(":") ? `:${name.split(":")[0]}` : "";
  if (!attributes.has(`xmlns${prefix}`)) attributes.set(`xmlns${prefix}`, SVG_NAMESPACE);
  if (!attributes.has("xmlns:xlink") && text.includes("xlink:")) attributes.set("xmlns:xlink", XLINK_NAMESPACE);
  if (!attributes.has("viewBox")) attributes.set("viewBox", `0 0 ${width} ${height}`);
  attributes.set("width", String(width));
  attributes.set("height", String(height));
  const selfClosing = /\/\s*>$/.test(text.slice(root.end - 8, root.end)) ? "/" : "";
  const written = [...attributes].map(([key, value]) => ` ${key}="${escapeAttribute(value)}"`).join("");
  return `${text.slice(0, root.start)}<${name}${written}${selfClosing}>${text.slice(root.end)}`;
}
