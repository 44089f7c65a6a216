/*
 * Tests the debugger as a user meets it, in an editor page with a small project built for each
 * case. `open` starts the editor, loads the project and returns locators and helpers for the
 * window; the tests then run scripts, press buttons and compare visible text with the state of the
 * VM. Projects keep running beside the test, so values are mostly polled, and where exact numbers
 * matter the project is stopped or paused first.
 */
import fs from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import { expect, test } from "vitest";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { buildProject, call, define, drawingId, forever, get, type Stack, set } from "#runtime/testing/build.ts";
import { type OpenedEditor, openEditor } from "../../testing/open-editor.ts";

/**
 * Must match the frame that blocks.ts puts around its words; with another one the project's calls
 * would find no block of the debugger.
 */
const codeOf = (word: string) => `\u200b\u200b${word}\u200b\u200b`;
const breakpoint = call(codeOf("breakpoint"));
const log = (value: Parameters<typeof call>[1]) => call(`${codeOf("log")} %s`, value);
const flag: Stack[number] = ["event_whenflagclicked"];
const change: Stack[number] = ["data_changevariableby", { VARIABLE: "n", VALUE: 1 }];
/**
 * A wait of 0 seconds still gives the loops below a point at which they yield.
 */
const wait: Stack[number] = ["control_wait", { DURATION: 0 }];

/** The editor with a project, and what there is to see of the debugger. */
async function open(
  sprites: Record<string, Stack[]>,
  { settings = {}, look = {} }: { settings?: Record<string, boolean>; look?: Parameters<typeof openEditor>[1] } = {},
) {
  const opened = await openEditor({ debugger: settings, pause: {} }, look);
  const { editor, page, part } = opened;
  const sources = Object.entries(sprites).map(([name, scripts]) => [name, { scripts }]);
  await editor.evaluate(
    async ({ vm }, [text, id]) => {
      // The built project names a placeholder drawing. It is swapped for the costume that the
      // editor already has, so no image needs to be supplied.
      const { assetId } = vm.runtime.targets[0]!.getCurrentCostume()!;
      await vm.loadProject(text!.replaceAll(id!, assetId));
    },
    [JSON.stringify(buildProject(Object.fromEntries(sources))), drawingId],
  );
  const box = page.locator(".za-debugger-interface");
  const headerButtons = box.locator(".za-debugger-header-buttons > :visible");
  return {
    ...opened,
    box,
    /** In the order of the tabs, from 0. */
    tab: (index: number) => box.locator(".za-debugger-tabs li").nth(index),
    // Counts visible buttons only. The resume button is hidden unless the project is paused, so
    // the same index can mean another button then: while paused, 0 is resume and 1 the tab's first
    // button.
    headerButton: (index: number) => headerButtons.nth(index),
    openWindow: () => part("stage-header_stage-size-row").locator(".za-debugger-container [role=button]").click(),
    run: () => editor.evaluate(({ vm }) => vm.greenFlag()),
    // Built projects give a variable the id "variable " plus its name, and hold it on the stage.
    read: (name: string) =>
      editor.evaluate(({ vm }, id) => vm.runtime.getTargetForStage()!.variables[id]!.value, `variable ${name}`),
    /** The rows of the list, as they are read. */
    rows: () => box.locator(".za-debugger-log-inner > .za-debugger-log").allInnerTexts(),
  };
}

/** Kinds of the blocks that glow. */
const glowing = (editor: OpenedEditor["editor"]) =>
  editor.evaluate(({ hooks }) =>
    (hooks.blocklyWorkspace!.getAllBlocks(false) as BlockSvg[]).flatMap(({ svgPath_, type }) =>
      svgPath_.style.filter ? [type] : [],
    ),
  );

