/*
 * Drives the palette in a browser page: before each test `openKitPage` supplies a page with a
 * toolbox, which the test then works by mouse or by calls inside `page.evaluate`. Scrolling and
 * refilling can take several frames, so the tests wait with `expect.poll`, or until `scrollTarget`
 * is null, before they read a result. Functions given to `evaluate` run in the page, so they see
 * its `workspace` and `kit` but no variables of the test around them.
 */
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
  // `scrollTarget` is null again once the smooth scroll has arrived; before that the heading would
  // be measured on its way.
  await expect.poll(() => page.evaluate(() => (workspace.getFlyout() as any).scrollTarget)).toBeNull();
  const heading = page.locator(".blocklyFlyoutLabelText", { hasText: "Sensing" });
  expect((await heading.boundingBox())?.y).toBeLessThan(40);
  expect(await selected()).toBe("sensing");

  await page.mouse.move(200, 300);
  // A wheel leaves `scrollTarget` null, so `setMetrics_` lets the toolbox select by position. The
  // distance is far more than the palette is long and ends at its top.
  await page.mouse.wheel(0, -100_000);
  await expect.poll(selected).toBe("motion");
});

test("the category stays selected all the while when the palette is filled anew", async () => {
  await page.locator('[data-category-id="sensing"]').click();
  await expect.poll(() => page.evaluate(() => (workspace.getFlyout() as any).scrollTarget)).toBeNull();
  const chosen = await page.evaluate(() => {
    const toolbox = workspace.getToolbox() as any;
    const { setSelectedItem } = toolbox;
    const ids: string[] = [];
    // Set on the instance, this hides the method of the class: it notes the id and passes the call
    // on, so even a brief jump to another category would show up in `ids`.
    toolbox.setSelectedItem = (category: any, ...rest: unknown[]) => {
      ids.push(category.id);
      setSelectedItem.call(toolbox, category, ...rest);
    };
    // Without recycling `fill` disposes every old item and makes it anew, while `isFilling` keeps
    // the layout that follows from selecting by scroll position.
    toolbox.getFlyout().setRecyclingEnabled(false);
    toolbox.refreshSelection();
    return ids;
  });
  expect(chosen).toEqual([]);
  expect(await selected()).toBe("sensing");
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
    // The box is ticked already, so `show` returns false and no second event is fired.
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
    // The palette entry still has the same text, so `fill` would use the old block again if
    // `isOutdated` did not rule it out.
    (workspace as any).deleteVariableInternal_(workspace.getVariableMap().getVariableById("score"));
  });
  await expect.poll(chosen).toBe("lives");
});

test("a block keeps the grabbed point under the pointer at every zoom, and leaves no trace when it goes back", async () => {
  // Only the code area zooms; the palette keeps its start scale, so the copy differs in size from
  // the block that is grabbed.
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
  // With a start scale of 0.75 this would be 2: a block grabbed 20 pixels from its left edge is
  // then held 40 pixels into the copy.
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

test("of thousands of variables only those near the view have blocks, until somebody asks for all", async () => {
  const result = await page.evaluate(async () => {
    const palette = workspace.getFlyout() as any;
    const shown = palette.getWorkspace();
    // `LateBlocks.fill` puts blocks off only with this on, and only for a kind with more than 100
    // items.
    shown.setOffscreenTopBlockCullingEnabled(true);
    const { domToBlock } = kit.Xml;
    let made = 0;
    // `BlockItem.make` looks `domToBlock` up on `kit.Xml` at each call, so this wrapper counts
    // every palette block made from here on.
    kit.Xml.domToBlock = (...args) => {
      made++;
      return domToBlock(...args);
    };
    for (let i = 0; i < 3000; i++) (workspace as any).createVariable(`no ${i}`, "", `v${i}`);
    (workspace.getToolbox() as any).flushRefresh();
    const counts = [made];
    // Most variables have no block yet and count as high as the first of their kind.
    const height = palette.contentHeight;

    // They come with the view, each with its checkbox.
    (workspace.getToolbox() as any).setSelectedCategoryById("variables");
    while (palette.scrollTarget !== null) await new Promise(requestAnimationFrame);
    const lines = () =>
      [...document.querySelectorAll(".blocklyFlyoutCheckbox")].filter((box) => {
        const { top } = box.getBoundingClientRect();
        return top > 0 && top < innerHeight;
      }).length;
    const inView = lines();
    const boxes = document.querySelectorAll(".blocklyFlyoutCheckbox").length;
    counts.push(made);

    // Far below the view, this block has to be made at the moment it is asked for by id.
    const late = shown.getBlockById("v2999");
    const text = late.toString();
    // This one is still without a block. Making it now would bring its variable back, so `make`
    // has to leave it out.
    (workspace as any).deleteVariableInternal_(workspace.getVariableMap().getVariableById("v2000"));
    const names = palette.getBlocks().flatMap((block: any) => (/^v\d/.test(block.id) ? block.toString() : []));
    // Names after the gap move up by one: index 1999 is `no 1999`, index 2000 is `no 2001`.
    const ordered = names.every((name: string, i: number) => name === `no ${i < 2000 ? i : i + 1}`);
    const isGone = !workspace.getVariableMap().getVariableById("v2000");
    const places = palette.getBlocks().map((block: any) => block.getRelativeToSurfaceXY().y);
    const isBelow = places.every((y: number, i: number) => !i || y > places[i - 1]);
    // Adds up the heights again now that the late blocks are made; the total has to stay within
    // one unit of the earlier one.
    palette.reflow();
    return {
      few: counts.every((count) => count < 400),
      inView: inView > 10,
      fewBoxes: boxes < 400,
      text,
      names: names.length,
      ordered,
      isGone,
      isBelow,
      sameHeight: Math.abs(palette.contentHeight - height) < 1,
    };
  });
  expect(result).toEqual({
    few: true,
    inView: true,
    fewBoxes: true,
    text: "no 2999",
    names: 2999,
    ordered: true,
    isGone: true,
    isBelow: true,
    sameHeight: true,
  });
  expect(errors).toEqual([]);
});
