/*
 * Checks the stage and what lies on it: its sizes, dragged sprites, questions, monitors, the
 * controls at the green flag and recovery after a graphics failure. Projects are built and loaded
 * together with the monitors a test needs, `dispatch` changes the state of the interface directly,
 * and the results are read from the page's `vm` or from boxes on screen. Positions are mostly
 * offsets from the measured box of the stage, so a box taken earlier holds only while the stage
 * keeps its place and size.
 */
import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { buildProject, type SpriteSource, type Stack, set, variableId } from "#runtime/testing/build.ts";
import { drag, loadProject } from "./editor.ts";
import { app, dispatch, page, part } from "./shared.ts";

const greenFlag = () => part("green-flag_green-flag");
// The scripts of the code area hold the same texts, and the palette the same ids.
const monitor = (name: string) => page.locator(`[class^="monitor_"][data-id="${variableId(name)}"]`);
const question = (text: string) => part("question_question-label").filter({ hasText: text });

/**
 * The given monitors replace those of the built project, since they are spread in last; without
 * any, the list is empty.
 */
const load = (sources: Record<string, SpriteSource>, monitors: object[] = []) =>
  loadProject(page, { ...buildProject(sources), monitors });

/** The picture of the stage on screen, without its border. */
async function stageBox() {
  const { x, y, width, height } = (await part("stage_stage").locator("canvas").first().boundingBox())!;
  return { x, y, width, height };
}

async function choose(element: Locator, entry: string) {
  await element.click({ button: "right" });
  await page.getByRole("menuitem", { name: entry, exact: true }).click();
}

it("shows the stage in every size, and drags sprites to where they are dropped", async () => {
  expect(await stageBox()).toMatchObject({ width: 480, height: 360 });
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  // The height of 748 sets the scale: 748 × 4 / 3 is about 997.
  await expect.poll(stageBox).toMatchObject({ width: 997, height: 748 });
  await page.evaluate(() => vm.setStageSize(270, 480));
  // For an upright stage 748 × 270 / 480 gives about 421, and what remains of the 1280 pixels is
  // split evenly between both sides.
  await expect.poll(stageBox).toMatchObject({ x: (1280 - 421) / 2, width: 421, height: 748 });
  await page.evaluate(() => vm.setStageSize(480, 360));
  await page.keyboard.press("Escape");
  await dispatch({ type: "zorbel-gui/StageSize/SET_STAGE_SIZE", stageSize: "small" });
  await expect.poll(stageBox).toMatchObject({ width: 240, height: 180 });

  const { x, y } = await stageBox();
  const place = () => page.evaluate(() => [vm.runtime.targets[1].x, vm.runtime.targets[1].y]);
  const isVisible = () => page.evaluate(() => vm.runtime.targets[1].visible);
  const middle: [number, number] = [x + 120, y + 90];
  // The small stage shows two units per pixel and its y axis points up, so 60 pixels right and 25
  // up become (120, 50).
  await drag(page, middle, [x + 180, y + 65]);
  expect(await place()).toEqual([120, 50]);

  // The stage is 180 pixels high, so this drop at 300 lies below it, and the sprite has to return
  // to where it was.
  await drag(page, [x + 180, y + 65], [x + 180, y + 300]);
  expect(await place()).toEqual([120, 50]);
  expect(await isVisible()).toBe(true);

  // The stage is taken out of the page in the middle of a drag.
  await page.mouse.move(x + 180, y + 65);
  await page.mouse.down();
  await page.mouse.move(x + 120, y + 90, { steps: 4 });
  // A sprite is hidden while it is dragged, so a drag that is cut off has to show it again.
  expect(await isVisible()).toBe(false);
  await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: true });
  await expect.poll(isVisible).toBe(true);
  expect(await place()).toEqual([120, 50]);
});

