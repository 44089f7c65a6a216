/*
 * Copies in the paint editor of a real page and looks at what the system's clipboard holds
 * afterwards. A bitmap has to arrive as a PNG, while a vector drawing or a disabled addon has to
 * leave the earlier text alone.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("a copied bitmap is there for other programs", async () => {
  const { change, dispatch, errors, page, part } = await openEditor({ "bitmap-copy": {} });
  // Without these grants the page could not read the clipboard back to check it.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  await canvas.waitFor();
  /** Copies everything that is drawn, and tells what the system's clipboard has then. */
  const copy = async () => {
    // The marker replaces what an earlier copy left, so an old image cannot pass for a new one.
    await page.evaluate(() => navigator.clipboard.writeText("before"));
    await canvas.click({ position: { x: 5, y: 5 } });
    await page.keyboard.press("Control+c");
    // Where nothing is to be copied there is no event to wait for, so a fixed pause has to do.
    await page.waitForTimeout(300);
    return page.evaluate(async () => {
      const [item] = await navigator.clipboard.read();
      if (!item!.types.includes("image/png")) return item!.types;
      const { width, height } = await createImageBitmap(await item!.getType("image/png"));
      return width > 50 && height > 50;
    });
  };
  expect(await copy()).toEqual(["text/plain"]);
  await dispatch({ type: "zorbel-paint/formats/CHANGE_FORMAT", format: "BITMAP" });
  // The change of format takes a while to reach the canvas, so the whole copy is repeated until an
  // image turns up.
  await expect.poll(copy).toBe(true);
  await change("bitmap-copy", { enabled: false });
  expect(await copy()).toEqual(["text/plain"]);
  expect(errors).toEqual([]);
});
