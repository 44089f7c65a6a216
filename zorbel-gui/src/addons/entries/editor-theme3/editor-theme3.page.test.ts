/*
 * Opens the editor with the theme add-on and reads the painted colours from the page. The first
 * test makes a series of changes, each on top of the one before, in two looks: scripts, palette,
 * category bubble and menus have to follow, and the first three must have their old colours again
 * once the add-on is disabled. The other two read colours used beyond the blocks themselves, in
 * the variables for block names and on the keys of the number pad.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";
import manifest from "./manifest.ts";

/**
 * One block for body and text, one with a menu, and one whose extension is not loaded.
 */
const BLOCKS = `<block type="motion_turnright" id="turn" x="40" y="40"/>
  <block type="looks_changeeffectby" id="change" x="40" y="100"/>
  <block type="lost_extension" id="lost" x="40" y="160"/>`;
const contrast = manifest.presets.find(({ id }) => id === "contrast")!.values;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "scripts, palette and menus take the chosen colours, and give them back, %j",
  async (look) => {
    const { addBlocks, change, editor, errors, page } = await openEditor({ "editor-theme3": {} }, look);
    await addBlocks(BLOCKS);
    /** Body and text in the scripts, the same in the palette, then the category. */
    const colours = () =>
      page.evaluate(() => {
        // Only their order in the document tells the two canvases apart, the scripts before the
        // palette.
        const [scripts, palette] = document.querySelectorAll(".blocklyBlockCanvas");
        const blocks = [scripts!, palette!].map((place) => place.querySelector(".motion_turnright")!);
        const bubble = document.querySelector<HTMLElement>("[data-category-id=motion] .zorbelCategoryItemBubble")!;
        const paints = blocks.flatMap((block) => [
          block.querySelector("path")!.getAttribute("fill"),
          getComputedStyle(block.querySelector(".blocklyLabelField text")!).fill,
        ]);
        return [...paints, bubble.style.backgroundColor];
      });
    // The first and last entries are the same colour, once as the attribute was written and once
    // as the browser gives back a style.
    const plain = ["#4C97FF", "rgb(255, 255, 255)", "#4C97FF", "rgb(255, 255, 255)", "rgb(76, 151, 255)"];
    await expect.poll(colours).toEqual(plain);
    await editor.evaluate(({ hooks }) => {
      // The move puts a step on the undo stack, and flush sends its event without delay. The end
      // of the test checks that the stack has outlived all repainting.
      hooks.blocklyWorkspace!.getBlockById("turn")!.moveBy(0, 8);
      hooks.blockly!.Events.flush();
    });

    await change("editor-theme3", contrast);
    const dark = "rgb(0, 0, 0)";
    await expect.poll(colours).toEqual(["#80B5FF", dark, "#80B5FF", dark, "rgb(128, 181, 255)"]);
    const menu = () =>
      editor.evaluate(({ hooks }) => {
        const block = hooks.blocklyWorkspace!.getBlockById("change")!;
        // The colours of a menu are set when it opens, so it is opened for each reading and closed
        // again below.
        block.getField("EFFECT")!.showEditor();
        const { backgroundColor } = document.querySelector<HTMLElement>(".blocklyDropDownDiv")!.style;
        const { color } = getComputedStyle(document.querySelector(".blocklyDropdownMenu")!);
        hooks.blockly!.hideChaff();
        return [backgroundColor, color];
      });
    expect(await menu()).toEqual(["rgb(204, 179, 255)", dark]);

    await change("editor-theme3", { "motion-color": "#FFFFFF", "looks-color": "#FFFFFF", text: "white" });
    const grey = "rgb(87, 94, 117)";
    // White text on white blocks could not be read, so grey #575e75 is expected although the mode
    // asks for white.
    await expect.poll(colours).toEqual(["#FFFFFF", grey, "#FFFFFF", grey, "rgb(255, 255, 255)"]);
    expect(await menu()).toEqual(["rgb(255, 255, 255)", grey]);
    // The darker ground of a menu would bear white, but beside grey labels it could not be read.
    await change("editor-theme3", { "looks-color": "#FEEC1F" });
    const field = page.locator('[data-id="change"] .blocklyDropdownText').first();
    await expect.poll(() => field.evaluate((text) => getComputedStyle(text).fill)).toBe(grey);
    await change("editor-theme3", { "motion-color": "#4C97FF", text: "colorOnBlack" });
    const blue = "rgb(76, 151, 255)";
    // The body is now the same for all kinds, and the bubble has the quaternary shade: red 0.75 ×
    // 40 + 0.25 × 76 = 49.
    await expect.poll(colours).toEqual(["#282828", blue, "#282828", blue, "rgb(49, 68, 94)"]);
    // Blocks of an extension that is not there stay grey.
    const lost = page.locator('[data-id="lost"] text').first();
    // The last text mode has coloured texts, so white shows that this block was passed over.
    expect(await lost.evaluate((text) => getComputedStyle(text).fill)).toBe("rgb(255, 255, 255)");

    await change("editor-theme3", { enabled: false });
    await expect.poll(colours).toEqual(plain);
    // What was done before can still be undone.
    const steps = () => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getUndoStack().length);
    expect(await steps()).toBeGreaterThan(0);
    expect(errors).toEqual([]);
  },
);

test("pale colours can be read where other add-ons name blocks, and what they write on them", async () => {
  const { page } = await openEditor({ "editor-theme3": { "motion-color": "#FEEC1F" }, "find-bar": {} });
  const lightness = () =>
    page.evaluate(() => {
      // The variables get their values from the class, so an element that has it is put into the
      // page for a moment to resolve them.
      const name = document.body.appendChild(document.createElement("i"));
      name.className = "za-block-color za-block-color-motion";
      const found = ["colored-text", "text"].map((role) => {
        name.style.color = `var(--za-block-${role})`;
        // The first number in oklch() is the lightness. A colour in any other notation gives NaN,
        // with which the poll can't pass.
        return Number(/^oklch\(([\d.]+)/.exec(getComputedStyle(name).color)?.[1]);
      });
      name.remove();
      return found;
    });
  // The name in its own colour stays pale at 0.84, while text that is written on that colour is
  // much darker at 0.48.
  await expect.poll(lightness).toEqual([0.84, 0.48]);
});

test("the keys of the number pad can be read on blocks without a colour of their own", async () => {
  const { addBlocks, page } = await openEditor({ "editor-theme3": { text: "colorOnWhite" }, "number-pad": {} });
  await addBlocks(`<block type="motion_movesteps" x="40" y="40"><value name="STEPS"><shadow type="math_number" id="steps">
    <field name="NUM">10</field></shadow></value></block>`);
  await page.locator('[data-id="steps"]').click();
  const key = page.locator(".blocklyNumPadButton").first();
  const colours = () =>
    key.evaluate((button) => {
      const { backgroundColor, color } = getComputedStyle(button);
      return [backgroundColor, color];
    });
  // The mode gives blocks a white body. The keys are expected in a light grey that stands out from
  // it, with dark grey labels.
  await expect.poll(colours).toEqual(["rgb(233, 238, 242)", "rgb(87, 94, 117)"]);
});
