import { type ComponentType, memo } from "react";
import type { SortableListProps } from "../../../containers/drag/sortable-hoc.tsx";
import { ConnectedSpriteSelectorItem, type TileProps } from "../../../containers/sprites/sprite-selector-item.tsx";
import type { DragType } from "../../../lib/drag/drag-constants.ts";
import type { AssetAction, AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import { SortableSlot } from "./sortable-slot.tsx";
import type { AssetActs } from "./use-asset-acts.ts";

interface Props extends Omit<AssetEntry, "key">, Pick<SortableListProps, "onAddSortable" | "onRemoveSortable"> {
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
  const act = (action: AssetAction, isPossible: boolean) =>
    isPossible && entry.ownMenu !== false ? () => acts.run(action, entry) : undefined;
  return (
    <SortableSlot className={slotClassName} onAddSortable={onAddSortable} onRemoveSortable={onRemoveSortable}>
      <Tile
        asset={entry.asset}
        className={entry.className}
        costumeURL={entry.url}
        details={entry.details}
        dragPayload={entry.dragPayload}
        dragType={dragType}
        findPlace={() => acts.placeOf(key)}
        hasMenu
        id={entry.id}
        index={entry.realIndex}
        isTabStop={isTabStop}
        name={entry.name}
        number={entry.number}
        selected={entry.selected}
        onClick={(_id, event) => acts.click(entry, event)}
        onDeleteButtonClick={act("delete", canDelete)}
        onDuplicateButtonClick={act("duplicate", canDuplicate)}
        onExportButtonClick={act("export", canExport)}
      />
    </SortableSlot>
  );
});
