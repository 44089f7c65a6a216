/*
 * Tests the code area by dragging, clicking and typing, and compares two sides that can drift
 * apart: the runtime's blocks, read by scripts, and the drawn workspace, read by shownTypes and
 * grip. Many tests put scripts together or load them, do something that has the workspace drawn
 * anew, such as a change of sprite, theme or extension, and then check that view, undo steps,
 * selection or half-typed text came through. Positions are measured in the page, since scrolling
 * and dropping move blocks. What may come some frames later is polled.
 */
import fs from "node:fs";
import path from "node:path";
import { beforeEach, expect, it } from "vitest";
import { buildProject, type Stack } from "#runtime/testing/build.ts";
import { below, category, grip, scripts, select, shownTypes, take } from "./code-area.ts";
import { until } from "./driver.ts";
import { drag, loadProject } from "./editor.ts";
import { app, openSpriteProperties, page, part } from "./shared.ts";

// The helpers read AddonHooks.blocklyWorkspace without a check, so a test that began earlier could
// fail at its first grip. The promise is returned so that the test waits for it.
beforeEach(() => page.waitForFunction(() => AddonHooks.blocklyWorkspace));

it("runs a script that was put together with the mouse, which glows meanwhile", async () => {
  await take("events", "event_whenflagclicked", [450, 200]);
  await take("control", "control_forever", await below("event_whenflagclicked"));
  await take("motion", "motion_movesteps", await below("control_forever", true));
  // scripts follows the next connections alone, so the motion_movesteps in the mouth of the loop
  // is not listed. That it hangs there and runs is shown by x growing below.
  expect(await scripts("Pip")).toEqual(["event_whenflagclicked control_forever"]);
  await page.locator('[class^="green-flag_green-flag_"]').click();
  await expect.poll(() => page.evaluate(() => vm.editingTarget!.x)).toBeGreaterThan(0);
  const glowing = page.locator('.blocklyBlockCanvas [filter*="url"]');
  await expect.poll(() => glowing.count()).toBeGreaterThan(0);
  // It still does when the user comes back to it.
  await select("Stage");
  await expect.poll(() => glowing.count()).toBe(0);
  await select("Pip");
  await expect.poll(() => glowing.count()).toBeGreaterThan(0);
  // A change of theme makes all blocks anew.
  await glowing.first().evaluate((element) => element.classList.add("former"));
  await page.emulateMedia({ colorScheme: "dark" });
  // With the marked element gone, the glow counted next belongs to the new blocks. Without this
  // wait the old ones could satisfy the poll.
  await page.locator(".former").waitFor({ state: "detached" });
  await expect.poll(() => glowing.count()).toBeGreaterThan(0);
  await page.locator('[class^="stop-all_stop-all_"]').click();
  await expect.poll(() => glowing.count()).toBe(0);

  await category("operators").click();
  await page.mouse.click(...(await grip("operator_random", "palette")));
  await expect.poll(() => page.locator(".valueReportBox").innerText()).toMatch(/^\d+$/);
});

