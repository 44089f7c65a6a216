/*
 * Adds a dial to the typed number of `FieldNumber`, which calls `showHelper_` when its editor
 * opens without touch. A drag on the dial becomes an angle that goes into the editor as text. The
 * hand, held only while the dial is open, is turned from the field's value at each drawing, so
 * typing moves it too.
 */
import { kit } from "../kit.ts";
import { FieldNumber } from "./field-number.ts";
import { onDrag, openPopup, svg } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldAngle: typeof FieldAngle;
  }
}

const SIZE = 148;
const MIDDLE = SIZE / 2;
const RADIUS = 60;
/** The dial stops at every 15 degrees. */
const STEP = 15;

/** Degrees as directions count them: 0 is up, 90 right, from -179 to 180. */
function angleAt(dx: number, dy: number): number {
  // Swapping the arguments and negating `dy` turns the zero to the top: a pointer straight to the
  // right, (60, 0), gives 90.
  const degrees = (Math.atan2(dx, -dy) * 180) / Math.PI;
  const stepped = Math.round(degrees / STEP) * STEP;
  // Both ends of the circle meet in 180, since -178 rounds to -180. Adding 0 turns the -0 that -3
  // rounds to into plain 0.
  return stepped <= -180 ? 180 : stepped + 0;
}

/** A direction: typed, or set on a dial. */
export class FieldAngle extends FieldNumber {
  private hand: SVGElement | null = null;

  protected override showHelper_(): void {
    const marks = Array.from({ length: 24 }, (_, i) =>
      svg("line", {
        x1: MIDDLE,
        x2: MIDDLE,
        y1: MIDDLE - RADIUS,
        y2: MIDDLE - RADIUS + (i % 6 ? 5 : 9),
        transform: `rotate(${i * STEP} ${MIDDLE} ${MIDDLE})`,
        class: "blocklyAngleMark",
      }),
    );
    this.hand = svg(
      "g",
      { class: "blocklyAngleHand" },
      svg("line", { x1: MIDDLE, y1: MIDDLE, x2: MIDDLE, y2: MIDDLE - RADIUS + 14 }),
      svg("circle", { cx: MIDDLE, cy: MIDDLE - RADIUS + 14, r: 10 }),
    );
    const face = svg("circle", { cx: MIDDLE, cy: MIDDLE, r: RADIUS, class: "blocklyAngleFace" });
    const middle = svg("circle", { cx: MIDDLE, cy: MIDDLE, r: 3, class: "blocklyAngleMiddle" });
    const dial = svg(
      "svg",
      { width: SIZE, height: SIZE, class: "blocklyAngleDial" },
      face,
      ...marks,
      this.hand,
      middle,
    );
    onDrag(dial, (event) => {
      const { left, top } = dial.getBoundingClientRect();
      this.setEditorValue_(String(angleAt(event.clientX - left - MIDDLE, event.clientY - top - MIDDLE)));
    });
    this.turnHand();
    openPopup(this, dial, false, () => (this.hand = null));
  }

  protected override render_(): void {
    super.render_();
    this.turnHand();
  }

  private turnHand(): void {
    // Half-typed text such as "-" is no number, so the hand points up.
    this.hand?.setAttribute("transform", `rotate(${Number(this.getValue()) || 0} ${MIDDLE} ${MIDDLE})`);
  }
}

export const makeAngle = (value: unknown) => new kit.FieldAngle(String(value ?? "90"));
