/*
 * Draws one selectable tile with an optional number, picture, second line and delete button, along
 * with its context menu. The callbacks that the parent passes decide which entries the menu has,
 * so the same tile serves lists with different abilities. Trigger and menu are siblings that find
 * each other by a shared id, made once per mounted tile. The tile keeps no other state: selection,
 * tab stop and texts come from the props, and memo skips a redraw while those stay identical.
 */
import { type MouseEventHandler, memo, type Ref, type TouchEvent, useState } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import { DeleteButton } from "#widgets/buttons/delete-button.tsx";
import { leaveToKeyboard } from "#widgets/buttons/watch-buttons.ts";
import { classNames } from "#widgets/class-names.ts";
import {
  ContextMenu,
  ContextMenuItem,
  ContextMenuTrigger,
  DangerousContextMenuItem,
} from "#widgets/context-menu/index.ts";
import { SmallPicture } from "../../assets/small-picture.tsx";
import styles from "./sprite-selector-item.module.css";

/** The entries of a tile's menu. */
export const tileMessages = defineMessages({
  duplicate: {
    id: "gui.spriteSelectorItem.contextMenuDuplicate",
    defaultMessage: "duplicate",
    description: "Menu of a sprite, costume or sound",
  },
  export: {
    id: "gui.spriteSelectorItem.contextMenuExport",
    defaultMessage: "export",
    description: "Menu of a sprite, costume or sound",
  },
  rename: {
    id: "pq.spriteSelectorItem.rename",
    defaultMessage: "rename",
    description: "Menu of a backpack item",
  },
  delete: {
    id: "gui.spriteSelectorItem.contextMenuDelete",
    defaultMessage: "delete",
    description: "Menu of a sprite, costume or sound",
  },
});

export interface TileViewProps {
  className?: string;
  componentRef?: Ref<HTMLDivElement>;
  /**
   * Without an address the tile has no picture at all, not an empty frame.
   */
  costumeURL?: string | null;
  /** A second line. */
  details?: string;
  /**
   * Either this or preventContextMenu is enough to disable the trigger.
   */
  disableContextMenu?: boolean;
  /** There is a menu even without entries of the editor: add-ons put theirs in. */
  hasMenu?: boolean;
  /** A text for sprites and backpack items, which take blocks that are dropped on them; a position for the others. */
  id: string | number;
  /** Anything whose text is the name to show. */
  name: unknown;
  /** Position from 1, shown in the corner. */
  number?: number;
  preventContextMenu?: boolean;
  /**
   * Also sets the pressed state for screen readers, and the delete button appears on a selected
   * tile alone.
   */
  selected: boolean;
  /** The Tab key stops here, and not at the other tiles of the list. */
  isTabStop?: boolean;
  onClick?: MouseEventHandler;
  onContextMenu?: MouseEventHandler;
  /** Each brings its entry into the menu. */
  onDeleteButtonClick?: ((event?: React.MouseEvent) => void) | null;
  /**
   * Null or undefined leaves the entry out of the menu, as with the other callbacks of this group.
   */
  onDuplicateButtonClick?: (() => void) | null;
  onExportButtonClick?: (() => void) | null;
  onRenameButtonClick?: (() => void) | null;
  onMenuOpening?: (menu: HTMLElement, trigger: HTMLElement) => void;
  /**
   * Runs for a touch start as well, so a handler has to cope with events that have no mouse
   * coordinates of their own.
   */
  onMouseDown?: (event: React.MouseEvent | TouchEvent) => void;
  onMouseEnter?: () => void;
  onMouseLeave?: () => void;
}

/**
 * Shared by all tiles of the page, which keeps their menu ids apart even across different lists.
 */
let menuCount = 0;

/** The tile of a sprite, costume, sound or backpack item, with its menu. */
export const SpriteSelectorItem = memo(function SpriteSelectorItem(props: TileViewProps) {
  // A tile that is told nothing about tab stops can be reached by the Tab key.
  const { costumeURL, details, id, isTabStop = true, name, number, selected, onDeleteButtonClick } = props;
  // The function form runs at the first draw alone, so the id stays the same for as long as the
  // tile is mounted. Counting in the body would give a new id at each draw and use up numbers.
  const [menuId] = useState(() => `sprite-selector-item-${menuCount++}`);
  // The order here is the order in the menu. Entries without a callback are filtered out, which is
  // why run can be called below without a check: a tile that gets just onDeleteButtonClick has a
  // menu with one entry.
  const entries = [
    { message: tileMessages.duplicate, run: props.onDuplicateButtonClick },
    { message: tileMessages.export, run: props.onExportButtonClick },
    { message: tileMessages.rename, run: props.onRenameButtonClick },
    { message: tileMessages.delete, run: onDeleteButtonClick, Item: DangerousContextMenuItem },
  ].filter(({ run }) => run);
  // The number is compared with undefined, so a 0 would still be shown. The menu is drawn for
  // hasMenu even when entries is empty. Its entries call their callback without an event, so
  // onDeleteButtonClick must not rely on getting one.
  return (
    <>
      <ContextMenuTrigger
        aria-pressed={selected}
        className={classNames(props.className, styles.spriteSelectorItem, selected && styles.isSelected)}
        data-block-drop-target-id={typeof id === "string" ? id : undefined}
        data-za-context-menu-id={menuId}
        disable={props.preventContextMenu || props.disableContextMenu}
        menuId={menuId}
        ref={props.componentRef}
        role="button"
        tabIndex={isTabStop ? 0 : -1}
        onClick={props.onClick}
        onContextMenu={props.onContextMenu}
        onFocus={leaveToKeyboard}
        onMouseDown={props.onMouseDown}
        onMouseEnter={props.onMouseEnter}
        onMouseLeave={props.onMouseLeave}
        onTouchStart={props.onMouseDown}
      >
        {number !== undefined && <div className={styles.number}>{number}</div>}
        {costumeURL && (
          <div className={styles.spriteImageOuter}>
            <div className={styles.spriteImageInner}>
              <SmallPicture className={styles.spriteImage} loading="lazy" src={costumeURL} />
            </div>
          </div>
        )}
        <div className={styles.spriteInfo}>
          <div className={styles.spriteName} dir="auto">
            {String(name)}
          </div>
          {details && <div className={styles.spriteDetails}>{details}</div>}
        </div>
        {selected && onDeleteButtonClick && (
          <DeleteButton className={styles.deleteButton} tabIndex={isTabStop ? 0 : -1} onClick={onDeleteButtonClick} />
        )}
      </ContextMenuTrigger>
      {(props.hasMenu || entries.length > 0) && (
        <ContextMenu id={menuId} onOpening={props.onMenuOpening}>
          {entries.map(({ message, run, Item = ContextMenuItem }) => (
            <Item key={message.id} onSelect={() => run!()}>
              <FormattedMessage {...message} />
            </Item>
          ))}
        </ContextMenu>
      )}
    </>
  );
});