// The second case repeats the walk with the compiler off and another look, so that steps don't
// depend on either.
test.each([
  [true, {}],
  [false, { windows: false, locale: "ar", theme: "dark" }],
] as const)("steps lead from a breakpoint block by block, compiled: %s", async (compiled, look) => {
  const { box, editor, errors, headerButton, page, read, run, tab } = await open(
    {
      Pip: [
        [flag, breakpoint, call("count"), set("done", 1), forever(wait)],
        [define("count"), change, change],
      ],
    },
    { look },
  );
  await editor.evaluate(({ vm }, enabled) => vm.setCompilerOptions({ enabled }), compiled);
  await run();
  await box.waitFor();
  expect(await page.locator(".pause-btn").getAttribute("title")).toBe("Resume");
  // The notice has to follow the compiler option, which was changed after the window had been
  // built.
  expect(await box.locator(".za-debugger-compiler-warning").isVisible()).toBe(compiled);
  await tab(1).click();
  const marked = box.locator(".za-debugger-thread-running");
  const seen: unknown[] = [];
  // The state is recorded before each press, so the first entry shows the breakpoint itself and
  // the last one the block after the custom block.
  for (let i = 0; i < 5; i++) {
    // A step takes effect later than the click. Waiting for exactly one marked row avoids reading
    // in between.
    await expect.poll(() => marked.count()).toBe(1);
    seen.push([...(await glowing(editor)).sort(), await read("n")]);
    await headerButton(1).click();
  }
  // Inside a custom block its call glows too.
  expect(seen).toEqual([
    ["procedures_call", 0],
    ["procedures_call", 0],
    ["data_changevariableby", "procedures_call", 0],
    ["data_changevariableby", "procedures_call", 1],
    ["data_setvariableto", 2],
  ]);
  // Still paused after five steps, so button 0 is the resume button.
  await headerButton(0).click();
  await expect.poll(() => read("done")).toBe("1");
  expect(await editor.evaluate(({ vm }) => vm.isPaused())).toBe(false);
  // No glow may be left behind once the project runs on.
  await expect.poll(() => glowing(editor)).toEqual([]);
  expect(errors).toEqual([]);
});

test("a loop logs into one row, whose link shows the block, and the export has all of it", async () => {
  // The texts are chosen for their edge cases: one that looks like a placeholder of the export
  // format, an empty one, and one with a line break.
  const { box, editor, errors, headerButton, openWindow, page, part, rows, run } = await open({
    Other: [[flag, log("{type}"), forever(log(get("n")), wait)]],
    Pip: [[flag, log(""), log("two\nlines")]],
  });
  const unread = page.locator(".za-debugger-unread");
  await run();
  await unread.waitFor();
  await openWindow();
  await unread.waitFor({ state: "detached" });
  // A repeated row begins with its count. Before there is one the match is null and the result
  // NaN, which fails the comparison, so the poll goes on.
  const count = async () => Number(/^(\d+)/.exec((await rows()).at(-1)!)?.[1]);
  await expect.poll(count).toBeGreaterThan(5);
  // Stopped first, so that the count can't grow between reading it and comparing the rows.
  await editor.evaluate(({ vm }) => vm.stopAll());
  const repeats = await count();
  // Rows show a line break as a space and name an empty text, while the export below keeps both as
  // they were logged.
  expect(await rows()).toEqual(["(empty string)\nPip", "two lines\nPip", "{type}\nOther", `${repeats}\nn\n0\nOther`]);

  // Leaves the code tab, so that the link has to bring the code back as well as choose the sprite.
  await editor.evaluate(({ store }) =>
    store.dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 }),
  );
  await part("paint-editor_mode-selector").waitFor();
  await box.locator(".za-debugger-log-link").last().click();
  await expect.poll(() => editor.evaluate(({ vm }) => vm.editingTarget!.getName())).toBe("Other");
  // A block that is pointed out has a fill set in its own style for a moment, hence the poll.
  const flashing = () =>
    editor.evaluate(({ hooks }) =>
      (hooks.blocklyWorkspace!.getAllBlocks(false) as BlockSvg[]).some(({ svgPath_ }) => svgPath_.style.fill),
    );
  await expect.poll(flashing).toBe(true);

  const exported = async (format?: string) => {
    // Waiting begins before the click; a download that starts at once would otherwise be missed.
    const download = page.waitForEvent("download");
    const file = path.join(os.tmpdir(), "logs.txt");
    // With Shift the button asks for a format first, and without it the default is used.
    await headerButton(0).click({ modifiers: format ? ["Shift"] : [] });
    if (format) await page.locator("[role=dialog] input").fill(format);
    if (format) await page.keyboard.press("Enter");
    await (await download).saveAs(file);
    return (await fs.readFile(file, "utf8")).split("\n");
  };
  // One row stands for many logs, but the export writes each of them: a count of 7 gives 7 equal
  // lines.
  const repeated = (line: string) => Array(repeats).fill(line);
  expect(await exported()).toEqual([
    "Pip:  (log)",
    "Pip: two",
    "lines (log)",
    "Other: {type} (log)",
    ...repeated("Other: 0 (log)"),
    "",
  ]);
  // Placeholders are filled in once: the logged text "{type}" stays as it is, and so does the
  // unknown {x}.
  expect(await exported("{type}:{content}{x}")).toEqual([
    "log:{x}",
    "log:two",
    "lines{x}",
    "log:{type}{x}",
    ...repeated("log:0{x}"),
    "",
  ]);
  await headerButton(1).click();
  await box.getByText("There are no logs to display.").waitFor();
  expect(errors).toEqual([]);
});

