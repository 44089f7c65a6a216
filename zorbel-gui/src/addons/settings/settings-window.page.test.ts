/*
 * Drives the add-on settings page in a real browser, for what needs layout, scrolling, focus,
 * dialogs and true key presses. Each test gets a page with empty storage, finds add-ons by the
 * name on their switch, and reads results from the page or from `localStorage`. Tests that also
 * watch for page errors compare `errors` with an empty list at their end.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openPage } from "#testing/page.ts";

let page: Page;
let errors: string[];
beforeEach(async () => {
  ({ page, errors } = await openPage("zorbel-gui/src/addons/testing/settings.html"));
  // Storage belongs to the page's origin, so it can be cleared only once the page is open. The
  // reload then makes the page start from the empty storage.
  await page.evaluate(() => localStorage.clear());
  await page.reload();
  await page.getByRole("article").first().waitFor();
});

const search = (text: string) => page.getByPlaceholder("Search").fill(text);
/**
 * The name has to match exactly, or an add-on whose name contains another's would be found as
 * well.
 */
const addon = (name: string) =>
  page.getByRole("article").filter({ has: page.getByRole("switch", { name, exact: true }) });

test("all add-ons stand in their groups; a dangerous one is switched on only after a question", async () => {
  const groups = await page.locator("button[aria-expanded]").allInnerTexts();
  expect(groups).toEqual(["New (1)", "Others (78)", "Caution! (5)"]);
  // The group of dangerous add-ons begins closed, and its switches are out of reach until it is
  // opened.
  expect(await page.getByRole("switch", { name: "Hide backpack" }).count()).toBe(0);
  await page.getByText("Caution! (5)").click();
  const backpack = page.getByRole("switch", { name: "Hide backpack" });
  let question = "";
  // Has to be registered before the click: the dialog blocks the page until it is answered, and
  // Playwright dismisses it unasked if nobody listens. The first answer is no and leaves the
  // switch off, the second is yes.
  page.once("dialog", (dialog) => {
    question = dialog.message();
    void dialog.dismiss();
  });
  await backpack.click();
  expect(question).toContain("dangerous");
  expect(await backpack.isChecked()).toBe(false);
  page.once("dialog", (dialog) => void dialog.accept());
  await backpack.click();
  await expect.poll(() => backpack.isChecked()).toBe(true);
  expect(errors).toEqual([]);
});

test("what was switched stays under the pointer when the note about a reload comes and goes", async () => {
  // Once with the full list and once with the filtered one, which leaves much less to scroll.
  for (const wanted of ["", "folders"]) {
    await search(wanted);
    await page.evaluate(() => scrollTo(0, 0));
    const folders = page.getByRole("switch", { name: "Sprite folders" });
    const place = async () => Math.round((await folders.boundingBox())!.y);
    const before = await place();
    // Clicked from within the page, since Playwright's own click may scroll the element into view
    // and spoil the measured place.
    await folders.evaluate((element: HTMLElement) => element.click());
    const reload = page.getByRole("button", { name: "Reload now" });
    await reload.waitFor();
    expect(Math.abs((await place()) - before)).toBeLessThan(2);
    await reload.click();
    await reload.waitFor({ state: "detached" });
    expect(Math.abs((await place()) - before)).toBeLessThan(2);
    // Switched back, so that the next round begins with the add-on as this one did.
    await folders.evaluate((element: HTMLElement) => element.click());
  }
});

test("the End key leads to the end of the list", async () => {
  // In a focused text field, End would move the caret and not the page.
  await page.getByPlaceholder("Search").blur();
  await page.keyboard.press("End");
  // The pixels left below the view. Scroll positions can be fractions, hence the tolerance of 2.
  const rest = () => page.evaluate(() => document.documentElement.scrollHeight - innerHeight - scrollY);
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(0);
  await expect.poll(rest).toBeLessThan(2);
});

test("settings come and go with those that they depend on, and presets set them all", async () => {
  await search("incrementation");
  const keys = addon("Arrow key incrementation in editor");
  await keys.getByRole("switch").click();
  await keys.getByRole("radio").first().waitFor({ state: "attached" });
  await keys.getByLabel("Use custom values").check();
  await keys.getByLabel("Change on Alt+Key").fill("0.5");
  // The ready-made choices depend on custom values being off, so their radio buttons are gone.
  expect(await keys.getByRole("radio").count()).toBe(0);

  await search("snap scripts");
  const grid = addon("Snap scripts to grid");
  await grid.getByRole("switch").click();
  await grid.getByRole("button", { name: "Half-block" }).click();
  await expect.poll(() => grid.getByLabel("Grid size (px)").inputValue()).toBe("24");
  await grid.getByRole("button", { name: "Reset" }).first().click();
  await expect.poll(() => grid.getByLabel("Grid size (px)").inputValue()).toBe("40");
  // The grid size that was reset is missing here: a default is not written out, only what differs
  // from it.
  expect(await page.evaluate(() => JSON.parse(localStorage["pq:addons"]))).toEqual({
    _: 5,
    "editor-number-arrow-keys": { enabled: true, useCustom: true, altCustom: "0.5" },
    "script-snap": { enabled: true },
  });
  expect(errors).toEqual([]);
});

test("Ctrl+F leads to the search field, on keyboards for other scripts as well", async () => {
  const field = page.getByPlaceholder("Search");
  // The second one is a Cyrillic letter, which the same key types on a Russian layout. Only
  // `keyCode` 70 is common to both.
  for (const key of ["f", "а"]) {
    await field.blur();
    const isTaken = await page.evaluate((name) => {
      const press = { key: name, keyCode: 70, ctrlKey: true, bubbles: true, cancelable: true };
      // `dispatchEvent` gives false when a listener has called `preventDefault`, which here keeps
      // the browser's own search away.
      return !document.body.dispatchEvent(new KeyboardEvent("keydown", press));
    }, key);
    expect(isTaken).toBe(true);
    expect(await field.evaluate((element) => element === document.activeElement)).toBe(true);
  }
});
