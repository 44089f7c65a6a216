/*
 * Plays somebody who works in the editor for a long time, one random act after another, and times
 * each. startLongUse sets up the application, a project and the LongUse that the rest passes
 * around; act then picks a row from a weighted table, among those that fit the open tab, and runs
 * it. An act does its work through the user and mostly waits for its effect in the page or in the
 * state of the editor before it returns, so that the next one finds things settled. rest loads the
 * project as it was first saved and goOn picks an edited sprite again, so the two belong around a
 * measurement.
 */
import fs from "node:fs";
import path from "node:path";
import { buildProject, type Stack } from "#runtime/testing/build.ts";
import { type App, newFolder } from "../e2e/driver.ts";
import { loadProject, openEditor, projectShown } from "../e2e/editor.ts";
import { driveLightly } from "./light-driver.ts";
import { type Point, User } from "./user.ts";

/** Where there are more, people take some away before they add the next. */
const MOST = { blocks: 60, sprites: 6, costumes: 5, sounds: 4, variables: 6 };
/** In seconds. */
const LONGEST_SOUND = 2;
/** The sprite that has something to run, which nobody edits. */
const RUNNER = "Runner";

/** The editor window that is active. */
const ACTIVE = "[data-za-active-editor-root]";
/**
 * This class has to stand first in the attribute, as ^= compares its beginning; the selectors with
 * *= find theirs anywhere in it.
 */
const TILE = '[class^="sprite-selector_sprite_"]';
const ITEM = `${ACTIVE} [class*="selector_list-item"]`;
const MENU = '[class*="menu-bar_menu-bar-item"]';
const ADD = '[class*="action-menu_main-button"]';
const CONTEXT_MENU = '[class*="context-menu_menu-item"]';
/**
 * Disabled entries are left out, so waiting for this means waiting for an entry that can be used.
 */
const BLOCK_MENU = ".blocklyContextMenu [role=menuitem]:not([aria-disabled=true])";
/**
 * A canvas that is still busy does not match, which is how the acts on costumes wait for the
 * painting to be ready.
 */
const CANVAS = `${ACTIVE} canvas[aria-busy=false]`;
const DEBUGGER = ".za-debugger-open";

/**
 * The order is that of activeTabIndex in the editor's state: openTab looks the name up by that
 * number, and codeShown counts on Code being 0.
 */
const tabs = ["Code", "Costumes", "Sounds"] as const;
type Tab = (typeof tabs)[number];

/** Somebody at work, and what they have to keep in mind. */
export interface LongUse {
  app: App;
  user: User;
  /**
   * Where the project is saved and loaded from. Saving overwrites it, so rest first copies the
   * untouched one back.
   */
  file: string;
  /**
   * Read from the editor before each choice in act. While an act runs, it is the tab in which that
   * act began.
   */
  tab: Tab;
  /** So many acts until they want another tab. */
  left: number;
  /**
   * Counts the variables made so far and does not go down when one is deleted, so a new name
   * differs from the earlier ones.
   */
  names: number;
}

interface Act {
  /** Of those that can be done, it is so much more likely. */
  often: number;
  /** Where it can be done; everywhere when missing. */
  tab?: Tab;
  /**
   * When it gives NOTHING, act chooses again without counting a failure. Anything else, undefined
   * too, counts as done.
   */
  run(use: LongUse): Promise<unknown>;
}
/** What an act gives that found nothing to do it with. */
const NOTHING = false;

/**
 * The weights count against the sum of those that fit the tab. In Code that is 39 for its own and
 * 23.5 for those without a tab, so taking a block has 14 in 62.5, about 22 percent. The functions
 * named here must stay function declarations: the table is built before the lines further down
 * run, and a const from there could not be read yet.
 */
