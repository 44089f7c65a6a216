/*
 * Times the way of 100 MB of random bytes from the editor's page into a file, against Node writing
 * as many bytes to the same folder. The page and this process each make their bytes before timing
 * starts. The answered save dialog yields a file id, and each round opens a new write stream with
 * it. The folder goes only after the application has stopped.
 */
import { randomBytes } from "node:crypto";
import fs from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import type { EditorHost, WriteStream } from "#bridge/types.ts";
import { startApp } from "../e2e/driver.ts";
import { compare } from "./run.ts";

declare const pqHost: EditorHost;
const SIZE = 100 * 1024 * 1024;

/** Handing 100 MB from the page to a file, against writing them to the same disk. */
export default async function run(): Promise<void> {
  const folder = await fs.mkdtemp(path.join(os.tmpdir(), "kelvra-bench-"));
  const app = await startApp();
  try {
    const page = await app.window("pq-editor://./editor");
    // Left unawaited on purpose: the promise waits for the dialog, and saveTo has to supply the
    // path first.
    const choice = page.evaluate(() => pqHost.showSaveFilePicker("big.zb3"));
    await app.saveTo(path.join(folder, "big.zb3"));
    const { id } = (await choice)!;
    await page.evaluate((size) => {
      const bytes = new Uint8Array(size);
      // getRandomValues throws above 65,536 bytes a call, so 1,600 slices fill the array in place.
      for (let start = 0; start < size; start += 65536) crypto.getRandomValues(bytes.subarray(start, start + 65536));
      Object.assign(window, { bytes });
    }, SIZE);
    const bytes = randomBytes(SIZE);
    await compare("saving 100 MB", {
      ours: () =>
        page.evaluate(async (file) => {
          const stream = (await pqHost.startWriteStream(file)) as WriteStream;
          await stream.write((window as unknown as { bytes: Uint8Array }).bytes);
          await stream.close();
        }, id),
      // The old file stays until the new one is whole: both need room, in memory too.
      reference: async () => {
        const handle = await fs.open(path.join(folder, "new reference"), "w");
        await handle.writeFile(bytes);
        // Counts the flush to disk into the reference's time, before the rename puts the file in
        // place.
        await handle.sync();
        await handle.close();
        await fs.rename(path.join(folder, "new reference"), path.join(folder, "reference"));
      },
      goal: 3,
      rounds: 9,
    });
  } finally {
    await app.stop();
    await fs.rm(folder, { recursive: true });
  }
}
