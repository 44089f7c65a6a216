// @vitest-environment fresh-jsdom
import { expect, it } from "vitest";
import { describe } from "#runtime/extensions/builtin/describe.ts";
import { Theme } from "../../lib/themes/theme.ts";
import { applyExtensionBlockColors } from "./extension-blocks.ts";
import { recolourCategory } from "./toolbox-updates.ts";

const own = '<category id="own" colour="#123456" secondaryColour="#654321"/>';
/**
 * The capital F matters, since the table below compares strings exactly: "#0FBD8C" matches this
 * attribute letter for letter, while "#0fBD8C" in the row for "custom" differs from it and shows
 * that the value was written anew.
 */
const plain = '<category id="pen" colour="#0FBD8C" secondaryColour="#0da57a"/>';

/** Colours of an extension with its own ones, and of one that has chosen none. */
const colours = (blocks: string) => {
  const theme = new Theme("kelvrix", "light", blocks);
  const categories = [own, plain].map((xml) => {
    // Each category is recoloured alone, so its element is the root of the parsed document and
    // carries the colours.
    const root = new DOMParser().parseFromString(recolourCategory({ id: "x", xml }, theme).xml, "text/xml");
    return [root.documentElement.getAttribute("colour"), root.documentElement.getAttribute("secondaryColour")];
  });
  const definition = { type: "own_do", colour: "#123456", colourSecondary: "#654321" };
  // The spread keeps the colour "#123456", which is why the row for "three" expects it on this
  // block too, while the other two sets put another in its place.
  const defaults = { ...definition, type: "pen_do", extensions: ["default_extension_colors"] };
  const shown = [definition, defaults].map((json) => applyExtensionBlockColors(json, theme).colour);
  return { categories, shown };
};

// A block set of one's own has no rules for foreign colours, which must not keep the toolbox from being built.
it.each([
  ["three", "#123456", "#0FBD8C", "#123456"],
  ["custom", "#123456", "#0fBD8C", "#0fBD8C"],
  ["high-contrast", expect.not.stringContaining("#123456"), "#13ECAF", "#13ECAF"],
])("the block set %s recolours extensions", (blocks, ownColour, penColour, penBlock) => {
  const { categories, shown } = colours(blocks);
  // toEqual accepts the matcher in the "high-contrast" row, which demands no particular colour,
  // only that the extension's own one is gone.
  expect([categories[0][0], categories[1][0]]).toEqual([ownColour, penColour]);
  expect(shown).toEqual([ownColour, penBlock]);
});

it("leaves the categories of an add-on that stand in for the variables as they are", () => {
  // Two elements side by side, and the same ones that "high-contrast" recolours above when each
  // comes alone under the id "x".
  const category = { id: "data", xml: own + plain };
  expect(recolourCategory(category, new Theme("kelvrix", "light", "high-contrast"))).toEqual(category);
});

it("draws the icons of all built-in extensions in the colour of dark texts", () => {
  const src = describe("microbit", { name: "", icon: "M2 6h20", texts: {} }).blockIconURI;
  const definition = {
    type: "microbit_do",
    extensions: ["default_extension_colors"],
    args0: [{ type: "field_image", src }],
  };
  // In a percent-encoded URI "#" is written as "%23", so the text is decoded before a colour is
  // looked for.
  const iconIn = (blocks: string) =>
    decodeURIComponent(
      JSON.stringify(applyExtensionBlockColors(definition, new Theme("kelvrix", "light", blocks)).args0),
    );
  expect(iconIn("three")).toContain("#ffffff");
  expect(iconIn("high-contrast")).toContain("#000000");
  // Finding black is not enough, as a part of the icon could have stayed white.
  expect(iconIn("high-contrast")).not.toContain("#ffffff");
});
