/*
 * Counts the icons, tooltips and labels that are visible in the file menu group for each choice of
 * the setting, in a wide and in a narrow window. After the add-on is turned off, icons and labels
 * both have to be back.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the menus show icons, labels or both, and always one of them", async () => {
  const { change, page, part } = await openEditor({ "custom-menu-bar": {} });
  const items = part("menu-bar_file-group").locator('> [class*="menu-bar_hoverable_"]');
  /** How many items show which of them. */
  const shown = () =>
    items.evaluateAll((elements) => {
      const counts = { icons: 0, tooltips: 0, labels: 0 };
      for (const element of elements) {
        const icon = element.querySelector(":scope > img")!;
        if (icon.checkVisibility()) counts.icons++;
        // A title on a hidden icon cannot be pointed at, so it counts only together with a visible
        // one.
        if (icon.checkVisibility() && icon.getAttribute("title")) counts.tooltips++;
        if (element.querySelector(":scope > span")!.checkVisibility()) counts.labels++;
      }
      return counts;
    });
  const all = await items.count();
  const icons = { icons: all, tooltips: all, labels: 0 };
  const labels = { icons: 0, tooltips: 0, labels: all };
  const both = { ...icons, labels: all };
  for (const [choice, wide] of Object.entries({ both, icons, labels })) {
    await change("custom-menu-bar", { "menu-labels": choice });
    expect(await shown()).toEqual(wide);
    await page.setViewportSize({ width: 1100, height: 800 });
    // In the narrow window icons replace the labels whatever was chosen, even with "labels", so no
    // item is left empty.
    expect(await shown()).toEqual(icons);
    await page.setViewportSize({ width: 1280, height: 800 });
  }
  await change("custom-menu-bar", { enabled: false });
  expect(await shown()).toEqual(both);
});
