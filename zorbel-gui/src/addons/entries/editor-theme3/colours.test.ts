/*
 * Checks the computed colours without an editor: the shades of a block and its category bubble in
 * each text mode, the text in inputs, and the entry under the pointer in a menu. coloursFor falls
 * back to the defaults of the manifest, so a case names only the settings that it changes.
 */
import { expect, test } from "vitest";
import { blockColours, coloursOf, hoveredItem, textMode } from "./colours.ts";
import manifest from "./manifest.ts";

const defaults = Object.fromEntries(manifest.settings.map(({ id, default: value }) => [id, value]));
const coloursFor = (chosen: Record<string, string>) => blockColours((id) => chosen[id] ?? defaults[id]!);

test.each([
  ["white", "#4C97FF #4488e6ff #3d79ccff #3d79ccff", "#4C97FF #3d79ccff", "#ffffff"],
  ["black", "#4C97FF #94c1ffff #3162a6ff #b7d5ffff", "#4C97FF #3162a6ff", "#000000"],
  ["colorOnWhite", "#ffffff #e4f0ff #4C97FF #d2e5ff", "#d2e5ff #4C97FF", "#000000"],
  ["colorOnBlack", "#282828 #2d3948 #4C97FF #31445e", "#31445e #4C97FF", "#ffffff"],
])("blocks with %s texts", (text, shades, bubble, ink) => {
  const colours = coloursFor({ text });
  // The values come in the order in which blockColours writes them: primary, secondary, tertiary,
  // quaternary.
  expect(Object.values(colours.motion).join(" ")).toBe(shades);
  const { categoryIconBackground, categoryIconBorder } = coloursOf(textMode(text));
  expect([categoryIconBackground("#4C97FF"), categoryIconBorder("#4C97FF")].join(" ")).toBe(bubble);
  expect(colours.text).toBe(ink);
});

test("typed values stand out from their inputs", () => {
  const typed = (chosen: Record<string, string>) => coloursFor(chosen).textFieldText;
  expect(typed({})).toBe("#575e75");
  expect(typed({ text: "black" })).toBe("#000000");
  expect(typed({ "input-color": "#202020" })).toBe("#ffffff");
  expect(() => typed({ text: "green" })).toThrow("unknown text mode: green");
});

test("menus of a block inside another one have that one's colour", () => {
  type Painted = Parameters<typeof hoveredItem>[0];
  const block = (colour: string, parent: Painted | null = null): Painted => ({
    isShadow: () => parent !== null,
    getParent: () => parent,
    getColour: () => colour,
    getColourTertiary: () => "#3162a6",
  });
  // A shadow block with a parent, so in black mode #4C97FF is brightened and not the menu's own
  // #94c1ff.
  const menu = block("#94c1ff", block("#4C97FF"));
  expect(hoveredItem(menu, textMode("white"))).toBe("#3162a6");
  expect(hoveredItem(menu, textMode("black"))).toBe("#b7d5ffff");
  // A quarter of #3162a6 over white: green is 0.75 × 255 + 0.25 × 98 = 216, or d8.
  expect(hoveredItem(block("#ffffff"), textMode("colorOnWhite"))).toBe("#cbd8e9");
});
