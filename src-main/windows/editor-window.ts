/*
 * Runs a window with the project editor and answers what its page asks of the system. The page
 * handles files by ids: a picker or the constructor registers a file with the window's
 * `WindowFiles`, and reads and writes then go through that. Exports and watched downloads are
 * promises kept in maps until the page or a download settles them, and unloading the page empties
 * both maps. Addresses the page opens are sorted by kind into other windows. Answers about
 * permissions are shared by all editor windows, unlike the rest of this state.
 */
import fs from "node:fs/promises";
import path from "node:path";
import type {
  Customisations,
  DownloadOutcome,
  EditorOperations,
  FileChoice,
  FileId,
  ProjectFile,
} from "#bridge/types.ts";
import { addresses } from "#distribution/product.ts";
import { receiveDownload } from "../downloads.ts";
import { setLocale, textsOf, translate } from "../l10n/index.ts";
import { ruleForAsset } from "../library-files.ts";
import { logger } from "../logger.ts";
import { isListening } from "../loopback.ts";
import { fileOfPath, type OpenedFile, parseOpenedFile, ReadError, shippedGalleryFile } from "../opened-files.ts";
import { dataFolder } from "../paths.ts";
import { isPathRefused } from "../save-guard.ts";
import { secrets } from "../secrets.ts";
import { settings } from "../settings.ts";
import type { Download, PageRequest, Permission, RequestRule, Shell } from "../shell/types.ts";
import { type ForeignFileWish, WindowFiles } from "../window-files.ts";
import { explainWriteError, isDiskFull } from "../write-problems.ts";
import { AboutWindow } from "./about-window.ts";
import { AddonsWindow } from "./addons-window.ts";
import { AppWindow, answers } from "./app-window.ts";
import { DataPreviewWindow } from "./data-preview-window.ts";
import { DesktopSettingsWindow } from "./desktop-settings-window.ts";
import { ExtensionDocumentationWindow } from "./extension-documentation-window.ts";
import { FileAccessWindow } from "./file-access-window.ts";
import { PackagerWindow } from "./packager-window.ts";
import { PrivacyWindow } from "./privacy-window.ts";
import { SecurityPromptWindow } from "./security-prompt-window.ts";

const PROJECT_ENDINGS = ["zb", "zb2", "zb3"];

/** Pages keep tokens of git servers here, and keys for the agent. Other secrets are none of theirs. */
const isOwnSecret = (name: unknown): boolean => /^(git:|agent\b)/.test(String(name));

export class EditorWindow extends AppWindow {
  /**
   * The callback lets the file store ask the user in this window when a file on disk was changed
   * by someone else.
   */
  private readonly files = new WindowFiles((name) => this.askAboutForeign(name));
  /**
   * Exports the page has been asked for, by request number. An entry leaves when the page answers
   * or unloads.
   */
  private readonly exports = new Map<number, { resolve(project: ProjectFile): void; reject(error: Error): void }>();
  private lastExport = 0;
  /** By their addresses. */
  private readonly watchedDownloads = new Map<
    string,
    { resolve(outcome: DownloadOutcome): void; reject(error: unknown): void }
  >();
  protected override readonly readsForeignAnswers = true;

  /** `file` is what the window shows; a reload of the page opens it again. */
  constructor(
    private file: OpenedFile | null,
    { fullscreen = false } = {},
  ) {
    super({ kind: "editor", address: "pq-editor://./editor", size: { width: 1280, height: 800 }, fullscreen });
    // The page gets only the id from `getInitialFile`, so the file must be registered before the
    // page asks to read it.
    if (file) this.files.add(file);
  }

  override bridgeValues() {
    return {
      isInitiallyFullScreen: this.options.fullscreen === true,
      collaborationServer: process.env.PQ_COLLABORATION_SERVER || addresses.collaborationServer,
    };
  }

