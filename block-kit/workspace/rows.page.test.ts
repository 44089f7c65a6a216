/*
 * Loads one script of 400 linked commands, and a single free block, into a real page, then checks
 * which blocks are drawn and where. Before each test a new page is opened and filled, so the tests
 * share no blocks. They move the view or the blocks, let the page settle, and compare each block's
 * place by the workspace's own numbers with its box in the page. Most blocks must be out of the
 * page at that time, while those in view must be drawn in their place.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

let page: Page;
let errors: string[];

const COMMANDS = 400;

beforeEach(async () => {
  ({ page, errors } = await openKitPage("page=empty&toolbox=1&scale=1"));
  // The function runs in the page and sees nothing of this module, so the count is handed over as
  // an argument.
  await page.evaluate((count) => {
    const number = (id: string) => `<shadow type="math_number" id="${id}"><field name="NUM">10</field></shadow>`;
    const sum = (i: number) =>
      `<block type="operator_add" id="sum${i}"><value name="NUM1">${number(`a${i}`)}</value><value name="NUM2">${number(`b${i}`)}</value></block>`;
    const inside = (i: number) =>
      `<block type="looks_show" id="in${i}"><next><block type="looks_hide" id="ni${i}"/></next></block>`;
    // Every fifth command is a loop with two commands inside, the others are steps with a number.
    // Where the index also divides by three, a sum lies in the slot. So 300 is a loop that holds
    // `in300`, 301 is a plain step, and 303 has a sum.
    const commands = Array.from({ length: count }, (_, i) =>
      i % 5
        ? ["motion_movesteps", `<value name="STEPS">${number(`n${i}`)}${i % 3 ? "" : sum(i)}</value>`]
        : ["control_forever", `<statement name="SUBSTACK">${inside(i)}</statement>`],
    );
    // Nothing follows a loop without end, but its rows are as high as those of others.
    const text = commands.reduceRight(
      (next, [type, slots], i) =>
        `<block type="${type === "control_forever" ? "control_repeat" : type}" id="c${i}">${slots}${next && `<next>${next}</next>`}</block>`,
      "",
    );
    // Replacing a string changes only its first occurrence, so `c0` alone gets a position and the
    // others hang below it.
    const xml = `<xml>${text.replace("<block", '<block x="40" y="40"')}<block type="looks_show" id="free" x="400" y="60"/></xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(xml), workspace);
  }, COMMANDS);
  await settle();
});

/**
 * Resolves 60 ms after the next frame, so that work left for a frame or a short timer is done
 * before anything is measured.
 */
const settle = () => page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 60))));

/** What differs between the blocks as they should be seen and as they are. */
const problems = () =>
  page.evaluate(() => {
    const { left, top, width, height } = workspace.getInjectionDiv().getBoundingClientRect();
    const { absoluteLeft } = workspace.getMetrics();
    const found: string[] = [];
    let [inPage, inView] = [0, 0];
    for (const block of workspace.getAllBlocks(false)) {
      const path = block.pathObject.svgPath;
      const box = path.getBoundingClientRect();
      // An element outside the page has no client rectangles, so this counts the paths that the
      // browser lays out.
      if (path.getClientRects().length) inPage++;
      const place = block.getRelativeToSurfaceXY();
      const x = left + absoluteLeft + workspace.scrollX + place.x * workspace.scale;
      const y = top + workspace.scrollY + place.y * workspace.scale;
      // Only the block's origin counts: a loop that begins above the view is not checked, though
      // its lower part may be seen.
      const isInView = x > left && x < left + width && y > top && y < top + height;
      if (isInView) inView++;
      if (isInView && !path.getAttribute("d")) found.push(`${block.id} is not drawn`);
      else if (isInView && Math.hypot(box.left - x, box.top - y) > 24) found.push(`${block.id} stands elsewhere`);
    }
    // Without this an empty view would pass, as there would be nothing to find fault with.
    if (inView < 10) found.push(`only ${inView} blocks are in view`);
    return { found: found.slice(0, 5), many: inPage > workspace.getAllBlocks(false).length / 2 };
  });
const fine = { found: [], many: false };

const written = () => page.evaluate(() => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));

test("of a long script the rows near the view are there, wherever that goes and whatever happens", async () => {
  expect(await problems()).toEqual(fine);
  const before = await written();
  // Taken while most rows are still undrawn, to be compared at the end with the height of the
  // fully drawn script.
  const height = await page.evaluate(() => workspace.getBlockById("c0")!.getHeightWidth().height);
  for (const y of [-9000, -3000, 0]) {
    await page.evaluate((to) => workspace.scroll(0, to), y);
    await settle();
    expect(await problems()).toEqual(fine);
  }
  // A block is chosen far from the view, where it can have the focus.
  await page.evaluate(() => workspace.getBlockById("in300")!.select());
  expect(await page.evaluate(() => document.activeElement?.closest(".blocklyDraggable")?.getAttribute("data-id"))).toBe(
    "in300",
  );
  await page.evaluate(() => workspace.centerOnBlock("in300"));
  await settle();
  expect(await problems()).toEqual(fine);

  // A part of the script is dragged away by a row in its middle, and comes back.
  const { x, y } = (await page.locator('[data-id="c301"] > .blocklyPath').first().boundingBox())!;
  await page.mouse.move(x + 6, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 300, y - 150, { steps: 6 });
  await settle();
  // During the drag only the number of blocks in the page is checked, not their places.
  expect((await problems()).many).toBe(false);
  await page.mouse.up();
  await settle();
  // Having no parent, `c301` now heads a script of its own.
  expect(await page.evaluate(() => workspace.getBlockById("c301")!.getParent())).toBeNull();
  expect(await problems()).toEqual(fine);
  await page.keyboard.press("Control+z");
  await settle();
  expect(await problems()).toEqual(fine);
  expect(await written()).toBe(before);
  // What was guessed before the rows were drawn is what they are.
  await page.evaluate(() => (workspace.getBlockById("c0") as any).copyDrawing());
  expect(await page.evaluate(() => workspace.getBlockById("c0")!.getHeightWidth().height)).toBeCloseTo(height, 3);
  expect(errors).toEqual([]);
});

test("a copy of the drawing holds the whole script", async () => {
  const texts = await page.evaluate(() => {
    const copy = (workspace.getBlockById("c0") as any).copyDrawing();
    return copy.querySelectorAll(".blocklyPath[d]").length;
  });
  // Each block has one path, so the two counts agree only if rows outside the page were drawn and
  // copied too.
  expect(texts).toBe(await page.evaluate(() => workspace.getBlockById("c0")!.getDescendants(false).length));
  // Copying puts the hidden parts back for a moment; afterwards they must be out of the page
  // again.
  expect(await problems()).toEqual(fine);
});
