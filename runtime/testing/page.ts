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

export function openBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: [
      "--no-sandbox",
      "--use-gl=angle",
      "--use-angle=swiftshader",
      "--enable-unsafe-swiftshader",
      "--autoplay-policy=no-user-gesture-required",
    ],
  });
}

/** A page on which `stageModules` holds renderer, audio and SVG. */
export async function openStagePage(browser: Browser): Promise<Page> {
  const page = await browser.newPage();
  page.on("pageerror", (error) => console.error(error));
  page.on("console", (message) => message.type() === "error" && console.error(message.text()));
  await page.setContent("<!doctype html><title>Stage</title>");
  await page.addScriptTag({ content: await bundle(path.join(import.meta.dirname, "page-entry.ts")) });
  return page;
}
