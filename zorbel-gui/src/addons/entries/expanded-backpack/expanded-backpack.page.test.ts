/*
 * Fills the backpack by dragging a sprite into it, then compares the layout under the default
 * settings, under changed ones and with the add-on off.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the backpack shows its things in rows, with large pictures", async () => {
  const { change, errors, page, part } = await openEditor({ "expanded-backpack": {} });
  const list = part("backpack_backpack-list");
  const items = part("backpack_backpack-list-inner").locator("> *");
  await page.getByText("Backpack", { exact: true }).click();
  const tile = (await part("sprite-selector_sprite").first().boundingBox())!;
  // Each drop is awaited before the next begins, so that the count tells which drag failed.
  for (let count = 1; count <= 12; count++) {
    const { x, y } = (await list.boundingBox())!;
    await page.mouse.move(tile.x + 30, tile.y + 30);
    await page.mouse.down();
    await page.mouse.move(x + 100, y + 50, { steps: 3 });
    await page.mouse.up();
    await expect.poll(() => items.count()).toBe(count);
  }
  const look = async () => {
    // Tiles of one row share their top edge, so the number of different tops is the number of
    // rows.
    const places = await items.evaluateAll((elements) => elements.map((each) => each.getBoundingClientRect().top));
    const picture = await items.locator("img").first().boundingBox();
    return { height: (await list.boundingBox())!.height, rows: new Set(places).size, isLarge: picture!.height > 32 };
  };
  // Two visible rows of 88 pixels make 176.
  await expect.poll(look).toEqual({ height: 176, rows: 2, isLarge: true });
  await change("expanded-backpack", { rows: 1, upscale: false });
  // The height now shows one row, while the twelve things still fill two.
  await expect.poll(look).toEqual({ height: 88, rows: 2, isLarge: false });
  await change("expanded-backpack", { enabled: false });
  await expect.poll(look).toEqual({ height: 88, rows: 1, isLarge: false });
  expect(errors).toEqual([]);
});
