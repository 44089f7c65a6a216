// `npm test`: the set-up, then every check. `npm test -- types lint unit pages e2e` runs only those named.

import fs from "node:fs";
import path from "node:path";
import { root, runBeside, setUp } from "./set-up.mjs";

/** The checks of a row run one after another, the rows side by side: each keeps about half of the processors busy. */
const rows = [
  { e2e: ["vitest", "run", "--config", "e2e/vitest.config.ts"] },
  {
    types: ["node", "scripts/types.mjs"],
    lint: ["biome", "check", "."],
    texts: ["node", "scripts/texts.mjs"],
    unit: ["vitest", "run", "--maxWorkers=50%"],
    pages: ["vitest", "run", "--config", "vitest.pages.config.ts"],
  },
];

const browser = await setUp();
// What runs beside us ends with us.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.once(signal, () => process.exit(1));

const wanted = process.argv.slice(2);
const isWanted = (name) => wanted.length === 0 || wanted.includes(name);
const names = rows.flatMap(Object.keys).filter(isWanted);
const counts = { passed: 0, failed: 0 };
const failures = [];
const unsteady = [];

console.log(`\nRunning ${names.join(", ")} ...`);
await Promise.all(
  rows.map(async (row) => {
    for (const name of Object.keys(row).filter(isWanted)) await runCheck(name, row[name]);
  }),
);

// Last, where they are seen.
for (const { name, output } of failures) console.log(`\n== ${name} FAILED\n\n${output.trim()}`);
for (const line of unsteady) console.log(`\nFailed at first, and passed when it was tried again: ${line}`);
if (failures.length > 0) console.log(`\nFailed: ${failures.map(({ name }) => name).join(", ")}`);
console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exit(failures.length > 0 ? 1 : 0);

/** What a check writes is shown in one piece, that of a failed one at the end. */
async function runCheck(name, [program, ...args]) {
  const start = Date.now();
  const results = path.join(root, `build/results-${name}.json`);
  fs.rmSync(results, { force: true });
  if (program === "vitest") args.push("--reporter=default", "--reporter=json", `--outputFile.json=${results}`);
  const { status, output } = await runBeside(program, args, { PQ_BROWSER: browser });
  const failed = countTests(results);
  const seconds = Math.round((Date.now() - start) / 1000);
  if (status === 0) {
    console.log(`\n== ${name}, ${seconds} s\n${output && `\n${output.trim()}\n`}`.trimEnd());
  } else {
    console.log(`\n== ${name} FAILED after ${seconds} s, see the end`);
    failures.push({ name, output });
    // A check without tests, or a file that could not even be loaded.
    if (failed === 0) counts.failed++;
  }
}

/** Adds the numbers of a test run to ours, and gives that of the tests that failed. */
function countTests(results) {
  if (!fs.existsSync(results)) return 0;
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(fs.readFileSync(results, "utf8"));
  counts.passed += numPassedTests;
  counts.failed += numFailedTests;
  for (const file of testResults) {
    for (const { status, fullName, failureMessages } of file.assertionResults) {
      if (status !== "passed" || failureMessages.length === 0) continue;
      unsteady.push(`${path.relative(root, file.name)}, ${fullName}\n${failureMessages[0]}`);
    }
  }
  return numFailedTests;
}
