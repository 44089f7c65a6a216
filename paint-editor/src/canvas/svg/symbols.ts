/**
 * Replaces a `use` that names a symbol with a group around a nested svg. The group takes its place
 * and remaining attributes, and the svg gets its size and copies of the symbol's children.
 */
const SVG = "http://www.w3.org/2000/svg";

/** Puts the drawing of a symbol in the place of each `use` of it, with the size that the use gives it. */
export function replaceSymbols(root: SVGSVGElement): void {
  for (const use of root.querySelectorAll("use")) {
    const id = (use.getAttribute("href") ?? use.getAttribute("xlink:href") ?? "").slice(1);
    const symbol = id && root.querySelector(`symbol[id="${CSS.escape(id)}"]`);
    // A `use` within the symbol it names stays, since a copy would contain it again.
    if (!symbol || symbol.contains(use)) continue;
    const group = document.createElementNS(SVG, "g");
    for (const { name, value } of use.attributes) {
      if (!/^((xlink:)?href|x|y|width|height|transform)$/.test(name)) group.setAttribute(name, value);
    }
    const [x, y] = [use.getAttribute("x") ?? 0, use.getAttribute("y") ?? 0];
    // Transforms apply from the right: after `scale(2)`, an x of 10 moves the drawing by 20.
    group.setAttribute("transform", `${use.getAttribute("transform") ?? ""} translate(${x},${y})`);
    const inner = document.createElementNS(SVG, "svg");
    for (const name of ["viewBox", "preserveAspectRatio"]) {
      if (symbol.hasAttribute(name)) inner.setAttribute(name, symbol.getAttribute(name)!);
    }
    for (const name of ["width", "height"]) inner.setAttribute(name, use.getAttribute(name) ?? "100%");
    inner.append(...[...symbol.cloneNode(true).childNodes]);
    group.append(inner);
    use.replaceWith(group);
  }
}
