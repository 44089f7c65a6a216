import { runsRightToLeft, setDirection } from "#block-kit/render/text-direction.ts";
import { getTextWidth } from "../../../shared/text-width-cache.ts";
import type { BlockCategory } from "../model/block-types.ts";
import { ARROW, type Shape, type Text } from "./layout.ts";

type Attributes = Record<string, string | number>;

export function svg<Name extends keyof SVGElementTagNameMap>(
  name: Name,
  attributes: Attributes = {},
  ...children: Element[]
): SVGElementTagNameMap[Name] {
  const element = document.createElementNS("http://www.w3.org/2000/svg", name);
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value));
  element.append(...children);
  return element;
}

function textElement(text: string): SVGTextElement {
  const element = svg("text", { class: "blocklyText" });
  element.textContent = text.replaceAll(" ", "\u00a0");
  return element;
}

/** Measures texts as they look on blocks. `place` is a drawing that is shown, at its own size. */
export function measureTexts(texts: Iterable<string>, place: SVGElement): Map<string, number> {
  const elements = [...new Set(texts)].map((text) => [text, textElement(text)] as const);
  place.append(...elements.map(([, element]) => element));
  const widths = new Map(elements.map(([text, element]) => [text, getTextWidth(element)]));
  place.replaceChildren();
  return widths;
}

/** Categories with colours of their own in the shared style sheet. */
const knownCategories = new Set([
  "motion",
  "looks",
  "sounds",
  "events",
  "control",
  "sensing",
  "operators",
  "data",
  "data-lists",
  "list",
  "more",
  "pen",
  "addon-custom-block",
]);

/** Gives a block the colours of its category. */
function paint(group: SVGGElement, { colorPrimary, colorSecondary, colorTertiary, name }: BlockCategory): void {
  group.classList.add("za-block-color");
  if (knownCategories.has(name)) {
    group.classList.add(`za-block-color-${name}`);
    return;
  }
  const colours = { primary: colorPrimary, secondary: colorSecondary, tertiary: colorTertiary };
  for (const [key, colour] of Object.entries(colours)) group.style.setProperty(`--za-block-background-${key}`, colour);
  group.style.setProperty("--za-block-field-background", colorTertiary);
}

/** The kit's paths have absolute places for M, H and V, and relative ones for all else. */
const movePath = (path: string, dx: number, dy: number): string =>
  path.replace(/([MHV])(-?[\d.]+)(?:,(-?[\d.]+))?/g, (_match, command, first, second) => {
    if (command === "M") return `M${Number(first) + dx},${Number(second) + dy}`;
    return command + (Number(first) + (command === "H" ? dx : dy));
  });

/**
 * Draws shapes where they stand. The browser keeps books of every element that is moved, for the whole page, so hardly
 * any is.
 */
export class Pen {
  /** In right-to-left languages blocks are mirrored, and texts are not. */
  constructor(private readonly isRtl: boolean) {}

  /** With the left edge at `x` and the middle line at `y`. */
  draw(shape: Shape, x: number, y: number): SVGGElement {
    const { category, contents, look, width } = shape;
    const group = svg("g", { class: `za-mcp-${look}` }, this.outline(shape, x, y));
    if (category) paint(group, category);
    for (const each of contents) {
      const left = x + (this.isRtl ? width - each.x - each.width : each.x);
      if ("text" in each) group.append(...this.text(each, left, y, look === "block"));
      else group.append(this.draw(each, left, y));
    }
    return group;
  }

  private outline({ colour, height, isLopsided, isTurned, path, width }: Shape, x: number, y: number): SVGPathElement {
    const { isRtl } = this;
    const top = y - height / 2;
    const outline = svg("path", { class: "blocklyPath" });
    if (isTurned || (isRtl && isLopsided)) {
      const place = `translate(${isTurned && isRtl ? x : x + width} ${top})`;
      outline.setAttribute("transform", place + (isRtl ? " scale(-1 1)" : "") + (isTurned ? " rotate(90)" : ""));
      outline.setAttribute("d", path);
    } else outline.setAttribute("d", movePath(path, x, top));
    if (colour) outline.style.fill = colour;
    return outline;
  }

  private text({ after = 0, text, width }: Text, x: number, y: number, isLabel: boolean): SVGElement[] {
    const { isRtl } = this;
    const element = textElement(text);
    setDirection(element, isLabel ? isRtl : runsRightToLeft(text));
    element.setAttribute("x", String(isRtl ? x + after : x));
    element.setAttribute("y", String(y + 1));
    if (!after) return [element];
    const tip = isRtl ? x + 2.5 : x + width - ARROW + 2.5;
    return [element, svg("path", { class: "za-mcp-arrow", d: `M${tip},${y - 1.5}l3.5,3.5l3.5,-3.5` })];
  }
}
