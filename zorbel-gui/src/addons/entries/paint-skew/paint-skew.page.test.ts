import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("Ctrl slants the selection by its sides, and leaves a straight line whole", async () => {
  const { change, dispatch, editor, errors, page, part } = await openEditor({ "paint-skew": {} });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  await canvas.waitFor();
  await expect
    .poll(() => editor.evaluate(({ hooks }) => hooks.paint.scope()!.project.activeLayer.children.length))
    .toBeGreaterThan(0);

  /** Where a point of the drawing is on the page. */
  const place = async (x: number, y: number): Promise<[number, number]> => {
    const box = (await canvas.boundingBox())!;
    const at = await editor.evaluate(
      ({ hooks }, point) => {
        const { Point, view } = hooks.paint.scope()!;
        const shown = view.projectToView(new Point(point));
        return [shown.x, shown.y];
      },
      [x, y],
    );
    return [box.x + at[0]!, box.y + at[1]!];
  };
  const move = async (x: number, y: number) => page.mouse.move(...(await place(x, y)), { steps: 3 });
  /** The corners of the shape, to the nearest five, since the pointer moves in whole pixels. */
  const corners = () =>
    editor.evaluate(({ hooks }) => {
      const find = hooks.paint.scope()!.project.getItem({ name: "probe" }) as paper.Path;
      return find.segments.map(({ point }) => [5 * Math.round(point.x / 5), 5 * Math.round(point.y / 5)]);
    });
  /** Draws a shape through these points, selects it and takes hold of a handle. */
  const hold = async (points: number[][], x: number, y: number) => {
    await editor.evaluate(({ hooks }, segments) => {
      const { Path, project } = hooks.paint.scope()!;
      project.activeLayer.removeChildren();
      const style = { fillColor: "#4c97ff", strokeColor: "#000000", strokeWidth: 4 };
      project.activeLayer.addChild(new Path({ segments, closed: segments.length > 2, name: "probe", ...style }));
    }, points);
    await page.mouse.click(...(await place(300, 200)));
    await page.mouse.click(...(await place(points[0]![0]! + 30, points[0]![1]!)));
    await move(x, y);
    await page.mouse.down();
  };
  const box = [
    [400, 300],
    [500, 300],
    [500, 400],
    [400, 400],
  ];

  await hold(box, 450, 300);
  await page.keyboard.down("Control");
  await move(470, 290);
  expect(await corners()).toEqual([
    [420, 300],
    [520, 300],
    [500, 400],
    [400, 400],
  ]);
  await page.keyboard.down("Alt");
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
  await move(470, 250);
  const scaled = [
    [400, 250],
    [500, 250],
    [500, 400],
    [400, 400],
  ];
  expect(await corners()).toEqual(scaled);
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

  const line = box.slice(0, 2);
  await hold(line, 450, 300);
  await page.keyboard.down("Control");
  await move(480, 320);
  await page.mouse.up();
  await page.keyboard.up("Control");
  expect(await corners()).toEqual(line);

  await change("paint-skew", { enabled: false });
  await hold(box, 450, 300);
  await page.keyboard.down("Control");
  await move(470, 250);
  await page.mouse.up();
  await page.keyboard.up("Control");
  expect(await corners()).toEqual(scaled);
  expect(errors).toEqual([]);
});
