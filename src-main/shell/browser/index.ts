/*
 * Runs the application's windows as pages of an installed browser, driven over DevTools and fed by
 * a local page server. A new window first loads a waiting page whose address carries a random
 * token; the browser's report of that address tells which target belongs to which call. The
 * windows are then kept by target id, which downloads, closed targets and pages opened from
 * elsewhere are matched against. The server has to be started before the first window, since the
 * browser is given its port.
 */
import { randomBytes } from "node:crypto";
import { EventEmitter } from "node:events";
import fs from "node:fs";
import path from "node:path";
import type { Protocol } from "devtools-protocol";
import type {
  MessageBoxOptions,
  Permission,
  SaveDialogOptions,
  SchemeHandler,
  Shell,
  ShellOptions,
  ShellWindow,
  WindowOptions,
} from "../types.ts";
import { hostOfScheme } from "./addresses.ts";
import { BrowserError, BrowserProcess } from "./browser-process.ts";
import { Dialogs } from "./dialogs.ts";
import { Downloads } from "./downloads.ts";
import { findBrowser } from "./find-browser.ts";
import { lockInstance } from "./instance-lock.ts";
import { PageServer } from "./server.ts";
import { BrowserWindow } from "./window.ts";

type TargetInfo = Protocol.Target.TargetInfo;

interface PermissionRule {
  scheme: string;
  permission: Permission;
  allowed: boolean;
}

const PERMISSION_NAMES: Record<Permission, string> = {
  microphone: "microphone",
  camera: "camera",
  fonts: "local-fonts",
  "persistent-storage": "persistent-storage",
  "read-clipboard": "clipboard-read",
  "write-clipboard": "clipboard-write",
  notifications: "notifications",
  location: "geolocation",
};

/** Shows the windows in the Chromium-based browser of the machine. */
export class BrowserShell extends EventEmitter implements Shell {
  description = "";
  readonly isHeadless: boolean;
  private readonly server: PageServer;
  private readonly dialogs: Dialogs;
  private readonly downloads: Downloads;
  private readonly windows = new Map<string, BrowserWindow>();
  /**
   * Targets already told to close, so that repeated reports of one do nothing.
   */
  private readonly refused = new Set<string>();
  /**
   * Calls of openWindow that wait for their page, by token.
   */
  private readonly expected = new Map<string, (target: TargetInfo) => void>();
  /** Asked for before the browser runs. */
  private readonly permissions: PermissionRule[] = [];
  private serverPort = 0;
  /**
   * Set when the start begins, not when it is done; whoever needs the browser awaits it.
   */
  private process: Promise<BrowserProcess> | null = null;
  private unlock: (() => void) | null = null;
  private isQuitting = false;

  constructor(private readonly options: ShellOptions) {
    super();
    this.isHeadless = isHeadless();
    this.server = new PageServer(options.log);
    this.dialogs = new Dialogs(this, options);
    this.downloads = new Downloads(path.join(options.dataFolder, "downloads"), (frameId) => this.ownerOfFrame(frameId));
  }

  async lockInstance(argv: string[], cwd: string): Promise<boolean> {
    // The lock's socket usually lies in this folder and cannot be made without it.
    fs.mkdirSync(this.options.dataFolder, { recursive: true });
    this.unlock = await lockInstance(this.options.dataFolder, argv, cwd, (otherArgv, otherCwd) => {
      if (!this.isQuitting) this.emit("second-instance", otherArgv, otherCwd);
      // False makes the other start ask again until this instance has let go of the lock.
      return !this.isQuitting;
    });
    return this.unlock !== null;
  }

  async start(): Promise<void> {
    this.serverPort = await this.server.start();
  }

  handleScheme(scheme: string, handler: SchemeHandler): void {
    this.server.handle(scheme, handler);
  }

  /** From now on other starts wait for the end. The windows stay until the promise resolves. */
  async quit(settled?: Promise<unknown>): Promise<void> {
    // Set first, so that the browser's exit below is not reported as an unexpected "exit".
    this.isQuitting = true;
    await settled;
    await (await this.process)?.quit();
    this.server.stop();
    // Last, because the next instance uses the same profile folder as soon as it has the lock.
    this.unlock?.();
  }

  async openWindow(options: WindowOptions): Promise<BrowserWindow> {
    const token = randomBytes(16).toString("hex");
    const scheme = options.address.slice(0, options.address.indexOf(":"));
    const { title, background, size } = options;
    const waitingPage = this.server.addWaitingPage(scheme, token, { title, background });
    // Registered before the browser hears of the page, or its report could come while nobody waits
    // for it.
    const target = new Promise<TargetInfo>((resolve) => this.expected.set(token, resolve));

    // The browser starts together with the first window, which saves the time of opening one by itself.
    const isFirst = this.process === null;
    // Nothing is awaited since the check above, so of two calls at the same time only one starts
    // the browser.
    this.process ??= this.startBrowser(this.isHeadless ? null : waitingPage);
    const browserProcess = await this.process;
    const browser = browserProcess.devTools.browser;
    // Without a screen the browser starts with no page, so even the first window is created here.
    if (this.isHeadless) await browser.send("Target.createTarget", { url: waitingPage, ...size, newWindow: true });
    else if (!isFirst) browserProcess.openAppWindow(waitingPage);

    const { targetId } = await target;
    const { sessionId } = await browser.send("Target.attachToTarget", { targetId, flatten: true });
    const page = { targetId, browser, session: browserProcess.devTools.session(sessionId) };
    const window = new BrowserWindow(options, page, this.server, this.isHeadless, this.options.log);
    // Entered before it is prepared: handleTarget would close a page at a foreign address that
    // belongs to no known window.
    this.windows.set(targetId, window);
    await window.prepare();
    return window;
  }

