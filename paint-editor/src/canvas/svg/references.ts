export const SVG = "http://www.w3.org/2000/svg";

const ADDRESS = /^url\(["']?#([^"')]+)["']?\)\s*(.*)$/;

/** The id in a style's address of a gradient, clip, marker or the like, and the colour for when there is none. */
export function readAddress(value: string): { id: string; otherwise: string } | null {
  const [, id, otherwise] = ADDRESS.exec(value) ?? [];
  return id ? { id, otherwise: otherwise! } : null;
}

/** Quick only while the document is whole, or lies in the page. */
export const findById = (root: Element, id: string): Element | null => root.querySelector(`#${CSS.escape(id)}`);

/** The element that a style names by its address. */
export function findNamed(root: Element, value: string): Element | null {
  const address = readAddress(value);
  return address && findById(root, address.id);
}

/** The element that another one refers to, as uses and gradients do. */
export function findReferred(root: Element, element: Element): Element | null {
  const id = (element.getAttribute("href") ?? element.getAttribute("xlink:href") ?? "").trim().slice(1);
  return id ? findById(root, id) : null;
}
