import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Page } from "playwright-core";
import { until } from "../e2e/driver.ts";
import { reportWait } from "./frames.ts";
import { startApplication, startEmptyBrowser } from "./programs.ts";
import { median } from "./run.ts";

const ROUNDS = 5;

/** Milliseconds after a start in which all that was left for later comes in. */
const AFTERWARDS = 3000;
/** Nobody feels a pause that is no longer, in milliseconds. */
const UNFELT = 50;
/** A press that does nothing for so many milliseconds was lost. */
const LOST = 500;

/**
 * `npm start` until a press on a block of the palette does what the block says, against the same browser showing an empty
 * window: for an empty data folder as after the installation, for the second start, and for later ones on two processor
 * cores. What is left for later must not be felt.
 */
export default async function run(): Promise<void> {
  const times = { first: [], second: [], empty: [], slow: [], slowEmpty: [] } as Record<string, number[]>;
  const pauses: number[] = [];
  const start = async (dataFolder: string, pin?: string[]) => {
    const started = await startEditor(dataFolder, pin);
    pauses.push(started.pause);
    return started.elapsed;
  };
  for (let round = 0; round < ROUNDS; round++) {
    const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-bench-"));
    const pin = twoCores(round);
    try {
      await startEmptyWindow(dataFolder);
      times.first!.push(await start(dataFolder));
      times.second!.push(await start(dataFolder));
      times.empty!.push(await startEmptyWindow(dataFolder));
      if (!pin) continue;
      times.slow!.push(await start(dataFolder, pin));
      times.slowEmpty!.push(await startEmptyWindow(dataFolder, pin));
    } finally {
      await until("the end of the browsers", () => isRemoved(dataFolder));
    }
  }
  // Programs that wait for a processor start later, whatever they do.
  const isBusy = async () => os.loadavg()[0]! > os.cpus().length;
  const compared = (what: string, ours: number[], reference: number[], goal: number) => {
    const [ourTime, emptyTime] = [median(ours), median(reference)];
    const figures = `${ourTime.toFixed(0)} ms, an empty window ${emptyTime.toFixed(0)} ms`;
    return reportWait(`${what} until a block works (${figures}), more`, ourTime - emptyTime, goal, isBusy);
  };
  await reportWait("first start after the installation until a block works", median(times.first!), 5000, isBusy);
  await compared("second start", times.second!, times.empty!, 1200);
  if (times.slow!.length > 0) await compared("start on two cores", times.slow!, times.slowEmpty!, 2000);
  await reportWait(`longest pause in the ${AFTERWARDS / 1000} s after a start`, median(pauses), UNFELT, isBusy);
}

/** Puts a command on two cores, other ones in each round: some may be busy with something else. */
function twoCores(round: number): string[] | null {
  const count = os.cpus().length;
  const pin = ["taskset", "-c", `${(2 * round) % count},${(2 * round + 1) % count}`];
  try {
    execFileSync(pin[0]!, [...pin.slice(1), "true"]);
    return pin;
  } catch {
    return null;
  }
}

async function startEditor(dataFolder: string, pin?: string[]) {
  const begin = performance.now();
  const application = startApplication(dataFolder, pin);
  const result = await application.withPage(async (page) => {
    const shown = await pressBlock(page);
    const elapsed = performance.now() - begin;
    return { elapsed, pause: await longestPause(page, shown) };
  });
  await application.end();
  return result;
}

async function startEmptyWindow(dataFolder: string, pin?: string[]): Promise<number> {
  const begin = performance.now();
  const browser = startEmptyBrowser(dataFolder, pin);
  await browser.withPage(async () => {});
  const elapsed = performance.now() - begin;
  await browser.end();
  return elapsed;
}

/**
 * Presses the first block of the palette, which moves the sprite, as soon as it is to be seen and until it does. Gives the
 * page's time at which it was to be seen.
 */
async function pressBlock(page: Page): Promise<number> {
  const place = await page.waitForFunction(() => {
    const block = document.querySelector(".blocklyFlyout .blocklyDraggable");
    if (!block || document.querySelector("[class*=loader_]")) return null;
    const { left, top, height } = block.getBoundingClientRect();
    return { x: left + 10, y: top + height / 2, shown: performance.now() };
  });
  const { x, y, shown } = (await place.jsonValue())!;
  const hasMoved = () => page.waitForFunction(() => vm.editingTarget!.x > 0, null, { timeout: LOST });
  do await page.mouse.click(x, y);
  while (!(await hasMoved().catch(() => null)));
  return shown;
}

/** Browsers keep a list of the tasks in which nothing else could happen for 50 milliseconds or more. */
const longestPause = (page: Page, begin: number): Promise<number> =>
  page.evaluate(
    async ([from, wait]) => {
      const pauses = [0];
      const observer = new PerformanceObserver((list) => {
        for (const { startTime, duration } of list.getEntries()) if (startTime >= from!) pauses.push(duration);
      });
      observer.observe({ type: "longtask", buffered: true });
      await new Promise((resolve) => setTimeout(resolve, wait));
      return Math.max(...pauses);
    },
    [begin, AFTERWARDS],
  );

/** What is left of a browser may still write into its folder for a moment, and removing fails. */
function isRemoved(folder: string): boolean {
  try {
    fs.rmSync(folder, { recursive: true, force: true });
    return true;
  } catch {
    return false;
  }
}
