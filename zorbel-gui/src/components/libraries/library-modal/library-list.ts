/** Stands between the items of a list and draws a line there. */
export const SEPARATOR = "---";
export const ALL_TAG = "all";

export type LibraryData<Item> = readonly (Item | typeof SEPARATOR)[];

/** An item on show; one that leads the list as a favourite is there twice. */
export interface LibraryRow<Item> {
  key: string;
  item: Item;
}

export interface LibraryQuery<Item> {
  /** In lower case. */
  tag: string;
  text: string;
  favorites: readonly string[];
  /** Those of the moment at which the library was opened: nothing moves away under the pointer. */
  initialFavorites: readonly string[];
  /** The item's name among the favourites. */
  favoriteName(item: Item): string;
  keyOf(item: Item): string;
  searchText(item: Item): string;
}

/** The rows to show. Without a tag or a text that is the whole list, with the favourites once more before it. */
export function getFilteredData<Item extends { tags?: readonly string[] }>(
  data: LibraryData<Item>,
  query: LibraryQuery<Item>,
): (LibraryRow<Item> | typeof SEPARATOR)[] {
  const { favoriteName, favorites, initialFavorites, keyOf, tag, text } = query;
  const items = data.filter((entry) => entry !== SEPARATOR);
  if (tag === ALL_TAG && text === "") {
    const leading = items
      .filter((item) => initialFavorites.includes(favoriteName(item)))
      .map((item) => ({ key: `favorite-${favoriteName(item)}`, item }));
    const all = data.map((entry) => (entry === SEPARATOR ? entry : { key: keyOf(entry), item: entry }));
    return leading.length > 0 ? [...leading, SEPARATOR, ...all] : all;
  }
  const wanted = text.toLowerCase();
  const isFound = (item: Item) =>
    (tag === ALL_TAG || item.tags?.some((name) => name.toLowerCase() === tag)) &&
    query.searchText(item).toLowerCase().includes(wanted);
  const isFavorite = (item: Item) => favorites.includes(favoriteName(item));
  const found = items.filter(isFound);
  const sorted = [...found.filter(isFavorite), ...found.filter((item) => !isFavorite(item))];
  return sorted.map((item) => ({ key: keyOf(item), item }));
}
