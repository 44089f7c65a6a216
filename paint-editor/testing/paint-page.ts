import fs from "node:fs";
import path from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { build } from "vite";
import type {} from "../bare-page/main.tsx";

const folder = path.join(import.meta.dirname, "../bare-page");
const address = "http://paint.localhost/";

const types: Record<string, string> = { ".html": "text/html", ".js": "text/javascript", ".svg": "image/svg+xml" };

/** The built files of the bare page, by name. */
async function buildPage(): Promise<Map<string, string | Uint8Array>> {
  const result = await build({
    configFile: path.join(folder, "vite.config.ts"),
    logLevel: "error",
    build: { write: false, minify: false },
  });
  const { output } = (Array.isArray(result) ? result[0] : result) as {
    output: { fileName: string; code?: string; source?: string | Uint8Array }[];
  };
  return new Map(output.map((file) => [file.fileName, file.code ?? file.source!]));
}

/** A browser that shows the paint editor by itself. Close it at the end. */
export class PaintPages {
  private constructor(
    readonly browser: Browser,
    private readonly files: Map<string, string | Uint8Array>,
  ) {}

  static async start(): Promise<PaintPages> {
    const files = await buildPage();
    const browser = await chromium.launch({
      executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
      args: ["--no-sandbox", "--disable-gpu", "--enable-unsafe-swiftshader"],
    });
    return new PaintPages(browser, files);
  }

  /** `options` is the address's query, such as "format=bitmap". Resolves once the costume is there. */
  async open(options = "", viewport = { width: 1280, height: 800 }): Promise<Page> {
    const page = await this.browser.newPage({ viewport });
    page.on("pageerror", (error) => console.error(error));
    page.on("console", (message) => message.type() === "error" && console.error(message.text()));
    await page.route(`${address}**`, (route) => {
      const name = new URL(route.request().url()).pathname.slice(1) || "index.html";
      const file = this.files.get(name);
      if (file === undefined) return route.fulfill({ status: 404 });
      return route.fulfill({ contentType: types[path.extname(name)], body: file as string });
    });
    await page.goto(`${address}?${options}`);
    await page.waitForFunction(() => globalThis.paintPage?.paint.undo.pointer === 0);
    await page.evaluate(() => globalThis.paintPage.whenOpen());
    return page;
  }

  close(): Promise<void> {
    return this.browser.close();
  }
}

/** Where a point of the canvas lies in the page. */
export const toPage = (page: Page, x: number, y: number): Promise<{ x: number; y: number }> =>
  page.evaluate(
    ([x, y]) => {
      const { view } = globalThis.paintPage.paper;
      const { left, top } = view.element.getBoundingClientRect();
      const point = view.projectToView(new globalThis.paintPage.paper.Point(x!, y!));
      return { x: left + point.x, y: top + point.y };
    },
    [x, y],
  );

/** Presses at the first point of the canvas, moves through the others and lets go. */
export async function drag(page: Page, ...points: [x: number, y: number][]): Promise<void> {
  for (const [i, [x, y]] of points.entries()) {
    const place = await toPage(page, x, y);
    await page.mouse.move(place.x, place.y, { steps: i === 0 ? 1 : 8 });
    if (i === 0) await page.mouse.down();
  }
  await page.mouse.up();
}

/** `node scripts/run.mjs paint-editor/testing/screenshot.ts FILE [QUERY]` comes here. */
export async function takeScreenshot(file: string, options?: string): Promise<void> {
  const pages = await PaintPages.start();
  try {
    fs.writeFileSync(file, await (await pages.open(options)).screenshot());
  } finally {
    await pages.close();
  }
}
