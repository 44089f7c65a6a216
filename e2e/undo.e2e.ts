/*
 * Drives the running application in a browser page and checks that undo and redo in the block
 * workspace agree with what the project holds, across sprites, pasted copies, renamings and
 * deletions made elsewhere. Actions go in through keys, mouse or calls evaluated in the page.
 * Results are read back as lists of opcodes and variables, mostly by polling, because the
 * workspace and the project don't change at the same moment. The tests share one page and rely on
 * the hook that loads the project anew and selects Ant. After choosing another sprite, a test has
 * to wait for its blocks before it edits, or the edit could land in the sprite that is leaving.
 */
import { beforeEach, expect, it } from "vitest";
import { buildProject, type Stack, set, variableId } from "#runtime/testing/build.ts";
import { category, grip, scripts, select, shownTypes } from "./code-area.ts";
import { drag, loadProject, middle } from "./editor.ts";
import { dispatch, openSpriteProperties, page, part, spriteTile } from "./shared.ts";

/** Ant stands in front of Bee and has a variable of its own. */
const project = buildProject({
  Bee: {},
  Ant: {
    scripts: [[["event_whenthisspriteclicked"], set("lives", 5)]],
    variables: { lives: 3 },
    lists: { log: ["a"] },
  },
});

// Each test starts with Ant on screen and its one script shown. The last wait matters: selecting
// alone doesn't mean that the workspace has changed over, and the first step of a test would
// otherwise race with it.
beforeEach(async () => {
  await page.waitForFunction(() => AddonHooks.blocklyWorkspace);
  await loadProject(page, project);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
});

/**
 * Reads what a target itself holds, so a global variable turns up under "Stage" and not under the
 * sprite that uses it. The name is passed as an argument because the function runs in the page and
 * can't see variables from here. A list's value is joined by the template: ["a"] under log reads
 * "log = a".
 */
const variables = (name: string) =>
  page.evaluate((wanted) => {
    const target = vm.runtime.targets.find((each) => each.getName() === wanted)!;
    return Object.values(target.variables).map(({ name, value }) => `${name} = ${value}`);
  }, name);

/** As if it had been dragged there. */
const addBlock = (xml: string) =>
  page.evaluate((text) => {
    // The blocks go into whichever workspace is on screen, so the wanted sprite must be shown
    // before this is called. What is added here becomes a step that undo can take back.
    const { Xml } = AddonHooks.blockly;
    Xml.domToWorkspace(Xml.textToDom(`<xml>${text}</xml>`), AddonHooks.blocklyWorkspace);
  }, xml);

/**
 * One string stands for a whole script, its opcodes joined by spaces from the hat down.
 */
const scriptOfAnt = "event_whenthisspriteclicked data_setvariableto";

