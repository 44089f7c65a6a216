/*
 * Works with the arrangement in which the stage, the sprite list and the editors of sprites are
 * windows inside the page, and checks that scripts, pictures and places survive what is done to
 * them. One editor is active and holds the living Blockly workspace; the others show a picture of
 * theirs. Therefore the helpers come in two kinds: some ask the workspace or `vm` what is there,
 * others compare the canvases that a window shows. Before each test three sprites with one block
 * each are loaded, and different opcodes tell whose block went where. Many tests first lay out
 * three locked editors and then activate one, since a block can be held in the active window only.
 */
import path from "node:path";
import { beforeEach, expect, it } from "vitest";
import { buildProject, variableId } from "#runtime/testing/build.ts";
import { newFolder, startProcess } from "./driver.ts";
import { drag, EDITOR, loadProject, middle, projectShown } from "./editor.ts";
import { app, chooseInMenuBar, dispatch, openFile, page, part, restart, spriteTile } from "./shared.ts";

const names = ["One", "Two", "Three"];
/**
 * The label is the name of the sprite, or "Stage" and "Sprites" for the two windows that belong to
 * none.
 */
const frame = (name: string) => page.locator(`section[aria-label="${name}"]`);
const box = async (name: string) => (await frame(name).boundingBox())!;
const places = async (of = names) => {
  const entries = await Promise.all(of.map(async (name) => [name, await box(name)] as const));
  // Gives an object from name to box, so that one `toEqual` compares a whole arrangement and a
  // failure names the window that moved.
  return Object.fromEntries(entries);
};

/** The sprite whose scripts are in the code area, once they are. */
const shown = () =>
  page.evaluate(() => {
    // Goes by the first block and looks for the target that owns it. An empty code area gives
    // undefined, so `activate` would wait in vain for a sprite without scripts.
    const [block] = AddonHooks.blocklyWorkspace.getAllBlocks(false);
    return vm.runtime.targets.find((target) => block && target.blocks.getBlock(block.id))?.getName();
  });
const opcodes = (name: string) =>
  page.evaluate((wanted) => {
    vm.runtime.flushWorkspace();
    const { blocks } = vm.runtime.targets.find((target) => target.getName() === wanted)!;
    // In the order in which the blocks were added, so a block that was dropped later has to come
    // last in the lists that the tests expect.
    return Object.values(blocks._blocks as Record<string, { opcode: string }>).map(({ opcode }) => opcode);
  }, name);

/** What a window shows of its scripts while another one is active. */
const picture = (name: string) =>
  frame(name)
    .locator(".injectionDiv > .blocklySvg canvas")
    .evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());

/** Where a block of the active window can be held. */
const grip = () =>
  page.evaluate(() => {
    const [block] = AddonHooks.blocklyWorkspace.getAllBlocks(false);
    const { left, top, height } = block.getSvgRoot().querySelector("path").getBoundingClientRect();
    // Just inside the outline's left edge, at half its height. An outline at left 100 and top 200
    // that is 48 high gives [104, 224].
    return [left + 4, top + height / 2] as [number, number];
  });

const goDark = () =>
  page.evaluate(() => {
    const { theme } = AppStateStore.getState().zorbelGui.theme;
    AppStateStore.dispatch({ type: "zorbel-gui/theme/SET_THEME", theme: theme.set("gui", "dark") });
  });

async function activate(name: string) {
  await frame(name).locator("header").click();
  // The click returns before the workspace has changed hands. Without this wait `grip` could still
  // find a block of the window that was active before.
  await expect.poll(shown).toBe(name);
}

beforeEach(async () => {
  // The windows exist only in this arrangement, and each test begins with empty storage, so it is
  // switched on anew.
  await chooseInMenuBar("Settings", "Kelvra Settings");
  await page.getByText("Use Custom UI").click();
  await page.keyboard.press("Escape");
  await frame("Stage").waitFor();
  const scripts = { One: "looks_show", Two: "looks_hide", Three: "motion_ifonedgebounce" };
  // One script of one block per sprite: "One" becomes `{ scripts: [[["looks_show"]]] }`.
  const sources = Object.entries(scripts).map(([name, opcode]) => [name, { scripts: [[[opcode]]] }]);
  await loadProject(page, buildProject(Object.fromEntries(sources)));
  await frame("One").waitFor();
});

