/*
 * Copies a shape in the paint editor and pastes it with the addon on, then with it off, comparing
 * rounded positions. The drawing is read through the paint hook's scope, so the check rests on the
 * shapes themselves and not on pixels.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("pasted shapes land on their originals, and beside them once it is off", async () => {
  const { change, dispatch, editor, errors, page, part } = await openEditor({ "disable-paste-offset": {} });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  await canvas.waitFor();
  /** Places of the drawing's shapes, in the order in which they came. */
  const places = () =>
    editor.evaluate(({ hooks }) => {
      const layer = hooks.paint.scope()!.project.activeLayer;
      return layer.children.map(({ position: { x, y } }) => [Math.round(x), Math.round(y)]);
    });
  await expect.poll(async () => (await places()).length).toBeGreaterThan(0);
  await canvas.click({ position: { x: 5, y: 5 } });
  await page.keyboard.press("Control+a");
  // The last child is the latest shape, so the same lookup finds the original now and each pasted
  // copy later.
  const [x, y] = (await places()).at(-1)!;
  const paste = async () => {
    const { length } = await places();
    await page.keyboard.press("Control+v");
    // The shape may arrive after the key press has returned, so a longer list is awaited before
    // its last place is read.
    await expect.poll(async () => (await places()).length).toBeGreaterThan(length);
    return (await places()).at(-1);
  };
  await page.keyboard.press("Control+c");
  // Two pastes in a row, since a shift that grows with each paste could show only in the second.
  expect([await paste(), await paste()]).toEqual([
    [x, y],
    [x, y],
  ]);
  await change("disable-paste-offset", { enabled: false });
  // The two earlier pastes leave no trace: the shift is one step of 10, not three.
  expect(await paste()).toEqual([x! + 10, y! + 10]);
  expect(errors).toEqual([]);
});
