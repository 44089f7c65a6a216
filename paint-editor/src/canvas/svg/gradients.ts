/** What a gradient takes for granted, in shares of the box of what it paints. */
const defaults = {
  linearGradient: { x1: "0", y1: "0", x2: "1", y2: "0" },
  radialGradient: { cx: ".5", cy: ".5", r: ".5" },
};

/** A gradient and those that it refers to for what it does not say itself. */
function chainOf(root: Element, gradient: Element): Element[] {
  const chain: Element[] = [];
  for (let at: Element | null = gradient; at && !chain.includes(at); ) {
    chain.push(at);
    const id = (at.getAttribute("href") ?? at.getAttribute("xlink:href") ?? "").trim().slice(1);
    at = id ? root.querySelector(`[id="${CSS.escape(id)}"]`) : null;
  }
  return chain;
}

const toShare = (value: string): string => (value.endsWith("%") ? String(Number.parseFloat(value) / 100) : value);

/**
 * Gives a text gradients of its own, in the units of the drawing. The library would stretch others over the box that the
 * text has before it knows its font.
 */
export function fixGradients(root: SVGSVGElement, text: SVGTextElement): void {
  const style = getComputedStyle(text);
  for (const name of ["fill", "stroke"] as const) {
    const id = /^url\(["']?#([^"')]+)/.exec(style[name])?.[1];
    const gradient = id && root.querySelector(`[id="${CSS.escape(id)}"]`);
    if (!gradient || !(gradient.localName in defaults)) continue;
    const chain = chainOf(root, gradient);
    const read = (name: string) => chain.find((each) => each.hasAttribute(name))?.getAttribute(name);
    if (read("gradientUnits") === "userSpaceOnUse") continue;
    const own = gradient.cloneNode(true) as Element;
    own.id = `${id}-${root.querySelectorAll("*").length}`;
    for (const [name, value] of Object.entries(defaults[gradient.localName as keyof typeof defaults])) {
      own.setAttribute(name, toShare(read(name) ?? value));
    }
    for (const name of ["fx", "fy"]) if (read(name)) own.setAttribute(name, toShare(read(name)!));
    const { x, y, width, height } = text.getBBox();
    own.setAttribute("gradientUnits", "userSpaceOnUse");
    own.setAttribute(
      "gradientTransform",
      `matrix(${width} 0 0 ${height} ${x} ${y}) ${read("gradientTransform") ?? ""}`,
    );
    gradient.after(own);
    text.style[name] = `url("#${own.id}")`;
  }
}
