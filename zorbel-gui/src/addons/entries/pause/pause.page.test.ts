/*
 * Checks in a real editor that the project stops and goes on by each way the pause addon offers,
 * in two looks. A sprite that keeps turning serves as the clock: its direction changes only while
 * the project runs. The second test does the same for sound, through the state of the audio
 * context.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * Turns by one degree again and again, without an end, so that standing still can only come from
 * the pause.
 */
const SCRIPT = `<block type="event_whenflagclicked"><next><block type="control_forever">
  <statement name="SUBSTACK"><block type="motion_turnright">
    <value name="DEGREES"><shadow type="math_number"><field name="NUM">1</field></shadow></value>
  </block></statement>
</block></next></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the project stands still until its button, Alt+X or the green flag, %j",
  async (look) => {
    const { addBlocks, change, dispatch, editor, errors, page, part } = await openEditor({ pause: {} }, look);
    const button = part("controls_controls-container").locator(".pause-btn");
    const direction = () => editor.evaluate(({ vm }) => vm.editingTarget!.direction);
    // Two readings 150 ms apart; equal ones mean that no turn was made between them.
    const stands = async () => {
      const before = await direction();
      await page.waitForTimeout(150);
      return before === (await direction());
    };
    await addBlocks(SCRIPT);
    await editor.evaluate(({ vm }) => vm.greenFlag());
    await expect.poll(stands).toBe(false);
    // Titles are translated, so the one shown while running is kept for comparison instead of a
    // fixed word.
    const running = (await button.getAttribute("title"))!;

    await button.click();
    await expect.poll(stands).toBe(true);
    expect(await button.getAttribute("title")).not.toBe(running);
    await part("green-flag_green-flag").click();
    await expect.poll(stands).toBe(false);
    expect(await button.getAttribute("title")).toBe(running);

    // Alt with X could type a character in a text field; the project must pause and the text stay
    // as it was.
    const name = part("sprite-info_sprite-input").or(page.locator('input[type="text"]')).first();
    const text = await name.inputValue();
    await name.press("Alt+x");
    await expect.poll(stands).toBe(true);
    expect(await name.inputValue()).toBe(text);

    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    await button.click();
    await expect.poll(stands).toBe(false);
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
    await button.click();
    await expect.poll(stands).toBe(true);

    // The project is paused at this point, so it turns again only if switching off resumes it.
    await change("pause", { enabled: false });
    await expect.poll(stands).toBe(false);
    await button.waitFor({ state: "hidden" });
    await page.keyboard.press("Alt+x");
    expect(await stands()).toBe(false);
    await change("pause", { enabled: true });
    await button.click();
    await expect.poll(stands).toBe(true);
    expect(errors).toEqual([]);
  },
);

// Pausing suspends the audio context of the runtime. The play button goes away while the sound
// runs and comes back at its end, so its return shows that the sound got through although the
// context is still suspended.
test("sounds of the editor are heard while the project is silent", async () => {
  const { dispatch, editor, errors, page, part } = await openEditor({ pause: {} });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 2 });
  const play = page.getByTitle("Play", { exact: true });
  await part("controls_controls-container").locator(".pause-btn").click();
  const state = () => editor.evaluate(({ vm }) => (vm.runtime.audioEngine!.audioContext as AudioContext).state);
  await expect.poll(state).toBe("suspended");
  await play.click();
  await play.waitFor({ state: "detached" });
  // It ends only where time goes by for it.
  await play.waitFor();
  expect(await state()).toBe("suspended");
  expect(errors).toEqual([]);
});