const acts = {
  "taking a block": { often: 14, tab: "Code", run: takeBlock },
  "moving a script": { often: 5, tab: "Code", run: moveScript },
  "deleting a block": { often: 4, tab: "Code", run: deleteBlock },
  "typing into a block": { often: 4, tab: "Code", run: typeIntoBlock },
  "undo and redo": { often: 5, tab: "Code", run: undo },
  "a block's menu": { often: 3, tab: "Code", run: openBlockMenu },
  "a variable more or less": { often: 2, tab: "Code", run: changeVariables },
  "a monitor": { often: 2, tab: "Code", run: switchMonitor },

  "choosing a costume": { often: 4, tab: "Costumes", run: chooseItem },
  "a costume more or less": { often: 2, tab: "Costumes", run: changeCostumes },
  drawing: { often: 12, tab: "Costumes", run: draw },
  "undo of drawing": { often: 4, tab: "Costumes", run: undo },
  "vectors to pixels and back": { often: 1, tab: "Costumes", run: convertCostume },

  "choosing a sound": { often: 3, tab: "Sounds", run: chooseItem },
  "a sound more or less": { often: 2, tab: "Sounds", run: changeSounds },
  "changing a sound": { often: 8, tab: "Sounds", run: changeSound },
  "undo of a sound": { often: 4, tab: "Sounds", run: undo },
  "playing a sound": { often: 2, tab: "Sounds", run: playSound },
  recording: { often: 1, tab: "Sounds", run: record },

  "choosing a sprite": { often: 4, run: chooseSprite },
  "a sprite more or less": { often: 2, run: changeSprites },
  "running the project": { often: 4, run: runProject },
  saving: { often: 2, run: save },
  "a menu": { often: 4, run: openMenu },
  "a dialog": { often: 2, run: openDialog },
  "a library": { often: 2, run: openLibrary },
  "full screen": { often: 1, run: fillScreen },
  "a second editor window": { often: 1, run: openSecondWindow },
  "hiding a window": { often: 1, run: minimiseWindow },
  "opening the project": { often: 0.5, run: openProject },
} satisfies Record<string, Act>;

/**
 * Stands outside the table because a countdown brings it, not a weight.
 */
const CHOOSING_A_TAB = "choosing a tab";
export type Kind = keyof typeof acts | typeof CHOOSING_A_TAB;
/**
 * Typed as Act, so that tab can be read from each row, also from those that leave it out. The cast
 * gives back the keys, which Object.entries widens to string.
 */
const rows = Object.entries<Act>(acts) as [Kind, Act][];

/**
 * Starts the application as it is after its installation, with its movable windows. Somebody in a hurry does not watch
 * how things glide to their places.
 */
export async function startLongUse({ seed = 1, isHurried = false } = {}): Promise<LongUse> {
  const { app, page } = await driveLightly(await openEditor());
  // Has to come before the acts, which look for the active window and for sections with the names
  // of sprites.
  await page.evaluate(() => AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: true } as never));
  if (isHurried) await page.emulateMedia({ reducedMotion: "reduce" });
  await page.evaluate(simulateMicrophone);
  await loadProject(page, buildProject({ [RUNNER]: { scripts: [forever, clone] } }));
  // The random choices here are drawn from this user, who is given the seed.
  const user = new User(page, await page.context().newCDPSession(page), seed);
  const file = path.join(newFolder(), "Game.zb3");
  // With 15 left, 15 choices come from the table before the next one is a change of tab.
  const use: LongUse = { app, user, file, tab: "Code", left: 15, names: 0 };
  // Three are below the most there may be, so each round adds a sprite. The acts need some besides
  // the runner.
  for (let i = 0; i < 3; i++) await changeSprites(use);
  await chooseInMenuBar(use, "File", "Save as...");
  await app.saveTo(use.file);
  await saved(use);
  // Copied after saved has seen the saving end, and before an act can change the project.
  fs.copyFileSync(file, firstOf(file));
  return use;
}

/** Where the project lies as it was at the start. */
const firstOf = (file: string): string => `${file}.first`;

/**
 * Runs until it is stopped, so runProject surely finds threads after the click on the flag. Each
 * round also makes a clone.
 */
const forever: Stack = [
  ["event_whenflagclicked"],
  [
    "control_forever",
    {
      SUBSTACK: [
        ["motion_movesteps", { STEPS: 10 }],
        ["motion_ifonedgebounce"],
        ["looks_say", { MESSAGE: "Hello!" }],
        ["data_changevariableby", { VARIABLE: "score", VALUE: 1 }],
        ["control_create_clone_of", { CLONE_OPTION: "_myself_" }],
      ],
    },
  ],
];
/**
 * A clone changes its colour once and deletes itself, so that clones do not pile up while the loop
 * goes on.
 */
