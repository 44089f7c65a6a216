import { useCallback, useMemo, useSyncExternalStore } from "react";

/** Whether a media query holds now; follows the window. */
export function useMediaQuery(query: string): boolean {
  // A new list makes the browser bring all styles up to date, and the answer is asked for at every drawing.
  const list = useMemo(() => matchMedia(query), [query]);
  const subscribe = useCallback(
    (listener: () => void) => {
      list.addEventListener("change", listener);
      return () => list.removeEventListener("change", listener);
    },
    [list],
  );
  return useSyncExternalStore(subscribe, () => list.matches);
}
