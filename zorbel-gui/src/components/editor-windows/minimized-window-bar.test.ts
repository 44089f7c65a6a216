/*
 * Checks where the icons of the stage and the sprites appear on a desktop of 1000 × 800, apart and
 * overlapping, and in both writing directions.
 */
import { expect, it } from "vitest";
import { SPRITES, STAGE } from "../../containers/editor-windows/places.ts";
import { iconPlace } from "./minimized-window-bar.tsx";

it.each([
  { isRtl: false, spritesY: 400, icons: [450, 450] },
  { isRtl: false, spritesY: 20, icons: [450, 410] },
  { isRtl: true, spritesY: 20, icons: [100, 140] },
])("shows both icons of stage and sprites at $icons", ({ isRtl, spritesY, icons }) => {
  // Left to right, the icon ends at the window's right edge: 100 + 382 − 32 = 450. With the stage
  // at y 10 and the sprites at y 20 the icons would overlap, so the second moves by 40, to 410, or
  // to 140 from the left edge at 100.
  const place = { x: 100, width: 382, height: 300 };
  const places = { [STAGE]: { ...place, y: 10 }, [SPRITES]: { ...place, y: spritesY } };
  const found = ([STAGE, SPRITES] as const).map((id) => iconPlace(id, places, { width: 1000, height: 800 }, isRtl).x);
  expect(found).toEqual(icons);
});
