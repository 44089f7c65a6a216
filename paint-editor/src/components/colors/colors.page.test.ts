/*
 * Drives the paint editor in a browser page and checks how the colour controls change shapes, the
 * paint state and the undo history. Most tests start from openWithSquare, open a picker by its
 * label, move sliders with real mouse events and compare what look reads back. The page exposes
 * paintPage, through which a test shows costumes, reads the store and changes paper items
 * directly. After such a direct change session.setSelectedItems has to be called, so that the
 * state catches up with the drawing.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { drag, openPaintPage, toPage } from "../../../testing/paint-page.ts";

/** Opens a page with one costume: a blue square with a dark outline, which is selected. */
async function openWithSquare(): Promise<Page> {
  const page = await openPaintPage();
  await page.evaluate(() => {
    // The editor doubles the costume's units: the outline of 4 is read back as a width of 8 in the
    // tests below.
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="50" height="50">
      <rect x="5" y="5" width="40" height="40" fill="#0000ff" stroke="#000033" stroke-width="4"/></svg>`;
    paintPage.show({ image, imageId: "square", rotationCenterX: 25, rotationCenterY: 25 });
  });
  // Control+a has to wait until the costume is open, or there would be no square to select.
  await page.evaluate(() => paintPage.whenOpen());
  await page.keyboard.press("Control+a");
  return page;
}

/** A tool may have the same name. */
const openPicker = (page: Page, name: string) => page.locator("label").getByRole("button", { name }).click();

/**
 * Reads the drawing and the store in one call, so both belong to the same moment. Only the first
 * item of the active layer is looked at, which stays the square when a test adds a clone.
 */
const look = (page: Page) =>
  page.evaluate(() => {
    const { color, undo } = paintPage.paint;
    const [item] = paintPage.paper.project.activeLayer.children as [paper.Item];
    // A plain colour becomes a hex string, a gradient an array with one hex string per stop, and
    // no colour becomes null.
    const css = (shown: paper.Color | null) =>
      shown?.gradient ? shown.gradient.stops.map((stop) => stop.color.toCSS(true)) : (shown?.toCSS(true) ?? null);
    // The width is read twice because the item and the store each keep one, and the two have to
    // agree. The undo pointer tells whether a step was recorded.
    return {
      fill: css(item.fillColor),
      stroke: css(item.strokeColor),
      width: item.strokeWidth,
      storedWidth: color.strokeWidth,
      steps: undo.pointer,
    };
  });

/** Presses the slider with this name at a share of its length, and drags from there. */
async function slide(page: Page, name: string, ...shares: number[]): Promise<void> {
  // The slider is the element right after the row header that holds the label, so this depends on
  // the order of the two in the picker.
  const slider = page.locator(`[class^=color-picker_row-header]:has-text("${name}") + [class^=slider_container]`);
  const { x, y } = (await slider.boundingBox())!;
  for (const [i, share] of shares.entries()) {
    // Aims at the middle of the handle: 13 is half of HANDLE_WIDTH, and 124 is the 150 of the
    // track less the 26 of the handle. A share of 0.5 lands at 75, which the slider reads as (75 -
    // 13) / 124 = 0.5.
    await page.mouse.move(x + 13 + 124 * share, y + 11, { steps: 4 });
    // The button goes down only at the first share. Later shares are drags, and a single share is
    // a plain press.
    if (i === 0) await page.mouse.down();
  }
  await page.mouse.up();
}

test("a shape follows the sliders, and a visit to the picker is one undo step", async () => {
  const page = await openWithSquare();
  await openPicker(page, "Fill");
  await slide(page, "Color", 0.5, 0);
  // The hue went to the middle and then to 0, which is red. The picker is still open, so nothing
  // has been recorded for undo.
  expect(await look(page)).toMatchObject({ fill: "#ff0000", steps: 0 });
  // Grey has no hue, but the slider keeps it.
  await slide(page, "Saturation", 0);
  expect(await look(page)).toMatchObject({ fill: "#ffffff" });
  await slide(page, "Saturation", 1);
  // A third of the hue circle is 120 degrees, which is green. Full saturation alone would not show
  // that, as the hue was last left at 0.
  await slide(page, "Color", 1 / 3);
  expect(await look(page)).toMatchObject({ fill: "#00ff00", steps: 0 });
  // So do all of them without a colour.
  await page.locator("[class^=color-picker_swatches]").first().getByRole("button").click();
  expect(await look(page)).toMatchObject({ fill: null });
  await slide(page, "Opacity", 1);
  expect(await look(page)).toMatchObject({ fill: "#00ff00", steps: 0 });
  // A colour that is still being typed counts before the slider that is pressed.
  const field = page.getByPlaceholder("#123abc");
  // Filling the field without Enter leaves the text unsubmitted until the slider is pressed.
  await field.fill("#ff0000");
  await slide(page, "Brightness", 0);
  // Black comes from the brightness of 0. The field shows it too, so the typed red was not written
  // back afterwards.
  expect([await look(page), await field.inputValue()]).toMatchObject([{ fill: "#000000", steps: 0 }, "#000000"]);
  await field.fill("#00ff00");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  // Closing the picker turns all the changes since it was opened into a single step.
  await expect.poll(() => look(page)).toMatchObject({ fill: "#00ff00", steps: 1 });
  // That Escape closed the picker and left the selection alone.
  expect(await page.evaluate(() => paintPage.paint.selectedItems.length)).toBe(1);

  // Undone while the picker is still open, which then shows the colour that came back.
  await openPicker(page, "Fill");
  await slide(page, "Brightness", 0);
  expect(await look(page)).toMatchObject({ fill: "#000000" });
  await page.keyboard.press("Control+z");
  // Only the darkening is taken back. The pointer stays at 1, so the earlier step to green still
  // stands.
  expect(await look(page)).toMatchObject({ fill: "#00ff00", steps: 1 });
  // Pure green has full brightness, so the readout goes from 0 back to 100.
  await expect.poll(() => page.getByRole("spinbutton", { name: "Brightness" }).inputValue()).toBe("100");
});

test("an outline comes and goes with its colour, and its width is kept in its bounds", async () => {
  const page = await openWithSquare();
  const width = page.locator("input[type=number]").first();
  // Widths above 100 are cut to 100, in the item and in the store alike.
  await width.fill("250");
  expect(await look(page)).toMatchObject({ width: 100, storedWidth: 100 });
  // An empty field counts as a width of 0.
  await width.fill("");
  expect(await look(page)).toMatchObject({ width: 0, storedWidth: 0 });
  await width.fill("6");
  // The colour outlasts a width of 0 and is there again once the width is 6.
  expect(await look(page)).toMatchObject({ stroke: "#000033", width: 6 });
  await openPicker(page, "Outline");
  await slide(page, "Opacity", 0);
  // An opacity of 0 removes the colour, and the width goes to 0 with it.
  expect(await look(page)).toMatchObject({ stroke: null, width: 0, storedWidth: 0 });
  // The sign for that is not covered.
  const sign = page.locator("label").getByRole("button", { name: "Outline" }).locator("img");
  const { x, y, width: side } = (await sign.boundingBox())!;
  // Runs inside the page, so the point is passed as an argument. It returns the topmost element
  // there, which has to be the image itself.
  const top = ([x, y]: number[]) => document.elementFromPoint(x!, y!)?.tagName;
  expect(await page.evaluate(top, [x + side / 2, y + side / 2])).toBe("IMG");
  await slide(page, "Color", 0);
  // Hue 0 keeps the full saturation and the brightness of #000033, which gives #330000. Moving the
  // hue also makes the colour opaque again, and an outline that returns from a width of 0 starts
  // at 1.
  expect(await look(page)).toMatchObject({ stroke: "#330000", width: 1, storedWidth: 1 });
});

test("all selected shapes get the chosen outline, also those that had none", async () => {
  const page = await openWithSquare();
  await page.evaluate(() => {
    const [item] = paintPage.paper.project.activeLayer.children as [paper.Item];
    // The clone becomes a second item without an outline, beside the square that has one.
    item.clone().set({ strokeColor: null, strokeWidth: 0 });
    paintPage.session.setSelectedItems();
  });
  await openPicker(page, "Outline");
  await slide(page, "Color", 0);
  const outlines = await page.evaluate(() =>
    paintPage.paper.project.activeLayer.children.map((item) => [item.strokeColor?.toCSS(true), item.strokeWidth]),
  );
  // The square keeps its width of 8. The clone had 0 and gets 1, as its new colour could not be
  // seen otherwise.
  expect(outlines).toEqual([
    ["#ff0000", 8],
    ["#ff0000", 1],
  ]);
});

test("the next outline can have a gradient after shapes of several colours were selected", async () => {
  const page = await openWithSquare();
  await page.evaluate(() => {
    const [item] = paintPage.paper.project.activeLayer.children as [paper.Item];
    // Two selected shapes now differ in their outline colour, so the store has no single value for
    // it.
    item.clone().strokeColor = new paintPage.paper.Color("red");
    paintPage.session.setSelectedItems();
  });
  await page.keyboard.press("Escape");
  await openPicker(page, "Outline");
  await page.locator("[class^=color-picker_gradient-picker-row] > img").nth(1).click();
  const { strokeColor, strokeWidth } = await page.evaluate(() => paintPage.paint.color);
  // The several colours leave null as the first colour, not a marker for a mixture, which a
  // gradient could not use. The width of 8 is carried over.
  expect([strokeColor, strokeWidth]).toEqual([{ primary: null, secondary: "#9966FF", gradientType: "HORIZONTAL" }, 8]);
});

test("an outline with a gradient comes back with both of its colours, and its control shows them", async () => {
  const page = await openWithSquare();
  await openPicker(page, "Outline");
  await page.locator("[class^=color-picker_gradient-picker-row] > img").nth(1).click();
  // Choosing a gradient moves the editing to its second colour, so the yellow becomes the
  // secondary one.
  await page.getByPlaceholder("#123abc").fill("#ffff00");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  // A width of 0 takes the outline away. The gradient has to survive this for the next slider move
  // to bring it back.
  await page.locator("input[type=number]").first().fill("0");
  await openPicker(page, "Outline");
  await slide(page, "Color", 0);
  // Reopened, the picker edits the first colour, which turns red while the yellow stays. The width
  // starts from 1 again.
  expect(await look(page)).toMatchObject({ stroke: ["#ff0000", "#ffff00"], width: 1 });
  const style = await page.evaluate(() => paintPage.paint.color.strokeColor);
  expect(style).toEqual({ primary: "#ff0000", secondary: "rgb(255,255,0)", gradientType: "HORIZONTAL" });
});

// Each row holds the chosen type and the type expected after a quarter turn. A turn by 90 degrees
// exchanges horizontal and vertical, while a radial gradient has no direction to change.
test.each([
  ["HORIZONTAL", "VERTICAL"],
  ["VERTICAL", "HORIZONTAL"],
  ["RADIAL", "RADIAL"],
])(
  "a %s gradient is still there when the costume is opened again, and %s once its shape is turned on its side",
  async (type, turned) => {
    const page = await openWithSquare();
    await openPicker(page, "Fill");
    // Has to list the types in the order in which the picker shows its images.
    const index = ["SOLID", "HORIZONTAL", "VERTICAL", "RADIAL"].indexOf(type);
    await page.locator("[class^=color-picker_gradient-picker-row] > img").nth(index).click();
    // The second colour is the one that is edited now.
    await page.getByPlaceholder("#123abc").fill("#ffff00");
    await page.keyboard.press("Enter");
    // Blue was first and yellow second. Swapping makes yellow the primary colour, as expected
    // below.
    await page.getByText("Swap").click();
    await page.keyboard.press("Escape");
    // The changed costume is reported after the picker has closed. Opening it again has to wait
    // for that, since the reported image is what gets shown.
    await page.waitForFunction(() => paintPage.reports.length === 1);
    await page.evaluate(() => {
      // The first entry of the report is skipped. The image and its rotation centre go back in
      // under a new imageId.
      const [, image, rotationCenterX, rotationCenterY] = paintPage.reports[0]!;
      paintPage.show({ image: image as string, rotationCenterX, rotationCenterY, imageId: "again" });
    });
    await page.evaluate(() => paintPage.whenOpen());
    await page.keyboard.press("Control+a");
    const style = await page.evaluate(() => paintPage.paint.color.fillColor);
    expect(style).toEqual({ primary: "rgb(255,255,0)", secondary: "rgb(0,0,255)", gradientType: type });
    // The item is turned directly in paper, so setSelectedItems has to run before the store is
    // read.
    const next = await page.evaluate(() => {
      paintPage.paper.project.selectedItems.at(-1)!.rotate(90);
      paintPage.session.setSelectedItems();
      return paintPage.paint.color.fillColor.gradientType;
    });
    expect(next).toBe(turned);
  },
);

test("the eye dropper picks for the control that it was called from", async () => {
  const page = await openWithSquare();
  await openPicker(page, "Outline");
  const eyeDropper = page.locator("[class^=color-picker_swatches]").last().getByRole("button");
  await eyeDropper.click();
  // Converts a point of the drawing, here in the middle of the square, into page coordinates for
  // the mouse.
  const inside = await toPage(page, 480, 360);
  await page.mouse.move(inside.x, inside.y, { steps: 3 });
  // The picker lies above the canvas, from which nothing is taken there.
  await page.getByText("Saturation").click();
  // The click landed on the picker, so the outline still has its old colour.
  expect(await look(page)).toMatchObject({ stroke: "#000033" });
  await eyeDropper.click();
  await page.mouse.move(inside.x, inside.y, { steps: 3 });
  // The drawing lies elsewhere then.
  await page.mouse.wheel(0, 200);
  // Scrolling takes effect a little later, so this waits until the drawing has moved up by the 200
  // pixels, give or take half a pixel.
  await expect.poll(async () => (await toPage(page, 480, 360)).y).toBeCloseTo(inside.y - 200, 0);
  await drag(page, [480, 360]);
  // The blue comes from the square's fill but goes to the outline, because the picker was opened
  // for that.
  expect(await look(page)).toMatchObject({ fill: "#0000ff", stroke: "#0000ff" });
  await expect.poll(() => page.getByPlaceholder("#123abc").inputValue()).toBe("#0000ff");
});

test("Escape gives up picking first, and then closes the picker", async () => {
  const page = await openWithSquare();
  await openPicker(page, "Outline");
  const slider = page.getByText("Saturation");
  await page.locator("[class^=color-picker_swatches]").last().getByRole("button").click();
  await page.keyboard.press("Escape");
  // The first Escape ends the picking alone, and the sliders are still there.
  expect(await slider.isVisible()).toBe(true);
  await page.keyboard.press("Escape");
  await slider.waitFor({ state: "detached" });
});

test("the eye dropper sees the shape that was just drawn into a bitmap", async () => {
  const page = await openPaintPage("format=bitmap");
  await page.keyboard.press("r");
  await drag(page, [400, 320], [440, 360]);
  await openPicker(page, "Fill");
  await page.locator("[class^=color-picker_swatches]").last().getByRole("button").click();
  // The middle of the rectangle, halfway between 400 and 440 and between 320 and 360.
  await drag(page, [420, 340]);
  expect(await look(page)).toMatchObject({ fill: "#9966ff" });
});

test("in a bitmap a text is coloured as a whole, and a part that was lifted out is not", async () => {
  const page = await openPaintPage("format=bitmap");
  await page.evaluate(() => {
    // Turns filled shapes off, to show that the text further down takes a fill colour all the
    // same.
    paintPage.store.dispatch({ type: "zorbel-paint/fill-bitmap-shapes/SET_FILLED", filled: false } as never);
  });
  await page.keyboard.press("Control+a");
  await openPicker(page, "Fill");
  await slide(page, "Color", 0);
  await page.keyboard.press("Escape");
  // Changing the fill with a lifted part selected records no step, so the bitmap was left as it
  // is.
  expect(await look(page)).toMatchObject({ steps: 0 });
  await page.keyboard.press("t");
  await drag(page, [400, 400]);
  await page.keyboard.type("a");
  await openPicker(page, "Fill");
  await slide(page, "Color", 1 / 3);
  // A fill of #9966ff has a saturation of 60% and full brightness. With the hue moved to 120
  // degrees that gives #66ff66.
  expect(await look(page)).toMatchObject({ fill: "#66ff66", stroke: null });
});

test("the picker closes with a tool that has no use for its colour, and with the editor", async () => {
  const page = await openWithSquare();
  // Asks the store, under the same key that the fill channel names as its modal.
  const isOpen = () => page.evaluate(() => paintPage.paint.modals.fillColor);
  await openPicker(page, "Fill");
  // Fill lists LINE among its disabled modes, so changing to that tool closes the picker.
  await page.keyboard.press("l");
  await expect.poll(isOpen).toBe(false);
  await page.keyboard.press("s");
  await openPicker(page, "Fill");
  expect(await isOpen()).toBe(true);
  // Taking the editor down has to reset the flag, or the picker would be open when the editor
  // comes back.
  await page.evaluate(() => paintPage.remount());
  await expect.poll(isOpen).toBe(false);
});