it("asks questions and hands the answers to the scripts, also after the stage was drawn anew", async () => {
  // The cast keeps the pair from being widened to an array of mixed values, which would not fit as
  // a block.
  const ask = (question: string) => ["sensing_askandwait", { QUESTION: question }] as [string, Record<string, string>];
  await load({
    Stage: {
      scripts: [
        [
          ["event_whenflagclicked"],
          ask("First?"),
          set("first", ["sensing_answer"]),
          ask("Second?"),
          set("second", ["sensing_answer"]),
        ],
      ],
    },
  });
  // The ids are worked out in the test and passed in, because `variableId` does not exist in the
  // page.
  const answers = () =>
    page.evaluate((ids) => ids.map((id) => vm.getVariable(null, id)!.value), ["first", "second"].map(variableId));
  const field = part("question_question-input").locator("input");
  await greenFlag().click();
  await question("First?").waitFor();
  // Nothing is clicked before typing, so the field must have taken the focus by itself.
  await page.keyboard.type("o");
  await part("stage-header_stage-button").last().click();
  // The text and the focus have to survive the switch: "o" and "ne" must add up to "one".
  await page.keyboard.type("ne");
  await page.keyboard.press("Enter");
  await question("Second?").waitFor();
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  // The second question starts with an empty field, without the first answer.
  expect(await field.inputValue()).toBe("");

  await page.keyboard.type("h");
  await page.getByTitle("Switch to small stage").click();
  await page.keyboard.type("al");
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  // The German title shows that the language has changed, so the last letter is typed into the
  // field drawn after it.
  await page.locator('[title="Los"]').waitFor();
  await question("Second?").waitFor();
  await page.keyboard.type("f");
  expect(await field.inputValue()).toBe("half");
  // As scripts of the page do it.
  await field.evaluate((element: HTMLInputElement) => {
    // Sets the value without any key press. The answer must then be "two" and not the "half" that
    // was typed.
    element.value = "two";
    element.dispatchEvent(new Event("change", { bubbles: true }));
  });
  await part("question_question-submit-button").click();
  await expect.poll(answers).toEqual(["one", "two"]);
  await field.waitFor({ state: "detached" });
});

it("places monitors, lets them be dragged and changed, and keeps them with their project", async () => {
  const show = (name: string) => ["data_showvariable", { VARIABLE: name }] as [string, Record<string, string>];
  const sources = { Stage: { scripts: [[["event_whenflagclicked"], show("score"), show("speed")]] } } as const;
  await load(sources as never);
  await greenFlag().click();
  const stage = await stageBox();
  // Measures from the corner of the stage, which stays where it is throughout this test.
  const place = async (name: string) => {
    const box = (await monitor(name).boundingBox())!;
    return [box.x - stage.x, box.y - stage.y];
  };
  await monitor("speed").waitFor();
  expect(await place("score")).toEqual([5, 5]);
  const { height } = (await monitor("score").boundingBox())!;
  // A monitor without a place goes below the one before it, with a gap of 5.
  expect(await place("speed")).toEqual([5, 5 + height + 5]);

  // Grabbed 10 pixels inside its corner and moved by (200, 100), the monitor goes from (5, 5) to
  // (205, 105).
  await drag(page, [stage.x + 15, stage.y + 15], [stage.x + 215, stage.y + 115]);
  expect(await place("score")).toEqual([205, 105]);
  // By finger, while another one touches it too.
  const session = await page.context().newCDPSession(page);
  const touch = (
    type: "touchStart" | "touchMove" | "touchEnd",
    ...touchPoints: { x: number; y: number; radiusY?: number }[]
  ) => session.send("Input.dispatchTouchEvent", { type, touchPoints });
  // The second monitor begins at height + 10, so this point lies 10 pixels inside its corner.
  const [x, y] = [stage.x + 15, stage.y + height + 20];
  await touch("touchStart", { x, y });
  await touch("touchMove", { x, y: y + 100 });
  // The list names every finger on the screen, so the first is repeated beside the new one. The
  // end that follows lifts both.
  await touch("touchStart", { x, y: y + 100 }, { x: x + 10, y: y + 100 });
  await touch("touchEnd");
  await choose(monitor("score"), "slider");
  // The finger touches the slider, too.
  const finger = { x: stage.x + 215, y: stage.y + 124, radiusY: 12 };
  await touch("touchStart", finger);
  // Moving the finger by 30 must carry the monitor along from 205 to 235, although the finger also
  // covers the slider.
  await touch("touchMove", { ...finger, x: finger.x + 30 });
  expect(await place("score")).toEqual([235, 105]);
  // Goes back before letting go, so the place to be saved is again (205, 105).
  await touch("touchMove", finger);
  await touch("touchEnd");
  await monitor("score").locator('input[type="range"]').fill("30");
  await expect.poll(() => monitor("score").innerText()).toContain("30");
  await choose(monitor("score"), "change slider range");
  // These are Arabic-Indic digits for 40, which have to be read as a number.
  await page.getByLabel("Maximum value").fill("٤٠");
  await page.keyboard.press("Enter");
  await monitor("score").locator('input[max="40"]').waitFor();

  await page.evaluate(async () => {
    const saved = await vm.saveProjectZb3("arraybuffer");
    await vm.loadProject(saved);
  });
  await monitor("score").locator('input[type="range"]').waitFor();
  expect(await place("score")).toEqual([205, 105]);
  // The 100 pixels that the finger moved it are added to its first place at height + 10.
  expect(await place("speed")).toEqual([5, 5 + height + 105]);

  // Another project whose monitor has the same id and a place of its own.
  const other = { id: variableId("score"), opcode: "data_variable", params: { VARIABLE: "score" }, mode: "large" };
  // The place given in this project must win over (205, 105), where a monitor with the same id was
  // before.
  await load({ Stage: { scripts: [[set("score", 1)]] } }, [{ ...other, visible: true, x: 350, y: 60, value: 0 }]);
  await expect.poll(() => place("score")).toEqual([350, 60]);
  // Reads the place from the project as it would be saved, not from the screen.
  const saved = () => page.evaluate(() => JSON.parse(vm.toJSON()).monitors[0]);
  expect(await saved()).toMatchObject({ x: 350, y: 60, mode: "large" });

  // A smaller stage keeps it in view.
  const { width } = (await monitor("score").boundingBox())!;
  await page.evaluate(() => vm.setStageSize(300, 225));
  // At 350 it would lie outside a stage 300 wide, so it is moved until its right edge touches the
  // border; 60 still fits into the height of 225.
  await expect.poll(saved).toMatchObject({ x: 300 - width, y: 60 });
  // One that is hidden must not come back out of sight.
  await page.evaluate((id) => vm.runtime.requestUpdateMonitor({ id, visible: false }), other.id);
  await monitor("score").waitFor({ state: "detached" });
  await page.evaluate(() => vm.setStageSize(200, 150));
  // Without being on screen it is still moved: x comes down to 100, half the new width, while y
  // stays at 60.
  await expect.poll(saved).toMatchObject({ x: 100, y: 60 });
});