/** Three editors in a row, which are locked so that each sprite has its own. */
async function openThree() {
  // Wide enough for three windows of 450 and the gaps of 10 between them.
  await page.setViewportSize({ width: 1900, height: 900 });
  for (const [i, name] of names.entries()) {
    await spriteTile(name).click();
    await expect.poll(shown).toBe(name);
    await frame(name).getByRole("button", { name: "Lock window" }).click();
    const { x, y, width, height } = await box(name);
    // Takes the lower right corner, 2 beyond the frame, and lets go 452 and 602 from the upper
    // left one. That leaves a window of 450 by 600.
    await drag(page, [x + width + 2, y + height + 2], [x + 452, y + 602]);
    // The header is held 60 from the left and 10 from the top, so the windows come to stand at 8,
    // 468 and 928, with their tops at 70. They do not overlap, and each header and code area can
    // be reached.
    await drag(page, [x + 60, y + 10], [68 + 460 * i, 80]);
  }
}

it("edits three sprites side by side, and finds their windows where they stood", async () => {
  await openThree();
  await activate("Two");
  // Selects the block, since the Delete key works on the selection.
  await page.mouse.click(...(await grip()));
  await page.keyboard.press("Delete");
  await expect.poll(() => opcodes("Two")).toEqual([]);
  await activate("One");

  // A block goes from one window to another, and can be seen there at once. The tiles may be out of sight.
  await frame("Sprites").getByRole("button", { name: "Minimize" }).click();
  const before = await picture("Three");
  const { x, y, width, height } = await box("Three");
  // Close to the right edge, as the palette is on the left and would take the block for one to
  // delete.
  await drag(page, await grip(), [x + width - 40, y + height / 2]);
  await expect.poll(() => opcodes("Three")).toEqual(["motion_ifonedgebounce", "looks_show"]);
  // The block was copied and not moved: the window it came from still has it.
  expect(await opcodes("One")).toEqual(["looks_show"]);
  await expect.poll(() => picture("Three")).not.toBe(before);
  await page.getByRole("button", { name: "Restore Sprites" }).click();

  // What was done in a window can still be undone there. The one that is left keeps the view that it has at the end of
  // the press, for which its picture was made before.
  const two = await box("Two");
  // Pressed and released by hand, because what matters happens in between: "Two" becomes active
  // while the button is still down.
  await page.mouse.move(two.x + 20, two.y + 10);
  await page.mouse.down();
  await frame("Two").and(page.locator('[class*="active"]')).waitFor();
  const view = await page.evaluate(async () => {
    // Lets a frame and a little more go by, so that the picture made at the beginning of the press
    // is there before the view changes.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 50)));
    const { blocklyWorkspace: workspace } = AddonHooks;
    workspace.scroll(workspace.scrollX - 40, workspace.scrollY);
    // The horizontal offset of the drawn scripts, after they were scrolled by 40 with the button
    // still down.
    return workspace.getCanvas().getCTM().e;
  });
  await page.mouse.up();
  const painted = frame("One").locator(".injectionDiv > .blocklySvg [data-painted-scripts]");
  // The picture says at which offset it was painted. Had the earlier one been kept, it would be
  // off by those 40.
  expect(JSON.parse((await painted.getAttribute("data-painted-scripts"))!).x).toBeCloseTo(view);
  // Brings back the block that was deleted before two other windows were edited, so the steps to
  // undo belong to the window.
  await page.keyboard.press("Control+z");
  await expect.poll(() => opcodes("Two")).toEqual(["looks_hide"]);

  // Also to a window beyond the palette, where drops delete as long as nothing lies there.
  const one = await box("One");
  await drag(page, await grip(), [one.x + one.width - 40, one.y + one.height / 2]);
  await expect.poll(() => opcodes("One")).toEqual(["looks_show", "looks_hide"]);
  expect(await opcodes("Two")).toEqual(["looks_hide"]);

  const left = await places();
  await frame("Stage").getByRole("button", { name: "Minimize" }).click();
  const file = path.join(newFolder(), "Game.zb3");
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  await page.getByText("Saved to your computer.").waitFor();
  await restart();
  await openFile(file);
  await page.setViewportSize({ width: 1900, height: 900 });
  // Scripts touch and measure while nobody sees the stage.
  expect(await page.evaluate(() => Boolean(vm.renderer))).toBe(true);
  await page.getByRole("button", { name: "Restore Stage" }).click();
  await expect.poll(places).toEqual(left);
  // The sprite that was edited when the project was saved, and not the first one.
  expect(await shown()).toBe("Two");

  // In a window half as wide the header of each can still be taken hold of.
  await page.setViewportSize({ width: 950, height: 900 });
  // The windows are moved some time after the page has become smaller, so the first look may come
  // too early.
  await expect.poll(async () => (await box("Stage")).x).toBeLessThan(900);
  for (const [name, { x: start, y: top, width: wide }] of Object.entries(await places())) {
    // At least 100 of each header has to lie within the page of 950, from either side. "Three"
    // stood at 928, for example, and has to come back to 850 or less. The name is in the list to
    // tell which window failed.
    expect([name, start + wide >= 100, start <= 850, top >= 48]).toEqual([name, true, true, true]);
  }
});

