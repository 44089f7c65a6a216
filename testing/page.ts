import { type Browser, chromium, type Page } from "playwright-core";
import { afterAll, afterEach, expect, inject } from "vitest";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the browser of all page tests listens. */
    browser: string;
    /** The server's address, with a slash at the end. */
    pages: string;
  }
}

export interface OpenedPage {
  page: Page;
  /** What went wrong on the page and was not caught. */
  errors: string[];
}

let browser: Promise<Browser> | undefined;
let shared: Promise<OpenedPage> | undefined;
// Its pages go with it.
afterAll(async () => (await browser)?.close());

/** What React says of components that use it wrongly. */
const warnings: string[] = [];
afterEach(() => expect(warnings.splice(0)).toEqual([]));

/**
 * Opens an HTML file of the project, given by its path from the project's folder. Its scripts may be TypeScript: each is
 * bundled when the first test asks for it.
 *
 * The tests of a file share one page, which this loads anew: another one would take three times as long.
 */
export async function openPage(address: string, viewport = { width: 1280, height: 800 }): Promise<OpenedPage> {
  const { page, errors } = await (shared ??= newPage());
  await page.setViewportSize(viewport);
  await page.goto(inject("pages") + address);
  errors.length = 0;
  return { page, errors };
}

/** Opens a page beside that of the other tests. `prepare` runs on it before its own scripts. */
export async function openAnotherPage(address: string, prepare: () => void): Promise<OpenedPage> {
  const opened = await newPage();
  await opened.page.addInitScript(prepare);
  await opened.page.goto(inject("pages") + address);
  return opened;
}

async function newPage(): Promise<OpenedPage> {
  browser ??= chromium.connect(inject("browser"));
  const page = await (await browser).newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  page.on("console", (message) => {
    if (message.type() !== "error") return;
    const text = message.text();
    // Only React leaves the places of values in its texts.
    if (/%s|react\.dev/.test(text)) warnings.push(text);
    else console.error(text);
  });
  return { page, errors };
}
