import type { Target } from "../model/target.ts";
import { clamp } from "../util/numbers.ts";
import type { Timer } from "../util/timer.ts";
import type { Runtime } from "./runtime.ts";

export interface Bubble {
  kind: "say" | "think";
  text: string;
  /** Ends the bubble, also when its script was stopped meanwhile. */
  timer: Timer | null;
  milliseconds: number;
  skin: number;
  drawable: number;
  tail: "left" | "right";
}

const LONGEST_TEXT = 330;

/** Speech and thought bubbles; they follow their sprites. */
export class Bubbles {
  private readonly shown = new Map<Target, Bubble>();

  constructor(private readonly runtime: Runtime) {
    runtime.on("TARGET_VISUAL_CHANGE", (target) => {
      if (this.shown.size > 0) this.place(target);
    });
    runtime.on("targetWasRemoved", (target) => this.remove(target));
    runtime.on("PROJECT_STOP_ALL", () => this.clear());
  }

  get(target: Target): Bubble | undefined {
    return this.shown.get(target);
  }

  /** The empty text takes the bubble away. */
  say(target: Target, kind: "say" | "think", text: string, timer: Timer | null = null, milliseconds = 0): void {
    const shortened = text.slice(0, LONGEST_TEXT);
    this.runtime.emit("SAY", target, kind, text);
    if (shortened === "") {
      this.remove(target);
      return;
    }
    const old = this.shown.get(target);
    const bubble: Bubble = old ?? { kind, text, timer, milliseconds, skin: -1, drawable: -1, tail: "left" };
    Object.assign(bubble, { kind, text: shortened, timer, milliseconds });
    this.shown.set(target, bubble);
    this.draw(bubble);
    this.place(target);
  }

  private draw(bubble: Bubble): void {
    const { renderer } = this.runtime;
    if (!renderer) return;
    const { kind, text, tail } = bubble;
    if (bubble.skin < 0) {
      bubble.skin = renderer.createBubbleSkin({ kind, text, tail });
      bubble.drawable = renderer.createDrawable("bubble");
      renderer.updateDrawable(bubble.drawable, { skinId: bubble.skin });
    } else renderer.updateBubbleSkin(bubble.skin, { kind, text, tail });
  }

  /** For another renderer, which has none of them yet. They find their places with their sprites. */
  drawAnew(): void {
    for (const bubble of this.shown.values()) {
      bubble.skin = -1;
      this.draw(bubble);
    }
  }

  remove(target: Target): void {
    const bubble = this.shown.get(target);
    if (!bubble) return;
    this.shown.delete(target);
    if (bubble.skin >= 0) {
      this.runtime.renderer?.removeDrawable(bubble.drawable);
      this.runtime.renderer?.removeSkin(bubble.skin);
      this.runtime.requestRedraw();
    }
  }

  clear(): void {
    for (const target of [...this.shown.keys()]) this.remove(target);
  }

  /** Some will go by themselves. */
  get areTimed(): boolean {
    for (const { timer } of this.shown.values()) if (timer) return true;
    return false;
  }

  /** Once per step: bubbles whose time is up go. */
  step(): void {
    for (const [target, { timer, milliseconds }] of this.shown) {
      if (timer && timer.timeElapsed() >= milliseconds) this.remove(target);
    }
  }

  /** After a pause: also bubbles whose scripts were stopped show as long as they should. */
  moveTimers(milliseconds: number, alreadyMoved: ReadonlySet<Timer>): void {
    for (const { timer } of this.shown.values()) {
      if (timer && !alreadyMoved.has(timer)) timer.startTime += milliseconds;
    }
  }

  /** Beside the sprite's upper right corner, else the upper left, and always on the stage. */
  private place(target: Target): void {
    const bubble = this.shown.get(target);
    const { renderer, stageWidth, stageHeight } = this.runtime;
    if (!bubble || !renderer || bubble.skin < 0 || target.drawableID === null) return;
    const [width, height] = renderer.getSkinSize(bubble.skin);
    const right = stageWidth / 2;
    const top = stageHeight / 2;
    const bounds = target.isStage ? { left: 0, right: 0, top: 0, bottom: 0 } : renderer.getBounds(target.drawableID);
    // The bubble changes sides only when it no longer fits, or it would flicker.
    const fitsRight = bounds.right + width <= right;
    const fitsLeft = bounds.left - width >= -right;
    const tail =
      bubble.tail === "left" ? (fitsRight || !fitsLeft ? "left" : "right") : fitsLeft || !fitsRight ? "right" : "left";
    if (tail !== bubble.tail) {
      bubble.tail = tail;
      this.draw(bubble);
    }
    const centre = tail === "left" ? bounds.right + width / 2 : bounds.left - width / 2;
    renderer.updateDrawable(bubble.drawable, {
      position: [
        clamp(centre, width / 2 - right, right - width / 2),
        Math.min(bounds.top + height / 2, top - height / 2),
      ],
      visible: target.visible,
    });
    this.runtime.requestRedraw();
  }
}