it("puts a script into another window where it is dropped, also from right to left", async () => {
  await openThree();
  await activate("One");
  const before = await picture("Three");
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" });
  // Waits until the inactive window is drawn from right to left as well, because the drop is
  // placed by what it shows.
  await expect.poll(() => picture("Three")).not.toBe(before);
  const { x, y, height } = await box("Three");
  // Now near the left edge, since the palette has gone to the right.
  await drag(page, await grip(), [x + 80, y + height / 2]);
  await expect.poll(() => opcodes("Three")).toEqual(["motion_ifonedgebounce", "looks_show"]);
  await activate("Three");
  const start = await page.evaluate(() => {
    const block = AddonHooks.blocklyWorkspace.getAllBlocks(false).find(({ type }: any) => type === "looks_show");
    // From right to left a script begins at its right edge, so that is the edge to compare with
    // the place of the drop.
    return block.getSvgRoot().querySelector("path").getBoundingClientRect().right;
  });
  // A precision of -1 allows for less than 5 pixels of difference.
  expect(start).toBeCloseTo(x + 80, -1);

  // The title has no place for scripts.
  const title = await box("Two");
  await drag(page, await grip(), [title.x + 80, title.y + 10]);
  await expect.poll(async () => (await opcodes("Two")).length).toBe(2);
  await activate("Two");
  const isSeen = await page.evaluate(() => {
    const workspace = AddonHooks.blocklyWorkspace;
    const { top } = workspace.getInjectionDiv().getBoundingClientRect();
    const places = workspace.getAllBlocks(false).map((block: any) => block.getSvgRoot().getBoundingClientRect().top);
    // No block may begin above the upper edge of the code area, where it would be out of sight
    // after a drop on the title.
    return places.every((place: number) => place >= top);
  });
  expect(isSeen).toBe(true);
});

