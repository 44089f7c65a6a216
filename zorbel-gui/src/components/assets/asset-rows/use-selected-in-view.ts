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
 * Scrolls a list, and nothing around it, to an asset that has just been selected or added. `asset` is anything that stands
 * for the selected one, `count` says how many there are; rows that only come and go move nothing. The returned reference
 * belongs to the parent of the tiles, which scrolls itself or fills what does.
 */
export function useSelectedInView(rows: readonly AssetEntry[], asset: unknown, count: number, covered: Covered) {
  const tiles = useRef<HTMLDivElement>(null);
  const seen = useRef<{ asset?: unknown; count?: number }>({});
  useEffect(() => {
    if (seen.current.asset === asset && seen.current.count === count) return;
    const place = rows.findIndex(({ selected }) => selected);
    const tile = tiles.current?.children[place]?.getBoundingClientRect();
    const list = tiles.current?.closest<HTMLElement>("[data-scrolls]");
    // The rest of a long list is drawn later.
    if (!list || !tile) return;
    seen.current = { asset, count };
    const { bottom, left, right, top } = list.getBoundingClientRect();
    const isRtl = getComputedStyle(list).direction === "rtl";
    const fromEnd = isRtl ? tile.left - left : right - tile.right;
    const foot = fromEnd < covered.width ? bottom - covered.height : bottom;
    const above = tile.top - DELETE_BUTTON - top;
    if (above < 0) list.scrollTop += above;
    else if (tile.bottom > foot) list.scrollTop += Math.min(tile.bottom - foot, above);
  }, [rows, asset, count, covered]);
  return tiles;
}
