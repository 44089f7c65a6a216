import {
  type ChangeEvent,
  type ReactNode,
  useCallback,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Separator } from "#widgets/layout/separator.tsx";
import { moveInRows } from "#widgets/move-in-rows.ts";
import { Spinner } from "#widgets/progress/spinner.tsx";
import { LibraryItem, type LibraryItemProps } from "../library-item/library-item.tsx";
import { RemovedTrademarks } from "../removed-trademarks/removed-trademarks.tsx";
import { FilterBar, type FilterBarContents } from "./filter-bar.tsx";
import styles from "./library.module.css";
import { cardDetails, keyOf, type LibraryEntry, searchText, textFor } from "./library-entry.ts";
import { ALL_TAG, getFilteredData, type LibraryData, type LibraryRow, SEPARATOR } from "./library-list.ts";
import { type FavoritesOwner, useFavorites } from "./use-favorites.ts";

export interface LibrarySection<Item> {
  key: string;
  title: ReactNode;
  items: readonly Item[];
}

interface Props<Item extends LibraryEntry> extends FavoritesOwner, FilterBarContents {
  /** Names the dialog and its favourites. */
  id: string;
  title: string;
  /** Null until it is there. */
  data: LibraryData<Item> | null;
  /** Take the place of the flat list. */
  sections?: readonly LibrarySection<Item>[];
  /** In place of sections that are all empty. */
  emptyState?: ReactNode;
  /** Given by an owner who keeps the search text himself. */
  filterQuery?: string;
  onFilterQueryChange?: (text: string) => void;
  onFilterQueryClear?: () => void;
  /** The member that names an item among the favourites. */
  persistableKey?: keyof Item;
  removedTrademarks?: boolean;
  sidebar?: ReactNode;
  /** The list begins at its top again when this changes. */
  contentKey?: string;
  showPlayButton?: boolean;
  /** A preview begins: the pointer is over the item, or its play button was pressed. */
  onItemMouseEnter?: (item: Item) => void;
  onItemMouseLeave?: (item: Item) => void;
  /** Takes the function that tells the dialog of a preview which has come to its end. */
  setStopHandler?: (handler: () => void) => void;
  /** More for the card; wins over what the item itself says. */
  getItemProps?: (item: Item) => Partial<LibraryItemProps>;
  isItemSelectable?: (item: Item) => boolean;
  isItemSelected?: (item: Item) => boolean;
  onItemSelectionToggle?: (item: Item) => void;
  /** The dialog has closed when the choice is told. */
  onItemSelected: (item: Item) => void;
  onRequestClose: () => void;
}

