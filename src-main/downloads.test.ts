import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { receiveDownload } from "./downloads.ts";
import type { AppWindow } from "./windows/app-window.ts";

test("a file that cannot be written is offered again, until it has a place or the user gives it up", async () => {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "downloads-"));
  const file = path.join(folder, "finished");
  // Its parent folder is never created, so writing there fails and the user is asked again.
  const gone = path.join(folder, "gone", "film.webm");
  const kept = path.join(folder, "film.webm");
  const receive = (...places: (string | null)[]) => {
    // Written anew for each call, since a saved or cancelled download removes it.
    fs.writeFileSync(file, "film");
    const window = { downloadSaveDialog: async () => places.shift(), showWriteError: vi.fn(async () => {}) };
    const download = { url: "", fileName: "film.webm", finished: Promise.resolve(file) };
    const outcome = receiveDownload(window as unknown as AppWindow, download);
    return outcome.then((result) => [result, window.showWriteError.mock.calls.length]);
  };
  expect(await receive(gone, kept)).toEqual(["saved", 1]);
  expect(fs.readFileSync(kept, "utf8")).toBe("film");
  // The one error comes from the unwritable place; giving up is not reported as another.
  expect(await receive(gone, null)).toEqual(["cancelled", 1]);
  // A cancelled download is removed without being awaited, so the folder is polled until only the
  // saved film remains.
  await vi.waitFor(() => expect(fs.readdirSync(folder)).toEqual(["film.webm"]));
  fs.rmSync(folder, { recursive: true });
});
