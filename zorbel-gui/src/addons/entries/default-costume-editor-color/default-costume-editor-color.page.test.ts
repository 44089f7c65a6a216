/*
 * Drives the real editor with the addon on, and reads the colours from its store after each change
 * of tools. The first test covers persistence, where colours used last come back; the second
 * covers the mode in which the chosen colours only stand in for the editor's resets. Both start
 * through `openCostumes`, which opens the costume tab and returns helpers that dispatch the paint
 * editor's own actions.
 */
import { expect, test } from "vitest";
import type { Mode } from "#paint-editor/store/enums.ts";
import type { StoredSettings } from "../../settings-store.ts";
import { openEditor } from "../../testing/open-editor.ts";

const id = "default-costume-editor-color";

async function openCostumes(settings: StoredSettings) {
  const opened = await openEditor({ [id]: settings });
  const { dispatch, editor, part } = opened;
  const colors = () =>
    editor.evaluate(({ store }) => {
      const { fillColor, strokeColor, strokeWidth } = store.getState().zorbelPaint.color;
      return [fillColor.primary, strokeColor.primary, strokeWidth];
    });
  const before = await colors();
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  await part("paint-editor_mode-selector").waitFor();
  // The addon sets its colours some time after the tab has opened. The wait ends when the store
  // differs from before, so the settings of a test must differ from what the editor starts with.
  await expect.poll(colors).not.toEqual(before);
  const choose = async (mode: Mode) => {
    await dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode });
    return colors();
  };
  const setFill = (color: string | null) => dispatch({ type: "zorbel-paint/fill-style/CHANGE_FILL_COLOR", color });
  const setOutline = (color: string | null) =>
    dispatch({ type: "zorbel-paint/stroke-style/CHANGE_STROKE_COLOR", color });
  return { ...opened, colors, choose, setFill, setOutline };
}

test("the editor begins with the chosen colours, and keeps those that were used last", async () => {
  const { change, choose, colors, dispatch, editor, errors, page, part, setFill } = await openCostumes({
    fill: "#ff0000",
    stroke: "#00ff00",
    strokeSize: 7,
  });
  // The settings were in lower case; the addon writes colours in its normalized form.
  expect(await colors()).toEqual(["#FF0000", "#00FF00", 7]);
  await choose("RECT");
  await setFill("#0000FF");
  await choose("SELECT");
  // A shape without a fill, and the tool would begin with the editor's purple.
  await setFill(null);
  expect(await choose("BRUSH")).toEqual(["#0000FF", "#00FF00", 7]);

  // The colours of a shape that was selected count as chosen.
  await choose("SELECT");
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  await editor.evaluate(({ hooks }) => {
    const { Path, Point, project } = hooks.paint.scope()!;
    const shape = new Path.Circle({ center: new Point(480, 360), radius: 90, fillColor: "#123456" });
    project.activeLayer.addChild(shape);
  });
  const { x, y, width, height } = (await canvas.boundingBox())!;
  await page.mouse.click(x + width / 2, y + height / 2);
  // The selection reports its colour in another notation: hex 12, 34 and 56 are 18, 52 and 86. The
  // addon later gives the same colour back as `#123456`.
  await expect.poll(async () => (await colors())[0]).toBe("rgb(18,52,86)");
  await setFill(null);
  expect((await choose("OVAL"))[0]).toBe("#123456");

  // A gradient waits for a tool that can draw it.
  await dispatch({ type: "zorbel-paint/fill-style/CHANGE_FILL_GRADIENT_TYPE", gradientType: "RADIAL" });
  await dispatch({ type: "zorbel-paint/fill-style/CHANGE_FILL_COLOR_2", color: "#FFFFFF" });
  await choose("BRUSH");
  await choose("RECT");
  const fill = await editor.evaluate(({ store }) => store.getState().zorbelPaint.color.fillColor);
  expect(fill).toEqual({ primary: "#123456", secondary: "#FFFFFF", gradientType: "RADIAL" });

  await change(id, { enabled: false });
  await setFill(null);
  // Without the addon the editor falls back to its own purple. What was remembered outlasts this,
  // as the next lines show.
  expect((await choose("BRUSH"))[0]).toBe("#9966FF");
  await change(id, { enabled: true });
  await setFill(null);
  expect((await choose("FILL"))[0]).toBe("#123456");
  expect(errors).toEqual([]);
});

test("without persistence the chosen colours replace those that the editor resets to", async () => {
  const { change, choose, errors, setFill, setOutline } = await openCostumes({ persistence: false, strokeSize: 0 });
  await change(id, { fill: "#ff8800", stroke: "#112233" });
  await setFill("#0000FF");
  // A colour that was set by hand is no reset, so the chosen orange stays away until the fill has
  // been emptied.
  expect((await choose("BRUSH"))[0]).toBe("#0000FF");
  await choose("SELECT");
  await setFill(null);
  expect((await choose("BRUSH"))[0]).toBe("#FF8800");
  await setOutline(null);
  // A line cannot do without an outline, so the width of 0 from the settings becomes 1.
  expect((await choose("LINE")).slice(1)).toEqual(["#112233", 1]);
  expect(errors).toEqual([]);
});
