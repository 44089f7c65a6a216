import type { Page } from "playwright-core";
import type {} from "../bare-page/main.tsx";

/** Waits for the first costume. Also for what is no test, so nothing of the test runner may be loaded here. */
export async function costumeShown(page: Page): Promise<void> {
  await page.waitForFunction(() => globalThis.paintPage?.paint.undo.pointer === 0);
  await page.evaluate(() => globalThis.paintPage.whenOpen());
}
