/**
 * Works in the application for as long as wanted, and prints for each quarter of an hour what its page holds and how long
 * each kind of act took. At the end no act should be slower, and the memory flat after the first quarter.
 *
 *     npm run build
 *     node scripts/run.mjs bench/long-use.ts --minutes 120 [--every 15] [--seed 1]
 *
 * `PQ_BROWSER` names the browser where none is found. Lines come as they are measured, so it can be stopped at any time.
 */

import { parseArgs } from "node:util";
import { act, type Kind, startLongUse } from "./acts.ts";
import { percentile } from "./frames.ts";
import { held } from "./held.ts";

const { values } = parseArgs({
  options: {
    minutes: { type: "string", default: "120" },
    every: { type: "string", default: "15" },
    seed: { type: "string", default: "1" },
  },
});
const [minutes, every, seed] = [values.minutes, values.every, values.seed].map(Number) as [number, number, number];

type Times = Partial<Record<Kind, number[]>>;
const quarters: Times[] = [];

const use = await startLongUse({ seed });
const start = Date.now();
let acts = 0;
try {
  await report("at the start");
  while (quarters.length * every < minutes) {
    const times: Times = {};
    while (Date.now() - start < (quarters.length + 1) * every * 60_000) {
      const { kind, time } = await act(use);
      acts++;
      (times[kind] ??= []).push(time);
    }
    quarters.push(times);
    await report(`after ${quarters.length * every} minutes and ${acts} acts`);
    for (const kind of Object.keys(times).sort() as Kind[]) print(kind, [times]);
  }
  console.log("\nMedian and 95th percentile of each kind of act, for each part of the time:");
  const kinds = new Set(quarters.flatMap((times) => Object.keys(times) as Kind[]));
  for (const kind of [...kinds].sort()) print(kind, quarters);
} finally {
  await use.app.stop();
}
process.exit();

async function report(when: string): Promise<void> {
  const { memory, detached, listeners } = await held(use);
  const time = new Date().toISOString().slice(11, 16);
  console.log(`\n${time}, ${when}: ${memory.toFixed(0)} MB, ${detached} detached pieces, ${listeners} listeners`);
}

function print(kind: Kind, parts: readonly Times[]): void {
  const cells = parts.map(({ [kind]: times = [] }) =>
    times.length > 0 ? `${percentile(times, 50).toFixed(0)}/${percentile(times, 95).toFixed(0)}` : "-",
  );
  const count = parts.reduce((sum, { [kind]: times = [] }) => sum + times.length, 0);
  console.log(`  ${kind.padEnd(28)}${cells.map((cell) => cell.padStart(11)).join("")} ms, ${count} times`);
}
