/*
 * Drives the editor in a browser page with keys and the mouse, then compares the drawing, the
 * store and the number of undo steps with what is expected. One page serves all tests; before each
 * of them the select tool is chosen and an empty costume opened, while whatever else a test
 * changes in the page carries over to the next. Places are given in canvas units, on a stage of
 * 960 by 720.
 */
import type { Page } from "playwright-core";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { doubleClick, drag, openPaintPage, toPage } from "../../testing/paint-page.ts";

let page: Page;
beforeAll(async () => {
  page = await openPaintPage();
});

/**
 * Counts up so that no two costumes get the same id, also when a test opens its own after the
 * empty one.
 */
let costumes = 0;
/** Opens a costume that fills the stage, drawn in canvas units. */
async function open(content: string): Promise<void> {
  // The size is half the view box, so one unit of it is two canvas units, and the rotation centre
  // of 240, 180 is the middle of the stage.
  const image = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360" viewBox="0 0 960 720">${content}</svg>`;
  const costume = { image, imageId: `costume ${costumes++}`, rotationCenterX: 240, rotationCenterY: 180 };
  await page.evaluate((shown) => paintPage.show(shown), costume);
  await page.evaluate(() => paintPage.whenOpen());
  // Distances in pixels of the screen depend on the zoom. At the 0.5 used here, 20 pixels are 40
  // canvas units, which the test that turns items counts on.
  await page.getByAltText("Zoom Reset").click();
}
beforeEach(async () => {
  // The tool is changed before the costume, so that the one left over from the last test is put
  // away first.
  await page.keyboard.press("s");
  await open("");
});

/**
 * Changes the store directly, for settings such as colours and the brush size, without going
 * through the controls of the page.
 */
const dispatch = (type: string, values: object) =>
  page.evaluate((action) => paintPage.store.dispatch(action as never), { type: `zorbel-paint/${type}`, ...values });

/** The items from the bottom, each with its place rounded to tens, and the number of undo steps taken. */
const drawing = () =>
  page.evaluate(() => {
    // Edits that are still waiting to be recorded are finished first, or the number of steps could
    // come out too low.
    paintPage.session.edits.finish();
    const { children } = paintPage.helpers.paintingLayer();
    const items = children.map(({ bounds, fillColor }) => {
      // Rounding hides small deviations: a left edge at 98.6 or at 103 reads 100 in both cases.
      const place = [bounds.x, bounds.y, bounds.width, bounds.height].map((value) => Math.round(value / 10) * 10);
      return `${fillColor?.toCSS(true) ?? "none"} ${place.join(" ")}`;
    });
    // The first entry of the stack is the costume as it was opened, so one entry means no steps.
    // Undone steps stay on the stack and are still counted.
    return { items, steps: paintPage.paint.undo.stack.length - 1 };
  });