const clone: Stack = [
  ["control_start_as_clone"],
  ["looks_changeeffectby", { EFFECT: "COLOR", CHANGE: 25 }],
  ["control_delete_this_clone"],
];

export interface Done {
  /**
   * The act that succeeded, not those that failed before it in the same call.
   */
  kind: Kind;
  /** In milliseconds, until its effect could be seen. */
  time: number;
}

/** Does the next thing, or the one after it when that fails. */
export async function act(use: LongUse): Promise<Done> {
  // Goes round until an act succeeds. The failures count for this one call, and an act that found
  // nothing to do adds none.
  for (let failures = 0; ; ) {
    await closeDebugger(use);
    // Some acts lead to another tab.
    use.tab = await openTab(use);
    const [kind, { run }] = choose(use);
    // Begins anew with each choice, so neither earlier failures nor closing the debugger are in
    // the time.
    const start = performance.now();
    try {
      if ((await run(use)) !== NOTHING) return { kind, time: performance.now() - start };
    } catch (error) {
      // Taken before Escape is pressed, so that it shows what was in the way.
      const picture = path.join(newFolder(), "failure.png");
      await use.user.page.screenshot({ path: picture });
      console.error(`${kind} failed: ${error instanceof Error ? error.message.split("\n")[0] : error}; see ${picture}`);
      // Two failures are reported and passed over; the third ends the call with its own error.
      if (++failures === 3) throw error;
      // Whatever is open is in the way of the next one.
      await use.user.press("Escape", "Escape", "Escape");
    }
  }
}

/** A breakpoint that was among the scripts opens its window, which then covers half of the costume. */
async function closeDebugger({ user }: LongUse): Promise<void> {
  // Counting does not wait for the element to appear, so this costs little when there is no such
  // window, as before most acts.
  if ((await user.page.locator(DEBUGGER).count()) === 0) return;
  await user.click(`${DEBUGGER} [title="Close"]`);
  await user.gone(DEBUGGER);
}

/** Brings the editor back to where it began, so that what it holds can be compared. */
export async function rest(use: LongUse): Promise<void> {
  await closeDebugger(use);
  // Must come before openProject, which loads this very file.
  fs.copyFileSync(firstOf(use.file), use.file);
  await openProject(use);
  // openProject ends on a sprite chosen at random, and perhaps in another tab. Runner and Code
  // give the same view after each rest.
  await use.user.click(TILE, RUNNER);
  await use.user.click(`${ACTIVE} [role=tab]`, "Code");
  await tabShown(use);
}

/** Goes on after a rest. */
export const goOn = (use: LongUse): Promise<void> => chooseSprite(use);

function choose(use: LongUse): [Kind, Pick<Act, "run">] {
  // Compares before it counts down, so left is -1 afterwards and would not come to 0 again.
  // chooseTab therefore sets it before it does anything that can fail.
  if (use.left-- === 0) return [CHOOSING_A_TAB, { run: chooseTab }];
  const fitting = rows.filter(([, { tab }]) => !tab || tab === use.tab);
  // A point on a line on which each row takes up as much room as its weight.
  let place = use.user.random() * fitting.reduce((sum, [, { often }]) => sum + often, 0);
  // Takes off one weight after the other until the place falls below zero. In Code, 0.25 of 62.5
  // is 15.625: less 14 for taking a block leaves 1.625, and less 5 is negative, so a script is
  // moved.
  return fitting.find(([, { often }]) => (place -= often) < 0)!;
}

// The code area

/** Without the values that stand in their slots by themselves. */
const countBlocks = ({ user }: LongUse) =>
  user.page.evaluate(
    (): number => AddonHooks.blocklyWorkspace.getAllBlocks(false).filter((block: any) => !block.isShadow()).length,
  );

