// `npm test`: the set-up, then every check. `npm test -- types lint unit pages e2e` runs only those named.

import fs from "node:fs";
import path from "node:path";
import { root, run, setUp } from "./set-up.mjs";

const browser = await setUp();
const counts = { passed: 0, failed: 0 };

const checks = {
  types: () => run("tsc", ["-b"]),
  lint: () => run("biome", ["check", "."]),
  unit: () => runTests("unit", []),
  pages: () => runTests("pages", ["--config", "vitest.pages.config.ts"]),
  e2e: () => runTests("e2e", ["--config", "e2e/vitest.config.ts"]),
};

/** Runs vitest and adds its numbers to ours. */
function runTests(name, args) {
  const results = path.join(root, `build/results-${name}.json`);
  fs.rmSync(results, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${results}`];
  const status = run("vitest", ["run", ...args, ...reporters], { PQ_BROWSER: browser, CHROMIUM: browser });
  if (fs.existsSync(results)) {
    const { numPassedTests, numFailedTests } = JSON.parse(fs.readFileSync(results, "utf8"));
    counts.passed += numPassedTests;
    counts.failed += numFailedTests;
  }
  return status;
}

const wanted = process.argv.slice(2);
const failed = [];
for (const [name, check] of Object.entries(checks)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`\n== ${name}`);
  if (check() !== 0) failed.push(name);
}

if (failed.length > 0) console.error(`\nFailed: ${failed.join(", ")}`);
console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exit(failed.length > 0 ? 1 : 0);