it("keeps scripts, view and undo steps of each sprite", async () => {
  // Values are compared as whole hundredths, so a scale of 1.2 becomes 120 and tiny floating-point
  // differences vanish. The width of the grid pattern is included because the dots have to follow
  // the zoom as well.
  const view = () =>
    page.evaluate(() => {
      const { scale, scrollX, scrollY } = AddonHooks.blocklyWorkspace;
      const dots = Number(document.querySelector('[id^="blocklyGridPattern"]')!.getAttribute("width"));
      return [scrollX, scrollY, scale, dots].map((value) => Math.round(value * 100));
    });
  await take("motion", "motion_movesteps", [450, 200]);
  // Taking the block from the palette was one undo step, and this move is a second. The two undos
  // below take them back in reverse order.
  await drag(page, await grip("motion_movesteps", "scripts"), [500, 300]);
  await page.mouse.move(600, 500);
  await page.mouse.wheel(20, 40);
  await page.locator(".blocklyZoom > *").first().click();
  const [moved, place] = [await view(), await grip("motion_movesteps", "scripts")];

  await select("Stage");
  await expect.poll(shownTypes).toEqual([]);
  // The stage gets a view of its own, scrolled and zoomed differently from Pip's. With the same
  // view on both, a mix-up would go unnoticed.
  await page.mouse.wheel(0, 150);
  await page.locator(".blocklyZoom > *").nth(1).click();
  await take("looks", "looks_nextbackdrop", [450, 250]);
  const onStage = await view();
  await select("Pip");
  await expect.poll(shownTypes).toEqual(["motion_movesteps"]);
  expect([await view(), await grip("motion_movesteps", "scripts")]).toEqual([moved, place]);

  await page.mouse.click(600, 600);
  await page.keyboard.press("Control+z");
  await expect.poll(() => grip("motion_movesteps", "scripts")).not.toEqual(place);
  // Selecting the same sprite again costs no step, and neither does a visit to another tab.
  await select("Pip");
  await page.getByRole("tab", { name: "Costumes" }).click();
  await page.getByRole("tab", { name: "Code" }).click();
  await page.mouse.click(600, 600);
  await page.keyboard.press("Control+z");
  // Had the repeated selection or the visit to the other tab left a step, this undo would have
  // been spent on it and the block would still be there.
  await expect.poll(() => scripts("Pip")).toEqual([]);
  expect(await scripts("Stage")).toEqual(["looks_nextbackdrop"]);
  await select("Stage");
  await expect.poll(shownTypes).toEqual(["looks_nextbackdrop"]);
  expect(await view()).toEqual(onStage);
});

it("takes a block that hangs at the pointer from the sprite on screen, and not from the next one", async () => {
  await loadProject(page, buildProject({ Pip: { scripts: [[["motion_ifonedgebounce"]]] } }));
  await expect.poll(shownTypes).toEqual(["motion_ifonedgebounce"]);
  await page.mouse.click(...(await grip("motion_ifonedgebounce", "scripts")));
  await page.keyboard.press("Control+c");
  // The pasted block hangs at the pointer without having been dropped, yet it already counts among
  // the runtime's scripts, hence 2.
  const paste = async () => {
    await page.keyboard.press("Control+v");
    await page.mouse.move(500, 500);
    await expect.poll(async () => (await scripts("Pip")).length).toBe(2);
  };
  await paste();
  await select("Stage");
  // Leaving the sprite takes the hanging copy away. This is not polled, so it has to be done by
  // the time select returns.
  expect(await scripts("Pip")).toHaveLength(1);
  await select("Pip");
  await expect.poll(shownTypes).toEqual(["motion_ifonedgebounce"]);
  await paste();
  // All ids are the same in what was saved a moment ago.
  await page.evaluate(() => vm.loadProject(vm.toJSON()));
  // toJSON was taken while the copy hung at the pointer, so what is loaded holds both scripts. The
  // second one now belongs to the project and must not be removed as the held block, although its
  // id is the same.
  await expect.poll(shownTypes).toHaveLength(2);
  expect(await scripts("Pip")).toHaveLength(2);
});

it("keeps the selected block while another tab is open", async () => {
  await take("motion", "motion_movesteps", [450, 200]);
  await page.getByRole("tab", { name: "Costumes" }).click();
  await page.getByRole("tab", { name: "Code" }).click();
  await page.locator(".blocklySelected").waitFor();
  await page.keyboard.press("Delete");
  await expect.poll(shownTypes).toEqual([]);
});

