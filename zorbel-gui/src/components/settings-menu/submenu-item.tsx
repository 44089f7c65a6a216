/*
 * Renders a menu entry whose click opens a further menu next to it. Whether that menu is open
 * lives in the editor's store under the name given in menu, so a click only dispatches, and the
 * entry renders again when the store changes. The submenu is nested inside the entry, which is why
 * clicks in it also arrive at the entry's handler.
 */
import type { MouseEvent, ReactNode, Ref } from "react";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { type MenuName, openMenu } from "../../reducers/menus.ts";
import { classNames } from "../class-names.ts";
import { MenuItem, Submenu } from "../menu/menu.tsx";
import { caretIcon } from "../menu-bar/menu-bar-title.tsx";
import styles from "./settings-menu.module.css";

interface Props {
  /** The entries of the submenu. */
  children: ReactNode;
  icon: ReactNode;
  label: ReactNode;
  listRef?: Ref<HTMLUListElement>;
  /**
   * Picks the open flag in the store, so two submenus with the same name would open together.
   */
  menu: MenuName;
  submenuClassName?: string;
  onMouseEnter?: () => void;
}

/** An entry that opens a submenu beside it. */
export function SubmenuItem({ children, icon, label, listRef, menu, submenuClassName, onMouseEnter }: Props) {
  const { dispatch } = useEditorStore();
  const isOpen = useEditorState((state) => state.zorbelGui.menus[menu]);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  // For a click on the entry itself the nearest list is the one holding the entry, which is its
  // parent. For a click inside the submenu it is the submenu's own list, so nothing is dispatched.
  // This relies on the entry being a direct child of its list.
  const handleClick = ({ currentTarget, target }: MouseEvent) => {
    // Not for clicks on the submenu's own entries, which may just have closed it.
    if ((target as Element).closest("ul") === currentTarget.parentElement) dispatch(openMenu(menu));
  };
  return (
    <MenuItem expanded={isOpen} onClick={handleClick} onMouseEnter={onMouseEnter}>
      <div className={styles.option}>
        {icon}
        <span className={styles.submenuLabel}>{label}</span>
        <img alt="" className={classNames(styles.expandCaret)} draggable={false} height={5} src={caretIcon} width={8} />
      </div>
      <Submenu className={submenuClassName} componentRef={listRef} place={isRtl ? "left" : "right"}>
        {children}
      </Submenu>
    </MenuItem>
  );
}
