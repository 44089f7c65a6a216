/*
 * Checks in a real browser how menus treat focus, position, order, closing and very long lists.
 * The setup before each test opens a page with the kit and stores it in `page`. Code inside
 * `page.evaluate` runs in that page, where `kit` and `workspace` are globals, and hands back plain
 * values to compare. Clicks and keys sent through Playwright count as the user's, while calls
 * inside `evaluate` stand for programs.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

let page: Page;

beforeEach(async () => {
  ({ page } = await openKitPage("page=script&toolbox=1"));
});

/**
 * Gives the id, because an element itself can't be passed from the page to the test.
 */
const focused = () => page.evaluate(() => document.activeElement?.id);

test("the keyboard stays in a text field outside while a program selects blocks and closes menus", async () => {
  await page.evaluate(() => {
    const input = document.createElement("input");
    input.id = "outside";
    input.style.cssText = "position:fixed;right:0;top:0;z-index:100";
    document.body.append(input);
    const event = new PointerEvent("pointerdown", { clientX: 600, clientY: 300 });
    // The row closes the menu before it runs the callback, so the input gets the focus last.
    kit.ContextMenu.show(event, [{ text: "One", callback: () => input.focus() }]);
  });
  await page.locator(".goog-menuitem").click();
  expect(await focused()).toBe("outside");
  await page.evaluate(async () => {
    // The press counts as the user's until its release has been dealt with.
    await new Promise((done) => setTimeout(done));
    // The press is over and the input has the focus, so `mayTakeFocus` is false and selecting must
    // leave the keyboard alone.
    workspace.getTopBlocks(true)[0].select();
    kit.hideChaff();
  });
  // Typing shows that the keys really arrive in the input, beyond what `document.activeElement`
  // reports.
  await page.keyboard.type("a");
  expect(await focused()).toBe("outside");
  expect(await page.locator("#outside").inputValue()).toBe("a");
});

test("a dropdown stands inside the window where the code area reaches out of it", async () => {
  const { bottom, top } = await page.evaluate(async () => {
    // Makes the code area taller than the window, so that room inside the area is no proof of room
    // on the screen.
    workspace.getInjectionDiv().parentElement!.style.height = "2000px";
    const block = kit.Xml.domToWorkspaceBlock(
      kit.Xml.textToDom('<block type="event_whenkeypressed" id="key" x="0" y="0"/>') as Element,
      workspace,
    );
    const { top } = block.getSvgRoot().getBoundingClientRect();
    // Puts the block's top 150 pixels above the window's lower edge. `moveBy` takes workspace
    // units, hence the division: with a window height of 720, a top of 100 and a scale of 0.5, it
    // moves by 940 units, which are 470 pixels.
    block.moveBy(0, (innerHeight - 150 - top) / workspace.scale);
    await new Promise(requestAnimationFrame);
    (block.getField("KEY_OPTION") as any).showEditor();
    return document.querySelector(".blocklyDropDownDiv")!.getBoundingClientRect();
  });
  // Both edges count, since a menu that turns upwards to clear the bottom could leave the window
  // at the top.
  expect(top).toBeGreaterThanOrEqual(0);
  expect(bottom).toBeLessThanOrEqual(page.viewportSize()!.height);
});

test("added entries keep their order, whoever was there first", async () => {
  await page.evaluate(() => {
    for (const [text, place] of [
      ["last", 1],
      ["second", undefined],
      ["first", -1],
    ] as const) {
      // Registered in the reverse of the expected order, so only `place` can put them right: -1,
      // then 0 for the undefined one, then 1. Each builder appends its row, so builders that run
      // later stand further down.
      kit.ContextMenu.addDynamicMenuItem((items) => [...items, { text }], { targetNames: ["blocks"], place });
    }
    const [block] = workspace.getTopBlocks(true);
    block.showContextMenu(new PointerEvent("pointerdown", { clientX: 600, clientY: 300 }));
  });
  // The block's own items come first and are left out of the comparison.
  expect((await page.locator(".goog-menuitem").allInnerTexts()).slice(-3)).toEqual(["first", "second", "last"]);
});

test("the category that has opened a menu gets the keyboard back", async () => {
  const category = page.locator(".zorbelCategoryMenuRow").nth(1);
  // Has to come before the menu opens, because `show` remembers the element focused at that moment
  // as the one to return to.
  await category.focus();
  await page.evaluate(() => kit.ContextMenu.show(new PointerEvent("contextmenu"), [{ text: "One" }]));
  // The focus goes back only if the menu had it when it closed, so this is checked first.
  expect(await page.locator(".goog-menu:focus").count()).toBe(1);
  await page.keyboard.press("Escape");
  expect(await category.evaluate((row) => row === document.activeElement)).toBe(true);
});

test("a press anywhere else in the page closes the menu", async () => {
  await page.evaluate(() => {
    const stage = document.createElement("div");
    stage.id = "stage";
    stage.style.cssText = "position:fixed;right:0;top:0;width:50px;height:50px;z-index:100";
    // It keeps the focus where it is.
    stage.addEventListener("mousedown", (event) => event.preventDefault());
    document.body.append(stage);
    kit.ContextMenu.show(new PointerEvent("pointerdown", { clientX: 600, clientY: 300 }), [{ text: "One" }]);
  });
  // Without this, the zero below would also be met by a menu that never opened.
  expect(await page.locator(".goog-menuitem").count()).toBe(1);
  // The stage cancels `mousedown`, so no change of focus can close the menu; the listener for
  // `pointerdown` on the document has to do it.
  await page.locator("#stage").click();
  expect(await page.locator(".goog-menuitem").count()).toBe(0);
});

