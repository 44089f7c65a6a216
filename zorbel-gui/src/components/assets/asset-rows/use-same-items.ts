import { useRef } from "react";
import { shallowEqual } from "react-redux";

/** The list given before, while its items hold the same: running projects report their sprites all the time. */
export function useSameItems<Item extends object>(items: readonly Item[]): readonly Item[] {
  const shown = useRef(items);
  const isSame =
    items.length === shown.current.length && items.every((item, i) => shallowEqual(item, shown.current[i]));
  if (!isSame) shown.current = items;
  return shown.current;
}
