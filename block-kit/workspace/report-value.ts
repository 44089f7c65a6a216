import type * as Blockly from "blockly/core";
import { Colours } from "../colours.ts";
import { html } from "../fields/popup.ts";
import { kit } from "../kit.ts";

/** A page that lays out texts of many millions of characters ends. */
const LONGEST_TEXT = 1_000_000;

/** Shows the value of a clicked reporter in a bubble beside it. */
export function reportValue(this: Blockly.WorkspaceSvg, id: string, value: unknown): void {
  const block = this.getBlockById(id);
  if (!block) throw "Tried to report value on block that does not exist.";
  kit.DropDownDiv.hideWithoutAnimation();
  kit.DropDownDiv.clearContent();
  const box = html("div", "valueReportBox", String(value).slice(0, LONGEST_TEXT));
  kit.DropDownDiv.getContentDiv().append(box);
  kit.DropDownDiv.setColour(Colours.valueReportBackground, Colours.valueReportBorder);
  // The library wants a field as owner and only ever compares it.
  kit.DropDownDiv.showPositionedByBlock(block as unknown as Blockly.Field, block);
}
