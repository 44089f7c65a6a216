import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { ConnectedSpriteSelectorItem, type TileProps } from "../../../containers/sprites/sprite-selector-item.tsx";
import type { DragType } from "../../../lib/drag/drag-constants.ts";
import { SortableHOC, type SortableListProps } from "../../../lib/drag/sortable-hoc.tsx";
import type { AddEntry, AddMenuKind } from "../../../lib/editor-hooks/menus.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { SortableSlot } from "../../sprites/sprite-selector/sortable-slot.tsx";
import { AddMenu } from "../add-menu/add-menu.tsx";
import styles from "./selector.module.css";

/** A costume or sound in the list. */
export interface SelectorItem extends Pick<TileProps, "asset" | "details" | "dragPayload"> {
  name: string;
  /** A picture in place of the asset's own. */
  url?: string;
}

interface Props extends SortableListProps {
  /** What the button at the foot adds; without entries there is none. */
  addEntries?: readonly AddEntry[];
  addIcon: string;
  addKind: AddMenuKind;
  dragType: DragType;
  items: readonly SelectorItem[];
  selectedItemIndex: number;
  /** All of them get the item's position. Menus show what is there to call. */
  onDeleteClick?: (index: number) => void;
  onDuplicateClick?: (index: number) => void;
  onExportClick?: (index: number) => void;
  onItemClick: (index: number) => void;
}

function SelectorView(props: Props) {
  const { addEntries = [], dragType, draggingIndex, draggingType, items, ordering, selectedItemIndex } = props;
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const isSorting = draggingType === dragType;
  return (
    <Box className={styles.wrapper} componentRef={props.containerRef}>
      <Box className={styles.listArea}>
        {items.map(({ asset, details, dragPayload, name, url }, index) => (
          <SortableSlot
            index={isSorting ? ordering.indexOf(index) : index}
            key={name}
            onAddSortable={props.onAddSortable}
            onRemoveSortable={props.onRemoveSortable}
          >
            <ConnectedSpriteSelectorItem<number>
              asset={asset}
              className={classNames(styles.listItem, isSorting && index === draggingIndex && styles.placeholder)}
              costumeURL={url}
              details={details}
              dragPayload={dragPayload}
              dragType={dragType}
              id={index}
              index={index}
              name={name}
              number={index + 1}
              selected={index === selectedItemIndex}
              onClick={props.onItemClick}
              onDeleteButtonClick={props.onDeleteClick}
              onDuplicateButtonClick={props.onDuplicateClick}
              onExportButtonClick={props.onExportClick}
            />
          </SortableSlot>
        ))}
      </Box>
      {addEntries.length > 0 && (
        <Box className={styles.newButtons}>
          <AddMenu
            entries={addEntries}
            img={props.addIcon}
            kind={props.addKind}
            tooltipPlace={isRtl ? "left" : "right"}
          />
        </Box>
      )}
    </Box>
  );
}

/** The costumes or sounds of a sprite, one below the other. */
export const Selector = SortableHOC(SelectorView);
