/*
 * Drives the editor in a real page with a simulated controller, and reads the outcome from the
 * virtual machine's keyboard and mouse, the stage's comments and the fields of the popup. Each
 * test opens an editor of its own and plugs a pad in through `plugIn`. What a pad does is mostly
 * polled for, since it reaches the project only some time after the press. The helpers run inside
 * the page and bring back plain values. Every test ends by expecting that no errors were
 * collected.
 */
import { expect, test } from "vitest";
import type { GAMEPAD_MARK } from "#runtime/stage/gamepad/project-hints.ts";
import { plugIn } from "#testing/controller.ts";
import { type OpenedEditor, openEditor } from "../../testing/open-editor.ts";

/**
 * Only the type is imported, so the text is repeated here and must stay assignable to the type of
 * the runtime's constant.
 */
const MARK: typeof GAMEPAD_MARK = " // _gamepad_";
/**
 * With this block in the project, button 0 gives the space key until something else is mapped. The
 * tests use "space" as the sign that the defaults are in force.
 */
const USES_SPACE = `<block type="event_whenkeypressed"><field name="KEY_OPTION">space</field></block>`;

/** Which of these keys the project finds down, and what it knows of the mouse. */
const keysDown = ({ editor }: OpenedEditor, ...keys: string[]) =>
  editor.evaluate(({ vm }, names) => names.filter((key) => vm.runtime.ioDevices.keyboard.getKeyIsDown(key)), keys);
/**
 * Gives x, y and whether the button is down, in stage units from the centre: [240, 180, false] is
 * the top right corner with nothing pressed.
 */
const mouse = ({ editor }: OpenedEditor) =>
  editor.evaluate(({ vm }) => {
    const { mouse: device } = vm.runtime.ioDevices;
    return [device.getX(), device.getY(), device.getIsDown()];
  });
/** The texts of the stage's comments. */
const comments = ({ editor }: OpenedEditor) =>
  editor.evaluate(({ vm }) => Object.values(vm.runtime.getTargetForStage()!.comments).map(({ text }) => text));

/**
 * Arabic is written from right to left, so the second run tries the same steps in a mirrored page.
 */
const looks = [{}, { windows: false, locale: "ar", theme: "dark" }] as const;

test.each(looks)(
  "a controller is keyboard and mouse for the project, and lets go of all when it leaves, %j",
  async (look) => {
    const opened = await openEditor({ gamepad: {} }, look);
    const { addBlocks, change, editor, errors, page, part } = opened;
    await addBlocks(USES_SPACE);
    const pad = await plugIn(page);
    const cursor = page.locator(".za-gamepad-cursor");

    // The button stays down from here on. Only unplugging the pad lets go of it.
    await pad.press(0);
    await expect.poll(() => keysDown(opened, "space")).toEqual(["space"]);
    // Axis 0 at 1 leads right and axis 1 at -1 leads up. The cursor travels until the edges stop
    // it, which is why the corner is polled for.
    await pad.push(0, 1);
    await pad.push(1, -1);
    await expect.poll(() => mouse(opened)).toEqual([240, 180, false]);
    const stage = (await part("stage_stage").locator("canvas").first().boundingBox())!;
    const at = (await cursor.boundingBox())!;
    // The middle of the cursor has to lie on the corner of the canvas. A precision of 0 allows
    // less than half a pixel of difference.
    expect(at.x + at.width / 2).toBeCloseTo(stage.x + stage.width, 0);
    expect(at.y + at.height / 2).toBeCloseTo(stage.y, 0);
    // Whoever is there hears a click on the very edge, too.
    await editor.evaluate(({ vm }) => {
      const { runtime } = vm;
      const { startHats } = runtime;
      // The former method is still called, with the runtime as `this`, so hats start as before.
      // The title carries the news out of the page.
      runtime.startHats = (opcode, ...rest) => {
        if (opcode === "event_whenstageclicked") document.title = "clicked";
        return startHats.call(runtime, opcode, ...rest);
      };
    });
    // An analogue value below 1 is enough for a press.
    await pad.press(6, 0.7);
    await expect.poll(() => mouse(opened)).toEqual([240, 180, true]);
    expect(await page.title()).toBe("clicked");

    await pad.unplug();
    // Nothing is polled here: by the time the pad is gone the keys must be up. The mouse keeps its
    // place and only its button is let go.
    expect(await keysDown(opened, "any")).toEqual([]);
    expect(await mouse(opened)).toEqual([240, 180, false]);

    const other = await plugIn(page, { id: "Other", index: 1 });
    await other.press(0);
    await other.press(6);
    await expect.poll(() => mouse(opened)).toEqual([240, 180, true]);
    // Buttons 0 and 6 are held while the addon goes off, so it has to let go of them itself. They
    // stay held, and so space comes back below without a new press.
    await change("gamepad", { enabled: false });
    expect(await keysDown(opened, "any")).toEqual([]);
    expect(await mouse(opened)).toEqual([240, 180, false]);
    await cursor.waitFor({ state: "hidden" });
    expect(await page.locator("body").getAttribute("class")).not.toContain("za-gamepad");
    await change("gamepad", { enabled: true });
    await expect.poll(() => keysDown(opened, "space")).toEqual(["space"]);
    await cursor.waitFor();
    // A real mouse takes over from the controller, and the drawn cursor goes away.
    await page.mouse.move(300, 300);
    await cursor.waitFor({ state: "hidden" });
    expect(errors).toEqual([]);
  },
);