  protected operations() {
    return answers<EditorOperations>({
      getInitialFile: () => this.file?.id ?? null,
      getFile: (id) => this.readFile(id),
      openedFile: (id) => this.setFile(id),
      // Values from the page are compared with true, so anything that is not a boolean counts as
      // false.
      setProjectChanged: (flag) => this.shellWindow.setEdited(flag === true),
      setStageFullScreen: (flag) => this.followStage(flag === true),
      showOpenFilePicker: () => this.pickFile(),
      showSaveFilePicker: (suggestedName) => this.pickPlace(String(suggestedName)),
      // Changes the application's language first, then hands the page the texts of that same
      // locale.
      setLocale: (locale) => {
        setLocale(String(locale));
        return textsOf(String(locale));
      },
      openNewWindow: () => new EditorWindow(null).open(),
      openDesktopSettings: () => void AppWindow.showOnly(DesktopSettingsWindow, () => new DesktopSettingsWindow()),
      openPrivacy: () => void AppWindow.showOnly(PrivacyWindow, () => new PrivacyWindow()),
      openAbout: () => void AppWindow.showOnly(AboutWindow, () => new AboutWindow()),
      openAddonSettings: (search) => void AddonsWindow.show(typeof search === "string" ? search : null),
      openPackager: () => new PackagerWindow(() => this.exportProject()).open(),
      // Taking the entry out first means a request is answered once. An unknown or repeated number
      // finds nothing, and the optional calls then do nothing.
      projectExported: (request, project) => {
        const waiting = this.exports.get(request);
        this.exports.delete(request);
        // Copied, since the page's next bytes may take the place of these as soon as this has answered.
        if (project) waiting?.resolve({ ...project, data: new Uint8Array(project.data) });
        else waiting?.reject(new Error("The project could not be exported"));
      },
      getCustomisations: readCustomisations,
      // A name such as "git:host" passes, while "github" and "agents" do not. A refused write
      // answers false and a refused read answers null, without touching the store.
      putSecret: (name, secret) => isOwnSecret(name) && secrets.put(name, String(secret)),
      readSecret: (name) => (isOwnSecret(name) ? secrets.read(name) : null),
      isListening: (port) => isListening(Number(port)),
      // Stays pending until `handleDownload` has dealt with a download of exactly this address.
      nextDownload: (address) =>
        new Promise((resolve, reject) => this.watchedDownloads.set(String(address), { resolve, reject })),
      findStretches: (id, said) => this.files.findStretches(id, said),
      openWriteStream: (id) => this.explained(this.files.openStream(id)),
      writeParts: (stream, bytes, parts) => this.explained(this.files.write(stream, bytes, parts)),
      closeWriteStream: (stream) => this.explained(this.files.closeStream(stream)),
      abortWriteStream: (stream) => this.files.abortStream(stream),
      mediaRefused: (kind) => this.warnOfRefusedMedia(kind === "video" ? "video" : "audio"),
    });
  }

  // Files

  private async readFile(id: FileId) {
    // A denied read opens a window that explains it, but the error still goes on to the page,
    // which must learn that it has no file. Other errors only go on.
    try {
      return await this.files.read(id);
    } catch (error) {
      if (error instanceof ReadError && error.isDenied) {
        const { path: file } = error;
        void AppWindow.showOnly(FileAccessWindow, () => new FileAccessWindow(file));
      }
      throw error;
    }
  }

  /**
   * Remembers what the page now shows, so that a reload gets this file and not the one the window
   * began with. Only a file on disk is represented in the window; null or another type of file
   * clears that.
   */
  private setFile(id: FileId | null): void {
    this.file = id === null ? null : this.files.get(id);
    this.shellWindow.setRepresentedFile(this.file?.type === "file" ? this.file.path : null);
  }

  private async pickFile(): Promise<FileChoice | null> {
    const file = await this.shell.showOpenDialog({ over: this.shellWindow, extensions: PROJECT_ENDINGS });
    return file === null ? null : this.choice(file);
  }

  private async pickPlace(suggestedName: string): Promise<FileChoice | null> {
    const place = await this.shell.showSaveDialog({
      over: this.shellWindow,
      title: suggestedName,
      folder: settings.get("lastFolder"),
      fileName: suggestedName,
      fileType: { name: translate("file-dialog.project"), extension: "zb3" },
    });
    if (place === null) return null;
    // Checked before the folder is remembered and before the page gets an id, so a refused place
    // leaves no trace. To the page, a refusal looks the same as a cancelled dialog: both give
    // null.
    if (isPathRefused(place)) {
      await this.showError(translate("file-dialog.refused"));
      return null;
    }
    // The disk with the settings may be full, but the chosen one has room.
    await settings.set("lastFolder", path.dirname(place)).catch((error) => {
      logger.warn("SETTINGS", "The last folder was not kept", String(error));
    });
    return this.choice(place);
  }

