import { Chain, Filter, operations, Signal } from "#widgets/hook-point.ts";
import type { PictureAsset } from "../costume-url.ts";
import { DragConstants } from "../drag/drag-constants.ts";
import type { GivenFiles } from "../uploads/import-files.ts";

/** Backdrops count as costumes. */
export type AssetKind = "sprite" | "costume" | "sound";

/** What a drag of an asset out of its own list carries. */
export const assetDragTypes = {
  sprite: DragConstants.SPRITE,
  costume: DragConstants.COSTUME,
  sound: DragConstants.SOUND,
} as const;

export type AssetAction = "duplicate" | "export" | "delete";

/** A row in a list of assets. */
export interface AssetEntry {
  /** No other row of the list has it. */
  key: string;
  /** The sprite's id, or the real position of a costume or sound. A text lets things be dropped on the row. */
  id: string | number;
  /** Position in the sprite or project; null for a row that an add-on made. */
  realIndex: number | null;
  name: string;
  number?: number;
  asset?: PictureAsset | null;
  url?: string;
  details?: string;
  dragPayload?: unknown;
  selected: boolean;
  className?: string;
  /** False: its menu shows no entries of the editor. */
  ownMenu?: boolean;
}

export interface TileInfo {
  kind: AssetKind;
  type: string;
  /** The sprite's id, or the real position of a costume or sound. */
  id: string | number;
  name: string;
  index: number;
}

export const assetHooks = {
  /** `list` is the same object for as long as a list is on show. */
  listItems: new Filter<AssetEntry[], { kind: AssetKind; selected: string | number | null; list: object }>(),
  itemClick: new Chain<{ kind: AssetKind; entry: AssetEntry; event: unknown }, void>(),
  itemAction: new Chain<{ kind: AssetKind; action: AssetAction; entry: AssetEntry }, void>(),
  /** A drop inside its own list, in positions among the rows shown. */
  listDrop: new Chain<
    { kind: AssetKind; index: number; newIndex: number; payload: unknown; rows: readonly AssetEntry[] },
    void
  >(),
  selectionChanged: new Signal<{ kind: AssetKind; id: string | number; index: number }>(),
  /** Around a deletion that the user or the agent began in this window. Without `next` the sprite stays. */
  deleteSprite: new Chain<{ id: string }, void>(),
  backpackDrop: new Chain<{ dragType: string; payload: unknown }, void>(),
  ...operations({
    /** The tile that holds an element; null for rows that stand for no asset. */
    tileInfo: (_element: Element): TileInfo | null => null,
    /** What the user sees in a list; nothing while it is not on show. */
    shownRows: (_kind: AssetKind): readonly AssetEntry[] => [],
    /** As if the user had dragged a row to the place of another, counted among the rows shown. */
    moveRow: (_kind: AssetKind, _from: number, _to: number): void => {},
    selectItem: (_kind: AssetKind, _index: number): void => {},
    selectedIndex: (_kind: AssetKind): number | null => null,
    /**
     * Adds them to what is edited at the call, however long the files take to come. What the list does not hold goes
     * where it belongs: sounds given to costumes become sounds, and fonts the project's.
     */
    upload: async (_kind: AssetKind | "backdrop", _files: GivenFiles): Promise<void> => {},
    /** Resolves when the item is stored and shown first. */
    saveToBackpack: async (_item: {
      dragType: "COSTUME" | "SOUND" | "SPRITE" | "CODE";
      payload: unknown;
    }): Promise<void> => {},
  }),
};
