import type { RuntimeHost } from "../model/host.ts";
import type { Target } from "../model/target.ts";
import { clamp } from "../util/numbers.ts";

export interface MouseData {
  /** Displayed pixels from the canvas's top-left corner. */
  x?: number;
  y?: number;
  canvasWidth?: number;
  canvasHeight?: number;
  isDown?: boolean;
  button?: number;
  /** On release: the press moved a sprite, so it is no click. */
  wasDragged?: boolean;
}

export class Mouse {
  /** Stage units. */
  _zorbelX = 0;
  _zorbelY = 0;
  /** A project uses the secondary button, so the stage shows no menu for it. */
  usesRightClickDown = false;
  private readonly buttons = new Set<number>();
  private clientX = 0;
  private clientY = 0;
  /** Sprites that are dragged are clicked when the press ends without a drag. */
  private clickOnRelease: Target | null = null;

  constructor(
    private readonly host: RuntimeHost,
    private readonly onClick: (target: Target) => void,
  ) {}

  postData({ x, y, canvasWidth = 0, canvasHeight = 0, isDown, button = 0, wasDragged }: MouseData): void {
    const { stageWidth, stageHeight } = this.host;
    if (typeof x === "number" && canvasWidth > 0) {
      this.clientX = x;
      this._zorbelX = Math.round(clamp((x / canvasWidth - 0.5) * stageWidth, -stageWidth / 2, stageWidth / 2));
    }
    if (typeof y === "number" && canvasHeight > 0) {
      this.clientY = y;
      this._zorbelY = Math.round(clamp((0.5 - y / canvasHeight) * stageHeight, -stageHeight / 2, stageHeight / 2));
    }
    if (typeof isDown !== "boolean") return;
    const wasDown = this.buttons.has(button);
    if (isDown) this.buttons.add(button);
    else this.buttons.delete(button);
    if (wasDown === isDown || button !== 0) return;
    if (isDown) {
      const target = this.pickTarget(x, y, canvasWidth, canvasHeight);
      if (target?.draggable) this.clickOnRelease = target;
      else if (target) this.onClick(target);
      return;
    }
    const target = this.clickOnRelease;
    this.clickOnRelease = null;
    if (target && !wasDragged && this.host.targets.includes(target)) this.onClick(target);
  }

  /** The sprite under the pointer, else the stage; nothing outside the canvas. */
  private pickTarget(x = -1, y = -1, width = 0, height = 0): Target | undefined {
    if (x < 0 || y < 0 || x >= width || y >= height) return undefined;
    const drawable = this.host.renderer?.pick(x, y) ?? -1;
    const target = drawable < 0 ? undefined : this.host.targets.find((each) => each.drawableID === drawable);
    return target ?? this.host.getTargetForStage();
  }

  /** Displayed pixels. */
  getClientX(): number {
    return this.clientX;
  }

  getClientY(): number {
    return this.clientY;
  }

  getX(): number {
    return this._zorbelX;
  }

  getY(): number {
    return this._zorbelY;
  }

  getIsDown(): boolean {
    return this.buttons.size > 0;
  }

  getButtonIsDown(button: number): boolean {
    if (button === 2) this.usesRightClickDown = true;
    return this.buttons.has(button);
  }
}