it("shows what others have done to the scripts, on demand also while another tab is open", async () => {
  await take("motion", "motion_movesteps", [450, 200]);
  // Back to the state that was loaded last, from somewhere else.
  await page.evaluate(() => {
    // Changes that the workspace has not yet handed over go to the runtime before the blocks are
    // cleared, so that the dragged block cannot turn up there again afterwards.
    vm.runtime.flushWorkspace();
    vm.editingTarget!.blocks.clear();
    vm.refreshWorkspace();
  });
  await expect.poll(shownTypes).toEqual([]);

  // Drawn anew on demand, the scripts keep their undo steps, and the user what he holds.
  const drawAnew = () =>
    page.evaluate(async () => {
      AddonHooks.editor.code.refresh({ blocks: true, toolbox: true });
      for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
    });
  await category("motion").click();
  await page.mouse.move(...(await grip("motion_turnright", "palette")));
  await page.mouse.down();
  await page.mouse.move(450, 200, { steps: 5 });
  // The button is still down here: the block being dragged has to survive the redraw and land when
  // the mouse is released.
  await drawAnew();
  await page.mouse.up();
  await drawAnew();
  expect(await shownTypes()).toEqual(["motion_turnright"]);
  await page.mouse.click(600, 600);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Pip")).toEqual([]);

  await page.getByRole("tab", { name: "Sounds" }).click();
  // With the Sounds tab in front, the block is put straight into the stage's blocks, past the
  // workspace. showTarget then has to draw it on demand, and a width over 50 shows that it got a
  // real size although the code area is not on screen.
  const shown = await page.evaluate(async () => {
    const [stage] = vm.runtime.targets;
    stage.blocks.createBlock({
      id: "new",
      opcode: "looks_nextbackdrop",
      inputs: {},
      fields: {},
      next: null,
      parent: null,
      shadow: false,
      topLevel: true,
      x: 0,
      y: 0,
    });
    const workspace = await AddonHooks.editor.code.showTarget(stage.id);
    return workspace.getTopBlocks().map(({ id, width }: any) => [id, width > 50]);
  });
  expect(shown).toEqual([["new", true]]);
  expect(await page.evaluate(() => AddonHooks.editor.code.showTarget("nobody").catch(() => "refused"))).toBe("refused");

  // Scripts that cannot be read leave no others in their place.
  await page.getByRole("tab", { name: "Code" }).click();
  await page.evaluate(() => vm.emit("workspaceUpdate", { xml: "<xml><block" }));
  await expect.poll(shownTypes).toEqual([]);
  // The unreadable XML may empty the drawing alone. scripts flushes the workspace before it reads,
  // so if the emptying were passed on as a deletion, the stage's block would be missing here.
  expect(await scripts("Stage")).toEqual(["looks_nextbackdrop"]);
});

it("makes a block and changes it together with its calls", async () => {
  const type = async (text: string) => {
    await page.locator(".blocklyHtmlInput").waitFor();
    await page.keyboard.type(text);
  };
  await category("myBlocks").click();
  await page.locator(".blocklyFlyoutButton", { hasText: "Make a Block" }).click();
  await type("ju");
  // The system's colours may change at any time, and blocks look different once more add-ons have started.
  await page.evaluate(async () => {
    const { theme } = AppStateStore.getState().zorbelGui.theme;
    AppStateStore.dispatch({ type: "zorbel-gui/theme/SET_THEME", theme: theme.set("gui", "dark") } as never);
    for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
  });
  // The word is typed in two halves around the change of theme. The "jump" expected below shows
  // that the input and its text outlived it.
  await type("mp");
  // A click that slips beside the dialog.
  await page.mouse.click(100, 700);
  await page.getByRole("button", { name: "number or text" }).click();
  await type("height");
  await page.getByRole("button", { name: "boolean" }).click();
  await type("twice?");
  await page.getByRole("button", { name: "OK" }).click();
  await expect.poll(() => scripts("Pip")).toEqual(["procedures_definition"]);
  await drag(page, await grip("procedures_call", "palette"), [420, 400]);
  // Gives the proccode of the first call found and the number of its inputs. "jump %s %b" has two
  // parameters but one input, since the empty boolean slot holds no block.
  const code = () =>
    page.evaluate(() => {
      vm.runtime.flushWorkspace();
      const blocks: any[] = Object.values(vm.editingTarget!.blocks._blocks);
      const call = blocks.find(({ opcode }) => opcode === "procedures_call");
      return [call.mutation.proccode, Object.keys(call.inputs).length];
    });
  expect(await code()).toEqual(["jump %s %b", 1]);

  await page.mouse.click(...(await grip("procedures_call", "scripts")), { button: "right" });
  await page.locator(".goog-menuitem", { hasText: "Edit" }).click();
  // In a low window the buttons have to be scrolled to.
  await page.setViewportSize({ width: 1024, height: 400 });
  await page.getByRole("button", { name: "Add a label" }).click();
  await type("now");
  await page.getByRole("button", { name: "OK" }).click();
  await expect.poll(code).toEqual(["jump %s %b now", 1]);
});

