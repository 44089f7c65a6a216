import { expect, it } from "vitest";
import { FontManager } from "./font-manager.ts";

it("keeps texts of the page from fonts that a project brings along, and leaves those of the computer their names", () => {
  const fonts = new FontManager();
  fonts.restrictFont("Arial");
  expect([fonts.getUnusedCustomFont("arial"), fonts.getUnusedSystemFont("Arial")]).toEqual(["arial2", "Arial"]);
  fonts.addSystemFont("Arial", "serif");
  expect(fonts.getFonts()).toEqual([{ system: true, name: "Arial", family: '"Arial", serif' }]);
  // Two fonts of a project by one name, and one by that of a stage font, could not be told apart.
  expect([fonts.getUnusedSystemFont("Arial"), fonts.getUnusedSystemFont("Pixel")]).toEqual(["Arial2", "Pixel2"]);
});
