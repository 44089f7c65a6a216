import { getActiveRoot, SNAPSHOT } from "../../lib/active-root.ts";
import type { LocalesState } from "../../reducers/locales.ts";
import { canvasesOf, paintScripts } from "./paint-scripts.ts";

/** A still picture of the editor area. */
export interface EditorSnapshot {
  element: HTMLElement;
  /** The text of the scripts in it; nothing when it shows costumes or sounds. */
  scripts?: string;
  /** To be called once the element stands in the page, since only there it can be scrolled. */
  scroll(): void;
}

type Language = Pick<LocalesState, "isRtl" | "messages">;

/** Gives a picture the texts and the direction of another language. Elements that always have the same one are `bdi`. */
export function translateSnapshot({ element }: EditorSnapshot, from: Language, to: Language): void {
  const translations = new Map(Object.entries(from.messages).map(([id, text]) => [text, to.messages[id] ?? text]));
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const translation = translations.get(node.data);
    if (translation !== undefined) node.data = translation;
  }
  if (from.isRtl === to.isRtl) return;
  for (const turned of element.querySelectorAll<HTMLElement>("[dir]:not(bdi, .injectionDiv)")) {
    turned.dir = to.isRtl ? "rtl" : "ltr";
  }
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

/**
 * Copies the area as it looks now: as elements, so that nothing in it is read as markup again. It takes over what it can
 * use of a former picture that is no longer shown.
 */
export function captureEditorSnapshot(area: Element | null, former?: EditorSnapshot | null): EditorSnapshot | null {
  if (!(area instanceof HTMLElement) || !area.offsetWidth || !area.offsetHeight) return null;
  const canvases = former ? canvasesOf(former.element) : [];
  const scrolled: [copy: Element, left: number, top: number][] = [];
  const onCopy = (original: Element, copy: Element) => {
    const { scrollLeft, scrollTop } = original;
    if (scrollLeft || scrollTop) scrolled.push([copy, scrollLeft, scrollTop]);
  };
  const element = copySeen(area, onCopy, canvases) as HTMLElement;
  element.removeAttribute("data-za-active-editor-root");
  element.removeAttribute("style");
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

/** Has all pictures show a part of the editor area as it looks now. */
export function renewInSnapshots(selector: string): void {
  const original = getActiveRoot()?.querySelector(selector);
  if (!original) return;
  for (const former of document.querySelectorAll(`${SNAPSHOT} ${selector}`)) {
    const copy = original.cloneNode(true) as Element;
    for (const named of copy.querySelectorAll("[id]")) named.removeAttribute("id");
    former.replaceWith(copy);
  }
}

/** Where scripts lie, in the workspace and in the palette. */
const SCRIPTS = ".blocklyBlockCanvas";

function copySeen(
  original: Element,
  onCopy: (original: Element, copy: Element) => void,
  canvases: HTMLCanvasElement[],
): Element {
  const isDrawing = original instanceof SVGElement;
  if (isDrawing && original.matches(SCRIPTS)) {
    const { clientHeight, clientWidth } = original.ownerSVGElement!;
    return paintScripts(original as SVGGElement, { width: clientWidth, height: clientHeight }, canvases.shift());
  }
  if (isDrawing && !original.querySelector(SCRIPTS)) return original.cloneNode(true) as Element;
  const copy = original.cloneNode() as Element;
  if (!isDrawing) onCopy(original, copy);
  if (original instanceof HTMLCanvasElement) {
    if (original.width && original.height) (copy as HTMLCanvasElement).getContext("2d")?.drawImage(original, 0, 0);
    // The window may get another size, which the picture cannot follow. The drawing keeps its middle in view, as there.
    const { clientHeight: height, clientWidth: width } = original;
    const middle = (size: number) => `round(50% - ${size / 2}px, 1px)`;
    const inset = `${middle(height)} auto auto ${middle(width)}`;
    Object.assign((copy as HTMLCanvasElement).style, { width: `${width}px`, height: `${height}px`, inset });
  } else if (isDrawing || original.checkVisibility() || getComputedStyle(original).display === "contents") {
    for (const child of original.childNodes) {
      copy.append(child instanceof Element ? copySeen(child, onCopy, canvases) : child.cloneNode());
    }
  }
  return copy;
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
