import { action, slice } from "#widgets/slice.ts";

/** What a drag of a sprite, a costume, a sound or a backpack item carries. */
export interface AssetDragState {
  dragging: boolean;
  /** Pointer position in the page, null without a drag. */
  currentOffset: { x: number; y: number } | null;
  /** Address of the dragged picture. */
  img: string | null;
  dragType?: string | null;
  /** Position in the project; null for what has none. */
  index?: number | null;
  /** Position among the rows of the list that it comes from. */
  place?: number | null;
  payload?: unknown;
}
const initialState: AssetDragState = { dragging: false, currentOffset: null, img: null };

export const setAssetDrag = action("zorbel-gui/asset-drag/DRAG_UPDATE", (state: Partial<AssetDragState>) => ({
  state,
}));

export const assetDragReducer = slice(initialState).on(setAssetDrag, (before, { state }) => ({ ...before, ...state }));
