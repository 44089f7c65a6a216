/*
 * Drags handles of drawn shapes with the real mouse and keyboard and compares the corners that
 * result. Keys are pressed and let go in the middle of a drag, since skewing and scaling have to
 * take over from each other without leaving a remainder. The last part repeats a drag with the
 * add-on turned off.
 */
import { expect, test } from "vitest";
import { openDrawing } from "../../testing/open-drawing.ts";

test("Ctrl slants the selection by its sides, and leaves a straight line whole", async () => {
  const { change, corners, draw, errors, move, page, place } = await openDrawing({ "paint-skew": {} });
  /** Draws a shape through these points, selects it and takes hold of a handle. */
  const hold = async (points: [number, number][], x: number, y: number) => {
    await draw(points);
    await page.mouse.click(...(await place(300, 200)));
    await page.mouse.click(...(await place(points[0]![0] + 30, points[0]![1])));
    await move(x, y);
    await page.mouse.down();
  };
  const box: [number, number][] = [
    [400, 300],
    [500, 300],
    [500, 400],
    [400, 400],
  ];

  await hold(box, 450, 300);
  await page.keyboard.down("Control");
  // Only the 20 units along the top edge count, not the 10 upwards: 20 / 100 slants by 0.2, and
  // the bottom edge stays.
  await move(470, 290);
  expect(await corners()).toEqual([
    [420, 300],
    [520, 300],
    [500, 400],
    [400, 400],
  ]);
  await page.keyboard.down("Alt");
  // Alt doubles the slant to 0.4 and turns it about the middle, so over half the height each edge
  // moves 20, in opposite directions.
  await move(470, 280);
  const slanted = [
    [420, 300],
    [520, 300],
    [480, 400],
    [380, 400],
  ];
  expect(await corners()).toEqual(slanted);
  // Without the key the same drag scales, with the edge under the pointer.
  await page.keyboard.up("Control");
  await page.keyboard.up("Alt");
  // From the bottom edge at 400 up to 250 makes the height 150, which is a factor of 1.5.
  await move(470, 250);
  const scaled = [
    [400, 250],
    [500, 250],
    [500, 400],
    [400, 400],
  ];
  expect(await corners()).toEqual(scaled);
  // Goes through scaling from the center and skewing, and must still end in the same box as the
  // plain drag.
  await page.keyboard.down("Alt");
  await move(470, 260);
  await page.keyboard.down("Control");
  await move(470, 280);
  await page.keyboard.up("Alt");
  await page.keyboard.up("Control");
  await move(470, 250);
  expect(await corners()).toEqual(scaled);
  await page.mouse.up();

  await hold(box, 500, 350);
  await page.keyboard.down("Control");
  // On a side edge the 30 units downwards count, and those to the right do not.
  await move(530, 380);
  await page.mouse.up();
  await page.keyboard.up("Control");
  const slantedAside = [
    [400, 300],
    [500, 330],
    [500, 430],
    [400, 400],
  ];
  expect(await corners()).toEqual(slantedAside);
  await page.keyboard.press("Control+z");
  await expect.poll(corners).not.toEqual(slantedAside);

  // A straight line has no side that could slide.
  await hold(box.slice(0, 2), 450, 300);
  await page.keyboard.down("Control");
  await move(480, 320);
  await page.mouse.up();
  await page.keyboard.up("Control");
  expect(await corners()).toEqual([
    [430, 320],
    [530, 320],
  ]);

  await change("paint-skew", { enabled: false });
  await hold(box, 450, 300);
  await page.keyboard.down("Control");
  // Control no longer matters here, so the box is scaled as it was above.
  await move(470, 250);
  await page.mouse.up();
  await page.keyboard.up("Control");
  expect(await corners()).toEqual(scaled);
  expect(errors).toEqual([]);
});