it("gives a copied script variables of its own in another sprite, and leaves the original alone", async () => {
  await page.evaluate(() => AddonHooks.blocklyWorkspace.getTopBlocks()[0].select());
  await page.keyboard.press("Control+c");
  await select("Bee");
  // Bee has no scripts, so an empty workspace is the sign that Ant's has left. Pasting earlier
  // could put the copy back into Ant.
  await expect.poll(shownTypes).toEqual([]);
  await page.keyboard.press("Control+v");
  await expect.poll(() => scripts("Bee")).toEqual([scriptOfAnt]);
  // The variable comes along with its value, 3, and as Bee's own. An empty stage shows that it
  // wasn't made global on the way.
  expect([await variables("Bee"), await variables("Stage")]).toEqual([["lives = 3"], []]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Bee")).toEqual([]);
  expect([await scripts("Ant"), await variables("Ant")]).toEqual([[scriptOfAnt], ["lives = 3", "log = a"]]);

  // On the stage there is nothing of one's own: Ant would see two of one name. And clicks have another hat.
  await select("Stage");
  // The same clipboard now serves a third target. The variable has to become global here, so it
  // gets the prefix "Stage: " to stay distinct from Ant's own lives.
  await page.keyboard.press("Control+v");
  await expect.poll(() => scripts("Stage")).toEqual(["event_whenstageclicked data_setvariableto"]);
  expect(await variables("Stage")).toEqual(["Stage: lives = 3"]);

  // Cat owns a variable with the id that lives had in the first project, but named points. Going
  // by the id alone, the pasted block would silently set points. Instead, points keeps its 1 and a
  // new lives is made, starting at 0. The index is 1 because the stage comes first among the
  // targets.
  const other = buildProject({ Cat: { scripts: [] } }) as { targets: { variables: object }[] };
  other.targets[1].variables = { [variableId("lives")]: ["points", 1] };
  await loadProject(page, other);
  await select("Cat");
  await expect.poll(shownTypes).toEqual([]);
  await page.keyboard.press("Control+v");
  await expect.poll(() => variables("Cat")).toEqual(["points = 1", "lives = 0"]);
});

it("brings back what went with a variable when its deletion is undone, and not when a copy needs a new one", async () => {
  // Neither sprite declares score, so it is global and both scripts use the same one. Deleting it
  // therefore has to remove a block from the sprite that isn't on screen, too.
  const sprites = { Bee: { scripts: [[set("score", 1)]] }, Ant: { scripts: [[set("score", 2)]] } };
  await loadProject(page, buildProject(sprites));
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["data_setvariableto"]);
  const deleteScore = () =>
    page.evaluate(() => {
      const workspace = AddonHooks.blocklyWorkspace;
      workspace.getTopBlocks()[0].select();
      workspace.deleteVariableById(workspace.getVariable("score").getId());
    });
  const undo = () => page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false));
  // Ant's scripts, Bee's scripts and the global variables are compared together, so that a step
  // which restores one part and forgets another can't pass.
  const all = async () => [await scripts("Ant"), await scripts("Bee"), await variables("Stage")];
  const before = [["data_setvariableto"], ["data_setvariableto"], ["score = 0"]];

  // The copy is taken before the deletion, so pasting has to make score anew. The first undo takes
  // away the pasted block and that new variable, and must leave Bee empty, as Bee's block belongs
  // to the deletion. The second undo takes back the deletion itself and returns both scripts.
  await page.evaluate(() => AddonHooks.blockly.Clipboard.copy(AddonHooks.blocklyWorkspace.getTopBlocks()[0]));
  await deleteScore();
  await page.keyboard.press("Control+v");
  await expect.poll(all).toEqual([["data_setvariableto"], [], ["score = 0"]]);
  await undo();
  await expect.poll(all).toEqual([[], [], []]);
  await undo();
  await expect.poll(all).toEqual(before);

  // A look at the other sprite in between costs none of its steps.
  const shown = (name: string) =>
    page.waitForFunction((id) => AddonHooks.blocklyWorkspace.getBlockById(id), `${name} 0`);
  await select("Bee");
  // The scripts of both sprites have the same opcodes, so the types shown can't tell which sprite
  // is on screen. The id of the first block can.
  await shown("Bee");
  await addBlock('<block type="looks_show"/>');
  await select("Ant");
  await shown("Ant");
  // Done in Ant, this also removes Bee's block and leaves Bee with looks_show alone. The undo in
  // Ant must bring Bee back to two blocks, and the undo in Bee after that must still find Bee's
  // own step, the adding of looks_show.
  await deleteScore();
  await select("Bee");
  await expect.poll(shownTypes).toEqual(["looks_show"]);
  await select("Ant");
  await expect.poll(shownTypes).toEqual([]);
  await undo();
  await select("Bee");
  await expect.poll(shownTypes).toHaveLength(2);
  await undo();
  await expect.poll(all).toEqual(before);
  await select("Ant");
  await shown("Ant");

  await deleteScore();
  // Both sprites are empty now, so only their steps tell which one is on screen.
  const steps = () => page.evaluate(() => AddonHooks.blocklyWorkspace.getUndoStack().map(({ type }: any) => type));
  await select("Bee");
  await expect.poll(steps).not.toContain("var_delete");
  // The name score is free again, so Bee takes it for a new variable. When Ant then undoes its
  // deletion, the old variable returns next to the new one, and one of them has to be called
  // score2 to keep the names distinct.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.createVariable("score"));
  await select("Ant");
  await expect.poll(steps).toContain("var_delete");
  await undo();
  await expect.poll(all).toEqual([before[0], before[1], ["score = 0", "score2 = 0"]]);
});

