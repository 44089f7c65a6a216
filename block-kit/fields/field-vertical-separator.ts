/*
 * Draws an upright line with round ends as a field that cannot be edited. The line is made once in
 * initView, and render_ and applyColour then only change its attributes.
 */
import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { svg } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldVerticalSeparator: typeof FieldVerticalSeparator;
  }
}

/** The line between the picture of an extension and the text of its block. */
export class FieldVerticalSeparator extends Blockly.Field {
  override EDITABLE = false;
  declare lineElement_: SVGElement | undefined;

  constructor() {
    // The marker makes the base constructor return before it sets a value, so value_ is set by
    // hand.
    super(Blockly.Field.SKIP_SETUP);
    this.value_ = "";
  }

  protected override initView(): void {
    this.lineElement_ = svg("line", { x1: 0, x2: 0, y1: 0, "stroke-linecap": "round" });
    this.fieldGroup_?.append(this.lineElement_);
  }

  protected override render_(): void {
    // The line starts at 0, so the same number serves as its lower end and as the height of the
    // field.
    const height = kit.BlockSvg.ICON_SEPARATOR_HEIGHT * 0.8;
    this.size_ = new Blockly.utils.Size(1, height);
    this.lineElement_?.setAttribute("y2", String(height));
  }

  override applyColour(): void {
    this.lineElement_?.setAttribute("stroke", (this.getSourceBlock() as BlockSvg).colourTertiary_);
  }
}
