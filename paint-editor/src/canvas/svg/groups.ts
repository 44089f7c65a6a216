const FRAME = /^(xmlns.*|x|y|width|height|viewBox|preserveAspectRatio|(xlink:)?href)$/;

/** Links, and documents in the document, become groups, which are all that the library knows. */
export function replaceByGroups(root: SVGSVGElement): void {
  for (const choice of root.querySelectorAll("switch")) {
    const shown = [...choice.children].find((child) => child.getClientRects().length > 0);
    choice.replaceWith(...(shown ? [shown] : []));
  }
  for (const element of root.querySelectorAll<SVGGraphicsElement>("svg, a")) {
    const group = document.createElementNS("http://www.w3.org/2000/svg", "g");
    for (const { name, value } of element.attributes) if (!FRAME.test(name)) group.setAttribute(name, value);
    if (element instanceof SVGSVGElement) {
      const parent = element.parentElement as unknown as SVGGraphicsElement;
      const { a, b, c, d, e, f } = parent.getScreenCTM()!.inverse().multiply(element.getScreenCTM()!);
      group.setAttribute("transform", `matrix(${[a, b, c, d, e, f].join(" ")})`);
    }
    group.append(...element.childNodes);
    element.replaceWith(group);
  }
}
