import { defineConfig } from "vitest/config";

// These tests start the built application, so they run one file after another and take their time.
export default defineConfig({
  test: {
    include: ["e2e/**/*.e2e.ts"],
    environment: "node",
    globalSetup: "scripts/temporary-folder.mjs",
    testTimeout: 60_000,
    hookTimeout: 60_000,
    fileParallelism: false,
  },
});
