/*
 * Moves a real pointer over the stage and reads the coordinates that the display shows, then
 * checks when the display is hidden, removed or back as the add-on and the editor's modes change.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the pointer's place on the stage stands behind the stop button of the editor, %j",
  async (look) => {
    const { change, dispatch, errors, page, part } = await openEditor({ "mouse-pos": {} }, look);
    const display = part("controls_controls-container").locator(".pos-container-container");
    // The text exists only in the `::after` pseudo-element, and the computed `content` keeps its
    // quotes, hence the doubled ones in the expected values.
    const shown = () => display.locator("span").evaluate((element) => getComputedStyle(element, "::after").content);
    const stage = part("stage_stage").locator("canvas").first();
    const { x, y, width, height } = (await stage.boundingBox())!;
    await display.waitFor();
    expect(await shown()).toBe('"0, 0"');
    await page.mouse.move(x + width / 4, y + height / 4);
    // The stage spans 480 by 360 units around its centre: a quarter from the left is -240 + 120 =
    // -120, a quarter from the top 180 - 90 = 90.
    await expect.poll(shown).toBe('"-120, 90"');

    await change("mouse-pos", { enabled: false });
    await display.waitFor({ state: "hidden" });
    await page.mouse.move(x + width / 2, y + height / 4);
    await change("mouse-pos", { enabled: true });
    // The pointer moved while the add-on was off, and enabling it shows the new place without
    // another move.
    await expect.poll(shown).toBe('"0, 90"');

    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    await display.waitFor({ state: "detached" });
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
    await display.waitFor();
    await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: true });
    await display.waitFor({ state: "hidden" });
    await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: false });
    await display.waitFor();
    await dispatch({ type: "zorbel-gui/StageSize/SET_STAGE_SIZE", stageSize: "small" });
    await display.waitFor({ state: "hidden" });
    expect(errors).toEqual([]);
  },
);
