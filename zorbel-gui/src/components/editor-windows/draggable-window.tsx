import leaveFullScreenSvg from "lucide-static/icons/copy.svg?raw";
import fullScreenSvg from "lucide-static/icons/maximize.svg?raw";
import minimizeSvg from "lucide-static/icons/minus.svg?raw";
import closeSvg from "lucide-static/icons/x.svg?raw";
import { type PointerEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { defineMessages, type MessageDescriptor, useIntl } from "react-intl";
import { endShift, shift } from "#block-kit/workspace/shift.ts";
import { isFirstClick } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import type { Point, Size } from "#widgets/geometry.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import type { Edges, Place } from "../../containers/editor-windows/places.ts";
import styles from "./draggable-window.module.css";

const messages = defineMessages({
  minimize: { id: "pq.gui.windowMinimize", defaultMessage: "Minimize", description: "Button of a window" },
  fullScreen: { id: "pq.gui.windowFullScreen", defaultMessage: "Fullscreen", description: "Button of a window" },
  close: { id: "pq.gui.windowClose", defaultMessage: "Close", description: "Button of a window" },
});

const icons = {
  close: greyIcon(closeSvg),
  fullScreen: greyIcon(fullScreenSvg),
  leaveFullScreen: greyIcon(leaveFullScreenSvg),
  minimize: greyIcon(minimizeSvg),
};

/** A hand that only presses moves a little all the same. */
const LEAST_WAY = 3;

interface Props {
  /** Lies over the window and goes along with it. */
  attached?: HTMLElement;
  children?: ReactNode;
  className?: string;
  /** Blocks that are dropped on the window go to this target. */
  dropTargetId?: string;
  /** Stand in the header before its buttons. */
  headerActions?: ReactNode;
  /** So much of the end of the header is covered, in pixels. */
  coveredEnd?: number;
  isActive?: boolean;
  isFullScreen?: boolean;
  /** At the beginning of the desktop, where the button of a folded menu bar lies. */
  isInCorner?: boolean;
  /** The one that it has while it is not in full screen. */
  ownSize: Size;
  place: Place;
  title: string;
  windowId: string;
  zIndex: number;
  /** Where the window goes when the pointer has moved these edges so far from that place. */
  follow: (start: Place, edges: Edges, by: Point) => Place;
  /** Called for each press inside, before the content hears of it, but not for the buttons of the header. */
  onActivate: () => void;
  onClose?: () => void;
  onFullScreenToggle?: () => void;
  onMinimize?: () => void;
  /** The user has moved or sized the window. */
  onPlace: (place: Place) => void;
}

const nothing = () => {};

/** A window inside the editor: dragged by its header, sized at its right and lower edge. */
export function DraggableWindow(props: Props) {
  const { className, isActive, isFullScreen, place, title, windowId, zIndex } = props;
  const { onActivate, onClose, onFullScreenToggle, onMinimize } = props;
  const intl = useIntl();
  const element = useRef<HTMLElement>(null);
  const followPointer = usePointerFollower();
  const letGo = useRef(nothing);
  // What lies over the window outlives it, and must not stay where a drag has left it.
  useLayoutEffect(() => () => letGo.current(), []);

  /** Dragged out of full screen, the window has its own size again and stays in the hand. */
  const ownPlaceUnder = ({ clientX }: PointerEvent, frame: HTMLElement): Place => {
    const { left, width } = frame.getBoundingClientRect();
    const held = (clientX - left) / width;
    return { ...props.ownSize, x: Math.round(place.x + held * (place.width - props.ownSize.width)), y: place.y };
  };

  /** Nothing is drawn anew until the gesture ends: the element alone moves. */
  const startGesture = (press: PointerEvent, edges: Edges) => {
    if (press.button !== 0 || !press.isPrimary || (press.target as Element).closest("button")) return;
    const frame = element.current!;
    const parts = props.attached ? [frame, props.attached] : [frame];
    const sizes = parts.map(({ offsetHeight, offsetWidth }) => ({ width: offsetWidth, height: offsetHeight }));
    const before = parts.map(({ style: { height, width } }) => ({ height, width }));
    letGo.current = () => parts.forEach(endShift);
    const setSize = ({ height, width }: Size) => {
      for (const [i, part] of parts.entries()) {
        part.style.width = `${sizes[i].width + width - place.width}px`;
        part.style.height = `${sizes[i].height + height - place.height}px`;
      }
    };
    const leavesFullScreen = edges === "all" && isFullScreen;
    const start = leavesFullScreen ? ownPlaceUnder(press, frame) : place;
    let now: Place | null = null;
    const end = () => {
      delete frame.dataset.sizing;
      letGo.current();
      // It would hold what all windows showed at that moment.
      letGo.current = nothing;
      // Drawn there before the next frame.
      if (now) props.onPlace(now);
      if (edges !== "all" || leavesFullScreen) window.dispatchEvent(new Event("resize"));
    };
    // Before the first move, which would have to wait until the browser has made a picture of the window.
    if (edges === "all") for (const part of parts) shift(part, 0, 0);
    else {
      frame.dataset.sizing = "";
      // The scripts in it become a picture as well.
      if (props.attached) window.dispatchEvent(new Event("resize"));
    }
    followPointer(
      press.pointerId,
      ({ clientX, clientY }) => {
        const by = { x: clientX - press.clientX, y: clientY - press.clientY };
        if (!now && Math.hypot(by.x, by.y) < LEAST_WAY) return;
        if (!now && leavesFullScreen) {
          setSize(start);
          window.dispatchEvent(new Event("resize"));
        }
        now = props.follow(start, edges, by);
        if (edges === "all") for (const part of parts) shift(part, now.x - place.x, now.y - place.y);
        else setSize(now);
      },
      end,
      () => {
        now = null;
        for (const [i, part] of parts.entries()) Object.assign(part.style, before[i]);
        end();
      },
    );
  };

  const button = (icon: string, message: MessageDescriptor, onClick?: () => void) =>
    onClick && <WindowButton icon={icon} title={intl.formatMessage(message)} onClick={onClick} />;
  return (
    <section
      aria-label={title}
      className={classNames(styles.window, isActive && styles.active, isActive === false && styles.waiting, className)}
      data-in-corner={props.isInCorner || undefined}
      data-block-drop-target-id={props.dropTargetId}
      data-window-id={windowId}
      ref={element}
      onPointerDownCapture={({ target }) => {
        if (!(target as Element).closest("[data-window-buttons]")) onActivate();
      }}
      style={{ left: place.x, top: place.y, width: place.width, height: place.height, zIndex }}
    >
      <header
        className={styles.header}
        style={props.coveredEnd ? { paddingInlineEnd: props.coveredEnd } : undefined}
        onDoubleClick={({ target }) => {
          if (!(target as Element).closest("button")) (onMinimize ?? onFullScreenToggle)?.();
        }}
        onPointerDown={(event) => startGesture(event, "all")}
      >
        <div className={styles.title} dir="auto">
          {title}
        </div>
        <div className={styles.buttons} data-window-buttons="">
          {props.headerActions}
          {button(icons.minimize, messages.minimize, onMinimize)}
          {button(isFullScreen ? icons.leaveFullScreen : icons.fullScreen, messages.fullScreen, onFullScreenToggle)}
          {button(icons.close, messages.close, onClose)}
        </div>
      </header>
      <div className={styles.content}>{props.children}</div>
      <div className={styles.rightEdge} onPointerDown={(event) => startGesture(event, { right: true })} />
      <div className={styles.bottomEdge} onPointerDown={(event) => startGesture(event, { bottom: true })} />
      <div className={styles.corner} onPointerDown={(event) => startGesture(event, { right: true, bottom: true })} />
    </section>
  );
}

interface WindowButtonProps {
  icon: string;
  /** Only for a button that stays pressed. */
  pressed?: boolean;
  title: string;
  onClick: () => void;
}

export function WindowButton({ icon, pressed, title, onClick }: WindowButtonProps) {
  return (
    <button
      aria-label={title}
      aria-pressed={pressed}
      className={classNames(styles.button, pressed && styles.pressed)}
      title={title}
      type="button"
      onClick={(event) => isFirstClick(event) && onClick()}
    >
      <img alt="" draggable={false} src={icon} />
    </button>
  );
}