/** One dialog for all libraries: cards to choose from, with tags, search and favourites. */
export function LibraryModal<Item extends LibraryEntry>(props: Props<Item>) {
  const { contentKey, data, id, persistableKey = "name", sections, setStopHandler } = props;
  const intl = useIntl();
  const { favorites, initialFavorites, toggleFavorite } = useFavorites(id, props);
  const [ownFilterQuery, setOwnFilterQuery] = useState("");
  const filterQuery = props.filterQuery ?? ownFilterQuery;
  const [selectedTag, setSelectedTag] = useState(ALL_TAG);
  const [playing, setPlaying] = useState<LibraryRow<Item> | null>(null);

  const favoriteName = useCallback(
    (item: Item) => {
      const value: unknown = item[persistableKey as keyof Item];
      // A name that is translated goes by its id.
      return typeof value === "object" && value !== null && "id" in value ? String(value.id) : String(value);
    },
    [persistableKey],
  );
  const flatList = useMemo(
    () =>
      data &&
      getFilteredData<Item>(data, {
        favoriteName,
        favorites,
        initialFavorites,
        keyOf,
        searchText: (item) => searchText(item, intl),
        tag: selectedTag,
        text: filterQuery,
      }),
    [data, favoriteName, favorites, filterQuery, initialFavorites, intl, selectedTag],
  );
  /** The cards are numbered by their places here. */
  const displayData: readonly (LibraryRow<Item> | typeof SEPARATOR)[] = sections
    ? sections.flatMap(({ key, items }) => items.map((item) => ({ key: `${key}/${keyOf(item)}`, item })))
    : (flatList ?? []);
  const rowAt = (index: number) => displayData[index] as LibraryRow<Item>;

  const scrollGrid = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other contents begin at the top
  useLayoutEffect(() => {
    scrollGrid.current!.scrollTop = 0;
  }, [filterQuery, selectedTag, contentKey]);
  /** Starred by key. Its card may stand in another section then, and the focus goes there with it. */
  const starredItem = useRef<Item>(null);
  useLayoutEffect(() => {
    const item = starredItem.current;
    if (!item) return;
    starredItem.current = null;
    const place = displayData.findIndex((row) => row !== SEPARATOR && row.item === item);
    cardsIn(scrollGrid.current!)[place]?.querySelector<HTMLElement>("[aria-pressed]")?.focus();
  });
  useEffect(() => setStopHandler?.(() => setPlaying(null)), [setStopHandler]);

  const stopPlaying = () => {
    if (playing) props.onItemMouseLeave?.(playing.item);
    setPlaying(null);
  };
  const handleTagClick = (tag: string) => {
    stopPlaying();
    setOwnFilterQuery("");
    setSelectedTag(tag.toLowerCase());
  };
  const handleFilterChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    stopPlaying();
    if (props.onFilterQueryChange) {
      props.onFilterQueryChange(target.value);
      return;
    }
    setOwnFilterQuery(target.value);
    setSelectedTag(ALL_TAG);
  };
  const handleFilterClear = () => {
    if (props.onFilterQueryClear) props.onFilterQueryClear();
    else if (props.onFilterQueryChange) props.onFilterQueryChange("");
    else setOwnFilterQuery("");
  };

  const cardHandlers = useSameHandlers({
    onSelect(index) {
      const { item } = rowAt(index);
      props.onRequestClose();
      props.onItemSelected(item);
    },
    onFavorite(index) {
      const { item } = rowAt(index);
      toggleFavorite(favoriteName(item));
      if (sections && document.activeElement?.matches(":focus-visible")) starredItem.current = item;
    },
    onMouseEnter(index) {
      const row = rowAt(index);
      if (!props.onItemMouseEnter || playing?.key === row.key) return;
      props.onItemMouseEnter(row.item);
      setPlaying(row);
    },
    onMouseLeave(index) {
      if (!props.onItemMouseLeave) return;
      props.onItemMouseLeave(rowAt(index).item);
      setPlaying(null);
    },
    onSelectionToggle: (index) => props.onItemSelectionToggle?.(rowAt(index).item),
  });

  const renderLibraryItem = (index: number) => {
    const { item, key } = rowAt(index);
    return (
      <LibraryItem
        key={key}
        {...cardDetails(item)}
        description={item.description && textFor(item.description, intl)}
        favorite={favorites.includes(favoriteName(item))}
        iconMd5={item.costumes?.[0]?.md5ext ?? item.md5ext}
        iconRawURL={item.rawURL}
        icons={item.costumes}
        id={index}
        isPlaying={playing?.key === key}
        isSelectable={props.isItemSelectable?.(item)}
        isSelected={props.isItemSelected?.(item)}
        name={textFor(item.name, intl)}
        showPlayButton={props.showPlayButton}
        {...cardHandlers}
        {...props.getItemProps?.(item)}
      />
    );
  };

  const renderSections = (shown: readonly LibrarySection<Item>[]) => {
    let next = 0;
    const blocks = shown.map(({ items, key, title }) => {
      const first = next;
      next += items.length;
      return (
        items.length > 0 && (
          <section className={styles.section} key={key}>
            <header className={styles.sectionHeader}>
              <span className={styles.sectionTitle}>{title}</span>
              <span className={styles.sectionCount}>{items.length}</span>
            </header>
            <Cards hasFeatured={items[0]!.featured} items={items}>
              {(_, place) => renderLibraryItem(first + place)}
            </Cards>
          </section>
        )
      );
    });
    return next > 0 ? blocks : props.emptyState;
  };

  const renderFlatList = () => (
    <>
      <Cards hasFeatured={displayData.some((row) => row !== SEPARATOR && row.item.featured)} items={displayData}>
        {(row, index) => (row === SEPARATOR ? <Separator key={`${SEPARATOR}${index}`} /> : renderLibraryItem(index))}
      </Cards>
      {props.removedTrademarks && (
        <>
          {displayData.length > 0 && <Separator />}
          <RemovedTrademarks />
        </>
      )}
    </>
  );

  const renderContents = () => {
    if (sections) return renderSections(sections);
    if (data) return renderFlatList();
    return (
      <div className={styles.spinnerWrapper}>
        <Spinner large level="primary" />
      </div>
    );
  };

  const hasFilterBar = Boolean(props.filterable || props.tags || props.quickFilters || props.headerAction);
  return (
    <Modal contentLabel={props.title} fullScreen id={id} onRequestClose={props.onRequestClose}>
      {hasFilterBar && (
        <FilterBar
          filterable={props.filterable}
          filterQuery={filterQuery}
          headerAction={props.headerAction}
          quickFilters={props.quickFilters}
          selectedTag={selectedTag}
          tags={props.tags}
          onFilterChange={handleFilterChange}
          onFilterClear={handleFilterClear}
          onTagClick={handleTagClick}
        />
      )}
      <div className={styles.workspace}>
        {props.sidebar && <aside className={styles.sidebar}>{props.sidebar}</aside>}
        <div
          className={classNames(styles.libraryScrollGrid, hasFilterBar && styles.withFilterBar)}
          ref={scrollGrid}
          onKeyDown={(event) => moveInRows(event, cardsIn(event.currentTarget))}
        >
          {renderContents()}
        </div>
      </div>
    </Modal>
  );
}

const cardsIn = (grid: Element) => [...grid.querySelectorAll<HTMLElement>(`.${styles.cards} > [tabindex]`)];

/** As many as a large window has room for. */
const FIRST_CARDS = 60;

interface CardsProps<Item> {
  children: (item: Item, index: number) => ReactNode;
  /** There are wide ones among them. */
  hasFeatured?: boolean;
  items: readonly Item[];
}

/** Cards in rows. Those in view come at once, the rest of a long list when the page has time. */
function Cards<Item>({ children, hasFeatured, items }: CardsProps<Item>) {
  const end = useDeferredValue(Number.POSITIVE_INFINITY, FIRST_CARDS);
  return (
    <div className={classNames(styles.cards, hasFeatured && styles.featuredCards)}>
      {items.slice(0, end).map(children)}
    </div>
  );
}

type CardHandlers = Pick<
  LibraryItemProps,
  "onFavorite" | "onMouseEnter" | "onMouseLeave" | "onSelect" | "onSelectionToggle"
>;

/** Functions that stay the same and do what the latest ones do, so that no card is drawn for their sake. */
function useSameHandlers(handlers: CardHandlers): CardHandlers {
  const latest = useRef(handlers);
  latest.current = handlers;
  return useMemo(
    () => ({
      onFavorite: (index) => latest.current.onFavorite(index),
      onMouseEnter: (index) => latest.current.onMouseEnter(index),
      onMouseLeave: (index) => latest.current.onMouseLeave(index),
      onSelect: (index) => latest.current.onSelect(index),
      onSelectionToggle: (index) => latest.current.onSelectionToggle(index),
    }),
    [],
  );
}