it("takes numbers from keyboards that have digits of their own", async () => {
  const type = async (digits: string) => {
    // Characters come one at a time, as from a keyboard, but insertText sends no key events. Code
    // that looks at keydown alone would not see these digits.
    for (const digit of digits) await page.keyboard.insertText(digit);
    await page.keyboard.press("Enter");
  };
  await take("motion", "motion_movesteps", [420, 300]);
  await page.locator(".blocklySvg > .blocklyWorkspace > .blocklyBlockCanvas .blocklyEditableText").click();
  await page.locator(".blocklyHtmlInput").waitFor();
  // These are the Persian digits 2 and 5. The Arabic text further down reads -3.5, with a decimal
  // mark of its own and an ordinary minus sign.
  await type("۲۵");
  await openSpriteProperties();
  await page.getByPlaceholder("x", { exact: true }).selectText();
  await type("-٣٫٥");
  const found = () =>
    page.evaluate(() => {
      vm.runtime.flushWorkspace();
      const { blocks, x } = vm.editingTarget!;
      return [Object.values(blocks._blocks).find(({ opcode }) => opcode === "math_number")?.fields.NUM?.value, x];
    });
  await expect.poll(found).toEqual(["25", -3.5]);
});

it("lets the start of a new block be reached that is wider than its dialog", async () => {
  await category("myBlocks").click();
  await page.locator(".blocklyFlyoutButton", { hasText: "Make a Block" }).click();
  await page.locator(".blocklyHtmlInput").waitFor();
  for (let i = 0; i < 8; i++) await page.getByRole("button", { name: "number or text" }).click();
  const room = part("custom-procedures_workspace");
  /** How far the block reaches beyond both edges. */
  const beyond = () =>
    room.evaluate((element) => {
      const { left, right } = element.getBoundingClientRect();
      const block = element.querySelector(".blocklyPath")!.getBoundingClientRect();
      // A value is positive where the block sticks out. Math.round can give -0, for example from
      // -0.3, and toEqual tells that from 0, hence the Math.abs.
      return [left - block.left, block.right - right].map(Math.round).map(Math.abs);
    });
  await expect.poll(async () => (await beyond())[1]).toBe(0);
  const [start] = (await beyond()) as [number];
  expect(start).toBeGreaterThan(100);
  await room.hover({ position: { x: 20, y: 10 } });
  await page.mouse.wheel(-start, 0);
  // Scrolling by the hidden width swaps the two values: a block with 180 pixels hidden at its
  // start goes from [180, 0] to [0, 180].
  await expect.poll(beyond).toEqual([0, start]);
  await page.getByRole("button", { name: "Cancel" }).click();
});

