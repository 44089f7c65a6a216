/*
 * Renders the dialog in which extensions are chosen one at a time or marked for a batch import.
 * Entries of the editor, the galleries and the current Vantle page are merged into one normalized
 * list, which favorites, filters and a deferred copy of the search text narrow to candidates;
 * sections and source counts both derive from these. The search text takes two paths: it narrows
 * the local list without a request, and goes to Vantle after a pause in typing. A single choice
 * goes to chooseExtension, while a batch becomes a queue in the store before the import method
 * modal opens.
 */
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import { EmptyState } from "../../components/libraries/extension-library/empty-state.tsx";
import { QuickFilters, SelectionButtons } from "../../components/libraries/extension-library/filters.tsx";
import { ExtensionSidebar } from "../../components/libraries/extension-library/sidebar.tsx";
import { VantleControl } from "../../components/libraries/extension-library/vantle-control.tsx";
import { LibraryModal } from "../../components/libraries/library-modal/library-modal.tsx";
import { readFavorites } from "../../components/libraries/library-modal/use-favorites.ts";
import { isOnlineGallery } from "../../lib/libraries/extensions/galleries.ts";
import { toImportQueueEntry } from "../../lib/libraries/extensions/import-extensions.ts";
import {
  extensionLibraryContent,
  galleryErrorEntry,
  galleryLoadingEntry,
  galleryMoreEntry,
} from "../../lib/libraries/extensions/index.ts";
import {
  getCandidates,
  getSections,
  getSourceCounts,
  type NormalizedExtensionItem,
  noFilters,
  normalizeItems,
} from "../../lib/libraries/extensions/listing.ts";
import { type ExtensionSource, extensionSourceOrder, matchesSource } from "../../lib/libraries/extensions/sources.ts";
import { hasVantle, type VantleSortField } from "../../lib/libraries/extensions/vantle.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import {
  openCustomExtensionModal,
  openExtensionImportMethodModal,
  setSelectedExtension,
  setSelectedExtensions,
} from "../../reducers/modals.ts";
import { chooseExtension, type Surroundings } from "./choose-extension.ts";
import { useGalleries } from "./use-galleries.ts";
import { useVantleList } from "./use-vantle-list.ts";

const messages = defineMessages({
  title: {
    id: "gui.extensionLibrary.chooseAnExtension",
    defaultMessage: "Choose an Extension",
    description: "Title of the extension library",
  },
});

const LIBRARY_ID = "extensionLibrary";
/** Milliseconds after the last key of a search until Vantle is asked. */
const TYPING_PAUSE = 500;

/**
 * The caller supplies what chooseExtension needs except the store, which the component gets for
 * itself.
 */
interface Props extends Omit<Surroundings, "store"> {
  onRequestClose: () => void;
}

