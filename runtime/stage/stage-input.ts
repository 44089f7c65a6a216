import type { Renderer } from "../renderer/index.ts";
import type { VirtualMachine } from "../vm.ts";
import type { Point } from "./geometry.ts";
import { isInside, SpriteDrag } from "./sprite-drag.ts";

/** A press held this long begins a drag, in milliseconds. */
const HOLD_TIME = 400;
/** So does one that moves further than this, in displayed pixels. */
const DRAG_DISTANCE = 3;

export interface StageInputHost {
  /** Where dragged sprites are drawn; null while sprites themselves follow the pointer. */
  getDragCanvas(): HTMLCanvasElement | null;
  isColorPicking(): boolean;
  onColorChosen(point: Point): void;
  onDragChange(isDragging: boolean): void;
  /** The pointer shows another point while a colour is picked; null beside the picture. */
  onPickPoint(point: Point | null): void;
}

interface Press {
  at: Point;
  holdTimer: number;
  /** What is dragged, once that was asked. A sprite that comes by later is not picked up. */
  drawableId?: number;
}

/** How the buttons 0, 1, 2 and so on stand in `buttons` of a mouse event. */
const BUTTON_BITS = [1, 4, 2, 8, 16];

const isTouch = (event: MouseEvent | TouchEvent): event is TouchEvent => "changedTouches" in event;

/** What the pointer does on the stage: it goes to the project, drags sprites and picks colours. */
export class StageInput {
  readonly #vm: VirtualMachine;
  readonly #renderer: Renderer;
  readonly #host: StageInputHost;
  #rect: DOMRect;
  #press: Press | null = null;
  /** The finger that counts while several touch the stage. */
  #finger: number | null = null;
  #drag: SpriteDrag | null = null;
  /** Mouse buttons that went down here and have not come up yet. */
  readonly #held = new Set<number>();
  /** The last click picked a colour, and so did a double click that began with it. */
  hasPickedColor = false;

  constructor(vm: VirtualMachine, renderer: Renderer, host: StageInputHost) {
    this.#vm = vm;
    this.#renderer = renderer;
    this.#host = host;
    this.#rect = this.updateRect();
  }

  get isDragging(): boolean {
    return this.#drag !== null;
  }

  /** Where the canvas is on screen now. */
  readonly updateRect = (): DOMRect => {
    this.#rect = this.#renderer.canvas.getBoundingClientRect();
    return this.#rect;
  };

