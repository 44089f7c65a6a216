import { clamp } from "../../util/numbers.ts";
import type { VirtualMachine } from "../../vm.ts";
import { GamepadLib } from "./gamepad-lib.ts";
import { hintsOfProject } from "./project-hints.ts";
import { StageCursor } from "./stage-cursor.ts";

/** Less than what projects notice, in stage units. */
const INSIDE = 0.01;

/** Plays the project with controllers: for it, they are keyboard and mouse. */
export class GamepadInput {
  readonly lib = new GamepadLib();
  /** For the page to lay over the stage. */
  readonly cursor = new StageCursor();
  /** Where the cursor is, in stage units. */
  private position = { x: 0, y: 0 };
  private canvasSize: { width: number; height: number };

  constructor(
    private readonly vm: VirtualMachine,
    canvas: HTMLCanvasElement,
  ) {
    const { lib } = this;
    const { runtime } = vm;
    lib.getUserHints = () => hintsOfProject(vm);
    runtime.on("PROJECT_LOADED", () => lib.resetControls());
    this.setBounds();
    runtime.on("STAGE_SIZE_CHANGED", () => this.setBounds());
    // Asking the canvas for its size in each frame would cost time.
    this.canvasSize = { width: runtime.stageWidth, height: runtime.stageHeight };
    new ResizeObserver(([entry]) => {
      this.canvasSize = entry!.contentRect;
    }).observe(canvas);

    const listen = <Detail>(type: string, act: (detail: Detail) => void) =>
      lib.addEventListener(type, (event) => act((event as CustomEvent<Detail>).detail));
    listen("keydown", (key: string) => this.post("keyboard", { key, isDown: true }));
    listen("keyup", (key: string) => this.post("keyboard", { key, isDown: false }));
    listen("mousedown", (button: number) => this.postMouse({ isDown: true, button }));
    listen("mouseup", (button: number) => this.postMouse({ isDown: false, button }));
    listen("mousemove", (position: { x: number; y: number }) => {
      this.position = position;
      this.postMouse();
    });
  }

  /** Switched off, it lets go of everything that is held. */
  setActive(isActive: boolean): void {
    this.lib.setActive(isActive);
    if (!isActive) this.cursor.hide();
  }

  private setBounds(): void {
    const { stageHeight, stageWidth } = this.vm.runtime;
    const [maxX, maxY] = [stageWidth / 2, stageHeight / 2];
    Object.assign(this.lib.virtualCursor, { minX: -maxX, maxX, minY: -maxY, maxY });
    const { x, y } = this.position;
    this.position = { x: clamp(x, -maxX, maxX), y: clamp(y, -maxY, maxY) };
    this.cursor.place(this.position.x + maxX, maxY - this.position.y);
  }

  private post(device: "keyboard" | "mouse", data: { isDown?: boolean; [name: string]: unknown }): void {
    // A press while the project stands still is no longer wanted when it goes on. A release is.
    if (data.isDown === false || this.vm.runtime._steppingInterval !== null) this.vm.postIOData(device, data);
  }

  private postMouse(press: { isDown?: boolean; button?: number } = {}): void {
    const { stageHeight, stageWidth } = this.vm.runtime;
    const { height, width } = this.canvasSize;
    const [x, y] = [this.position.x + stageWidth / 2, stageHeight / 2 - this.position.y];
    this.cursor.show(x, y);
    if (press.isDown !== undefined) this.cursor.setPressed(press.isDown);
    // The very edge is outside already, where nothing can be clicked.
    const scale = (value: number, side: number, size: number) => (Math.min(value, side - INSIDE) * size) / side;
    const place = { x: scale(x, stageWidth, width), y: scale(y, stageHeight, height) };
    this.post("mouse", { ...place, canvasWidth: width, canvasHeight: height, ...press });
  }
}
