import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

let page: Page;
let errors: string[];

beforeEach(async () => {
  ({ page, errors } = await openKitPage("page=script&toolbox=1"));
});

const selected = () => page.evaluate(() => (workspace.getToolbox() as any).getSelectedCategoryId());

test("a click on a category scrolls there, and scrolling selects the category in view", async () => {
  await page.locator('[data-category-id="sensing"]').click();
  await expect.poll(() => page.evaluate(() => (workspace.getFlyout() as any).scrollTarget)).toBeNull();
  const heading = page.locator(".blocklyFlyoutLabelText", { hasText: "Sensing" });
  expect((await heading.boundingBox())?.y).toBeLessThan(40);
  expect(await selected()).toBe("sensing");

  await page.mouse.move(200, 300);
  await page.mouse.wheel(0, -100_000);
  await expect.poll(selected).toBe("motion");
});

test("a new variable comes with its checkbox, and all other palette blocks stay as they are", async () => {
  const result = await page.evaluate(async () => {
    const palette = workspace.getFlyout()!.getWorkspace();
    const before = palette.getTopBlocks(false);
    const told: string[] = [];
    palette.addChangeListener((event: any) => {
      if (event.element === "checkbox") told.push(`${event.blockId} ${event.newValue}`);
    });
    (workspace as any).createVariable("zz points", "", "zz");
    (workspace.getFlyout() as any).setCheckboxState("zz", true);
    (workspace.getFlyout() as any).setCheckboxState("zz", true);
    kit.Events.flush();
    const after = palette.getTopBlocks(false);
    return { told, gone: before.filter((block) => !after.includes(block)).length, added: after.length - before.length };
  });
  expect(result).toEqual({ told: ["zz true"], gone: 0, added: 1 });
});

test("a palette block whose variable is deleted shows another one", async () => {
  const chosen = () =>
    page.evaluate(() =>
      workspace.getFlyout()!.getWorkspace().getBlockById("control_for_each")?.getField("VARIABLE")?.getText(),
    );
  expect(await chosen()).toBe("score");
  await page.evaluate(() => {
    (workspace as any).createVariable("lives", "", "lives");
    (workspace as any).deleteVariableInternal_(workspace.getVariableMap().getVariableById("score"));
  });
  await expect.poll(chosen).toBe("lives");
});

test("a block keeps the grabbed point under the pointer at every zoom, and leaves no trace when it goes back", async () => {
  await page.evaluate(() => workspace.setScale(1.5));
  const from = await page.evaluate(() => {
    const { left, top } = workspace
      .getFlyout()!
      .getWorkspace()
      .getBlockById("motion_ifonedgebounce")!
      .getSvgRoot()
      .getBoundingClientRect();
    return { x: left, y: top };
  });
  const steps = await page.evaluate(() => workspace.getUndoStack().length);
  await page.mouse.move(from.x + 20, from.y + 10);
  await page.mouse.down();
  await page.mouse.move(from.x + 60, from.y + 30);
  await page.mouse.move(800, 500, { steps: 3 });
  const held = (await page.locator(".blocklyBlockDragSurface .blocklyDragging").boundingBox())!;
  const growth = 1.5 / (await page.evaluate(() => workspace.options.zoomOptions.startScale));
  expect(Math.abs(800 - held.x - 20 * growth)).toBeLessThan(8);
  expect(Math.abs(500 - held.y - 10 * growth)).toBeLessThan(8);

  await page.mouse.move(200, 400, { steps: 3 });
  expect(await page.locator(".blocklyToolboxDelete").count()).toBe(1);
  await page.mouse.up();
  await page.evaluate(() => kit.Events.flush());
  expect(await page.evaluate(() => workspace.getUndoStack().length)).toBe(steps);
  expect(errors).toEqual([]);
});
