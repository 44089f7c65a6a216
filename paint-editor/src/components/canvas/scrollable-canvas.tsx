import { type ReactNode, useEffect } from "react";
import {
  keepViewInWorkspace,
  pointerClientPosition,
  scrollViewBy,
  updateWorkspaceToFollowView,
  workspaceBounds,
  zoomAroundPoint,
} from "../../canvas/view.ts";
import { computeScrollbars } from "../../geometry/scrollbars.ts";
import { selectableRootItems } from "../../items/walk.ts";
import paper from "../../paper.ts";
import { type PaintSession, useSession } from "../../session/session.ts";
import { redrawSelectionBox } from "../../store/selection.ts";
import { usePaint } from "../../store/use-paint.ts";
import { updateViewBounds } from "../../store/view.ts";
import { ScrollbarFrame } from "./scrollbar-frame.tsx";

/** Height of a line for mice that count in lines. */
const LINE_HEIGHT = 15;
const ZOOM_SPEED = 1 / 500;
/** Canvas units for each pixel that a bar is dragged. */
const BAR_SPEED = 2;

const storeView = (session: PaintSession) => session.dispatch(updateViewBounds(paper.view.matrix));

function endScroll(session: PaintSession): void {
  keepViewInWorkspace();
  updateWorkspaceToFollowView();
  storeView(session);
}

function handleWheel(session: PaintSession, event: WheelEvent): void {
  event.preventDefault();
  const { view } = paper;
  const factor = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1;
  const [dx, dy] = [event.deltaX * factor, event.deltaY * factor];
  const { left, top } = view.element.getBoundingClientRect();
  const point = view.viewToProject(new paper.Point(event.clientX - left, event.clientY - top));
  const isSideways = event.shiftKey && event.deltaX === 0;
  if (event.ctrlKey || event.metaKey) {
    zoomAroundPoint(-dy * ZOOM_SPEED, point);
    storeView(session);
    session.dispatch(redrawSelectionBox());
  } else {
    scrollViewBy((isSideways ? dy : dx) / view.zoom, (isSideways ? 0 : dy) / view.zoom);
    endScroll(session);
  }
  // Other things lie under the pointer now, and what is shown there has to be as thin as before.
  view.element.dispatchEvent(new MouseEvent("mousemove", event));
}

/** Follows the pointer over the whole page until it is let go. `move` gets the way since the press, in pixels. */
function followPointer(event: MouseEvent | TouchEvent, move: (x: number, y: number) => void, end?: () => void): void {
  const start = pointerClientPosition(event);
  const stop = new AbortController();
  const options = { signal: stop.signal, passive: false, capture: true };
  const handleMove = (moved: MouseEvent | TouchEvent) => {
    const { x, y } = pointerClientPosition(moved);
    move(x - start.x, y - start.y);
    moved.preventDefault();
  };
  const handleEnd = (released: Event) => {
    stop.abort();
    end?.();
    released.preventDefault();
  };
  for (const type of ["mousemove", "touchmove"] as const) window.addEventListener(type, handleMove, options);
  for (const type of ["mouseup", "touchend", "touchcancel"] as const) window.addEventListener(type, handleEnd, options);
  // A touch cannot be prevented here any more; the bars' style keeps it from scrolling the page.
  if (event instanceof MouseEvent) event.preventDefault();
}

/** Moves the view's content to where it was at the start, and further by some pixels. */
function dragView(session: PaintSession, { tx, ty }: { tx: number; ty: number }, x: number, y: number): void {
  const { matrix } = paper.view;
  matrix.tx = tx + x;
  matrix.ty = ty + y;
  endScroll(session);
}

/** The middle button moves the paper. */
function handleMiddlePress(session: PaintSession, canvas: HTMLCanvasElement, event: MouseEvent): void {
  if (event.button !== 1) return;
  const start = paper.view.matrix.clone();
  const { cursor } = canvas.style;
  canvas.style.cursor = "move";
  followPointer(
    event,
    (x, y) => {
      dragView(session, start, x, y);
      canvas.style.cursor = "move";
    },
    () => {
      canvas.style.cursor = cursor;
    },
  );
}

interface Props {
  /** Null until it is in the page. */
  canvas: HTMLCanvasElement | null;
  className?: string;
  hideScrollbars: boolean;
  children: ReactNode;
}

const contentBounds = (): paper.Rectangle | null =>
  selectableRootItems().reduce<paper.Rectangle | null>((all, { bounds }) => all?.unite(bounds) ?? bounds, null);

/** The frame around the drawing surface: scrolls and zooms it. */
export function ScrollableCanvas({ canvas, className, hideScrollbars, children }: Props) {
  const session = useSession();
  usePaint((paint) => paint.viewBounds);
  useEffect(() => {
    if (!canvas) return;
    const stop = new AbortController();
    const { signal } = stop;
    // Also over the text that is being written, which lies above it.
    const frame = canvas.parentElement!;
    frame.addEventListener("wheel", (event) => handleWheel(session, event), { signal, passive: false });
    canvas.addEventListener("mousedown", (event) => handleMiddlePress(session, canvas, event), { signal });
    return () => stop.abort();
  }, [canvas, session]);

  const bars = paper.project?.view
    ? computeScrollbars(paper.view.bounds, contentBounds(), workspaceBounds())
    : { horizontal: { length: 0, start: 0 }, vertical: { length: 0, start: 0 } };
  const pressBar = (isVertical: boolean) => (event: React.MouseEvent | React.TouchEvent) => {
    const start = paper.view.matrix.clone();
    const factor = -paper.view.zoom * BAR_SPEED;
    followPointer(event.nativeEvent, (x, y) =>
      dragView(session, start, isVertical ? 0 : x * factor, isVertical ? y * factor : 0),
    );
  };
  return (
    <ScrollbarFrame
      className={className}
      hideScrollbars={hideScrollbars}
      onHorizontalPress={pressBar(false)}
      onVerticalPress={pressBar(true)}
      {...bars}
    >
      {children}
    </ScrollbarFrame>
  );
}