it("keeps the steps on screen when a script is copied to this sprite or, with a variable of its own, to the stage", async () => {
  await addBlock('<block type="looks_show" x="300" y="300"/>');
  const copy = (to: string) =>
    page.evaluate(async (name) => {
      // Shares Ant's script through the vm, without any edit in the workspace. Everything but
      // looks_show is taken, which is just the original script as long as no copy has been added
      // to Ant yet.
      const { id, blocks } = vm.editingTarget!;
      const script = Object.values(blocks._blocks).filter(({ opcode }) => opcode !== "looks_show");
      const target = vm.runtime.targets.find((each) => each.getName() === name)!;
      await vm.shareBlocksToTarget(vm.exportStandaloneBlocks(script), target.id, id);
    }, to);
  await copy("Stage");
  await copy("Ant");
  await expect.poll(shownTypes).toHaveLength(3);
  // The type "" stands for plain variables, so the list log isn't counted. The two are Ant's own
  // lives and the one that the copy gave to the stage.
  expect(await page.evaluate(() => AddonHooks.blocklyWorkspace.getVariablesOfType("").length)).toBe(2);
  // The copy in Ant is the latest step and goes first, then looks_show from before it. Had sharing
  // rebuilt the workspace and dropped its steps, the second key would find nothing. Redo has to
  // return them in the order in which they were made.
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt]);
  await page.keyboard.press("Control+Shift+z");
  await page.keyboard.press("Control+Shift+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show", scriptOfAnt]);
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+z");

  // In another sprite, it is the last thing that was done there.
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  await addBlock('<block type="looks_hide" x="300" y="300"/>');
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  await copy("Bee");
  await select("Bee");
  await expect.poll(shownTypes).toHaveLength(2);
  // The scripts are noted after each key, not just at the end, because the order is the point: the
  // copy that arrived while Bee was off screen goes first, then the looks_hide that was added
  // before it.
  const left: string[][] = [];
  for (let i = 0; i < 2; i++) {
    await page.keyboard.press("Control+z");
    left.push(await scripts("Bee"));
  }
  expect(left).toEqual([["looks_hide"], []]);
});

it("keeps a new variable that another sprite has come to use", async () => {
  // The id is given explicitly so that the XML for Bee below can refer to the same variable.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.createVariable("score", "", "score"));
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  await addBlock('<block type="data_showvariable"><field name="VARIABLE" id="score">score</field></block>');
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  // Taken literally, this undo would delete score and with it the block in Bee. The step is Ant's,
  // but the variable is in use elsewhere, so both must stay.
  await page.keyboard.press("Control+z");
  expect([await scripts("Bee"), await variables("Stage")]).toEqual([["data_showvariable"], ["score = 0"]]);
});

it("leaves a variable to the sprite whose own it has become when its making is redone", async () => {
  await page.evaluate(() => AddonHooks.blocklyWorkspace.createVariable("score", "", "score"));
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  await page.evaluate(() => {
    const map = AddonHooks.blocklyWorkspace.getVariableMap();
    // Moves the variable from the stage to Bee, with its id unchanged. Ant's step still describes
    // the making of a global variable with that id, and redoing it must neither show score in Ant
    // nor take it from Bee.
    map.moveVariable(map.getVariableById("score"), true, false);
  });
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  for (const key of ["Control+z", "Control+y"]) await page.keyboard.press(key);
  // A block would be lost with a variable that the project doesn't know.
  const isShown = await page.evaluate(() => AddonHooks.blocklyWorkspace.getVariableById("score") !== null);
  expect([isShown, await variables("Bee")]).toEqual([false, ["score = 0"]]);
});

it("edits no scripts that are just leaving, however quickly a key follows the choice of another sprite", async () => {
  // Selection, change of sprite and key press happen in one evaluated function, so nothing else
  // gets to run between them. A key sent through the page's keyboard would arrive in a later task,
  // when the workspace may already have changed.
  await page.evaluate(() => {
    AddonHooks.blocklyWorkspace.getTopBlocks(false)[0].select();
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName("Bee")!.id);
    // Before the next frame.
    const key = { key: "Delete", code: "Delete", keyCode: 46, bubbles: true, cancelable: true };
    AddonHooks.blocklyWorkspace.getInjectionDiv().dispatchEvent(new KeyboardEvent("keydown", key));
  });
  await expect.poll(shownTypes).toEqual([]);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  // A step of which the project has heard nothing would take the script away when it is done again.
  expect(await page.evaluate(() => AddonHooks.blocklyWorkspace.getUndoStack().length)).toBe(0);
});

