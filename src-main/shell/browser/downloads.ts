import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Download } from "../types.ts";
import type { Session } from "./devtools.ts";
import type { BrowserWindow } from "./window.ts";

interface Running {
  folder: string;
  resolve(path: string): void;
  reject(error: Error): void;
}

/** The browser saves each download under a random name; the window that started it says what becomes of it. */
export class Downloads {
  private readonly running = new Map<string, Running>();

  constructor(
    private folder: string,
    private readonly ownerOf: (frameId: string) => BrowserWindow | null,
  ) {}

  async watch(browser: Session): Promise<void> {
    // What an earlier run left unfinished.
    fs.rmSync(this.folder, { recursive: true, force: true });
    fs.mkdirSync(this.folder, { recursive: true });
    browser.on("Browser.downloadWillBegin", ({ guid, frameId, url, suggestedFilename }) => {
      const { folder } = this;
      const finished = new Promise<string>((resolve, reject) => this.running.set(guid, { folder, resolve, reject }));
      finished.catch(() => {});
      this.ownerOf(frameId)?.onDownload({ ...nameIn(url, suggestedFilename), finished });
    });
    browser.on("Browser.downloadProgress", async ({ guid, state, totalBytes }) => {
      const download = this.running.get(guid);
      if (!download || state === "inProgress") return;
      this.running.delete(guid);
      if (state === "completed") return download.resolve(path.join(download.folder, guid));
      const isFull = roomIn(download.folder) < totalBytes + SPARE_ROOM;
      if (isFull && download.folder === this.folder) await this.moveToTemporary(browser);
      const error = new Error("The download was interrupted");
      download.reject(isFull ? Object.assign(error, { code: "ENOSPC" }) : error);
    });
    await this.tellFolder(browser);
  }

  private async tellFolder(browser: Session): Promise<void> {
    await browser.send("Browser.setDownloadBehavior", {
      behavior: "allowAndName",
      downloadPath: this.folder,
      eventsEnabled: true,
    });
  }

  /** A project that found its disk full is offered as a download next, which is to work at once. */
  async avoidFullDisk(browser: Session): Promise<void> {
    if (roomIn(this.folder) < LITTLE_ROOM) await this.moveToTemporary(browser);
  }

  /** The user may have chosen a disk with room, so the next try is to work where the system has room elsewhere. */
  private async moveToTemporary(browser: Session): Promise<void> {
    if (roomIn(os.tmpdir()) <= roomIn(this.folder)) return;
    const folder = fs.mkdtempSync(path.join(os.tmpdir(), "downloads-"));
    process.once("exit", () => fs.rmSync(folder, { recursive: true, force: true }));
    this.folder = folder;
    await this.tellFolder(browser);
  }
}

/** A page may say what its file is called behind the address: the browser changes some letters. */
function nameIn(address: string, suggested: string): Pick<Download, "url" | "fileName"> {
  const [url = "", name] = address.startsWith("blob:") ? address.split("#") : [address];
  try {
    return { url, fileName: (name && decodeURIComponent(name)) || suggested };
  } catch {
    return { url, fileName: suggested };
  }
}

/** In bytes. A disk counts as full a little earlier: what there was of the file is gone again. */
const SPARE_ROOM = 1 << 20;
/** Less than large projects take. */
const LITTLE_ROOM = 1 << 28;

function roomIn(folder: string): number {
  try {
    const { bavail, bsize } = fs.statfsSync(folder);
    return bavail * bsize;
  } catch {
    return 0;
  }
}
