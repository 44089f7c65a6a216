import { FilterSteps } from "./filter-steps.ts";
import { findRootTag } from "./root-tag.ts";

/** An element with an id, with what stands in it up to the next elements with ids. */
interface Part {
  elements: number;
  inner: Part[];
  /** Ids of the parts that are drawn here once more. */
  references: string[];
}

const newPart = (): Part => ({ elements: 0, inner: [], references: [] });

/** Comments and raw text that never end reach to the end, or each would be read again from every beginning. */
const TAG =
  /<!--(?:[\s\S]*?-->|[\s\S]*)|<!\[CDATA\[(?:[\s\S]*?\]\]>|[\s\S]*)|<(\/?)(?:[\w-]+:)?([\w-]+)((?:"[^"]*"|'[^']*'|[^<>"'])*)>/g;
const ID = /\sid\s*=\s*(?:"([^"]*)"|'([^']*)')/;
/** What draws a part of the drawing again: `use` by its address, masks, clips and filters by a style. */
const ADDRESS = /\b(?:href)\s*=\s*["']\s*#([^"']*)["']/;
const STYLE = /\b(?:mask|clip-path|filter)\s*[=:]\s*["']?\s*url\(\s*["']?#([^"')]+)/g;

/** Deeper than any drawing. */
const DEEPEST = 500;

/**
 * How much a drawing has beyond what its text holds, because parts of it stand in several places: in elements, or in
 * pieces of text of that cost. A few lines can make billions of them, which no browser ever finishes drawing.
 */
export function countRepeats(svg: string): number {
  return repeatedElements(svg) + repeatedText(svg) / CHARACTERS_PER_ELEMENT;
}

function repeatedElements(svg: string): number {
  if (!/<(?:[\w-]+:)?(?:use|feImage|mask|clipPath|filter)\b/.test(svg)) return 0;
  const root = newPart();
  const open = [root];
  const parts = new Map<string, Part>();
  let written = 0;
  let filter = new FilterSteps();
  for (const [, closing, name, attributes = ""] of svg.matchAll(TAG)) {
    if (name === undefined) continue;
    if (closing) {
      if (open.length > 1) open.pop();
      continue;
    }
    written++;
    const around = open.at(-1)!;
    const id = ID.exec(attributes);
    const part = id ? newPart() : around;
    if (id) {
      around.inner.push(part);
      parts.set(id[1] ?? id[2]!, part);
    }
    part.elements++;
    if (name === "filter") filter = new FilterSteps();
    else if (name.startsWith("fe")) part.elements += filter.add(name, attributes);
    const address = name === "use" || name === "feImage" ? ADDRESS.exec(attributes)?.[1] : undefined;
    if (address) part.references.push(address);
    for (const [, reference] of attributes.matchAll(STYLE)) part.references.push(reference!);
    if (!attributes.endsWith("/")) open.push(part);
  }
  return countElements(root, parts) - written;
}

/** With all that is drawn again. A part that leads back to itself is not drawn there. */
function countElements(root: Part, parts: ReadonlyMap<string, Part>): number {
  const counts = new Map<Part, number>();
  const count = (part: Part, depth: number): number => {
    const known = counts.get(part);
    if (known !== undefined) return known;
    if (depth > DEEPEST) return Number.POSITIVE_INFINITY;
    counts.set(part, 0);
    let sum = part.elements;
    for (const inner of part.inner) sum += count(inner, depth + 1);
    for (const id of part.references) {
      const again = parts.get(id);
      if (again) sum += count(again, depth + 1);
    }
    counts.set(part, sum);
    return sum;
  };
  return count(root, 0);
}

const CHARACTERS_PER_ELEMENT = 100;
const ENTITY = /<!ENTITY\s+([\w.-]+)\s+(?:"([^"]*)"|'([^']*)')/g;

/** Characters that the entities of the document type bring, which may hold one another. */
function repeatedText(svg: string): number {
  const start = svg.includes("<!ENTITY") ? (findRootTag(svg)?.start ?? 0) : 0;
  const texts = new Map<string, string>();
  for (const [, name, double, single] of svg.slice(0, start).matchAll(ENTITY)) texts.set(name!, double ?? single ?? "");
  if (texts.size === 0) return 0;
  const lengths = new Map<string, number>();
  const added = (text: string, depth: number): number => {
    let sum = 0;
    for (const [, name] of text.matchAll(/&([\w.-]+);/g)) {
      const inner = texts.get(name!);
      if (inner === undefined) continue;
      if (depth > DEEPEST) return Number.POSITIVE_INFINITY;
      if (!lengths.has(name!)) {
        lengths.set(name!, 0);
        lengths.set(name!, inner.length + added(inner, depth + 1));
      }
      sum += lengths.get(name!)!;
    }
    return sum;
  };
  return added(svg.slice(start), 0);
}
