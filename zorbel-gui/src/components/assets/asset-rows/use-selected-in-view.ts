import { useEffect, useRef } from "react";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";

/** So much of it stands out above a selected tile. */
const DELETE_BUTTON = 10;

/** What buttons cover at the end of a list, in pixels from its foot and from the side where its rows end. */
interface Covered {
  height: number;
  width: number;
}

/**
 * Scrolls a list, and nothing around it, to an asset that has just been selected or added. The returned reference
 * belongs to the parent of the tiles, which scrolls itself or fills what does.
 */
export function useSelectedInView(items: readonly AssetEntry[], covered: Covered) {
  const tiles = useRef<HTMLDivElement>(null);
  const place = items.findIndex(({ selected }) => selected);
  const latest = useRef(place);
  latest.current = place;
  const key = items[place]?.key;
  // biome-ignore lint/correctness/useExhaustiveDependencies: not when the asset is only moved
  useEffect(() => {
    const tile = tiles.current?.children[latest.current]?.getBoundingClientRect();
    const list = tiles.current?.closest<HTMLElement>("[data-scrolls]");
    if (!list || !tile) return;
    const { bottom, left, right, top } = list.getBoundingClientRect();
    const isRtl = getComputedStyle(list).direction === "rtl";
    const fromEnd = isRtl ? tile.left - left : right - tile.right;
    const foot = fromEnd < covered.width ? bottom - covered.height : bottom;
    const above = tile.top - DELETE_BUTTON - top;
    if (above < 0) list.scrollTop += above;
    else if (tile.bottom > foot) list.scrollTop += Math.min(tile.bottom - foot, above);
  }, [key, items.length]);
  return tiles;
}