it("shows long texts whole beside their names", async () => {
  const name = "what the bird tells everybody";
  const other = { id: variableId(name), opcode: "data_variable", params: { VARIABLE: name }, mode: "default" };
  // Thirty repeats make 210 characters, far more than fit on one line of the stage beside such a
  // long name.
  const script: Stack = [["event_whenflagclicked"], set(name, "Hello! ".repeat(30))];
  await load({ Stage: { scripts: [script] } }, [{ ...other, visible: true, x: 5, y: 5 }]);
  await greenFlag().click();
  await monitor(name).getByText("Hello!").waitFor();
  const { x, width } = (await monitor(name).locator('[class^="monitor_value_"]').boundingBox())!;
  const stage = await stageBox();
  // The value has to end inside the stage, so the text must wrap instead of running out of view.
  expect(x + width).toBeLessThan(stage.x + stage.width);
});

it("edits list items in place, while scripts change the list too", async () => {
  const list = { id: variableId("fruits"), opcode: "data_listcontents", params: { LIST: "fruits" }, mode: "list" };
  // Loads the same project each time it is called, which the last part needs to replace a list
  // with one of the same id.
  const open = () =>
    load(
      {
        Stage: {
          lists: { fruits: ["apple", "pear", "fig"] },
          scripts: [[["event_whenflagclicked"], ["data_deletealloflist", { LIST: "fruits" }]]],
        },
      },
      [{ ...list, visible: true, x: 10, y: 10, width: 150, height: 200 }],
    );
  await open();
  const items = () => page.evaluate((id) => vm.getVariable(null, id)!.value, list.id);
  // A click begins editing, and what is typed replaces the old text: "pear" becomes "plum".
  await monitor("fruits").getByText("pear").click();
  await page.keyboard.type("plum");
  await page.keyboard.press("Enter");
  // Enter has stored the item and opened a new one below it, which takes "kiwi"; the arrow key
  // stores that one too.
  await page.keyboard.type("kiwi");
  await page.keyboard.press("ArrowDown");
  expect(await items()).toEqual(["apple", "plum", "kiwi", "fig"]);
  await page.keyboard.type("melon");
  // The script empties the list while "melon" is still being typed. That text must not come back,
  // so later the list holds only "date".
  await page.evaluate(() => vm.greenFlag());
  await monitor("fruits").getByText("(empty)").waitFor();
  await monitor("fruits").getByText("+", { exact: true }).click();
  await page.keyboard.type("date");
  // Clicking elsewhere in the monitor ends the editing and stores the item.
  await monitor("fruits").getByText("length").click();
  expect(await items()).toEqual(["date"]);

  for (const text of ["a\nb\n", "c\rd"]) {
    const chooser = page.waitForEvent("filechooser");
    await choose(monitor("fruits").getByText("length"), "import");
    await (await chooser).setFiles({ name: "list.csv", mimeType: "text/csv", buffer: Buffer.from(text) });
    // An import replaces the list, and a line break at the end counts: "a\nb\n" gives "a", "b" and
    // an empty item.
    await expect.poll(items).toEqual(text.split(/[\r\n]/));
  }

  // What was typed stays when its item is scrolled out of view.
  await page.evaluate((id) => vm.setVariableValue(null, id, Array(100).fill("x")), list.id);
  await monitor("fruits").getByText("x", { exact: true }).first().click();
  // The last item comes before the first, and has the next key at once.
  await page.keyboard.press("ArrowUp");
  await page.keyboard.type("last");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.type("typed");
  await page.mouse.wheel(0, 1000);
  // The two typed items and the 98 between them make up the hundred, so nothing was added or lost.
  await expect.poll(items).toEqual(["typed", ...Array(98).fill("x"), "last"]);

  // Nor is it lost when a script hides the list.
  const setVisible = (visible: boolean) =>
    page.evaluate((update) => vm.runtime.requestUpdateMonitor(update), { id: list.id, visible });
  // The list is still scrolled, so which item gets the click is left open, and the check asks only
  // whether the text is in the list.
  await monitor("fruits").getByText("x", { exact: true }).first().click();
  await page.keyboard.type("hidden");
  await setVisible(false);
  await expect.poll(items).toContain("hidden");
  await setVisible(true);

  // Another project with the same list comes while one types.
  await open();
  await monitor("fruits").getByText("pear").click();
  await page.keyboard.type("late");
  await open();
  await monitor("fruits").getByText("pear").waitFor();
  // What was typed belongs to the project that is gone; the new list has the same id but must stay
  // as loaded.
  expect(await items()).toEqual(["apple", "pear", "fig"]);
});

