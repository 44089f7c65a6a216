/*
 * Types into the dropdown menus of blocks in a real editor page and checks what is found, created
 * and chosen. A shared opener places four sample blocks and returns helpers for opening a menu,
 * reading a block's text and listing names per target. One test follows variables, lists and
 * messages through creation and undo; the other uses a long costume menu to check matching,
 * keyboard movement and scrolling.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const field = (id: string, type: string, name: string, value: string) =>
  `<block type="${type}" id="${id}" x="40" y="0"><field name="${name}">${value}</field></block>`;
const BLOCKS = [
  field("set", "data_setvariableto", "VARIABLE", "score"),
  field("list", "data_deletealloflist", "LIST", "things"),
  field("hat", "event_whenbroadcastreceived", "BROADCAST_OPTION", "start"),
  '<block type="looks_switchcostumeto" id="say" x="40" y="0"><value name="COSTUME"><shadow type="looks_costume" id="costume"><field name="COSTUME">wings up</field></shadow></value></block>',
];

async function open(look = {}) {
  const opened = await openEditor({ "editor-searchable-dropdowns": {} }, look);
  const { addBlocks, editor, page } = opened;
  // Gives the blocks the heights 40, 100, 160 and 220, so that none covers the field of another.
  await addBlocks(BLOCKS.map((block, i) => block.replace('y="0"', `y="${60 * i + 40}"`)).join(""));
  return {
    ...opened,
    rows: page.locator(".blocklyDropdownMenu .goog-menuitem:visible"),
    search: page.locator(".u-dropdown-searchbar"),
    openMenu: (id: string) => page.locator(`[data-id="${id}"] .blocklyDropdownText`).first().click(),
    shown: (id: string) =>
      editor.evaluate(({ hooks }, block) => hooks.blocklyWorkspace!.getBlockById(block)!.toString(), id),
    /** Names of the variables, lists and messages that belong to the stage, and to the sprite. */
    names: () =>
      editor.evaluate(({ hooks, vm }) => {
        // Block events wait in a queue; without the flush, the project might not yet know of a
        // variable that was just made or undone.
        hooks.blockly!.Events.flush();
        return vm.runtime.targets.map(({ variables }) => Object.values(variables).map(({ name }) => name));
      }),
    undo: () => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.undo(false)),
  };
}

test("a name that is typed into a menu is found, or made and chosen in one step", async () => {
  const { change, errors, names, openMenu, page, rows, search, shown, undo } = await open();
  const before = await names();

  await openMenu("set");
  const whole = await rows.allInnerTexts();
  expect(whole).toContain('Delete the "score" variable');
  // The space at the end is typed on purpose: the offered name comes without it.
  await page.keyboard.type("Points ");
  expect(await rows.allInnerTexts()).toEqual([
    'Create variable "Points" for all sprites',
    'Create variable "Points" for this sprite only',
  ]);
  // What tells them apart stands at their ends.
  const box = page.locator(".blocklyDropDownContent");
  // Content wider than its box would make this difference positive and push the ends of the rows
  // out of sight.
  expect(await box.evaluate(({ clientWidth, scrollWidth }) => scrollWidth - clientWidth)).toBe(0);
  // The first press highlights the first row and the second the one for this sprite, so the name
  // must turn up in the second target while the stage stays as it was.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  expect(await shown("set")).toContain("Points");
  expect(await names()).toEqual([before[0], [...before[1]!, "Points"]]);
  // One undo has to take back both the new variable and its choice in the block.
  await undo();
  expect(await shown("set")).toContain("score");
  expect(await names()).toEqual(before);

  // A name that another one begins with is a new name, too.
  await openMenu("set");
  // Capitals do not matter for finding score, but SCOR is not the same name, so both rows for
  // creating it remain.
  await page.keyboard.type("SCOR");
  expect(await rows.allInnerTexts()).toEqual([
    "score",
    'Create variable "SCOR" for all sprites',
    'Create variable "SCOR" for this sprite only',
  ]);
  // Emptying the search brings back the full list, with the entries for renaming or deleting that
  // a search hides.
  await search.fill("");
  expect(await rows.allInnerTexts()).toEqual(whole);
  await page.keyboard.press("Escape");
  // It is still fading away when its field is pressed again.
  await openMenu("set");
  expect(await rows.allInnerTexts()).toEqual(whole);
  await page.keyboard.press("Escape");
  await search.waitFor({ state: "detached" });

  await openMenu("list");
  await page.keyboard.type("more things");
  // Enter without an arrow key takes the first row, here the one that creates the list.
  await page.keyboard.press("Enter");
  expect(await shown("list")).toContain("more things");
  await openMenu("hat");
  await page.keyboard.type("stop");
  await page.keyboard.press("Enter");
  expect(await shown("hat")).toContain("stop");

  await change("editor-searchable-dropdowns", { enabled: false });
  await openMenu("set");
  // The search bar would also be missing before the menu is open, so a row has to appear first for
  // the count of 0 to mean something.
  await rows.first().waitFor();
  expect(await search.count()).toBe(0);
  expect(await rows.allInnerTexts()).toEqual(whole);
  expect(errors).toEqual([]);
});

test.each([{}, { windows: false, locale: "ar", theme: "dark" }])(
  "in a menu of 300 costumes the keyboard finds one, %j",
  async (look) => {
    const { editor, errors, openMenu, page, rows, search, shown } = await open(look);
    await editor.evaluate(({ vm }) => {
      const { sprite } = vm.editingTarget!;
      const [costume] = sprite.costumes;
      // The copies go straight into the sprite's list and differ from its first costume in name
      // alone.
      for (let i = 1; i <= 300; i++) sprite.costumes.push({ ...costume!, name: `step ${i}` });
    });
    await openMenu("costume");
    await page.keyboard.type("p 17");
    expect(await rows.first().innerText()).toBe("step 17");
    // The text may stand inside a name: step 17 and step 170 to 179 make 11 rows.
    expect(await rows.count()).toBe(11);
    // From the top, the first press goes round to the last row, step 179, and the second up to
    // step 178.
    await page.keyboard.press("ArrowUp");
    await page.keyboard.press("ArrowUp");
    const [highlighted, content, top] = await Promise.all(
      [page.locator(".goog-menuitem-highlight"), page.locator(".blocklyDropDownContent"), search].map((part) =>
        part.boundingBox(),
      ),
    );
    // The highlighted row must lie below the search bar, which could otherwise cover it, and end
    // inside the box; the 1 allows for rounded pixels.
    expect(highlighted!.y).toBeGreaterThanOrEqual(top!.y + top!.height);
    expect(highlighted!.y + highlighted!.height).toBeLessThanOrEqual(content!.y + content!.height + 1);
    await page.keyboard.press("Enter");
    await search.waitFor({ state: "detached" });
    expect(await shown("costume")).toContain("step 178");
    expect(errors).toEqual([]);
  },
);
