/** A vector costume as the paint editor stores it. The centre counts from its corner. */
export interface Drawing {
  text: string;
  centreX: number;
  centreY: number;
}

interface Shape {
  text: string;
  /** The same for the same shape, whatever the gradients that it refers to are called. */
  key: string;
}

interface Parts {
  shapes: Shape[];
  /** Gradients and masks by id. */
  definitions: Map<string, string>;
  frame: { left: number; top: number; right: number; bottom: number };
  scale: string;
  style: string;
}

const whole =
  /^<svg [^>]*\bwidth="([\d.]+)" height="([\d.]+)"[^>]*>(?:<defs>(.*?)<\/defs>)?<g transform="translate\(([^,)]+),([^)]+)\) scale\(([^)]+)\)"([^>]*)>(.*)<\/g><\/svg>$/s;
const tags = /<(\/?)[\w:-]+(?:"[^"]*"|'[^']*'|[^"'>])*?(\/?)>/g;
const references = /(url\(#|href="#)([^)"]+)/g;

/** The elements that stand side by side in a text. */
function elementsIn(text: string): string[] {
  const elements: string[] = [];
  let depth = 0;
  let start = 0;
  for (const { 0: tag, 1: closes, 2: isEmpty, index } of text.matchAll(tags)) {
    if (depth === 0) start = index;
    if (!isEmpty) depth += closes ? -1 : 1;
    if (depth === 0) elements.push(text.slice(start, index + tag.length));
  }
  return elements;
}

/** The ids that a text refers to, with those that they refer to. */
function idsIn(text: string, definitions: ReadonlyMap<string, string>, ids = new Set<string>()): Set<string> {
  for (const [, , id] of text.matchAll(references)) {
    if (ids.has(id!) || !definitions.has(id!)) continue;
    ids.add(id!);
    idsIn(definitions.get(id!)!, definitions, ids);
  }
  return ids;
}

const renameIds = (text: string, rename: (id: string) => string): string =>
  text
    .replace(references, (_all, start, id) => start + rename(id))
    .replace(/ id="([^"]*)"/g, (_all, id) => ` id="${rename(id)}"`);

function read({ text }: Drawing): Parts | null {
  const match = whole.exec(text);
  if (!match) return null;
  const [, width, height, defs = "", x, y, scale, style, content] = match as unknown as string[];
  const definitions = new Map<string, string>();
  for (const element of elementsIn(defs)) {
    const id = / id="([^"]*)"/.exec(element)?.[1];
    if (id) definitions.set(id, element);
  }
  const shapes = elementsIn(content!).map((shape) => {
    const ids = [...idsIn(shape, definitions)];
    const described = [shape, ...ids.map((id) => definitions.get(id)!)].join("");
    return { text: shape, key: renameIds(described, (id) => String(ids.indexOf(id))) };
  });
  const [left, top] = [-Number(x), -Number(y)];
  const frame = { left, top, right: left + Number(width), bottom: top + Number(height) };
  return { shapes, definitions, frame, scale: scale!, style: style! };
}

/**
 * Puts together what two people have made of the same drawing: shapes that one of them has added or changed, without those
 * that he has taken away. Nothing when the drawings do not come from the paint editor.
 */
export function mergeDrawings(base: Drawing, theirs: Drawing, mine: Drawing): Drawing | null {
  const [old, one, other] = [read(base), read(theirs), read(mine)];
  if (!one || !other || one.scale !== other.scale) return null;
  const keysOf = (parts: Parts | null) => new Set(parts?.shapes.map(({ key }) => key));
  const [oldKeys, ownKeys] = [keysOf(old), keysOf(other)];
  const shapes = one.shapes.filter(({ key }) => !oldKeys.has(key) || ownKeys.has(key));
  const definitions = new Map(one.definitions);
  let place = 0;
  for (const shape of other.shapes) {
    const there = shapes.findIndex(({ key }) => key === shape.key);
    if (there >= 0) place = there + 1;
    // Else it is one that the other person has taken away.
    if (there >= 0 || oldKeys.has(shape.key)) continue;
    const names = new Map<string, string>();
    for (const id of idsIn(shape.text, other.definitions)) {
      let name = id;
      for (let number = 2; definitions.has(name); number++) name = `${id}-${number}`;
      names.set(id, name);
      definitions.set(name, "");
    }
    const rename = (id: string) => names.get(id) ?? id;
    for (const [id, name] of names) definitions.set(name, renameIds(other.definitions.get(id)!, rename));
    // Above the shape that it stands on, so that a changed background stays one.
    shapes.splice(place++, 0, { text: renameIds(shape.text, rename), key: shape.key });
  }

  const left = Math.min(one.frame.left, other.frame.left);
  const top = Math.min(one.frame.top, other.frame.top);
  const size = (end: number, start: number) => Number((end - start).toFixed(3));
  const width = size(Math.max(one.frame.right, other.frame.right), left);
  const height = size(Math.max(one.frame.bottom, other.frame.bottom), top);
  const text = [
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" version="1.1"`,
    ` width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    definitions.size > 0 && `<defs>${[...definitions.values()].join("")}</defs>`,
    `<g transform="translate(${-left},${-top}) scale(${one.scale})"${one.style}>`,
    ...shapes.map((shape) => shape.text),
    "</g></svg>",
  ];
  return {
    text: text.filter(Boolean).join(""),
    centreX: theirs.centreX + one.frame.left - left,
    centreY: theirs.centreY + one.frame.top - top,
  };
}
