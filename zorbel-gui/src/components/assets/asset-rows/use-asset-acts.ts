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
      assetHooks.listDrop.run({ kind, index: place!, newIndex, payload }, () => {
        const { onDrop, rows } = current();
        // Rows of add-ons have no place in the project: the next asset below them has, or the last one.
        const isAsset = ({ realIndex }: AssetEntry) => realIndex !== null;
        const target = rows.slice(newIndex).find(isAsset) ?? rows.findLast(isAsset);
        if (typeof index === "number" && target) onDrop({ ...drop, newIndex: target.realIndex! });
      });
    },
  };
}

/** The acts of a list with the add-ons' part in them. They stay the same, so that no tile is drawn for their sake. */
export function useAssetActs(kind: AssetKind, handlers: AssetHandlers & { rows: readonly AssetEntry[] }): AssetActs {
  const latest = useRef(handlers);
  latest.current = handlers;
  return useMemo(() => createAssetActs(kind, () => latest.current), [kind]);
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