/** The left edge of any block that can be seen there, where it can be held. */
const grip = ({ user }: LongUse, where: "palette" | "scripts", type = ""): Promise<Point | undefined> =>
  user.page.evaluate(
    async ([wantedPlace, wantedType, part]) => {
      const main = AddonHooks.blocklyWorkspace;
      // Smooth scrolling and drawing come to rest first.
      do await new Promise(requestAnimationFrame);
      while (main.getFlyout().scrollTarget !== null);
      // One more frame, in which the last step of the scrolling is drawn before places are
      // measured.
      await new Promise(requestAnimationFrame);
      const isPalette = wantedPlace === "palette";
      // In the palette a block is taken as a whole. Among the scripts those inside others count
      // too, so a drag may begin in the middle of a script.
      const blocks = isPalette ? main.getFlyout().getWorkspace().getTopBlocks(true) : main.getAllBlocks(true);
      const places = blocks.flatMap((block: any): [number, number][] => {
        if (block.isShadow() || (wantedType && block.type !== wantedType)) return [];
        // What is far out of view is drawn later.
        const path: Element | null = block.getSvgRoot().querySelector("path");
        // A block that is not drawn yet has no outline to hold.
        if (!path) return [];
        const { left, top, height } = path.getBoundingClientRect();
        // Close to the left edge and at most 20 pixels down. A block 30 high is held at 15, but
        // one 200 high at 20, on its upper bar, since half way down may be the gap for the blocks
        // inside it.
        const place: [number, number] = [left + 4, top + Math.min(height / 2, 20)];
        // Keeps the place only if a click there would hit this very outline, which drops blocks
        // that are covered or outside the window.
        return document.elementFromPoint(...place) === path ? [place] : [];
      });
      // With no places this is undefined, which most callers answer with NOTHING. Of 7 places, 0.5
      // takes the one at index 3.
      return places[Math.floor(part * places.length)];
    },
    [where, type, user.random()] as const,
  );

/** Somewhere among the scripts. */
async function anywhere({ user }: LongUse): Promise<Point> {
  const { x, y, width, height } = await user.page.evaluate(() => {
    const { x, y, width, height } = AddonHooks.blocklyWorkspace.getParentSvg().getBoundingClientRect();
    return { x, y, width, height };
  });
  // Keeps 330 pixels free on the left and 150 on the right, 40 above and 160 below. In an area
  // 1000 wide, x lies between 330 and 850 from its edge. It has to be wider than 480 and higher
  // than 200.
  return [x + 330 + user.random() * (width - 480), y + 40 + user.random() * (height - 200)];
}

async function takeBlock(use: LongUse): Promise<unknown> {
  const { user } = use;
  // Has to be counted before the drag, since the wait at the end compares with it.
  const before = await countBlocks(use);
  // At 60 one more is still added; from 61 on, the scripts are cleared instead.
  if (before > MOST.blocks) return clearScripts(use);
  // Several come from the same part of the palette.
  if (user.random() < 0.3) await user.click(`${ACTIVE} [data-category-id]`);
  // Also waits until the palette has stopped scrolling after a click on a category.
  const block = await grip(use, "palette");
  if (!block) return NOTHING;
  await user.drag(block, await anywhere(use));
  await user.changed(() => countBlocks(use), before);
}

async function clearScripts({ user }: LongUse): Promise<void> {
  await user.click(".blocklyMainBackground", "", "right");
  await user.click(BLOCK_MENU, "Delete");
  // Counts the values in slots as well, unlike countBlocks, so the area has to be quite empty.
  await user.until(() => AddonHooks.blocklyWorkspace.getAllBlocks(false).length === 0);
}

/**
 * The number of blocks stays the same, so there is no count to wait for here.
 */
async function moveScript(use: LongUse): Promise<unknown> {
  const block = await grip(use, "scripts");
  if (!block) return NOTHING;
  await use.user.drag(block, await anywhere(use));
}

async function deleteBlock(use: LongUse): Promise<unknown> {
  const block = await grip(use, "scripts");
  if (!block) return NOTHING;
  const before = await countBlocks(use);
  // The click selects the block, which is what the Delete key then acts on.
  await use.user.clickAt(block);
  await use.user.press("Delete");
  await use.user.changed(() => countBlocks(use), before);
}