it("puts a script into the backpack at any window, and takes it out into another one with its comment", async () => {
  await openThree();
  await activate("One");
  await page.evaluate(() => AddonHooks.blocklyWorkspace.getAllBlocks(false)[0].setCommentText("why"));
  const area = page.locator("[data-za-active-editor-root]");
  // Looks in the active window, while the drop goes to the backpack of "Three". The script has to
  // turn up in both, as they show the same backpack.
  const item = area.getByText("script", { exact: true });
  await area.getByRole("button", { name: "Backpack" }).click();
  await drag(page, await grip(), await middle(frame("Three").getByText("Backpack is empty")));
  await item.waitFor();
  await frame("Three").getByText("script", { exact: true }).waitFor();
  // The drop was for the backpack alone. The code of the window around it has to stay as it was.
  expect(await opcodes("Three")).toEqual(["motion_ifonedgebounce"]);
  const { x, y, width, height } = await box("Three");
  await drag(page, await middle(item), [x + width - 40, y + height / 2]);
  await expect.poll(() => opcodes("Three")).toEqual(["motion_ifonedgebounce", "looks_show"]);
  const notes = await page.evaluate(() =>
    ["One", "Three"].map((name) =>
      Object.values(vm.runtime.getSpriteTargetByName(name)!.comments).map(({ blockId, text, x, y }) => {
        const block = vm.runtime.getSpriteTargetByName(name)!.blocks.getBlock(blockId!)!;
        // How far the comment is from its block, as the script itself lies elsewhere in each
        // sprite. A block at 100 with its comment at 300 gives 200 in both.
        return [text, Math.round(x! - block.x!), Math.round(y! - block.y!)];
      }),
    ),
  );
  // The first entry only has to be one comment with this text at some distance. The second is
  // compared with the first, so it needs the very same distance.
  expect(notes).toEqual([[["why", expect.any(Number), expect.any(Number)]], notes[0]]);
});

it("leaves windows where they stand, and scripts that cannot be seen as they are", async () => {
  const { x, y } = await box("Stage");
  // Puts the stage's header so low that the window's lower part, with its last button, lies
  // outside the page.
  await drag(page, [x + 60, y + 10], [x + 60, 780]);
  const moved = await places(["One", "Stage", "Sprites"]);
  // The browser would like to scroll a field into view that lies below the edge.
  await frame("Stage").getByRole("button").last().focus();
  expect(await places(["One", "Stage", "Sprites"])).toEqual(moved);

  // Selects the block before its window is closed. The Delete key below must not reach a selection
  // that nobody can see any more.
  await page.mouse.click(...(await grip()));
  await frame("Sprites").getByRole("button", { name: "Minimize" }).click();
  await frame("One").getByRole("button", { name: "Close" }).click();
  await page.getByText("Click a sprite to see its scripts").waitFor();
  await page.keyboard.press("Delete");
  await spriteTile("One").click();
  await frame("One").waitFor();
  expect(await opcodes("One")).toEqual(["looks_show"]);
});

it("lets the project be stopped also while the stage's window is low", async () => {
  const { x, y, width, height } = await box("Stage");
  // Pulls the lower edge up until the window is about 200 high, and keeps its width.
  await drag(page, [x + width + 1, y + height + 1], [x + width + 1, y + 200]);
  await expect.poll(async () => (await box("Stage")).height).toBeLessThan(220);
  // Playwright clicks only what can be reached, so this fails if the low window hides the button
  // or something covers it.
  await part("stop-all_stop-all").click();
  // Too low for the picture, it scrolls, but not sideways.
  const scrolls = () =>
    part("editor-desktop_cropped").evaluate((room) => [
      room.scrollHeight > room.clientHeight,
      room.scrollWidth > room.clientWidth,
    ]);
  await expect.poll(scrolls).toEqual([true, false]);
});

it("changes the arrangement while a project runs, and loses nothing", async () => {
  // The project has to be running while its stage is taken away and put back.
  await page.evaluate(() => vm.greenFlag());
  await page.mouse.click(...(await grip()));
  await page.keyboard.press("Delete");
  await expect.poll(() => opcodes("One")).toEqual([]);
  await frame("Stage").getByRole("button", { name: "Minimize" }).click();
  await page.getByRole("button", { name: "Restore Stage" }).click();
  await frame("Stage").waitFor();

  await chooseInMenuBar("Settings", "Kelvra Settings");
  await page.getByText("Use Custom UI").click();
  await page.keyboard.press("Escape");
  await part("gui_stage-and-target-wrapper").waitFor();
  // The block was deleted in the other arrangement, so the steps to undo have to outlive the
  // change.
  await page.keyboard.press("Control+z");
  await expect.poll(() => opcodes("One")).toEqual(["looks_show"]);

  // Also while a window is being dragged.
  const show = (customUI: boolean) =>
    page.evaluate((on) => AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: on } as never), customUI);
  // Goes through the store, because the menu cannot be used while the mouse holds a window.
  await show(true);
  const { x, y } = await box("One");
  await page.mouse.move(x + 60, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 160, y + 110, { steps: 3 });
  await show(false);
  await page.mouse.up();
  // The code area is at the page's left edge again and has kept nothing of the 100 by which its
  // window was being dragged.
  expect((await page.locator("[data-za-active-editor-root]").boundingBox())!.x).toBe(0);
});

