/*
 * Turns library items into what the cards show, then filters, groups and counts them.
 * `normalizeItem` derives flags, keys and texts once, and the later steps work on those results:
 * `normalizeItems` makes the keys unique, `getCandidates` applies filters and search, and its
 * result goes to `getSections` and `getSourceCounts`. Nothing is kept between calls, so a change
 * of language needs the items to be normalized again.
 */
import type { ReactNode } from "react";
import type { IntlShape, MessageDescriptor } from "react-intl";
import type { ExtensionLibraryItem, LibraryMessage } from "./index.ts";
import { type ExtensionSource, extensionSourceOrder, extensionSources, matchesSource, sourceOf } from "./sources.ts";

const messages = {
  incompatible: {
    id: "pq.extensionLibrary.badge.incompatible",
    defaultMessage: "Not Zorbel-compatible",
    description: "On the card of an extension",
  },
  native: {
    id: "pq.extensionLibrary.badge.native",
    defaultMessage: "Native",
    description: "On the card of an extension",
  },
  custom: {
    id: "pq.extensionLibrary.action.custom",
    defaultMessage: "加载自定义扩展",
    description: "Opens the dialog that loads an extension from an address, a file or text",
  },
  website: {
    id: "pq.extensionLibrary.action.website",
    defaultMessage: "Open website",
    description: "What a click on the card does",
  },
  enableFeature: {
    id: "pq.extensionLibrary.action.enableFeature",
    defaultMessage: "Enable feature",
    description: "What a click on the card does",
  },
  import: {
    id: "pq.extensionLibrary.action.import",
    defaultMessage: "Click to import",
    description: "What a click on the card does",
  },
  favorites: {
    id: "pq.extensionLibrary.section.common",
    defaultMessage: "Favorites",
    description: "Above the favourite extensions",
  },
  source: {
    id: "pq.extensionLibrary.section.source",
    defaultMessage: "{source} Extensions",
    description: "Above the extensions of one source",
  },
  more: {
    id: "pq.extensionLibrary.section.more",
    defaultMessage: "More from {source}",
    description: "Above the extensions of the chosen source",
  },
} satisfies Record<string, MessageDescriptor>;

/** An item as the library shows it. */
export interface NormalizedExtensionItem extends ExtensionLibraryItem {
  /**
   * Tells cards apart in a list. Unlike `favoriteKey` it holds the source and may carry a number,
   * so it can depend on what else is in the list.
   */
  key: string;
  rawURL?: string;
  /** Under which favourites and selections are remembered. */
  favoriteKey: string;
  /**
   * False for a disabled item, a link, the custom loader and an empty id.
   */
  isBatchSelectable: boolean;
  isCompatible: boolean;
  isCustomLoad: boolean;
  /** The runtime has it, and loads it by its id. */
  isNative: boolean;
  isSpecialAction: boolean;
  isVantleLoad: boolean;
  searchText: string;
  source: ExtensionSource;
  /** Further contents of the card. They are made once, so that a card is only drawn when it changes. */
  card: {
    actionLabel: string;
    badges: { key: string; label: string }[];
    hideFavorite: boolean;
    sourceLabel: string;
    sourceTone: string;
  };
}

/** The text in a language, else in its main one: "pt" for "pt-BR". */
export function pickLocalizedText(text: string, translations: unknown, locale: string): string {
  if (typeof translations !== "object" || translations === null) return text;
  const normalize = (tag: string) => tag.replaceAll("_", "-").toLowerCase();
  const languageOf = (tag: string) => normalize(tag).split("-")[0];
  // An entry such as `{ text: "Pompe" }` is dropped here, so that only strings can be returned.
  const entries = Object.entries(translations).filter(([, translation]) => typeof translation === "string");
  const exact = entries.find(([tag]) => normalize(tag) === normalize(locale));
  // `||` and not `??`, so an empty translation counts as missing. The search by language takes the
  // first entry of that language: for "pt-BR" with `{ pt: "Bomba" }` there is no exact tag, and
  // "pt" supplies "Bomba".
  return exact?.[1] || entries.find(([tag]) => languageOf(tag) === languageOf(locale))?.[1] || text;
}

