/*
 * Draws the strip that holds the backpack: a header button and, while expanded, the row of stored
 * items. `List` joins two ways of dropping: assets come through the drop-area wrapper, scripts
 * through `useScriptDrops`, and both end in the same `onDrop`. `DropList` shows the highlight for
 * either of them, and `Items` chooses between an error, a status message and the tiles with their
 * context menu. Nothing is stored here; deleting and renaming are passed up through callbacks by
 * the item's id.
 */
import {
  type MouseEvent,
  type UIEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type WheelEvent,
} from "react";
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import {
  ContextMenu,
  ContextMenuItem,
  DangerousContextMenuItem,
  hideContextMenus,
  showContextMenu,
} from "#widgets/context-menu/index.ts";
import { isOnPicturedBackpack } from "../../../containers/drag/block-drop-target.ts";
import { DropAreaHOC, type DropAreaProps } from "../../../containers/drag/drop-area-hoc.tsx";
import { ConnectedSpriteSelectorItem } from "../../../containers/sprites/sprite-selector-item.tsx";
import { backpackDragTypes, type ListedBackpackItem } from "../../../lib/backpack/item.ts";
import { DragConstants } from "../../../lib/drag/drag-constants.ts";
import type { AssetDragState } from "../../../reducers/asset-drag.ts";
import { ComingSoonTooltip } from "../../menu-bar/coming-soon.tsx";
import { tileMessages } from "../../sprites/sprite-selector-item/sprite-selector-item.tsx";
import { useTileFocus } from "../asset-rows/use-tile-focus.ts";
import styles from "./backpack.module.css";
import { useScriptDrops } from "./use-script-drops.ts";

const labels = defineMessages({
  costume: { id: "gui.backpack.costumeLabel", defaultMessage: "costume", description: "Kind of a backpack item" },
  sound: { id: "gui.backpack.soundLabel", defaultMessage: "sound", description: "Kind of a backpack item" },
  sprite: { id: "gui.backpack.spriteLabel", defaultMessage: "sprite", description: "Kind of a backpack item" },
  script: { id: "gui.backpack.scriptLabel", defaultMessage: "script", description: "Kind of a backpack item" },
});

const scriptName: MessageDescriptor = {
  id: "gui.backpack.scriptName",
  defaultMessage: "code",
  description: "Stands below the kind of each script in the backpack, where other things have their name",
};

interface ItemsProps {
  contents: readonly ListedBackpackItem[];
  /**
   * False while nothing has failed, otherwise the text to show. An error goes before `loading` and
   * `contents`, so no tiles are drawn beside it.
   */
  error: string | false;
  loading: boolean;
  /** There are more items than those shown. */
  showMore: boolean;
  onDelete: (id: string) => void;
  onMore: () => void;
  onRename: (id: string) => void;
}

interface ListProps extends ItemsProps {
  vm: VirtualMachine;
  onDrop: (drop: Pick<AssetDragState, "dragType" | "payload">) => void;
}

interface Props extends ListProps {
  expanded: boolean;
  /** Absent where there is no backpack to open. */
  onToggle?: () => void;
}

const TOOLTIP_ID = "backpack-tooltip";

/** The strip under the tabs: a header that opens it, and what is in it. */
export function Backpack({ expanded, onToggle, ...list }: Props) {
  return (
    <div className={styles.backpackContainer} data-backpack>
      <button
        aria-expanded={expanded}
        className={styles.backpackHeader}
        data-for={onToggle ? undefined : TOOLTIP_ID}
        type="button"
        onClick={onToggle}
      >
        <FormattedMessage defaultMessage="Backpack" description="Title of the strip" id="gui.backpack.header" />
      </button>
      {!onToggle && <ComingSoonTooltip place="top" tooltipId={TOOLTIP_ID} />}
      {expanded && <List {...list} />}
    </div>
  );
}

/**
 * Made once for the module: a wrapper built inside `List` would be a new component type on each
 * render, and React would mount the whole row anew. Scripts are not among these types, as they
 * arrive by `useScriptDrops`.
 */
const DropArea = DropAreaHOC(
  [DragConstants.COSTUME, DragConstants.SOUND, DragConstants.SPRITE],
  isOnPicturedBackpack,
)(DropList);

function List({ vm, onDrop, ...items }: ListProps) {
  const element = useRef<HTMLElement | null>(null);
  // A script comes as a bare payload, so it gets its drag type here and looks to `onDrop` like any
  // other drop.
  const isScriptOver = useScriptDrops(vm, element, (payload) => onDrop({ dragType: DragConstants.CODE, payload }));
  // Fills the ref that `useScriptDrops` works with. It keeps its identity, so that a render alone
  // gives no cause to detach the element and attach it again.
  const setElement = useCallback((list: HTMLElement | null) => {
    element.current = list;
  }, []);
  return <DropArea componentRef={setElement} isScriptOver={isScriptOver} onDrop={onDrop} {...items} />;
}

interface DropListProps extends ItemsProps, DropAreaProps {
  isScriptOver: boolean;
}

function DropList({ containerRef, dragOver, isScriptOver, ...items }: DropListProps) {
  return (
    <div
      className={classNames(styles.backpackList, (dragOver || isScriptOver) && styles.dragOver)}
      ref={containerRef}
      onClick={hideContextMenus}
    >
      <Items {...items} />
    </div>
  );
}

/** Most mice have no wheel for the row's direction. */
function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  const isRtl = getComputedStyle(currentTarget).direction === "rtl";
  // A wheel that turns only vertically moves the row: a `deltaY` of 100 adds 100 to `scrollLeft`,
  // or takes 100 away from right to left, where `scrollLeft` runs from 0 downwards. With a
  // sideways part in the event, the browser's own scrolling is enough.
  if (deltaX === 0) currentTarget.scrollLeft += isRtl ? -deltaY : deltaY;
}

