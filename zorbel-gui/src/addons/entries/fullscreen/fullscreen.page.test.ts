/*
 * Drives the full screen addon in a real page, once with the default look and once with another
 * one. The first test keeps the editor's full screen mode and the browser's own in step, whichever
 * side ends it. The second turns the browser's off and measures the stage, the pointer's
 * coordinates and the header for each toolbar setting. Most checks poll, because layout and full
 * screen changes arrive later than the action that causes them.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * Arabic is written from right to left, so the second look also covers a mirrored layout.
 */
const looks = [{}, { windows: false, locale: "ar", theme: "dark" }] as const;

test.each(looks)("the player fills the screen and is left with it, each time, %j", async (look) => {
  const { change, dispatch, editor, errors, page, part } = await openEditor({ fullscreen: {} }, look);
  // The pair is the editor's mode first, then whether the browser shows an element in full screen.
  const state = () =>
    editor.evaluate(({ store }) => [store.getState().zorbelGui.mode.isFullScreen, document.fullscreenElement !== null]);
  const buttonIn = (row: string) => part(row).locator('[class*="stage-header_stage-button_"]').last();
  const enter = buttonIn("stage-header_stage-size-row");
  for (let i = 0; i < 10; i++) {
    await enter.click();
    await expect.poll(state).toEqual([true, true]);
    // As the browser does when the user presses Escape.
    if (i % 2) await page.evaluate(() => document.exitFullscreen());
    else await buttonIn("stage-header_fullscreen-buttons-row").click();
    await expect.poll(state).toEqual([false, false]);
  }
  await enter.click();
  await expect.poll(state).toEqual([true, true]);
  // Faster than the browser follows.
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  // Nothing waits between the dispatch and this click, so the mode can change back while the
  // browser is still leaving. The loop in the addon must end in the last wanted state.
  await enter.click();
  await expect.poll(state).toEqual([true, true]);
  await change("fullscreen", { browserFullscreen: false });
  await expect.poll(state).toEqual([true, false]);
  await change("fullscreen", { browserFullscreen: true });
  // Disabling gives up the browser's full screen and the body class, but the player stays open.
  await change("fullscreen", { enabled: false });
  await expect.poll(state).toEqual([true, false]);
  expect(await page.locator("body").getAttribute("class")).not.toContain("za-fullscreen");
  expect(errors).toEqual([]);
});

test.each(looks)("the stage takes all room, and the header comes by its setting, %j", async (look) => {
  const { change, dispatch, editor, errors, page, part } = await openEditor(
    { fullscreen: { browserFullscreen: false } },
    look,
  );
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  const canvas = part("stage_stage").locator("canvas").first();
  const header = part("stage-header_stage-header-wrapper-overlay");
  const top = async () => Math.round((await header.boundingBox())!.y);
  const pointer = () =>
    editor.evaluate(({ vm }) => [vm.runtime.ioDevices.mouse.getX(), vm.runtime.ioDevices.mouse.getY()]);
  // The page is 1280 by 800: 136 + 1008 + 136 across, and 44 for the header + 756 down.
  await expect.poll(() => canvas.boundingBox()).toEqual({ x: 136, y: 44, width: 1008, height: 756 });
  // A quarter of the way in from the left and top: 480 / 4 - 240 = -120 and 180 - 360 / 4 = 90.
  await page.mouse.move(136 + 252, 44 + 189);
  await expect.poll(pointer).toEqual([-120, 90]);

  await change("fullscreen", { toolbar: "hover" });
  // Without the header the full height of 800 counts, and 800 * 4 / 3 is about 1067.
  const whole = { x: 107, y: 0, width: 1067, height: 800 };
  const rounded = async () => {
    const box = (await canvas.boundingBox())!;
    return { x: Math.round(box.x), y: box.y, width: box.width, height: box.height };
  };
  await expect.poll(rounded).toEqual(whole);
  await expect.poll(top).toBe(-44);
  await page.mouse.move(640, 200);
  await expect.poll(pointer).toEqual([0, 90]);
  await page.mouse.move(640, 4);
  await expect.poll(top).toBe(0);
  // This is below the 8 pixels that call the header but still on it, so it must stay. The fixed
  // wait gives it time to leave wrongly; a poll would pass at once.
  await page.mouse.move(640, 30);
  await page.waitForTimeout(400);
  expect(await top()).toBe(0);
  await page.mouse.move(640, 300);
  await expect.poll(top).toBe(-44);

  await change("fullscreen", { toolbar: "hide" });
  await page.mouse.move(640, 4);
  await page.waitForTimeout(600);
  expect(await top()).toBe(-44);
  await change("fullscreen", { toolbar: "show" });
  await expect.poll(top).toBe(0);
  await expect.poll(async () => (await rounded()).height).toBe(756);
  await change("fullscreen", { enabled: false });
  // The editor's own margins apply again, which costs 8 pixels of height.
  await expect.poll(async () => (await rounded()).height).toBe(748);
  expect(errors).toEqual([]);
});
