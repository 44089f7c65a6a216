/*
 * Lays a horizontal and a vertical scrollbar over the frame of its children. It keeps no state and
 * does no scrolling: the place of each bar comes in through the props, and a mouse or touch press
 * goes back out to the handler of that direction.
 */
import type { ReactNode } from "react";
import type { Scrollbar } from "../../geometry/scrollbars.ts";
import styles from "./scrollable-canvas.module.css";

type Press = React.MouseEvent | React.TouchEvent;

interface Props {
  className?: string;
  children: ReactNode;
  hideScrollbars: boolean;
  /**
   * Length and start are percentages of the track: a length of 40 with a start of 30 covers it
   * from 30% to 70%.
   */
  horizontal: Scrollbar;
  vertical: Scrollbar;
  onHorizontalPress(event: Press): void;
  onVerticalPress(event: Press): void;
}

/** Below a bar of full length there is nothing to scroll. */
const isFull = ({ length }: Scrollbar) => Math.abs(length - 100) < 1e-8;

/** The canvas with a bar at its bottom and one at its right. */
export function ScrollbarFrame(props: Props) {
  const { className, children, hideScrollbars, horizontal, vertical, onHorizontalPress, onVerticalPress } = props;
  // The wrappers let presses through to what lies below them, so each bar has to turn pointer
  // events on again for itself.
  const display = (bar: Scrollbar) => ({
    pointerEvents: "auto" as const,
    display: hideScrollbars || isFull(bar) ? "none" : "block",
  });
  return (
    <div className={className}>
      {children}
      <div className={styles.horizontalScrollbarWrapper} style={{ pointerEvents: "none" }}>
        <div
          className={styles.horizontalScrollbarHitbox}
          onMouseDown={onHorizontalPress}
          onTouchStart={onHorizontalPress}
          style={{ width: `${horizontal.length}%`, left: `${horizontal.start}%`, ...display(horizontal) }}
        >
          <div className={styles.horizontalScrollbar} />
        </div>
      </div>
      <div className={styles.verticalScrollbarWrapper} style={{ pointerEvents: "none" }}>
        <div
          className={styles.verticalScrollbarHitbox}
          onMouseDown={onVerticalPress}
          onTouchStart={onVerticalPress}
          style={{ height: `${vertical.length}%`, top: `${vertical.start}%`, ...display(vertical) }}
        >
          <div className={styles.verticalScrollbar} />
        </div>
      </div>
    </div>
  );
}
