import { defineConfig } from "vitest/config";

// These tests start the built application, which takes up to two processors for each file that runs.
export default defineConfig({
  test: {
    include: ["e2e/**/*.e2e.ts"],
    environment: "node",
    globalSetup: "scripts/temporary-folder.mjs",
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