it("pushes a script aside in the project, too, when another sprite is chosen right after the drop", async () => {
  const places = () =>
    page.evaluate(() => {
      // Changes still waiting in the workspace have to reach the project first, or the positions
      // read here would be out of date. Rounding and sorting make the result independent of
      // fractions and of the order of the blocks.
      vm.runtime.flushWorkspace();
      const blocks = Object.values(vm.runtime.getSpriteTargetByName("Ant")!.blocks._blocks);
      const scripts = blocks.filter(({ topLevel }) => topLevel);
      return scripts.map(({ opcode, x, y }) => [opcode, Math.round(x!), Math.round(y!)].join(" ")).sort();
    });
  await page.evaluate(() => {
    const { renderNow, Xml } = AddonHooks.blockly;
    const workspace = AddonHooks.blocklyWorkspace;
    const [script] = workspace.getTopBlocks(false);
    const { x, y } = script.getRelativeToSurfaceXY();
    // The block is first put 300 units away from the script, where nothing pushes anything,
    // because the script's height is needed before the drop can be aimed.
    const text = `<xml><block type="looks_hide" x="${x + 300}" y="${y + 300}"/></xml>`;
    const [id] = Xml.domToWorkspace(Xml.textToDom(text), workspace);
    renderNow(workspace);
    const { height } = script.getHeightWidth();
    const block = workspace.getBlockById(id);
    // From (x + 300, y + 300) this leads to (x + 5, y + height), right at the lower edge of the
    // script and close enough for the two to be pushed apart. The sprite changes in the same
    // function, before that pushing had its turn.
    block.moveBy(-295, height - 300);
    block.queueRender();
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName("Bee")!.id);
  });
  await expect.poll(shownTypes).toEqual([]);
  const before = await places();
  await select("Ant");
  await expect.poll(async () => (await shownTypes()).length).toBe(2);
  // Undoes everything and then redoes everything. The steps lead back to the same places only if
  // the push was recorded and also reached the project; otherwise the two would differ by the
  // distance pushed.
  for (const isRedo of [false, true]) {
    await page.evaluate((redo) => {
      const workspace = AddonHooks.blocklyWorkspace;
      while ((redo ? workspace.getRedoStack() : workspace.getUndoStack()).length > 0) workspace.undo(redo);
    }, isRedo);
  }
  expect(await places()).toEqual(before);
});

it("brings back blocks that know things by their new names", async () => {
  const menu = (opcode: string, field: string, value: string) =>
    `<shadow type="${opcode}"><field name="${field}">${value}</field></shadow>`;
  const costume = await page.evaluate(() => vm.editingTarget!.getCostumes()[0]!.name);
  await addBlock(
    `<block type="looks_switchcostumeto" id="a"><value name="COSTUME">${menu("looks_costume", "COSTUME", costume)}</value>
    <next><block type="motion_goto"><value name="TO">${menu("motion_goto_menu", "TO", "Bee")}</value></block></next></block>`,
  );
  await page.evaluate(() => {
    const block = AddonHooks.blocklyWorkspace.getBlockById("a");
    // The copy must be taken before the block is disposed of. Passing false to dispose keeps the
    // stack from healing, so the motion_goto below goes as well, and one undo has to bring back
    // both. Clipboard and undo step now hold the old names.
    AddonHooks.blockly.Clipboard.copy(block);
    block.dispose(false);
  });
  await expect.poll(() => scripts("Ant")).toHaveLength(1);
  await page.evaluate(() => {
    vm.renameCostume(0, "Folder//new");
    vm.renameSprite(vm.runtime.getSpriteTargetByName("Bee")!.id, "Folder//Bee");
  });
  // So does a copy from before.
  await expect
    .poll(() => page.evaluate(() => AddonHooks.blockly.clipboardXml_.querySelector("[name=TO] field").textContent))
    .toBe("Folder//Bee");
  // Reads the names from the project, not from the workspace. Blocks with neither field yield an
  // empty array, which flatMap drops.
  const fields = () =>
    page.evaluate(() =>
      Object.values(vm.editingTarget!.blocks._blocks).flatMap(
        ({ fields: { COSTUME, TO } }) => COSTUME?.value ?? TO?.value ?? [],
      ),
    );
  // Scripts that have followed can be undone as before.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false));
  await expect.poll(fields).toEqual(["Folder//new", "Folder//Bee"]);
  // This time the blocks are on screen while the name changes, so their fields must follow. The
  // redo after it checks that the deletion still applies to blocks whose fields have changed
  // since.
  await page.evaluate(() => vm.renameCostume(0, "Folder//newest"));
  await expect
    .poll(() =>
      page.evaluate(() =>
        AddonHooks.blocklyWorkspace
          .getAllBlocks(false)
          .some((block: any) => block.getFieldValue("COSTUME") === "Folder//newest"),
      ),
    )
    .toBe(true);
  await page.evaluate(() => AddonHooks.blocklyWorkspace.undo(true));
  await expect.poll(fields).toEqual([]);

  // Where a sprite was left, its steps wait for the user.
  await select("Folder//Bee");
  await expect.poll(shownTypes).toEqual([]);
  // Bee is the sprite being edited now, so the third argument has to say that Ant's costume is
  // meant. Ant's steps are off screen at this moment, yet must come back with the name newer.
  await page.evaluate(() => vm.renameCostume(0, "newer", vm.runtime.getSpriteTargetByName("Ant")!.id));
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  await page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false));
  await expect.poll(fields).toEqual(["newer", "Folder//Bee"]);
});