  /**
   * The only way a picked path reaches the page: as an id it can use in later calls, and a name to
   * show.
   */
  private choice(file: string): FileChoice {
    const opened = fileOfPath(file);
    return { id: this.files.add(opened), name: opened.name };
  }

  /** Another window has saved to the file, or another program. */
  private async askAboutForeign(name: string): Promise<ForeignFileWish> {
    // In the order of the buttons below, since the dialog answers with an index: 0 cancels, 1
    // replaces, 2 saves elsewhere. Reordering one list without the other would turn a cancel into
    // an overwrite. An index outside the list counts as cancelled.
    const wishes = ["cancelled", "replace", "elsewhere"] as const;
    const choice = await this.shell.showMessageBox({
      over: this.shellWindow,
      kind: "warning",
      message: translate("file-changed.message").replace("{name}", () => name),
      detail: translate("file-changed.detail"),
      buttons: [
        translate("prompt.cancel"),
        translate("file-dialog.replace-button"),
        translate("file-changed.elsewhere"),
      ],
      defaultId: 2,
      cancelId: 0,
    });
    return wishes[choice] ?? "cancelled";
  }

  /**
   * Wraps a write that has already begun and passes its result through. If the disk is full, the
   * shell gets the chance to deal with that first; a failure there is ignored, so that the page
   * still gets the error of the write itself, in words for the user.
   */
  private async explained<Result>(writing: Promise<Result>): Promise<Result> {
    try {
      return await writing;
    } catch (error) {
      if (isDiskFull(error)) await this.shell.avoidFullDisk().catch(() => {});
      throw explainWriteError(error);
    }
  }

  /** The project as it is in the page now. Rejects when the page has gone. */
  exportProject(): Promise<ProjectFile> {
    // A window that is no longer listed has no page to answer, and the promise would wait for
    // ever.
    if (!AppWindow.list(EditorWindow).includes(this)) return Promise.reject(new Error("The window has closed"));
    return new Promise((resolve, reject) => {
      const request = ++this.lastExport;
      // The entry is made only if the message could be sent. It is made in the same turn as the
      // sending, so the answer cannot come in before it. Numbers begin at 1, as the counter is
      // raised before use.
      if (this.shellWindow.send("exportProject", request)) this.exports.set(request, { resolve, reject });
      else reject(new Error("The window shows no project"));
    });
  }

  /** What a page had begun ends with it. */
  protected override handleUnloaded(): void {
    // Rejecting comes before clearing, so that a packager window waiting for the project hears of
    // it instead of hanging.
    for (const { reject } of this.exports.values()) reject(new Error("The window has closed"));
    this.exports.clear();
    this.files.leavePage();
    this.watchedDownloads.clear();
  }

  protected override async handleDownload(download: Download): Promise<void> {
    // The page's question travels another way than the download and may arrive after it, but not after the dialog.
    const watched = () => this.watchedDownloads.get(download.url);
    try {
      const outcome = await receiveDownload(this, download);
      // Looked up only now, after the whole download, to find a question that came late. If the
      // page never asked, nothing is told.
      watched()?.resolve(outcome);
    } catch (error) {
      logger.error("DOWNLOAD", `${download.fileName} was not saved`, error);
      watched()?.reject(error);
    }
    // Done after success and failure alike, so a later download of the same address needs a
    // question of its own.
    this.watchedDownloads.delete(download.url);
  }

  override handleDrop(paths: string[]): void {
    for (const file of paths) {
      // The ending is compared without its dot and in lower case: "Game.ZB3" gives "zb3" and
      // opens, while a file without an ending gives "" and is passed over. Each match gets a
      // window of its own, and this one keeps its project.
      if (PROJECT_ENDINGS.includes(path.extname(file).slice(1).toLowerCase()))
        void new EditorWindow(fileOfPath(file)).open();
    }
  }

  // Page

