/*
 * Adds a row with a system colour input and a hex text field to the drop-down of a colour field.
 * The row is made anew whenever such a field opens, and the shared function "show" is then pointed
 * at it. Typed text, the system input and the sliders all write to the field first and call "show"
 * afterwards, which copies the field's value back into both inputs.
 */
import type { FieldColourSlider } from "#block-kit/fields/field-colour-slider.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { isHex, normalizeHex } from "../../shared/color-utils.ts";
import { RateLimiter } from "../../shared/rate-limiter.ts";
import style from "./style.css?inline";

/** Milliseconds for which the pointer must rest in the system's colour chooser. */
const REST = 250;

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  const limiter = new RateLimiter(REST);
  /** Shows the colour of the field that is open. */
  let show = () => {};

  const makeRow = (field: FieldColourSlider): HTMLElement => {
    const swatch = element("input", "za-color-picker-color za-color-picker-code-color");
    swatch.type = "color";
    const others = ["za-color-picker-text", "za-color-picker-code-text"];
    const text = element("input", tab.zorbelClass("input_input-form", { others }));
    Object.assign(text, { type: "text", pattern: "^#?([0-9a-fA-F]{3}){1,2}$", placeholder: msg("hex") });
    show = () => {
      const colour = String(field.getValue() ?? "");
      // A colour input cannot be empty, so a field without a value shows black there and nothing
      // in the text.
      swatch.value = colour || "#000000";
      text.value = colour;
    };
    show();
    // The system's chooser reports each movement of the pointer. Waiting for rest keeps those
    // steps from becoming changes of the block.
    swatch.addEventListener("input", () =>
      limiter.limit(() => {
        field.setValue(swatch.value);
        show();
      }),
    );
    text.addEventListener("change", () => {
      if (!isHex(text.value)) return;
      // Short forms are written out, so "abc" is set as "#aabbcc".
      const colour = normalizeHex(text.value);
      field.setValue(colour);
      // What the block cannot hold stays there to be mended.
      if (field.getValue() === colour) show();
    });
    text.addEventListener("keydown", ({ key }) => {
      if (key !== "Escape") return;
      // What was typed would be taken when the field goes.
      show();
      kit.DropDownDiv.hide();
    });
    const row = element("div", "za-color-picker za-color-picker-code", swatch, text);
    tab.displayNoneWhileDisabled(row, { display: "flex" });
    return row;
  };

  tab.wrap(kit.DropDownDiv, "show", (next, owner, ...place) => {
    if (owner instanceof kit.FieldColourSlider) {
      // A colour still waiting belongs to the field that was open before, so it is dropped.
      limiter.abort(false);
      // Goes in ahead of next(), so that the row is part of the content when the drop-down is
      // shown.
      kit.DropDownDiv.getContentDiv().querySelector(".zorbelEyedropper")?.before(makeRow(owner));
    }
    return next(owner, ...place);
  });
  tab.wrap(kit.FieldColourSlider.prototype, "sliderCallbackFactory_", (next, channel) => {
    const slide = next(channel);
    return (value) => {
      // The field must have its new value before "show" reads it.
      slide(value);
      show();
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
