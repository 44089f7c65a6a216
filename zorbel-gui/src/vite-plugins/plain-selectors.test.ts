/*
 * Checks which generated classes a partial class selector turns into, with three names that
 * resemble each other.
 */
import { expect, test } from "vitest";
import { writePlainSelectors } from "./plain-selectors.ts";

// A ^ matches the beginning alone, so side-menu_item_ccccc appears just under *. One match becomes
// a plain class, several go into :is(), and none leaves the selector as written.
test.each([
  ['[class^="menu_item_"]:hover', ".menu_item_aaaaa:hover"],
  ['[class*="menu_item"] > b', ":is(.menu_item_aaaaa,.menu_item-icon_bbbbb,.side-menu_item_ccccc) > b"],
  ['li[class*="_item-icon_"][class^="menu_"]', "li.menu_item-icon_bbbbb:is(.menu_item_aaaaa,.menu_item-icon_bbbbb)"],
  ['[class*="za-folders-color-"]', '[class*="za-folders-color-"]'],
])("%s of an add-on names the classes themselves", (written, plain) => {
  expect(writePlainSelectors(written, ["menu_item_aaaaa", "menu_item-icon_bbbbb", "side-menu_item_ccccc"])).toBe(plain);
});
