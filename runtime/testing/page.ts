import type { Page } from "playwright-core";
import { openPage } from "#testing/page.ts";
// Brings the types of what the page holds.
import type {} from "./page-entry.ts";

/** A page on which `stageModules` holds renderer, audio and SVG. */
export async function openStagePage(): Promise<Page> {
  return (await openPage("runtime/testing/stage.html")).page;
}
