import {
  type HTMLAttributes,
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal, flushSync } from "react-dom";
import { useAppearance } from "../appearance.ts";
import { classNames } from "../class-names.ts";
import { fadeOut } from "../floating/fade-out.ts";
import { moveAmong } from "../menus/menu-keys.ts";
import styles from "./context-menu.module.css";
import { hideContextMenus, type OpenMenu, useOpenMenu } from "./open-menu.ts";

interface MenuProps extends Omit<HTMLAttributes<HTMLDivElement>, "id"> {
  [dataAttribute: `data-${string}`]: string | undefined;
  children: ReactNode;
  /** Called when the menu is in the page and not yet drawn. */
  onOpening?: (menu: HTMLElement, trigger: HTMLElement) => void;
}

/** The entries of the context menu with this id; in the page only while it is open. */
export function ContextMenu({ id, ...props }: MenuProps & { id: string }) {
  const open = useOpenMenu(id);
  return open ? <MenuPanel {...props} key={`${open.x},${open.y}`} open={open} /> : null;
}

function MenuPanel({ children, className, onOpening, open, ...attributes }: MenuProps & { open: OpenMenu }) {
  const { isRtl } = useAppearance();
  const panel = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState({ left: open.x, top: open.y });
  const [shown, setShown] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once per opening; each opening makes a new panel
  useLayoutEffect(() => {
    const element = panel.current!;
    onOpening?.(element, open.trigger);
    const { bottom, height, width } = element.getBoundingClientRect();
    const isBefore = isRtl ? open.x >= width : open.x + width > window.innerWidth;
    setPlace({
      left: Math.max(0, isBefore ? open.x - width : open.x),
      top: Math.max(0, bottom > window.innerHeight ? open.y - height : open.y),
    });
    const frame = requestAnimationFrame(() => setShown(true));
    return () => {
      cancelAnimationFrame(frame);
      fadeOut(element, FADE_MILLIS);
    };
  }, []);

  // Opened with the key for it, which goes to what has the focus.
  const { trigger } = open;
  useEffect(() => {
    if (trigger === document.activeElement) entriesOf(panel.current!)[0]?.focus({ preventScroll: true });
  }, [trigger]);

  useEffect(() => {
    const handlePress = (event: Event) => {
      if (!panel.current?.contains(event.target as Node)) hideContextMenus();
    };
    const handleKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape" && event.key !== "Tab") return;
      event.stopPropagation();
      hideContextMenus();
    };
    // What lays out the editor anew sends such an event too, and does so by itself, as in the first second.
    const handleResize = ({ isTrusted }: Event) => isTrusted && hideContextMenus();
    document.addEventListener("pointerdown", handlePress, true);
    document.addEventListener("wheel", handlePress, { capture: true, passive: true });
    document.addEventListener("keydown", handleKey, true);
    window.addEventListener("resize", handleResize);
    return () => {
      document.removeEventListener("pointerdown", handlePress, true);
      document.removeEventListener("wheel", handlePress, true);
      document.removeEventListener("keydown", handleKey, true);
      window.removeEventListener("resize", handleResize);
    };
  }, []);

  return createPortal(
    <div
      {...attributes}
      className={classNames(styles.contextMenu, className)}
      dir={isRtl ? "rtl" : "ltr"}
      ref={panel}
      role="menu"
      style={{ ...place, ...(shown && { opacity: 1, pointerEvents: "auto" }) }}
      // The menu is a child of its tile for the framework, but a press in it must not select or drag the tile.
      onClick={stop}
      onContextMenu={stopAndPrevent}
      onKeyDown={handleEntryKey}
      onMouseDown={stop}
      onMouseEnter={stop}
      onPointerDown={stop}
      onTouchStart={stop}
    >
      {children}
    </div>,
    document.body,
  );
}

const FADE_MILLIS = 200;

/** Add-ons that are switched off leave theirs in the menu, hidden. */
const entriesOf = (menu: Element) =>
  [...menu.querySelectorAll<HTMLElement>("[role=menuitem]")].filter(
    (entry) => getComputedStyle(entry).display !== "none",
  );

function handleEntryKey(event: ReactKeyboardEvent): void {
  const entries = entriesOf(event.currentTarget);
  if (moveAmong(entries, entries.indexOf(event.target as HTMLElement), event.key)) event.preventDefault();
}

const stop = (event: SyntheticEvent) => event.stopPropagation();
const stopAndPrevent = (event: SyntheticEvent) => {
  event.preventDefault();
  event.stopPropagation();
};

interface ItemProps {
  [dataAttribute: `data-${string}`]: string | undefined;
  children: ReactNode;
  className?: string;
  onSelect: () => void;
}

/** An entry. It acts when the primary button goes down on it, and on clicks made by scripts. */
export function ContextMenuItem({ children, className, onSelect, ...attributes }: ItemProps) {
  const select = () => {
    flushSync(hideContextMenus);
    onSelect();
  };
  return (
    <div
      {...attributes}
      className={classNames(styles.menuItem, className)}
      role="menuitem"
      tabIndex={-1}
      onClick={(event) => event.detail === 0 && select()}
      onMouseDown={(event) => {
        if (event.button !== 0) return;
        // The press would take the focus from the dialog that the entry may open.
        event.preventDefault();
        select();
      }}
    >
      {children}
    </div>
  );
}

/** An entry with a line above it. */
export function BorderedContextMenuItem({ className, ...props }: ItemProps) {
  return <ContextMenuItem {...props} className={classNames(styles.menuItemBordered, className)} />;
}

/** An entry that destroys something. */
export function DangerousContextMenuItem({ className, ...props }: ItemProps) {
  return <BorderedContextMenuItem {...props} className={classNames(styles.menuItemDanger, className)} />;
}
