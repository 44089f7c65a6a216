import { type RefObject, useLayoutEffect, useRef } from "react";
import { placesOf } from "../../../lib/drag/sorting.ts";

/**
 * Shows the slots of a list in the order that a drop would give; with null, as they stand in the page. It is done to the
 * elements themselves: each step of a drag changes the place of many, and none of them has to be drawn for it.
 */
export function useShownOrder(list: RefObject<HTMLElement | null>, ordering: readonly number[] | null): void {
  const wasChanged = useRef(false);
  useLayoutEffect(() => {
    const isChanged = ordering?.some((index, place) => index !== place) ?? false;
    if (!isChanged && !wasChanged.current) return;
    wasChanged.current = isChanged;
    const places = isChanged ? placesOf(ordering!) : [];
    for (const [i, slot] of [...list.current!.children].entries()) {
      const { style } = slot as HTMLElement;
      const order = String(places[i] ?? "");
      if (style.order !== order) style.order = order;
    }
  });
}
