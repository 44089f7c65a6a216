/*
 * Draws a window whose place and size belong to the caller: they come in as `containerInfo` and go
 * back through `onSizeChange`. A move is kept in local state until the pointer is let go and is
 * then told once, while a resize is told at each step and shows only when the caller passes the
 * new rectangle back in. Both begin with a press and leave the rest of the gesture to
 * `usePointerFollower`.
 */
import minimize from "lucide-static/icons/minus.svg?raw";
import close from "lucide-static/icons/x.svg?raw";
import { type KeyboardEvent, type PointerEvent, type ReactNode, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import type { Size } from "#widgets/geometry.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import styles from "./floating-window.module.css";
import { resized, type WindowRect } from "./window-rect.ts";

interface Props {
  /**
   * Ends up as `data-expansion-id` on the title bar, not as the id of an element.
   */
  id: string;
  title: string;
  minWidth: number;
  minHeight: number;
  borderRadius: number;
  themeMode?: "light" | "dark";
  direction: "ltr" | "rtl";
  /**
   * Sets the `hidden` attribute only, so the children stay mounted and keep their state.
   */
  isHidden: boolean;
  containerInfo: WindowRect;
  /** Shows what lies below it, and lets the pointer through. */
  isSeeThrough: boolean;
  /**
   * Without a handler the button is not drawn; the same goes for `onMinimize`.
   */
  onClose?: () => void;
  onMinimize?: () => void;
  /** Called at every step of a resize, and at the end of a move. */
  onSizeChange: (rect: WindowRect) => void;
  children: ReactNode;
}

/** What is pressed for its own sake moves no window. */
const CONTROLS = "input, textarea, button, select, option, [contenteditable], .pq-kelvraagent-resize-handle";

/** They copy and delete what is selected in the code area, but here somebody means the text of the window. */
const isForBlocks = ({ code, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey ? ["KeyC", "KeyX", "KeyV"].includes(code) : ["Backspace", "Delete"].includes(code);

/**
 * Asked anew at each step of a resize, so a page that changes its size meanwhile is taken into
 * account.
 */
const pageSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

/** A window above the editor, moved by its title bar and resized by its lower right corner. */
export function FloatingWindow(props: Props) {
  const { borderRadius, containerInfo, direction, id, minHeight, minWidth, onClose, onMinimize } = props;
  const { onSizeChange, themeMode = "light", title } = props;
  const follow = usePointerFollower();
  // A stored place left of or above the page is shown at 0. There is no limit to the right or
  // below here.
  const place = { x: Math.max(0, containerInfo.translateX), y: Math.max(0, containerInfo.translateY) };
  /** While it is moved. */
  const [moved, setMoved] = useState<typeof place | null>(null);
  const shown = moved ?? place;

  const startMove = (event: PointerEvent) => {
    // `closest` also finds the button when the press lands on the icon inside it.
    if (event.button !== 0 || (event.target as Element).closest(CONTROLS)) return;
    // Counts from the place and the pointer at the time of the press, so steps do not add up
    // errors. A window at x 100, pressed at 250 and now pointed at 270, stands at 120.
    const placeAt = ({ clientX, clientY }: { clientX: number; clientY: number }) => ({
      x: shown.x + clientX - event.clientX,
      y: shown.y + clientY - event.clientY,
    });
    const end = (at: globalThis.PointerEvent) => {
      const { x, y } = placeAt(at);
      setMoved(null);
      // Only the end of a move is held to the page: a window dragged to x -30 is shown there until
      // it is let go, and is then reported at 0.
      onSizeChange({ ...containerInfo, translateX: Math.max(0, x), translateY: Math.max(0, y) });
    };
    // The last callback only clears `moved`, so the window goes back to the place from the props
    // and the caller hears nothing.
    follow(
      event.pointerId,
      (at) => setMoved(placeAt(at)),
      end,
      () => setMoved(null),
    );
  };

  const startResize = (event: PointerEvent) => {
    if (event.button !== 0) return;
    // Keeps the press from starting a selection of text, and from reaching handlers further up.
    event.preventDefault();
    event.stopPropagation();
    // Starts from the place that is seen, as the stored one may be negative.
    const start = { ...containerInfo, translateX: shown.x, translateY: shown.y };
    const least = { width: minWidth, height: minHeight };
    // The whole page shows the corner's cursor.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Each step is worked out from the same `start`, not from the rectangle of the step before.
    const resize = ({ clientX: x, clientY: y }: globalThis.PointerEvent) =>
      onSizeChange(resized(start, { x, y }, pageSize(), least));
    // Nothing is left to do at the end, since the last step has already been told.
    follow(event.pointerId, resize, () => {});
  };

  // The section can take the focus by a click, though not by the Tab key, so keys pressed after a
  // click on plain text pass through its `onKeyDown`. Those meant for blocks are stopped there,
  // before handlers of elements further up, while the browser still copies or deletes as usual.
  // The smallest size gives way on a page that is smaller still.
  return (
    <section
      aria-label={title}
      className={classNames(
        styles.window,
        themeMode === "dark" ? styles.dark : styles.light,
        props.isSeeThrough && styles.seeThrough,
      )}
      dir={direction}
      hidden={props.isHidden}
      inert={props.isSeeThrough}
      tabIndex={-1}
      onKeyDown={(event) => isForBlocks(event) && event.stopPropagation()}
      style={{
        width: containerInfo.width,
        height: containerInfo.height,
        minWidth: `min(${minWidth}px, 100vw)`,
        minHeight: `min(${minHeight}px, 100vh)`,
        borderRadius,
        transform: `translate(${shown.x}px, ${shown.y}px)`,
      }}
    >
      <header
        className={classNames(styles.titleBar, "pq-kelvraagent-drag-handle")}
        data-expansion-id={id}
        onPointerDown={startMove}
      >
        <strong className={styles.title}>{title}</strong>
        {onMinimize && (
          <button type="button" title={msg("window.minimize")} aria-label={msg("window.minimize")} onClick={onMinimize}>
            <Icon drawing={minimize} />
          </button>
        )}
        {onClose && (
          <button type="button" title={msg("window.close")} aria-label={msg("window.close")} onClick={onClose}>
            <Icon drawing={close} />
          </button>
        )}
      </header>
      <div className={styles.content}>{props.children}</div>
      <div
        aria-hidden
        className={classNames(styles.corner, "pq-kelvraagent-resize-handle")}
        onPointerDown={startResize}
      />
    </section>
  );
}