async function typeIntoBlock({ user }: LongUse): Promise<unknown> {
  const field = await user.page.evaluate((part): Point | undefined => {
    const places = AddonHooks.blocklyWorkspace.getAllBlocks(false).flatMap((block: any) => {
      // Lets math_number, math_whole_number, math_positive_number and text through, where typed
      // digits fit. Other fields, such as math_angle, are passed over.
      if (!/^(math_(whole_|positive_)?number|text)$/.test(block.type)) return [];
      const { x, y, width, height } = block.getSvgRoot().getBoundingClientRect();
      const place: [number, number] = [x + width / 2, y + height / 2];
      // What is hit may be the text inside the block, so anything within it will do, while grip
      // wants the outline itself.
      return block.getSvgRoot().contains(document.elementFromPoint(...place)) ? [place] : [];
    });
    return places[Math.floor(part * places.length)];
  }, user.random());
  if (!field) return NOTHING;
  await user.clickAt(field);
  await user.press("1", "2", "Enter");
}

async function undo({ user }: LongUse): Promise<void> {
  const deleted = () =>
    user.page.evaluate((): string => {
      // The number goes along because two sprites may have been deleted in a row: going from
      // "Sprite 1" to "Sprite 0" shows that one came back, though the first word is the same.
      const { deletedItem, earlier = [] } = AppStateStore.getState().zorbelGui.restoreDeletion;
      return `${deletedItem} ${earlier.length}`;
    });
  const before = await deleted();
  // Clones are left out, as they come and go without any undo.
  const sprites = await user.page.evaluate(() => vm.runtime.targets.filter(({ isOriginal }) => isOriginal).length);
  // Undo stands there twice, so it is twice as likely as redo.
  await user.press(user.pick(["Control+z", "Control+z", "Control+y"]));
  // Before the key, a last stroke may still be on its way.
  if (!before.startsWith("Sprite") || (await deleted()) === before) return;
  // A sprite that comes back brings its scripts into view.
  await user.until((count) => vm.runtime.targets.filter(({ isOriginal }) => isOriginal).length > count, sprites);
  // Waits for the change of tab, so that the next act does not look for things in the tab that is
  // about to go.
  await codeShown(user);
  await user.drawn();
}

const codeShown = (user: User): Promise<void> =>
  user.until(() => AppStateStore.getState().zorbelGui.editorTab.activeTabIndex === 0);

async function openBlockMenu(use: LongUse): Promise<unknown> {
  const block = await grip(use, "scripts");
  if (!block) return NOTHING;
  await use.user.clickAt(block, "right");
  // The menu has to be there before Escape, or the key would come too early and leave it open.
  await use.user.place(BLOCK_MENU);
  await use.user.press("Escape");
  await use.user.gone(BLOCK_MENU);
}

async function changeVariables(use: LongUse): Promise<void> {
  const { user } = use;
  const before = await user.page.evaluate(() => Object.keys(vm.runtime.getTargetForStage()!.variables).length);
  await user.click(`${ACTIVE} [data-category-id="variables"]`);
  // With fewer than six one is added, otherwise one is deleted, so six go to five and the next
  // time back to six.
  if (before < MOST.variables) {
    // Called just for its waiting: the button moves with the palette until the scrolling ends.
    await grip(use, "palette");
    await user.click(".blocklyFlyoutButton", "Make a Variable");
    await user.place("[role=dialog] input");
    // Raised before it is used, so the first is "number 1".
    await user.page.keyboard.type(`number ${++use.names}`);
    await user.press("Enter");
  } else {
    // Counts on a variable being in view in the palette, which has just been scrolled to them.
    await user.clickAt((await grip(use, "palette", "data_variable"))!, "right");
    await user.click(BLOCK_MENU, "Delete the");
  }
  await user.until((old) => Object.keys(vm.runtime.getTargetForStage()!.variables).length !== old, before);
}

async function switchMonitor(use: LongUse): Promise<void> {
  await use.user.click(`${ACTIVE} [data-category-id="variables"]`);
  // Waits until the palette stands still, as the checkbox scrolls with it.
  await grip(use, "palette");
  await use.user.click(".blocklyFlyoutCheckbox");
  await use.user.drawn();
}

// Costumes and sounds

const openTab = async ({ user }: LongUse): Promise<Tab> =>
  tabs[await user.page.evaluate(() => AppStateStore.getState().zorbelGui.editorTab.activeTabIndex)]!;