test("the menu of a block closes when somebody else deletes the block", async () => {
  await page.evaluate(() => {
    const [block] = workspace.getTopBlocks(true);
    block.showContextMenu(new PointerEvent("pointerdown", { clientX: 600, clientY: 300 }));
  });
  expect(await page.locator(".goog-menuitem").count()).toBeGreaterThan(0);
  await page.evaluate(() => {
    // The deletion comes as an event from elsewhere, without a press in the page, so the menu can
    // close only because its block goes.
    kit.showEditsOfOthers(workspace, [{ type: "delete", blockId: workspace.getTopBlocks(true)[0].id } as never]);
  });
  expect(await page.locator(".goog-menuitem").count()).toBe(0);
});

test("rows answer to made-up presses wherever scripts have moved them, and a disabled one does nothing", async () => {
  const chosen = await page.evaluate(() => {
    const chosen: string[] = [];
    const item = (text: string, enabled = true) => ({ text, enabled, callback: () => chosen.push(text) });
    const press = (text: string) => {
      kit.ContextMenu.show(new PointerEvent("pointerdown"), [item("a"), item("b", false), item("&#34;c")]);
      const menu = kit.WidgetDiv.DIV!.firstElementChild!;
      // Turns the order a, b, c into c, a, b, so a menu that found its rows by position would run
      // the wrong callback.
      menu.prepend(menu.lastElementChild!);
      // Matches the text as written: were a label read as HTML, `&#34;` would turn into a
      // quotation mark and no row would be found.
      const row = [...menu.children].find(({ textContent }) => textContent === text)!;
      // The events must bubble, as the listeners sit on the menu's element. Without the
      // `mousedown`, the release would count as the end of the opening press, since both are at 0,
      // 0, and would choose nothing.
      for (const type of ["mousedown", "mouseup"]) row.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    };
    for (const text of ["&#34;c", "b", "a"]) press(text);
    return chosen;
  });
  expect(chosen).toEqual(["&#34;c", "a"]);
});

test("a menu of thousands of rows, some with names of megabytes, is laid out where it is in view, and wide enough", async () => {
  const found = await page.evaluate(async () => {
    // Well above the 500 rows from which a menu puts off the layout of its rows.
    for (let i = 0; i < 3000; i++) (workspace as any).createVariable(`no ${i}`, "", `v${i}`);
    (workspace as any).createVariable("the longest of all these names", "", "long");
    const block = workspace.newBlock("data_setvariableto");
    block.initSvg();
    kit.renderNow();
    const open = async () => {
      (block.getField("VARIABLE") as any).showEditor_();
      // Waits until a frame has been drawn, because the browser decides while rendering which rows
      // it skips.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      return [...document.querySelectorAll<HTMLElement>(".blocklyDropdownMenu .goog-menuitem")];
    };
    const rows = await open();
    // Asks the row's child, since skipping concerns the contents of a row and not the row itself.
    const laidOut = rows.filter((row) => row.firstElementChild!.checkVisibility({ contentVisibilityAuto: true }));
    // This row is far down the list, yet its name must fit, so its width has to count before it
    // comes into view.
    const { clientWidth, scrollWidth } = rows.find(({ dataset }) => dataset.value === "long")!;
    kit.hideChaff();
    (workspace as any).createVariable("x".repeat(2_000_000), "", "huge");
    const letters = (await open()).map(({ textContent }) => textContent!.length);
    return {
      rows: rows.length > 3000,
      few: laidOut.length < 100,
      cut: scrollWidth > clientWidth,
      most: Math.max(...letters),
    };
  });
  // The name of 2,000,000 letters arrives as 1000, because `showDropdownMenu` cuts the labels.
  expect(found).toEqual({ rows: true, few: true, cut: false, most: 1000 });
});

test("a menu with a long name stays in the page, and takes no clicks while it fades away", async () => {
  const found = await page.evaluate(async () => {
    // Short enough to escape the cut at 1000 letters, and without a space where the line could
    // break.
    (workspace as any).createVariable("x".repeat(300), "", "long");
    const block = workspace.newBlock("data_setvariableto");
    block.initSvg();
    block.render();
    (block.getField("VARIABLE") as any).showEditor_();
    const row = document.querySelector<HTMLElement>('.goog-menuitem[data-value="long"]')!;
    const { left, right, top, width } = row.getBoundingClientRect();
    // Tests a spot measured while the menu was open, so the second call asks about the same place
    // during the fading.
    const isHit = () => row.contains(document.elementFromPoint(left + width / 2, top + 10));
    const inside = left >= 0 && right <= innerWidth && row.scrollWidth <= row.clientWidth;
    const shown = isHit();
    // The variant with the animation, so the row is still in the page when it is tested again.
    kit.DropDownDiv.hide();
    return { inside, shown, fading: isHit() };
  });
  expect(found).toEqual({ inside: true, shown: true, fading: false });
});