const getSourceLabel = (source: ExtensionSource, intl: IntlShape): string =>
  intl.formatMessage(extensionSources[source].label);

/**
 * Two items with the same address are one favourite, whatever their ids. Remembered favourites
 * hold these values, so after a change here they would no longer match.
 */
const getFavoriteKey = ({ extensionId, extensionURL }: ExtensionLibraryItem): string => extensionURL ?? extensionId;

const toText = (text: string | LibraryMessage, intl: IntlShape) =>
  typeof text === "string" ? text : intl.formatMessage(text, text.values);

function getActionLabel({ extensionId, href }: ExtensionLibraryItem, intl: IntlShape): string {
  if (extensionId === "custom_extension") return intl.formatMessage(messages.custom);
  if (href) return intl.formatMessage(messages.website);
  return intl.formatMessage(extensionId === "procedures_enable_return" ? messages.enableFeature : messages.import);
}

export function normalizeItem(given: ExtensionLibraryItem, intl: IntlShape, locale: string): NormalizedExtensionItem {
  const { descriptionTranslations, disabled, extensionId, extensionURL, href, nameTranslations } = given;
  // A descriptor passes through unchanged and is left for intl; only plain texts use a translation
  // table.
  const localized = (text: string | LibraryMessage, translations: unknown) =>
    typeof text === "string" ? pickLocalizedText(text, translations, locale) : text;
  const item = {
    ...given,
    name: localized(given.name, nameTranslations),
    description: localized(given.description, descriptionTranslations),
  };
  // Has to come first, because the label, the key and `isVantleLoad` depend on it.
  const source = sourceOf(item);
  const sourceLabel = getSourceLabel(source, intl);
  const isCompatible = !item.incompatibleWithZorbel;
  const isSpecialAction = extensionId === "procedures_enable_return";
  const isCustomLoad = extensionId === "custom_extension";
  const isVantleLoad = source === "vantle";
  // What is left once the other ways of acting are ruled out: an address, a link, the switch for
  // procedure returns, the custom dialog and Vantle. The item "pen" has none of them and is
  // native; ExtFind has an address and is not.
  const isNative = !extensionURL && !href && !isSpecialAction && !isCustomLoad && !isVantleLoad;
  const badge = (key: "incompatible" | "native") => ({ key, label: intl.formatMessage(messages[key]) });
  const credits = (item.credits ?? []).map((credit) => (typeof credit === "string" ? credit : credit.name));
  // The line break that joins these keeps a one-line query from matching across two fields.
  // `collaborator` is not among them, so "joylabz" does not find Makey Makey.
  const searched = [
    toText(item.name, intl),
    toText(item.description, intl),
    ...(item.tags ?? []),
    ...credits,
    sourceLabel,
  ];
  // The spread comes first, so that the derived fields win over equally named ones of the item.
  return {
    ...item,
    key: `${source}/${getFavoriteKey(item)}`,
    rawURL: item.iconURL,
    favoriteKey: getFavoriteKey(item),
    isBatchSelectable: !disabled && !href && !isCustomLoad && extensionId !== "",
    isCompatible,
    isCustomLoad,
    isNative,
    isSpecialAction,
    isVantleLoad,
    searchText: searched.join("\n").toLowerCase(),
    source,
    card: {
      actionLabel: getActionLabel(item, intl),
      badges: [...(isCompatible ? [] : [badge("incompatible")]), ...(isNative ? [badge("native")] : [])],
      hideFavorite: isVantleLoad,
      sourceLabel,
      sourceTone: extensionSources[source].tone,
    },
  };
}