it("changes turbo mode and frame rate at the green flag", async () => {
  const controls = part("controls_controls-container");
  // A click with Shift switches turbo mode, and a right click sets 60 frames per second; neither
  // may undo the other.
  await greenFlag().click({ modifiers: ["Shift"] });
  await controls.getByText("Turbo Mode").waitFor();
  await greenFlag().click({ button: "right" });
  await controls.getByText("60 FPS").waitFor();
  await page.evaluate(() => vm.setOpsPerFrame(2));
  await controls.getByText("2 OPF").waitFor();
  expect(await page.evaluate(() => [vm.runtime.turboMode, vm.runtime.frameLoop.framerate])).toEqual([true, 60]);
  await greenFlag().click({ modifiers: ["Alt"] });
  await greenFlag().click({ modifiers: ["Shift"] });
  // The clicks with Alt and with Shift take both settings back, so only the operations per frame
  // are still shown.
  await expect.poll(() => controls.innerText()).toBe("2 OPF");
});

it("offers to reload where monitors can no longer be drawn", async () => {
  const id = variableId("score");
  const score = { id, opcode: "data_variable", params: { VARIABLE: "score" }, visible: true, x: 5, y: 5 };
  await load({ Stage: { variables: { score: 1 } } }, [score]);
  await monitor("score").waitFor();
  // Makes every request for a label fail, then changes the mode so that the monitor is drawn again
  // and meets the error.
  await page.evaluate((broken) => {
    vm.getLabelForOpcode = () => {
      throw new Error("This monitor is broken.");
    };
    vm.runtime.requestUpdateMonitor({ id: broken, mode: "large" });
  }, id);
  // Only what the pointer reaches can be hovered.
  await part("stage_monitor-wrapper").getByRole("button", { name: "Reload" }).hover();
});

it("brings the stage back each time that the graphics driver fails", async () => {
  // Process information belongs to the whole browser, so a session of a single page is not enough.
  const session = await app.browser.newBrowserCDPSession();
  const canvas = part("stage_stage").locator("canvas").first();
  // The handle refers to an object that stays in the page, so later readings see the count that
  // the listener keeps raising.
  const restored = await canvas.evaluateHandle((element) => {
    const count = { times: 0 };
    element.addEventListener("webglcontextrestored", () => count.times++);
    return count;
  });
  // The second round shows that the stage can recover again after it has recovered once.
  for (const times of [1, 2]) {
    // Asked anew in each round, because the process that was killed is replaced by one with
    // another id.
    const { processInfo } = await session.send("SystemInfo.getProcessInfo");
    process.kill(processInfo.find(({ type }) => type === "GPU")!.id, "SIGKILL");
    // The count must match the round exactly, so each failure leads to one restored context.
    await expect.poll(() => restored.evaluate((count) => count.times)).toBe(times);
  }
});
