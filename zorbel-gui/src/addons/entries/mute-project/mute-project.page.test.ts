/*
 * Clicks the flag with modifier keys and checks the audio engine's volume together with the
 * sprite's x, which tells whether the project was started.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * Starting the project moves the sprite by 10 steps, so an unchanged x proves that a click didn't
 * start it.
 */
const SCRIPT = `<block type="event_whenflagclicked"><next><block type="motion_movesteps">
  <value name="STEPS"><shadow type="math_number"><field name="NUM">10</field></shadow></value>
</block></next></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "Ctrl+click on the flag mutes the project and does not start it, %j",
  async (look) => {
    const { addBlocks, change, dispatch, editor, errors, part } = await openEditor({ "mute-project": {} }, look);
    const flag = part("controls_controls-container").locator('[class^="green-flag"]');
    const icon = part("controls_controls-container").locator(".za-mute-project-icon");
    const state = () =>
      editor.evaluate(({ vm }) => [vm.runtime.audioEngine!.volume, vm.runtime.targets.find((t) => !t.isStage)!.x]);
    await addBlocks(SCRIPT);
    const [, start] = await state();

    await flag.click({ modifiers: ["Control"] });
    await icon.waitFor();
    expect(await state()).toEqual([0, start]);
    // The right button raises `contextmenu`, the other event that toggles, here with Meta in place
    // of Ctrl.
    await flag.click({ modifiers: ["Meta"], button: "right" });
    await icon.waitFor({ state: "hidden" });
    expect(await state()).toEqual([1, start]);

    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    await flag.click({ modifiers: ["Control"] });
    await icon.waitFor();
    // The icon has to show in full screen and again after leaving it, where the controls stand in
    // another place.
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
    await icon.waitFor();

    await change("mute-project", { enabled: false });
    await icon.waitFor({ state: "hidden" });
    // The project was still muted when the add-on was disabled, so a volume of 1 shows that
    // disabling restores the sound.
    expect(await state()).toEqual([1, start]);
    await flag.click({ modifiers: ["Control"] });
    // Without the add-on, Ctrl+click is an ordinary click: the script runs once and x grows by 10.
    await expect.poll(state).toEqual([1, start! + 10]);
    expect(errors).toEqual([]);
  },
);
