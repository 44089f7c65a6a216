/*
 * Drives the popup in an opened editor with real mouse and keyboard input, then compares what the
 * runtime holds. Each test begins with `open`, which gives it the page, a point in the code area
 * and `scripts`, a reader that writes the stacks as nested text. The usual path is to open the
 * popup, type, press Enter and click: Enter hangs the block at the mouse, and only the click drops
 * it. Checks on the runtime often poll, since it learns of changes later than the workspace does.
 */
import { expect, test } from "vitest";
import { type Look, openEditor } from "../../testing/open-editor.ts";

/** Blocks in colours of the user's own are read as well. */
const SETTINGS = { "middle-click-popup": {}, "editor-theme3": {} };

/** A custom block, "jump %s over %s". */
const CUSTOM = `<block type="procedures_definition" x="20" y="500"><statement name="custom_block">
  <shadow type="procedures_prototype"><mutation proccode="jump %s over %s" argumentids="[&quot;a&quot;,&quot;b&quot;]"
    argumentnames="[&quot;a&quot;,&quot;b&quot;]" argumentdefaults="[&quot;&quot;,&quot;&quot;]" warp="false"/></shadow>
</statement></block>`;

/**
 * Settings are the same for all tests; only the look differs. The popup's locators are looked up
 * again at each use, so they can be made before the popup is there.
 */
async function open(look: Look = {}) {
  const opened = await openEditor(SETTINGS, look);
  const { editor, page } = opened;
  const area = (await page
    .locator(".blocklyMainBackground")
    .first()
    .evaluate((element) => {
      const { left, right } = element.closest(".injectionDiv")!.getBoundingClientRect();
      return { left, right };
    }))!;
  /** In the middle of what is to be seen of the code area. */
  const x = look.locale === "ar" ? area.left + 150 : area.right - 150;
  /** What stands free in the code area, as the runtime knows it. */
  const scripts = () =>
    editor.evaluate(({ hooks, vm }) => {
      // Blockly holds change events back for a moment. Without the flush the runtime could still
      // show the state before the last click or undo.
      hooks.blockly!.Events.flush();
      const { _blocks: blocks } = vm.editingTarget!.blocks;
      // Writes a block as its opcode with fields first, then inputs, and calls itself for what
      // stands in an input. An empty input gives an empty text. Blocks that follow below are not
      // written, so a stack shows as its first block.
      const write = (id: string | null): string => {
        const block = id ? blocks[id] : null;
        if (!block) return "";
        const fields = Object.values(block.fields).map(({ value }) => String(value));
        // `block` is what stands in the input now. A reporter that covers a shadow is written in
        // its place, as in "score > 3", where data_variable(score) appears on the left.
        const inputs = Object.values(block.inputs).map((input) => write(input.block));
        return `${block.opcode}(${[...fields, ...inputs].join()})`;
      };
      // One text for each top-level block, so an empty code area gives an empty list.
      return vm.editingTarget!.blocks.getScripts().map(write);
    });
  return {
    ...opened,
    x,
    y: 300,
    scripts,
    input: page.locator(".za-mcp-input"),
    popup: page.locator(".za-mcp-container"),
  };
}

test.each<Look>([{}, { windows: false }, { locale: "ar", theme: "dark" }, { locale: "de" }])(
  "a typed block hangs at the mouse until a click, and one undo removes it, %j",
  async (look) => {
    const { errors, input, page, popup, scripts, x, y } = await open(look);
    await page.mouse.move(x, y);
    await page.keyboard.press("Control+Space");
    await page.keyboard.type("move 25");
    const { x: left, width } = (await popup.boundingBox())!;
    // The popup opens 16 pixels from the mouse, to the right, or to the left in Arabic, where the
    // gap is measured from its right edge. A precision of 0 allows less than half a pixel of
    // difference.
    expect(look.locale === "ar" ? x - left - width : left - x).toBeCloseTo(16, 0);
    await page.keyboard.press("Enter");
    await popup.waitFor({ state: "hidden" });
    // The mouse moves between Enter and the click to show that the block follows it rather than
    // landing where the popup was opened.
    await page.mouse.move(x + 20, y + 60, { steps: 3 });
    await page.mouse.click(x + 20, y + 60);
    await expect.poll(scripts).toEqual(["motion_movesteps(math_number(25))"]);
    // The path is the outline of the block. Its middle must lie within 3 pixels of the mouse, so
    // the block is held by its centre and not by a corner.
    const box = (await page.locator(".blocklyBlockCanvas .blocklyDraggable > .blocklyPath").first().boundingBox())!;
    expect(Math.abs(box.x + box.width / 2 - x - 20)).toBeLessThan(3);
    expect(Math.abs(box.y + box.height / 2 - y - 60)).toBeLessThan(3);
    // Making the block and dropping it must form one step of the undo history. If they were two,
    // the block would still be there after this.
    await page.keyboard.press("Control+z");
    await expect.poll(scripts).toEqual([]);
    expect(await input.isVisible()).toBe(false);
    expect(errors).toEqual([]);
  },
);

