import fs from "node:fs";
import path from "node:path";
import { configDefaults, defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { translatedTexts } from "./scripts/translated-texts.mjs";
import { addonTexts } from "./zorbel-gui/src/vite-plugins/addon-texts.ts";
import { englishMessages } from "./zorbel-gui/src/vite-plugins/english-messages.ts";
import { styleModules } from "./zorbel-gui/src/vite-plugins/style-modules.ts";

/** A process serves one kind of file, so those that need a page run first, and then all others. */
class PagesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const needsPage = new Map(
      files.map((file) => [file, fs.readFileSync(file.moduleId, "utf8").startsWith("// @vitest-environment")]),
    );
    return (await super.sort(files)).sort((a, b) => Number(needsPage.get(b)) - Number(needsPage.get(a)));
  }
}

// Tests that need a page say so in their first line: `// @vitest-environment fresh-jsdom`.
export default defineConfig({
  plugins: [
    styleModules(import.meta.dirname),
    englishMessages(import.meta.dirname),
    addonTexts(import.meta.dirname),
    translatedTexts(),
  ],
  resolve: {
    alias: { "vitest-environment-fresh-jsdom": path.join(import.meta.dirname, "testing/fresh-jsdom.ts") },
  },
  test: {
    include: ["**/*.test.{ts,tsx}"],
    // Page tests have a configuration of their own.
    exclude: [...configDefaults.exclude, "**/*.page.test.ts", "build/**"],
    environment: "node",
    // Some run hundreds of projects, and the machine may be busy.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
    globalSetup: "scripts/temporary-folder.mjs",
    // Many files share a process, and are kept apart by this one.
    isolate: false,
    setupFiles: "testing/fresh-file.ts",
    sequence: { sequencer: PagesFirst },
    // Libraries that set globals, or take hold of them, when they are loaded: each file loads them anew.
    server: { deps: { inline: ["dompurify", "fake-indexeddb", "idb"] } },
    // What the program logs is shown for tests that fail.
    silent: "passed-only",
  },
});
