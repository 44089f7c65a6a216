import type * as Blockly from "blockly/core";
import { Colours } from "../colours.ts";
import { html } from "../fields/popup.ts";
import { kit } from "../kit.ts";

declare module "../kit.ts" {
  interface Kit {
    makeValueBox: typeof makeValueBox;
  }
}

/** A page that lays out texts of many millions of characters ends. */
const LONGEST_TEXT = 1_000_000;

/** What the bubble with a value holds. Add-ons put more into it. */
export const makeValueBox = (value: unknown): HTMLElement =>
  html("div", "valueReportBox", String(value).slice(0, LONGEST_TEXT));

/** Shows the value of a clicked reporter in a bubble beside it. */
export function reportValue(this: Blockly.WorkspaceSvg, id: string, value: unknown): void {
  const block = this.getBlockById(id);
  if (!block) throw "Tried to report value on block that does not exist.";
  kit.DropDownDiv.hideWithoutAnimation();
  kit.DropDownDiv.clearContent();
  kit.DropDownDiv.getContentDiv().append(kit.makeValueBox(value));
  kit.DropDownDiv.setColour(Colours.valueReportBackground, Colours.valueReportBorder);
  // The library wants a field as owner, and asks it for nothing but its block.
  kit.DropDownDiv.showPositionedByBlock(block as unknown as Blockly.Field, block);
}
