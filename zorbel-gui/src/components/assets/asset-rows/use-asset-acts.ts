import { type MouseEvent, useEffect, useMemo, useRef } from "react";
import type { Drop } from "../../../containers/drag/sortable-hoc.tsx";
import {
  type AssetAction,
  type AssetEntry,
  type AssetKind,
  assetDragTypes,
  assetHooks,
} from "../../../lib/editor-hooks/assets.ts";

/** What the editor does with an asset of a list, by its position in the sprite or project. */
export interface AssetHandlers {
  onItemClick: (index: number) => void;
  onDeleteClick?: (index: number) => void;
  onDuplicateClick?: (index: number) => void;
  onExportClick?: (index: number) => void;
  /** Any drag that ends over the list. */
  onDrop: (drop: Drop) => void;
}

export type AssetActs = ReturnType<typeof createAssetActs>;

const handlerNames = {
  delete: "onDeleteClick",
  duplicate: "onDuplicateClick",
  export: "onExportClick",
} as const;

function createAssetActs(kind: AssetKind, current: () => AssetHandlers & { rows: readonly AssetEntry[] }) {
  return {
    placeOf: (key: string) => current().rows.findIndex((row) => row.key === key),

    click: (entry: AssetEntry, event: MouseEvent) =>
      assetHooks.itemClick.run({ kind, entry, event }, () => {
        if (entry.realIndex !== null) current().onItemClick(entry.realIndex);
      }),

    run: (action: AssetAction, entry: AssetEntry) =>
      assetHooks.itemAction.run({ kind, action, entry }, () => {
        if (entry.realIndex !== null) current()[handlerNames[action]]?.(entry.realIndex);
      }),

    drop: (drop: Drop) => {
      const { dragType, index, newIndex, payload, place } = drop;
      if (dragType !== assetDragTypes[kind]) return current().onDrop(drop);
      const { onDrop, rows } = current();
      assetHooks.listDrop.run({ kind, index: place!, newIndex, payload, rows }, () => {
        // Rows of add-ons have no place in the project: the next asset below them has, or the last one.
        const isAsset = ({ realIndex }: AssetEntry) => realIndex !== null;
        const target = rows.slice(newIndex).find(isAsset) ?? rows.findLast(isAsset);
        if (typeof index === "number" && target) onDrop({ ...drop, newIndex: target.realIndex! });
      });
    },
  };
}

const shown: Partial<Record<AssetKind, { rows(): readonly AssetEntry[]; drop: AssetActs["drop"] }>> = {};

/** Those of the list on show, as the user sees them. */
export const shownRows = (kind: AssetKind): readonly AssetEntry[] => shown[kind]?.rows() ?? [];

/** As if the user had dragged a row to the place of another. */
export function moveRow(kind: AssetKind, from: number, to: number): void {
  const row = shownRows(kind)[from];
  if (!row) return;
  const drag = { dragging: false, currentOffset: null, img: null, dragType: assetDragTypes[kind] };
  shown[kind]!.drop({ ...drag, index: row.realIndex, place: from, newIndex: to, payload: row.dragPayload });
}

/** The acts of a list with the add-ons' part in them. They stay the same, so that no tile is drawn for their sake. */
export function useAssetActs(kind: AssetKind, handlers: AssetHandlers & { rows: readonly AssetEntry[] }): AssetActs {
  const latest = useRef(handlers);
  latest.current = handlers;
  const acts = useMemo(() => createAssetActs(kind, () => latest.current), [kind]);
  useEffect(() => {
    const list = { rows: () => latest.current.rows, drop: acts.drop };
    shown[kind] = list;
    return () => {
      if (shown[kind] === list) delete shown[kind];
    };
  }, [kind, acts]);
  return acts;
}

/** Tells add-ons when another asset is selected; `asset` is anything that stands for it. */
export function useSelectionSignal(kind: AssetKind, asset: unknown, id: string | number, index: number): void {
  const before = useRef(asset);
  useEffect(() => {
    if (before.current === asset || asset === undefined) return;
    before.current = asset;
    assetHooks.selectionChanged.send({ kind, id, index });
  }, [kind, asset, id, index]);
}
