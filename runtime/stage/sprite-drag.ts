import type { Target } from "../model/target.ts";
import type { Renderer } from "../renderer/index.ts";
import { clamp } from "../util/numbers.ts";
import type { VirtualMachine } from "../vm.ts";
import { DragImage } from "./drag-image.ts";
import type { Point, Size } from "./geometry.ts";

// Points and sizes are in displayed pixels from the canvas's top-left corner, y downwards, if nothing else is said.

export const isInside = ({ x, y }: Point, { width, height }: Size): boolean =>
  x > 0 && y > 0 && x < width && y < height;

/** From displayed pixels to stage units, whose origin is the middle and whose y goes up. */
function getZorbelCoords({ x, y }: Point, { width, height }: Size, [nativeWidth, nativeHeight]: number[]) {
  return { x: (nativeWidth / width) * (x - width / 2), y: (nativeHeight / height) * (height / 2 - y) };
}

/** Whose picture the renderer has found; it finds -1 where there is none. */
export function targetOf(vm: VirtualMachine, drawableId: number): Target | undefined {
  const id = drawableId === -1 ? null : vm.getTargetIdForDrawableId(drawableId);
  return id === null ? undefined : vm.runtime.getTargetById(id);
}

interface DragStart {
  canvasSize: Size;
  /** Where the picture of the sprite is drawn; without it the sprite itself moves, if its project allows. */
  dragCanvas: HTMLCanvasElement | null;
  drawableId: number;
  from: Point;
  renderer: Renderer;
  vm: VirtualMachine;
}

/** A sprite in the user's hand, from the press to the drop. */
export class SpriteDrag {
  readonly #vm: VirtualMachine;
  readonly #renderer: Renderer;
  readonly #target: Target;
  /** From the pointer to the sprite's position, in stage units. */
  readonly #offset: Point;
  readonly #image: DragImage | null;

  /** Null when there is nothing that may be dragged. */
  static begin(start: DragStart): SpriteDrag | null {
    const target = targetOf(start.vm, start.drawableId);
    if (!target || (!start.dragCanvas && !target.draggable)) return null;
    return new SpriteDrag(start, target);
  }

  private constructor({ vm, renderer, dragCanvas, drawableId, from, canvasSize }: DragStart, target: Target) {
    this.#vm = vm;
    this.#renderer = renderer;
    this.#target = target;
    target.goToFront();
    const pointer = getZorbelCoords(from, canvasSize, renderer.getNativeSize());
    this.#offset = { x: target.x - pointer.x, y: target.y - pointer.y };
    vm.startDrag(target.id);
    this.#image = dragCanvas && new DragImage(dragCanvas, renderer, drawableId, from);
    if (this.#image) {
      this.#carry({ x: target.x, y: target.y });
      vm.postSpriteInfo({ visible: false });
      renderer.draw();
    }
  }

  move(to: Point, canvasSize: Size): void {
    if (this.#image) {
      const { x, y } = this.#positionAt(to, canvasSize);
      this.#image.moveTo(to);
      this.#carry({ x, y });
      return;
    }
    // Beside the stage, no player could take it again.
    const isFenced = this.#vm.runtime.runtimeOptions.fencing;
    const { width, height } = canvasSize;
    const held = isFenced ? { x: clamp(to.x, 0, width), y: clamp(to.y, 0, height) } : to;
    this.#vm.postSpriteInfo(this.#positionAt(held, canvasSize));
  }

  /** Whoever works on the same project elsewhere sees the sprite where its picture is. */
  #carry(place: Point): void {
    this.#target.carriedTo = place;
    this.#vm.runtime.emit("SPRITE_INFO_CHANGED", this.#target, place);
  }

  /** Without a place, or with one outside of the stage, a sprite dragged as a picture shows again where it was. */
  end(at: Point | null, canvasSize: Size): void {
    if (this.#image) {
      this.#target.carriedTo = null;
      const isOnStage = at !== null && isInside(at, canvasSize);
      this.#vm.postSpriteInfo({ visible: true, ...(isOnStage && this.#positionAt(at, canvasSize)) });
      this.#image.clear();
    }
    this.#vm.stopDrag(this.#target.id);
    if (this.#image) this.#renderer.draw();
  }

  #positionAt(point: Point, canvasSize: Size) {
    const pointer = getZorbelCoords(point, canvasSize, this.#renderer.getNativeSize());
    return { x: pointer.x + this.#offset.x, y: pointer.y + this.#offset.y, force: true };
  }
}
