import { mounted } from "#paint-editor/session/session.ts";

/** How long the user rests after a stroke, and the pointer anyway, before the drawing may change under it, in milliseconds. */
const [REST_AFTER_STROKE, REST_OF_POINTER] = [1000, 300];

/** Follows the pointer from its making until `signal` is aborted. */
export class UserAtWork {
  private isPressed = false;
  private lastStroke = Number.NEGATIVE_INFINITY;
  private lastMove = Number.NEGATIVE_INFINITY;

  constructor(signal: AbortSignal) {
    const note = ({ buttons }: PointerEvent) => {
      const now = performance.now();
      if (buttons > 0 || this.isPressed) this.lastStroke = now;
      this.isPressed = buttons > 0;
      this.lastMove = now;
    };
    for (const type of ["pointerdown", "pointermove", "pointerup"] as const) {
      window.addEventListener(type, note, { capture: true, passive: true, signal });
    }
  }

  /** Whether the user is drawing or writing at this moment, has just done so or may be about to. */
  get isBusy(): boolean {
    const now = performance.now();
    const isWriting = Boolean(mounted.session?.state.textEditTarget);
    const isResting = now - this.lastStroke >= REST_AFTER_STROKE && now - this.lastMove >= REST_OF_POINTER;
    return this.isPressed || isWriting || !isResting;
  }
}
