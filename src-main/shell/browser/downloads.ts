import fs from "node:fs";
import path from "node:path";
import type { Session } from "./devtools.ts";
import type { BrowserWindow } from "./window.ts";

interface Running {
  resolve(path: string): void;
  reject(error: Error): void;
}

/** The browser saves each download under a random name; the window that started it says what becomes of it. */
export class Downloads {
  private readonly running = new Map<string, Running>();

  constructor(
    private readonly folder: string,
    private readonly ownerOf: (frameId: string) => BrowserWindow | null,
  ) {}

  async watch(browser: Session): Promise<void> {
    // What an earlier run left unfinished.
    fs.rmSync(this.folder, { recursive: true, force: true });
    fs.mkdirSync(this.folder, { recursive: true });
    browser.on("Browser.downloadWillBegin", ({ guid, frameId, url, suggestedFilename }) => {
      const finished = new Promise<string>((resolve, reject) => this.running.set(guid, { resolve, reject }));
      finished.catch(() => {});
      this.ownerOf(frameId)?.onDownload({ url, fileName: suggestedFilename, finished });
    });
    browser.on("Browser.downloadProgress", ({ guid, state }) => {
      const download = this.running.get(guid);
      if (!download || state === "inProgress") return;
      this.running.delete(guid);
      if (state === "completed") download.resolve(path.join(this.folder, guid));
      else download.reject(new Error("The download was interrupted"));
    });
    await browser.send("Browser.setDownloadBehavior", {
      behavior: "allowAndName",
      downloadPath: this.folder,
      eventsEnabled: true,
    });
  }
}