it("shows in each window what stands there once it is active, also after everything came to look different", async () => {
  await openThree();
  await activate("One");
  const window = frame("Two");
  /** Palette and scripts of its picture. */
  const drawn = () =>
    window
      .locator("[data-painted-scripts] > canvas")
      .evaluateAll((canvases: HTMLCanvasElement[]) => canvases.map((canvas) => canvas.toDataURL()));
  const isEqual = (some: string[], others: string[]) => some.join() === others.join();
  // They add up in this order: when the blocks change their shape, the page is already dark, lower
  // and in Arabic.
  const changes = {
    theme: goDark,
    size: () => page.setViewportSize({ width: 1900, height: 560 }),
    language: () => dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" }),
    blocks: () =>
      page.evaluate(() => {
        Object.assign(AddonHooks.blockly.BlockSvg, { CORNER_RADIUS: 2, MIN_BLOCK_Y: 60 });
        return AddonHooks.editor.code.refresh({ blocks: true, toolbox: true });
      }),
  };
  for (const [what, change] of Object.entries(changes)) {
    const before = await drawn();
    await change();
    // Nobody touches "Two" here. Its picture has to change by itself, and the poll ends as soon as
    // it differs from the one before.
    await expect.poll(async () => isEqual(await drawn(), before)).toBe(false);
    const made = await drawn();
    await activate("Two");
    // Being active and left again has the picture made from the living workspace. It has to equal
    // the one that was made while the window was inactive.
    await activate("One");
    // Their texts would fill the screen.
    expect([what, isEqual(await drawn(), made)]).toEqual([what, true]);
  }
});

it("draws scripts anew also while costumes are shown, and lets windows with costumes and sounds follow", async () => {
  await openThree();
  // An add-on has one more.
  const texts = async () => (await frame("Two").locator("[role=tab]").allInnerTexts()).slice(0, 3);
  const drawn = async () => [...(await texts()), await picture("One")].join();
  const showTab = (activeTabIndex: number) => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
  await activate("Two");
  // Tab 2 has the sounds and tab 1 the costumes. "Two" is left with sounds and "Three" with
  // costumes, so no scripts are active when the language changes, and "One" still has to be drawn
  // anew.
  await showTab(2);
  await activate("Three");
  await showTab(1);
  await part("paint-editor_editor-container").first().waitFor();
  const before = await drawn();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await expect.poll(texts).toEqual(["Skripte", "Kostüme", "Klänge"]);
  // The first three parts are the texts of the tabs. A data URL has a comma of its own, so the
  // picture falls into two parts, which `join` puts together again.
  await expect.poll(() => picture("One")).not.toBe(before.split(",").slice(3).join());
  const made = await drawn();
  // Each window is active once. If one had shown something out of date, it would look different
  // afterwards.
  for (const name of ["One", "Two", "Three"]) await frame(name).locator("header").click();
  // Their texts would fill the screen.
  await expect.poll(async () => (await drawn()) === made).toBe(true);
});