it("shows the scripts of a project or sprite that lie outside the view it begins with", async () => {
  const project = buildProject({ Pip: { scripts: [[["motion_movesteps"]]] }, Pop: { scripts: [[["looks_show"]]] } });
  const places = { motion_movesteps: { x: 50, y: -300 }, looks_show: { x: -900, y: 2500 } };
  // For an opcode that is not in places the lookup gives undefined, which Object.assign passes
  // over, so such blocks stay as they are.
  for (const { blocks } of project.targets as any[])
    for (const block of Object.values<any>(blocks)) Object.assign(block, places[block.opcode as keyof typeof places]);
  await loadProject(page, project);
  const isInView = (opcode: string) =>
    page.evaluate((wanted) => {
      const workspace = AddonHooks.blocklyWorkspace;
      const [block] = workspace.getTopBlocks(false);
      // Until the other sprite's scripts are drawn, the first block may still be one of the sprite
      // before. The answer is then false, and the poll goes on.
      if (block?.type !== wanted) return false;
      // With true the view is given in workspace units, the same as those of the bounding
      // rectangle, so the comparison holds at any zoom.
      const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
      const box = block.getBoundingRectangle();
      return box.left > left && box.top > top && box.right < left + width && box.bottom < top + height;
    }, opcode);
  await expect.poll(() => isInView("motion_movesteps")).toBe(true);
  await select("Pop");
  await expect.poll(() => isInView("looks_show")).toBe(true);
});

it("begins in a new sprite with the view on screen, unless that shows none of its scripts", async () => {
  // Four points in reading order: corners(1100) gives 0,0, then 1100,0, then 0,1100, then
  // 1100,1100. corners(0) further down merely serves to make four scripts.
  const corners = (size: number) => [0, 1, 2, 3].map((i) => ({ x: (i % 2) * size, y: Math.floor(i / 2) * size }));
  const far = { x: 9000, y: 0 };
  const places: Record<string, { x: number; y: number }[]> = {
    // More than there is room for: fewer would be brought into view whole.
    Pip: corners(1100),
    Pop: corners(1100),
    Pup: corners(9000),
    // In two corners alone.
    Pap: [far, far, far, { x: 0, y: 9000 }],
    // In a row, whose end alone lies below what is on screen by then.
    Pep: [0, 0, 0, 9000].map((x) => ({ x, y: 9000 })),
  };
  const scripts = corners(0).map((): Stack => [["motion_movesteps"]]);
  const project = buildProject({
    Pip: { scripts },
    Pop: { scripts },
    Pup: { scripts },
    Pap: { scripts },
    Pep: { scripts },
  });
  // The index counts top-level blocks after the filter, so it picks the matching one of the four
  // places. A target without scripts needs no entry in places.
  for (const { blocks, name } of project.targets as any[])
    for (const [i, block] of Object.values<any>(blocks)
      .filter(({ topLevel }) => topLevel)
      .entries())
      Object.assign(block, places[name][i]);
  await loadProject(page, project);
  const place = () =>
    page.evaluate(() => {
      const { scrollX, scrollY } = AddonHooks.blocklyWorkspace;
      return [vm.editingTarget!.getName(), Math.round(scrollX), Math.round(scrollY)];
    });
  const scale = (): Promise<number> => page.evaluate(() => AddonHooks.blocklyWorkspace.scale);
  await expect.poll(async () => (await shownTypes()).length).toBe(4);
  // Pop has its scripts at the same places as Pip, so the view set here shows some of them too and
  // has to stay.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.scroll(-30, -200));
  await select("Pop");
  await expect.poll(place).toEqual(["Pop", -30, -200]);
  await select("Pup");
  // Seen from -30, -200, Pup's script at the origin lies above the upper edge and the other three
  // are far away. The view therefore begins anew, with the origin 30 pixels inside both edges.
  await expect.poll(place).toEqual(["Pup", 30, 30]);
  await select("Pap");
  // Pap's topmost script, at x 9000, is to stand 30 pixels from the left edge, so the offset is 30
  // - 9000 * scale; at a scale of 0.5 that would be -4470. The corner of the area around all four
  // scripts would be 0,0, where nothing stands. The same number serves for Pep's vertical offset,
  // since its scripts lie 9000 down.
  const farOut = Math.round(30 - far.x * (await scale()));
  await expect.poll(place).toEqual(["Pap", farOut, 30]);
  await select("Pep");
  await expect.poll(place).toEqual(["Pep", 30, farOut]);
});

