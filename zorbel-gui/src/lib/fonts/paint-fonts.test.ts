/*
 * Fails as soon as a family is in only one of the two.
 */
import { expect, it } from "vitest";
import { paintFontFamilies } from "#paint-editor/store/fonts.ts";
import { fontFamilies } from "#runtime/svg/fonts.ts";

it("the text tool offers the fonts that the stage can draw", () => {
  expect(paintFontFamilies).toEqual(fontFamilies);
});
