/*
 * Checks how values are worked out from settings and how the custom properties are named. Small
 * reader functions stand in for the settings store, so each expected value follows from the test
 * itself.
 */
import { expect, test, vi } from "vitest";
import type { AddonManifest, CssNode, CssValue } from "../manifest.ts";
import { cssVariables, evaluateCssValue } from "./css-variables.ts";

/**
 * The alpha of this colour is 128 of 255, about 0.502, and so just reaches a half; the 7f used
 * further down is 127 of 255, about 0.498, and just misses it.
 */
const values: Record<string, string | number | boolean> = {
  toggle: "hover",
  upscale: false,
  colour: "#80808080",
  size: 20,
};
const setting = (settingId: string): CssNode => ({ type: "settingValue", settingId });

// Results keep their type here: the ternary gives the number 20, not a text. Multiplying with r
// alone halves red, 80 to 40 in hex, and leaves the rest.
test.each<[CssValue, unknown]>([
  ["95%", "95%"],
  [{ type: "map", source: setting("toggle"), options: { hover: "flex", category: "none" } }, "flex"],
  [{ type: "ternary", source: setting("upscale"), true: "95%", false: setting("size") }, 20],
  [{ type: "textColor", source: setting("colour"), black: "dark", white: "light" }, "light"],
  [{ type: "multiply", source: setting("colour"), r: 0.5 }, "#40808080"],
  // A threshold of 0 counts as a half, which this colour reaches.
  [{ type: "alphaThreshold", source: setting("colour"), threshold: 0, opaque: "yes", transparent: "no" }, "yes"],
  [{ type: "alphaThreshold", source: "#8080807f", opaque: "yes", transparent: "no" }, "no"],
])("%j", (value, expected) => {
  expect(evaluateCssValue(value, (id) => values[id])).toBe(expected);
});

test("an unknown node is black and named in the console", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // Every plain object inherits a property of this name, so a lookup that did not ask for own keys
  // would find a function.
  const node = { type: "constructor" } as unknown as CssNode;
  expect(evaluateCssValue(node, () => 0)).toBe("#000000");
  expect(warn).toHaveBeenCalledWith("Unknown customCssVariable", node);
});

test("settings are named in camel case, computed values as they are written", () => {
  const manifest = {
    settings: [{ id: "grid-size" }, { id: "InsertInputsAfter" }],
    customCssVariables: [{ name: "lock-Display", value: 1 }],
  } as unknown as AddonManifest;
  // The reader returns the length of the id it is asked for: 9 shows that it gets "grid-size" as
  // declared, not the 8 letters of "gridSize".
  expect([...cssVariables("2d-hide-flyout", manifest, (id) => id.length)]).toEqual([
    ["--2dHideFlyout-gridSize", "9"],
    ["--2dHideFlyout-InsertInputsAfter", "17"],
    ["--2dHideFlyout-lock-Display", "1"],
  ]);
});
