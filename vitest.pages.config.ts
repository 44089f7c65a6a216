import { defineConfig } from "vitest/config";

// Tests that drive a real page in the installed Chromium: `*.page.test.ts`.
export default defineConfig({
  test: {
    include: ["{runtime,block-kit,paint-editor}/**/*.page.test.ts"],
    environment: "node",
    globalSetup: "scripts/temporary-folder.mjs",
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A busy build machine may let a browser miss a moment: there, only a second failure counts.
    retry: process.env.CI ? 1 : 0,
    // One browser at a time; each brings processes of its own.
    fileParallelism: false,
  },
});
