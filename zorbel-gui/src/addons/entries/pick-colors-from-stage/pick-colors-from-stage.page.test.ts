/*
 * Checks that one eye dropper takes colours from both the stage and the drawing, and that all
 * traces of picking are gone afterwards. One long run goes through a pick, Escape, a covered
 * stage, the drawing, a click by a script and switching off, each step starting from the state the
 * last one left.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the eye dropper takes colours from the stage and from the drawing, %j",
  async (look) => {
    const { change, dispatch, editor, errors, page, part } = await openEditor({ "pick-colors-from-stage": {} }, look);
    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
    const state = () =>
      editor.evaluate(({ store }) => {
        const { zorbelGui, zorbelPaint } = store.getState();
        const { eyeDropper, fillColor } = zorbelPaint.color;
        const isMarked = document.body.classList.contains("za-stage-color-picker-picking");
        // In order: the paint editor's eye dropper, the stage's picker, and the class on the body.
        // The addon has them all true or all false, except where the eye dropper works alone.
        return { fill: fillColor.primary, picks: [eyeDropper.active, zorbelGui.colorPicker.active, isMarked] };
      });
    const rests = [false, false, false];
    const dropper = part("color-picker_swatch-row").locator("> :nth-child(2) > :first-child");
    const activate = async () => {
      await dropper.click();
      await expect.poll(async () => (await state()).picks).toEqual([true, true, true]);
    };
    const stage = part("stage_stage").locator("canvas").first();
    const canvas = part("paint-editor_canvas-container").locator("canvas").first();
    const tool = () => editor.evaluate(({ hooks }) => hooks.paint.scope()!.tool.constructor.name);

    await part("color-button_color-button").first().click();
    const before = await tool();
    await activate();
    expect(await part("stage_color-picker-background").isVisible()).toBe(false);
    // The sky of the backdrop.
    await stage.click({ position: { x: 20, y: 20 } });
    const { fill, picks } = await state();
    // Tests the first digit of red, green and blue, which allows some play in a light blue:
    // "#a0d0ff" passes, "#ff0000" does not.
    expect(fill).toMatch(/^#[a-e]\w[c-f]\w[e-f]\w$/);
    // The tool in use before the pick has to be back as well.
    expect([picks, await tool()]).toEqual([rests, before]);

    await activate();
    await page.keyboard.press("Escape");
    expect(await state()).toEqual({ fill, picks: rests });

    // Nobody sees the colours below what lies above the stage.
    await activate();
    const { x, y, width, height } = (await stage.boundingBox())!;
    const cover = await page.evaluateHandle(() => document.body.appendChild(document.createElement("div")));
    await cover.evaluate((element) => element.setAttribute("style", "position: fixed; inset: 0; z-index: 99999"));
    // Clicks by coordinates, because a click through the stage's locator would wait for the cover
    // to go away.
    await page.mouse.click(x + width / 2, y + height / 2);
    expect(await state()).toEqual({ fill, picks: rests });
    await cover.evaluate((element) => element.remove());

    await activate();
    const loupes = () => part("loupe_color-picker").count();
    await stage.hover();
    await expect.poll(loupes).toBe(1);
    await canvas.hover();
    await expect.poll(loupes).toBe(0);
    await canvas.click();
    const drawn = await state();
    expect(drawn.picks).toEqual(rests);
    expect(drawn.fill).not.toBe(fill);

    // A click made by a script is not trusted, so the eye dropper starts without the stage.
    await dropper.evaluate((element: HTMLElement) => element.click());
    expect((await state()).picks).toEqual([true, false, false]);
    await canvas.click();
    await activate();
    await change("pick-colors-from-stage", { enabled: false });
    // Switching off in the middle of a pick ends the stage's part and leaves the eye dropper
    // active.
    expect((await state()).picks).toEqual([true, false, false]);
    await stage.click({ position: { x: 20, y: 20 } });
    // The stage gives no colour any more: the click puts the eye dropper away and the fill stays
    // the one from the drawing.
    expect(await state()).toEqual({ fill: drawn.fill, picks: rests });
    expect(errors).toEqual([]);
  },
);
