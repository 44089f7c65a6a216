/*
 * Feeds made-up browser events to Downloads through a DevTools session whose send is replaced, so
 * no browser runs. One test follows the file name that reaches the window, the other the folder
 * that is used once a disk has no room. The folders are real ones below the system's temporary
 * folder.
 */
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { PassThrough } from "node:stream";
import { expect, test, vi } from "vitest";
import type { Download } from "../types.ts";
import { DevTools } from "./devtools.ts";
import { Downloads } from "./downloads.ts";
import type { BrowserWindow } from "./window.ts";

test("a file keeps the letters of its name that the browser would change", async () => {
  const { browser } = new DevTools(new PassThrough(), new PassThrough());
  vi.spyOn(browser, "send").mockResolvedValue(undefined as never);
  const onDownload = vi.fn();
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "names-"));
  await new Downloads(folder, () => ({ onDownload }) as unknown as BrowserWindow).watch(browser);
  // The first address splits at "#" into "blob:1" and "%E2%80%8C%23.png"; its %23 turns into "#"
  // only on decoding. A missing name, or a lone "%" that cannot be decoded, falls back to the
  // suggested one.
  for (const url of ["blob:1#%E2%80%8C%23.png", "blob:1", "blob:1#%", "https://example.com/a#b"]) {
    browser.emit("Browser.downloadWillBegin", { guid: url, url, suggestedFilename: "_.png" });
  }
  expect(onDownload.mock.calls.map(([{ url, fileName }]) => [url, fileName])).toEqual([
    ["blob:1", "\u200c#.png"],
    ["blob:1", "_.png"],
    ["blob:1", "_.png"],
    ["https://example.com/a#b", "_.png"],
  ]);
});

test("a download that finds the disk full says so, and the next one goes where there is room", async () => {
  const full = path.join(fs.mkdtempSync(path.join(os.tmpdir(), "full-")), "downloads");
  // Every other folder has 1e6 * 4096 bytes, about 4 GB, so the move to the temporary folder goes
  // ahead.
  vi.spyOn(fs, "statfsSync").mockImplementation(
    (folder) => ({ bavail: folder === full ? 0 : 1e6, bsize: 4096 }) as never,
  );
  const { browser } = new DevTools(new PassThrough(), new PassThrough());
  const send = vi.spyOn(browser, "send").mockResolvedValue(undefined as never);
  const begun: Download[] = [];
  const owner = { onDownload: (download: Download) => void begun.push(download) };
  await new Downloads(full, () => owner as BrowserWindow).watch(browser);

  for (const [guid, state] of [
    ["one", "canceled"],
    ["two", "completed"],
  ]) {
    browser.emit("Browser.downloadWillBegin", { guid, url: "blob:1", suggestedFilename: "a.zb3" });
    browser.emit("Browser.downloadProgress", { guid, state, totalBytes: 5000 });
    // The rejection comes only after the move, so "two" begins in the new folder.
    await begun.at(-1)!.finished.catch(() => {});
  }
  await expect(begun[0]!.finished).rejects.toMatchObject({ code: "ENOSPC" });
  const { downloadPath } = send.mock.lastCall![1] as { downloadPath: string };
  expect(await begun[1]!.finished).toBe(path.join(downloadPath, "two"));
  expect(path.dirname(downloadPath)).toBe(os.tmpdir());
});
