import { useEffect } from "react";
import { useSelector, useStore } from "react-redux";
import type { AppStore, RootState } from "../reducers/store.ts";

export const useEditorState = useSelector.withTypes<RootState>();
export const useEditorStore: () => AppStore = useStore;

const seenByStore = new WeakMap<object, Map<string, object>>();

/**
 * Hands a wrapper what it saw at its last update. The memory belongs to the store: a change of language mounts every
 * wrapper anew, and what began before must neither be missed nor begin a second time. At first nothing was seen.
 */
export function useChanges<Seen extends object>(
  name: string,
  now: Seen,
  handle: (before: Partial<Seen>) => void,
): void {
  const store = useEditorStore();
  useEffect(() => {
    let seen = seenByStore.get(store);
    if (!seen) seenByStore.set(store, (seen = new Map()));
    const before = (seen.get(name) ?? {}) as Partial<Seen>;
    seen.set(name, now);
    handle(before);
  });
}
