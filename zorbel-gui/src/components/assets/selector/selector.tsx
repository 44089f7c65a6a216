import { startTransition, useEffect, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { SortableHOC, type SortableListProps } from "../../../containers/drag/sortable-hoc.tsx";
import { type AssetEntry, type AssetKind, assetDragTypes } from "../../../lib/editor-hooks/assets.ts";
import type { AddEntry } from "../../../lib/editor-hooks/menus.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { AddMenu } from "../add-menu/add-menu.tsx";
import { AssetSlot } from "../asset-rows/asset-slot.tsx";
import { type AssetActs, type AssetHandlers, useAssetActs, useSelectionSignal } from "../asset-rows/use-asset-acts.ts";
import { useAssetRows } from "../asset-rows/use-asset-rows.ts";
import { useSelectedInView } from "../asset-rows/use-selected-in-view.ts";
import { useShownOrder } from "../asset-rows/use-shown-order.ts";
import { useTileFocus } from "../asset-rows/use-tile-focus.ts";
import styles from "./selector.module.css";

/** A costume or sound in the list. */
export interface SelectorItem extends Pick<AssetEntry, "asset" | "details" | "url"> {
  name: string;
  /** The costume or sound itself. */
  dragPayload: unknown;
}

export interface SelectorProps extends AssetHandlers {
  /** What the button at the foot adds; without entries there is none. */
  addEntries?: readonly AddEntry[];
  addIcon: string;
  items: readonly SelectorItem[];
  kind: Exclude<AssetKind, "sprite">;
  selectedItemIndex: number;
}

interface ViewProps extends SortableListProps, Omit<SelectorProps, "items"> {
  acts: AssetActs;
  /** How many costumes or sounds there are. */
  count: number;
  items: readonly AssetEntry[];
  selectedAsset: unknown;
}

/** The button at the foot of the list is as wide as the tiles. */
const COVERED = { height: 70, width: Number.POSITIVE_INFINITY };

function SelectorView(props: ViewProps) {
  const { addEntries = [], draggingIndex, draggingType, items, kind, ordering } = props;
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const dragType = assetDragTypes[kind];
  const isSorting = draggingType === dragType;
  const list = useSelectedInView(items, props.selectedAsset, props.count, COVERED);
  useShownOrder(list, isSorting ? ordering : null);
  const { handlers, stop } = useTileFocus(items.findIndex(({ selected }) => selected));
  return (
    <Box className={styles.wrapper} componentRef={props.containerRef}>
      <Box {...handlers} className={styles.listArea} componentRef={list} data-scrolls="">
        {items.map(({ key, ...entry }, place) => (
          <AssetSlot
            {...entry}
            acts={props.acts}
            canDelete={Boolean(props.onDeleteClick)}
            canDuplicate={Boolean(props.onDuplicateClick)}
            canExport={Boolean(props.onExportClick)}
            className={classNames(
              styles.listItem,
              isSorting && place === draggingIndex && styles.placeholder,
              entry.className,
            )}
            dragType={dragType}
            isTabStop={place === stop}
            key={key}
            rowKey={key}
            onAddSortable={props.onAddSortable}
            onRemoveSortable={props.onRemoveSortable}
          />
        ))}
      </Box>
      {addEntries.length > 0 && (
        <Box className={styles.newButtons}>
          <AddMenu entries={addEntries} img={props.addIcon} kind={kind} tooltipPlace={isRtl ? "left" : "right"} />
        </Box>
      )}
    </Box>
  );
}

const SortableSelector = SortableHOC(SelectorView);

/** Rows that are drawn before all others: more than there is room for. */
const FIRST_ROWS = 15;

/** Shows the top of a long list at once; the rest is drawn in pieces between which the page goes on. */
function useFirstRows(rows: readonly AssetEntry[]): readonly AssetEntry[] {
  const [isWhole, setWhole] = useState(false);
  useEffect(() => startTransition(() => setWhole(true)), []);
  return isWhole || rows.length <= FIRST_ROWS ? rows : rows.slice(0, FIRST_ROWS);
}

/** A key for each row. In files of other programs several costumes may have one name. */
function makeKeys(items: readonly SelectorItem[]): string[] {
  const counts = new Map<string, number>();
  return items.map(({ name }) => {
    const count = counts.get(name) ?? 0;
    counts.set(name, count + 1);
    return count === 0 ? name : `${name}\n${count}`;
  });
}

/** The costumes or sounds of a sprite, one below the other. */
export function Selector(props: SelectorProps) {
  const { items, kind, selectedItemIndex } = props;
  const keys = makeKeys(items);
  const own = items.map(
    (item, index): AssetEntry => ({
      ...item,
      key: keys[index]!,
      id: index,
      realIndex: index,
      number: index + 1,
      selected: index === selectedItemIndex,
    }),
  );
  const rows = useFirstRows(useAssetRows(kind, own, selectedItemIndex));
  const acts = useAssetActs(kind, { ...props, rows });
  const selected = items[selectedItemIndex]?.dragPayload;
  useSelectionSignal(kind, selected, selectedItemIndex, selectedItemIndex);
  return (
    <SortableSelector
      {...props}
      acts={acts}
      count={items.length}
      items={rows}
      selectedAsset={selected}
      onDrop={acts.drop}
    />
  );
}
