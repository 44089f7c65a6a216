/*
 * Tests snapping in the running paint editor: the first test drags shapes and compares their
 * corners and the guides shown, the second works the buttons and the panel. Moves and scalings are
 * tried at two zooms, because the threshold is in pixels of the screen while the corners are in
 * units of the drawing. The skewing add-on runs along in the first test, as both can take hold of
 * the same drag.
 */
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
      // A line has no extent across its direction, so its bounds tell which way it runs; a dot has
      // some both ways.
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
  // Leads the middle of the box to (485, 350), which is 5 and 10 units from the page's center at
  // (480, 360). No guide is counted, since for the selection's own center the cross changes color
  // instead of a dot being drawn.
  await drag([150, 150], [150, 150], [485, 350]);
  const inCenter = box(430, 310, 530, 410);
  expect([await corners(1), await guides()]).toEqual([inCenter, ""]);
  await page.keyboard.down("Shift");
  // This is 10 units away in both directions, near enough to snap, so it is Shift that keeps the
  // box from the center.
  await move(490, 350);
  expect(await corners(1)).not.toEqual(inCenter);
  await page.keyboard.up("Shift");
  // Each row holds where the pointer goes, where the middle of the box ends up and which guide
  // shows. In turn these are the left side of the other shape, its upright midline, its center,
  // the bottom of the page, and a place with nothing near.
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
  // The right side is led to 592 and jumps the last 8 units to the other shape's left edge at 600.
  await drag([350, 350], [400, 350], [592, 350]);
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 600, 400), "upright"]);
  // As wide as the other one, which wins over the nearer middle of the page.
  await move(485, 350);
  // Each measure is two upright strokes with a level line between them. It is drawn once beside
  // the shape that is 200 wide and once beside the selection.
  const measures = "upright upright level upright upright level";
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 500, 400), measures]);
  // With Control the skewing add-on has the drag in hand, and the guides must not stay behind from
  // the last snap.
  await page.keyboard.down("Control");
  await move(485, 320);
  expect(await guides()).toBe("");
  await page.keyboard.up("Control");
  await move(485, 350);
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 500, 400), measures]);
  // Something else begins where it begins itself: there it would vanish.
  await move(305, 350);
  expect(await corners()).toEqual(box(300, 300, 305, 400));
  await page.mouse.up();
  expect(await guides()).toBe("");
  await draw(box(300, 300, 400, 400), other);
  // The width snaps to 300, a factor of 3, and the height follows it to keep the proportions. So
  // only the upright guide is shown.
  await drag([350, 350], [400, 400], [592, 520]);
  expect([await corners(1), await guides()]).toEqual([box(300, 300, 600, 600), "upright"]);
  await page.mouse.up();

  await zoom(1);
  await draw(box(400, 300, 500, 400), other);
  // At this zoom the reach is ten units, and 12 in each direction is too far. The next step, 7 and
  // 6 away, snaps.
  await drag([450, 350], [450, 350], [492, 348]);
  expect(await corners(1)).toEqual(box(442, 298, 542, 398));
  await move(487, 354);
  expect(await corners(1)).toEqual(inCenter);
  await page.mouse.up();
  await change("paint-snap", { enabled: false });
  // The same pointer position snapped just before. With the add-on off the box stays 7 and 6 units
  // from the center.
  await drag([480, 360], [480, 360], [487, 354]);
  expect([await corners(1), await guides()]).toEqual([box(437, 304, 537, 404), ""]);
  await page.mouse.up();
  expect(errors).toEqual([]);
});

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the buttons beside the zoom say what snaps, %j",
  async (look) => {
    // The threshold is more than the panel's own limit of 50. It has to be shown as it is, and "+"
    // must leave it alone.
    const addons = { "paint-snap": { pageAxes: false, pageEdges: false, threshold: 70 } };
    const { change, dispatch, errors, page } = await openDrawing(addons, look);
    const [toggle, opener] = ["Toggle Snapping", "Snap Settings"].map((name) => page.getByRole("button", { name }));
    const panel = page.locator(".za-paint-snap-settings");
    const line = (name: string) => panel.getByRole("group", { name, exact: true });
    const isOn = () => toggle.getAttribute("aria-pressed");
    const set = (name: string, state: "On" | "Off") => line(name).getByRole("button", { name: state }).click();
    expect(await isOn()).toBe("true");

    await opener.click();
    const distance = line("Snapping distance").getByRole("spinbutton");
    expect(await distance.inputValue()).toBe("70");
    await line("Snapping distance").getByRole("button", { name: "+" }).click();
    expect(await distance.inputValue()).toBe("70");
    await distance.fill("2");
    await distance.press("Enter");
    expect(await distance.inputValue()).toBe("4");
    await distance.fill("");
    await distance.press("Tab");
    expect(await distance.inputValue()).toBe("4");

    const objects = ["Centers of objects", "Midlines of objects", "Edges of objects"];
    // With the two settings above, these four are all that was left to snap to. The button still
    // says "on" until the panel closes.
    for (const name of ["Center of the page", ...objects]) await set(name, "Off");
    expect(await isOn()).toBe("true");
    await page.mouse.click(5, 300);
    await panel.waitFor({ state: "hidden" });
    expect(await isOn()).toBe("false");
    // Switching on with no target chosen brings back the center of the page.
    await toggle.click();
    await opener.click();
    const center = line("Center of the page").getByRole("button", { name: "On" });
    expect([await isOn(), await center.getAttribute("aria-pressed")]).toEqual(["true", "true"]);
    await page.keyboard.press("Escape");
    await panel.waitFor({ state: "hidden" });

    // The paint editor is made anew, and the buttons come back as they were.
    await toggle.click();
    for (const activeTabIndex of [0, 1]) await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
    await toggle.waitFor();
    expect(await isOn()).toBe("false");
    await change("paint-snap", { enabled: false });
    await toggle.waitFor({ state: "hidden" });
    // Snapping was switched off before the add-on was disabled, but enabling it again switches it
    // on.
    await change("paint-snap", { enabled: true });
    await toggle.waitFor();
    expect(await isOn()).toBe("true");
    expect(errors).toEqual([]);
  },
);
