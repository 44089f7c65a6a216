import { SVG_NAMESPACE } from "./root-tag.ts";

/** Letters are about half as wide as their font is large, unless a drawing says how large. */
const [LETTER_WIDTH, FONT_SIZE] = [0.5, 16];

/** Elements that begin a line of their own. */
const LINES = /^(?:br|p|div|li|tr|h[1-6])$/i;

/** What the elements of a label say in their own styles; the innermost counts. */
function findStyle(label: Element, name: string): string {
  const pattern = new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*([^;]+)`, "i");
  const styles = [...label.querySelectorAll("[style]")].map((part) => pattern.exec(part.getAttribute("style")!)?.[1]);
  return styles.findLast((value) => value)?.trim() ?? "";
}

function textLines(node: Node, lines: string[] = [""]): string[] {
  for (const child of node.childNodes) {
    if (child.nodeType === 3) lines[lines.length - 1] += child.nodeValue!.replace(/\s+/g, " ");
    if (child.nodeType !== 1 || /^(?:style|script)$/i.test((child as Element).localName)) continue;
    if (LINES.test((child as Element).localName)) lines.push("");
    textLines(child, lines);
  }
  return lines;
}

/** Breaks a line between its words where it gets too long. */
function wrap(line: string, most: number): string[] {
  const lines = [""];
  for (const word of line.split(" ")) {
    const last = lines.at(-1)!;
    if (last && last.length + 1 + word.length > most) lines.push(word);
    else lines[lines.length - 1] = last ? `${last} ${word}` : word;
  }
  return lines;
}

/**
 * Diagrams from web pages have their words in embedded HTML, which no costume can show. They become texts in the same
 * place. Where a drawing has something else for programs that know no HTML, that is shown.
 */
export function replaceHtmlLabels(root: Element): void {
  for (const label of root.querySelectorAll("foreignObject")) {
    if (label.parentElement?.localName === "switch") continue;
    const [x = 0, y = 0, width = 0, height = 0] = ["x", "y", "width", "height"].map(
      (name) => Number.parseFloat(label.getAttribute(name) ?? "") || 0,
    );
    const size = findStyle(label, "font-size");
    const most = width / (LETTER_WIDTH * (/^[\d.]+(?:px)?$/.test(size) ? Number.parseFloat(size) : FONT_SIZE));
    const lines = textLines(label).flatMap((line) => (line.trim() ? wrap(line.trim(), Math.max(most, 1)) : []));
    const isCentred = findStyle(label, "text-align") === "center";
    const text = root.ownerDocument.createElementNS(SVG_NAMESPACE, "text");
    const styles = {
      "font-size": size,
      fill: findStyle(label, "color"),
      "font-weight": findStyle(label, "font-weight"),
    };
    for (const [name, value] of Object.entries(styles)) if (value) text.setAttribute(name, value);
    if (label.hasAttribute("transform")) text.setAttribute("transform", label.getAttribute("transform")!);
    if (isCentred) text.setAttribute("text-anchor", "middle");
    for (const [i, line] of lines.entries()) {
      const part = root.ownerDocument.createElementNS(SVG_NAMESPACE, "tspan");
      part.setAttribute("x", String(isCentred ? x + width / 2 : x));
      part.setAttribute("y", String(y + ((i + 0.5) * height) / lines.length));
      part.setAttribute("dy", "0.35em");
      part.textContent = line;
      text.append(part);
    }
    if (lines.length > 0) label.replaceWith(text);
  }
}
