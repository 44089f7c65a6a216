/*
 * Wraps methods of the kit in a browser page and checks that the kit then calls the wrappers. The
 * table pairs names, parted by spaces, with an act that should lead the kit to them; the test
 * wraps the methods of one entry, performs its act and gathers the names that were not called.
 * Entries share one page and run in the order of the table, so what one act leaves behind, such as
 * a deleted block, holds for the later ones.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openKitPage } from "./testing/page.ts";
import type { Toolbox } from "./toolbox/toolbox.ts";

/** Operations that add-ons stand around, and what makes the kit call them. */
const acts: Record<string, (page: Page) => Promise<unknown>> = {
  "Gesture.doBlockClick_": (page) => press(page, "say"),
  "Gesture.doWorkspaceClick_": (page) => page.mouse.click(900, 700),
  "Gesture.handleRightClick BlockSvg.showContextMenu_ ContextMenu.show WidgetDiv.hide": async (page) => {
    await press(page, "say", "right");
    await page.keyboard.press("Escape");
  },
  "Gesture.startDraggingBlock_ WorkspaceSvg.isDeleteArea WorkspaceSvg.isInsideBlocksArea BlockSvg.bumpNeighbours_":
    async (page) => {
      // Neighbours may be moved some time after the drop, so this act waits longer than the 50 ms
      // that follow every act.
      await press(page, "list", "left", [60, 20]);
      await page.waitForTimeout(300);
    },
  "BlockSvg.dispose": async (page) => {
    await press(page, "pen");
    await page.keyboard.press("Delete");
  },
  "FieldNumber.showEditor_ BlockSvg.render": async (page) => {
    await press(page, "deg");
    await page.keyboard.type("123456");
    await page.keyboard.press("Enter");
  },
  "FieldVariable.dropdownCreate FieldDropdown.getOptions DropDownDiv.show DropDownDiv.clearContent FieldVariable.onItemSelected Variables.renameVariable":
    async (page) => {
      await page.locator(".blocklyBlockCanvas [data-id=set] .blocklyDropdownText").first().click();
      await page.locator(".goog-menuitem", { hasText: "Rename" }).click();
    },
  "WorkspaceSvg.translate WorkspaceSvg.scroll": (page) => page.mouse.wheel(30, 30),
  "WorkspaceSvg.zoom WorkspaceSvg.setScale": (page) => page.locator(".blocklyZoom > *").first().click(),
  "WorkspaceDragger.drag WorkspaceDragger.endDrag": async (page) => {
    await page.mouse.move(900, 700);
    await page.mouse.down();
    await page.mouse.move(850, 650, { steps: 3 });
    await page.mouse.up();
  },
  "Toolbox.setSelectedItem Flyout.stepScrollAnimation": (page) =>
    page.locator('[data-category-id="operators"]').click(),
  "Toolbox.selectCategoryById": (page) =>
    page.evaluate(() => (workspace.getToolbox() as Toolbox).setSelectedCategoryById("looks")),
  "BubbleDragger.endBubbleDrag": async (page) => {
    await page.evaluate(() => workspace.getBlockById("say")!.setCommentText("note"));
    const bar = (await page.locator('.blocklyBubbleCanvas [class*="TopBar"]').first().boundingBox())!;
    await drag(page, [bar.x + bar.width / 2, bar.y + bar.height / 2], [30, 30]);
  },
  "kit.init_ Toolbox.position CategoryMenu.createDom CategoryMenu.populate Category.createDom Flyout.position Flyout.show Flyout.reflow Flyout.setBackgroundPath_ BlockSvg.jsonInit BlockSvg.interpolate_ BlockSvg.updateColour FieldLabel.init FieldVariableGetter.init":
    (page) =>
      page.evaluate(() => {
        // The page's own workspace was built before these methods were wrapped, so a second one is
        // built here. Hidden by visibility, its element still takes up the window and can be laid
        // out.
        const element = document.body.appendChild(document.createElement("div"));
        element.style.cssText = "position:fixed;inset:0;visibility:hidden";
        const toolbox = `<xml><category id="a" name="A" colour="#123456" secondaryColour="#123456">
          <block type="data_variable"><field name="VARIABLE" id="v">v</field></block></category></xml>`;
        kit.inject(element, { media: "../media/default/", toolbox }).dispose();
        element.remove();
      }),
};

async function drag(page: Page, [x, y]: [number, number], [dx, dy]: [number, number]): Promise<void> {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + dx, y + dy, { steps: 3 });
  await page.mouse.up();
}

/**
 * Presses a block a little inside its upper left corner, in pixels of the window: a box at 100,
 * 200 is pressed at 105, 208, and the way 60, 20 then ends at 165, 228. With a way, the left
 * button is used whatever button is given.
 */
async function press(page: Page, id: string, button: "left" | "right" = "left", way?: [number, number]) {
  const { x, y } = (await page.locator(`.blocklyBlockCanvas [data-id="${id}"] > .blocklyPath`).first().boundingBox())!;
  if (way) await drag(page, [x + 5, y + 8], way);
  else await page.mouse.click(x + 5, y + 8, { button });
}

test("whoever replaces an operation of the kit is asked from then on", async () => {
  const { page, errors } = await openKitPage("page=script&toolbox=1&scale=0.8");
  const unheard: string[] = [];
  for (const [names, act] of Object.entries(acts)) {
    await page.evaluate((names) => {
      // Wrappers of earlier entries stay in place but write to their own former set, so their late
      // calls do not count here.
      const heard = ((window as any).heard = new Set<string>());
      for (const name of names) {
        const [owner, method] = name.split(".");
        const object = owner === "kit" ? kit : (kit as any)[owner];
        // Methods of instances are replaced on the prototype, as for Gesture; a function such as
        // kit.init_ is replaced on the object itself.
        const holder = typeof object === "function" && object.prototype[method] ? object.prototype : object;
        const former = holder[method];
        // Not an arrow function, since it has to hand on the object it is called on. The name is
        // noted first, so a method that throws still counts as called.
        holder[method] = function (...values: unknown[]) {
          heard.add(name);
          return former.apply(this, values);
        };
      }
    }, names.split(" "));
    await act(page);
    await page.waitForTimeout(50);
    const heard = await page.evaluate(() => [...(window as any).heard] as string[]);
    unheard.push(...names.split(" ").filter((name) => !heard.includes(name)));
  }
  expect(unheard).toEqual([]);
  expect(errors).toEqual([]);
});
