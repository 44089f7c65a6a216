/*
 * Drives a running editor in a browser page, with small probe add-ons switched on, and checks what
 * they add to menus, palette, lists and layout. Probes and handlers that run in the page push
 * records onto `testPage.told`, and `tell` fetches and empties that list. The variables below hold
 * one opened editor that the tests share, so what a test leaves changed is there for the next one.
 * The last test opens editors of its own and gives up the shared one.
 */
import type { Locator, Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { addonCode, builtinAddonManifests } from "./catalogue.ts";
import { type OpenedEditor, openEditor } from "./testing/open-editor.ts";
import type { TestPage } from "./testing/page.ts";
import { probes } from "./testing/probes.ts";

/**
 * Exists in the browser page, so only functions handed to `evaluate` can use it.
 */
declare const testPage: TestPage;

let page: Page;
let editor: OpenedEditor["editor"];
let dispatch: OpenedEditor["dispatch"];
let part: OpenedEditor["part"];
let button: Locator;

/**
 * Set only at the end of the preparation, so an opening that fails halfway is tried again before
 * the next test.
 */
let isReady = false;

/** Starting the editor takes longest, so the tests share one until one of them fails. */
beforeEach(async ({ onTestFailed }) => {
  // Has to come before the early return, or a failure in a test that reuses the editor would not
  // lead to a new one.
  onTestFailed(() => {
    isReady = false;
  });
  if (isReady) return;
  // An empty entry for each probe: the ids a and b give { a: {}, b: {} }.
  const addons = Object.fromEntries(Object.keys(probes).map((id) => [id, {}]));
  let errors: string[];
  // The parentheses are needed because a statement that begins with a brace would be read as a
  // block.
  ({ page, dispatch, editor, errors, part } = await openEditor(addons, { windows: false }));
  // Exactly this one error has to come up at the start: a further one fails the preparation, and
  // so does its absence.
  expect(errors).toEqual(["Error: on purpose"]);
  button = page.locator(".za-probe");
  await button.waitFor();
  isReady = true;
});

/**
 * `splice(0)` hands over the records and empties the list, so each call gives only what is new
 * since the last. A poll that reads too early also uses records up, which is why the polled
 * expectations below each wait for a single record.
 */
const tell = () => page.evaluate(() => testPage.told.splice(0));
/** As a settings window of the same build does. */
const set = (id: string, entry: object) =>
  page.evaluate(
    ([addon, settings]) => {
      // A channel does not hear its own messages. This second one of the same name is what lets
      // the page's own channel receive the post.
      const channel = new BroadcastChannel("addons-change");
      // "development" is the value that `buildId` falls back to when no BUILD_ID is set.
      channel.postMessage({ version: "development", store: { [addon as string]: settings } });
      channel.close();
    },
    [id, entry],
  );

test("entries stand once in the menus of tiles", async () => {
  const tile = part("sprite-selector_sprite").first();
  const entries = part("context-menu_context-menu").locator("> *");
  // Opened twice, since an entry that was added at each opening would stand there double only from
  // the second time on.
  for (let i = 0; i < 2; i++) {
    await tile.click({ button: "right" });
    await expect.poll(() => entries.allInnerTexts()).toEqual(["duplicate", "export", "probe tile", "delete"]);
    await page.keyboard.press("Escape");
  }
  await tile.click({ button: "right" });
  await page.getByText("probe tile").click();
  await entries.first().waitFor({ state: "detached" });
  expect(await tell()).toEqual([["sprite", "Pip", 0, false]]);
});

test("a block runs its add-on's code, compiled or not, and is in the palette while the add-on is on", async () => {
  const category = page.locator('[data-category-id="a-b"]');
  await category.click();
  const offered = page.locator(".blocklyFlyout").getByText("tell the probe");
  await offered.waitFor();
  const paths = page.locator(".blocklyFlyout .blocklyDraggable", { hasText: "tell the probe" }).locator(".blocklyPath");
  // `evaluateAll` does not wait for elements, so the block has to be visible before this.
  const outlines = await paths.evaluateAll((found) => found.map((path) => path.getAttribute("stroke")));
  expect(outlines).toEqual(["#3aa8a4", "#3aa8a4"]);
  // The same click has to give the same single record with the compiler on and with it off.
  for (const enabled of [true, false]) {
    await editor.evaluate(({ vm }, flag) => vm.setCompilerOptions({ enabled: flag }), enabled);
    await offered.click();
    await expect.poll(tell).toEqual([["", "Pip"]]);
  }

  // The menu is tested on a block in the workspace, so one is dragged there from the palette
  // first.
  await offered.dragTo(page.locator(".blocklyMainBackground").first());
  const block = page.locator(".blocklyBlockCanvas").first().getByText("tell the probe");
  await block.click({ button: "right" });
  const entries = page.locator(".blocklyContextMenu .goog-menuitem");
  expect(await entries.allInnerTexts()).toEqual([
    "Duplicate",
    "Add Comment",
    "Delete Block",
    "probe script",
    "Copy JS Code",
  ]);
  await page.getByText("probe script").click();
  expect(await tell()).toEqual([["script", "procedures_call"]]);

  // Nothing switches this probe on again, so it stays off for the tests that go on with the same
  // editor.
  await set("probe-block", { enabled: false });
  await category.waitFor({ state: "detached" });
});

test("scripts go where an add-on says so, whenever it replaces the kit's methods", async () => {
  // Replacing, asking and restoring happen in one call without a pause, so the page never runs its
  // own work with the replaced method.
  const answers = await editor.evaluate(({ hooks }) => {
    const { DELETE_AREA_TOOLBOX, WorkspaceSvg } = hooks.blockly!;
    const workspace = hooks.blocklyWorkspace!;
    const { left, top, width, height } = workspace.getInjectionDiv().getBoundingClientRect();
    // Two thirds across and halfway down: for a workspace at 0, 0 of 900 by 600 this is the point
    // 600, 300. The first answer has to be null there, so that the second can only come from the
    // replacement.
    const middle = { clientX: left + (2 * width) / 3, clientY: top + height / 2 };
    const before = workspace.isDeleteArea(middle);
    const { isDeleteArea } = WorkspaceSvg.prototype;
    // Replaced on the prototype when the workspace has long been made: the new method counts only
    // if it is looked up at the time of the call.
    WorkspaceSvg.prototype.isDeleteArea = () => DELETE_AREA_TOOLBOX;
    // Compared inside the page, so that only a boolean has to leave it.
    const after = workspace.isDeleteArea(middle) === DELETE_AREA_TOOLBOX;
    WorkspaceSvg.prototype.isDeleteArea = isDeleteArea;
    return [before, after];
  });
  expect(answers).toEqual([null, true]);
});

test("add-ons take part in lists, menus and the layout", async () => {
  await editor.evaluate(({ vm, hooks }) => {
    const { told } = testPage;
    const { assets, menus } = hooks.editor;
    // Copies the first entry, so that the new one has the fields an entry needs, and overrides
    // what differs. Lists of other kinds go back unchanged.
    menus.addMenuEntries.add("probe", (entries, { kind }) =>
      kind === "costume"
        ? [{ ...entries[0]!, id: "probe", file: undefined, onClick: () => told.push("added") }, ...entries]
        : entries,
    );
    // Makes the probe's entry the main one for costumes. The click on the main button further down
    // therefore has to tell "added".
    menus.addMenuMain.add("probe", (id, { kind }) => (kind === "costume" ? "probe" : id));
    assets.selectionChanged.on("probe", ({ kind, index }) => told.push([kind, index]));
    // Not calling `next` keeps the sprite.
    assets.deleteSprite.add("probe", ({ id }) => void told.push(vm.runtime.getTargetById(id)!.getName()));
  });
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
  const costumes = await editor.evaluate(async ({ vm, hooks }, text) => {
    // The files are made inside the page, as only plain data can be passed into it.
    const files = ["one", "two"].map((name) => new File([text], `${name}.svg`, { type: "image/svg+xml" }));
    await hooks.editor.assets.upload("costume", files);
    return vm.editingTarget!.getCostumes().map(({ name }) => name);
  }, svg);
  expect(costumes.slice(-2)).toEqual(["one", "two"]);

  await part("delete-button_delete-button").first().click();
  await expect.poll(tell).toEqual(["Pip"]);
  // Still two targets, the stage and the sprite, because the handler above did not pass the
  // deletion on.
  expect(await editor.evaluate(({ vm }) => vm.runtime.targets.length)).toBe(2);

  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  await part("selector_list-item").last().waitFor();
  await editor.evaluate(({ hooks }) => hooks.editor.assets.selectItem("costume", 2));
  await expect.poll(tell).toEqual([["costume", 2]]);
  await part("selector_new-buttons").locator('[class^="action-menu_main-button_"]').click();
  await expect.poll(tell).toEqual(["added"]);
  // The double negation brings out a boolean instead of the scope itself.
  await expect.poll(() => editor.evaluate(({ hooks }) => !!hooks.paint.scope())).toBe(true);

  // While the stage is hidden no size button may look pressed. Choosing a size has to show the
  // stage again and press one button.
  await editor.evaluate(({ hooks }) => hooks.editor.layout.stageHidden.set(true));
  const sizes = part("stage-header_stage-size-toggle-group").locator("[aria-pressed]");
  const pressed = sizes.and(page.locator('[aria-pressed="true"]'));
  await page.locator(".za-stage-hidden").waitFor();
  expect(await pressed.count()).toBe(0);
  await sizes.last().click();
  await page.locator(".za-stage-hidden").waitFor({ state: "detached" });
  expect(await pressed.count()).toBe(1);
});

test("buttons above the stage keep their places, whatever add-ons put beside them", async () => {
  // Five boxes 60 pixels wide go into each of two rows, 300 pixels beside the buttons of each. The
  // handle keeps hold of the ten elements so that they can be removed at the end.
  const added = await page.evaluateHandle(() =>
    ["stage-header_stage-size-row", "controls_controls-container"].flatMap((name) =>
      Array.from({ length: 5 }, () => {
        const element = document.createElement("div");
        element.innerHTML = '<div style="width: 60px; height: 20px"></div>';
        const row = document.querySelector(`[class^="${name}_"]`)!;
        // The boxes go behind the buttons in the row that has the stop button, and in front of
        // them in the other.
        if (row.querySelector('[class^="stop-all"]')) row.append(element);
        else row.prepend(element);
        return element;
      }),
    ),
  );
  for (const stageSize of ["small", "full"] as const) {
    await dispatch({ type: "zorbel-gui/StageSize/SET_STAGE_SIZE", stageSize });
    // Measuring has to wait until the button of the new size is pressed, or the old layout would
    // be measured.
    await part("toggle-buttons_button")
      .and(page.locator(`[aria-pressed=true][title*=${stageSize}]`))
      .waitFor();
    const header = (await part("stage-header_stage-header-wrapper").boundingBox())!;
    const buttons = page.locator(
      ["green-flag_green-flag", "stop-all_stop-all", "toggle-buttons_button"].map((name) => `[class^=${name}_]`).join(),
    );
    const shown = part("stage-header_stage-header-wrapper").locator(buttons);
    const last = part("stage-header_stage-size-row").locator("> *").last();
    const places = await Promise.all([...(await shown.all()), last].map((each) => each.boundingBox()));
    // The right edge of what has been passed so far. With a header at 100 the first button has to
    // begin beyond 99; if it begins at 100 and is 40 wide, the next has to begin beyond 139. The
    // one pixel allows for rounding.
    let end = header.x;
    for (const place of places) {
      expect(place!.x).toBeGreaterThan(end - 1);
      expect(place!.y + place!.height).toBeLessThan(header.y + header.height);
      end = place!.x + place!.width;
    }
    expect(end).toBeLessThan(header.x + header.width + 1);
  }
  // The next test looks at the neighbours of a button in the shared editor, so the boxes must not
  // stay.
  await added.evaluate((elements) => {
    for (const element of elements) element.remove();
  });
});

/** The class names before and after the button in its row. */
const neighbours = () =>
  button.evaluate(({ previousElementSibling, nextElementSibling }) =>
    [previousElementSibling, nextElementSibling].map((element) => element?.className.split("_")[1]),
  );

test("buttons keep their places when the interface is made anew, and go with their add-on", async () => {
  // The part of the class name between the first two underscores. Undefined on the left means that
  // no element stands before the button.
  const inEditor = [undefined, "stage-size-toggle-group"];
  const control = part("controls_controls-container").locator("> .za-probe-control");
  expect(await neighbours()).toEqual(inEditor);
  await control.waitFor({ state: "attached" });
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  // The neighbours are the same before and after, so without this wait the poll could pass on the
  // old interface.
  await page.getByText("Skripte").waitFor();
  await expect.poll(neighbours).toEqual(inEditor);
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  await expect.poll(neighbours).toEqual([undefined, "outlined-button"]);
  await control.waitFor({ state: "attached" });
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  await expect.poll(neighbours).toEqual(inEditor);
  await control.waitFor({ state: "attached" });

  await set("probe-button", { enabled: false });
  await button.waitFor({ state: "hidden" });
  // This entry does not say that the add-on is off, and the button is expected back with the new
  // colour.
  await set("probe-button", { "text-colour": "#00ff00" });
  await button.waitFor();
  expect(await button.evaluate((element) => getComputedStyle(element).color)).toBe("rgb(0, 255, 0)");
});

/** What can be seen, drawings aside: each element with its classes, its title and its width. */
const seen = () =>
  page.evaluate(() =>
    [...document.body.querySelectorAll("*")]
      .filter((element) => element instanceof HTMLElement)
      .filter((element) => element.checkVisibility())
      .map(({ classList, title, offsetWidth }) => [...[...classList].sort(), title, offsetWidth].join(" "))
      .concat([...document.body.classList])
      .sort(),
  );

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "all add-ons start beside each other, and leave no trace when they are switched off, %j",
  async (look) => {
    // The page is replaced below, so a test that comes after this must not go on with the former
    // editor.
    isReady = false;
    const open = async (ids: string[]) => {
      const opened = await openEditor(Object.fromEntries(ids.map((id) => [id, {}])), look);
      // `seen` reads the shared variable, so it has to point to the editor opened last.
      ({ page } = opened);
      // Of blocks that stay; it comes last.
      await page.locator('[data-category-id="a-b"]').waitFor();
      return opened;
    };
    // Add-ons that have a record but no code do not run, so they are left out.
    const ids = Object.keys(builtinAddonManifests).filter((id) => addonCode[id]);
    // Extensions that were added stay in the project.
    const lasting = ids.filter((id) => !builtinAddonManifests[id]!.dynamicDisable || id === "load-extensions");
    // The look to compare with: an editor that has only those add-ons which remain at work after
    // being switched off.
    await open(lasting);
    // Two readings in a row, half a second apart, have to agree before the look counts as settled.
    // The last one stays in `expected`.
    let expected: string[] = [];
    await expect
      .poll(
        async () => {
          const before = expected;
          expected = await seen();
          return expected.join() === before.join();
        },
        { interval: 500 },
      )
      .toBe(true);

    const { change, errors } = await open(ids);
    // One after the other, each awaited, so that the changes do not overlap.
    for (const id of ids) await change(id, { enabled: false });
    await expect.poll(seen).toEqual(expected);
    expect(errors).toEqual([]);
  },
);
