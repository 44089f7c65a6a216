import type { Point } from "#widgets/geometry.ts";

interface Options {
  onDrag?: (current: Point, start: Point) => void;
  /** After every release, also when nothing was dragged. The system may have taken the finger away. */
  onDragEnd?: (isTaken: boolean) => void;
  /** A touch that leads further away from the horizontal than this scrolls; in degrees. */
  touchDragAngle?: number;
  /** Whether the list scrolls sideways. Then the angle counts from the vertical. */
  isRow?: () => boolean;
  /** Pixels before a movement is one. */
  distanceThreshold?: number;
}

type Press = MouseEvent | TouchEvent;
const isTouch = (event: Press): event is TouchEvent => "changedTouches" in event;
type State =
  typeof DragRecognizer.STATE_UNIDENTIFIED | typeof DragRecognizer.STATE_SCROLL | typeof DragRecognizer.STATE_DRAG;

/** Tells dragging from scrolling and clicking, for mouse and touch. */
export class DragRecognizer {
  static readonly STATE_UNIDENTIFIED = "unidentified";
  static readonly STATE_SCROLL = "scroll";
  static readonly STATE_DRAG = "drag";

  private readonly options: Required<Options>;
  private _initialOffset: Point | null = null;
  private _gestureState: State = DragRecognizer.STATE_UNIDENTIFIED;
  /** The one that presses. Others may lie on the screen, and come and go. */
  private finger: number | undefined;

  constructor(options: Options) {
    this.options = {
      onDrag() {},
      onDragEnd() {},
      touchDragAngle: 70,
      isRow: () => false,
      distanceThreshold: 3,
      ...options,
    };
  }

  /** A press on what can be dragged. */
  start(event: Press): void {
    if ("button" in event && event.button !== 0) return;
    this.reset();
    if (isTouch(event)) this.finger = event.changedTouches[0]!.identifier;
    this._initialOffset = this.pointOf(event);
    window.addEventListener("mousemove", this._handleMove);
    // Not passive: a drag keeps the page from scrolling.
    window.addEventListener("touchmove", this._handleMove, { passive: false, capture: true });
    for (const type of ["mouseup", "touchend", "touchcancel"]) window.addEventListener(type, this._handleEnd, true);
  }

  gestureInProgress(): boolean {
    return this._gestureState !== DragRecognizer.STATE_UNIDENTIFIED;
  }

  reset(): void {
    this._initialOffset = null;
    this._gestureState = DragRecognizer.STATE_UNIDENTIFIED;
    window.removeEventListener("mousemove", this._handleMove);
    window.removeEventListener("touchmove", this._handleMove, true);
    for (const type of ["mouseup", "touchend", "touchcancel"]) window.removeEventListener(type, this._handleEnd, true);
  }

  /** Null when the event is about another finger. */
  private pointOf(event: Press): Point | null {
    const pointer = isTouch(event)
      ? [...event.changedTouches].find(({ identifier }) => identifier === this.finger)
      : event;
    return pointer ? { x: pointer.clientX, y: pointer.clientY } : null;
  }

  private readonly _handleMove = (event: Press): void => {
    const start = this._initialOffset!;
    const current = this.pointOf(event);
    if (!current) return;
    if (this._gestureState === DragRecognizer.STATE_UNIDENTIFIED)
      this._gestureState = this.classify(event, current.x - start.x, current.y - start.y);
    if (this._gestureState !== DragRecognizer.STATE_DRAG) return;
    event.preventDefault();
    this.options.onDrag(current, start);
  };

  private classify({ type }: Press, dx: number, dy: number): State {
    const { distanceThreshold, isRow, touchDragAngle } = this.options;
    if (Math.hypot(dx, dy) < distanceThreshold) return DragRecognizer.STATE_UNIDENTIFIED;
    const [along, across] = isRow() ? [dx, dy] : [dy, dx];
    const angle = (Math.atan2(Math.abs(along), Math.abs(across)) * 180) / Math.PI;
    const isScroll = type === "touchmove" && angle > touchDragAngle;
    return isScroll ? DragRecognizer.STATE_SCROLL : DragRecognizer.STATE_DRAG;
  }

  private readonly _handleEnd = (event: Event): void => {
    if (!this.pointOf(event as Press)) return;
    this.reset();
    this.options.onDragEnd(event.type === "touchcancel");
  };
}
