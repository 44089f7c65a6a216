/*
 * Follows the lower edge of the drawn code area while the add-on is switched off and on again
 * without a reload.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the code area takes the backpack's place and gives it back", async () => {
  const { change, page, part } = await openEditor({ "pq-remove-backpack": {} }, { windows: false });
  const drawing = page.locator(".injectionDiv > .blocklySvg");
  const bottom = async () => {
    const { y, height } = (await drawing.boundingBox())!;
    return Math.round(y + height);
  };
  // Polled, since the drawing may get its new size some time after the switch.
  await expect.poll(bottom).toBe(800);
  await change("pq-remove-backpack", { enabled: false });
  // The edge is only worth measuring once the backpack is there.
  await part("backpack_backpack-container").waitFor();
  await expect.poll(bottom).toBeLessThan(780);
  await change("pq-remove-backpack", { enabled: true });
  await expect.poll(bottom).toBe(800);
});
