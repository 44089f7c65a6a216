import type { Page } from "playwright-core";

export const DISPLAY_FRAME = 1000 / 60;
/** A frame that comes later than this is seen as a jerk. */
const JERK = 33;
/** Frames in which nothing happens are not longer than this. */
const LONGEST_IDLE = DISPLAY_FRAME / 4;

/** How long the page is busy with a frame: until the first task that can run after it was drawn. */
export function busyFrame(): Promise<number> {
  return new Promise((done) => {
    requestAnimationFrame((start) => {
      const after = new MessageChannel();
      after.port1.onmessage = () => done(performance.now() - start);
      after.port2.postMessage(null);
    });
  });
}

/** Does something in each of many frames and tells how long each of them took with it. */
export async function framesOf(count: number, act: (step: number) => void): Promise<number[]> {
  const times: number[] = [];
  for (let step = 0; step < count; step++) {
    const start = performance.now();
    act(step);
    // What is drawn for a click or a key comes right after it.
    await null;
    const acted = performance.now() - start;
    times.push(acted + (await busyFrame()));
  }
  return times;
}

/** So many of 100 values are not larger. */
export function percentile(values: readonly number[], part: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor((sorted.length * part) / 100))];
}

/**
 * Whether frames in which nothing happens are long already: then other programs decide what is measured, and only
 * ratios still count. The page itself may have something to finish first.
 */
async function isTooBusy(frame = busyFrame): Promise<boolean> {
  for (let round = 0; round < 20; round++) {
    const times: number[] = [];
    for (let i = 0; i < 30; i++) times.push(await frame());
    if (percentile(times, 95) <= LONGEST_IDLE) return false;
  }
  return true;
}

/** The same for a page of the application, asked from outside. */
export const isPageTooBusy = (page: Page): Promise<boolean> => isTooBusy(() => page.evaluate(busyFrame));

/** Judges what must not drop frames: 95 of 100 within a display frame, and none that is seen as a jerk. */
export async function reportFrames(name: string, times: readonly number[]): Promise<void> {
  const [most, worst] = [percentile(times, 95), Math.max(...times)];
  const good = most <= DISPLAY_FRAME && worst <= JERK;
  const verdict = (await isTooBusy()) ? "the machine is too busy to judge" : good ? "good" : "TOO SLOW";
  const goal = `goal: ${DISPLAY_FRAME.toFixed(1)} and ${JERK} ms, ${verdict}`;
  console.log(`${name}: 95 of 100 frames within ${most.toFixed(1)} ms, the worst ${worst.toFixed(1)} ms (${goal})`);
}

/** Judges how long people wait for something, in milliseconds. */
export async function reportWait(name: string, ours: number, goal: number, isBusy = () => isTooBusy()): Promise<void> {
  const verdict = ours <= goal ? "good" : (await isBusy()) ? "the machine is too busy to judge" : "TOO SLOW";
  console.log(`${name}: ${ours.toFixed(0)} ms (goal: at most ${goal} ms, ${verdict})`);
}

/** The longest time for which the page is busy with one thing while something is done; 0 stands for less than 50 ms. */
export async function longestPause(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const seen: number[] = [];
    const observer = new PerformanceObserver((list) => seen.push(...list.getEntries().map(({ duration }) => duration)));
    observer.observe({ entryTypes: ["longtask"] });
    Object.assign(window, { seen });
  });
  await act();
  await page.evaluate(() => new Promise((done) => setTimeout(done, 500)));
  return page.evaluate(() => Math.max(0, ...(window as unknown as { seen: number[] }).seen));
}
