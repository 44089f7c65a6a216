import { memo } from "react";
import type { TargetEntry } from "#runtime/model/target.ts";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { ConnectedSpriteSelectorItem } from "../../../containers/sprites/sprite-selector-item.tsx";
import { DragConstants } from "../../../lib/drag/drag-constants.ts";
import { SortableHOC, type SortableListProps } from "../../../lib/drag/sortable-hoc.tsx";
import { throttledPropertyHOC } from "../../../lib/throttled-property-hoc.tsx";
import type { HoveredTargetState } from "../../../reducers/hovered-target.ts";
import { SortableSlot } from "./sortable-slot.tsx";
import styles from "./sprite-selector.module.css";

/** Costumes of a running project change many times a second. In milliseconds. */
export const COSTUME_DELAY = 500;
const SpriteTile = throttledPropertyHOC("asset", COSTUME_DELAY)(ConnectedSpriteSelectorItem<string>);

export interface SpriteCallbacks {
  onDeleteSprite: (id: string) => void;
  onDuplicateSprite: (id: string) => void;
  onExportSprite: (id: string) => void;
  onSelectSprite: (id: string) => void;
}

interface Props extends SortableListProps, SpriteCallbacks {
  editingTarget?: string | null;
  hoveredTarget: HoveredTargetState;
  items: readonly TargetEntry[];
  /** Blocks are being dragged over the interface. */
  raised: boolean;
  selectedId?: string | null;
}

/** What sprites take from a drag. */
const takenTypes: readonly (string | null)[] = [
  DragConstants.COSTUME,
  DragConstants.SOUND,
  DragConstants.BACKPACK_COSTUME,
  DragConstants.BACKPACK_SOUND,
  DragConstants.BACKPACK_CODE,
];

function SpriteListView(props: Props) {
  const { draggingIndex, draggingType, editingTarget, hoveredTarget, items, ordering, raised } = props;
  const isSorting = draggingType === DragConstants.SPRITE;
  const places: number[] = [];
  for (const [place, index] of ordering.entries()) places[index] = place;
  return (
    <Box
      className={classNames(
        styles.scrollWrapper,
        draggingType === DragConstants.BACKPACK_SPRITE && styles.scrollWrapperDragging,
      )}
      componentRef={props.containerRef}
    >
      <Box className={styles.itemsWrapper}>
        {items.map(({ costume, id, name }, index) => {
          const isEdited = id === editingTarget;
          const receivedBlocks = hoveredTarget.receivedBlocks && hoveredTarget.sprite === id && !isEdited;
          return (
            <SpriteSlot
              asset={costume?.asset}
              id={id}
              index={index}
              isPlaceholder={isSorting && index === draggingIndex}
              key={id}
              name={name}
              place={isSorting ? places[index]! : index}
              raised={(raised && !isEdited && !receivedBlocks) || takenTypes.includes(draggingType)}
              receivedBlocks={receivedBlocks}
              selected={id === props.selectedId}
              onAddSortable={props.onAddSortable}
              onDeleteSprite={props.onDeleteSprite}
              onDuplicateSprite={props.onDuplicateSprite}
              onExportSprite={props.onExportSprite}
              onRemoveSortable={props.onRemoveSortable}
              onSelectSprite={props.onSelectSprite}
            />
          );
        })}
      </Box>
    </Box>
  );
}

interface SlotProps extends SpriteCallbacks, Pick<SortableListProps, "onAddSortable" | "onRemoveSortable"> {
  asset: NonNullable<TargetEntry["costume"]>["asset"];
  id: string;
  index: number;
  isPlaceholder: boolean;
  name: string;
  place: number;
  raised: boolean;
  receivedBlocks: boolean;
  selected: boolean;
}

/** Compares single values, so that a change of one sprite draws one tile and not hundreds. */
const SpriteSlot = memo(function SpriteSlot(props: SlotProps) {
  const { asset, id, index, name, selected } = props;
  return (
    <SortableSlot
      className={classNames(styles.spriteWrapper, props.isPlaceholder && styles.placeholder)}
      index={props.place}
      onAddSortable={props.onAddSortable}
      onRemoveSortable={props.onRemoveSortable}
    >
      <SpriteTile
        asset={asset}
        className={classNames(
          styles.sprite,
          props.raised && styles.raised,
          props.receivedBlocks && styles.receivedBlocks,
        )}
        dragPayload={id}
        dragType={DragConstants.SPRITE}
        id={id}
        index={index}
        name={name}
        selected={selected}
        onClick={props.onSelectSprite}
        onDeleteButtonClick={props.onDeleteSprite}
        onDuplicateButtonClick={props.onDuplicateSprite}
        onExportButtonClick={props.onExportSprite}
      />
    </SortableSlot>
  );
});

/** The tiles of all sprites. */
export const SpriteList = SortableHOC(SpriteListView);
