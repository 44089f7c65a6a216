/*
 * Opens the editor with two of the settings given and checks which extensions the palette holds.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the chosen extensions are in the palette from the start", async () => {
  const { editor, errors, page } = await openEditor({ "load-extensions": { music: false, translate: true } });
  const categories = page.locator("[data-extension-id]");
  const ids = () => categories.evaluateAll((rows) => rows.map((row) => (row as HTMLElement).dataset.extensionId));
  // Pen was not given, so its default, on, counts; music would be on as well, but was switched
  // off.
  await expect.poll(ids).toEqual(["pen", "translate"]);
  // Nobody is asked to save what he has not done.
  expect(await editor.evaluate(({ store }) => store.getState().zorbelGui.projectChanged)).toBe(false);
  expect(errors).toEqual([]);
});
