import { useLayoutEffect, useRef } from "react";
import type { AssetKind } from "../../../lib/editor-hooks/assets.ts";

type ListKind = Exclude<AssetKind, "sprite">;

const shown: Partial<Record<ListKind, { selected(): number; select(index: number): void }>> = {};
/** The sound that was selected while the list was not on show. A selected costume is the one that the sprite wears. */
let wantedSound: number | null = null;

/** Lets add-ons see and change what is selected in a list that is on show. */
export function useShownList(kind: ListKind, selected: number, select: (index: number) => void): void {
  const latest = useRef({ selected, select });
  latest.current = { selected, select };
  useLayoutEffect(() => {
    const list = { selected: () => latest.current.selected, select: (i: number) => latest.current.select(i) };
    shown[kind] = list;
    // Asked for while the list was on its way.
    if (kind === "sound" && wantedSound !== null) list.select(takeWantedSound());
    return () => {
      if (shown[kind] === list) delete shown[kind];
    };
  }, [kind]);
}

export const selectedInList = (kind: ListKind): number | null =>
  shown[kind]?.selected() ?? (kind === "sound" ? wantedSound : null);

export function selectInList(kind: ListKind, index: number): void {
  if (shown[kind]) shown[kind].select(index);
  else if (kind === "sound") wantedSound = index;
}

/** Where the list of sounds begins: what was asked for before it was on show, once. */
export function takeWantedSound(): number {
  const index = wantedSound ?? 0;
  wantedSound = null;
  return index;
}
