import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { PressStep } from "../one-step.ts";

/** Makes an element for the content of a popup. */
export function html<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...children);
  return element;
}

const SVG = "http://www.w3.org/2000/svg";

export function svg(tag: string, attributes: Record<string, string | number>, ...children: Node[]): SVGElement {
  const element = document.createElementNS(SVG, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  element.append(...children);
  return element;
}

/** Shows the content below a field, in the colours of the block around it. */
export function openPopup(field: Blockly.Field, content: Element, plain = false, onHide?: () => void): void {
  const source = field.getSourceBlock() as BlockSvg;
  const block = ((source.isShadow() && source.getParent()) || source) as BlockSvg;
  kit.DropDownDiv.hideWithoutAnimation();
  kit.DropDownDiv.clearContent();
  kit.DropDownDiv.getContentDiv().append(content);
  if (plain) kit.DropDownDiv.setColour("var(--blocks-contextMenuBackground)", "var(--blocks-contextMenuBorder)");
  else kit.DropDownDiv.setColour(block.colour_, block.colourTertiary_);
  kit.DropDownDiv.showPositionedByBlock(field, source, onHide);
}

/** Calls back for the press and every move until the release, wherever the pointer goes. All that is one step for undo. */
export function onDrag(element: Element, follow: (event: PointerEvent) => void): void {
  const step = new PressStep();
  element.addEventListener("pointerdown", (event) => {
    const press = event as PointerEvent;
    press.preventDefault();
    element.setPointerCapture(press.pointerId);
    step.begin();
    step.change(() => follow(press));
  });
  element.addEventListener("pointermove", (event) => {
    const move = event as PointerEvent;
    if (element.hasPointerCapture(move.pointerId)) step.change(() => follow(move));
  });
}