  async setPermission(scheme: string, permission: Permission, allowed: boolean): Promise<void> {
    const rule = { scheme, permission, allowed };
    // A rule that comes while the browser starts waits for it; only those from before go to the
    // list, which startBrowser applies.
    if (this.process) await applyPermission(await this.process, rule);
    else this.permissions.push(rule);
  }

  async avoidFullDisk(): Promise<void> {
    const browserProcess = await this.process;
    if (browserProcess) await this.downloads.avoidFullDisk(browserProcess.devTools.browser);
  }

  showMessageBox(options: MessageBoxOptions): Promise<number> {
    return this.dialogs.showMessageBox(options);
  }

  showOpenDialog(options: { over: ShellWindow; extensions: string[] }): Promise<string | null> {
    return this.dialogs.showOpenDialog(options);
  }

  showSaveDialog(options: SaveDialogOptions): Promise<string | null> {
    return this.dialogs.showSaveDialog(options);
  }

  private async startBrowser(firstPage: string | null): Promise<BrowserProcess> {
    const program = findBrowser();
    if (!program) throw new BrowserError(null, "No browser found");
    const { dataFolder, graphicsAcceleration } = this.options;
    const started = await BrowserProcess.start(
      {
        program,
        profileFolder: path.join(dataFolder, "profile"),
        serverPort: this.serverPort,
        headless: this.isHeadless,
        graphicsAcceleration,
        debugPort: process.env.PQ_DEBUG_PORT,
      },
      firstPage,
    );
    started.onExit(() => {
      // No window outlives the browser, whichever way it ended.
      for (const window of this.windows.values()) window.handleClosed();
      if (!this.isQuitting) this.emit("exit");
    });
    const { browser } = started.devTools;
    browser.on("Target.targetCreated", ({ targetInfo }) => this.handleTarget(targetInfo));
    // A page may be reported before it has its final address, so changes are looked at too.
    browser.on("Target.targetInfoChanged", ({ targetInfo }) => this.handleTarget(targetInfo));
    browser.on("Target.targetDestroyed", ({ targetId }) => {
      this.windows.get(targetId)?.handleClosed();
      this.windows.delete(targetId);
    });
    // The listeners above have to be in place by now: turning discovery on also reports the pages
    // that are already open, such as the first waiting page.
    const [{ product }] = await Promise.all([
      browser.send("Browser.getVersion"),
      this.downloads.watch(browser),
      ...this.permissions.map((row) => applyPermission(started, row)),
      browser.send("Target.setDiscoverTargets", { discover: true, filter: [{ type: "page" }] }),
    ]);
    this.description = product;
    return started;
  }

  /** New pages are either a window that was asked for, or one that a page or the browser opened past the bridge. */
  private handleTarget(target: TargetInfo): void {
    const token = /\/\.wait\?(\w+)$/.exec(target.url)?.[1];
    const resolve = token && this.expected.get(token);
    if (resolve) {
      // A later report of the same waiting page finds no entry, and is left alone below because it
      // still has a token.
      this.expected.delete(token);
      resolve(target);
    } else if (target.url.startsWith(`http://${hostOfScheme(this.options.plainScheme)}/`)) {
      // A page has asked for it, and keeps its handle.
    } else if (!token && !this.windows.has(target.targetId) && !/^(|about:.*|devtools:.*)$/.test(target.url)) {
      // Creation and each change of address are reported separately; the window shall hear of the
      // page once.
      if (this.refused.has(target.targetId)) return;
      this.refused.add(target.targetId);
      // While the browser is still starting, this waits until it is done.
      this.process?.then(({ devTools }) => devTools.browser.send("Target.closeTarget", { targetId: target.targetId }));
      // The browser's own pages are closed without a word; other addresses go to the window that
      // opened them.
      if (!target.url.startsWith("chrome:")) this.ownerOfFrame(target.openerId ?? "")?.onWindowOpen(target.url);
    }
  }

  /** The window of a page; for frames inside pages, and pages without opener, the one that had the focus last. */
  private ownerOfFrame(frameId: string): BrowserWindow | null {
    // Sorts a copy, latest focus first. The map's keys are target ids, which are also the ids of
    // the pages' main frames, so a frame inside a page is not found there.
    const byFocus = [...this.windows.values()].sort((a, b) => b.lastFocus - a.lastFocus);
    return this.windows.get(frameId) ?? byFocus[0] ?? null;
  }
}

async function applyPermission(
  { devTools }: BrowserProcess,
  { scheme, permission, allowed }: PermissionRule,
): Promise<void> {
  // The pages come from the local server, so the origin is the http host that stands for the
  // scheme.
  await devTools.browser.send("Browser.setPermission", {
    permission: { name: PERMISSION_NAMES[permission] },
    setting: allowed ? "granted" : "denied",
    origin: `http://${hostOfScheme(scheme)}`,
  });
}

export function isHeadless(): boolean {
  const { PQ_HEADLESS, DISPLAY, WAYLAND_DISPLAY } = process.env;
  // Any text in PQ_HEADLESS counts, even "0". An empty DISPLAY is as good as none.
  return Boolean(PQ_HEADLESS) || (process.platform === "linux" && !DISPLAY && !WAYLAND_DISPLAY);
}
