import type { Page } from "playwright-core";
import { openPage } from "#testing/page.ts";

/** Opens the page of `demo/`; `kit` and `workspace` are globals there. `errors` collects what went wrong on it. */
export async function openKitPage(query = "page=empty"): Promise<{ page: Page; errors: string[] }> {
  const opened = await openPage(`block-kit/demo/index.html?${query}`, { width: 1300, height: 850 });
  await opened.page.waitForSelector("body[data-ready]");
  return opened;
}
