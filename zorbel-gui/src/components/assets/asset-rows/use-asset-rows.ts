import { useRef } from "react";
import { useFilter } from "#widgets/use-filter.ts";
import { type AssetEntry, type AssetKind, assetHooks } from "../../../lib/editor-hooks/assets.ts";

/** The rows to show in a list, with the add-ons' part in them. */
export function useAssetRows(kind: AssetKind, own: AssetEntry[], selected: string | number | null): AssetEntry[] {
  const list = useRef(null);
  return useFilter(assetHooks.listItems, own, { kind, selected, list });
}
