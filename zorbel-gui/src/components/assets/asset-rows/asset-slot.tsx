/*
 * Draws one row of an asset list as a tile inside a sortable slot and connects the tile's events
 * to the list's shared `acts`. The props arrive as single values and are put together into an
 * entry again, which the tile is drawn from and which the handlers read through a ref when they
 * are called.
 */
import { type ComponentType, type MouseEvent, memo, useMemo, useRef } from "react";
import type { SortableListProps } from "../../../containers/drag/sortable-hoc.tsx";
import { ConnectedSpriteSelectorItem, type TileProps } from "../../../containers/sprites/sprite-selector-item.tsx";
import type { DragType } from "../../../lib/drag/drag-constants.ts";
import type { AssetAction, AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import { SortableSlot } from "./sortable-slot.tsx";
import type { AssetActs } from "./use-asset-acts.ts";

interface Props extends Omit<AssetEntry, "key">, Pick<SortableListProps, "onAddSortable" | "onRemoveSortable"> {
  /**
   * Has to keep its identity between renders of the list: a new object would defeat the memo and
   * make the handlers anew.
   */
  acts: AssetActs;
  /** The entry's key, which the framework keeps to itself. */
  rowKey: string;
  dragType: DragType;
  isTabStop: boolean;
  slotClassName?: string;
  Tile?: ComponentType<TileProps>;
  canDelete: boolean;
  canDuplicate: boolean;
  canExport: boolean;
}

/** One row of a list of assets. Compares single values, so that a change of one draws one tile and not hundreds. */
export const AssetSlot = memo(function AssetSlot(props: Props) {
  const { acts, dragType, isTabStop, rowKey: key, slotClassName, Tile = ConnectedSpriteSelectorItem, ...row } = props;
  const { canDelete, canDuplicate, canExport, onAddSortable, onRemoveSortable, ...others } = row;
  const entry: AssetEntry = { key, ...others };
  const latest = useRef(entry);
  // Written during each render, so that a handler made long ago still acts on the entry as last
  // drawn, for example with its new `realIndex` after a move.
  latest.current = entry;
  // They stay the same: a tile draws another costume now and then, and everything else at once.
  const handlers = useMemo(() => {
    const run = (action: AssetAction) => () => acts.run(action, latest.current);
    return {
      click: (_id: AssetEntry["id"], event: MouseEvent) => acts.click(latest.current, event),
      // The place among all rows, looked up when asked for, and -1 once the row is gone. It can
      // differ from `realIndex`, which is null for rows of add-ons.
      findPlace: () => acts.placeOf(latest.current.key),
      delete: run("delete"),
      duplicate: run("duplicate"),
      export: run("export"),
    };
  }, [acts]);
  // Gives undefined when the list rules the action out or the entry says `ownMenu: false`. An
  // entry without `ownMenu` counts as allowed.
  const act = (action: AssetAction, isPossible: boolean) =>
    isPossible && entry.ownMenu !== false ? handlers[action] : undefined;
  return (
    <SortableSlot className={slotClassName} onAddSortable={onAddSortable} onRemoveSortable={onRemoveSortable}>
      <Tile
        asset={entry.asset}
        className={entry.className}
        costumeURL={entry.url}
        details={entry.details}
        dragPayload={entry.dragPayload}
        dragType={dragType}
        findPlace={handlers.findPlace}
        hasMenu
        id={entry.id}
        index={entry.realIndex}
        isTabStop={isTabStop}
        name={entry.name}
        number={entry.number}
        selected={entry.selected}
        onClick={handlers.click}
        onDeleteButtonClick={act("delete", canDelete)}
        onDuplicateButtonClick={act("duplicate", canDuplicate)}
        onExportButtonClick={act("export", canExport)}
      />
    </SortableSlot>
  );
});
