import { readViewBox } from "./frame.ts";
import { findNamed, findReferred, SVG } from "./references.ts";

/** What a gradient takes for granted, in shares of the box of what it paints. */
const defaults = {
  linearGradient: { x1: "0", y1: "0", x2: "1", y2: "0" },
  radialGradient: { cx: ".5", cy: ".5", r: ".5" },
};

/** What a gradient can take over from another one. Places count only among gradients of the same kind. */
const shared = ["gradientUnits", "gradientTransform", "spreadMethod"];
const places = { linearGradient: ["x1", "y1", "x2", "y2"], radialGradient: ["cx", "cy", "r", "fx", "fy", "fr"] };

const GRADIENTS = "linearGradient, radialGradient";

/** The elements to which a gradient refers for what it does not say itself, and before them the gradient. */
function chainOf(root: Element, gradient: Element): Element[] {
  const chain: Element[] = [];
  for (let at: Element | null = gradient; at?.matches(GRADIENTS) && !chain.includes(at); ) {
    chain.push(at);
    at = findReferred(root, at);
  }
  return chain;
}

function emptyStop(): Element {
  const stop = document.createElementNS(SVG, "stop");
  stop.setAttribute("stop-opacity", "0");
  return stop;
}

/** Lets each gradient say everything by itself, with plain numbers and at least two colours, as the library needs it. */
export function completeGradients(root: SVGSVGElement): void {
  const [, , width = 0, height = 0] = readViewBox(root);
  const whole = (name: string) =>
    /^.?r$/.test(name) ? Math.hypot(width, height) / Math.SQRT2 : name.includes("x") ? width : height;
  const chains = [...root.querySelectorAll(GRADIENTS)].map((gradient) => chainOf(root, gradient));
  const stops = chains.map((chain) => chain.find((each) => each.querySelector("stop"))?.querySelectorAll("stop") ?? []);
  for (const [i, [gradient, ...others]] of chains.entries()) {
    const own = places[gradient!.localName as keyof typeof places];
    for (const name of [...shared, ...own]) {
      const source = others.find((each) => each.hasAttribute(name));
      if (source && !gradient!.hasAttribute(name)) gradient!.setAttribute(name, source.getAttribute(name)!);
    }
    for (const name of own) {
      const value = gradient!.getAttribute(name);
      if (value?.endsWith("%") && gradient!.getAttribute("gradientUnits") === "userSpaceOnUse")
        gradient!.setAttribute(name, String((Number.parseFloat(value) / 100) * whole(name)));
    }
    const copies = [...stops[i]!].map((stop) => stop.cloneNode(true) as Element);
    // One colour alone fills the whole shape, and without any the shape stays empty.
    while (copies.length < 2) copies.push((copies[0]?.cloneNode(true) as Element | undefined) ?? emptyStop());
    // The canvas takes no places outside, and none before the last one.
    let reached = 0;
    for (const stop of copies) {
      reached = Math.min(1, Math.max(reached, Number(toShare(stop.getAttribute("offset") ?? "0")) || 0));
      stop.setAttribute("offset", String(reached));
    }
    gradient!.replaceChildren(...copies);
    for (const name of ["href", "xlink:href"]) gradient!.removeAttribute(name);
  }
}

const toShare = (value: string): string => (value.endsWith("%") ? String(Number.parseFloat(value) / 100) : value);

/**
 * Gives a text gradients of its own, in the units of the drawing. The library would stretch others over the box that the
 * text has before it knows its font.
 */
export function fixGradients(root: SVGSVGElement, text: SVGTextElement): void {
  const style = getComputedStyle(text);
  for (const name of ["fill", "stroke"] as const) {
    const gradient = findNamed(root, style[name]);
    if (!gradient || !(gradient.localName in defaults)) continue;
    const read = (name: string) => gradient.getAttribute(name);
    if (read("gradientUnits") === "userSpaceOnUse") continue;
    const own = gradient.cloneNode(true) as Element;
    own.id = `${gradient.id}-${root.querySelectorAll("*").length}`;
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