/** Offers the extensions that come with the editor, those of the online galleries, and those of the user. */
export function ExtensionLibrary({ onRequestClose, ...surroundings }: Props) {
  const { extensionManager } = surroundings.vm;
  const store = useEditorStore();
  const intl = useIntl();
  const locale = useEditorState((state) => state.locales.locale);
  const { contents, reload } = useGalleries();
  const vantle = useVantleList();
  // Read once, on the first render; later changes come in through onFavoritesChange.
  const [favorites, setFavorites] = useState(() => readFavorites(LIBRARY_ID));
  const [query, setQuery] = useState("");
  const [filters, setFilters] = useState(noFilters);
  const [selectedSource, setSelectedSource] = useState<ExtensionSource>("all");
  /** Marked for a batch, also when they are no longer in view. */
  const [selected, setSelected] = useState<ReadonlyMap<string, NormalizedExtensionItem>>(new Map());
  const [isPreparing, setIsPreparing] = useState(false);
  const searchTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A timer that outlived the dialog would still send its search to Vantle.
  useEffect(() => () => clearTimeout(searchTimer.current), []);

  const items = useMemo(() => {
    // An entry stays if it has a URL or lacks the "zorbel" tag. A tagged entry without a URL stays
    // only when the extension manager knows its id as built in.
    const own = extensionLibraryContent.filter(
      ({ extensionId, extensionURL, tags }) =>
        extensionURL || !tags?.includes("zorbel") || extensionManager.isBuiltinExtension(extensionId),
    );
    // Until the galleries have answered, one loading entry stands for everything online, and
    // Vantle items that are already there wait with it. Afterwards the error entry or the "more"
    // entry leads the online part.
    const online = contents
      ? [contents.hasFailed ? galleryErrorEntry : galleryMoreEntry, ...contents.items, ...vantle.items]
      : [galleryLoadingEntry];
    // Only an explicit null drops an entry; one without a server field has undefined here and
    // passes.
    const offered = [...own, ...online].filter(({ server }) => server !== null);
    return normalizeItems(offered, intl, locale);
  }, [contents, extensionManager, intl, locale, vantle.items]);

  // Compared by key and not by object, because normalizeItems runs again when the locale or the
  // contents change, while the map keeps the items as they were when marked.
  const isSelected = ({ favoriteKey }: NormalizedExtensionItem) => selected.has(favoriteKey);
  // The field shows each key at once, also when hundreds of cards come back.
  const searched = useDeferredValue(query);
  const candidates = getCandidates(items, { favorites, filters, isSelected, query: searched });

  // Online galleries are listed even without items, so that their loading or failed state can be
  // seen. Vantle depends on hasVantle alone, and every other source needs at least one matching
  // item.
  const sources = extensionSourceOrder.filter(
    (source) =>
      isOnlineGallery(source) ||
      (source === "vantle" ? hasVantle : items.some((item) => matchesSource(item.source, source))),
  );
  const stateOf = (source: ExtensionSource) => {
    // Its items come after those of the galleries.
    if (source === "vantle") return { hasFailed: vantle.hasFailed, isLoading: vantle.isLoading || !contents };
    if (!isOnlineGallery(source)) return {};
    return { hasFailed: contents?.failed.has(source), isLoading: !contents };
  };

  const handleQueryChange = (text: string) => {
    // Each key restarts the timer, so "cat" typed without a pause asks Vantle once, for "cat" and
    // its first page. The callback may hold the list of an older render by then, which does no
    // harm because show keeps its identity.
    setQuery(text);
    clearTimeout(searchTimer.current);
    searchTimer.current = setTimeout(() => vantle.show({ query: text }), TYPING_PAUSE);
  };
  const clearQuery = (sortField?: VantleSortField) => {
    setQuery("");
    // Otherwise a search still waiting would bring back results for the text that was just
    // removed.
    clearTimeout(searchTimer.current);
    vantle.show({ query: "", sortField });
  };
  const handleClearFilters = () => {
    setFilters(noFilters);
    setSelectedSource("all");
    // Handing over the current order does not change it, but makes the list count as newly
    // ordered, so its page number returns to 1 at once and not only with the answer.
    clearQuery(vantle.sortField);
  };
  const handleSourceSelect = (source: ExtensionSource) => {
    setSelectedSource(source);
    // Asks with the text in the field straight away, without the typing pause. The other sources
    // show no Vantle items and need no request.
    if (source === "vantle" || source === "all") vantle.show({ query });
  };
  const handleSelectionToggle = (item: NormalizedExtensionItem) => {
    // State must not be changed in place, so a copy is edited. Its delete returns true if the key
    // was there, which makes the one condition both the removal and the test for adding.
    const next = new Map(selected);
    if (!next.delete(item.favoriteKey)) next.set(item.favoriteKey, item);
    setSelected(next);
  };
  const handleBatchImport = async () => {
    // Marked items that are still listed come first, in list order and in their present form; the
    // others follow in the order in which they were marked. With A and B listed and C from a page
    // since left, marking C, B, A gives the queue A, B, C.
    const listed = items.filter(isSelected);
    const others = [...selected.values()].filter(({ favoriteKey }) =>
      listed.every((item) => item.favoriteKey !== favoriteKey),
    );
    setIsPreparing(true);
    // Promise.all keeps the order of its input, whichever entry is ready first.
    const queue = await Promise.all([...listed, ...others].map(toImportQueueEntry));
    setIsPreparing(false);
    // The user has gone back meanwhile.
    if (!store.getState().zorbelGui.modals.extensionLibrary) return;
    // The single choice is emptied and the queue stored before the modal opens, so that it finds
    // both in place.
    store.dispatch(setSelectedExtension(null));
    store.dispatch(setSelectedExtensions(queue));
    store.dispatch(openExtensionImportMethodModal());
  };
  // Vantle is asked again on its own, from the first page; for any other source all galleries are
  // read anew.
  const retry = () => (selectedSource === "vantle" ? vantle.show({ query }) : reload());

  const activeFilters = Object.entries(filters).flatMap(([name, isActive]) => (isActive ? [name] : []));
  return (
    <LibraryModal
      contentKey={[query, selectedSource, ...activeFilters].join(":")}
      data={items}
      emptyState={<EmptyState {...stateOf(selectedSource)} onClearFilters={handleClearFilters} onRetry={retry} />}
      favorites={favorites}
      filterQuery={query}
      filterable
      getItemProps={({ card }) => card}
      headerAction={
        selected.size > 0 && (
          <SelectionButtons
            count={selected.size}
            isPreparing={isPreparing}
            onClear={() => setSelected(new Map())}
            onImport={() => void handleBatchImport()}
          />
        )
      }
      id={LIBRARY_ID}
      isItemSelectable={({ isBatchSelectable }) => isBatchSelectable}
      isItemSelected={isSelected}
      persistableKey="favoriteKey"
      quickFilters={<QuickFilters filters={filters} onChange={setFilters} />}
      sections={getSections(candidates, selectedSource, favorites, intl)}
      sidebar={
        <ExtensionSidebar
          counts={getSourceCounts(candidates, vantle.items.length)}
          selectedSource={selectedSource}
          sources={sources}
          stateOf={stateOf}
          onCustomExtension={() => store.dispatch(openCustomExtensionModal())}
          onSourceSelect={handleSourceSelect}
        >
          {selectedSource === "vantle" && <VantleControl list={vantle} query={query} />}
        </ExtensionSidebar>
      }
      title={intl.formatMessage(messages.title)}
      onFavoritesChange={setFavorites}
      onFilterQueryChange={handleQueryChange}
      onFilterQueryClear={() => clearQuery()}
      onItemSelected={(item) => void chooseExtension(item, { store, ...surroundings })}
      onItemSelectionToggle={handleSelectionToggle}
      onRequestClose={onRequestClose}
    />
  );
}
