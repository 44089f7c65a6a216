/*
 * Checks in an editor page that connecting and deleting a block each start one sound, that both
 * sounds are there again after a change of language, and that they go when the add-on is disabled.
 * Starts are counted by a patched AudioBufferSourceNode.prototype.start, while SOUNDS_ of the
 * audio manager tells which sounds are loaded.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("blocks are heard when they connect and go", async () => {
  const { addBlocks, change, dispatch, editor, errors, page } = await openEditor({ "editor-sounds": {} });
  await page.evaluate(() => {
    const { start } = AudioBufferSourceNode.prototype;
    // The counter lives on the page's globalThis, since the patched method runs in the page and
    // heard reads it from there.
    Object.assign(globalThis, { heard: 0 });
    AudioBufferSourceNode.prototype.start = function (...values) {
      (globalThis as unknown as { heard: number }).heard++;
      start.apply(this, values);
    };
  });
  const heard = () => page.evaluate(() => (globalThis as unknown as { heard: number }).heard);
  const sounds = () =>
    editor.evaluate(({ hooks }) => Object.keys(hooks.blocklyWorkspace!.getAudioManager().SOUNDS_).sort());
  await expect.poll(sounds).toEqual(["click", "delete"]);
  await addBlocks(
    '<block type="looks_show" id="one" x="40" y="40"/><block type="looks_hide" id="two" x="40" y="200"/>',
  );
  const grip = async (id: string) => (await page.locator(`[data-id="${id}"] > .blocklyPath`).boundingBox())!;
  const [one, two] = [await grip("one"), await grip("two")];
  await page.mouse.move(two.x + 9, two.y + 9);
  await page.mouse.down();
  // Block two is held 9 pixels inside its corner, so it lands 12 - 9 = 3 pixels to the right of
  // and below the lower left corner of block one, near enough to connect.
  await page.mouse.move(one.x + 12, one.y + one.height + 12, { steps: 5 });
  await page.mouse.up();
  await expect.poll(heard).toBe(1);
  await page.waitForTimeout(200);
  await page.keyboard.press("Delete");
  await expect.poll(heard).toBe(2);

  // The code area is made anew.
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await expect.poll(sounds).toEqual(["click", "delete"]);
  await change("editor-sounds", { enabled: false });
  expect(await sounds()).toEqual([]);
  expect(errors).toEqual([]);
});
