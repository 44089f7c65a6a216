/*
 * Joins a menu entry and its submenu, whose open state lives in the store under the name in
 * `menu`. Clicks and keys dispatch `openMenu` or `closeMenu`, and the new state comes back as
 * `expanded`. Since the submenu is nested inside the entry, events from its own entries bubble up
 * to these handlers too, so both compare the target with the item before they act.
 */
import { type KeyboardEvent, type MouseEvent, type ReactNode, type Ref, useId } from "react";
import { flushSync } from "react-dom";
import { classNames } from "#widgets/class-names.ts";
import { MenuItem, Submenu } from "#widgets/menus/menu.tsx";
import { focusFirstEntry } from "#widgets/menus/menu-keys.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeMenu, type MenuName, openMenu } from "../../../reducers/menus.ts";
import { caretIcon } from "../menu-bar-title.tsx";
import styles from "./settings-menu.module.css";

interface Props {
  /** The entries of the submenu. */
  children: ReactNode;
  icon: ReactNode;
  label: ReactNode;
  /**
   * Receives the submenu's inner list, for callers that need to scroll or measure it.
   */
  listRef?: Ref<HTMLUListElement>;
  menu: MenuName;
  submenuClassName?: string;
  onMouseEnter?: () => void;
}

/** An entry that opens a submenu beside it. */
export function SubmenuItem({ children, icon, label, listRef, menu, submenuClassName, onMouseEnter }: Props) {
  const { dispatch } = useEditorStore();
  const isOpen = useEditorState((state) => state.zorbelGui.menus[menu]);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  // Names the item by its label alone; otherwise the texts of the nested entries could become part
  // of its accessible name.
  const labelId = useId();
  // The item's parent is the outer list. From the label or icon the nearest `ul` is that list;
  // from a submenu entry it is the inner one, and nothing is dispatched.
  const handleClick = ({ currentTarget, target }: MouseEvent) => {
    // Not for clicks on the submenu's own entries, which may just have closed it.
    if ((target as Element).closest("ul") === currentTarget.parentElement) dispatch(openMenu(menu));
  };
  const handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { currentTarget: item, key } = event;
    // Inwards is the side on which the submenu lies: right in left-to-right languages, left in
    // right-to-left ones.
    const [inwards, outwards] = isRtl ? ["ArrowLeft", "ArrowRight"] : ["ArrowRight", "ArrowLeft"];
    if (event.target === item && [inwards, "Enter", " "].includes(key)) {
      // Renders the open state at once. With an ordinary dispatch the submenu might still be
      // hidden on the next line and could not take focus.
      flushSync(() => dispatch(openMenu(menu)));
      focusFirstEntry(item.querySelector("ul"));
    } else if (event.target !== item && key === outwards) {
      // Focus returns to the item before the submenu closes, so it is not left on an entry that
      // disappears.
      item.focus();
      dispatch(closeMenu(menu));
    } else return;
    // Reached only for keys handled above. Others have returned and go on to the handlers further
    // out; these must neither scroll the page nor be acted on twice.
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <MenuItem
      aria-labelledby={labelId}
      expanded={isOpen}
      onClick={handleClick}
      onKeyDown={handleKeyDown}
      onMouseEnter={onMouseEnter}
    >
      <div className={styles.option}>
        {icon}
        <span className={styles.submenuLabel} id={labelId}>
          {label}
        </span>
        <img alt="" className={classNames(styles.expandCaret)} draggable={false} height={5} src={caretIcon} width={8} />
      </div>
      <Submenu className={submenuClassName} componentRef={listRef} place={isRtl ? "left" : "right"}>
        {children}
      </Submenu>
    </MenuItem>
  );
}
