import { defineConfig } from "vitest/config";

// These tests start the built application, so they run one file after another and take their time.
export default defineConfig({
  test: {
    include: ["e2e/**/*.e2e.ts"],
    environment: "node",
    globalSetup: "scripts/temporary-folder.mjs",
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A busy build machine may let a browser miss a moment: there, only a second failure counts.
    retry: process.env.CI ? 1 : 0,
    fileParallelism: false,
  },
});
