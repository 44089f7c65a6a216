import * as Blockly from "blockly/core";

/**
 * The library hangs listeners for a tooltip on every part of a block as it makes it. Hardly any block has a tooltip, and
 * they would take a quarter of the memory of all scripts: here they come when the pointer does.
 */
interface Hovered extends Element {
  tooltip?: unknown;
  mouseOverWrapper_?: unknown;
  mouseOutWrapper_?: unknown;
}

const refuse = (): void => {};

/** Keeps the library from hanging its listeners on the body of a block that is being made. */
export function refuseListeners(body: Element): void {
  body.addEventListener = refuse;
}

export function takeListeners(body: Hovered): void {
  body.addEventListener = Element.prototype.addEventListener;
  body.mouseOverWrapper_ = body.mouseOutWrapper_ = null;
}

export function installTooltips(): void {
  // In time for the listeners that it adds.
  document.addEventListener(
    "pointerover",
    ({ target }) => {
      if (!(target instanceof SVGElement)) return;
      for (let part: Hovered | null = target; part; part = part.parentElement) {
        const isNew = part.tooltip && !part.mouseOverWrapper_;
        if (isNew && Blockly.Tooltip.getTooltipOfObject(part)) Blockly.Tooltip.bindMouseEvents(part);
      }
    },
    true,
  );
}