  /** A window that was opened in full screen leaves it together with the stage. */
  private async followStage(isStageFullScreen: boolean): Promise<void> {
    // Windows that were not opened in full screen stay as they are when the stage shrinks.
    if (this.options.fullscreen && !isStageFullScreen) await this.shellWindow.setFullScreen(false);
  }

  override handleWindowOpen(url: string): void {
    const project = /^pq-editor:\/\/\.(?:[/?#]|$)/.test(url) ? new URL(url).searchParams.get("project_url") : null;
    const page = shippedGalleryFile(url);
    if (project !== null) this.openProject(project);
    else if (page?.endsWith(".html")) void ExtensionDocumentationWindow.showPage(page);
    else if (/^data:/i.test(url)) void DataPreviewWindow.showAddress(url);
    else super.handleWindowOpen(url);
  }

  /** A page may name projects on the web. Files of this machine are for the user alone to choose. */
  private openProject(address: string): void {
    // Both tests are needed: the first refuses what is no address at all, the second any scheme
    // but http and https, such as file:. The log keeps at most 200 characters, since the page
    // decides the length.
    if (URL.canParse(address) && /^https?:/i.test(address)) void new EditorWindow(parseOpenedFile(address, "/")).open();
    else logger.warn("WINDOW", "A page named a project that is not on the web", address.slice(0, 200));
  }

  override onBeforeRequest({ url }: PageRequest): Promise<RequestRule> {
    return ruleForAsset(url);
  }

  /** The page may read answers of any address, but never with cookies: that would need the page's exact origin here. */
  override onHeadersReceived(_request: PageRequest, headers: Record<string, string>): Record<string, string> {
    const { "access-control-allow-credentials": _credentials, ...rest } = headers;
    return { ...rest, "access-control-allow-origin": "*", "access-control-expose-headers": "*" };
  }

  // Permissions

  /** What pages of the editor's origin may do without a question, and what they never may. */
  static async setPermissions(shell: Shell): Promise<void> {
    // Reading the clipboard and notifications are left out on purpose of this list, as
    // `handlePermissionRequest` asks the user about those.
    const granted: Permission[] = ["microphone", "camera", "fonts", "persistent-storage", "write-clipboard"];
    for (const permission of granted) await shell.setPermission("pq-editor", permission, true);
    await shell.setPermission("pq-editor", "location", false);
  }

  /** Answers of the user, good for all windows until the application ends. */
  private static readonly decisions = new Map<Permission, Promise<boolean>>();

  override handlePermissionRequest(permission: Permission): Promise<boolean> {
    // Only these two are worth a question; a request for anything else is refused at once.
    if (permission !== "read-clipboard" && permission !== "notifications") return Promise.resolve(false);
    let decision = EditorWindow.decisions.get(permission);
    if (!decision) {
      // The promise is stored rather than its answer, so windows that ask at the same time share
      // one prompt. A no is kept as well, and closing the prompt counts as one.
      decision = new SecurityPromptWindow(permission, this).ask().then(async (allowed) => {
        await this.shell.setPermission("pq-editor", permission, allowed);
        // The page can read the clipboard only while its window has the focus.
        await this.shellWindow.focus();
        return allowed;
      });
      // A prompt that failed is forgotten, so the next request asks again. The caller still gets
      // the rejection, since `decision` itself is returned.
      decision.catch(() => EditorWindow.decisions.delete(permission));
      EditorWindow.decisions.set(permission, decision);
    }
    return decision;
  }

  private async warnOfRefusedMedia(kind: "audio" | "video"): Promise<void> {
    // macOS has help of its own for this, set apart by an empty line; other systems get the
    // description alone.
    const help = process.platform === "darwin" ? `\n\n${translate("permission.macos-help")}` : "";
    await this.shell.showMessageBox({
      over: this.shellWindow,
      kind: "warning",
      message: translate(`permission.${kind}-denied`),
      detail: translate(`permission.${kind}-denied-description`) + help,
      buttons: [translate("prompt.ok")],
    });
  }
}

/**
 * A file that is missing or cannot be read gives empty text, so the editor starts without
 * customisations instead of failing.
 */
async function readCustomisations(): Promise<Customisations> {
  const read = (name: string) => fs.readFile(path.join(dataFolder, name), "utf8").catch(() => "");
  return { script: await read("userscript.js"), style: await read("userstyle.css") };
}