it("shows a costume alone where a picture would be light in the dark, half empty or mixed up", async () => {
  await openThree();
  // The text that a window shows in place of a picture that no longer fits.
  const hint = (name: string) => frame(name).getByText("Click this window to activate");
  const showTab = (activeTabIndex: number) => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
  await activate("One");
  // The picture of "One" is made for this low page. When the page grows to 900 while "Two" shows
  // costumes, it cannot be drawn again and would fill only a part of its window, so the hint has
  // to take its place.
  await page.setViewportSize({ width: 1900, height: 560 });
  await activate("Two");
  await showTab(1);
  await page.setViewportSize({ width: 1900, height: 900 });
  await hint("One").waitFor();
  // Scripts are drawn again as soon as they can be.
  await activate("Three");
  await hint("One").waitFor({ state: "detached" });
  expect(await hint("Two").count()).toBe(0);
  await activate("Two");
  await page.evaluate(() => {
    // Changes the palette while costumes are shown, so the picture of "One" does not match it any
    // more and cannot be made anew yet.
    AddonHooks.blocklyWorkspace.getToolbox().isAbove_ = true;
    return AddonHooks.editor.code.refresh({ toolbox: true });
  });
  await hint("One").waitFor();
  await activate("One");
  // "Two" was left with its costumes in the light theme, and its picture cannot turn dark on its
  // own.
  await goDark();
  await hint("Two").waitFor();
});

it("begins each new project with its sprite and its scripts, whatever the one before showed", async () => {
  const state = async () => {
    const [edited, tab] = await page.evaluate(() => [
      vm.editingTarget!.getName(),
      AppStateStore.getState().zorbelGui.editorTab.activeTabIndex,
    ]);
    // Counts the buttons that unlock, which is the number of locked windows.
    return { edited, tab, locked: await page.getByRole("button", { name: "Unlock window" }).count() };
  };
  await chooseInMenuBar("File", "New");
  await expect.poll(state).toEqual({ edited: "Pip", tab: 0, locked: 0 });
  // Both ways to a new project start from the same state: the stage is edited, its window is
  // locked and the second tab is open. None of that may carry over.
  for (const next of [() => chooseInMenuBar("File", "New"), restart]) {
    await part("stage-selector_stage-selector").click();
    await page.getByRole("button", { name: "Lock window" }).click();
    await page.getByRole("tab", { name: "Backdrops" }).click();
    await expect.poll(state).toEqual({ edited: "Stage", tab: 1, locked: 1 });
    // From now on the windows are kept.
    const { x, y } = await box("Sprites");
    await drag(page, [x + 60, y + 10], [x + 50, y + 20]);
    await next();
    await expect.poll(state).toEqual({ edited: "Pip", tab: 0, locked: 0 });
  }
});

it("who minimises, brings back and closes windows with keys goes on beside them", async () => {
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  const press = async (name: string, button: string) => {
    // Focuses the button and presses Enter. A click would not do, as the focus goes elsewhere
    // after one.
    await frame(name).getByRole("button", { name: button }).press("Enter");
  };
  await page.keyboard.press("Tab");
  await press("Stage", "Minimize");
  // The minimised window has taken the focused button with it, so the focus has to move on to the
  // button that brings the window back.
  await expect.poll(focused).toBe("Restore Stage");
  await page.keyboard.press("Enter");
  await expect.poll(focused).toBe("Minimize");
  await press("One", "Close");
  await expect.poll(focused).toBe("Minimize");
  // After a click the keys are the project's.
  await frame("Stage").getByRole("button", { name: "Minimize" }).click();
  await page.getByRole("button", { name: "Restore Stage" }).waitFor();
  // With the focus on a button, keys meant for the running project would press it.
  expect(await page.evaluate(() => document.activeElement === document.body)).toBe(true);
});

