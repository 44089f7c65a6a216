/*
 * Measures how much the number of sprites slows the editor down. The same project is loaded with 2
 * and then with 500 copies of one sprite, and choosing sprites is timed in both. The large project
 * stays loaded for the second part, which compares the time between frames while the list scrolls
 * with that of a still page.
 */
import type { Page } from "playwright-core";
import type { VirtualMachine } from "#runtime/vm.ts";
import { startApp } from "../e2e/driver.ts";
import { chooseSprites } from "./choose-sprite.ts";
import { report } from "./run.ts";

const SPRITES = 500;

// What the editor's page offers to scripts.
declare const vm: VirtualMachine;

/** The sprite pane of a large project, in the real application with its code area open. */
export default async function run(): Promise<void> {
  const app = await startApp();
  try {
    const page = await app.window("pq-editor://./editor");
    // Loading copies the first sprite, so there has to be one beside the stage.
    await page.waitForFunction(() => "vm" in window && vm.runtime.targets.length > 1);
    const times: number[] = [];
    for (const count of [2, SPRITES]) {
      await load(page, count);
      // A first go whose time is dropped, so that what happens only once after loading does not
      // count.
      await chooseSprites(page, 2);
      times.push(await chooseSprites(page, 2));
    }
    const [reference, ours] = times as [number, number];
    report(`choosing one of ${SPRITES} sprites, against one of 2`, { ours, reference, goal: 2 });
    const still = await frameTime(page, 0);
    report(`scrolling ${SPRITES} sprites, against a still page`, {
      ours: await frameTime(page, 25),
      reference: still,
      goal: 1.2,
    });
  } finally {
    await app.stop();
  }
}

async function load(page: Page, sprites: number): Promise<void> {
  await page.evaluate(async (count) => {
    const project = JSON.parse(vm.toJSON());
    const [stage, sprite] = project.targets;
    // Copies differ in id and name only; the rest is shared until the project is loaded.
    const copies = Array.from({ length: count }, (_, i) => ({ ...sprite, id: `sprite ${i}`, name: `sprite ${i}` }));
    await vm.loadProject({ ...project, targets: [stage, ...copies] });
  }, sprites);
}

/** Milliseconds between frames while the list moves by so many pixels in each. */
async function frameTime(page: Page, step: number): Promise<number> {
  const times = await page.evaluate(async (pixels) => {
    const list = document.querySelector('[class^="sprite-selector_scroll-wrapper_"]')!;
    const found: number[] = [];
    let last = await new Promise<number>(requestAnimationFrame);
    for (let frame = 0; frame < 120; frame++) {
      // At 25 pixels a frame this asks for 3,000 in all; the browser stops at the end of the list
      // by itself. With 0 nothing moves.
      list.scrollTop += pixels;
      const now = await new Promise<number>(requestAnimationFrame);
      found.push(now - last);
      last = now;
    }
    return found;
  }, step);
  return times.reduce((sum, each) => sum + each, 0) / times.length;
}
