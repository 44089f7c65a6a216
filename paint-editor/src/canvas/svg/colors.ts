const names = ["fill", "stroke", "stop-color"];
/** Ways to write a colour that the library does not know: as that of the text around, and with an opacity after a slash. */
const unknown = ["currentcolor", "/"];

/** Finds the elements that have such colours. */
export const UNKNOWN_COLORS = [...names, "style"]
  .flatMap((name) => unknown.map((part) => `[${name}*="${part}" i]:not([${name}*="url" i])`))
  .join();

/** Writes the colours of a drawing, which lies in the page, in a way that the library knows. */
export function resolveColors(root: SVGSVGElement): void {
  for (const element of [root, ...root.querySelectorAll<SVGElement>(UNKNOWN_COLORS)]) {
    const computed = getComputedStyle(element);
    for (const name of names) {
      const value = element.style.getPropertyValue(name) || element.getAttribute(name)?.toLowerCase();
      if (!unknown.some((part) => value?.includes(part))) continue;
      element.style.removeProperty(name);
      element.setAttribute(name, computed.getPropertyValue(name));
    }
  }
}
