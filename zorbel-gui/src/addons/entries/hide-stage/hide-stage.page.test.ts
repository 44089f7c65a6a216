/*
 * Hides the stage with the button and follows what has to survive: the running project, the chosen
 * stage size, a change of language and full screen. Then it switches the addon off and on and
 * brings the stage back by a size button.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * Moves the sprite by 0.01 again and again, so that its x tells whether the project still runs
 * while the stage is out of sight.
 */
const script =
  '<block type="event_whenflagclicked"><next><block type="control_forever"><statement name="SUBSTACK">' +
  '<block type="motion_changexby"><value name="DX"><shadow type="math_number"><field name="NUM">0.01</field></shadow>' +
  "</value></block></statement></block></next></block>";

test.each([{}, { locale: "ar", theme: "dark" }] as const)(
  "the code area takes the stage's place, and the stage comes back as it was, %j",
  async (look) => {
    const opened = await openScripts(script, { "hide-stage": {}, "find-bar": {} }, { ...look, windows: false });
    await opened.editor.evaluate(({ vm }) => {
      vm.start();
      vm.greenFlag();
    });
    const { change, dispatch, editor, errors, page, part } = opened;
    const button = page.locator(".za-hide-stage-button");
    // The addon puts its button at the front of the row, so `first()` would hit that one if it
    // were not excluded.
    const sizes = part("toggle-buttons_row").locator("button:not(.za-hide-stage-button)");
    const canvas = part("stage_stage").locator("canvas").first();
    const drawing = page.locator(".injectionDiv > .blocklySvg");
    const size = async () => {
      const { width, height } = (await canvas.boundingBox())!;
      return [width, height];
    };
    const codeWidth = async () => (await drawing.boundingBox())!.width;

    await sizes.first().click();
    // The small size is chosen first, so that a return to the large one, 480 by 360, would be
    // noticed.
    await expect.poll(size).toEqual([240, 180]);
    const codeBefore = await codeWidth();
    await button.click();
    await expect.poll(codeWidth).toBe(1280);
    expect(await canvas.isVisible()).toBe(false);
    // `boundingBox` gives null for an element without layout, so this also proves that the hidden
    // canvas keeps its box.
    expect(await size()).toEqual([240, 180]);
    expect(await part("toggle-buttons_row").locator("[aria-pressed=true]").getAttribute("title")).toBe("Hide stage");
    const where = () => editor.evaluate(({ vm }) => vm.editingTarget!.x);
    const start = await where();
    await expect.poll(where).toBeGreaterThan(start);

    // Another language makes all of it anew.
    await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
    await page.getByText("Skripte").waitFor();
    // The new row has the button again, and still pressed.
    await button.and(page.locator("[aria-pressed=true]")).waitFor();
    expect(await canvas.isVisible()).toBe(false);
    // Full screen shows the stage although it is hidden in the editor, and leaving it hides the
    // stage again.
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    await canvas.waitFor();
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
    await canvas.waitFor({ state: "hidden" });

    await change("hide-stage", { enabled: false });
    await expect.poll(size).toEqual([240, 180]);
    await expect.poll(codeWidth).toBe(codeBefore);
    expect(await page.locator("[class*=za-stage], .za-hide-stage-button").count()).toBe(0);
    await change("hide-stage", { enabled: true });
    await button.click();
    await canvas.waitFor({ state: "hidden" });
    // Choosing a size also ends the hiding, without another click on the addon's button.
    await sizes.last().click();
    await expect.poll(size).toEqual([480, 360]);
    expect(errors).toEqual([]);
  },
);
