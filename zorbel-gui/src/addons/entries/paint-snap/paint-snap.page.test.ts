import { expect, test } from "vitest";
import { openDrawing } from "../../testing/open-drawing.ts";

type Position = [x: number, y: number];

const box = (left: number, top: number, right: number, bottom: number): Position[] => [
  [left, top],
  [right, top],
  [right, bottom],
  [left, bottom],
];

test("what is moved or scaled jumps to the page and to other shapes, and guides show why", async () => {
  const { change, corners, draw, editor, errors, move, page, place } = await openDrawing({
    "paint-snap": {},
    "paint-skew": {},
  });
  const guides = () =>
    editor.evaluate(({ hooks }) => {
      const found = hooks.paint.scope()!.project.getItems({ data: { zaPaintSnapGuide: true } });
      const kinds = found.map(({ bounds: { width, height } }) =>
        width < 1 ? "upright" : height < 1 ? "level" : "dot",
      );
      return kinds.join(" ");
    });
  const zoom = (factor: number) =>
    editor.evaluate(({ hooks }, wanted) => {
      const { view } = hooks.paint.scope()!;
      view.zoom = wanted;
      view.center = hooks.paint.helpers!.artBoardCenter;
    }, factor);
  /** Selects the first shape, takes hold of it there, or of a handle, and drags it. */
  const drag = async (inside: Position, from: Position, to: Position) => {
    await page.mouse.click(...(await place(20, 20)));
    await page.mouse.click(...(await place(...inside)));
    await move(...from);
    await page.mouse.down();
    await move(...to);
  };
  const other = box(600, 500, 800, 560);

  // At this zoom the ten pixels within which things snap are twenty units.
  await zoom(0.5);
  await draw(box(100, 100, 200, 200), other);
  await drag([150, 150], [150, 150], [485, 350]);
  const inCenter = box(430, 310, 530, 410);
  expect([await corners(1), await guides()]).toEqual([inCenter, ""]);
  await page.keyboard.down("Shift");
  await move(490, 350);
  expect(await corners(1)).not.toEqual(inCenter);
  await page.keyboard.up("Shift");
  for (const [to, center, guide] of [
    // The end of an edge, though the top edge is nearer.
    [[610, 485], [600, 500], "upright"],
    [[705, 200], [700, 200], "upright"],
    [[708, 522], [700, 530], ""],
    [[200, 705], [200, 720], "level"],
    [[200, 300], [200, 300], ""],
  ] as [Position, Position, string][]) {
    await move(...to);
    const [x, y] = center;
    expect([await corners(1), await guides()]).toEqual([box(x - 50, y - 50, x + 50, y + 50), guide]);
  }
  await page.mouse.up();

  await draw(box(300, 300, 400, 400), other, box(300, 600, 700, 640));
  await drag([350, 350], [400, 350], [592, 350]);
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 600, 400), "upright"]);
  // As wide as the other one, which wins over the nearer middle of the page.
  await move(485, 350);
  const measures = "upright upright level upright upright level";
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 500, 400), measures]);
  // Something else begins where it begins itself: there it would vanish.
  await move(305, 350);
  expect(await corners()).toEqual(box(300, 300, 305, 400));
  await page.mouse.up();
  expect(await guides()).toBe("");
  await draw(box(300, 300, 400, 400), other);
  await drag([350, 350], [400, 400], [592, 520]);
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 600, 600), "upright"]);
  await page.mouse.up();

  await zoom(1);
  await draw(box(400, 300, 500, 400), other);
  await drag([450, 350], [450, 350], [492, 348]);
  expect(await corners(1)).toEqual(box(442, 298, 542, 398));
  await move(487, 354);
  expect(await corners(1)).toEqual(inCenter);
  await page.mouse.up();
  await change("paint-snap", { enabled: false });
  await drag([480, 360], [480, 360], [487, 354]);
  expect([await corners(1), await guides()]).toEqual([box(437, 304, 537, 404), ""]);
  await page.mouse.up();
  expect(errors).toEqual([]);
});
