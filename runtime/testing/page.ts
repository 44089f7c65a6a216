import path from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { build } from "vite";

/** One bundle of a page script, as text. */
export async function bundle(entry: string): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: "error",
    build: { write: false, minify: false, target: "chrome120", lib: { entry, formats: ["iife"], name: "page" } },
  });
  const [output] = Array.isArray(result) ? result : [result];
  return (output as { output: { code: string }[] }).output[0]!.code;
}

export function openBrowser(...more: string[]): Promise<Browser> {
  return chromium.launch({
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: ["--no-sandbox", "--disable-gpu", "--enable-unsafe-swiftshader", ...more],
  });
}

/**
 * A page on which `stageModules` holds renderer, audio and SVG. The script runs as part of the page, before anything
 * that counts as a press of the user, as calls from a test do.
 */
export async function openStagePage(browser: Browser, script = ""): Promise<Page> {
  const page = await browser.newPage();
  page.on("pageerror", (error) => console.error(error));
  page.on("console", (message) => message.type() === "error" && console.error(message.text()));
  // An address of this machine, since a page without one may not use the microphone.
  const address = "http://localhost/";
  const modules = await bundle(path.join(import.meta.dirname, "page-entry.ts"));
  const body = `<!doctype html><title>Stage</title><script src="stage.js"></script><script>${script}</script>`;
  await page.route(address, (route) => route.fulfill({ contentType: "text/html", body }));
  await page.route(`${address}stage.js`, (route) => route.fulfill({ contentType: "text/javascript", body: modules }));
  await page.goto(address);
  return page;
}