async function chooseTab(use: LongUse): Promise<void> {
  // Gives 5 to 24 acts until the next change.
  use.left = 5 + Math.floor(use.user.random() * 20);
  const next = use.user.pick(tabs.filter((tab) => tab !== use.tab));
  // Goes by way of the Variables tab, which is not among tabs, and waits for its list, so that
  // this one is shown as well.
  await use.user.click(`${ACTIVE} [role=tab]`, "Variables");
  await use.user.place(`${ACTIVE} .za-var-manager-name`);
  await use.user.click(`${ACTIVE} [role=tab]`, next);
  await tabShown(use);
}

/** Waits until what stands in the tab can be used. */
async function tabShown(use: LongUse): Promise<void> {
  const { user } = use;
  const tab = await openTab(use);
  // The tab is read anew, as an act may have led elsewhere. For sounds it waits for the button
  // that adds one, because a sprite without sounds has no list items.
  if (tab === "Code") await user.place(`${ACTIVE} [data-category-id]`);
  else if (tab === "Costumes") await user.place(CANVAS);
  else await user.place(`${ACTIVE} ${ADD}`);
}

async function chooseItem(use: LongUse): Promise<unknown> {
  // A sprite may have no sounds, and a click would then wait for an item in vain.
  if (use.tab === "Sounds" && (await countSounds(use)) === 0) return NOTHING;
  await use.user.click(ITEM);
  await tabShown(use);
}

const countSounds = ({ user }: LongUse) => user.page.evaluate(() => vm.editingTarget!.getSounds().length);
const countCostumes = ({ user }: LongUse) => user.page.evaluate(() => vm.editingTarget!.getCostumes().length);

async function changeCostumes(use: LongUse): Promise<void> {
  const before = await countCostumes(use);
  await use.user.click(ITEM, "", "right");
  // Deletes from five on and duplicates below that, so the last costume is not taken away here.
  await use.user.click(CONTEXT_MENU, before < MOST.costumes ? "duplicate" : "delete");
  await use.user.changed(() => countCostumes(use), before);
  await tabShown(use);
}

async function draw({ user }: LongUse): Promise<void> {
  // Fewer lines are drawn than wiped away in the end.
  if (user.random() < 0.1) return user.press("Control+a", "Delete");
  await user.click(`${ACTIVE} [title^="${user.pick(["Brush", "Rectangle", "Circle", "Line", "Eraser"])}"]`);
  const [x, y] = await user.place(CANVAS);
  // Up to 150 pixels from the middle of the canvas in both directions.
  const spot = (): Point => [x + (user.random() - 0.5) * 300, y + (user.random() - 0.5) * 300];
  await user.drag(spot(), spot());
  // The stroke is finished when the canvas is no longer busy.
  await user.place(CANVAS);
}

async function convertCostume({ user }: LongUse): Promise<void> {
  // The beginning of the title fits both directions, so the same act turns vectors into pixels and
  // the next time pixels into vectors.
  await user.click(`${ACTIVE} [title^="Convert to"]`);
  await user.drawn();
  await user.place(CANVAS);
}

async function changeSounds(use: LongUse): Promise<void> {
  const { user } = use;
  const before = await countSounds(use);
  // Without a sound there is nothing to duplicate, so the first comes from the library. One to
  // three are duplicated, and from four on one is deleted.
  if (before === 0) {
    await user.click(`${ACTIVE} ${ADD}`);
    await user.click('[role=dialog] [class*="library-item_library-item_"]');
  } else {
    await user.click(ITEM, "", "right");
    await user.click(CONTEXT_MENU, before < MOST.sounds ? "duplicate" : "delete");
  }
  await user.changed(() => countSounds(use), before);
}

async function changeSound(use: LongUse): Promise<void> {
  const { user } = use;
  if ((await countSounds(use)) === 0) return changeSounds(use);
  // Length is samples by rate: 96000 at 48000 are 2 seconds and not too long, 120000 are 2.5 and
  // are. A sound without these numbers counts as 0 seconds.
  const isLong = await user.page.evaluate(
    (longest) => vm.editingTarget!.getSounds().some(({ sampleCount = 0, rate = 1 }) => sampleCount / rate > longest),
    LONGEST_SOUND,
  );
  const button = `${ACTIVE} [class*="sound-editor_effect-button"]`;
  // A disabled effect button is taken as a sign that Louder cannot be clicked, so Softer is the
  // choice left.
  const isLoud = (await user.page.locator(`${button}[aria-disabled]`).count()) > 0;
  const volume = isLoud ? "Softer" : user.pick(["Louder", "Softer"]);
  // The volume stands there twice and so comes up in 2 of 7 cases. Slower makes a sound longer, so
  // it gives way to Faster once one is over the limit.
  const effects = [volume, volume, "Reverse", "Fade in", "Fade out", "Robot", isLong ? "Faster" : "Slower"];
  await user.click(button, user.pick(effects));
  await user.drawn();
}

