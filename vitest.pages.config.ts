import { configDefaults, defineConfig } from "vitest/config";

// Tests that drive a real page in the installed Chromium: `*.page.test.ts`. They share one browser.
export default defineConfig({
  test: {
    include: ["**/*.page.test.ts"],
    exclude: [...configDefaults.exclude, "build/**"],
    environment: "node",
    // As the unit tests do it: many files share a process, and are kept apart by this one.
    isolate: false,
    setupFiles: "testing/fresh-file.ts",
    globalSetup: ["scripts/temporary-folder.mjs", "testing/set-up-pages.ts"],
    // Only what hangs runs into these, however busy the machine is.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    slowTestThreshold: 10_000,
    silent: "passed-only",
    expect: { poll: { timeout: 30_000 } },
    // A busy build machine may let a browser miss a moment: there, only a second failure counts.
    retry: process.env.CI ? 1 : 0,
    maxWorkers: "50%",
  },
});