it("has every script of a large project there when it is scrolled to", async () => {
  const stack: Stack = Array.from({ length: 40 }, (_, i) => ["motion_movesteps", { STEPS: i }]);
  const project = buildProject({ Pip: { scripts: Array(250).fill([["event_whenflagclicked"], ...stack]) } });
  const blocks = (project.targets as any[]).flatMap((target) => Object.values<any>(target.blocks));
  for (const [i, block] of blocks.filter(({ topLevel }) => topLevel).entries()) {
    // The scripts stand in 16 columns: number 17 lands at 400, 2200, and the last, number 249, at
    // 3600, 33000.
    Object.assign(block, { x: (i % 16) * 400, y: Math.floor(i / 16) * 2200 });
  }
  await page.mouse.move(600, 500);
  await page.mouse.wheel(0, 500);
  await loadProject(page, project);
  await expect.poll(async () => (await shownTypes()).length).toBe(250);
  // Wherever the last project was left, the new one begins at its beginning.
  expect(await page.evaluate(() => AddonHooks.blocklyWorkspace.scrollY)).toBeCloseTo(0);
  const missing = await page.evaluate(async () => {
    const workspace = AddonHooks.blocklyWorkspace;
    const frame = () => new Promise(requestAnimationFrame);
    const lost: string[] = [];
    for (const block of workspace.getTopBlocks(true).filter((_: unknown, i: number) => i % 25 === 0)) {
      const { x, y } = block.getRelativeToSurfaceXY();
      // Brings the script's corner to 50 pixels inside the view. Its position is in workspace
      // units, so it is multiplied by the scale, while the offset is in pixels.
      workspace.scroll(50 - x * workspace.scale, 50 - y * workspace.scale);
      await frame();
      await frame();
      const { left, top, width } = block.getSvgRoot().querySelector("path").getBoundingClientRect();
      const seen = document.elementFromPoint(left + 4, top + 20);
      // A script that was not drawn is caught by its width, and one that is hidden or covered by
      // the element found on its body. elementFromPoint can return null, for which contains is
      // false, so that counts as lost too.
      if (width < 50 || !block.getSvgRoot().contains(seen)) lost.push(block.id);
    }
    return lost;
  });
  expect(missing).toEqual([]);
});

it("shows values again once few of a thousand blocks are left", async () => {
  const stack: Stack = Array.from({ length: 1000 }, () => ["motion_ifonedgebounce"]);
  await loadProject(page, buildProject({ Pip: { scripts: [[["motion_xposition"]], stack] } }));
  await expect.poll(shownTypes).toHaveLength(2);
  // Sorted by position, the last one is the stack of a thousand blocks. Without an argument,
  // dispose takes the blocks that follow along with the first.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.getTopBlocks(true).at(-1).dispose());
  await expect.poll(() => scripts("Pip")).toEqual(["motion_xposition"]);
  await select("Pip");
  // The short timeout makes a click that brought no bubble fail after a second. The poll below
  // turns the failure into null and clicks again.
  const report = async () => {
    await page.mouse.click(...(await grip("motion_xposition", "scripts")));
    return page.locator(".valueReportBox").innerText({ timeout: 1000 });
  };
  // On a busy machine the scripts may come on screen anew after the first click.
  await expect.poll(() => report().catch(() => null)).toBe("0");
});