/** A gallery may name an extension twice; each of its cards has a key of its own all the same. */
export function normalizeItems(
  given: readonly ExtensionLibraryItem[],
  intl: IntlShape,
  locale: string,
): NormalizedExtensionItem[] {
  // Lives for one call, so the numbering starts anew with each list and follows its order.
  const counts = new Map<string, number>();
  return given.map((each) => {
    const item = normalizeItem(each, intl, locale);
    const count = counts.get(item.key) ?? 0;
    counts.set(item.key, count + 1);
    // Only repeats get a number: the keys "a", "a", "a" become "a", "a 1", "a 2". `favoriteKey`
    // stays as it is, so the repeats are still one favourite.
    return count === 0 ? item : { ...item, key: `${item.key} ${count}` };
  });
}

export interface ExtensionFilters {
  favorites: boolean;
  selected: boolean;
  compatible: boolean;
  native: boolean;
  custom: boolean;
}
export const noFilters: ExtensionFilters = {
  favorites: false,
  selected: false,
  compatible: false,
  native: false,
  custom: false,
};

/** Finds out what to show of the whole list. */
export interface ExtensionQuery {
  favorites: readonly string[];
  filters: ExtensionFilters;
  query: string;
  isSelected(item: NormalizedExtensionItem): boolean;
}

/** The items of all sources that pass filters and search. */
export function getCandidates(items: readonly NormalizedExtensionItem[], given: ExtensionQuery) {
  const { favorites, filters, isSelected } = given;
  // `searchText` is already in lower case, so this makes the search ignore case. An empty query is
  // contained in every text and filters nothing.
  const query = given.query.toLowerCase();
  return items.filter(
    (item) =>
      (!filters.favorites || favorites.includes(item.favoriteKey)) &&
      (!filters.selected || isSelected(item)) &&
      (!filters.compatible || item.isCompatible) &&
      (!filters.native || item.isNative) &&
      (!filters.custom || item.isCustomLoad) &&
      item.searchText.includes(query),
  );
}

export interface ExtensionSection {
  key: string;
  title: ReactNode;
  items: NormalizedExtensionItem[];
}

/** The favourites come first, and only there. */
export function getSections(
  candidates: readonly NormalizedExtensionItem[],
  chosen: ExtensionSource,
  favorites: readonly string[],
  intl: IntlShape,
): ExtensionSection[] {
  // With "all" chosen this leaves Vantle's items out, favourites included.
  const inView = candidates.filter(({ source }) => matchesSource(source, chosen));
  const isFavorite = ({ favoriteKey }: NormalizedExtensionItem) => favorites.includes(favoriteKey);
  const rest = inView.filter((item) => !isFavorite(item));
  // Drops "all" itself, which has to stay the first of the order. "custom" and "special" get no
  // section of their own; their items land in "other".
  const shown = chosen === "all" ? extensionSourceOrder.slice(1) : [chosen];
  const titleOf = (values: { source: string }) =>
    chosen === "all" ? intl.formatMessage(messages.source, values) : intl.formatMessage(messages.more, values);
  // An item lands in one section only, since favourites are taken out of `rest`. Sections without
  // items are removed at the end.
  return [
    { key: "common", title: intl.formatMessage(messages.favorites), items: inView.filter(isFavorite) },
    ...shown.map((source) => ({
      key: `source-${source}`,
      title: titleOf({ source: getSourceLabel(source, intl) }),
      items: rest.filter((item) => matchesSource(item.source, source)),
    })),
  ].filter(({ items }) => items.length > 0);
}

export function getSourceCounts(
  candidates: readonly NormalizedExtensionItem[],
  vantleCount: number,
): Partial<Record<ExtensionSource, number>> {
  const counts = extensionSourceOrder.map((chosen) => [
    chosen,
    candidates.filter(({ source }) => matchesSource(source, chosen)).length,
  ]);
  // The later fields replace what was counted: `all` takes in Vantle's items, which
  // `matchesSource` leaves out, and `vantle` is the caller's number and not one counted from the
  // candidates.
  return { ...Object.fromEntries(counts), all: candidates.length, vantle: vantleCount };
}