it("places monitors as the project says that was opened while its stage was put aside, and keeps them in view", async () => {
  const id = variableId("score");
  const load = (x: number) => {
    const score = { id, opcode: "data_variable", params: { VARIABLE: "score" }, visible: true, x, y: 60 };
    // Projects that differ only in the x of one visible monitor, so its place tells which one was
    // followed.
    return loadProject(page, { ...buildProject({ Stage: { variables: { score: 1 } }, One: {} }), monitors: [score] });
  };
  /** How far both edges of the monitor are from the stage's left one once the stage is back. */
  const afterRest = async (change: () => Promise<unknown>) => {
    await frame("Stage").getByRole("button", { name: "Minimize" }).click();
    await change();
    await page.getByRole("button", { name: "Restore Stage" }).click();
    const { x, width } = (await page.locator(`[class^="monitor_"][data-id="${id}"]`).boundingBox())!;
    // Measured from the stage and not from the page, since the window may stand anywhere.
    const left = x - (await part("stage_monitor-wrapper").boundingBox())!.x;
    return { left, right: left + width };
  };
  await load(200);
  // The monitor was at 200 when the stage was put aside. The 350 of the project that was loaded
  // meanwhile has to win.
  expect(await afterRest(() => load(350))).toMatchObject({ left: 350 });
  // On a stage that is 300 wide, a monitor at 350 would be out of sight. It is moved until its
  // right edge meets the stage's, give or take half a pixel.
  expect((await afterRest(() => page.evaluate(() => vm.setStageSize(300, 200)))).right).toBeCloseTo(300, 0);
});

it("a click anywhere beside the stage ends the picking of a colour", async () => {
  const isPicking = () => page.evaluate(() => AppStateStore.getState().zorbelGui.colorPicker.active);
  const { x, y } = await box("Sprites");
  // One place on the header of a window and one near the top of the page, since a click on either
  // has to end the picking.
  const places: [number, number][] = [
    [x + 60, y + 10],
    [600, 20],
  ];
  for (const place of places) {
    await dispatch({ type: "zorbel-gui/color-picker/ACTIVATE_COLOR_PICKER", callback: undefined } as never);
    await page.locator('[class*="color-picker-background"]').waitFor();
    await page.mouse.click(...place);
    await expect.poll(isPicking).toBe(false);
  }
});

it("drops a script on the tile that lies over the code area, and not there as well", async () => {
  await part("backpack_backpack-header").click();
  await drag(page, await grip(), await middle(part("backpack_backpack-list")));
  const item = part("backpack_backpack-item");
  await item.waitFor();
  const { x, y } = await box("Sprites");
  // Held 150 from the left and 10 from the top, the window comes to stand at 300 and 190, with its
  // tiles above the code area.
  await drag(page, [x + 150, y + 10], [450, 200]);
  await drag(page, await middle(item), await middle(spriteTile("Two")));
  await expect.poll(() => opcodes("Two")).toEqual(["looks_hide", "looks_show"]);
  // "One" is the sprite in the code area below the tile. A second block here would mean that the
  // drop had counted twice.
  expect(await opcodes("One")).toEqual(["looks_show"]);
});

it("fills the page with the stage when it is started like that, also while the stage's window is minimised", async () => {
  await frame("Stage").getByRole("button", { name: "Minimize" }).click();
  // Uses the data folder of the running application, which then opens the window itself. That is
  // why the new one is looked for in `app`, as the second with this address.
  startProcess({ dataFolder: app.dataFolder, args: ["--fullscreen"] });
  const started = await app.window(EDITOR, { count: 2 });
  await projectShown(started);
  const shares = await started.locator('[class^="stage_stage_"]').evaluate((stage) => {
    const { height, width } = stage.getBoundingClientRect();
    return [width / innerWidth, height / innerHeight];
  });
  // The larger share is enough, as a stage of another shape than the window fills it in one
  // direction only.
  expect(Math.max(...shares)).toBeGreaterThan(0.8);
});

it("gives windows that are dragged out of full screen their own size again", async () => {
  for (const name of ["One", "Sprites"]) {
    const before = await box(name);
    await frame(name).getByRole("button", { name: "Fullscreen" }).click();
    const { x, y, width } = await box(name);
    expect(width).toBeGreaterThan(before.width);
    // Held by the header and pulled down by 48, which takes the window out of full screen. It has
    // to get back the width and height from before, while its place is left open.
    await drag(page, [x + 400, y + 12], [x + 420, y + 60]);
    await expect.poll(() => box(name)).toMatchObject({ width: before.width, height: before.height });
  }
});