it("arranges the palette, and takes the same arrangement from a file", async () => {
  const palette = () => page.locator(".zorbelCategoryMenuItemLabel").allInnerTexts();
  // The index of the first motion_movesteps in the palette: 0 while it opens its own category,
  // above 20 once it stands in the new group further down.
  const steps = () =>
    page.evaluate(() => {
      const blocks = AddonHooks.blocklyWorkspace.getFlyout().getWorkspace().getTopBlocks(true);
      return blocks.findIndex(({ type }: any) => type === "motion_movesteps");
    });
  // The blocks of add-ons come last.
  await category("a-b").waitFor();
  const before = await palette();
  await page.evaluate(() =>
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "toolboxLayoutModal" }),
  );
  const row = page.locator('[data-block="motion:motion_movesteps:0"]');
  await page.getByRole("button", { name: "Add Group" }).first().click();
  await row.first().click();
  await row.last().click();
  const name = page.locator('input[type="text"][class*="group-name"]');
  await name.fill("");
  await name.pressSequentially("Mine");
  const arranged = [...before];
  // The name is added to a copy, because the old order is needed again after the reset. Were
  // Variables at index 7, Mine would take 7 and Variables move to 8.
  arranged.splice(before.indexOf("Variables"), 0, "Mine");
  await expect.poll(palette).toEqual(arranged);
  expect(await steps()).toBeGreaterThan(20);
  // A block that stands in its own category too shows in both where the sprite is.
  await page.locator('[data-block="motion:motion_gotoxy:4"]').last().click();
  await page.evaluate(() => vm.editingTarget!.setXY(30, -40));
  const places = () =>
    page.evaluate(() => {
      const blocks = AddonHooks.blocklyWorkspace.getFlyout().getWorkspace().getBlocksByType("motion_gotoxy");
      return blocks.map((block: any) => block.toString());
    });
  await expect.poll(places).toEqual(["go to x: 30 y: -40", "go to x: 30 y: -40"]);

  const file = path.join(app.dataFolder, "layout.json");
  await page.getByRole("button", { name: "Export" }).click();
  await app.saveTo(file);
  // A file can exist before it is fully written, so its closing brace and line break are waited
  // for as well.
  await until("the file", () => fs.existsSync(file) && fs.readFileSync(file, "utf8").endsWith("}\n"));
  await page.getByRole("button", { name: "Reset" }).click();
  // With the old order back, the arrangement seen after the import can come from nowhere but the
  // file.
  await expect.poll(palette).toEqual(before);
  expect(await steps()).toBe(0);
  await page.locator('[class*="toolbox-layout-modal"] input[type="file"]').setInputFiles(file);
  await expect.poll(palette).toEqual(arranged);
  expect(await steps()).toBeGreaterThan(20);
});

it("lets the palette be as wide as the window allows", async () => {
  const edge = page.locator('[class^="blocks_flyout-resize-handle_"]');
  const place = async () => (await edge.boundingBox())!.x + 4;
  const start = await place();
  await drag(page, [start, 500], [start + 60, 500]);
  expect(await place()).toBe(start + 60);
  await drag(page, [start + 60, 500], [1270, 500]);
  const { x, width } = (await page.locator('[class^="blocks_blocks_"]').boundingBox())!;
  expect(await place()).toBeLessThanOrEqual(x + width - 100);
  await drag(page, [await place(), 500], [start, 500]);
  expect(await place()).toBe(start);
});

it("adds the category of an extension without moving the palette, and deletes it when nothing uses it", async () => {
  const source = `class Hello {
    getInfo() {
      return { id: "hello", name: "Hello", color1: "#123456", blocks: [{ opcode: "wave", blockType: "command", text: "wave [TO]",
        arguments: { TO: { type: "string", defaultValue: "you" } } }] };
    }
    wave() {}
  }
  Zorbel.extensions.register(new Hello());`;
  await category("sensing").click();
  const place = await grip("sensing_askandwait", "palette");
  // The source contains a #, which unencoded would begin the fragment of the address and cut off
  // the rest of the code.
  await page.evaluate(
    (text) => vm.extensionManager.loadExtensionURL(`data:text/javascript,${encodeURIComponent(text)}`),
    source,
  );
  await category("hello").waitFor();
  expect(await grip("sensing_askandwait", "palette")).toEqual(place);

  await take("hello", "hello_wave", [450, 300]);
  const entry = page.locator(".goog-menuitem", { hasText: "Delete Extension" });
  const remove = async () => {
    await category("hello").click({ button: "right" });
    await entry.click();
  };
  await remove();
  await expect.poll(() => app.dialogs.at(-1)).toContain("still in use");
  // Dropped over the palette, the block is deleted, and with it the last use of the extension, so
  // the second attempt can succeed.
  await drag(page, await grip("hello_wave", "scripts"), [150, 400]);
  await expect.poll(() => scripts("Pip")).toEqual([]);
  await category("variables").click({ button: "right" });
  expect(await entry.count()).toBe(0);
  await remove();
  await category("hello").waitFor({ state: "detached" });
  expect(await page.evaluate(() => vm.extensionManager.isExtensionLoaded("hello"))).toBe(false);
});

