/*
 * Asks the user through message boxes, a save dialog and the browser's own file chooser. The first
 * two are pages from `dialogFolder`, served under their own scheme; `show` opens them in a window,
 * hands them their values and waits for an answer. The save dialog adds handlers with which its
 * page lists and creates folders and has its choice checked, and it opens a message box over
 * itself before a file is replaced. The open dialog needs no such window: it runs a script in the
 * asking page and then gets the path of the file through DevTools.
 */
import fs from "node:fs/promises";
import path from "node:path";
import type { MessageBoxOptions, SaveDialogOptions, ShellOptions, ShellWindow, Size } from "../types.ts";
import type { BrowserShell } from "./index.ts";
import { completeName, listFolder, safeFileName } from "./save-dialog.ts";
import type { BrowserWindow } from "./window.ts";

const SCHEME = "pq-dialog";
/**
 * Scripts load only from the scheme itself; inline code is allowed for styles alone.
 */
const POLICY = "default-src 'self'; style-src 'self' 'unsafe-inline'";
const TYPES: Record<string, string> = {
  html: "text/html; charset=utf-8",
  css: "text/css",
  js: "text/javascript",
  svg: "image/svg+xml",
};

interface Box<Answer> {
  page: string;
  size: Size;
  /** The window becomes as high as its content. */
  fits?: boolean;
  over: ShellWindow | null | undefined;
  /** What the page shows. */
  box: object;
  title?: string;
  /** Answer when the box is closed without one. */
  cancelled: Answer;
  /**
   * Runs before the page is shown, to add the handlers it will call. Through `answer` a handler
   * can end the box without the page.
   */
  prepare?(window: BrowserWindow, answer: (value: Answer) => void): void;
}

/** Boxes in small windows of the shell's own scheme, out of reach of page scripts. */
export class Dialogs {
  constructor(
    private readonly shell: BrowserShell,
    private readonly options: ShellOptions,
  ) {
    shell.handleScheme(SCHEME, async ({ url }) => {
      const name = /^pq-dialog:\/\/\.\/([a-z]+(\.[a-z]+)?)$/.exec(url)?.[1] ?? "";
      const file = name.includes(".") ? name : `${name}.html`;
      const body = await fs.readFile(path.join(options.dialogFolder, file)).catch(() => null);
      if (!body) return { status: 404 };
      const type = TYPES[path.extname(file).slice(1)] ?? "application/octet-stream";
      return { status: 200, headers: { "content-type": type, "content-security-policy": POLICY }, body };
    });
  }

  async showMessageBox(options: MessageBoxOptions): Promise<number> {
    // With a single button, closing the box counts as pressing it. Otherwise, without a
    // `cancelId`, closing gives -1, which is the index of no button.
    const { over, buttons, defaultId = 0, cancelId = buttons.length === 1 ? 0 : -1 } = options;
    const { kind, message, detail } = options;
    const box = { kind, message, detail, buttons, defaultId, cancelId };
    return this.show({
      page: "message",
      size: { width: 440, height: 170 },
      fits: true,
      over,
      box,
      cancelled: cancelId,
    });
  }

  /** The browser's own file chooser, opened by the asking page; DevTools tells where the chosen file lies. */
  async showOpenDialog({ over, extensions }: { over: ShellWindow; extensions: string[] }): Promise<string | null> {
    const { session, targetId } = (over as BrowserWindow).page;
    // In a world of its own, page scripts cannot see the field.
    const world = await session.send("Page.createIsolatedWorld", { frameId: targetId, worldName: "pq-open-dialog" });
    // The endings `png` and `jpg` become `.png,.jpg`, quoted here as they go into the script below
    // as a literal.
    const accept = JSON.stringify(extensions.map((extension) => `.${extension}`).join());
    // Browsers open a file chooser only on a user's gesture, which `userGesture` supplies. The
    // call lasts until a file is chosen or the chooser is cancelled.
    const { result } = await session.send("Runtime.evaluate", {
      contextId: world.executionContextId,
      userGesture: true,
      awaitPromise: true,
      expression: `new Promise((resolve) => {
        const field = Object.assign(document.createElement("input"), { type: "file", accept: ${accept} });
        field.onchange = () => resolve(field.files[0] ?? null);
        field.oncancel = () => resolve(null);
        field.click();
      })`,
    });
    const { objectId } = result;
    // A chosen file comes back as a reference with an id; the null of a cancelled chooser has
    // none.
    if (!objectId) return null;
    const { path: file } = await session.send("DOM.getFileInfo", { objectId });
    // The page would keep it until it is loaded anew.
    await session.send("Runtime.releaseObject", { objectId });
    return file || null;
  }