  /** Listens until the returned function is called, which also ends a drag. */
  attachMouseEvents(): () => void {
    const { canvas } = this.#renderer;
    const listening = new AbortController();
    const { signal } = listening;
    // Touches are cancelled here, so that listener must not be a passive one.
    canvas.addEventListener("mousedown", this.#onMouseDown, { signal });
    canvas.addEventListener("touchstart", this.#onMouseDown, { signal, passive: false });
    canvas.addEventListener("wheel", this.#onWheel, { signal, passive: true });
    canvas.addEventListener("contextmenu", this.#onContextMenu, { signal });
    document.addEventListener("mousemove", this.#onMouseMove, { signal });
    // A drawing that another finger goes on with keeps touches to itself.
    document.addEventListener("touchmove", this.#onMouseMove, { signal, capture: true });
    document.addEventListener("mouseup", this.#onMouseUp, { signal });
    document.addEventListener("touchend", this.#onMouseUp, { signal, capture: true });
    document.addEventListener("touchcancel", this.#onMouseUp, { signal, capture: true });
    window.addEventListener("resize", this.updateRect, { signal });
    window.addEventListener("scroll", this.updateRect, { signal });
    return () => {
      listening.abort();
      this.#endPress();
      this.#onStopDrag(null);
    };
  }

  /** The pointer in displayed pixels of the canvas. */
  pointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const { left, top } = this.updateRect();
    return { x: clientX - left, y: clientY - top };
  }

  /** The same for an event; null when it is about another finger than the one that counts. */
  #read(event: MouseEvent | TouchEvent): Point | null {
    if (!isTouch(event)) return this.pointOf(event);
    const touch = [...event.changedTouches].find(({ identifier }) => identifier === this.#finger);
    return touch ? this.pointOf(touch) : null;
  }

  #post(point: Point, more: { isDown?: boolean; button?: number; wasDragged?: boolean } = {}): void {
    const { width, height } = this.#rect;
    this.#vm.postIOData("mouse", { ...point, canvasWidth: width, canvasHeight: height, ...more });
  }

  readonly #onMouseDown = (event: MouseEvent | TouchEvent): void => {
    if (isTouch(event)) {
      // Neither scrolling nor the mouse events that browsers make of touches.
      event.preventDefault();
      (document.activeElement as HTMLElement | null)?.blur?.();
      this.#finger ??= event.changedTouches[0].identifier;
    }
    const point = this.#read(event);
    if (!point) return;
    const isColorPicking = this.#host.isColorPicking();
    this.hasPickedColor = isColorPicking || (this.hasPickedColor && event.detail > 1);
    if (isColorPicking) {
      this.#host.onPickPoint(point);
      return;
    }
    const button = isTouch(event) ? undefined : event.button;
    if (!button) {
      this.#endPress();
      this.#press = { at: point, holdTimer: window.setTimeout(this.#onStartDrag, HOLD_TIME) };
    }
    if (button !== undefined) this.#held.add(button);
    this.#post(point, { isDown: true, button });
  };

  readonly #onMouseMove = (event: MouseEvent | TouchEvent): void => {
    const point = this.#read(event);
    if (!point) return;
    if (!isTouch(event)) {
      // A menu or a dialog that opened meanwhile keeps the release to itself.
      for (const button of this.#held) if ((event.buttons & BUTTON_BITS[button]) === 0) this.#release(point, button);
    }
    if (this.#host.isColorPicking()) this.#host.onPickPoint(this.#isOnPicture(point) ? point : null);
    if (this.#press) {
      const { x, y } = this.#press.at;
      if (Math.hypot(point.x - x, point.y - y) > DRAG_DISTANCE) this.#onStartDrag();
    }
    this.#drag?.move(point, this.#rect);
    this.#post(point);
  };

  readonly #onMouseUp = (event: MouseEvent | TouchEvent): void => {
    const point = this.#read(event);
    if (!point) return;
    if (isTouch(event)) this.#finger = null;
    this.#release(point, isTouch(event) ? undefined : event.button);
    // A finger that the system takes away has chosen nothing yet.
    const isChosen = event.type !== "touchcancel" && this.#host.isColorPicking() && this.#isOnPicture(point);
    if (isChosen) this.#host.onColorChosen(point);
  };

  /** A window or a popover can lie above the stage, and nobody sees what is below it. */
  #isOnPicture(point: Point): boolean {
    const { left, top } = this.#rect;
    const seen = document.elementFromPoint(left + point.x, top + point.y);
    return isInside(point, this.#rect) && this.#renderer.canvas.offsetParent!.contains(seen);
  }

  #release(point: Point, button: number | undefined): void {
    const wasDragged = this.isDragging;
    if (button !== undefined) this.#held.delete(button);
    this.#endPress();
    this.#onStopDrag(point);
    this.#post(point, { isDown: false, button, wasDragged });
  }

  readonly #onWheel = ({ deltaX, deltaY }: WheelEvent): void => {
    this.#vm.postIOData("mouseWheel", { deltaX, deltaY });
  };

  readonly #onContextMenu = (event: MouseEvent): void => {
    if (this.#vm.runtime.ioDevices.mouse.usesRightClickDown) event.preventDefault();
  };

  /**
   * Always from the place of the press, wherever the pointer is by now. Tried again at each move, since some projects
   * let a sprite be dragged only when it is clicked.
   */
  readonly #onStartDrag = (): void => {
    const press = this.#press;
    if (!press || this.#drag) return;
    window.clearTimeout(press.holdTimer);
    press.drawableId ??= this.#renderer.pick(press.at.x, press.at.y);
    this.#drag = SpriteDrag.begin({
      vm: this.#vm,
      renderer: this.#renderer,
      dragCanvas: this.#host.getDragCanvas(),
      drawableId: press.drawableId,
      from: press.at,
      canvasSize: this.#rect,
    });
    if (this.#drag) this.#host.onDragChange(true);
  };

  #endPress(): void {
    window.clearTimeout(this.#press?.holdTimer);
    this.#press = null;
  }

  #onStopDrag(at: Point | null): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#drag = null;
    drag.end(at, this.#rect);
    this.#host.onDragChange(false);
  }
}