test("typed values, reporters, variables and custom blocks come along", async () => {
  const { addBlocks, editor, errors, page, scripts, x, y } = await open();
  await addBlocks(CUSTOM);
  // The palette has blocks for these two only once they exist, so they are made before the popup
  // is opened for the first time.
  await editor.evaluate(({ hooks }) => {
    hooks.blocklyWorkspace!.createVariable("score", "", "score-id");
    hooks.blocklyWorkspace!.createVariable("prices", "list", "prices-id");
  });
  // The definition of the custom block stays in the code area throughout, so it heads each
  // expected list below.
  const [definition] = await scripts();
  await page.mouse.move(x, y);
  // Free text fills a slot up to the next label: in "jump the gun over it" the word "over" ends
  // the first value, which leaves "the gun" and "it". Fields are written by their value, so a
  // variable shows its name and not its id.
  for (const [text, expected] of [
    ["say hi for 2", "looks_sayforsecs(text(hi),math_number(2))"],
    ["if score > 3", "control_if(operator_gt(data_variable(score),text(3)))"],
    ["set score 5", "data_setvariableto(score,text(5))"],
    ["prices", "data_listcontents(prices)"],
    ["jump the gun over it", "procedures_call(text(the gun),text(it))"],
    ["stop other", "control_stop(other scripts in sprite)"],
    ["go to mouse", "motion_goto(motion_goto_menu(_mouse_))"],
  ]) {
    await page.keyboard.press("Control+Space");
    await page.keyboard.type(text!);
    await page.keyboard.press("Enter");
    await page.mouse.click(x, y);
    expect(await scripts(), text).toEqual([definition, expected]);
    // Undo takes the block away again, so each row starts from the definition alone and can't pass
    // on what an earlier row left.
    await page.keyboard.press("Control+z");
    expect(await scripts(), text).toEqual([definition]);
  }
  expect(errors).toEqual([]);
});

test("a block is taken that the palette has made anew since the popup opened", async () => {
  const { editor, errors, page, scripts, x, y } = await open();
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.createVariable("score", "", "score-id"));
  await page.mouse.move(x, y);
  await page.keyboard.press("Control+Space");
  await page.keyboard.type("set score 5");
  // As the agent does, or somebody else who works on the project.
  const last = await editor.evaluate(({ hooks }) => {
    hooks.blocklyWorkspace!.createVariable("a first one", "", "first-id");
    // Counted right after the variable is made, before the palette has caught up. The poll below
    // waits for a larger number, which shows that the blocks were made anew.
    return hooks.blocklyWorkspace!.getFlyout().getBlocks().length;
  });
  await expect
    .poll(() => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getFlyout().getBlocks().length))
    .toBeGreaterThan(last);
  // The results on show were read from palette blocks that have since been replaced. Taking one
  // must work from the copy it carries and not from those blocks.
  await page.keyboard.press("Enter");
  await page.mouse.click(x, y);
  await expect.poll(scripts).toEqual(["data_setvariableto(score,text(5))"]);
  expect(errors).toEqual([]);
});

test("English words find the blocks of the user's language, those of extensions too", async () => {
  const { editor, errors, page, x, y } = await open({ locale: "de" });
  await editor.evaluate(({ vm }) => vm.extensionManager.loadExtensionURL("pen"));
  // The popup reads the palette when it opens, so the blocks of the extension have to be there
  // first.
  await page.locator('[data-category-id="pen"]').waitFor();
  await page.mouse.move(x, y);
  const first = page.locator(".za-mcp-preview-block").first();
  // Both languages lead to the same block, which is shown in the user's own. In the last row the
  // decimal comma of "1,5" is understood, and the slot shows 1.5.
  for (const [text, found] of [
    ["erase all", "wische alles weg"],
    ["wische", "wische alles weg"],
    ["go to mouse", "gehe zu Mauszeiger"],
    ["warte 1,5", "warte 1.5 Sekunden"],
  ]) {
    // Nothing closes the popup between rows. Pressing the shortcut again has to start an empty
    // query, or the new words would join the old ones.
    await page.keyboard.press("Control+Space");
    await page.keyboard.type(text!);
    const words = await first.locator("text").allTextContents();
    expect(words.join(" ").replaceAll("\u00a0", " "), text).toBe(found);
  }
  expect(errors).toEqual([]);
});