test.each(looks)("keys are mapped by pressing them, and go with the project, %j", async (look) => {
  // The pause addon is there for its shortcut, which a field that is waiting for a key has to
  // catch first.
  const opened = await openEditor({ pause: {}, gamepad: {} }, look);
  const { addBlocks, change, editor, errors, page } = opened;
  await addBlocks(USES_SPACE);
  const button = page.locator(".za-gamepad-container").getByRole("button");
  const popup = page.locator(".za-gamepad-popup");
  const store = popup.getByRole("checkbox");
  const field = (index: number) => popup.locator(`#gamepadlib-button-${index}`);
  const stick = (name: string) => popup.locator(".gamepadlib-axis").first().getByLabel(name);

  // Without a controller there is nothing to store. The popup stays open while one is plugged in
  // and has to notice it.
  await button.click();
  await popup.getByText("No controllers detected").waitFor();
  expect(await store.isVisible()).toBe(false);
  const pad = await plugIn(page);
  await store.waitFor();
  // A key counts when it goes down, except for Shift and Control, which count when they come up.
  // So Shift+A gives "A", and Shift alone gives "Shift". Alt is passed over, Escape keeps the old
  // mapping, here a click, and Tab is no key that projects know, which clears the mapping.
  const press: [index: number, keys: string[], shown: string][] = [
    [0, ["k"], "K"],
    [1, ["Shift+A"], "A"],
    [2, ["Shift"], "Shift"],
    [3, ["Alt", "PageDown"], "Page Down"],
    [4, ["Escape"], "Click"],
    [5, ["Tab"], "(none)"],
    // Elsewhere it pauses the project.
    [6, ["Alt+x"], "X"],
  ];
  for (const [index, keys, shown] of press) {
    await field(index).click();
    for (const key of keys) await page.keyboard.press(key);
    expect(await field(index).inputValue()).toBe(shown);
  }
  // The first click starts the capture and the second is captured. Its button number 2 is shown,
  // while the 0 of a left click is left out.
  await field(7).click();
  await field(7).click({ button: "right" });
  expect(await field(7).inputValue()).toBe("Click (2)");
  // From field to field without the mouse.
  for (const key of ["Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  // The focus had gone to the parent of field 7, so the first Tab reached field 7, the second
  // reached field 8, and Enter began the capture.
  await page.keyboard.press("ArrowUp");
  expect(await field(8).inputValue()).toBe("Up");
  const choice = popup.locator("#gamepadlib-axis-0");
  expect(await choice.inputValue()).toBe("cursor");
  await choice.selectOption("custom");
  await stick("Up").click();
  await page.keyboard.press("w");
  // On a stick's field the second click only ends the capture. The field shows "Left" again and
  // not "Click".
  await stick("Left").click();
  await stick("Left").click();
  expect([await stick("Up").inputValue(), await stick("Left").inputValue()]).toEqual(["W", "Left"]);
  expect(await choice.inputValue()).toBe("custom");
  // Button 0 now gives k, and axis 1 at -1 gives w for up. Space must stay up, since its mapping
  // was replaced.
  await pad.press(0);
  await pad.push(1, -1);
  await expect.poll(() => keysDown(opened, "k", "w", "space")).toEqual(["k", "w"]);
  await popup.locator('[data-id="0"][data-value="1"]').waitFor();

  await store.check();
  const [text] = await comments(opened);
  // The mappings are the last line, below the text for readers. Cutting off the 13 characters of
  // the mark leaves plain JSON.
  const line = text!.split("\n").at(-1)!;
  // These are buttons 4 to 7, as the end of the slice is left out: the click that Escape kept, the
  // key that Tab cleared, x, and the right mouse button.
  expect(JSON.parse(line.slice(0, -MARK.length)).buttons.slice(4, 8)).toEqual([
    { type: "mousedown", button: 0 },
    { type: "key", high: null },
    { type: "key", high: "x" },
    { type: "mousedown", button: 2 },
  ]);
  await popup.getByText("Clear all controls").click();
  // Setting `checked` from code fires no change event, so the box is cleared while the comment
  // stays as it was.
  expect(await store.isChecked()).toBe(false);
  await expect.poll(() => keysDown(opened, "any")).toEqual([]);
  expect(await comments(opened)).toEqual([text]);
  await page.keyboard.press("Escape");
  await popup.waitFor({ state: "detached" });
  // The next key is for the project.
  await page.keyboard.press("Space");
  // If the header button still had the focus, Space would press it and open the popup again.
  expect(await popup.count()).toBe(0);

  // The mappings travel in the comment. The pad is still held, so k and w come down again once the
  // project is loaded.
  await editor.evaluate(async ({ vm }) => vm.loadProject(await vm.saveProjectZb3()));
  await expect.poll(() => keysDown(opened, "k", "w")).toEqual(["k", "w"]);
  await button.click();
  expect([await field(0).inputValue(), await store.isChecked()]).toEqual(["K", false]);
  // Loading has cleared the box, and clearing it once more would fire nothing. It is ticked first
  // so that the second step removes the comment.
  await store.check();
  await store.uncheck();
  expect(await comments(opened)).toEqual([]);
  // The comment is gone by now, so button 0 falls back to what the blocks suggest, which is space.
  await popup.getByText("Reset all").click();
  await expect.poll(() => keysDown(opened, "k", "space")).toEqual(["space"]);

  await change("gamepad", { enabled: false });
  await popup.waitFor({ state: "detached" });
  await button.waitFor({ state: "hidden" });
  expect(errors).toEqual([]);
});

test("what a project says of controllers may be anything", async () => {
  const opened = await openEditor({ gamepad: {} });
  const { addBlocks, editor, errors, page } = opened;
  await addBlocks(USES_SPACE);
  const load = (...texts: string[]) =>
    editor.evaluate(async ({ vm }, written) => {
      const project = JSON.parse(vm.toJSON());
      // Replaces all comments of the first target, the stage, in the order of the texts. A
      // `blockId` of null leaves them attached to no block.
      project.targets[0].comments = Object.fromEntries(written.map((text, i) => [`c${i}`, { text, blockId: null }]));
      await vm.loadProject(project);
    }, texts);
  const write = (settings: unknown) => `For controllers\n${JSON.stringify(settings)}${MARK}`;
  const pad = await plugIn(page);
  await pad.press(0);
  // The button and all four axes stay pushed to the end, so each load below is judged by the same
  // input.
  for (const axis of [0, 1, 2, 3]) await pad.push(axis, 1);
  const good = write({ axes: [], buttons: [{ type: "key", high: "b" }] });
  // In turn: JSON that breaks off, a mark that does not end its line, settings that are null, and
  // axes that are no list.
  for (const broken of [`{"axes":${MARK}`, `${MARK} is no line`, write(null), write({ axes: {}, buttons: [] })]) {
    await load(good);
    await expect.poll(() => keysDown(opened, "b", "space")).toEqual(["b"]);
    // A broken comment in front keeps the good one behind it from being used. Loading the good one
    // alone beforehand makes sure that "space" is not left over from the last round.
    await load(broken, good);
    await expect.poll(() => keysDown(opened, "b", "space")).toEqual(["space"]);
  }

  const right = { type: "virtual_cursor", high: "+x", low: "-x", sensitivity: 0.6, deadZone: 0.2 };
  const down = { ...right, high: "-y", low: "+y" };
  // Both axes are at 1, so they lead right and, by "-y", down. The unusable buttons beside them
  // must not spoil the axes.
  await load(write({ axes: [right, down], buttons: [null, { type: "magic" }] }));
  await expect.poll(() => mouse(opened)).toEqual([240, -180, false]);
  // One odd value for each of the four axes: a dead zone that fills the whole range, a speed that
  // is no number, an unknown direction, and one that is no text.
  const changes = [{ deadZone: 1 }, { sensitivity: "fast" }, { high: "up" }, { high: 7 }];
  const axes = changes.map((change) => ({ ...right, ...change }));
  // Buttons 1 and 2 are not pressed. Even with a dead zone of 0 or null, their value of 0 must not
  // count as a press.
  const resting = [0, null].map((deadZone) => ({ type: "key", high: "d", deadZone }));
  await load(write({ axes, buttons: [{ type: "key", high: "c" }, ...resting] }));
  await expect.poll(() => keysDown(opened, "c", "d")).toEqual(["c"]);
  await load(write({ axes: [{ ...right, high: "-x" }], buttons: [] }));
  await expect.poll(() => mouse(opened)).toEqual([-240, -180, false]);
  expect(errors).toEqual([]);
});

test("the button waits for a controller if it is to, and follows the stage", async () => {
  const { change, dispatch, errors, page, part } = await openEditor({ gamepad: { hide: true } });
  const button = page.locator(".za-gamepad-container");
  // The cursor shows that the addon has started. Without this wait, a count of 0 could only mean
  // that it was too early.
  await page.locator(".za-gamepad-cursor").waitFor({ state: "attached" });
  expect(await button.count()).toBe(0);
  const pad = await plugIn(page);
  await button.waitFor();
  await pad.unplug();
  // The controller is gone again, yet the button has to stay and move with the header.
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  await part("stage-header_fullscreen-buttons-row").locator(button).click();
  await page.locator(".za-gamepad-popup").waitFor();
  await page.keyboard.press("Escape");
  await page.locator(".za-gamepad-popup").waitFor({ state: "detached" });
  // Only the popup was closed.
  await part("stage-header_fullscreen-buttons-row").locator(button).waitFor();
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  await part("stage-header_stage-size-row").locator(button).waitFor();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  await part("stage-header_stage-size-row").locator(button).waitFor();
  await dispatch({ type: "zorbel-gui/StageSize/SET_STAGE_SIZE", stageSize: "small" });
  await button.waitFor({ state: "hidden" });
  // The wait for a controller ended long ago, so this change must pass without an error.
  await change("gamepad", { hide: false });
  expect(errors).toEqual([]);
});

test("the stage shows its mappings at once, and what was done to its scripts before can still be undone", async () => {
  const { addBlocks, editor, errors, page } = await openEditor({ gamepad: {} });
  // With the stage being edited, its comments stand in the workspace that is counted below.
  await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.getTargetForStage()!.id));
  await page.getByText("Stage selected").waitFor();
  await addBlocks(`<block type="looks_nextbackdrop"/>`);
  const shown = () =>
    editor.evaluate(({ hooks: { blocklyWorkspace: workspace } }) => [
      workspace!.getAllBlocks(false).length,
      workspace!.getTopComments().length,
    ]);
  await plugIn(page);
  await page.locator(".za-gamepad-container").getByRole("button").click();
  await page.getByRole("checkbox", { name: "Store the mappings" }).check();
  expect(await shown()).toEqual([1, 1]);
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.undo(false));
  // The undo takes back the block, added before the comment was stored, and leaves the comment
  // alone.
  expect(await shown()).toEqual([0, 1]);
  expect(errors).toEqual([]);
});
