// `node scripts/run.mjs paint-editor/testing/screenshot.ts FILE [QUERY]`

import { chromium } from "playwright-core";
import { startPages } from "#testing/start-pages.ts";
import { costumeShown } from "./costume-shown.ts";

const [file = "paint-editor.png", options = ""] = process.argv.slice(2);
const { browser, address, stop } = await startPages();
try {
  const connected = await chromium.connect(browser.wsEndpoint());
  const page = await connected.newPage({ viewport: { width: 1280, height: 800 } });
  await page.goto(`${address}paint-editor/bare-page/index.html?${options}`);
  // A finished load does not yet mean that the costume is there, so the picture has to wait for
  // it.
  await costumeShown(page);
  await page.screenshot({ path: file });
} finally {
  // Runs after a failure too, so that what startPages began is still ended.
  await stop();
}