// A brush 20 wide reaches 10 past each end, so the stroke from 100 to 300 spans 90 to 310. The
// second red stroke crosses both others and spans the same range vertically, which makes the
// joined shape 220 by 220. It takes the lower place of the first red one, so blue stays on top.
test("strokes of one colour that touch become one shape, below what lay between them", async () => {
  await page.keyboard.press("b");
  await dispatch("brush-mode/CHANGE_BRUSH_SIZE", { brushSize: 20 });
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  await drag(page, [100, 200], [300, 200]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#0000ff" });
  await drag(page, [100, 250], [300, 250]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  await drag(page, [200, 100], [200, 300]);
  expect(await drawing()).toEqual({ items: ["#ff0000 90 90 220 220", "#0000ff 90 240 220 20"], steps: 3 });
});

// The clip shows only the square from 500, 300 to 600, 400 of the red one below it. The click of
// the fill tool at 450, 500 lies in the red square but outside the clip.
test("what is hidden or clipped away is neither joined, erased nor filled", async () => {
  const clipped = '<clipPath id="c"><path d="M500 300h100v100h-100z"/></clipPath><g clip-path="url(#c)">';
  await open(
    `<path fill="red" visibility="hidden" d="M100 100h200v200h-200z"/>${clipped}<path fill="red" d="M400 300h300v300h-300z"/></g>`,
  );
  const before = await drawing();
  await page.keyboard.press("e");
  await drag(page, [200, 50], [200, 350]);
  await page.keyboard.press("f");
  await drag(page, [450, 500]);
  expect(await drawing()).toEqual(before);
  await page.keyboard.press("b");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  await drag(page, [200, 50], [200, 350]);
  // The two items from before and the new stroke: it has the colour of the hidden square and
  // crosses it, yet does not merge with it.
  expect((await drawing()).items).toHaveLength(3);
});

// The colour is partly transparent. Strokes join only if their colours are equal, so if redo
// altered the colour even slightly, the crossing stroke would remain a second item.
test("a colour stays the same when a stroke comes back by redo", async () => {
  await page.keyboard.press("b");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#123456a1" });
  await drag(page, [100, 200], [300, 200]);
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+Shift+z");
  await drag(page, [200, 100], [200, 300]);
  expect((await drawing()).items).toHaveLength(1);
});

test("a click on a handle is no edit", async () => {
  await page.keyboard.press("r");
  await drag(page, [100, 100], [300, 200]);
  // One handle at a corner and one in the middle of the lower side of the rectangle that was just
  // drawn.
  for (const handle of [
    [300, 200],
    [200, 200],
  ] as const) {
    // A hand that trembles moves the pointer by less than a pixel.
    await drag(page, [...handle], [...handle]);
    // The one step is the rectangle itself.
    expect((await drawing()).steps).toBe(1);
  }
  await drag(page, [300, 200], [400, 250]);
  expect((await drawing()).steps).toBe(2);
});

test("the cursor shows where a handle can be pulled, also at the ends of a straight line", async () => {
  await open('<rect x="100" y="100" width="200" height="200"/><path d="M400 500h300" stroke="black"/>');
  // Rests the pointer on each point in turn and strings together the cursors that the store holds.
  const cursorsAt = async (...points: [x: number, y: number][]) => {
    const cursors: string[] = [];
    for (const point of points) {
      const { x, y } = await toPage(page, ...point);
      await page.mouse.move(x, y);
      cursors.push(await page.evaluate(() => paintPage.paint.cursor));
    }
    return cursors.join(" ");
  };
  await drag(page, [150, 150]);
  // Upper left corner, upper side, upper right corner and right side of the square.
  expect(await cursorsAt([100, 100], [200, 100], [300, 100], [300, 200])).toBe(
    "nwse-resize ns-resize nesw-resize ew-resize",
  );
  await drag(page, [450, 500]);
  expect(await cursorsAt([400, 500], [700, 500])).toBe("ew-resize ew-resize");
  // There it can be moved: it has no height that could be stretched.
  expect(await cursorsAt([550, 500])).toBe("default");
});

// Runs for both the select and the reshape tool, since each has to put the highlight out by
// itself.
test("no highlight stays where keys select and move what the pointer rests on", async () => {
  for (const tool of ["s", "a"]) {
    await open('<rect x="100" y="100" width="200" height="200"/>');
    await page.keyboard.press(tool);
    const { x, y } = await toPage(page, 200, 200);
    // Two moves, so that one of them surely takes place over the square that has just been opened.
    await page.mouse.move(x + 5, y);
    await page.mouse.move(x, y);
    expect(await page.evaluate(() => paintPage.paint.hoveredItemId)).not.toBeNull();
    await page.keyboard.press("Control+a");
    await page.keyboard.press("ArrowRight");
    expect(await page.evaluate(() => paintPage.paint.hoveredItemId)).toBeNull();
  }
});

test("a copy made by a click is an edit, and so is a nudge whose end another tool gets", async () => {
  await open('<rect x="100" y="100" width="200" height="200" fill="red"/>');
  await page.keyboard.down("Alt");
  // A drag with a single point is a click. With Alt held it leaves a copy exactly on top of the
  // original.
  await drag(page, [200, 200]);
  await page.keyboard.up("Alt");
  expect(await drawing()).toMatchObject({ items: { length: 2 }, steps: 1 });
  await page.keyboard.down("Shift");
  await page.keyboard.down("ArrowRight");
  // The brush comes while the arrow key is still down, so the release of the key no longer reaches
  // the tool that began the nudge.
  await page.keyboard.press("b");
  await page.keyboard.up("ArrowRight");
  await page.keyboard.up("Shift");
  // The copy is on top and therefore second. It has moved by about 30 units, the length of a nudge
  // with Shift.
  const [, moved] = (await drawing()).items;
  expect(moved).toBe("#ff0000 130 100 200 200");
  await page.keyboard.press("Control+z");
  // Undo takes back the nudge but not the copy, and the undone step still counts among the two.
  expect(await drawing()).toMatchObject({ items: ["#ff0000 100 100 200 200", "#ff0000 100 100 200 200"], steps: 2 });
});

test("a nudge at the end of the reach is no edit", async () => {
  await open('<rect x="100" y="100" width="100" height="100" fill="red"/>');
  await drag(page, [150, 150]);
  // Forty nudges of about 30 units would be some 1200, more than the stage is wide, so the square
  // has long stopped when the loop ends.
  for (let i = 0; i < 40; i++) await page.keyboard.press("Shift+ArrowLeft");
  const atEnd = await drawing();
  await page.keyboard.press("Shift+ArrowLeft");
  expect(await drawing()).toEqual(atEnd);
});

// The rectangle was selected when its step was recorded. Going back to that step must not select
// it while the brush is in use, nor bring back the earlier fill colour.
test("undo changes neither the brush nor its colour", async () => {
  await page.keyboard.press("r");
  await drag(page, [100, 100], [300, 200]);
  await page.keyboard.press("b");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  await drag(page, [100, 400], [300, 400]);
  await page.keyboard.press("Control+z");
  const state = await page.evaluate(() => [
    paintPage.paint.color.fillColor.primary,
    paintPage.paint.selectedItems.length,
  ]);
  expect(state).toEqual(["#ff0000", 0]);
});

test("quick strokes are all there, and are undone one by one", async () => {
  await page.keyboard.press("b");
  // The strokes run side by side, 100 units apart, so that they do not merge. No pause lies
  // between them, yet each has to become a step of its own.
  for (let i = 0; i < 6; i++) await drag(page, [100 + i * 100, 100], [100 + i * 100, 200]);
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+z");
  // Six strokes less two undone leave four, while the stack keeps all six steps for redo.
  expect(await drawing()).toMatchObject({ items: { length: 4 }, steps: 6 });
});

test("the eraser cuts a rectangle in two, makes holes, and cuts lines", async () => {
  const ring = '<path d="M600 100h200v200h-200z" fill="none" stroke="green" stroke-width="4"/>';
  await open(`<rect x="100" y="100" width="200" height="200" fill="red"/>${ring}`);
  await page.keyboard.press("e");
  await drag(page, [50, 200], [350, 200]);
  // The eraser is 40 wide: along the middle at 200 it takes away 180 to 220 and leaves two pieces
  // 80 high. They are sorted because their order does not matter.
  expect((await drawing()).items.slice(0, 2).sort()).toEqual(["#ff0000 100 100 200 80", "#ff0000 100 220 200 80"]);
  // This one stays inside the upper piece, from about 120 to 160 of its 100 to 180, so it makes a
  // hole and the number of items remains three.
  await drag(page, [150, 140], [250, 140]);
  expect(await drawing()).toMatchObject({ items: { length: 3 }, steps: 2 });
  // Crosses the outline at the top and the bottom and takes out 680 to 720, which leaves two open
  // halves, each 80 wide.
  await drag(page, [700, 50], [700, 350]);
  const { items } = await drawing();
  expect(items.filter((item) => item.startsWith("none")).sort()).toEqual([
    "none 600 100 80 200",
    "none 720 100 80 200",
  ]);
  // Nothing to erase is no edit.
  await drag(page, [500, 500], [600, 500]);
  expect(await drawing()).toEqual({ items, steps: 3 });
});

test("the eraser cuts a piece out when it goes around it", async () => {
  await open('<rect x="100" y="100" width="600" height="500" fill="red"/>');
  await page.keyboard.press("e");
  // The path comes back to where it began, so what lies within it is cut off from the rest.
  await drag(page, [200, 200], [500, 200], [500, 500], [200, 500], [200, 200]);
  // The outer part keeps its full bounds. The inner side of the erased band runs from 220 to 480,
  // which leaves a piece of 260 by 260.
  expect((await drawing()).items.sort()).toEqual(["#ff0000 100 100 600 500", "#ff0000 220 220 260 260"]);
  // Bounds alone would not show the gap, so two points are tested as well: 200 lies in the erased
  // band, 350 in the piece that was cut out.
  const isRed = await page.evaluate(() =>
    [200, 350].map((x) => paintPage.helpers.paintingLayer().children.some((item) => item.contains([x, 350]))),
  );
  expect(isRed).toEqual([false, true]);
});

test("the eraser cuts what is selected and spares the rest", async () => {
  await open(
    '<rect x="100" y="100" width="200" height="200"/><rect x="100" y="400" width="200" height="200" fill="red"/>',
  );
  // The band takes in the black square only; the red one begins at 400.
  await drag(page, [50, 50], [350, 350]);
  await page.keyboard.press("e");
  // Runs through both squares, but only the selected one may be cut.
  await drag(page, [200, 50], [200, 650]);
  expect((await drawing()).items.filter((item) => item.startsWith("#ff0000"))).toEqual(["#ff0000 100 400 200 200"]);
  // Where nothing is, nothing stays selected.
  await drag(page, [500, 500], [600, 500]);
  // Called for its side effect: it finishes the erasing before the selection is read.
  await drawing();
  expect(await page.evaluate(() => paintPage.paint.selectedItems)).toEqual([]);
});

test("the eraser reaches what lies in a selected frame", async () => {
  const inner = '<rect x="300" y="200" width="200" height="100" fill="red"/>';
  await open(`${inner}<rect x="100" y="100" width="600" height="400" fill="none" stroke="green"/>`);
  // The frame has no filling, so the press has to hit its outline. It lies above the red box and
  // is the only thing selected.
  await drag(page, [100, 300]);
  await page.keyboard.press("e");
  await drag(page, [400, 150], [400, 350]);
  // The frame is untouched and the red box in two pieces, although it was not selected.
  expect(await drawing()).toMatchObject({ items: { length: 3 }, steps: 1 });
  // Now there is nothing in its way.
  await drag(page, [200, 400], [600, 400]);
  expect((await drawing()).steps).toBe(1);
});

// Green lies between the other two and is never selected. It has to stay where it is, and second
// in the order, throughout.
test("selected items keep their place among the others when they are moved, scaled and turned", async () => {
  const boxes = ["red", "green", "blue"].map(
    (color, i) => `<rect x="${200 + i * 100}" y="200" width="100" height="100" fill="${color}"/>`,
  );
  await open(boxes.join(""));
  const place = async () => (await drawing()).items;
  // This band touches red only, and the next one, drawn with Shift, adds blue.
  await drag(page, [150, 150], [250, 350]);
  await page.keyboard.down("Shift");
  await drag(page, [420, 150], [450, 350]);
  await page.keyboard.up("Shift");
  // A press on one selected item moves both, here down by 100.
  await drag(page, [250, 250], [250, 350]);
  expect(await place()).toEqual(["#ff0000 200 300 100 100", "#008000 300 200 100 100", "#0000ff 400 300 100 100"]);
  // From the lower right corner, with the proportions kept.
  await drag(page, [500, 400], [800, 500]);
  // The bounds grow from 300 by 100 to 600 by 200. With a factor of 2 from the upper left corner
  // at 200, blue goes from 400 to 600.
  expect(await place()).toEqual(["#ff0000 200 300 200 200", "#008000 300 200 100 100", "#0000ff 600 300 200 200"]);
  await page.keyboard.down("Alt");
  // Alt scales about the middle, at 500. Pulling the right side from 800 to 650 halves the width,
  // so the left side comes in from 200 to 350 as well.
  await drag(page, [800, 400], [650, 400]);
  await page.keyboard.up("Alt");
  expect(await place()).toEqual(["#ff0000 350 300 100 200", "#008000 300 200 100 100", "#0000ff 550 300 100 200"]);
  // The handle that turns hangs 20 pixels of the screen below the bounds.
  await drag(page, [500, 540], [300, 400]);
  // From straight below the middle at 500, 400 to straight left of it is a quarter turn. The
  // middle of red goes from 400, 400 to 500, 300, and its 100 by 200 become 200 by 100.
  expect(await place()).toEqual(["#ff0000 400 250 200 100", "#008000 300 200 100 100", "#0000ff 400 450 200 100"]);
  // One move, two scalings and one turn. Selecting is no step.
  expect((await drawing()).steps).toBe(4);
});

test("shapes are drawn by dragging, and the last one can be moved at once", async () => {
  await page.keyboard.press("r");
  await drag(page, [100, 100], [160, 120]);
  await page.keyboard.down("Alt");
  // With Alt the press marks the middle: the box keeps the size of the drag, 60 by 20, and extends
  // 30 and 10 to each side of 400, 400.
  await drag(page, [400, 400], [460, 420]);
  await page.keyboard.up("Alt");
  await page.keyboard.press("c");
  await page.keyboard.down("Shift");
  // Shift makes both sides as long as the longer one. The drag goes 100 to the left and 50 up, so
  // the circle fills 500 to 600 and 200 to 300.
  await drag(page, [600, 300], [500, 250]);
  await page.keyboard.up("Shift");
  // This press is on the circle, which is still selected, so it is moved by 100 and no new one is
  // drawn.
  await drag(page, [550, 250], [650, 250]);
  // A click draws nothing.
  await drag(page, [800, 600]);
  const { items, steps } = await drawing();
  // The colour and the space behind it take up eight characters, which are cut off.
  expect(items.map((item) => item.slice(8))).toEqual(["100 100 60 20", "370 390 60 20", "600 200 100 100"]);
  expect(steps).toBe(4);
});

test("lines go on from the ends of others, join them and close", async () => {
  // The number of points of each path, and whether it is closed.
  const lines = () =>
    page.evaluate(() => {
      const paths = paintPage.helpers.paintingLayer().children as unknown as paper.Path[];
      return paths.map((path) => `${path.segments.length}${path.closed ? " closed" : ""}`);
    });
  await page.keyboard.press("l");
  await drag(page, [100, 100], [300, 100]);
  // Starting 3 units beside the end of the first line is near enough to go on from it, so two
  // lines become one path of three points.
  await drag(page, [303, 103], [300, 300]);
  await drag(page, [500, 500], [100, 300]);
  expect(await lines()).toEqual(["3", "2"]);
  // Leads from the end of the first path to the start of the second: three points and two make
  // five, with none doubled where they meet.
  await drag(page, [300, 300], [497, 503]);
  expect(await lines()).toEqual(["5"]);
  // Leads from one end of the path to its other, which closes it without adding a point.
  await drag(page, [100, 300], [103, 103]);
  expect(await lines()).toEqual(["5 closed"]);
  // Neither a click nor a drag that comes back is a line.
  await drag(page, [600, 600]);
  await drag(page, [600, 600], [700, 600], [601, 600]);
  // Five drags drew lines. The two after them add nothing, the second because it ends 1 unit from
  // its start.
  expect((await drawing()).steps).toBe(5);
});

test("the mark at the end of a line is not copied with the drawing", async () => {
  await page.keyboard.press("l");
  await drag(page, [100, 100], [300, 100]);
  const { x, y } = await toPage(page, 302, 102);
  await page.mouse.move(x, y);
  // The pointer rests near the end of the line, so the mark is in the guide layer when the copy is
  // made. Otherwise the test would prove nothing.
  expect(await page.evaluate(() => paintPage.helpers.guideLayer().children.length)).toBe(1);
  await page.keyboard.press("Control+c");
  expect(await page.evaluate(() => paintPage.paint.clipboard.items.length)).toBe(1);
});

test("the fill tool shows a colour before it is given, and fills holes", async () => {
  // A square of 300 with a hole of 100 in its middle. The rest of the hole's path is passed in, to
  // try both directions and one without a closing command.
  const ring = (x: number, hole: string) =>
    `<path fill="blue" fill-rule="evenodd" d="M${x} 100h300v300h-300zM${x + 100} 200${hole}"/>`;
  // Holes run either way, and need not be closed.
  await open(ring(100, "h100v100h-100z") + ring(500, "v100h100v-100"));
  const moveTo = async (x: number, y: number) => {
    const place = await toPage(page, x, y);
    await page.mouse.move(place.x, place.y);
  };
  const colors = async () => (await drawing()).items.map((item) => item.slice(0, 7));
  await page.keyboard.press("f");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  await moveTo(150, 150);
  // Only the pointer has moved so far, and the colour already shows.
  expect(await colors()).toEqual(["#ff0000", "#0000ff"]);
  // What is only shown is not copied.
  await page.keyboard.press("Control+c");
  expect(await colors()).toEqual(["#0000ff", "#0000ff"]);
  await moveTo(250, 250);
  // Over the hole an item of its own appears, between the two rings.
  expect(await colors()).toEqual(["#0000ff", "#ff0000", "#0000ff"]);
  await moveTo(450, 450);
  expect(await colors()).toEqual(["#0000ff", "#0000ff"]);
  await drag(page, [250, 250]);
  // The second hole gets the colour of its ring, so it just disappears instead of becoming an
  // item: the list ends with three items, not four.
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#0000ff" });
  await drag(page, [650, 250]);
  // Puts the fill tool away, so that what is read is what stays without it.
  await page.keyboard.press("s");
  expect(await drawing()).toEqual({
    items: ["#0000ff 100 100 300 300", "#ff0000 200 200 100 100", "#0000ff 500 100 300 300"],
    steps: 2,
  });
});

test("a colour that is only shown goes with the pointer when it leaves the canvas", async () => {
  // The square covers the whole canvas and more, so the pointer cannot get off it without leaving
  // the canvas.
  await open('<rect x="-1000" y="-1000" width="3000" height="3000" fill="blue"/>');
  await page.keyboard.press("f");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  const { x, y } = await toPage(page, 300, 300);
  await page.mouse.move(x, y);
  expect((await drawing()).items[0]).toContain("#ff0000");
  await page.getByLabel("Costume").hover();
  expect((await drawing()).items[0]).toContain("#0000ff");
});

test("reshaping adds, moves and removes points, and pulls their handles", async () => {
  await open('<path d="M100 100h400v400h-400z"/>');
  // Each point of the path as three pairs: its place, the handle towards the point before and the
  // one towards the point after, rounded to tens. A negative zero is printed as plain 0.
  const points = () =>
    page.evaluate(() => {
      const [path] = paintPage.helpers.paintingLayer().children as unknown as paper.Path[];
      return path!.segments.map(({ point, handleIn, handleOut }) =>
        [point, handleIn, handleOut]
          .map(({ x, y }) => `${Math.round(x / 10) * 10},${Math.round(y / 10) * 10}`)
          .join(" "),
      );
    });
  // Longer than a double click takes.
  const pause = () => page.waitForTimeout(300);
  const corners = ["100,100 0,0 0,0", "500,100 0,0 0,0", "500,500 0,0 0,0", "100,500 0,0 0,0"];
  await page.keyboard.press("a");
  // Selects the shape. The next click, on its upper side, adds a point there, and the drag after
  // it lifts that point to 40.
  await drag(page, [300, 300]);
  await pause();
  await drag(page, [300, 100]);
  await pause();
  await drag(page, [300, 100], [300, 40]);
  const added = (await points()).find((point) => point.startsWith("300,40"))!;
  const [, , handleOut] = added.split(" ");
  // Parsing stops at the comma, so this is the horizontal part of the handle. Its length is up to
  // the editor, hence the later steps are reckoned from it.
  const reach = Number.parseInt(handleOut!, 10);
  expect(reach).toBeGreaterThan(20);
  // The other handle turns with the one that is pulled, and keeps its length.
  await drag(page, [300 + reach, 40], [300, 140]);
  // The pulled handle points straight down with a length of 100. The other one turns to point
  // straight up and is still as long as before.
  expect(await points()).toContain(`300,40 0,-${reach} 0,100`);
  await pause();
  // A double click takes the added point away again, and the four corners are left as they were.
  await doubleClick(page, 300, 40);
  expect((await points()).sort()).toEqual(corners.sort());
  // Adding, moving, pulling the handle and removing.
  expect((await drawing()).steps).toBe(4);
});

test("whoever selects a shape at its corner can pull the corner at once", async () => {
  await open('<path d="M100 100h200v200h-200z"/>');
  await page.keyboard.press("a");
  // The last argument is where the second press is dragged to before it is let go.
  await doubleClick(page, 100, 100, false, [50, 60]);
  // Only the upper left corner has moved, while the opposite one stays at 300, 300: that makes 250
  // wide and 240 high.
  expect(await drawing()).toEqual({ items: ["#000000 50 60 250 240"], steps: 1 });
});

test("with Shift, a double click adds all points of a shape to the selected ones", async () => {
  await open('<path d="M100 100h200v200h-200z"/><path d="M400 100h200v200h-200z"/>');
  await page.keyboard.press("a");
  await doubleClick(page, 200, 200);
  // The fourth argument holds Shift.
  await doubleClick(page, 500, 200, true);
  const areSelected = await page.evaluate(() =>
    paintPage.helpers.paintingLayer().children.map(({ fullySelected }) => fullySelected),
  );
  expect(areSelected).toEqual([true, true]);
});

test("the white of an eye is filled around its pupil", async () => {
  // Three squares in one path: with the evenodd rule the middle one is empty and the innermost,
  // the pupil, is filled again.
  await open(
    '<path fill="blue" fill-rule="evenodd" d="M100 100h500v500h-500zM200 200h300v300h-300zM300 300h100v100h-100z"/>',
  );
  await page.keyboard.press("f");
  // The second colour has to replace the first, not be laid over it as another item.
  for (const color of ["#00ff00", "#ff0000"]) {
    await dispatch("fill-style/CHANGE_FILL_COLOR", { color });
    await drag(page, [250, 250]);
  }
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#000000" });
  await drag(page, [350, 350]);
  // The pupil belongs to the outer path, so giving it black colours that path as well. Three
  // clicks, three steps.
  expect(await drawing()).toEqual({ items: ["#000000 100 100 500 500", "#ff0000 200 200 300 300"], steps: 3 });
  // Without a colour it is empty again, and then as black as the rest.
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: null });
  await drag(page, [250, 250]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#000000" });
  await drag(page, [250, 250]);
  // The space around the pupil is filled with the path's own colour and vanishes into it. The
  // pupil must not turn into a hole by this.
  const isPupilThere = await page.evaluate(() => paintPage.helpers.paintingLayer().firstChild.contains([350, 350]));
  expect([isPupilThere, (await drawing()).items]).toEqual([true, ["#000000 100 100 500 500"]]);
});

test("the points of a selected ring can be pulled at once, and its hole can be deleted", async () => {
  const group = '<g><text x="500" y="300" font-size="60">word</text><path d="M700 500h100v50z"/></g>';
  // The group takes no part in the reshaping. It is there to see what becomes of it when the
  // drawing is cleared.
  await open(`<path d="M100 100h300v300h-300zM200 200v100h100v-100z"/>${group}`);
  await page.keyboard.press("a");
  await drag(page, [150, 150]);
  // Only the lower right corner of the ring is pulled, by 100 each way.
  await drag(page, [400, 400], [500, 500]);
  expect((await drawing()).items[0]).toContain(" 100 100 400 400");
  await page.waitForTimeout(300);
  // The press is on the left side of the hole, so that the key pressed next deletes the hole and
  // not the ring.
  await drag(page, [200, 250], [220, 250]);
  await page.keyboard.press("Delete");
  const rings = () => page.evaluate(() => paintPage.helpers.paintingLayer().firstChild?.children.length);
  expect(await rings()).toBe(1);
  await page.getByRole("button", { name: "Delete" }).click();
  // The button empties the drawing, the group included. The steps are the corner, the side of the
  // hole, the key and the button.
  expect(await drawing()).toEqual({ items: [], steps: 4 });
});

test("a group counts as selected with a part of a ring in it", async () => {
  await open(
    '<g><path d="M100 100h300v300h-300zM200 200v100h100v-100z"/><path d="M400 100h100v50z"/></g><path d="M700 500h100v50z"/>',
  );
  await page.keyboard.press("a");
  // The press hits the outer edge of the ring, so only a part of what the group holds is selected.
  await drag(page, [100, 250]);
  await page.getByRole("button", { name: "Forward" }).click();
  // The whole group has moved above the shape that was on top, with the ring still in it.
  expect((await drawing()).items).toEqual([expect.stringContaining(" 700 500 "), expect.stringContaining(" 100 100 ")]);
});

test("the reshape tool moves pictures as a whole", async () => {
  // An empty canvas is enough of a picture: only its place is checked.
  const picture = await page.evaluate(() => document.createElement("canvas").toDataURL());
  await open(`<image x="100" y="100" width="200" height="100" href="${picture}"/>`);
  await page.keyboard.press("a");
  await drag(page, [200, 150], [300, 250]);
  expect(await drawing()).toEqual({ items: [expect.stringContaining(" 200 200 200 100")], steps: 1 });
});

const texts = () =>
  page.evaluate(() => {
    const items = paintPage.helpers.paintingLayer().children as unknown as paper.PointText[];
    // Tells a text that is being written from one that is ready to be moved, since only the latter
    // is selected.
    return items.map(({ content, selected }) => `${content}${selected ? " (selected)" : ""}`);
  });

test("a text is written where it lies, with an undo step after each pause", async () => {
  // Compares the text area with the bounds of the text in pixels of the page. The area is a little
  // wider to leave room for the cursor, which the tolerance of 1.5 allows for.
  const isOverText = () =>
    page.evaluate(() => {
      const { paper, session, helpers } = paintPage;
      const [text] = helpers.paintingLayer().children as unknown as paper.PointText[];
      const { x, y, width, height } = session.textArea!.getBoundingClientRect();
      const { left, top } = paper.view.element.getBoundingClientRect();
      const corner = paper.view.projectToView(text!.bounds.topLeft).add([left, top]);
      const size = text!.bounds.size.multiply(paper.view.zoom);
      return Math.max(...[corner.x - x, corner.y - y, size.width - width, size.height - height].map(Math.abs)) < 1.5;
    });
  await page.keyboard.press("t");
  await drag(page, [200, 300]);
  await page.keyboard.type("one");
  // Longer than the pause of 1000 milliseconds that ends an undo step. The step is recorded only
  // when the next input comes, here with Enter.
  await page.waitForTimeout(1100);
  await page.keyboard.press("Enter");
  await page.keyboard.type("two");
  expect(await isOverText()).toBe(true);
  const letter = await toPage(page, 220, 290);
  await page.mouse.move(letter.x, letter.y);
  await page.keyboard.down("Control");
  // With Control the wheel zooms, and the text area has to follow.
  await page.mouse.wheel(0, -200);
  await page.keyboard.up("Control");
  await page.waitForFunction(() => paintPage.paper.view.zoom > 0.8);
  expect(await isOverText()).toBe(true);
  await drag(page, [350, 400]);
  expect(await texts()).toEqual(["one\ntwo (selected)"]);
  // One step for what was written before the pause, and one on leaving the text for what came
  // after it.
  expect((await drawing()).steps).toBe(2);
  // A click beside it begins another text, and leaves nothing when nothing is typed.
  await drag(page, [350, 450]);
  // Keeps the two clicks from counting as a double one.
  await page.waitForTimeout(300);
  await drag(page, [350, 400]);
  expect(await texts()).toEqual(["one\ntwo"]);
  // An old text that is emptied goes, and that is an edit.
  await drag(page, [220, 290]);
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Delete");
  await page.getByText("Convert to Bitmap").hover();
  // Pressed but let go elsewhere, so the text is ended by the press while the button is never
  // clicked.
  await page.mouse.down();
  await page.mouse.move(0, 0);
  await page.mouse.up();
  expect(await drawing()).toEqual({ items: [], steps: 3 });
});

test("the Tab key ends a text as a press beside the canvas does", async () => {
  await page.keyboard.press("t");
  await drag(page, [200, 300]);
  await page.keyboard.type("one");
  await page.keyboard.press("Tab");
  expect(await texts()).toEqual(["one (selected)"]);
});

test("undo selects texts again, and the text tool moves whatever is selected", async () => {
  await page.keyboard.press("r");
  await drag(page, [100, 400], [300, 500]);
  await page.keyboard.press("t");
  await drag(page, [200, 300]);
  await page.keyboard.type("one");
  await drag(page, [600, 600]);
  await drag(page, [220, 290], [420, 290]);
  // Takes back the move. The text was selected when it was reported, so it comes back selected.
  await page.keyboard.press("Control+z");
  expect((await texts())[1]).toBe("one (selected)");
  await page.keyboard.press("Control+z");
  // The second undo has removed the text and selected the rectangle again, which the text tool now
  // moves by 100.
  await drag(page, [200, 450], [300, 450]);
  expect((await drawing()).items).toEqual([expect.stringMatching(/ 200 400 200 100$/)]);
  await drag(page, [200, 300]);
  expect(await page.evaluate(() => paintPage.paint.selectedItems.length)).toBe(0);
});

test("texts without a filling can be opened, and show their letters while they are written", async () => {
  await open('<text x="200" y="300" font-size="60" fill="none">clear</text>');
  await page.keyboard.press("t");
  await drag(page, [220, 290]);
  const shown = await page.evaluate(() => {
    const { textArea } = paintPage.session;
    return [textArea!.value, getComputedStyle(textArea!).webkitTextFillColor];
  });
  // Without a fill the drawing shows no letters, so those of the text area are visible, in black.
  expect(shown).toEqual(["clear", "rgb(0, 0, 0)"]);
  await drag(page, [600, 600]);
});

test("a pasted text leaves out what no SVG can hold", async () => {
  await page.keyboard.press("t");
  await drag(page, [200, 300]);
  // The vertical tab becomes a line break and the control character is dropped, so seven
  // characters become six.
  await page.keyboard.insertText("one\vt\u0001w");
  // Typed separately to show that the cursor is still at the end after the text has been replaced.
  await page.keyboard.type("o");
  expect(await texts()).toEqual(["one\ntwo"]);
});

test("the editor stays in place while a text grows out of the canvas", async () => {
  await page.keyboard.press("t");
  await drag(page, [700, 500]);
  // 104 characters, begun at 700 of 960 units, run far beyond the right edge.
  await page.keyboard.type("far too long ".repeat(8));
  const moved = () =>
    page.evaluate(() => {
      const { scrollWidth, clientWidth, scrollLeft } = document.documentElement;
      return [scrollWidth - clientWidth, scrollLeft];
    });
  expect(await moved()).toEqual([0, 0]);
});

test("undo in a text knows nothing of the texts before it, and a text becomes pixels while it is written", async () => {
  await page.keyboard.press("t");
  await drag(page, [200, 300]);
  await page.keyboard.type("one");
  await drag(page, [200, 500]);
  // The press before this one only ends the first text. This one begins the second.
  await drag(page, [200, 500]);
  await page.keyboard.type("two");
  // More undos than there were edits, then as many redos. Undoing must not reach back into the
  // first text, whose content the same field held before.
  for (const key of ["z", "z", "z", "y", "y", "y"]) await page.keyboard.press(`Control+${key}`);
  expect(await texts()).toEqual(["one", "two"]);
  await page.getByText("Convert to Bitmap").click();
  await page.getByText("Convert to Vector").waitFor();
  // An empty layer shows that the text that was still being written has become pixels too.
  await page.waitForFunction(() => paintPage.helpers.paintingLayer().isEmpty());
  await page.keyboard.press("b");
  expect(await page.evaluate(() => paintPage.paint.mode)).toBe("BIT_BRUSH");
  await page.getByText("Convert to Vector").click();
});

test("a bitmap is copied with the text that was written last, also when that is no longer selected", async () => {
  await page.getByText("Convert to Bitmap").click();
  await page.evaluate(() => paintPage.drawInto((context) => context.fillRect(100, 100, 80, 60)));
  await page.keyboard.press("t");
  await drag(page, [300, 300]);
  await page.keyboard.type("word");
  // Ends the writing; Escape then takes the selection away before the copy is made.
  await drag(page, [600, 600]);
  await page.keyboard.press("Escape");
  await page.keyboard.press("Control+c");
  // Runs in the page. The second part of the copied entry holds the size of the picture.
  const width = () => (paintPage.paint.clipboard.items[0]![1] as { size: [number, number] }).size[0];
  // The block alone is 80 wide. From its left edge at 100 to a word that begins at 300 it is more
  // than 200.
  expect(await page.evaluate(width)).toBeGreaterThan(200);
  await page.getByText("Convert to Vector").click();
});

test("pixels are lifted out of a bitmap, moved, and put down once", async () => {
  const pixels = () =>
    page.evaluate(() => {
      const { opaqueBounds, bitmapWithSelection } = paintPage.helpers;
      // Measures what can be seen: the bitmap together with whatever floats above it.
      const { x, y, width, height } = opaqueBounds(bitmapWithSelection().getContext("2d")!);
      return { bounds: [x, y, width, height], steps: paintPage.paint.undo.stack.length - 1 };
    });
  await page.getByText("Convert to Bitmap").click();
  await page.evaluate(() => {
    paintPage.drawInto((context) => context.fillRect(100, 100, 80, 60));
    // Records the block as a step, so that undo can come back to it later.
    paintPage.session.onUpdateImage();
  });
  await page.keyboard.press("s");
  const { steps } = await pixels();
  await drag(page, [50, 50], [300, 300]);
  // Lifting changes nothing that can be seen, and is no step.
  expect(await pixels()).toEqual({ bounds: [100, 100, 80, 60], steps });
  // The press is inside the block, which moves by 200 and 100.
  await drag(page, [160, 118], [360, 218]);
  expect(await pixels()).toEqual({ bounds: [300, 200, 80, 60], steps: steps + 1 });
  // With Shift as well, a press beside it puts it down and takes its bounds away.
  await page.keyboard.down("Shift");
  await drag(page, [700, 600]);
  await page.keyboard.up("Shift");
  expect(await page.evaluate(() => paintPage.helpers.guideLayer().isEmpty())).toBe(true);
  // So does another tool, also when redo brings it back.
  await page.keyboard.press("t");
  await page.keyboard.press("Control+z");
  expect(await pixels()).toMatchObject({ bounds: [100, 100, 80, 60] });
  await page.keyboard.press("Control+y");
  // Redo brings the move back without adding a step. If the pixels were put down twice, the bounds
  // or the steps would differ.
  expect(await pixels()).toEqual({ bounds: [300, 200, 80, 60], steps: steps + 1 });
  expect((await drawing()).items).toEqual([]);
  await page.getByText("Convert to Vector").click();
});

test("a copy of lifted pixels floats as sharp as they do", async () => {
  await page.getByText("Convert to Bitmap").click();
  await page.evaluate(() => paintPage.drawInto((context) => context.fillRect(100, 100, 80, 60)));
  await page.keyboard.press("s");
  await drag(page, [50, 50], [300, 300]);
  await page.keyboard.down("Alt");
  // The copy goes 200 to the right, from 100 to 300.
  await drag(page, [140, 130], [340, 230]);
  await page.keyboard.up("Alt");
  const floating = await page.evaluate(() =>
    paintPage.helpers.paintingLayer().children.map((item) => [item.bounds.x, (item as paper.Raster).smoothing]),
  );
  // Only the copy still floats; the pixels it was made from are no longer an item.
  expect(floating).toEqual([[300, "off"]]);
  await page.getByText("Convert to Vector").click();
});

test("add-ons put drags of their own in place, and a double click on a text opens it", async () => {
  await open('<rect x="100" y="100" width="200" height="200"/><text x="500" y="300" font-size="60">word</text>');
  await page.evaluate(() => {
    const { toolHooks } = paintPage.helpers.paintHooks;
    // A plain function, because it reaches the state of the drag through `this`. It ignores the
    // pointer: the middle at 200, 200 goes to 500, 200 although the drag is only 10 long.
    toolHooks.paintMove = function () {
      for (const item of this.selectedItems) item.position = this.selectionCenter!.add([300, 0]);
    };
    // Hands the event on, so the usual handling still takes place.
    toolHooks.paintSkew = (event, next) => next(event);
    toolHooks.paintSnap = function () {
      // Dividing by the last factor makes the total 3 however many steps the drag has. The drag
      // itself would have given 1.5, and 200 times 3 is the width of 600 expected below.
      this.itemGroup!.scale(3 / this.lastSx, 1, this.pivot);
      this.lastSx = 3;
    };
  });
  await drag(page, [200, 200], [210, 210]);
  expect((await drawing()).items[0]).toBe("#000000 400 100 200 200");
  await drag(page, [600, 200], [700, 200]);
  expect((await drawing()).items[0]).toBe("#000000 400 100 600 200");
  await page.evaluate(() => {
    const { toolHooks } = paintPage.helpers.paintHooks;
    // The page is shared, so hooks left in place would act in later tests as well.
    toolHooks.paintMove = toolHooks.paintSkew = toolHooks.paintSnap = null;
  });
  await page.waitForTimeout(300);
  // Still in the select tool: the double click has to switch to the text tool and open the text.
  await doubleClick(page, 540, 290);
  expect(await page.evaluate(() => [paintPage.paint.mode, paintPage.session.textArea!.value])).toEqual([
    "TEXT",
    "word",
  ]);
  await page.keyboard.press("Control+a");
  await page.keyboard.type("new");
  await drag(page, [100, 600]);
  expect((await texts())[1]).toBe("new (selected)");
});
