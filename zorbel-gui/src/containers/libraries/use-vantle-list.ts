/*
 * Keeps one page of Vantle results in state and asks for another whenever show is called, first on
 * mount with an empty query. Requests may overlap, so each leaves a token in a ref, and only the
 * answer whose token is still there reaches the state. Where hasVantle is false, show does nothing
 * and the list stays empty.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import {
  hasVantle,
  loadVantlePage,
  type VantleList,
  type VantleListState,
  type VantlePage,
  type VantleSortField,
} from "../../lib/libraries/extensions/vantle.ts";
import { guiLog } from "../../lib/log.ts";

const empty: VantlePage = { items: [], hasMore: false, total: null };

/** One page of the extensions on Vantle. */
export function useVantleList(): VantleList {
  const [state, setState] = useState<VantleListState>({
    ...empty,
    hasFailed: false,
    isLoading: hasVantle,
    page: 1,
    sortField: "likeCount",
  });
  const lastQuestion = useRef({});
  const sorted = useRef<VantleSortField>("likeCount");

  const show = useCallback<VantleList["show"]>(({ page = 1, query, sortField }) => {
    if (!hasVantle) return;
    // An object equals only itself, so it identifies this call. When "ca" is followed by "cat", a
    // late answer to "ca" finds another token and is dropped.
    const question = {};
    lastQuestion.current = question;
    // Kept in a ref so that show can read the last order without depending on state, and so keeps
    // its identity.
    sorted.current = sortField ?? sorted.current;
    setState((before) => ({
      ...before,
      isLoading: true,
      // A chosen order begins at its first page.
      page: sortField ? 1 : before.page,
      sortField: sorted.current,
    }));
    loadVantlePage(query, sorted.current, page)
      .then((loaded) => ({ ...loaded, page, hasFailed: false }))
      .catch((error) => {
        guiLog.error("The extensions of Vantle could not be read:", error);
        // No page is given here, so the page number in the state survives a failure while the
        // items go.
        return { ...empty, hasFailed: true };
      })
      .then((change) => {
        if (lastQuestion.current === question) setState((before) => ({ ...before, ...change, isLoading: false }));
      });
  }, []);
  useEffect(() => show({ query: "" }), [show]);
  return { ...state, show };
}