it("undoes in a sprite after its variables, messages and neighbours were renamed elsewhere", async () => {
  const stack: Stack = [
    set("score", 1),
    ["event_broadcast", { BROADCAST_INPUT: "go" }],
    ["motion_goto", { TO: "Bee" }],
  ];
  const say: Stack = [["looks_say", { MESSAGE: ["sensing_of", { OBJECT: "Bee", PROPERTY: "lives" }] }]];
  await loadProject(page, buildProject({ Bee: { variables: { lives: 3 } }, Ant: { scripts: [stack, say] } }));
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["data_setvariableto", "looks_say"]);
  // Takes away the say block together with the sensing_of inside it, which names both Bee and
  // Bee's variable lives. Both get new names before this step is undone.
  await page.evaluate(() => AddonHooks.blocklyWorkspace.getBlocksByType("looks_say")[0].dispose());
  await expect.poll(() => scripts("Ant")).toHaveLength(1);
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  await page.evaluate((ids) => {
    for (const id of ids) AddonHooks.blocklyWorkspace.renameVariableById(id, "new name");
    // Hands the renamed variables to the project before the sprite itself is renamed there.
    vm.runtime.flushWorkspace();
    vm.renameSprite(vm.editingTarget!.id, "Bug");
  }, ["score", "go", "lives"].map(variableId));
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["data_setvariableto"]);
  await page.keyboard.press("Control+z");
  await expect.poll(shownTypes).toEqual(["data_setvariableto", "looks_say"]);
  // The text of the restored block shows both names at once: the property has followed the
  // variable and the object has followed the sprite.
  const read = await page.evaluate(() => AddonHooks.blocklyWorkspace.getBlocksByType("sensing_of")[0].toString());
  expect(read).toBe("new name of Bug");
});

