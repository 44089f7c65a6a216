import path from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { createServer, type ViteDevServer } from "vite";

let server: ViteDevServer | null = null;
let browser: Browser | null = null;

/**
 * Opens the page of `demo/` in a real browser; `kit` and `workspace` are globals there. `errors` collects what
 * went wrong on it.
 */
export async function openKitPage(query = "page=empty"): Promise<{ page: Page; errors: string[] }> {
  if (!server) {
    const configFile = path.join(import.meta.dirname, "../demo/vite.config.ts");
    server = await createServer({ configFile, logLevel: "error", server: { port: 0, host: "127.0.0.1" } });
    await server.listen();
  }
  browser ??= await chromium.launch({
    executablePath: process.env.PQ_BROWSER ?? "/usr/bin/chromium",
    args: ["--no-sandbox"],
  });
  const page = await browser.newPage({ viewport: { width: 1300, height: 850 } });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  await page.goto(`${server.resolvedUrls?.local[0]}demo/index.html?${query}`);
  await page.waitForSelector("body[data-ready]");
  return { page, errors };
}

export async function closeKitPages(): Promise<void> {
  await browser?.close();
  await server?.close();
  browser = server = null;
}
