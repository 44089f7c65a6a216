/*
 * Shows the sprites as a sortable list of tiles. SpriteList turns the targets into asset rows and
 * adapts the callbacks, which take ids, to row actions that speak of indexes. The sortable wrapper
 * then adds the state of the current drag, and SpriteListView uses it to choose the look of each
 * tile: raised as a possible target, marked as the receiver of blocks, or a placeholder for the
 * sprite being moved. Pictures pass through a throttled tile, so a costume may appear later than
 * it changes.
 */
import type { TargetEntry } from "#runtime/model/target.ts";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { type Drop, SortableHOC, type SortableListProps } from "../../../containers/drag/sortable-hoc.tsx";
import { ConnectedSpriteSelectorItem } from "../../../containers/sprites/sprite-selector-item.tsx";
import { throttledPropertyHOC } from "../../../containers/throttled-property-hoc.tsx";
import { DragConstants } from "../../../lib/drag/drag-constants.ts";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import type { HoveredTargetState } from "../../../reducers/hovered-target.ts";
import { AssetSlot } from "../../assets/asset-rows/asset-slot.tsx";
import { type AssetActs, useAssetActs, useSelectionSignal } from "../../assets/asset-rows/use-asset-acts.ts";
import { useAssetRows } from "../../assets/asset-rows/use-asset-rows.ts";
import { useSelectedInView } from "../../assets/asset-rows/use-selected-in-view.ts";
import { useShownOrder } from "../../assets/asset-rows/use-shown-order.ts";
import { useTileFocus } from "../../assets/asset-rows/use-tile-focus.ts";
import styles from "./sprite-selector.module.css";

/** Costumes of a running project change many times a second. In milliseconds. */
const COSTUME_DELAY = 500;
/**
 * Delays the asset property: if a costume changes right after the first draw, the tile shows the
 * old one until 500 ms have passed. The component is made once out here, because a new component
 * type at each draw would make React mount all tiles afresh.
 */
const SpriteTile = throttledPropertyHOC("asset", COSTUME_DELAY)(ConnectedSpriteSelectorItem);

export interface SpriteCallbacks {
  onDeleteSprite: (id: string) => void;
  onDuplicateSprite: (id: string) => void;
  onExportSprite: (id: string) => void;
  onSelectSprite: (id: string) => void;
}

interface Props extends SpriteCallbacks {
  editingTarget?: string | null;
  hoveredTarget: HoveredTargetState;
  items: readonly TargetEntry[];
  /** Blocks are being dragged over the interface. */
  raised: boolean;
  selectedId?: string | null;
  onDrop: (drop: Drop) => void;
}

/**
 * What SpriteList passes, together with the drag state that the sortable wrapper adds.
 */
interface ViewProps extends SortableListProps, Pick<Props, "editingTarget" | "hoveredTarget" | "raised"> {
  acts: AssetActs;
  /** How many sprites there are. */
  count: number;
  /**
   * The rows to draw, which is why the number of sprites comes separately in count.
   */
  items: readonly AssetEntry[];
  selectedId?: string | null;
}

/** Two round buttons. */
const COVERED = { height: 60, width: 110 };

/** What sprites take from a drag. */
const takenTypes: readonly (string | null)[] = [
  DragConstants.COSTUME,
  DragConstants.SOUND,
  DragConstants.BACKPACK_COSTUME,
  DragConstants.BACKPACK_SOUND,
  DragConstants.BACKPACK_CODE,
];

function SpriteListView(props: ViewProps) {
  const { draggingIndex, draggingType, editingTarget, hoveredTarget, items, ordering, raised } = props;
  // Other things can be dragged over this list too, and their index and order must not move the
  // sprites.
  const isSorting = draggingType === DragConstants.SPRITE;
  const tiles = useSelectedInView(items, props.selectedId, props.count, COVERED);
  useShownOrder(tiles, isSorting ? ordering : null);
  // Gets -1 when no row is selected. The returned stop is the place of the one tile that the Tab
  // key reaches.
  const { handlers, stop } = useTileFocus(items.findIndex(({ selected }) => selected));
  return (
    <Box
      className={classNames(
        styles.scrollWrapper,
        draggingType === DragConstants.BACKPACK_SPRITE && styles.scrollWrapperDragging,
      )}
      componentRef={props.containerRef}
      data-scrolls=""
    >
      <Box {...handlers} className={styles.itemsWrapper} componentRef={tiles}>
        {items.map(({ key, ...entry }, place) => {
          const isEdited = entry.id === editingTarget;
          // The edited sprite is left out, so it is not marked when blocks are dropped on it.
          const receivedBlocks = hoveredTarget.receivedBlocks && hoveredTarget.sprite === entry.id && !isEdited;
          // Dragged blocks raise the tiles except the edited one and the one that has just
          // received them. A dragged costume, sound or backpack script raises all tiles, the
          // edited one included.
          const isRaised = (raised && !isEdited && !receivedBlocks) || takenTypes.includes(draggingType);
          return (
            <AssetSlot
              {...entry}
              acts={props.acts}
              canDelete
              canDuplicate
              canExport
              className={classNames(
                styles.sprite,
                isRaised && styles.raised,
                receivedBlocks && styles.receivedBlocks,
                entry.className,
              )}
              dragType={DragConstants.SPRITE}
              isTabStop={place === stop}
              key={key}
              rowKey={key}
              slotClassName={classNames(
                styles.spriteWrapper,
                isSorting && place === draggingIndex && styles.placeholder,
              )}
              Tile={SpriteTile}
              onAddSortable={props.onAddSortable}
              onRemoveSortable={props.onRemoveSortable}
            />
          );
        })}
      </Box>
    </Box>
  );
}

/**
 * Made once at module level for the same reason as SpriteTile: a new type would mount the list
 * again.
 */
const SortableSprites = SortableHOC(SpriteListView);

/** The tiles of all sprites. */
export function SpriteList({ items, selectedId = null, ...props }: Props) {
  // The id serves as key and as drag payload, so a tile keeps its identity when the order changes.
  // The index is kept in realIndex. A sprite without a costume gets an undefined asset.
  const own = items.map(
    ({ costume, id, name }, index): AssetEntry => ({
      key: id,
      id,
      realIndex: index,
      name,
      asset: costume?.asset,
      dragPayload: id,
      selected: id === selectedId,
    }),
  );
  const rows = useAssetRows("sprite", own, selectedId);
  // Rows report an index into items as it was at this draw. An index outside it would throw here,
  // since there is no entry to read an id from.
  const idAt = (index: number) => items[index]!.id;
  const acts = useAssetActs("sprite", {
    rows,
    // Takes the handler from props at the time of the click, with the index translated into an id
    // first.
    onItemClick: (index) => props.onSelectSprite(idAt(index)),
    onDeleteClick: (index) => props.onDeleteSprite(idAt(index)),
    onDuplicateClick: (index) => props.onDuplicateSprite(idAt(index)),
    onExportClick: (index) => props.onExportSprite(idAt(index)),
    onDrop: props.onDrop,
  });
  // Gives -1 when nothing is selected or the id is not among the sprites. The lookup in the next
  // line then yields undefined instead of failing.
  const selectedIndex = items.findIndex(({ id }) => id === selectedId);
  useSelectionSignal("sprite", items[selectedIndex]?.id, selectedId ?? "", selectedIndex);
  return (
    <SortableSprites
      acts={acts}
      count={items.length}
      editingTarget={props.editingTarget}
      hoveredTarget={props.hoveredTarget}
      items={rows}
      raised={props.raised}
      selectedId={selectedId}
      onDrop={acts.drop}
    />
  );
}
