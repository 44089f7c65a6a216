import type { Page } from "playwright-core";
import { type Block, buildProject, type Stack } from "#runtime/testing/build.ts";
import { loadProject, openEditor } from "../e2e/editor.ts";
import { DISPLAY_FRAME, isPageTooBusy, percentile, reportWait } from "./frames.ts";
import { median, report } from "./run.ts";

const BLOCKS = 500;
const PER_SCRIPT = 20;
const SPRITES = ["One", "Two"];
/** What people take as at once, in milliseconds. */
const AT_ONCE = 100;
/** So long a button stays down in a click, in milliseconds. */
const HELD = 80;

const commands: Stack = [
  ["motion_movesteps", { STEPS: ["operator_add", { NUM1: 10, NUM2: 10 }] }],
  ["looks_sayforsecs", { MESSAGE: "Hello!", SECS: 10 }],
  ["control_repeat", { TIMES: 10, SUBSTACK: [["motion_turnright", { DEGREES: 10 }], ["looks_show"]] }],
];
/** Half of the blocks are numbers and texts in the slots of others. */
const script = (): Stack => [["event_whenflagclicked"] as Block, ...commands, ...commands];

/** Editor windows of large sprites, in the real application. */
export default async function run(): Promise<void> {
  const { app, page } = await openEditor();
  try {
    await page.evaluate(() => AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: true } as never));
    const scripts = Array.from({ length: BLOCKS / PER_SCRIPT }, script);
    const project = buildProject(Object.fromEntries(SPRITES.map((name) => [name, { scripts }])));
    for (const { blocks } of project.targets as { blocks: Record<string, { topLevel: boolean }> }[]) {
      const tops = Object.values(blocks).filter(({ topLevel }) => topLevel);
      for (const [i, top] of tops.entries()) Object.assign(top, { x: 300 * (i % 5), y: 330 * Math.floor(i / 5) });
    }
    await loadProject(page, project);
    // The first sprite keeps its window, so that the second one gets another.
    await page.getByRole("button", { name: "Lock window" }).click();
    await page.locator('[class^="sprite-selector_sprite_"]').nth(1).click();
    await page.locator("[data-window-id]", { hasText: "Two" }).first().waitFor();

    await allDrawn(page);
    for (const [what, place] of [
      ["dragging", "header"],
      ["sizing", '[class*="corner"]'],
    ] as const) {
      const times = await gesture(page, place);
      const frame = { ours: percentile(times, 95), reference: DISPLAY_FRAME, goal: 1 };
      report(`${what} a window with ${BLOCKS} blocks, 95 of 100 frames against a display frame`, frame);
    }
    const windows = await switching(page, '[data-window-id^="editor"] > header');
    await page.evaluate(() => AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: false } as never));
    const columns = await switching(page, '[class^="sprite-selector_sprite_"]');
    const what = `making the other of two windows with ${BLOCKS} blocks active`;
    report(`${what}, against choosing its sprite in columns`, { ours: windows, reference: columns, goal: 1.2 });
    await reportWait(what, windows, AT_ONCE, () => isPageTooBusy(page));
  } finally {
    await app.stop();
  }
}

/** Until the code area has drawn what is out of view as well. */
const allDrawn = (page: Page) =>
  page.waitForFunction(() =>
    AddonHooks.blocklyWorkspace.getTopBlocks(false).every((script: any) => !script.deferredRenderPending_),
  );

/** How long the page is busy with each frame while the pointer moves a part of the active window, in milliseconds. */
const gesture = (page: Page, part: string): Promise<number[]> =>
  page.evaluate(async (selector) => {
    const element = document.querySelector(`[aria-label="Two"] > ${selector}`)!;
    const { x, y } = element.getBoundingClientRect();
    const move = (type: string, way: number) =>
      element.dispatchEvent(
        new PointerEvent(type, { bubbles: true, clientX: x + way, clientY: y + way, isPrimary: true, pointerId: 1 }),
      );
    const times: number[] = [];
    move("pointerdown", 0);
    for (let frame = 0; frame < 120; frame++) {
      const start = performance.now();
      // There and back again.
      move("pointermove", -3 * (60 - Math.abs(60 - frame)));
      const moved = performance.now() - start;
      // Until the first task that can run after the frame was drawn.
      const drawn = await new Promise<number>((done) => {
        requestAnimationFrame((begin) => {
          const after = new MessageChannel();
          after.port1.onmessage = () => done(performance.now() - begin);
          after.port2.postMessage(null);
        });
      });
      times.push(moved + drawn);
    }
    move("pointerup", 0);
    return times;
  }, part);

/** Milliseconds from the end of a click on what stands for a sprite until its scripts are drawn. */
async function switching(page: Page, selector: string): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 12; round++) {
    // Nobody presses again in the frame that shows the last scripts.
    await allDrawn(page);
    const time = await page.evaluate(
      async ([all, name, held]) => {
        const elements = [...document.querySelectorAll<HTMLElement>(all)];
        const element = elements.find(({ textContent }) => textContent.includes(name))!;
        const send = (type: string) =>
          element.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1 }));
        send("pointerdown");
        await new Promise((resolve) => setTimeout(resolve, held));
        // A release never arrives while a frame is being made, which would then show the old scripts once more.
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
        const frameDrawn = () =>
          new Promise((resolve) => {
            requestAnimationFrame(() => {
              const after = new MessageChannel();
              after.port1.onmessage = resolve;
              after.port2.postMessage(null);
            });
          });
        let isShown = false;
        vm.runtime.once("WORKSPACE_SHOWN", () => {
          isShown = true;
        });
        const start = performance.now();
        // Asked for before the release, it comes before all else that waits for the end of the frame.
        const drawn = frameDrawn();
        send("pointerup");
        element.click();
        await drawn;
        while (!isShown) await frameDrawn();
        return performance.now() - start;
      },
      [selector, SPRITES[round % 2]!, HELD] as const,
    );
    times.push(time);
  }
  return median(times);
}
