import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Handlers } from "#bridge/types.ts";
import { APP_NAME } from "#distribution/product.ts";
import { receiveDownload } from "../downloads.ts";
import { openExternal } from "../external.ts";
import { translate } from "../l10n/index.ts";
import { logger } from "../logger.ts";
import { bridgeFolder } from "../paths.ts";
import type { Download, PageRequest, Permission, RequestRule, Shell, ShellWindow, Size } from "../shell/types.ts";
import { explainWriteError } from "../write-problems.ts";

export interface AppWindowOptions {
  /** Window kind: name of its bridge script. */
  kind: string;
  address: string;
  size: Size;
  title?: string;
  fixedTitle?: boolean;
  background?: string;
  fullscreen?: boolean;
  opener?: AppWindow | null;
}

/** The page colour of the system's colour scheme. */
const SYSTEM_BACKGROUND = "Canvas";

/** Any class of windows, those with a private constructor too. */
type WindowClass<Window extends AppWindow> = Function & { prototype: Window };

/** Base of all windows. What it does is the rule for every window that says nothing else. */
export abstract class AppWindow {
  private static readonly all = new Set<AppWindow>();
  private static shell: Shell;

  static setShell(shell: Shell): void {
    AppWindow.shell = shell;
  }

  static list<Window extends AppWindow>(type: WindowClass<Window>): Window[] {
    return [...AppWindow.all].filter((window) => window instanceof type) as Window[];
  }

  /** Brings the one window of its class forward, opening it first if there is none. */
  static async showOnly<Window extends AppWindow>(type: WindowClass<Window>, create: () => Window): Promise<Window> {
    const existing = AppWindow.list(type)[0];
    if (existing) {
      await existing.show();
      return existing;
    }
    const window = create();
    await window.open();
    return window;
  }

  /** Asks every window in turn. False as soon as the user stays in one. */
  static async closeAll(): Promise<boolean> {
    for (const window of [...AppWindow.all]) {
      if (!(await window.close())) return false;
    }
    return true;
  }

  /** Called when the last window has closed. */
  static onLastClosed: () => void = () => {};

  protected shellWindow!: ShellWindow;
  private opening: Promise<void> | null = null;

  constructor(protected readonly options: AppWindowOptions) {
    AppWindow.all.add(this);
  }

  protected get shell(): Shell {
    return AppWindow.shell;
  }

  /** Answers to the calls of the window's bridge script; it has no others. */
  protected abstract operations(): Partial<Record<string, (...args: never[]) => unknown>>;

  open(): Promise<void> {
    this.opening ??= this.create().catch((error) => {
      this.forget();
      throw error;
    });
    return this.opening;
  }

  private async create(): Promise<void> {
    const {
      kind,
      address,
      size,
      title = APP_NAME,
      fixedTitle,
      background = SYSTEM_BACKGROUND,
      fullscreen,
      opener,
    } = this.options;
    const window = await this.shell.openWindow({
      address,
      bridge: fs.readFileSync(path.join(bridgeFolder, `${kind}.js`), "utf8"),
      values: this.bridgeValues(),
      size,
      background,
      title,
      fixedTitle,
      fullscreen,
      over: opener?.shellWindow,
    });
    this.shellWindow = window;
    window.on("closed", () => {
      this.forget();
      this.handleClosed();
    });
    window.on("unloaded", () => this.handleUnloaded());
    for (const [name, handler] of Object.entries(this.operations())) window.handle(name, handler!);
    window.onWindowOpen = (url) => this.handleWindowOpen(url);
    window.onNavigate = (url) => this.handleNavigation(url);
    window.onPermission = (permission) => this.handlePermissionRequest(permission);
    window.onRequest = (request) => this.onBeforeRequest(request);
    window.onRequestHeaders = (request, headers) => this.onBeforeSendHeaders(request, headers);
    if (this.readsForeignAnswers) window.onResponse = (request, headers) => this.onHeadersReceived(request, headers);
    window.onDownload = (download) => void this.handleDownload(download);
    window.onLeave = () => this.handleLeave();
    window.onDrop = (paths) => this.handleDrop(paths);
    await window.showPage();
  }

