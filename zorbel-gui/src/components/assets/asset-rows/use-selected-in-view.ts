import { useEffect, useRef } from "react";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";

/**
 * Scrolls a list, and nothing around it, to an asset that has just been selected or added. The returned reference
 * belongs to the parent of the tiles, which scrolls itself or fills what does.
 */
export function useSelectedInView(items: readonly AssetEntry[], coveredAtFoot = 0) {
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
    const { bottom, top } = list.getBoundingClientRect();
    if (tile.top < top) list.scrollTop -= top - tile.top;
    else if (tile.bottom > bottom - coveredAtFoot) list.scrollTop += tile.bottom - (bottom - coveredAtFoot);
  }, [key, items.length]);
  return tiles;
}
