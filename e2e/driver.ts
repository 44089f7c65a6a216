/**
 * Starts the real application without a display and drives it through its own windows.
 *
 * A test is a file `NAME.e2e.ts` that imports `app` and `page` from `shared.ts`. Its tests then share one application,
 * and each begins with a fresh editor: default project, empty storage, no other windows. That takes a second, a new
 * application five. Several files run at once, each with a data folder of its own, so keep one below some ten tests.
 * What the main process remembers, such as desktop settings, lasts until a test calls `app.stop()`: the next one gets a
 * new application. Wait for what the user would see (`waitFor`, `expect.poll`), never for a time.
 *
 *     import { app, chooseInMenuBar, openFile, page, restart } from "./shared.ts";
 *
 *     test("a saved project is opened again", async () => {
 *       const file = path.join(newFolder(), "game.zb3");
 *       await chooseInMenuBar("File", "Save as...");
 *       await app.saveTo(file);                                // answers the save dialog
 *       await app.answer("Replace");                           // presses a button of a message box
 *       await app.openFrom(page, file, () => chooseInMenuBar("File", "Load from your computer"));
 *       const about = await app.window("pq-about://./about");  // another window, a Playwright page too
 *       await openFile(file);                                  // in a window of its own, `page` from then on
 *       await restart();                                       // same data folder, as a user does
 *     });
 *
 * `alert` and `confirm` are answered with OK; `app.dialogs` lists their texts, `app.confirmWith = false` refuses.
 */

import { type ChildProcess, spawn } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";

const root = path.dirname(import.meta.dirname);
/** In milliseconds. Builds share their machine with others. */
const PATIENCE = 30_000;

export interface StartOptions {
  args?: string[];
  cwd?: string;
  /** Data folder of an earlier run; a new one otherwise. */
  dataFolder?: string;
  env?: Record<string, string>;
}

export async function startApp(options: StartOptions = {}): Promise<App> {
  const dataFolder = options.dataFolder ?? newFolder();
  const portFile = path.join(dataFolder, "profile/DevToolsActivePort");
  fs.rmSync(portFile, { force: true });
  const child = startProcess({ ...options, dataFolder });
  const port = await until("the browser's port", () => {
    if (child.exitCode !== null) throw new Error(`The application ended with code ${child.exitCode}:\n${child.output}`);
    return fs.existsSync(portFile) && fs.readFileSync(portFile, "utf8").split("\n")[0];
  });
  // Downloads stay with the application, and chosen files arrive with their path.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true, isLocal: true });
  return new App(child, browser, dataFolder);
}

const folders: string[] = [];
process.once("exit", () => {
  for (const folder of folders) fs.rmSync(folder, { recursive: true, force: true });
});

/** An empty folder that goes with the test's process. */
export function newFolder(): string {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-test-"));
  folders.push(folder);
  return folder;
}

export type AppProcess = ChildProcess & { output: string };

/** Only the process: for second starts, which end by themselves. */
export function startProcess({ args = [], cwd, dataFolder, env }: StartOptions): AppProcess {
  const child = spawn(process.execPath, [path.join(root, "build/main/index.js"), ...args], {
    cwd,
    env: {
      ...process.env,
      PQ_HEADLESS: "1",
      PQ_DEBUG_PORT: "0",
      PQ_DISABLE_UPDATE_CHECKER: "1",
      PQ_DATA_FOLDER: dataFolder,
      // Secrets of tests are not for the keyring of whoever runs them.
      DBUS_SESSION_BUS_ADDRESS: "disabled:",
      // Tests read English, whatever the machine speaks.
      LC_ALL: "C.UTF-8",
      ...env,
    },
    // The channel closes with this process, however it ends, and then the application ends too.
    stdio: ["ignore", "pipe", "pipe", "ipc"],
  }) as unknown as AppProcess;
  child.output = "";
  for (const stream of [child.stdout!, child.stderr!]) {
    stream.setEncoding("utf8").on("data", (text) => {
      child.output += text;
    });
  }
  return child;
}

