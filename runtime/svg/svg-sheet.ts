import { SVG_NAMESPACE } from "./root-tag.ts";

/** Elements that reach beyond their own drawing, or change with time. */
const LONERS = "style, script, foreignObject, animate, animateMotion, animateTransform, set, parsererror";

/** Attributes of a root that mean the same when the drawing lies inside of another. */
const HARMLESS =
  /^(?:xmlns.*|xml:.*|data-.*|width|height|viewBox|x|y|id|version|baseProfile|preserveAspectRatio|fill.*|stroke.*|font.*|text-anchor)$/;

/**
 * Several drawings below each other in one SVG. Loading one such sheet takes far less time than loading its drawings one
 * by one.
 */
export class SvgSheet {
  readonly #document = document.implementation.createDocument(SVG_NAMESPACE, "svg");
  #count = 0;
  #width = 0;
  #height = 0;

  /** Adds a complete drawing and gives the place of its upper edge; null when it must stand alone. */
  add(drawing: string, [width, height]: readonly [number, number]): number | null {
    // A document without a window: nothing in it runs or is fetched.
    const root = new DOMParser().parseFromString(drawing, "image/svg+xml").documentElement;
    if (root.localName !== "svg" || root.querySelector(LONERS)) return null;
    if (root.getAttributeNames().some((name) => !HARMLESS.test(name))) return null;
    keepNamesApart(root, `${this.#count++}-`);
    const top = this.#height;
    root.setAttribute("x", "0");
    root.setAttribute("y", String(top));
    this.#document.documentElement.append(root);
    this.#width = Math.max(this.#width, Math.ceil(width));
    this.#height += Math.ceil(height);
    return top;
  }

  toString(): string {
    const root = this.#document.documentElement;
    root.setAttribute("width", String(this.#width));
    root.setAttribute("height", String(this.#height));
    return new XMLSerializer().serializeToString(this.#document);
  }
}

/** Gradients and the like of different drawings often have the same names. */
function keepNamesApart(root: Element, prefix: string): void {
  for (const element of [root, ...root.querySelectorAll("*")]) {
    for (const attribute of element.attributes) {
      const { localName, value } = attribute;
      if (localName === "id") attribute.value = prefix + value;
      else if (!value.includes("#")) continue;
      else if (localName === "href") attribute.value = value.replace(/^\s*#/, `#${prefix}`);
      else attribute.value = value.replace(/url\(\s*(["']?)#/g, `url($1#${prefix}`);
    }
  }
}
