/*
 * Follows one volume through the slider, its icon, the green flag and the neighbouring mute
 * add-on, in two looks of the editor. The steps depend on each other: whether the project is
 * muted, and at what volume, carries over from one to the next.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the slider opens under the pointer and shares its volume with the flag, %j",
  async (look) => {
    const addons = { "vol-slider": { defVol: 60 }, "mute-project": {} };
    const { change, dispatch, editor, errors, page, part } = await openEditor(addons, look);
    const controls = part("controls_controls-container");
    const icon = controls.locator(".za-vol-slider-icon");
    const slider = controls.locator(".za-vol-slider-input");
    const muteIcon = controls.locator(".za-mute-project-icon");
    const volume = () => editor.evaluate(({ vm }) => vm.runtime.audioEngine!.volume);
    const width = () => slider.evaluate((element) => element.getBoundingClientRect().width);
    // A click on the flag with Control held mutes or unmutes the project.
    const toggleByFlag = () => controls.locator('[class^="green-flag"]').click({ modifiers: ["Control"] });
    await icon.waitFor();
    expect(await volume()).toBe(0.6);
    expect(await width()).toBe(0);

    await icon.hover();
    await expect.poll(width).toBe(50);
    const box = (await slider.boundingBox())!;
    // In Arabic the slider runs from right to left, so full volume is at its left end.
    const end = look.locale === "ar" ? box.x + 1 : box.x + box.width - 1;
    await page.mouse.click(end, box.y + 3);
    expect(await volume()).toBe(1);
    // The slider gives up the focus after a click, so that keys reach the project.
    expect(await slider.evaluate((element) => element === document.activeElement)).toBe(false);
    // At full volume its thumb stands where the icon is while it is closed.
    await page.mouse.move(1, 1);
    await expect.poll(width).toBe(0);
    await icon.hover({ timeout: 5000 });
    await slider.fill("30");
    expect(await icon.getAttribute("data-icon")).toBe("quiet");

    await toggleByFlag();
    expect([await volume(), await icon.getAttribute("data-icon"), await slider.inputValue()]).toEqual([0, "mute", "0"]);
    // The mute add-on's own icon gives way while the slider's shows the same.
    expect(await muteIcon.isVisible()).toBe(false);
    await icon.click();
    // Unmuting brings back the 0.3 from before, not the default 0.6.
    expect(await volume()).toBe(0.3);

    // Its words stand before the slider in the new header, and yet under it.
    await editor.evaluate(({ vm }) => vm.setTurboMode(true));
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    const words = controls.locator('[class*="turbo-label"]');
    const opacity = () => words.evaluate((element) => getComputedStyle(element).opacity);
    await page.mouse.move(1, 700);
    await expect.poll(opacity).toBe("1");
    await icon.hover();
    await expect.poll(opacity).toBe("0");
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });

    // At the small stage only silence is worth the room.
    await dispatch({ type: "zorbel-gui/StageSize/SET_STAGE_SIZE", stageSize: "small" });
    await icon.waitFor({ state: "hidden" });
    await toggleByFlag();
    // The icon was hidden at this size and returns once the project is muted.
    await icon.waitFor();
    await change("vol-slider", { enabled: false });
    await muteIcon.waitFor();
    await toggleByFlag();
    // The slider's add-on was disabled while muted, which changed only the volume to return to.
    // Unmuting then leads to 1.
    expect(await volume()).toBe(1);
    await change("vol-slider", { enabled: true });
    expect(await volume()).toBe(0.6);
    await change("mute-project", { enabled: false });
    // The slider is hidden at the small stage, so its value is set by script instead of by the
    // pointer.
    await slider.evaluate((element: HTMLInputElement) => {
      element.value = "0";
      element.dispatchEvent(new Event("input"));
    });
    expect(await volume()).toBe(0);
    await change("vol-slider", { enabled: false });
    // Silence set by the slider is not the same as muting, so disabling the add-on makes the
    // project audible at once.
    expect(await volume()).toBe(1);
    expect(errors).toEqual([]);
  },
);
