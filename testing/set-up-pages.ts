/*
 * Runs before the page tests, provides the browser's endpoint and the server's address that
 * `openPage` injects, and returns `stop` as teardown.
 */
import type { TestProject } from "vitest/node";
import type {} from "./page.ts";
import { startPages } from "./start-pages.ts";

/** Starts what all page tests share. */
export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const { browser, address, stop } = await startPages();
  project.provide("browser", browser.wsEndpoint());
  project.provide("pages", address);
  return stop;
}