// Logs the rising value of n, first 300 times in a loop and then without end, so each row can be
// told by its number.
test("a long list follows its end until somebody reads, and then stays where he is", async () => {
  const { box, errors, openWindow, read, rows, run } = await open({
    Pip: [
      [
        flag,
        ["control_repeat", { TIMES: 300, SUBSTACK: [change, log(get("n"))] }],
        forever(change, log(get("n")), wait),
      ],
    ],
  });
  await openWindow();
  await run();
  // A row reads as name, value and sprite on separate lines, so the value is at index 1.
  const texts = async () => (await rows()).map((row) => Number(row.split("\n")[1]));
  // Past 320 the endless loop is at work, so the list is long and still growing.
  await expect.poll(async () => (await texts()).at(-1)).toBeGreaterThan(320);
  const list = box.locator(".za-debugger-log-inner");
  await list.hover();
  await list.page().mouse.wheel(0, -1000);
  /** Whether the view stays while more is logged. */
  const stays = async () => {
    const [before, count] = [await texts(), Number(await read("n"))];
    // Waits until at least six more changes have happened; an unchanged list would prove nothing
    // if nothing had been logged.
    await expect.poll(async () => Number(await read("n"))).toBeGreaterThan(count + 5);
    return String(await texts()) === String(before);
  };
  // Polled, as the first comparison may still fall into the scrolling.
  await expect.poll(stays).toBe(true);
  const before = await texts();
  // More than 320 entries exist, yet only a few have an element: rows are made for the visible
  // part alone.
  expect(before.length).toBeLessThan(40);
  // Back at the end, the list has to follow again, which the growing last value shows.
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight));
  await expect.poll(async () => (await texts()).at(-1)).toBeGreaterThan(before.at(-1)! + 10);
  expect(errors).toEqual([]);
});

test("values are seen and changed while the project runs", async () => {
  const { box, editor, errors, openWindow, read, run, tab } = await open({
    Pip: [[flag, forever(change, ["data_deleteoflist", { LIST: "names", INDEX: 3 }], wait)]],
  });
  await openWindow();
  await tab(3).click();
  await run();
  const field = (name: string) =>
    box.locator(".za-debugger-variable-row", { hasText: name }).locator(".za-debugger-variable-value");
  // The text filter matches parts of a row, so "n" also finds "names"; `first` takes the row of n,
  // which stands above it.
  await expect.poll(async () => Number(await field("n").first().inputValue())).toBeGreaterThan(3);
  // The project goes on counting from 1000, while the field keeps what was typed as long as it is
  // being edited.
  await field("n").first().fill("1000");
  await expect.poll(async () => Number(await read("n"))).toBeGreaterThan(1000);
  expect(await field("n").first().inputValue()).toBe("1000");
  // Enter ends the editing, after which the field shows the running value again.
  await field("n").first().press("Enter");
  await expect.poll(async () => Number(await field("n").first().inputValue())).toBeGreaterThan(1000);
  await field("names").fill("Ada\nBo\nCy\nDi");
  // The script keeps deleting item 3: first Cy goes, then Di, which has moved up. With two items
  // left there is nothing at 3 any more.
  await expect.poll(() => read("names")).toEqual(["Ada", "Bo"]);

  await editor.evaluate(({ vm }) => void vm.editingTarget!.createVariable("new", "own", "", false));
  await field("names").blur();
  // The sprite's own variable comes before those for all sprites, although it was made last.
  await expect.poll(() => box.locator(".za-debugger-variable-name").allInnerTexts()).toEqual(["own", "n", "names"]);
  // Written in capitals to show that the search ignores case; neither "own" nor "n" contains the
  // word.
  await box.locator(".za-debugger-variables-search").fill("NAME");
  expect(await box.locator(".za-debugger-variable-name:visible").allInnerTexts()).toEqual(["names"]);
  await box.locator(".za-debugger-variables-uncheck-all").click();
  await field("names").waitFor({ state: "hidden" });
  expect(errors).toEqual([]);
});