  async showSaveDialog(options: SaveDialogOptions): Promise<string | null> {
    const { over, folder, fileName, fileType = null } = options;
    const translate = (id: string) => this.options.translate(`file-dialog.${id}`);
    const ids = ["name", "save", "new-folder", "folder-name", "create", "empty", "unreadable"];
    const texts = Object.fromEntries(ids.map((id) => [id, translate(id)]));
    texts.cancel = this.options.translate("prompt.cancel");
    const box = { folder, fileName: safeFileName(fileName), fileType, texts };
    // Without a file type, the ending of the proposed name counts: `list.csv` gives `csv`.
    const extension = fileType?.extension ?? path.extname(box.fileName).slice(1);
    const size = { width: 600, height: 460 };
    const prepare = (window: BrowserWindow, answer: (file: string) => void) => {
      window.handle("listFolder", (wanted: string) => listFolder(wanted, fileType));
      window.handle("createFolder", async (parent: string, name: string) => {
        const created = path.join(parent, safeFileName(name.trim()));
        // A folder that is there already is as good as a new one.
        await fs.mkdir(created, { recursive: true });
        return created;
      });
      // Gives the page a folder to open, a problem to show, or null when it has nothing to do. A
      // valid choice ends the box from here, through `answer`.
      window.handle("choose", async (parent: string, name: string) => {
        // An absolute path typed as the name takes the place of `parent`, and `../x` leads out of
        // it.
        const file = completeName(path.resolve(parent, name.trim()), extension);
        const stat = await fs.stat(file).catch(() => null);
        // What exists under the completed name goes first; only when there is nothing is the name
        // as typed tried as a folder.
        const asFolder = stat ?? (await fs.stat(path.resolve(parent, name.trim())).catch(() => null));
        if (asFolder?.isDirectory()) return { folder: path.resolve(parent, name.trim()) };
        // A typed path can lead into a folder that does not exist. It is reported, not created.
        const holder = await fs.stat(path.dirname(file)).catch(() => null);
        if (!holder?.isDirectory()) return { problem: translate("unreadable") };
        // The question opens over the save dialog, and a refusal leaves that open for another
        // name.
        if (!stat || (await this.mayReplace(window, file))) answer(file);
        return null;
      });
    };
    return this.show<string | null>({ page: "save", size, over, box, title: options.title, cancelled: null, prepare });
  }

  private async mayReplace(over: ShellWindow, file: string): Promise<boolean> {
    const translate = (id: string) => this.options.translate(id);
    const choice = await this.showMessageBox({
      over,
      kind: "warning",
      message: translate("file-dialog.replace").replace("{name}", path.basename(file)),
      detail: translate("file-dialog.replace-detail"),
      buttons: [translate("prompt.cancel"), translate("file-dialog.replace-button")],
      defaultId: 1,
      cancelId: 0,
    });
    // Cancel is button 0, and closing the box gives 0 as well, so only the second button permits
    // replacing.
    return choice === 1;
  }

  /** Opens a box over its window and gives its answer; closing either of them cancels. */
  private async show<Answer>({
    page,
    size,
    fits = false,
    over,
    box,
    title,
    cancelled,
    prepare,
  }: Box<Answer>): Promise<Answer> {
    const window = await this.shell.openWindow({
      address: `${SCHEME}://./${page}`,
      bridge: this.options.dialogBridge,
      values: { box: { ...box, direction: this.options.translate("direction") }, fits },
      size,
      background: "Canvas",
      title: title ?? this.options.appName,
      fixedTitle: true,
      over,
    });
    const parent = over as BrowserWindow | null | undefined;
    const raise = () => void window.focus().catch(() => {});
    const close = () => void window.close();
    // Makes the box act as a modal one: whenever its parent gets the focus, the box takes it back.
    parent?.on("focus", raise);
    // Closing the box this way raises its own `closed`, which gives the cancelled answer.
    parent?.on("closed", close);
    try {
      return await new Promise<Answer>((resolve) => {
        // This and the handlers stand before the page is shown, so that no answer comes too early.
        // The first answer counts: the `closed` that follows an answer resolves the promise again,
        // without effect.
        window.on("closed", () => resolve(cancelled));
        window.handle("answer", (value: Answer) => resolve(value));
        prepare?.(window, resolve);
        void window.showPage();
      });
    } finally {
      // The parent can outlive the box; left in place, these listeners would go on acting on a
      // closed window.
      parent?.off("focus", raise);
      parent?.off("closed", close);
      // Needed after an answer, which by itself leaves the window open. The caller gets the answer
      // only when this is done.
      await window.close();
    }
  }
}
