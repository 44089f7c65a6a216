import { configDefaults, defineConfig } from "vitest/config";
import { englishMessages } from "./zorbel-gui/src/build/english-messages.ts";
import { styleModules } from "./zorbel-gui/src/build/style-modules.ts";

// Tests that need a page say so in their first line: `// @vitest-environment jsdom`.
export default defineConfig({
  plugins: [styleModules(import.meta.dirname), englishMessages(import.meta.dirname)],
  test: {
    include: ["**/*.test.{ts,tsx}"],
    // Page tests have a configuration of their own.
    exclude: [...configDefaults.exclude, "**/*.page.test.ts", "build/**"],
    environment: "node",
    // Some run hundreds of projects, and the machine may be busy.
    testTimeout: 60_000,
    globalSetup: "scripts/temporary-folder.mjs",
    // What the program logs is shown for tests that fail.
    silent: "passed-only",
  },
});
