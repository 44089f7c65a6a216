/*
 * Checks in a real editor that the sprite properties panel opens and closes by button,
 * double-click, keyboard and mouse leaving, and that disabling the addon leaves nothing behind.
 * The height of the panel tells its state, with 0 for closed. Animations are set to "none" so that
 * no height in between is measured.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const id = "sprite-properties";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }, { locale: "de" }] as const)(
  "the panel opens and closes, %j",
  async (look) => {
    const { change, editor, errors, page, part } = await openEditor({ [id]: { transitionDuration: "none" } }, look);
    const panel = part("sprite-info_sprite-info");
    const tiles = part("sprite-selector_sprite");
    // A closed panel still has a box, only without height, so the result is not null.
    const height = async () => (await panel.boundingBox())!.height;
    await editor.evaluate(({ vm }) => vm.duplicateSprite(vm.editingTarget!.id));
    await tiles.nth(1).waitFor();

    // The button follows the selection.
    await expect.poll(height).toBe(0);
    await tiles.first().click();
    const open = tiles.first().locator(".za-sprite-properties-info-btn");
    // The first click opens the panel and takes the button away; the second must not count as a
    // double-click on the tile, which would close it again.
    await open.dblclick();
    await expect.poll(height).toBe(look.locale === "de" ? 141 : 109);
    await open.waitFor({ state: "hidden" });
    // All fields are in view.
    const { y, height: shown } = (await panel.boundingBox())!;
    // Each field and button has to lie between the upper and the lower edge of the panel, so a
    // height too small for its rows fails here.
    for (const field of await panel.locator("input, button").all()) {
      const box = (await field.boundingBox())!;
      expect(box.y).toBeGreaterThan(y);
      expect(box.y + box.height).toBeLessThanOrEqual(y + shown);
    }
    await panel.locator(".za-sprite-properties-close-btn").click();
    await expect.poll(height).toBe(0);
    await tiles.nth(1).dblclick();
    await expect.poll(height).toBeGreaterThan(100);
    await tiles.nth(1).dblclick();
    await expect.poll(height).toBe(0);

    // The keyboard goes on at the button that is there.
    const focused = () => page.evaluate(() => document.activeElement!.className);
    // Enter causes a click with detail 0, the case in which the script moves the focus to the
    // other button.
    await page.locator(".za-sprite-properties-info-btn").press("Enter");
    await expect.poll(height).toBeGreaterThan(100);
    expect(await focused()).toBe("za-sprite-properties-close-btn");
    await page.keyboard.press("Enter");
    await expect.poll(height).toBe(0);
    expect(await focused()).toBe("za-sprite-properties-info-btn");

    await change(id, { enabled: false });
    await expect.poll(height).toBeGreaterThan(95);
    // The first selector finds the buttons, the second the classes on the body.
    expect(await page.locator('[class*="za-sprite-properties"], [class*="-sprite-properties"]').count()).toBe(0);
    // With hideByDefault off the panel is open at once, so its close button shows without a click.
    await change(id, { enabled: true, hideByDefault: false });
    await panel.locator(".za-sprite-properties-close-btn").waitFor();
    expect(errors).toEqual([]);
  },
);

test("the panel closes by itself behind the mouse, but not while somebody types there", async () => {
  const { errors, page, part } = await openEditor({ [id]: { autoCollapse: true, transitionDuration: "none" } });
  const panel = part("sprite-info_sprite-info");
  // The corner of the page lies outside the sprite pane, so moving there makes the mouse leave it.
  const leave = () => page.mouse.move(5, 5);
  const open = page.locator(".za-sprite-properties-info-btn");
  await open.click();
  await leave();
  await panel.waitFor({ state: "hidden" });

  await open.click();
  const name = panel.locator("input").first();
  // Filling puts the focus into the field, which keeps the panel open when the mouse goes. Losing
  // the focus then triggers the focusout listener, and the panel closes.
  await name.fill("Ada");
  await leave();
  await name.press("Enter");
  await part("sprite-selector_sprite").getByText("Ada").waitFor();
  await name.evaluate((field) => field.blur());
  await panel.waitFor({ state: "hidden" });

  await open.click();
  await panel.locator("input").last().click();
  await page.locator('[class*="direction-picker_button-row_"]').waitFor();
  await leave();
  // That nothing happens can't be polled for, so a wrong collapse gets 100 milliseconds to show
  // itself.
  await page.waitForTimeout(100);
  expect(await panel.isVisible()).toBe(true);
  expect(errors).toEqual([]);
});
