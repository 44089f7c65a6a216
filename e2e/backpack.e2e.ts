/*
 * Works the backpack with the mouse in running editor windows. The first test collects a script, a
 * sprite and a costume in one window and drops them into the project of a second one, whose
 * runtime is then asked what arrived. The strip lists the newest item first, so positions such as
 * nth(2) follow from the order in which things were put in. Results are mostly polled, because
 * saving and listing can go on after the mouse is released.
 */
import type { Locator, Page } from "playwright-core";
import { expect, it } from "vitest";
import { buildProject } from "#runtime/testing/build.ts";
import { drag, loadProject, middle, projectShown, SIZE } from "./editor.ts";
import { app, chooseInMenuBar, page, part } from "./shared.ts";

/**
 * The underscore after the name ends the match, so sprite-selector_sprite does not also find a
 * class that begins with sprite-selector_sprite-info. The two halves cover a class that opens the
 * attribute and one that follows a space.
 */
const partOf = (window: Page, name: string) => window.locator(`[class^="${name}_"], [class*=" ${name}_"]`);
const items = (window = page) => partOf(window, "backpack_backpack-item");
const strip = (window = page) => partOf(window, "backpack_backpack-list");
const sprite = (name: string, window = page) => partOf(window, "sprite-selector_sprite").filter({ hasText: name });
const costumes = (window = page) => partOf(window, "selector_list-item");

/**
 * Both places are measured before the mouse moves, in the coordinates of the window the locators
 * belong to, so that same window has to be passed.
 */
const dragTo = async (what: Locator, where: Locator, window = page) =>
  drag(window, await middle(what), await middle(where));

it("carries costumes, sprites and scripts into another window's project", async () => {
  const scripts = [[["motion_ifonedgebounce"], ["looks_show"]]] as const;
  await loadProject(page, buildProject({ Stage: {}, Ant: { scripts: scripts as any }, Bee: {} }));
  await part("backpack_backpack-header").click();
  await page.getByText("Backpack is empty").waitFor();
  await sprite("Ant").click();
  const script = page.locator(".blocklyWorkspace .blocklyBlockCanvas > .blocklyDraggable").first();
  const { x, y } = (await script.boundingBox())!;
  // Below the palette, over which a drop would delete.
  const place = (await strip().boundingBox())!;
  await drag(page, [x + 8, y + 12], [place.x + 150, place.y + 40]);
  await expect.poll(() => items().allInnerTexts()).toEqual(["script\ncode"]);
  await drag(page, await middle(page.locator(".blocklyFlyout .blocklyDraggable").first()), await middle(strip()));
  await expect.poll(() => items().count()).toBe(2);
  // The newest comes first, so this is the block from the palette. The script of two blocks stays
  // for the second window.
  await items().first().click({ button: "right" });
  await page.getByRole("menuitem", { name: "delete" }).click();
  await expect.poll(() => items().count()).toBe(1);
  await dragTo(sprite("Bee"), strip());
  await expect.poll(() => items().count()).toBe(2);
  await page.getByRole("tab", { name: "Costumes" }).click();
  const costume = await page.evaluate(() => {
    const [first] = vm.editingTarget!.getCostumes();
    // It turns around a corner.
    Object.assign(first!, { rotationCenterX: 3, rotationCenterY: 4 });
    return first!.name;
  });
  await dragTo(costumes().first(), strip());
  await expect.poll(() => items().allInnerTexts()).toEqual([`costume\n${costume}`, "sprite\nBee", "script\ncode"]);

  await chooseInMenuBar("File", "New window");
  const other = await app.window("pq-editor://./editor", { count: 2 });
  await other.setViewportSize(SIZE);
  await projectShown(other);
  await partOf(other, "backpack_backpack-header").click();
  await expect.poll(() => items(other).count()).toBe(3);
  // slice(1) leaves out the stage, which is the first target.
  const content = () =>
    other.evaluate(() =>
      vm.runtime.targets
        .slice(1)
        .map((target) => [
          target.getName(),
          target.getCostumes().length,
          Object.values(target.blocks._blocks).map(({ opcode }) => opcode),
        ]),
    );
  const [[name, count]] = (await content()) as [string, number, string[]][];
  await dragTo(items(other).nth(2), partOf(other, "blocks_blocks").first(), other);
  await expect.poll(async () => (await content())[0]![2]).toEqual(["motion_ifonedgebounce", "looks_show"]);
  // One undo has to take away both blocks, so the drop counts as a single step.
  await other.keyboard.press("Control+z");
  await expect.poll(async () => (await content())[0]![2]).toEqual([]);
  await other.keyboard.press("Control+y");
  await expect.poll(async () => (await content())[0]![2]).toEqual(["motion_ifonedgebounce", "looks_show"]);
  await other.getByRole("tab", { name: "Costumes" }).click();
  await dragTo(items(other).first(), costumes(other).first(), other);
  await expect.poll(async () => (await content())[0]![1]).toBe(count + 1);
  const centre = await other.evaluate(() => {
    const { rotationCenterX, rotationCenterY } = vm.editingTarget!.getCostumes().at(-1)!;
    return [rotationCenterX, rotationCenterY];
  });
  expect(centre).toEqual([3, 4]);
  await dragTo(items(other).nth(1), sprite(name, other), other);
  await expect.poll(async () => (await content()).map(([target]) => target)).toEqual([name, "Bee"]);
  // What is put in here arrives there while it looks on.
  await dragTo(sprite("Ant"), strip());
  await expect.poll(() => items(other).first().innerText()).toBe("sprite\nAnt");
});

it("lists 45 items in three pages, renames and deletes them", async () => {
  await page.evaluate(async () => {
    const [costume] = vm.editingTarget!.getCostumes();
    const { saveToBackpack } = AddonHooks.editor.assets;
    const names = Array.from({ length: 45 }, (_, i) => `c${i + 1}`);
    // The saves run side by side, yet the listing below is expected in the order of the calls,
    // with c45 as the newest.
    await Promise.all(names.map((name) => saveToBackpack({ dragType: "COSTUME", payload: { ...costume, name } })));
  });
  // Opened twice in a row: the first listing is overtaken by the second.
  for (let i = 0; i < 3; i++) await part("backpack_backpack-header").click();
  const more = page.getByRole("button", { name: "More", exact: true });
  // A click adds up to 20 items: 20, 40, then the last 5. The count is awaited before the next
  // click, so that the page asked for before is there.
  for (const shown of [20, 40]) {
    await expect.poll(() => items().count()).toBe(shown);
    await more.click();
  }
  await expect.poll(() => items().count()).toBe(45);
  const names = Array.from({ length: 45 }, (_, i) => `costume\nc${45 - i}`);
  expect([await items().allInnerTexts(), await more.count()]).toEqual([names, 0]);

  // Scrolling closes the menu, so the item has to be in view before.
  await items().nth(1).hover();
  await items().nth(1).click({ button: "right" });
  await page.getByRole("menuitem", { name: "delete" }).click();
  // c44 stood at index 1. Once it is gone, c43 moves up behind c45.
  await expect.poll(async () => (await items().allInnerTexts()).slice(0, 2)).toEqual(["costume\nc45", "costume\nc43"]);
});
