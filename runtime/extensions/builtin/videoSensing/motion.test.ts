/*
 * Draws frames with one soft spot, shifts it by a few pixels and checks the amount and direction
 * that measureMotion finds.
 */
import { expect, test } from "vitest";
import { frameHeight, frameWidth, measureMotion } from "./motion.ts";

/** A soft bright spot on grey, as a hand before a wall. */
const frameWithSpot = (centreX: number, centreY: number) =>
  Float32Array.from({ length: frameWidth * frameHeight }, (_, i) => {
    const distance = Math.hypot((i % frameWidth) - centreX, Math.floor(i / frameWidth) - centreY);
    // The spot is 240 at its centre and about 126 at a distance of 12 pixels. Its soft edge gives
    // slopes from which a direction can be told.
    return 60 + 180 * Math.exp(-((distance / 12) ** 2));
  });

test.each([
  ["right", 3, 0, 90],
  ["left", -3, 0, -90],
  ["up", 0, -3, 0],
  ["down", 0, 3, 180],
])("a hand that moves %s is seen going there", (_name, x, y, direction) => {
  const motion = measureMotion(frameWithSpot(48, 36), frameWithSpot(48 + x, 36 + y));
  expect(motion.amount).toBeGreaterThan(10);
  // Measures the difference around the circle, so that -180 and 180 count as equal: (-180 - 180 +
  // 540) % 360 - 180 is 0.
  expect(Math.abs(((motion.direction - direction + 540) % 360) - 180)).toBeLessThan(10);
});

test("nothing moves in equal frames, nor beside the hand", () => {
  const frame = frameWithSpot(20, 20);
  expect(measureMotion(frame, frame).amount).toBe(0);
  // The spot stays over 40 pixels away from this corner, where its light changes far less than the
  // noise allowed.
  const corner = { left: 70, top: 50, right: frameWidth, bottom: frameHeight };
  expect(measureMotion(frame, frameWithSpot(24, 20), corner).amount).toBe(0);
});