test("the popup is used from the keyboard", async () => {
  const { change, dispatch, errors, input, page, popup, x, y } = await open({ windows: false });
  await page.mouse.move(x, y);
  await page.keyboard.press("Control+Space");
  await page.keyboard.type("turn");
  const suggestion = page.locator(".za-mcp-input-suggestion");
  // The suggestion holds the whole completed text, including what was typed, with a space at the
  // end so that typing can go on.
  await expect.poll(() => suggestion.inputValue()).toBe("turn clockwise ");
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("ArrowDown");
  // Tab completes the row that the arrows have marked, not the first one, so the text now differs
  // from the suggestion above.
  await page.keyboard.press("Tab");
  expect(await input.inputValue()).toBe("turn anti-clockwise ");
  // Escape works in two steps: with text in the input it clears the text, and only with an empty
  // input does it close the popup.
  await page.keyboard.press("Escape");
  expect(await input.inputValue()).toBe("");
  await page.keyboard.press("Escape");
  expect(await popup.isVisible()).toBe(false);

  // On a low screen the page scrolls, and the popup still opens beside the mouse.
  await page.setViewportSize({ width: 1000, height: 500 });
  await page.evaluate(() => scrollTo(0, 80));
  await page.mouse.move(400, 100);
  await page.keyboard.press("Control+Space");
  // 416 is the mouse at 400 plus the gap of 16. Both the box and the mouse are measured from the
  // window, so a popup that left out the scrolling would be 80 pixels off.
  expect(await popup.boundingBox()).toMatchObject({ x: 416, y: 86 });
  await page.keyboard.press("Escape");
  await page.setViewportSize({ width: 1280, height: 800 });

  // Settings count at the next opening.
  await change("middle-click-popup", { popup_width: 30 });
  await page.keyboard.press("Control+Space");
  expect((await popup.boundingBox())!.width).toBe(0.3 * 1280);
  await page.keyboard.press("Escape");
  // With another tab in front there is no code area to insert into, and the shortcut must leave
  // the popup closed.
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  await page.keyboard.press("Control+Space");
  expect(await popup.isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

test("a result is dragged out of the popup, with Shift one after the other, and back into it to delete it", async () => {
  const { errors, input, page, popup, scripts, x, y } = await open();
  await page.mouse.click(x, y, { button: "middle" });
  await popup.waitFor();
  await page.keyboard.type("say");
  const rows = page.locator(".za-mcp-preview-block");
  /** Presses the first row and lets go of it elsewhere. */
  const drag = async (toX: number, toY: number) => {
    // Hovering goes to the middle of the row. The steps of the move let the editor see a drag
    // rather than a single jump.
    await rows.first().hover();
    await page.mouse.down();
    await page.mouse.move(toX, toY, { steps: 4 });
    await page.mouse.up();
  };
  await page.keyboard.down("Shift");
  await drag(x - 60, y - 100);
  await drag(x - 60, y + 100);
  await expect.poll(scripts).toHaveLength(2);
  await page.keyboard.up("Shift");
  // After a drag the input has the focus again, so the user can go on typing without a click.
  expect(await input.evaluate((element) => document.activeElement === element)).toBe(true);

  const block = page.locator(".blocklyBlockCanvas .blocklyDraggable > .blocklyPath").first();
  const box = (await popup.boundingBox())!;
  await page.keyboard.down("Shift");
  // This presses a row and lets go inside the popup itself. The new block is deleted there, and
  // the count stays at 2.
  await drag(box.x + 30, box.y + 50);
  await page.keyboard.up("Shift");
  expect(await scripts()).toHaveLength(2);

  // Without Shift the same drag adds the third block and closes the popup.
  await drag(x - 60, y);
  await expect.poll(scripts).toHaveLength(3);
  await popup.waitFor({ state: "hidden" });
  await block.waitFor();

  // Where the popup lies over the stage, a click can drop nothing: the block waits for the next one.
  await page.mouse.move(x + 140, y);
  await page.keyboard.press("Control+Space");
  await page.keyboard.type("say");
  await rows.first().click();
  await page.mouse.click(x - 60, y + 200);
  await expect.poll(scripts).toHaveLength(4);
  expect(errors).toEqual([]);
});

// The first try fails while the inner reporter is made, the second succeeds. Between them neither
// the runtime nor the workspace may keep a half-made block.
test("a block that can't be made leaves nothing behind", async () => {
  const { editor, errors, page, scripts, x, y } = await open();
  await page.mouse.move(x, y);
  await editor.evaluate(({ hooks: { blockly: kit } }) => {
    // The replaced `init` puts the real one back before it throws, so it fails exactly once and
    // the second try meets an intact definition.
    const { init } = kit!.Blocks.motion_xposition;
    kit!.Blocks.motion_xposition.init = () => {
      kit!.Blocks.motion_xposition.init = init;
      throw new Error("on purpose");
    };
  });
  const type = async () => {
    await page.keyboard.press("Control+Space");
    await page.keyboard.type("move x position");
    await page.keyboard.press("Enter");
  };
  await type();
  expect(errors).toEqual(["Error: on purpose"]);
  expect(await scripts()).toEqual([]);
  // Counts the blocks of the workspace itself, nested ones included. The runtime alone would not
  // show a leftover that it was never told of.
  const left = () => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getAllBlocks(false).length);
  expect(await left()).toBe(0);
  await type();
  await page.mouse.click(x, y);
  expect(await scripts()).toEqual(["motion_movesteps(motion_xposition())"]);
});
