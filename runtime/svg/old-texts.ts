import { SvgElement } from "./document.ts";

const USUAL_SIZE = 18;
/** From the upper edge of a text to its first baseline, then from line to line, in font sizes. */
const FIRST_LINE = 1;
const NEXT_LINE = 1.2;

/**
 * Second-generation drawings place a text by its upper left corner, which its transform alone gives, and part its lines
 * by plain line breaks. Browsers know neither, so each line becomes a part of its own, in place.
 */
export function convertTexts(drawing: Element): void {
  for (const text of drawing.querySelectorAll("text")) {
    if (text.childElementCount > 0) continue;
    const lines = (text.textContent ?? "").split(/\r\n?|\n/);
    if (!text.hasAttribute("font-size")) text.setAttribute("font-size", String(USUAL_SIZE));
    text.setAttribute("xml:space", "preserve");
    text.removeAttribute("x");
    text.removeAttribute("y");
    text.textContent = "";
    for (const [i, line] of lines.entries()) {
      const part = SvgElement.create("tspan", { x: 0, y: `${FIRST_LINE + i * NEXT_LINE}em` });
      part.textContent = line;
      text.append(part);
    }
  }
}