async function playSound(use: LongUse): Promise<unknown> {
  if ((await countSounds(use)) === 0) return NOTHING;
  for (let press = 0; press < 2; press++) await use.user.click(`${ACTIVE} [class*="sound-editor_play-button"]`);
}

async function record(use: LongUse): Promise<void> {
  const { user } = use;
  const before = await countSounds(use);
  // With four there already, changeSounds deletes one instead.
  if (before >= MOST.sounds) return changeSounds(use);
  await user.page.evaluate(() =>
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "soundRecorder" } as never),
  );
  // Waits for a button that is enabled, as the recorder may first need the microphone.
  await user.click("[role=dialog] button:enabled", "Record");
  // The time that is recorded, well within the two seconds for which the tone sounds.
  await user.page.waitForTimeout(300);
  await user.click("[role=dialog] button", "Stop recording");
  await user.click("[role=dialog] button", "Save");
  await user.changed(() => countSounds(use), before);
}

/**
 * Runs inside the page, so it can use nothing from this module.
 */
function simulateMicrophone(): void {
  const context = new AudioContext();
  // The browser keeps each for as long as the context.
  const output = new MediaStreamAudioDestinationNode(context);
  navigator.mediaDevices.getUserMedia = async () => {
    const tone = new OscillatorNode(context);
    tone.connect(output);
    tone.start();
    tone.stop(context.currentTime + 2);
    // A clone, because a recorder that stops its tracks would otherwise end the one output that
    // later recordings share.
    return output.stream.clone();
  };
}

// Sprites, and the project as a whole

/** Those that are edited. */
const sprites = ({ user }: LongUse): Promise<string[]> =>
  user.page.evaluate((runner) => {
    // Clones bear the name of their sprite and would make it appear several times.
    const names = vm.runtime.targets.filter(({ isOriginal }) => isOriginal).map((target) => target.getName());
    return names.filter((name) => name !== runner && name !== "Stage");
  }, RUNNER);

/** One that can be told from the others by its name: "Bear" is in "Bear2". */
async function pickSprite(use: LongUse, edited?: string): Promise<string | undefined> {
  const names = await sprites(use);
  const isUnlike = (name: string) => !names.some((other) => other !== name && other.includes(name));
  // With no sprite excluded, the longest name is in no other, so there is one to pick whenever
  // sprites exist. With one excluded the list can be empty.
  return use.user.pick(names.filter((name) => name !== edited && isUnlike(name)));
}

async function chooseSprite(use: LongUse): Promise<void> {
  const name = (await pickSprite(use))!;
  await use.user.click(TILE, name);
  // The click is answered later, and acts such as counting costumes ask for the sprite that is
  // edited.
  await use.user.until((wanted) => vm.editingTarget!.getName().includes(wanted), name);
  await tabShown(use);
}

async function changeSprites(use: LongUse): Promise<void> {
  const { user } = use;
  const before = await sprites(use);
  // Below six one is added, from six on one is deleted.
  if (before.length < MOST.sprites) {
    await user.click(`${ADD}[aria-label="Choose a Sprite"]`);
    await user.click('[role=dialog] [class*="library-item_library-item_"]');
    await codeShown(user);
  } else {
    await user.click(TILE, await pickSprite(use), "right");
    await user.click(CONTEXT_MENU, "delete");
  }
  await user.changed(async () => (await sprites(use)).length, before.length);
  await tabShown(use);
}

async function runProject({ user }: LongUse): Promise<void> {
  await user.click('[class^="green-flag"]');
  // Stopping before anything runs would leave the second wait with nothing to tell.
  await user.until(() => vm.runtime.threads.length > 0);
  for (let frame = 0; frame < 5; frame++) await user.drawn();
  await user.click('[class^="stop-all"]');
  await user.until(() => vm.runtime.threads.length === 0);
}

