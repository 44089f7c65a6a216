/*
 * Checks in a real page that blocks lose their bodies but stay readable. The tests load scripts
 * from XML, then compare computed opacity, fill, filter and line shapes with fixed values. They
 * cover both themes, both writing directions, the cat faces, a block being made, chosen text
 * colours and running blocks.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="motion_movesteps" id="move" x="40" y="40"><value name="STEPS"><shadow type="math_number" id="steps">
  <field name="NUM">10</field></shadow></value></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "blocks are lines and coloured texts, and whole again afterwards, %j",
  async (look) => {
    const { addBlocks, change, errors, page } = await openEditor({ "coder-style": {} }, look);
    await addBlocks(BLOCKS);
    // Gives one string for each block: body opacity, text fill and the letters of its line's path.
    // The child selectors keep a block's own parts apart from those of blocks nested in it.
    const looks = () =>
      page.evaluate(() =>
        ["move", "steps"].map((id) => {
          const block = document.querySelector(`[data-id="${id}"]`)!;
          const body = getComputedStyle(block.querySelector(":scope > .blocklyPath")!).opacity;
          const text = getComputedStyle(block.querySelector(":scope > g > text")!).fill;
          const line = block.querySelector(":scope > .za-coder-lines")?.getAttribute("d") ?? "";
          // Dropping all but capitals makes the check independent of size: "M0,48V0" becomes "MV".
          return [body, text, line.replace(/[^A-Z]/g, "")].join(" ");
        }),
      );
    // The darker shade of a block cannot be read on a dark ground.
    const [label, typed] =
      look.theme === "dark" ? ["rgb(76, 151, 255)", "rgb(238, 238, 238)"] : ["rgb(51, 115, 204)", "rgb(87, 94, 117)"];
    // The command has a single upright line, "MV"; the round number input has two arcs as
    // brackets, "MAMA".
    await expect.poll(looks).toEqual([`0.02 ${label} MV`, `0.12 ${typed} MAMA`]);
    await change("coder-style", { enabled: false });
    // The line is gone when the addon is off, so each string ends in a space with no letters after
    // it.
    await expect.poll(looks).toEqual(["1 rgb(255, 255, 255) ", "1 rgb(87, 94, 117) "]);
    expect(errors).toEqual([]);
  },
);

test("heads and the block that is being made can be seen without their bodies", async () => {
  const { addBlocks, errors, page } = await openEditor({ "cat-blocks": {}, "coder-style": {} }, { theme: "dark" });
  await addBlocks('<block type="event_whenflagclicked" id="hat" x="40" y="60"/>');
  const hat = page.locator('.blocklyBlockCanvas [data-id="hat"]');
  const face = (await hat.locator(".blocklyFace").boundingBox())!;
  const line = (await hat.locator(".za-coder-lines").boundingBox())!;
  // The line goes around the ears, so its box must begin higher up than the face.
  expect(line.y).toBeLessThan(face.y);
  const text = "rgb(238, 238, 238)";
  expect(await hat.locator(".blocklyFaceNose").evaluate((nose) => getComputedStyle(nose).fill)).toBe(text);

  await page.locator('[data-category-id="myBlocks"]').click();
  await page.getByText("Make a Block").click();
  // The block in the dialog that makes new blocks is a different case from those in the code area:
  // its body must be faint and its name readable too.
  const made = page.locator(".procedures_declaration");
  expect(await made.locator("> .blocklyPath").evaluate((body) => Number(getComputedStyle(body).opacity))).toBeLessThan(
    0.2,
  );
  expect(await made.locator("text").evaluate((name) => getComputedStyle(name).fill)).toBe(text);
  expect(errors).toEqual([]);
});

test.each([
  // Bright on a light ground.
  ["colorOnBlack", "#eaf748", "light", "rgb(40, 40, 40)"],
  // The white body is hardly there.
  ["colorOnWhite", "#4c97ff", "dark", "rgb(76, 151, 255)"],
] as const)("texts chosen as %s, %s, can be read without bodies in the %s theme", async (text, motion, theme, ink) => {
  // The colours reach the blocks through a second addon, so this also tests that the two work
  // together.
  const colours = { text, "motion-color": motion };
  const { addBlocks, errors, page } = await openEditor({ "coder-style": {}, "editor-theme3": colours }, { theme });
  await addBlocks(BLOCKS);
  const label = page.locator('.blocklyBlockCanvas [data-id="move"] > g > text').first();
  // In the dark case the expected ink is the motion colour itself, since #4c97ff is rgb(76, 151,
  // 255). In the light case it is a dark grey, not the chosen yellow.
  await expect.poll(() => label.evaluate((text) => getComputedStyle(text).fill)).toBe(ink);
  expect(errors).toEqual([]);
});

test("what runs can be read, and where its thread is can be seen", async () => {
  const { addBlocks, editor, errors, page } = await openEditor({ "coder-style": {}, "editor-stepping": {} });
  await addBlocks(
    '<block type="event_whenflagclicked" id="hat" x="40" y="60"><next><block type="control_wait_until" id="wait"/></next></block>',
  );
  const looks = () =>
    page.evaluate(() =>
      ["hat", "wait"].map((id) => {
        const block = document.querySelector(`.blocklyBlockCanvas [data-id="${id}"]`)!;
        const body = getComputedStyle(block.querySelector(":scope > .blocklyPath")!);
        // Cutting the filter from its first digit on removes the changing end of its id. Opacity
        // above 0.2 tells a running body from the faint ones, which the first test finds at 0.02
        // and 0.12.
        return [getComputedStyle(block).filter, body.filter.replace(/\d.*/, ""), Number(body.opacity) > 0.2];
      }),
    );
  await editor.evaluate(({ vm }) => {
    vm.setCompilerOptions({ enabled: false });
    vm.greenFlag();
  });
  // Without a condition the second block keeps waiting, so the thread rests there. Both blocks
  // belong to the running script and show their bodies, but the filter that marks the thread's
  // place is on the waiting one alone.
  await expect.poll(looks).toEqual([
    ["none", "none", true],
    ["none", 'url("#za_glower_filter', true],
  ]);
  expect(errors).toEqual([]);
});
