/*
 * Checks that a changed block shape reaches the scripts and the palette alike, without marking the
 * project as changed or adding an undo step. Heights and corner radii are read from the drawn
 * blocks after each change of settings, in two looks that include a right-to-left one. A second
 * test opens the dialog for making a block and expects the block in it to follow a change of text
 * size.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = '<block type="looks_show" id="show" x="40" y="40"><next><block type="looks_hide"/></next></block>';

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "scripts and palette change their shape together, and nothing else changes, %j",
  async (look) => {
    const { addBlocks, change, editor, errors, page } = await openEditor({ "custom-block-shape": {} }, look);
    await addBlocks(BLOCKS);
    await editor.evaluate(({ hooks, vm }) => {
      const workspace = hooks.blocklyWorkspace!;
      workspace.getBlockById("show")!.moveBy(20, 0);
      // Delivers the event of the move now, before the listener below is there, so that only later
      // changes can set the mark.
      hooks.blockly!.Events.flush();
      vm.on("PROJECT_CHANGED", () => document.body.setAttribute("data-changed", ""));
    });
    /** Height, notch and corner of the same command in both places. */
    const shapes = () =>
      editor.evaluate(({ hooks: { blocklyWorkspace: workspace } }) =>
        [workspace!, workspace!.getFlyout().getWorkspace()].map((place) => {
          const block = place.getAllBlocks(false).find(({ type }) => type === "looks_show")!;
          const path = block.pathObject.svgPath.getAttribute("d")!;
          // The first arc in the path gives the corner radius. Without corners there is no arc,
          // and join turns the undefined into an empty string, hence "48 " further down.
          return [Math.round(block.height), /a([\d.]+)/.exec(path)?.[1]].join(" ");
        }),
      );
    const both = (shape: string) => expect.poll(shapes).toEqual([shape, shape]);

    // The defaults are 70, 300 and 0 per cent. A corner of 4 at 100 per cent becomes 12, and the
    // height of 48 without a notch becomes 33.6, rounded to 34.
    await both("34 12");
    await change("custom-block-shape", { paddingSize: 100, cornerSize: 150, notchSize: 50 });
    // Half a notch adds 4 to the height of 48, and corners of 150 per cent make 6 out of 4.
    await both("52 6");
    await change("custom-block-shape", { enabled: false });
    await both("56 4");
    await change("custom-block-shape", { enabled: true, cornerSize: 0, notchSize: 0 });
    // The padding is still 100 from the earlier change, so only the 8 of the full notch are
    // missing from 56.
    await both("48 ");

    expect(await page.locator("[data-changed]").count()).toBe(0);
    const place = await editor.evaluate(({ hooks: { blocklyWorkspace: workspace } }) => {
      // Has to take back the move from 40 to 60. If a change of shape had left an undo step, that
      // one would be undone instead and the block would stay at 60.
      workspace!.undo(false);
      return workspace!.getBlockById("show")!.getRelativeToSurfaceXY().x;
    });
    // The sign is dropped because x runs the other way in the right-to-left look.
    expect(Math.abs(place)).toBe(40);
    expect(errors).toEqual([]);
  },
);

test("the block that is being made follows", async () => {
  const { change, errors, page } = await openEditor({ "custom-block-shape": {}, "custom-block-text": {} });
  await page.locator("[data-category-id=myBlocks]").click();
  await page.getByText("Make a Block").click();
  const dialog = page.getByRole("dialog");
  await dialog.getByText("number or text").click();
  await page.keyboard.type("speed");
  const name = dialog.locator(".procedures_declaration").getByText("speed");
  const before = (await name.boundingBox())!;
  await change("custom-block-text", { size: 200 });
  // The text doubles in size, and 1.8 leaves some room for rounding and for space that does not
  // grow with it.
  await expect.poll(async () => (await name.boundingBox())?.height).toBeGreaterThan(1.8 * before.height);
  await dialog.getByText("OK").click();
  await page.locator(".procedures_prototype").getByText("speed").waitFor();
  expect(errors).toEqual([]);
});