export function exitOf(child: ChildProcess): Promise<number | null> {
  return new Promise((resolve) => {
    if (child.exitCode !== null || child.signalCode !== null) resolve(child.exitCode);
    else child.once("exit", resolve);
  });
}

export class App {
  /** Texts of the alerts and questions that pages have shown. */
  readonly dialogs: string[] = [];
  confirmWith = true;

  constructor(
    readonly process: AppProcess,
    readonly browser: Browser,
    readonly dataFolder: string,
  ) {
    const context = browser.contexts()[0];
    context.on("dialog", async (dialog) => {
      // The application itself answers this one.
      if (dialog.type() === "beforeunload") return;
      this.dialogs.push(dialog.message());
      await (this.confirmWith ? dialog.accept() : dialog.dismiss()).catch(() => {});
    });
  }

  get hasEnded(): boolean {
    return this.process.exitCode !== null || this.process.signalCode !== null;
  }

  pages(): Page[] {
    return this.browser.contexts()[0].pages();
  }

  /** All windows whose address begins with this one. */
  windows(address: string): Page[] {
    const start = toWebAddress(address);
    return this.pages().filter((page) => page.url().startsWith(start));
  }

  /** The newest window with this address, once it is there and loaded. */
  async window(address: string, { count = 1 } = {}): Promise<Page> {
    const page = await until(`${count} window(s) ${address}`, () => {
      const found = this.windows(address);
      return found.length >= count && found.at(-1);
    });
    await page.waitForLoadState();
    return page;
  }

  /** Presses a button of the message box that is open or opens next. Gives the box's text. */
  async answer(button: string): Promise<string> {
    const box = await this.window("pq-dialog://./message");
    const text = await box.locator("#message").innerText();
    await closing(box, () => box.getByRole("button", { name: button, exact: true }).click());
    return text;
  }

  /** Answers the save dialog that is open or opens next. */
  async saveTo(file: string | null): Promise<void> {
    const box = await this.window("pq-dialog://./save");
    if (file === null) return closing(box, () => box.locator("#cancel").click());
    await box.locator("#name").fill(file);
    await closing(box, () => box.locator("#ok").click());
  }

  /** Answers the open dialog that the action brings up. */
  async openFrom(page: Page, file: string, action: () => Promise<unknown>): Promise<void> {
    // The driver's own way has the page keep each field.
    const session = await page.context().newCDPSession(page);
    await session.send("Page.enable");
    await session.send("Page.setInterceptFileChooserDialog", { enabled: true });
    let field: number | undefined;
    session.once("Page.fileChooserOpened", ({ backendNodeId }) => {
      field = backendNodeId;
    });
    await action();
    const backendNodeId = await until("the file dialog", () => field);
    await session.send("DOM.setFileInputFiles", { files: [file], backendNodeId });
    await session.detach();
  }

  async stop(): Promise<void> {
    const exit = exitOf(this.process);
    this.process.kill("SIGTERM");
    await exit;
    await this.browser.close().catch(() => {});
  }
}

async function closing(page: Page, action: () => Promise<unknown>): Promise<void> {
  const closed = page.waitForEvent("close");
  // The window may close before the click is reported as done.
  await Promise.all([closed, action().catch(() => {})]);
}

function toWebAddress(address: string): string {
  return address.replace(/^(pq-[a-z-]+):\/\/\./, "http://$1.localhost");
}

/** Waits until the function gives something. */
export async function until<T>(
  what: string,
  find: () => T | false | null | undefined | Promise<T | false | null | undefined>,
): Promise<T> {
  const end = Date.now() + PATIENCE;
  while (Date.now() < end) {
    const found = await find();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  throw new Error(`Waited ${PATIENCE / 1000} s for ${what}`);
}