it("names no variable that was deleted elsewhere, and a message by the one that has taken its place", async () => {
  const stack: Stack = [set("score", 1), ["event_broadcast", { BROADCAST_INPUT: "hit" }]];
  const hat: Stack = [["event_whenbroadcastreceived", { BROADCAST_OPTION: "hit" }]];
  const other: Stack = [set("lives", 1), ["event_broadcast", { BROADCAST_INPUT: "stop" }]];
  await loadProject(page, buildProject({ Bee: { scripts: [other, hat] }, Ant: { scripts: [stack, hat] } }));
  await select("Ant");
  await expect.poll(shownTypes).toHaveLength(2);
  await page.evaluate(([lives, stop]) => {
    const workspace = AddonHooks.blocklyWorkspace;
    const [message] = workspace.getBlocksByType("event_broadcast_menu");
    workspace.getBlocksByType("event_whenbroadcastreceived")[0].dispose();
    // The group makes one step of both field changes, so a single undo covers score to lives and
    // hit to stop. Removing the hat before it is a step of its own.
    AddonHooks.blockly.Events.setGroup("fields");
    workspace.getBlocksByType("data_setvariableto")[0].setFieldValue(lives, "VARIABLE");
    message.setFieldValue(stop, "BROADCAST_OPTION");
    AddonHooks.blockly.Events.setGroup(false);
  }, ["lives", "stop"].map(variableId));
  await select("Bee");
  await expect.poll(shownTypes).toHaveLength(2);
  await page.evaluate(([score, hit, stop]) => {
    const variables = AddonHooks.blocklyWorkspace.getVariableMap();
    // Ant's block names lives by now, so it survives the deletion of score. Replacing hit by stop
    // also changes the hat in Bee.
    AddonHooks.blocklyWorkspace.deleteVariableById(score);
    variables.replaceVariable(variables.getVariableById(hit), variables.getVariableById(stop));
  }, ["score", "hit", "stop"].map(variableId));
  const named = (sprite: string) =>
    page.evaluate((name) => {
      const { blocks } = vm.runtime.getSpriteTargetByName(name)!;
      const fields = Object.values(blocks._blocks).map(({ fields }) => fields.VARIABLE ?? fields.BROADCAST_OPTION);
      return fields.flatMap((field) => (field ? `${field.value} = ${field.id}` : []));
    }, sprite);
  const [lives, stop] = ["lives", "stop"].map((name) => `${name} = ${variableId(name)}`);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["data_setvariableto"]);
  // The step would put back score and hit, but neither exists any more. The variable stays at
  // lives, since nothing has replaced score, and the message becomes stop, which took the place of
  // hit. The next undo returns the hat, also with stop, which makes the third entry.
  await page.keyboard.press("Control+z");
  expect(await named("Ant")).toEqual([lives, stop]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => named("Ant")).toEqual([lives, stop, stop]);
  expect(await named("Bee")).toEqual([lives, stop, stop]);
});

/**
 * Things a user can do between two edits of scripts that aren't themselves steps in the workspace.
 * The keys are the test titles. Each function waits for or performs its effect fully, as undo
 * pressed too early would prove nothing.
 */
const slips: Record<string, () => Promise<void>> = {
  "renaming a sprite": async () => {
    await openSpriteProperties();
    await page.getByRole("textbox", { name: "Sprite" }).fill("Bug");
    await page.keyboard.press("Enter");
    await spriteTile("Bug").waitFor();
    await page.mouse.click(700, 600);
  },
  "dragging it on the stage": async () => {
    const [x, y] = await middle(part("stage_stage").locator("canvas").first());
    await drag(page, [x, y], [x + 50, y + 50]);
    // Waits until the sprite has really moved; without that, the test could pass although the drag
    // missed.
    await expect.poll(() => page.evaluate(() => vm.editingTarget!.x)).toBeGreaterThan(0);
  },
  "dropping a script on the tile of another": async () => {
    await drag(page, await grip("event_whenthisspriteclicked", "scripts"), await middle(spriteTile("Bee")));
    await expect.poll(() => scripts("Bee")).toEqual([scriptOfAnt]);
  },
  "dropping a script into the backpack": async () => {
    await part("backpack_backpack-header").click();
    await page.getByText("Backpack is empty").waitFor();
    const { x, y } = (await part("backpack_backpack-list").boundingBox())!;
    // Below the palette, a drop would delete.
    await drag(page, await grip("event_whenthisspriteclicked", "scripts"), [x + 150, y + 40]);
    await part("backpack_backpack-item").waitFor();
  },
  "moving a monitor": async () => {
    await page.evaluate(() =>
      vm.runtime.requestAddMonitor({ id: "timer", opcode: "sensing_timer", x: 9, y: 9 } as never),
    );
    const [x, y] = await middle(page.locator('[data-opcode="sensing_timer"]'));
    await drag(page, [x, y], [x + 40, y + 40]);
  },
  "moving a window": async () => {
    await page.evaluate(() => AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: true } as never));
    const { x, y } = (await page.locator('section[aria-label="Stage"] header').boundingBox())!;
    await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked", "looks_show"]);
    await drag(page, [x + 60, y + 8], [x + 20, y + 60]);
  },
};