test("of a long list the first items can be changed, and the others stay", async () => {
  const { box, editor, errors, openWindow, tab } = await open({ Pip: [] });
  // With a name it first makes a list of the numbers 0 to 1499; without one it only reads. It
  // returns the length, the first three items and the last.
  const state = (change?: string) =>
    editor.evaluate(({ vm }, name) => {
      const stage = vm.runtime.getTargetForStage()!;
      if (name) stage.createVariable(name, name, "list", false);
      if (name) stage.variables[name]!.value = Array.from({ length: 1500 }, (_, i) => i);
      const items = stage.variables.long!.value as unknown[];
      return [items.length, ...items.slice(0, 3), items.at(-1)];
    }, change);
  await state("long");
  await openWindow();
  await tab(3).click();
  const field = box.locator(".za-debugger-variable-list");
  await box.getByText("1–1000 / 1500").waitFor();
  await field.fill("a\nb");
  // The field stands for the first 1000 items. Two lines replace them, and the 500 others stay: 2
  // + 500 = 502.
  expect(await state()).toEqual([502, "a", "b", 1000, 1499]);
  await field.fill("a");
  // Now the field stands for just the two items written before, so one line gives 1 + 500 = 501.
  // Taking 1000 items again would have swallowed the rest.
  expect(await state()).toEqual([501, "a", 1000, 1001, 1499]);
  expect(errors).toEqual([]);
});

test("speed is measured right after a pause, however long it was", async () => {
  const { box, editor, errors, openWindow, page, tab } = await open({ Pip: [] });
  await openWindow();
  await editor.evaluate(({ vm }) => vm.setPaused(true));
  await page.evaluate(() => {
    // Bound to its object, because the native function fails when it is called without it.
    const now = performance.now.bind(performance);
    // Makes the clock jump by 600,000 ms, or ten minutes, so that the pause seems long without the
    // test waiting.
    performance.now = () => now() + 600_000;
  });
  await tab(2).click();
  const chart = box.locator("canvas").first();
  const picture = () => chart.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  // Taken while paused; a chart that differs after resuming has been drawn with a new measurement.
  const before = await picture();
  await editor.evaluate(({ vm }) => vm.setPaused(false));
  await expect.poll(picture).not.toBe(before);
  expect(errors).toEqual([]);
});

test("what the project does is written down as the settings want it", async () => {
  const clone: Stack[number] = ["control_create_clone_of", { CLONE_OPTION: "_myself_" }];
  const settings = { log_greenflag: true, log_clone_create: true, log_broadcasts: true, log_invalid_cloud_data: true };
  // In this test `set` changes settings and hides the imported builder of the same name.
  const {
    change: set,
    editor,
    errors,
    openWindow,
    rows,
    run,
  } = await open({ Pip: [[flag, clone, clone, ["event_broadcast", { BROADCAST_INPUT: "go" }]]] }, { settings });
  await editor.evaluate(({ vm }) => {
    // With room for one clone, the first of the two succeeds and the second fails, which gives
    // both messages in one run.
    vm.setRuntimeOptions({ maxClones: 1 });
    const stage = vm.runtime.getTargetForStage()!;
    stage.createVariable("long", "long", "list", false);
    // One item more than the 200,000 from which a list is reported.
    stage.variables.long!.value = Array(200_001).fill(0);
    stage.createVariable("cloud", "☁ score", "", true);
  });
  await openWindow();
  await run();
  await editor.evaluate(({ vm }) => vm.setVariableValue(null, "cloud", "much"));
  const texts = async () => (await rows()).map((row) => row.split("\n")[0]);
  await expect.poll(async () => (await texts()).length).toBe(6);
  // Sorted, because the order in which the messages arrive isn't what is tested.
  expect((await texts()).sort()).toEqual([
    "Broadcasted 'go'.",
    "Created clone of 'Pip'.",
    "Failed to create clone of 'Pip', cannot create over 300 clones.",
    "Green flag clicked.",
    "The cloud variable '☁ score' was set to 'much', which is no number.",
    "The list 'long' of 'Stage' has grown over 200000 items.",
  ]);
  // Clearing at the flag empties the list, and the messages of the second run that are switched
  // off stay out. The failed clone is still reported, as its message doesn't hang on
  // log_clone_create.
  await set("debugger", {
    log_clear_greenflag: true,
    log_greenflag: false,
    log_clone_create: false,
    log_broadcasts: false,
  });
  await run();
  await expect.poll(texts).toEqual(["Failed to create clone of 'Pip', cannot create over 300 clones."]);
  expect(errors).toEqual([]);
});

