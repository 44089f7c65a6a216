/*
 * Shows a button for each minimised window, which brings the window back on a click and can be
 * dragged elsewhere. `iconPlace` works out where the icons of the fixed windows first appear; a
 * position the user has dragged one to is stored under the window's id and goes before that.
 * Whatever the source, the position is held within the desktop when it is drawn. A press becomes
 * either a drag or a click, and a ref carries that decision from the pointer handler to the click
 * handler.
 */
import { type PointerEvent, useRef, useState } from "react";
import { type MessageDescriptor, useIntl } from "react-intl";
import { isByPointer, isFirstClick } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import { clamp, type Point, type Size } from "#widgets/geometry.ts";
import type { ImageSource } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { type FixedWindow, type Places, STAGE } from "../../containers/editor-windows/places.ts";
import { isPoint } from "../../containers/editor-windows/stored-windows.ts";
import { WindowStateManager } from "../../containers/editor-windows/window-states.ts";
import styles from "./minimized-window-bar.module.css";

const restoreMessage: MessageDescriptor = {
  id: "pq.gui.windowRestore",
  defaultMessage: "Restore {title}",
  description: "Shows a window again",
};

/**
 * In pixels, like the other measures here. With a step of 40, two neighbours have a gap of 8
 * between them.
 */
const ICON_SIZE = 32;
/** From one icon to the next. */
const ICON_STEP = 40;
/**
 * Kept free at the left, right and lower edges.
 */
const MARGIN = 18;
/** That of the windows at the upper edge, whose icons appear where their buttons were. */
const TOP_MARGIN = 8;
/** The pointer moves this far before a press becomes a drag. */
const DRAG_DISTANCE = 4;

const onDesktop = ({ x, y }: Point, { height, width }: Size): Point => ({
  x: clamp(x, MARGIN, width - ICON_SIZE - MARGIN),
  y: clamp(y, TOP_MARGIN, height - ICON_SIZE - MARGIN),
});

/** Where a window's icon appears: at its button, and beside that of the stage where both lie in one place. */
export function iconPlace(id: FixedWindow, places: Places, desktop: Size, isRtl: boolean): Point {
  // Both corners are held within the desktop before they are compared, since two windows that lie
  // apart may still have their icons pushed to the same edge.
  const [icon, stage] = [id, STAGE].map((each) => {
    const { width, x, y } = places[each];
    return onDesktop({ x: isRtl ? x : x + width - ICON_SIZE, y }, desktop);
  });
  // The squares overlap only when they are closer than one icon in both directions. Exactly 32
  // apart they touch, and nothing moves.
  const isCovered = Math.abs(icon.x - stage.x) < ICON_SIZE && Math.abs(icon.y - stage.y) < ICON_SIZE;
  // Compared with itself the stage always counts as covered, so its id is checked first and its
  // icon stays.
  if (id === STAGE || !isCovered) return icon;
  return { x: stage.x + (isRtl ? ICON_STEP : -ICON_STEP), y: stage.y };
}

export interface MinimizedWindow {
  /** Where its button was: the icon appears there until the user moves it. */
  button: Point;
  icon: ImageSource;
  title: string;
  windowId: string;
  onRestore: () => void;
}

interface Props {
  desktop: Size;
  windows: readonly MinimizedWindow[];
}

/** An icon for each window that is out of the way. */
export function MinimizedWindowBar({ desktop, windows }: Props) {
  return (
    <div className={styles.bar}>
      {windows.map((window) => (
        <MinimizedWindowIcon {...window} desktop={desktop} key={window.windowId} />
      ))}
    </div>
  );
}

function MinimizedWindowIcon(props: MinimizedWindow & { desktop: Size }) {
  const { button, desktop, icon, title, windowId, onRestore } = props;
  const intl = useIntl();
  const id = `minimized-${windowId}`;
  // Read once, when the icon appears. What is stored may be absent or have another form, so it is
  // checked before use.
  const [chosen, setChosen] = useState(() => {
    const { position } = WindowStateManager.getWindowState(id);
    return isPoint(position) ? position : button;
  });
  const [isDragging, setIsDragging] = useState(false);
  // A ref, since the click handler has to see the value at once and nothing drawn depends on it.
  const wasDragged = useRef(false);
  const followPointer = usePointerFollower();
  // `chosen` itself is left as it is. An icon at x 950 on a desktop 1000 wide is drawn at 550 when
  // the width shrinks to 600, and at 950 again when the room comes back.
  const position = onDesktop(chosen, desktop);

  const handlePointerDown = (press: PointerEvent) => {
    if (press.button !== 0 || !press.isPrimary) return;
    // Without this, a drag would also swallow the click of the next press.
    wasDragged.current = false;
    // Stays null until the press has become a drag, and afterwards holds the last position for
    // saving.
    let now: Point | null = null;
    followPointer(
      press.pointerId,
      ({ clientX, clientY }) => {
        const by = { x: clientX - press.clientX, y: clientY - press.clientY };
        // A move by (2, 3) is about 3.6 long and still a click; (3, 3) is about 4.2 and starts the
        // drag. Once started, it goes on even when the pointer returns to its beginning.
        if (!now && Math.hypot(by.x, by.y) < DRAG_DISTANCE) return;
        // `position` is the one from the render in which the press happened, so the whole way is
        // added to a fixed start and no rounding or clamping adds up.
        now = onDesktop({ x: position.x + by.x, y: position.y + by.y }, desktop);
        setChosen(now);
        setIsDragging(true);
      },
      () => {
        // A press without a drag saves nothing and leaves the click to restore the window.
        if (!now) return;
        wasDragged.current = true;
        setIsDragging(false);
        WindowStateManager.saveWindowState(id, { position: now });
      },
    );
  };

  const label = intl.formatMessage(restoreMessage, { title });
  // A drag that ends over the button is followed by a click, which must not restore the window.
  // The flag remains set after that, so it counts only for clicks that `isByPointer` accepts, and
  // the keyboard still works.
  return (
    <button
      aria-label={label}
      className={classNames(styles.icon, isDragging && styles.dragging)}
      data-minimized-id={windowId}
      style={{ left: position.x, top: position.y }}
      title={label}
      type="button"
      onClick={(event) => isFirstClick(event) && !(wasDragged.current && isByPointer(event)) && onRestore()}
      onPointerDown={handlePointerDown}
    >
      <ThemedImage draggable={false} src={icon} />
    </button>
  );
}