const saved = ({ user }: LongUse): Promise<void> =>
  user.until(() => {
    // Both are needed: the project has to count as unchanged, and the notice of a saving under way
    // has to be gone.
    const { alerts, projectChanged } = AppStateStore.getState().zorbelGui;
    return !projectChanged && !alerts.alertsList.some(({ alertId }: { alertId: string }) => alertId === "saving");
  });

async function save(use: LongUse): Promise<void> {
  await use.user.press("Control+s");
  await saved(use);
}

async function openProject(use: LongUse): Promise<void> {
  const { app, user } = use;
  await user.page.evaluate(() => {
    // Listens before the file is chosen, so the event cannot be missed. The result is kept on
    // window because this call returns long before the project is loaded.
    vm.runtime.once("PROJECT_LOADED", () => Object.assign(window, { isLoaded: true }));
    Object.assign(window, { isLoaded: false });
  });
  await app.openFrom(user.page, use.file, () => chooseInMenuBar(use, "File", "Load from your computer"));
  await user.until(() => (window as unknown as { isLoaded: boolean }).isLoaded);
  await projectShown(user.page);
  await chooseSprite(use);
}

// Menus, dialogs, windows

async function chooseInMenuBar({ user }: LongUse, menu: string, entry: string): Promise<void> {
  await user.click(`${MENU}[aria-label="${menu}"]`);
  await user.click(`${MENU} li`, entry);
}

async function openMenu({ user }: LongUse): Promise<void> {
  await user.click(`${MENU}[aria-label="${user.pick(["Settings", "File", "Edit"])}"]`);
  await user.place(`${MENU} li`);
  await user.press("Escape");
  await user.gone(`${MENU} li`);
}

async function openDialog(use: LongUse): Promise<void> {
  const [menu, entry] = use.user.pick([
    ["Settings", "Kelvra Settings"],
    ["Edit", "Advanced Settings"],
    ["Edit", "Git"],
    ["File", "Restore points"],
  ]);
  await chooseInMenuBar(use, menu!, entry!);
  await leaveDialog(use);
}

async function leaveDialog({ user }: LongUse): Promise<void> {
  // Waits for a button inside, so that the dialog has its contents before it is closed.
  await user.place("[role=dialog] [role=button], [role=dialog] button");
  await user.press("Escape");
  await user.gone("[role=dialog]");
}

async function openLibrary(use: LongUse): Promise<void> {
  const buttons = ["Choose a Sprite", "Choose a Backdrop"].map((label) => `${ADD}[aria-label="${label}"]`);
  // Extensions are added from the Code tab, so the button counts just there.
  if (use.tab === "Code") buttons.push(`${ACTIVE} [title="Add Extension"]`);
  await use.user.click(use.user.pick(buttons));
  await leaveDialog(use);
}

async function fillScreen({ user }: LongUse): Promise<void> {
  // The same button leads in and out, so the state is checked after each click.
  for (const isFull of [true, false]) {
    await user.click('[title="Full Screen Control"]');
    await user.until((wanted) => AppStateStore.getState().zorbelGui.mode.isFullScreen === wanted, isFull);
    await user.drawn();
  }
}

async function openSecondWindow(use: LongUse): Promise<unknown> {
  const { user } = use;
  const edited = await user.page.evaluate(() => vm.editingTarget!.getName());
  // Another sprite than the edited one, or its tile would bring no second window.
  const name = await pickSprite(use, edited);
  if (!name) return NOTHING;
  // The lock keeps this window where it is, so that the other sprite gets its own. That one is
  // closed before the lock is taken off, and the click on the tile then returns to the first
  // sprite.
  await user.click(`section[aria-label="${edited}"] [title^="Lock window"]`);
  await user.click(TILE, name);
  await user.click(`section[aria-label="${name}"] [title="Close"]`);
  await user.click(`section[aria-label="${edited}"] [title^="Unlock window"]`);
  await user.click(TILE, edited);
  return tabShown(use);
}

async function minimiseWindow({ user }: LongUse): Promise<void> {
  await user.click('section[aria-label="Sprites"] [title="Minimize"]');
  await user.click('[aria-label="Restore Sprites"]');
  // The button is back once the window is, so the next act finds the list of sprites.
  await user.place('section[aria-label="Sprites"] [title="Minimize"]');
}
