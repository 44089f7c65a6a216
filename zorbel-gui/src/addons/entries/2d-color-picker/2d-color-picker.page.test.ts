/*
 * Drags in the colour square of an opened editor with real pointer and key events, and compares
 * the shape's fill, the readout, the button's swatch and the undo pointer. The steps build on each
 * other: a drag starts from the colour that the last one left. It runs once with the default look
 * and once with a dark, Arabic one.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "a shape gets its shade in a square, %j",
  async (look) => {
    const { dispatch, editor, errors, page, part } = await openEditor({ "2d-color-picker": {} }, look);
    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
    const canvas = part("paint-editor_canvas-container").locator("canvas").first();
    await canvas.waitFor();
    const layer = () => editor.evaluateHandle(({ hooks }) => hooks.paint.scope()!.project.activeLayer);
    // The costume's own shapes have to be there before they can be cleared away.
    await expect.poll(async () => (await layer()).evaluate(({ children }) => children.length)).toBeGreaterThan(0);
    await editor.evaluate(({ hooks }) => {
      const { Path, project, view } = hooks.paint.scope()!;
      project.activeLayer.removeChildren();
      // The alpha 80 is 128 of 255, which `fill` shows as 0.5; it must outlast each change of
      // shade.
      const shape = new Path.Circle({ center: view.center, radius: 60, fillColor: "#ff000080" });
      project.activeLayer.addChild(shape);
    });
    await canvas.click();

    const swatch = part("color-button_color-button-swatch").first();
    const square = page.locator(".za-2dcolor-picker");
    const readout = page.locator(".za-2dcolor-label-val");
    const fill = () =>
      editor.evaluate(({ hooks }) => {
        const { fillColor } = hooks.paint.scope()!.project.activeLayer.firstChild;
        // A gradient gives all its stops, joined by commas; a plain colour gives one entry.
        const parts = fillColor!.gradient ? fillColor!.gradient.stops.map(({ color }) => color) : [fillColor!];
        return parts.map((color) => `${color.toCSS(true)} ${color.alpha.toFixed(1)}`).join();
      });
    const steps = () => editor.evaluate(({ store }) => store.getState().zorbelPaint.undo.pointer);
    /** Moves the pointer to a place in the square. */
    const move = async (x: number, y: number) => {
      const box = (await square.boundingBox())!;
      // The places below are worked out for this size: 75 is 50 percent.
      expect([box.width, box.height]).toEqual([150, 150]);
      await page.mouse.move(box.x + x, box.y + y, { steps: 3 });
    };
    const open = () => swatch.click();

    await open();
    // The rows for saturation and brightness are hidden, and the new header counts as one.
    expect(await part("color-picker_row-header").filter({ visible: true }).count()).toBe(3);
    expect(await readout.innerText()).toBe("100, 100");
    const before = await steps();
    await move(75, 75);
    await page.mouse.down();
    // Outside the square on the left and below, so both values are held at 0.
    await move(-20, 170);
    // Until it is let go, only the button shows the colour.
    expect(await readout.innerText()).toBe("0, 0");
    expect(await swatch.evaluate(({ style }) => style.background)).toBe("rgb(0, 0, 0)");
    expect(await fill()).toBe("#ff0000 0.5");
    await page.mouse.up();
    expect(await fill()).toBe("#000000 0.5");
    // Black has no hue, but the sliders keep it.
    await move(75, 75);
    await page.mouse.down();
    await move(150, 0);
    await page.mouse.up();
    expect(await fill()).toBe("#ff0000 0.5");

    await page.keyboard.down("Shift");
    await move(140, 5);
    await page.mouse.down();
    // From 100, 100 this place is 50 away in saturation and 20 in brightness, so only the
    // saturation follows.
    await move(75, 30);
    await page.mouse.up();
    expect([await fill(), await readout.innerText()]).toEqual(["#ff8080 0.5", "50, 100"]);
    await move(70, 75);
    await page.mouse.down();
    // Now brightness is about 50 away and saturation about 3, so the saturation stays 50.
    await move(70, 75.5);
    await page.mouse.up();
    await page.keyboard.up("Shift");
    expect(await readout.innerText()).toMatch(/^50, (49|50)$/);
    await page.keyboard.press("Escape");
    // Four drags in one opened picker make a single step to undo.
    await expect.poll(steps).toBe(before + 1);

    // A picker that a key has closed during the drag takes no colour, now or later.
    const kept = await fill();
    await open();
    const shown = await swatch.evaluate(({ style }) => style.background);
    await move(20, 20);
    await page.mouse.down();
    await move(140, 140);
    // Closes the picker while the button is still down; letting go afterwards must change neither
    // the shape nor the swatch.
    await page.keyboard.press("Escape");
    await square.waitFor({ state: "detached" });
    await page.mouse.up();
    expect([await fill(), await swatch.evaluate(({ style }) => style.background)]).toEqual([kept, shown]);

    // Of a gradient, the colour that is being edited.
    await open();
    await part("color-picker_gradient-picker-row").locator("img").nth(1).click();
    const [first] = (await fill()).split(",");
    await move(75, 75);
    await page.mouse.down();
    await move(150, 0);
    await page.mouse.up();
    const [still, second] = (await fill()).split(",");
    // Only the stop being edited changes.
    expect(still).toBe(first);
    expect(second).not.toBe(first);
    await page.locator('[class*="color-picker_large-swatch_"]').first().click();
    // Choosing the other stop moves the readout without a drag.
    await expect.poll(() => readout.innerText()).not.toBe("100, 100");
    expect(errors).toEqual([]);
  },
);