  private forget(): void {
    if (AppWindow.all.delete(this) && AppWindow.all.size === 0) AppWindow.onLastClosed();
  }

  async show(): Promise<void> {
    await this.open();
    await this.shellWindow.focus();
  }

  async reload(): Promise<void> {
    await this.shellWindow.reload();
  }

  /** False when the user stays. */
  async close(): Promise<boolean> {
    await this.opening;
    return this.shellWindow.requestClose();
  }

  /** Constants that the page has before its first render. */
  bridgeValues(): Record<string, unknown> {
    return {};
  }

  /** No page window is opened: web and mail addresses go to the system, the rest is dropped. */
  handleWindowOpen(url: string): void {
    if (!openExternal(url)) logger.info("WINDOW", "An address was not opened", url.slice(0, 200));
  }

  /** Links that open in the same window never lose the page: other addresses go to `handleWindowOpen`. */
  handleNavigation(url: string): boolean {
    const origin = /^[^:]+:\/\/\.(?=\/|$)/.exec(this.options.address)?.[0];
    return origin !== undefined && (url === origin || url.startsWith(`${origin}/`));
  }

  handlePermissionRequest(_permission: Permission): Promise<boolean> {
    return Promise.resolve(false);
  }

  onBeforeRequest(_request: PageRequest): RequestRule | Promise<RequestRule> {
    return {};
  }

  onBeforeSendHeaders(_request: PageRequest, headers: Record<string, string>): Record<string, string> {
    return headers;
  }

  /** Answers pass untouched, and faster, where no window class changes them. */
  protected readonly readsForeignAnswers: boolean = false;

  onHeadersReceived(_request: PageRequest, headers: Record<string, string>): Record<string, string> {
    return headers;
  }

  async downloadSaveDialog(fileName: string): Promise<string | null> {
    const extension = path.extname(fileName).slice(1).toLowerCase();
    const id = `files.${extension}`;
    const name = extension ? translate(id) : id;
    return this.shell.showSaveDialog({
      over: this.shellWindow,
      title: fileName,
      folder: path.join(os.homedir(), "Downloads"),
      fileName,
      fileType: name === id ? null : { name, extension },
    });
  }

  protected async handleDownload(download: Download): Promise<void> {
    await receiveDownload(this, download).catch((error) => logger.error("DOWNLOAD", "A download failed", error));
  }

  async showError(message: string, detail?: string): Promise<void> {
    const buttons = [translate("prompt.ok")];
    await this.shell.showMessageBox({ over: this.shellWindow, kind: "error", message, detail, buttons });
  }

  async showWriteError(error: unknown): Promise<void> {
    await this.showError(translate("file-dialog.write-failed"), (explainWriteError(error) as Error).message);
  }

  /** Asked when the page objects to being closed, reloaded or left. */
  async handleLeave(): Promise<boolean> {
    const choice = await this.shell.showMessageBox({
      over: this.shellWindow,
      kind: "question",
      message: translate("unload.message"),
      detail: translate("unload.detail"),
      buttons: [translate("unload.stay"), translate("unload.leave")],
      defaultId: 0,
      cancelId: 0,
    });
    return choice === 1;
  }

  /** Files dropped where the page takes none. */
  handleDrop(_paths: string[]): void {}

  /** The page has gone: the window closed, or it loads a page again. */
  protected handleUnloaded(): void {}

  protected handleClosed(): void {}
}

/** Lets the type check compare a window's answers with what its bridge script may call. */
export function answers<Operations>(handlers: Handlers<Operations>): Record<string, (...args: never[]) => unknown> {
  return handlers as Record<string, (...args: never[]) => unknown>;
}
