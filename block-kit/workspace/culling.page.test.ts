/*
 * Loads scripts into a real page and checks which of them are drawn or shown while the view
 * scrolls and zooms, and where tidying puts them. A page is opened before each test and kept in
 * `page`. Functions given to `page.evaluate` run in the browser and cannot use variables of the
 * test around them, so helpers such as `frame` are defined inside. Scrolling and hiding may wait
 * for an animation frame, so results are mostly read after `frame()` or by polling.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

let page: Page;

beforeEach(async () => {
  ({ page } = await openKitPage("page=empty&toolbox=1&scale=1"));
});

test("far scripts are hidden, come back with the view, and are all shown once culling ends", async () => {
  const result = await page.evaluate(async () => {
    const ws = workspace as any;
    // The timer starts inside the frame, so work done in that frame, and for 30 ms after it, is
    // over when this resolves.
    const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 30)));
    const script = (id: string, y: number) => `<block type="motion_movesteps" id="${id}" x="40" y="${y}"/>`;
    const text = `<xml>${script("near", 40)}${script("far", 9000)}${script("chosen", 9500)}</xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace);
    // An element that is not displayed has no client rectangles, so this lists the scripts that
    // are really shown.
    const shown = () =>
      ["near", "far", "chosen"].filter((id) => workspace.getBlockById(id)!.getSvgRoot().getClientRects().length);
    const states: string[][] = [];
    // The selected script stays shown although it lies at 9500, even farther away than the hidden
    // one at 9000.
    workspace.getBlockById("chosen")!.select();
    ws.setOffscreenTopBlockCullingEnabled(true);
    await frame();
    states.push(shown());
    // Scroll values run against the view: -8800 brings the script at 9000 into view and leaves the
    // one at 40 far above.
    workspace.scroll(0, -8800);
    await frame();
    states.push(shown());
    ws.setOffscreenTopBlockCullingEnabled(false);
    // Read without waiting for a frame, since ending the culling must show all scripts at once.
    states.push(shown());
    return states;
  });
  expect(result).toEqual([
    ["near", "chosen"],
    ["far", "chosen"],
    ["near", "far", "chosen"],
  ]);
});

test("while the wheel turns right after loading, here and there, every script in view is drawn", async () => {
  const result = await page.evaluate(async () => {
    const ws = workspace as any;
    const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    // A grid of 20 columns and 20 rows: number 21, for example, stands at x 300, y 200.
    const places = Array.from({ length: 400 }, (_, n) => ({
      id: `s${n}`,
      x: (n % 20) * 300,
      y: 200 * Math.floor(n / 20),
    }));
    const script = ({ id, x, y }: (typeof places)[0]) =>
      `<block type="event_whenflagclicked" id="${id}" x="${x}" y="${y}"><next><block type="looks_show"/></next></block>`;
    ws.setOffscreenTopBlockCullingEnabled(true);
    // On a slow machine, nothing around the view is drawn in time.
    const now = performance.now.bind(performance);
    let late = 0;
    // Each reading of the clock runs a further 10 ms ahead, the first by 10 and the second by 20,
    // so a time limit measured with it is soon used up.
    performance.now = () => now() + (late += 10);
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(`<xml>${places.map(script).join("")}</xml>`), workspace);
    for (let i = 0; i < 3; i++) await frame();
    const missing: string[] = [];
    let seen = 0;
    const ways = [
      [50, 90],
      [-70, 60],
      [60, -80],
      [0, 250],
      [-90, -150],
    ];
    for (let step = 0; step < 60; step++) {
      // Twelve steps go each way: steps 0 to 11 take the first pair, steps 48 to 59 the last.
      const [deltaX, deltaY] = ways[Math.floor(step / 12)]!;
      ws.onMouseWheel_(new WheelEvent("wheel", { cancelable: true, deltaX, deltaY }));
      await frame();
      // `true` asks for workspace units, in which the places are given, too.
      const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
      for (const { id, x, y } of places) {
        // Only a script whose origin lies in view is checked; one that merely reaches into it is
        // passed over.
        if (x < left || x > left + width || y < top || y > top + height) continue;
        seen++;
        const path = document.querySelector(`[data-id="${id}"] > path`);
        // A path without `d` was never drawn, and one without rectangles is hidden or not in the
        // page; either counts as missing.
        if (!path?.getAttribute("d") || !path.getClientRects().length) missing.push(`${id} in step ${step}`);
      }
    }
    // Guards against passing with hardly anything in view: over 60 steps, more than 300 means
    // above five scripts a step.
    return { missing, isMuch: seen > 300 };
  });
  expect(result).toEqual({ missing: [], isMuch: true });
});

test("of very much in view some is there at once, and the rest follows while the view rests", async () => {
  const drawn = () => page.evaluate(() => document.querySelectorAll('[data-id^="hat"] > path[d]').length);
  await page.evaluate(() => {
    // All 600 stand at the same place, so all are in view from the start.
    const script = (_: unknown, n: number) =>
      `<block type="event_whenflagclicked" id="hat${n}" x="40" y="40"><next><block type="looks_show"/></next></block>`;
    const text = `<xml>${Array.from({ length: 600 }, script).join("")}</xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(text), workspace);
  });
  const first = await drawn();
  expect(first).toBeGreaterThan(50);
  // The upper bound shows that loading does not draw everything in one go; polling then waits for
  // the rest.
  expect(first).toBeLessThan(500);
  await expect.poll(drawn).toBe(600);
});

test("many turns of the wheel scroll once a frame by their sum, and zooming up and down again changes nothing", async () => {
  const result = await page.evaluate(async () => {
    const ws = workspace as any;
    const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const turn = (init: WheelEventInit) => ws.onMouseWheel_(new WheelEvent("wheel", { cancelable: true, ...init }));
    // An empty workspace has no room to scroll.
    workspace.newBlock("looks_show").initSvg();
    kit.renderNow();
    workspace.getTopBlocks(false)[0].moveBy(400, 400);
    let moves = 0;
    const translate = ws.translate;
    // Set on this one workspace, it hides the method of the prototype, counts the call and passes
    // it on.
    ws.translate = (x: number, y: number) => {
      moves++;
      translate.call(ws, x, y);
    };
    const { scrollX: x, scrollY: y, scale } = workspace;
    // Five turns of 4 make 20, and the turn by one line adds 15, which gives the expected 35; the
    // one with shift goes sideways by 7.
    for (let i = 0; i < 5; i++) turn({ deltaY: 4 });
    turn({ deltaY: 1, deltaMode: WheelEvent.DOM_DELTA_LINE });
    turn({ deltaY: 7, shiftKey: true });
    await frame();
    // Taken before zooming, which would change these values as well.
    const scrolled = [moves, x - workspace.scrollX, y - workspace.scrollY];
    turn({ deltaY: 30, ctrlKey: true });
    turn({ deltaY: -30, ctrlKey: true });
    await frame();
    const unchanged = workspace.scale === scale;
    // A turn of -50 with ctrl is one zoom step, so the scale grows by `scaleSpeed` once and the
    // quotient below is 1.
    turn({ deltaY: -50, ctrlKey: true });
    await frame();
    return { scrolled, unchanged, step: workspace.scale / scale / workspace.options.zoomOptions.scaleSpeed };
  });
  expect(result.scrolled).toEqual([1, 7, 35]);
  expect(result.unchanged).toBe(true);
  expect(result.step).toBeCloseTo(1, 5);
});

test("the wheel also scrolls over the zoom buttons, the scroll bars and a text that is being typed", async () => {
  await page.evaluate(() => {
    workspace.newBlock("looks_show").initSvg();
    kit.renderNow();
    workspace.getTopBlocks(false)[0].moveBy(400, 400);
  });
  const places = () =>
    page.evaluate(() => [workspace, workspace.getFlyout()!.getWorkspace()].map(({ scrollY }) => Math.round(-scrollY)));
  // The expected pairs are the main workspace and the palette, and they add up from row to row, as
  // nothing scrolls back in between.
  for (const [bar, expected] of [
    [".blocklyZoom image", [20, 0]],
    [".blocklyMainWorkspaceScrollbar rect", [40, 0]],
    [".blocklyFlyoutScrollbar rect", [40, 20]],
  ] as const) {
    await page.locator(bar).last().hover();
    await page.mouse.wheel(0, 20);
    await expect.poll(places).toEqual(expected);
  }
  await page.evaluate(() => {
    const block = workspace.newBlock("text") as any;
    block.initSvg();
    kit.renderNow();
    block.moveBy(300, 300);
    block.getField("TEXT").showEditor();
  });
  // The input lies over the workspace, which must still get the turn and go from 40 to 60.
  await page.locator(".blocklyHtmlInput").hover();
  await page.mouse.wheel(0, 20);
  await expect.poll(places).toEqual([60, 20]);
});

test("tidying stands scripts below one another without overlap, in one step", async () => {
  const result = await page.evaluate(async () => {
    // The comment reaches from 210 to 510, far below its block at 200, so c must be placed under
    // the comment and not just under the block.
    const text = `<xml><block type="control_forever" id="b" x="300" y="200"><comment x="600" y="210" w="200" h="300">tall</comment></block>
      <block type="motion_movesteps" id="a" x="310" y="190"/><block type="looks_show" id="c" x="500" y="260"/></xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace);
    const places = () => ["a", "b", "c"].map((id) => workspace.getBlockById(id)!.getRelativeToSurfaceXY());
    const before = JSON.stringify(places());
    workspace.cleanUp();
    const [a, b, c] = places();
    // Events reach the undo stack with a delay; without this the steps would be counted too early.
    kit.Events.flush();
    const steps = new Set(workspace.getUndoStack().map(({ group }) => group)).size;
    // Takes back the whole group, so one call must return all three scripts.
    workspace.undo(false);
    return {
      column: [a.x, b.x, c.x],
      order: a.y < b.y,
      room: c.y - b.y > 300,
      steps,
      back: JSON.stringify(places()) === before,
    };
  });
  expect(result).toEqual({ column: [0, 0, 0], order: true, room: true, steps: 1, back: true });
});
