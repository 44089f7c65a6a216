/**
 * A benchmark is a file `bench/NAME.bench.ts` with a default export: an async function that measures and reports.
 * It runs in Node.js, or in a page of the browser when its first line is `// @bench page`.
 *
 *     // @bench page
 *     import { compare } from "./run.ts";
 *     export default () =>
 *       compare("scrolling the code area", { ours: () => scroll(), reference: () => drawOneFrame(), goal: 1.2 });
 *
 * `node scripts/bench.mjs [NAME ...]` runs them. Machines differ, so only the ratio of both times counts.
 */

type Work = () => unknown;

export interface Comparison {
  ours: Work;
  /** The same work done another way, or the least that any program would need. */
  reference: Work;
  /** Largest ratio that is good enough. */
  goal: number;
  rounds?: number;
}

/** Runs both in turn, so that both meet the same load, and reports the ratio of their medians. */
export async function compare(name: string, { ours, reference, goal, rounds = 9 }: Comparison): Promise<void> {
  const times = { ours: [] as number[], reference: [] as number[] };
  // The first round warms up.
  for (let round = -1; round < rounds; round++) {
    const pair = { reference: await time(reference), ours: await time(ours) };
    if (round < 0) continue;
    times.ours.push(pair.ours);
    times.reference.push(pair.reference);
  }
  report(name, { ours: median(times.ours), reference: median(times.reference), goal });
}

/** For times that were taken another way, in milliseconds. */
export function report(
  name: string,
  { ours, reference, goal }: { ours: number; reference: number; goal: number },
): void {
  const ratio = ours / reference;
  const verdict = ratio <= goal ? "good" : "TOO SLOW";
  const times = `${ours.toFixed(2)} ms against ${reference.toFixed(2)} ms`;
  console.log(`${name}: ${ratio.toFixed(2)} (goal: at most ${goal}, ${verdict}; ${times})`);
}

export async function time(work: Work): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export function median(values: number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)];
}
