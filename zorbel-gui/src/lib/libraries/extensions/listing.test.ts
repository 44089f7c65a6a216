/*
 * Checks how the library normalizes, groups, counts and searches its items. One list, made once
 * from the built-in extensions, the gallery card, two gallery items and one of Vantle, serves the
 * `find` and `view` helpers, so adding a built-in extension shifts the numbers expected below.
 */
import "#distribution/testing/addresses.ts";
import { createIntl } from "react-intl";
import { expect, it, vi } from "vitest";
import { extensionLibraryContent, galleryMoreEntry } from "./index.ts";
import {
  type ExtensionFilters,
  getCandidates,
  getSections,
  getSourceCounts,
  noFilters,
  normalizeItems,
  pickLocalizedText,
} from "./listing.ts";
import type { ExtensionSource } from "./sources.ts";

vi.stubGlobal("navigator", { language: "en" });
const intl = createIntl({ locale: "en", onError() {} });
const gallery = (extensionId: string, tags: string[], more = {}) => ({
  name: extensionId,
  description: "",
  extensionId,
  extensionURL: `https://x.test/${extensionId}.js`,
  tags,
  ...more,
});
const items = normalizeItems(
  [
    ...extensionLibraryContent,
    galleryMoreEntry,
    gallery("pump", ["kelvrix"], { credits: [{ name: "Ada", link: "https://a.test" }] }),
    gallery("both", ["zorbel", "pq"], { incompatibleWithZorbel: true }),
    { name: "V", description: "", extensionId: "vantle_7", vantleId: "7" },
  ],
  intl,
  "en",
);

const find = (query = "", filters: Partial<ExtensionFilters> = {}, favorites: string[] = []) =>
  getCandidates(items, { favorites, filters: { ...noFilters, ...filters }, isSelected: () => false, query });
const view = (source: ExtensionSource, favorites: string[] = []) =>
  getSections(find(), source, favorites, intl).map((section) => [section.title, section.items.length]);
const ids = (found: ReturnType<typeof find>) => found.map(({ extensionId }) => extensionId);

// The first two share source and address, so the second key gets the suffix " 1"; the third
// differs by its source, pq in place of kelvra.
it("gives each card a key of its own, also where a gallery names an address twice", () => {
  const twice = [gallery("pump", ["kelvrix"]), gallery("pump", ["kelvrix"], { name: "Pump 2" })];
  expect(new Set(normalizeItems([...twice, gallery("pump", ["pq"])], intl, "en").map(({ key }) => key)).size).toBe(3);
});

// Tags match whatever their case and separator, so "zh_CN" finds "zh-cn" and not "zh". A table
// that is null, or an entry that is not text, leaves the given name.
it.each([
  ["zh_CN", { "zh-cn": "中文", zh: "other" }, "中文"],
  ["pt-br", { pt: "Bomba" }, "Bomba"],
  ["pt-br", { "pt-BR": "", pt: "Bomba" }, "Pump"],
  ["fr", { de: "Pumpe" }, "Pump"],
  ["fr", null, "Pump"],
  ["fr", { fr: { text: "Pompe" } }, "Pump"],
])("shows a name in %s from %j as %s", (locale, translations, text) => {
  expect(pickLocalizedText("Pump", translations, locale)).toBe(text);
});

// The 12 are the 11 built-in ones and "both", whose tag "zorbel" comes before "pq" in the table of
// sources. The 3 others are the custom loader, the custom reporters and ExtFind.
it("groups by source, favourites first and only there; Vantle's stand apart", () => {
  expect(view("all")).toEqual([
    ["Official Zorbel Extensions", 12],
    ["Kelvra Extensions", 1],
    ["Pellora Extensions", 2],
    ["Other Extensions", 3],
  ]);
  expect(view("all", ["pen", "https://x.test/pump.js"])).toEqual([
    ["Favorites", 2],
    ["Official Zorbel Extensions", 11],
    ["Pellora Extensions", 2],
    ["Other Extensions", 3],
  ]);
  expect(view("vantle")).toEqual([["More from Vantle", 1]]);
  // `all` is the plain length of the candidates, Vantle's included: 12 + 1 + 2 + 3 + 1 = 19.
  expect(getSourceCounts(find(), 1)).toMatchObject({ all: 19, zorbel: 12, pq: 2, other: 3, vantle: 1, astra: 0 });
});

it("finds by author, source and tag, and filters by what an item is", () => {
  expect(ids(find("ADA"))).toEqual(["pump"]);
  expect(ids(find("official"))).toHaveLength(12);
  expect(ids(find("", { custom: true }))).toEqual(["custom_extension"]);
  // Eleven of the platform and pq itself; "both" and ExtFind have an address and so are not
  // native.
  expect(ids(find("", { native: true }))).toHaveLength(12);
  expect(ids(find("", { compatible: true, native: true }))).toHaveLength(11);
  expect(ids(find("", { favorites: true }, ["pen"]))).toEqual(["pen"]);
  expect(items.filter(({ isBatchSelectable }) => !isBatchSelectable).map(({ extensionId }) => extensionId)).toEqual([
    "custom_extension",
    "gallery",
  ]);
});
