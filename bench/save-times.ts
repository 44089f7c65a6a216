import fs from "node:fs/promises";
import type { Page } from "playwright-core";
import { time } from "./run.ts";

/** From Ctrl+S to the moment at which the new file stands in the place of the old one. */
export async function timeSave(page: Page, file: string): Promise<number> {
  const { ino } = await fs.stat(file);
  const taken = await time(async () => {
    await page.keyboard.press("Control+s");
    while ((await fs.stat(file)).ino === ino) await new Promise((done) => setTimeout(done, 2));
  });
  await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged);
  return taken;
}

/** The least that a save needs: the old file stays until the new one is whole. */
export const timeWriting = (file: string, bytes: Uint8Array): Promise<number> =>
  time(async () => {
    const handle = await fs.open(`${file} new`, "w");
    await handle.writeFile(bytes);
    await handle.sync();
    await handle.close();
    await fs.rename(`${file} new`, file);
  });
