// Runs before each file of unit and page tests. Many files run in one process, one after another, which spares each the
// start of a process and the loading of all libraries. What a file could leave to the next is made anew here: our
// modules, the page, globals, the environment's variables and timers. Only libraries stay.

import { afterAll, vi } from "vitest";

if ("jsdom" in globalThis && !globalThis.renewPage) {
  throw new Error("Begin this file with `// @vitest-environment fresh-jsdom`: with plain jsdom it shares its page.");
}

vi.resetModules();
await globalThis.renewPage?.();

const globals = Object.getOwnPropertyDescriptors(globalThis);
const variables = { ...process.env };

// One that still ran when its file is over would find another page.
const timers: NodeJS.Timeout[] = [];
for (const name of ["setTimeout", "setInterval"] as const) {
  const start: (...values: Parameters<typeof setTimeout>) => NodeJS.Timeout = globalThis[name];
  const startAndNote: typeof start = (...values) => {
    const timer = start(...values);
    timers.push(timer);
    return timer;
  };
  Object.assign(globalThis, { [name]: Object.assign(startAndNote, start) });
}

// Only what hangs runs into it, however busy the machine is.
const { waitFor } = vi;
vi.waitFor = (check, options = 30_000) => waitFor(check, options);

afterAll(async () => {
  vi.waitFor = waitFor;
  vi.useRealTimers();
  // What fails right after the last test is still seen.
  await new Promise((resolve) => setTimeout(resolve, 1));
  vi.unstubAllGlobals();
  for (const timer of timers) clearTimeout(timer);
  for (const key of Reflect.ownKeys(globalThis)) if (!(key in globals)) Reflect.deleteProperty(globalThis, key);
  Object.defineProperties(globalThis, globals);
  for (const name of Object.keys(process.env)) if (!(name in variables)) delete process.env[name];
  Object.assign(process.env, variables);
});
