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

/**
 * Asks for a place at once and moves the finished file there. Where it cannot be written, the user chooses another place:
 * what he has recorded or built may be nowhere else. Nothing stays behind when he cancels.
 */
async function receive(window: AppWindow, download: Download): Promise<DownloadOutcome> {
  for (;;) {
    const place = await window.downloadSaveDialog(download.fileName);
    if (place === null) {
      download.finished.then(remove).catch(() => {});
      return "cancelled";
    }
    const file = await download.finished.catch(async (error) => {
      await window.showWriteError(error);
      throw error;
    });
    try {
      await copy(file, place);
      await remove(file);
      return "saved";
    } catch (error) {
      await window.showWriteError(error);
    }
  }
}

const remove = (file: string) => fs.promises.rm(file, { force: true });

/** The data folder may lie on another disk, so the file cannot be renamed. */
async function copy(file: string, place: string): Promise<void> {
  const stream = await openWriteStream(place);
  try {
    for await (const part of fs.createReadStream(file, { highWaterMark: 1024 * 1024 })) await stream.write(part);
    await stream.close();
  } finally {
    await stream.abort();
  }
}