it("leaves the user what he holds or is typing while an extension changes its labels", async () => {
  // The count grows with each call of getInfo, so a refresh brings a different label, such as
  // "asked 2" after "asked 1". With a fixed label a redraw could not be told from none.
  const source = `let times = 0;
  Zorbel.extensions.register({
    getInfo: () => ({ id: "asked", name: "Asked", blocks: [{ opcode: "tell", blockType: "command", text: "asked " + ++times }] }),
    tell() {},
  });`;
  const address = `data:text/javascript,${encodeURIComponent(source)}`;
  await page.evaluate((url) => vm.extensionManager.loadExtensionURL(url), address);
  await take("asked", "asked_tell", [450, 200]);
  await take("looks", "looks_say", [450, 300]);
  const texts = (): Promise<string[]> =>
    page.evaluate(() => AddonHooks.blocklyWorkspace.getTopBlocks(true).map(String));
  // The wait is a fixed one, because some callers expect that nothing changes on screen and so
  // have nothing to poll for.
  const changeLabel = async () => {
    await page.evaluate(() => vm.extensionManager.refreshBlocks());
    // What is drawn anew comes within the next frames.
    await page.waitForTimeout(100);
  };
  const [before] = await texts();

  await page.locator(".blocklyBlockCanvas").getByText("Hello!").first().click();
  await page.keyboard.type("Good ");
  await changeLabel();
  await page.keyboard.type("day");
  // While the input is open, the old label stays. Enter closes it, and then the change that was
  // held back has to appear.
  expect((await texts())[0]).toBe(before);
  await page.keyboard.press("Enter");
  await expect.poll(async () => (await texts())[0]).not.toBe(before);
  expect((await texts())[1]).toContain("Good day");

  const [x, y] = await grip("looks_say", "scripts");
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 50, y + 50, { steps: 5 });
  await changeLabel();
  await page.mouse.move(x + 60, y + 100, { steps: 5 });
  await page.mouse.up();
  // The pointer went 100 pixels down in all, with 10 allowed for inexactness. A block that was let
  // go at the label change would have stayed near y + 50.
  await expect.poll(async () => (await grip("looks_say", "scripts"))[1]).toBeGreaterThan(y + 90);

  // The palette gets where he wants to go.
  await category("motion").click();
  // The labels change ten times a second while the palette is on its way to the category, so it
  // has to arrive although its blocks keep changing. The interval's id leaves the page as a
  // number, to stop it later.
  const changing = await page.evaluate(() => Number(setInterval(() => vm.extensionManager.refreshBlocks(), 100)));
  await category("asked").click();
  const held = await grip("asked_tell", "palette");
  await page.evaluate(clearInterval, changing);
  // He may press for a while before he drags.
  await page.mouse.move(...held);
  await page.mouse.down();
  await changeLabel();
  await page.mouse.move(500, 500, { steps: 5 });
  await page.mouse.up();
  // The third script is the block just dragged out. Its label changed between press and drag, and
  // the drag still has to yield a block.
  await expect.poll(async () => (await texts()).length).toBe(3);

  await page.mouse.click(700, 650, { button: "right" });
  await page.getByText("Add Comment").click();
  await page.keyboard.type("Good ");
  await changeLabel();
  await page.keyboard.type("day");
  // Half of the text was typed before the refresh and half after it, so the comment must have kept
  // both its content and the focus.
  expect(await page.locator(".zorbelCommentTextarea").inputValue()).toBe("Good day");
});
