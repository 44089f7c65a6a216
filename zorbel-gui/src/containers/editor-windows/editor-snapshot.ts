/** A still picture of the editor area. */
export interface EditorSnapshot {
  element: HTMLElement;
  /** To be called once the element stands in the page: only there it can be scrolled. */
  scroll(): void;
}

let count = 0;

/** Elements that may refer to others by their ids, and how. */
const REFERENCES: readonly [selector: string, attribute: string][] = [
  ...["fill", "stroke", "filter", "mask", "clip-path", "style"].map(
    (name) => [`[${name}*="url("]`, name] as [string, string],
  ),
  ['[href^="#"]', "href"],
  ["use", "xlink:href"],
];

/** Copies the area as it looks now: as elements, so that nothing in it is read as markup again. */
export function captureEditorSnapshot(area: Element | null): EditorSnapshot | null {
  if (!(area instanceof HTMLElement) || !area.offsetWidth || !area.offsetHeight) return null;
  const element = area.cloneNode(true) as HTMLElement;
  const scrolled: [copy: Element, left: number, top: number][] = [];
  for (const [original, copy] of pairs(area, element)) {
    const { scrollLeft, scrollTop } = original;
    if (scrollLeft || scrollTop) scrolled.push([copy, scrollLeft, scrollTop]);
    if (original instanceof HTMLCanvasElement) {
      if (original.width && original.height) (copy as HTMLCanvasElement).getContext("2d")?.drawImage(original, 0, 0);
    } else if (!original.checkVisibility()) copy.replaceChildren();
  }
  element.removeAttribute("data-za-active-editor-root");
  element.dataset.editorWindowSnapshot = "true";
  element.ariaHidden = "true";
  element.inert = true;
  renameIds(element, `editor-snapshot-${++count}`);
  return {
    element,
    scroll() {
      for (const [copy, left, top] of scrolled) Object.assign(copy, { scrollLeft: left, scrollTop: top });
    },
  };
}

/** The elements of the page with their copies, without what is inside drawings. */
function* pairs(original: Element, copy: Element): Generator<[Element, Element]> {
  // Before the copy may be emptied.
  const inside = original instanceof SVGElement ? [] : [...original.children];
  const copies = [...copy.children];
  yield [original, copy];
  for (const [i, child] of inside.entries()) yield* pairs(child, copies[i]);
}

/** An id must be the only one in the page. Those that nothing in the copy refers to are not needed. */
function renameIds(element: HTMLElement, prefix: string): void {
  const named = new Map([...element.querySelectorAll("[id]")].map((each) => [each.id, each]));
  const renamed = new Map<string, string>();
  const rename = (id: string): string => {
    const target = named.get(id);
    if (!target) return id;
    if (!renamed.has(id)) renamed.set(id, `${prefix}-${renamed.size}-${id}`);
    return renamed.get(id)!;
  };
  for (const [selector, attribute] of REFERENCES) {
    for (const each of element.querySelectorAll(selector)) {
      const value = each.getAttribute(attribute);
      if (!value) continue;
      const changed = value.startsWith("#")
        ? `#${rename(value.slice(1))}`
        : value.replace(/url\((["']?)#([^"')]+)\1\)/g, (_, quote, id) => `url(${quote}#${rename(id)}${quote})`);
      if (changed !== value) each.setAttribute(attribute, changed);
    }
  }
  for (const [id, each] of named) {
    const name = renamed.get(id);
    if (name) each.id = name;
    else each.removeAttribute("id");
  }
}