test("the window stays in the page, and goes with the editor", async () => {
  const { box, dispatch, editor, errors, openWindow, page, part, read, rows, run } = await open({
    Pip: [[flag, breakpoint, change]],
  });
  await openWindow();
  // Drags the window by its header. The intermediate steps produce several mouse moves, as a real
  // drag does.
  const moveTo = async (x: number, y: number) => {
    await box.locator("> :first-child").hover({ position: { x: 350, y: 5 } });
    await page.mouse.down();
    await page.mouse.move(x, y, { steps: 3 });
    await page.mouse.up();
  };
  // Brings the window up to the menu bar, so that an opened menu overlaps it. The trial click
  // checks that the item can be reached without pressing it.
  await moveTo(350, 60);
  await part("menu-bar_menu-bar-item").first().click();
  // Menus lie over it.
  await part("menu-bar_menu-bar-menu").getByRole("menuitem").last().click({ trial: true });
  await page.keyboard.press("Escape");
  // A target far outside the page tests the limit while dragging, and the smaller viewport tests
  // it again afterwards.
  await moveTo(5000, 5000);
  await page.setViewportSize({ width: 900, height: 600 });
  const place = (await box.boundingBox())!;
  // The right and lower edges end one pixel inside the page of 900 by 600.
  expect([place.x + place.width, place.y + place.height].map(Math.round)).toEqual([899, 599]);

  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  await box.waitFor({ state: "hidden" });
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  // Coming back from full screen doesn't open the window again, so the test has to do it before
  // trying the next mode.
  await openWindow();
  await box.waitFor();
  await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: true });
  await box.waitFor({ state: "hidden" });

  // In the player a breakpoint must not stop the script, so the change behind it runs each time
  // and n reaches 1, then 2.
  for (const times of [1, 2]) {
    await run();
    await expect.poll(() => read("n")).toBe(times);
  }
  expect(await editor.evaluate(({ vm }) => vm.isPaused())).toBe(false);
  await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: false });
  await openWindow();
  // Two runs met the breakpoint, but the complaint is logged just once.
  expect(await rows()).toEqual(["Breakpoint block can only be used while on the editor.\nPip"]);
  expect(errors).toEqual([]);
});

// Here the editor starts without addons, so nobody has registered the block that the project
// calls.
test("projects keep the blocks where the debugger is off", async () => {
  const { editor, errors } = await openEditor({});
  const code = `${codeOf("warn")} %s`;
  const project = JSON.stringify(buildProject({ Pip: { scripts: [[flag, call(code, "careful"), set("after", 1)]] } }));
  const saved = await editor.evaluate(
    async ({ vm }, [text, id]) => {
      const { assetId } = vm.runtime.targets[0]!.getCurrentCostume()!;
      await vm.loadProject(text!.replaceAll(id!, assetId));
      vm.greenFlag();
      // Gives the script time to run before the project is saved.
      await new Promise((resolve) => setTimeout(resolve, 100));
      return vm.toJSON();
    },
    [project, drawingId],
  );
  const [stage, sprite] = JSON.parse(saved).targets;
  // Most blocks have no mutation; the empty array drops them, so what is left is the code of the
  // one call, invisible frame included.
  expect(
    Object.values<{ mutation?: { proccode: string } }>(sprite.blocks).flatMap(
      ({ mutation }) => mutation?.proccode ?? [],
    ),
  ).toEqual([code]);
  // The script went on past the unknown block, as the variable set behind it has its value.
  expect(Object.values(stage.variables)).toEqual([["after", "1"]]);
  expect(errors).toEqual([]);
});