/** The row is made anew after each operation. It stays where it was scrolled to, unless a new item stands first. */
function useKeptPlace(first: string | undefined, isShown: boolean) {
  const row = useRef<HTMLDivElement>(null);
  // Belongs to `Items`, which stays mounted while a status message replaces the row. So the place
  // outlasts the row's element.
  const place = useRef({ first, left: 0, top: 0 });
  useLayoutEffect(() => {
    if (!isShown) return;
    // Deleting the third tile or loading older items leaves the first id alone, and the place is
    // kept. Another first id, also after the first item was deleted, starts again at 0.
    if (place.current.first !== first) place.current = { first, left: 0, top: 0 };
    // The row is there whenever `isShown` is true, because `Items` draws it under the same
    // condition. A layout effect scrolls before the browser paints, so the row is not seen
    // jumping.
    row.current!.scrollTo(place.current);
  }, [first, isShown]);
  const onScroll = ({ currentTarget: { scrollLeft: left, scrollTop: top } }: UIEvent) => {
    // Changes the ref and no state, so scrolling draws nothing anew.
    Object.assign(place.current, { left, top });
  };
  return { ref: row, onScroll };
}

function Items({ contents, error, loading, showMore, onDelete, onMore, onRename }: ItemsProps) {
  const intl = useIntl();
  const [menuItem, setMenuItem] = useState<ListedBackpackItem | null>(null);
  // No item here is ever selected. `useTileFocus` turns -1 into 0, so the Tab key enters at the
  // first tile until another one has the focus.
  const { handlers, stop } = useTileFocus(-1);
  // Worked out above the early returns, because `useKeptPlace` needs it and hooks have to run in
  // the same order on each render.
  const isShown = !error && !loading && contents.length > 0;
  const scrolling = useKeptPlace(contents[0]?.id, isShown);
  if (error) {
    return (
      <div className={styles.statusMessage} role="alert">
        {error.includes("QuotaExceededError") ? (
          <FormattedMessage
            defaultMessage="There is no room left on the disk. Delete something from the backpack, or make room."
            description="An item could not be stored"
            id="pq.backpack.diskFull"
          />
        ) : (
          <FormattedMessage
            defaultMessage="Error loading backpack"
            description="The reason follows"
            id="gui.backpack.errorBackpack"
          />
        )}
        <span className={styles.errorText}>{error}</span>
      </div>
    );
  }
  // Without an error this means loading or empty. Items that are already listed give way to the
  // message too while `loading` is true.
  if (!isShown) {
    return (
      <div className={styles.statusMessage} role="status">
        {loading ? (
          <FormattedMessage
            defaultMessage="Loading..."
            description="While the backpack works"
            id="gui.backpack.loadingBackpack"
          />
        ) : (
          <FormattedMessage
            defaultMessage="Backpack is empty"
            description="Nothing has been put in yet"
            id="gui.backpack.emptyBackpack"
          />
        )}
      </div>
    );
  }
  const openMenu = (item: ListedBackpackItem, event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    // One menu serves all tiles, and its entries act on the item kept here. The item stays after
    // the menu closes, until another tile's menu is opened.
    setMenuItem(item);
    const { clientX: x, clientY: y } = event;
    showContextMenu({ id: MENU_ID, x, y, trigger: event.currentTarget as HTMLElement });
  };
  return (
    <div {...handlers} {...scrolling} className={styles.backpackListInner} onWheel={scrollSideways}>
      {contents.map((item, index) => (
        <ConnectedSpriteSelectorItem
          className={styles.backpackItem}
          costumeURL={item.thumbnailUrl}
          details={item.type === "script" && item.name === "code" ? intl.formatMessage(scriptName) : item.name}
          disableContextMenu
          dragPayload={item}
          dragType={backpackDragTypes[item.type]}
          id={item.id}
          index={index}
          isInRow
          isTabStop={index === stop}
          key={item.id}
          name={labels[item.type] ? intl.formatMessage(labels[item.type]) : ""}
          onClick={noAction}
          onContextMenu={(event) => openMenu(item, event)}
        />
      ))}
      {showMore && (
        <button className={styles.more} type="button" onClick={onMore}>
          <FormattedMessage defaultMessage="More" description="Shows older items" id="gui.backpack.more" />
        </button>
      )}
      {menuItem && (
        <ContextMenu data-backpack-context-menu="true" id={MENU_ID}>
          <ClosedByScrolling />
          {menuItem.type !== "sprite" && (
            <ContextMenuItem onSelect={() => onRename(menuItem.id)}>
              <FormattedMessage {...tileMessages.rename} />
            </ContextMenuItem>
          )}
          <DangerousContextMenuItem onSelect={() => onDelete(menuItem.id)}>
            <FormattedMessage {...tileMessages.delete} />
          </DangerousContextMenuItem>
        </ContextMenu>
      )}
    </div>
  );
}

/** In a menu that stands still while what it is about moves on under it. */
function ClosedByScrolling() {
  useEffect(() => {
    // Listens in the capture phase, since the scroll events of an element such as the row do not
    // bubble up to the window. The removal needs the same `true`, or the listener would stay.
    window.addEventListener("scroll", hideContextMenus, true);
    return () => window.removeEventListener("scroll", hideContextMenus, true);
  }, []);
  return null;
}

/**
 * Ties `showContextMenu` to the menu drawn in `Items`, so both have to use the same id.
 */
const MENU_ID = "backpack-item";
/**
 * A click on a tile selects nothing. It still bubbles up to the list, which closes an open menu.
 */
const noAction = () => {};
