// `npm test`: the set-up, then every check. Arguments name the checks to run: types, lint, unit, e2e.

import { run, setUp } from "./set-up.mjs";

const checks = {
  types: ["tsc", "-b"],
  lint: ["biome", "check", "."],
  unit: ["vitest", "run"],
  e2e: ["vitest", "run", "--config", "e2e/vitest.config.ts"],
};

const browser = await setUp();
const wanted = process.argv.slice(2);
const failed = Object.entries(checks)
  .filter(([name]) => wanted.length === 0 || wanted.includes(name))
  .filter(([name, [program, ...args]]) => {
    console.log(`\n== ${name}`);
    return run("npx", ["--no-install", program, ...args], { PQ_BROWSER: browser }) !== 0;
  })
  .map(([name]) => name);

if (failed.length > 0) {
  console.error(`Failed: ${failed.join(", ")}`);
  process.exit(1);
}
