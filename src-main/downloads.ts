import fs from "node:fs";
import type { DownloadOutcome } from "#bridge/types.ts";
import { openWriteStream } from "./atomic-write.ts";
import type { Download } from "./shell/types.ts";
import type { AppWindow } from "./windows/app-window.ts";

const underWay = new Set<Promise<unknown>>();

/** Files may take longer to their places than their windows are open. */
export async function settleDownloads(): Promise<void> {
  await Promise.allSettled(underWay);
}

export function receiveDownload(window: AppWindow, download: Download): Promise<DownloadOutcome> {
  const received = receive(window, download).finally(() => underWay.delete(received));
  underWay.add(received);
  return received;
}

/** Asks for a place at once and moves the finished file there. Nothing stays behind when the user cancels. */
async function receive(window: AppWindow, download: Download): Promise<DownloadOutcome> {
  const place = await window.downloadSaveDialog(download.fileName);
  if (place === null) {
    download.finished.then((file) => fs.promises.rm(file, { force: true })).catch(() => {});
    return "cancelled";
  }
  try {
    const file = await download.finished;
    // The data folder may lie on another disk, so the file is copied, not renamed.
    const stream = await openWriteStream(place);
    try {
      for await (const part of fs.createReadStream(file, { highWaterMark: 1024 * 1024 })) await stream.write(part);
      await stream.close();
    } finally {
      await stream.abort();
      await fs.promises.rm(file, { force: true });
    }
    return "saved";
  } catch (error) {
    await window.showWriteError(error);
    throw error;
  }
}