it.each(Object.entries(slips))("takes no blocks back after %s", async (_name, slip) => {
  await addBlock('<block type="looks_show" x="300" y="300"/>');
  // Makes sure that there is a step which undo could wrongly take back.
  expect(await scripts("Ant")).toHaveLength(2);
  await slip();
  // Ends on an undo, so that a redo in the middle can't hide a block that was taken back.
  for (const key of ["Control+z", "Control+y", "Control+z"]) await page.keyboard.press(key);
  // One of the slips renames Ant to Bug, so the name has to be asked for afterwards.
  const name = await page.evaluate(() => vm.editingTarget!.getName());
  expect(await scripts(name)).toEqual([scriptOfAnt, "looks_show"]);

  // A slip must not switch undo off for good: after a new edit, the key takes back that edit and
  // nothing older.
  await addBlock('<block type="looks_hide" x="300" y="400"/>');
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts(name)).toEqual([scriptOfAnt, "looks_show"]);
});

it("takes back what was done before the language changed", async () => {
  await addBlock('<block type="looks_show" x="300" y="300"/>');
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
  const former = await page.evaluateHandle(() => AddonHooks.blocklyWorkspace);
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  // Changing the language replaces the workspace, and for a while there may be none. The handle to
  // the former one tells the new one apart, as both show the same blocks. The steps must have
  // moved over for the undo that follows.
  await page.waitForFunction((last) => ![null, last].includes(AddonHooks.blocklyWorkspace), former);
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked", "looks_show"]);
  await page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false));
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt]);
  await page.evaluate(() => AddonHooks.blocklyWorkspace.undo(true));
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
});

it("brings back what was deleted, the last thing first, and in its turn what was done in scripts", async () => {
  await page.evaluate(() => vm.extensionManager.loadExtensionURL("pen"));
  // Four things are done in turn: looks_show is added, Bee is deleted, looks_hide is added and the
  // pen extension is deleted. Undo has to return them in reverse, although two are steps of the
  // workspace and two are not.
  await addBlock('<block type="looks_show" x="300" y="300"/>');
  await spriteTile("Bee").click({ button: "right" });
  await page.getByRole("menuitem", { name: "delete" }).click();
  await spriteTile("Bee").waitFor({ state: "detached" });
  await addBlock('<block type="looks_hide" x="300" y="400"/>');
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show", "looks_hide"]);
  await category("pen").click({ button: "right" });
  await page.getByText("Delete Extension").click();
  await category("pen").waitFor({ state: "detached" });

  await page.keyboard.press("Control+z");
  await category("pen").waitFor();
  // The first key may bring back the extension only; the blocks must not have moved on by a step
  // as well.
  expect(await scripts("Ant")).toEqual([scriptOfAnt, "looks_show", "looks_hide"]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
  await page.keyboard.press("Control+z");
  await spriteTile("Bee").waitFor();
  // It is selected now, and the step before is one of the other's.
  await page.keyboard.press("Control+z");
  expect(await scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
  await spriteTile("Ant").click();
  await expect.poll(shownTypes).toHaveLength(2);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt]);

  await page.getByRole("tab", { name: "Costumes" }).click();
  await part("paint-editor_mode-selector").waitFor();
  const costumes = () => page.evaluate(() => vm.editingTarget!.getCostumes().length);
  const before = await costumes();
  // Waiting for the count after each deletion keeps the next click from hitting the item that is
  // about to go. With three costumes, the counts would be 2 and then 1.
  for (const left of [before - 1, before - 2]) {
    await part("selector_list-item").last().click({ button: "right" });
    await page.getByRole("menuitem", { name: "delete" }).click();
    await expect.poll(costumes).toBe(left);
  }
  // Also by quick hands.
  for (let i = 0; i < 2; i++) await page.keyboard.press("Control+z");
  await expect.poll(costumes).toBe(before);
});

it("undoes in a new project while something is still on its way back into the one before", async () => {
  await page.evaluate(() => {
    // This promise never settles, so the restoring that the key starts stays unfinished while a
    // new project is loaded. If undo kept waiting for it, the last key press here would do
    // nothing.
    const restoreFun = () => new Promise(() => {});
    const state = { restoreFun, deletedItem: "Sprite" } as const;
    AppStateStore.dispatch({ type: "zorbel-gui/restore-deletion/RESTORE_UPDATE", state });
  });
  await page.keyboard.press("Control+z");
  await loadProject(page, project);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  await addBlock('<block type="looks_show" x="300" y="300"/>');
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt, "looks_show"]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Ant")).toEqual([scriptOfAnt]);
});
