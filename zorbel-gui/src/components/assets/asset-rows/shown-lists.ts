import { useEffect, useRef } from "react";
import type { AssetKind } from "../../../lib/editor-hooks/assets.ts";

type ListKind = Exclude<AssetKind, "sprite">;

const shown: Partial<Record<ListKind, { selected(): number; select(index: number): void }>> = {};
/** What was selected while the list was not on show. */
const wanted: Partial<Record<ListKind, number>> = {};

/** Lets add-ons see and change what is selected in a list that is on show. */
export function useShownList(kind: ListKind, selected: number, select: (index: number) => void): void {
  const latest = useRef({ selected, select });
  latest.current = { selected, select };
  useEffect(() => {
    const list = { selected: () => latest.current.selected, select: (i: number) => latest.current.select(i) };
    shown[kind] = list;
    return () => {
      if (shown[kind] === list) delete shown[kind];
    };
  }, [kind]);
}

export const selectedInList = (kind: ListKind): number | null => shown[kind]?.selected() ?? wanted[kind] ?? null;

export function selectInList(kind: ListKind, index: number): void {
  if (shown[kind]) shown[kind].select(index);
  else wanted[kind] = index;
}

/** Where a list begins that the runtime keeps no selection for: what was asked for before it was on show, once. */
export function takeWantedSelection(kind: ListKind): number {
  const index = wanted[kind] ?? 0;
  delete wanted[kind];
  return index;
}
