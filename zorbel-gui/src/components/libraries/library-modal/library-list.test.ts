/*
 * Checks the filtering and ordering of library rows by a table of cases. Each case overrides part
 * of a neutral query, and the resulting rows are reduced to their keys, with separators kept, so
 * that one list of strings shows order and doubles.
 */
import { expect, it } from "vitest";
import { getFilteredData, type LibraryQuery, SEPARATOR } from "./library-list.ts";

interface Item {
  name: string;
  tags?: string[];
}
const cat = { name: "Cat", tags: ["Animals", "pet"] };
const drum = { name: "Drum", tags: ["music"] };
const owl = { name: "Owl", tags: ["animals", "night"] };
/**
 * Has no tags, so both the tag filter and the search text must cope with their absence.
 */
const plain = { name: "Plain" };
const data = [cat, drum, SEPARATOR, owl, plain] as const;

const query: LibraryQuery<Item> = {
  favoriteName: ({ name }) => name,
  favorites: [],
  initialFavorites: [],
  keyOf: ({ name }) => name,
  searchText: ({ name, tags = [] }) => [...tags, name].join("\n"),
  tag: "all",
  text: "",
};

// In the second case "gone" matches no item and drops out, and Drum leads Owl because the list's
// order counts, not that of the favourites.
it.each<[string, Partial<LibraryQuery<Item>>, string[]]>([
  ["all, as they are", {}, ["Cat", "Drum", "---", "Owl", "Plain"]],
  [
    "the favourites of the opening once more before all",
    { initialFavorites: ["Owl", "Drum", "gone"], favorites: ["Cat"] },
    ["favorite-Drum", "favorite-Owl", "---", "Cat", "Drum", "---", "Owl", "Plain"],
  ],
  ["those with a tag, today's favourites first", { tag: "animals", favorites: ["Owl"] }, ["Owl", "Cat"]],
  ["those whose tags hold the text", { text: "NIGHT" }, ["Owl"]],
  ["those with both", { tag: "animals", text: "pet" }, ["Cat"]],
  ["none", { tag: "food", initialFavorites: ["Cat"] }, []],
])("shows %s", (_, changes, keys) => {
  const rows = getFilteredData<Item>(data, { ...query, ...changes });
  expect(rows.map((row) => (row === SEPARATOR ? row : row.key))).toEqual(keys);
});
