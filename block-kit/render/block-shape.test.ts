/*
 * Applies several shapes to the geometry, checks selected measures and path texts, then goes back
 * to the plain shape.
 */
import { expect, test } from "vitest";
import { setBlockShape } from "./block-shape.ts";
import { defaultGeometry } from "./geometry.ts";

/** In per cent: padding, corners, notches. */
test.each([
  [70, 300, 0, { CORNER_RADIUS: 12, NOTCH_HEIGHT: 0, MIN_BLOCK_Y: 33.6, FIELD_WIDTH: 16.8 }],
  [200, 100, 100, { FIELD_WIDTH: 64, NOTCH_START_PADDING: 12 }],
  [100, 0, 0, { TOP_LEFT_CORNER: "A 0,0 0 0,1 0,0", TOP_RIGHT_CORNER_DEFINE_HAT: "a 20,20 0 0,1 20,20 v 4" }],
  [
    70,
    150,
    75,
    {
      NOTCH_PATH_LEFT:
        "c 2,0 3,0.75 4,1.5 l 2.1,2.1 c 1,0.75 2,1.5 4,1.5 h 4.8 c 2,0 3,-0.75 4,-1.5 l 2.1,-2.1 c 1,-0.75 2,-1.5 4,-1.5",
      INPUT_SHAPE_ROUND: "M 11.2,0 h 11.2 a 11.2 11.2 0 0 1 0 22.4 h -11.2 a 11.2 11.2 0 0 1 0 -22.4 z",
    },
  ],
])("padding %s, corners %s, notches %s", (padding, corners, notches, expected) => {
  // setBlockShape writes into its argument, so a copy keeps the defaults intact for the last
  // comparison.
  const geometry = structuredClone(defaultGeometry);
  expect(setBlockShape(geometry, { padding, corners, notches })).toBe(true);
  for (const [name, value] of Object.entries(expected)) {
    const found = geometry[name as keyof typeof geometry];
    // Products such as 12 * 4 * 0.7 = 33.6 may carry floating-point traces, while path texts are
    // rounded and compare exactly.
    if (typeof value === "number") expect(found, name).toBeCloseTo(value);
    else expect(found, name).toBe(value);
  }
  // The same shape again changes no measure, so the answer is false.
  expect(setBlockShape(geometry, { padding, corners, notches })).toBe(false);
  setBlockShape(geometry, { padding: 100, corners: 100, notches: 100 });
  expect(geometry).toEqual(defaultGeometry);
});
