/*
 * Measures what a commit costs and whether a history slows down saving. Two windows hold the same
 * small project, and only one of them gets a repository; the other is the reference for saves.
 * This is done first without music and then with 50 MB, and the commits of the second pass come on
 * top of those of the first.
 */
import fs from "node:fs";
import path from "node:path";
import type { Page } from "playwright-core";
import { buildProject } from "#runtime/testing/build.ts";
import { type App, newFolder } from "../e2e/driver.ts";
import { openEditor } from "../e2e/editor.ts";
import { compare, median, report, time } from "./run.ts";

const COMMITS = 100;
/**
 * Filled as soon as a window is open, so that `run` can stop the first one even if opening the
 * second fails.
 */
const apps: App[] = [];

/** A window whose project has a file. */
async function openProject(file: string): Promise<Page> {
  fs.writeFileSync(file, JSON.stringify(buildProject({ Pip: {} })));
  const { app, page } = await openEditor({ args: [file] });
  apps.push(app);
  return page;
}

async function addMusic(page: Page, megabytes: number): Promise<void> {
  await page.evaluate((count) => {
    const list: object[] = vm.runtime.targets[1].getSounds();
    // `end` is fixed beforehand because the list grows in the loop. Starting at its length
    // continues the numbering, so a second call makes new ids and a count of 0 adds nothing.
    for (let i = list.length, end = i + count; i < end; i++) {
      const data = new Uint8Array(1 << 20);
      // `getRandomValues` refuses more than 65536 bytes at once, so a megabyte takes 16 calls.
      for (let start = 0; start < data.length; start += 65536)
        crypto.getRandomValues(data.subarray(start, start + 65536));
      const assetId = String(i).padStart(32, "0");
      list.push({ name: `${i}`, assetId, md5ext: `${assetId}.mp3`, dataFormat: "mp3", asset: { assetId, data } });
    }
  }, megabytes);
}

async function save(page: Page): Promise<void> {
  // Raises the mark that the last line waits to see fall. Without a change that wait could end at
  // once.
  await page.evaluate(() => vm.runtime.emitProjectChanged());
  await page.keyboard.press("Control+s");
  await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged);
}

/**
 * The button can be used again when the window has finished its work, which makes it the sign for
 * that.
 */
const isReady = (page: Page) => page.getByRole("button", { name: "Refresh", disabled: false }).waitFor();

async function openGitWindow(page: Page): Promise<void> {
  await page.evaluate(() => AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "gitModal" }));
  const start = page.getByRole("button", { name: "Initialize", disabled: false });
  // `isVisible` does not wait, so one of the two buttons has to be there before it is asked.
  // "Initialize" is clicked in the first pass; later the repository exists.
  await start.or(page.getByRole("button", { name: "Refresh", disabled: false })).waitFor();
  if (await start.isVisible()) await start.click();
  await isReady(page);
}

/** Gives the time from the click to the moment at which the next one is possible. */
async function commit(page: Page, number: number): Promise<number> {
  // The number goes up with each commit, so the sprite is somewhere new and there is a change to
  // commit. This and the message stay out of the time.
  await page.evaluate((x) => vm.runtime.targets[1].setXY(x, 0), number);
  await page.getByPlaceholder("Commit message").fill(`Step ${number}`);
  return time(async () => {
    await page.getByRole("button", { name: "Commit", exact: true }).click();
    await isReady(page);
  });
}

/** Committing and saving in the real application, for a small project and a large one. */
export default async function run(): Promise<void> {
  const folder = newFolder();
  try {
    const plain = await openProject(path.join(folder, "plain.zb3"));
    const history = await openProject(path.join(folder, "history.zb3"));
    const compareSaves = (name: string, goal: number) =>
      compare(name, { ours: () => save(history), reference: () => save(plain), goal });
    let number = 0;
    for (const megabytes of [0, 50]) {
      for (const page of [plain, history]) await addMusic(page, megabytes);
      // Without music there would be nothing to tell the two windows apart by at this point.
      if (megabytes > 0)
        await compareSaves(`saving ${megabytes} MB of music that is in no commit yet, against none`, 1.2);
      await openGitWindow(history);
      const times: number[] = [];
      // Fifty for each size, so `number` is 50 after the first pass and 100 after the second.
      while (times.length < COMMITS / 2) times.push(await commit(history, ++number));
      report(`committing a change to a project with ${megabytes} MB of music, against two seconds`, {
        ours: median(times),
        reference: 2000,
        goal: 1,
      });
      await history.keyboard.press("Escape");
      // The file holds the music twice now, and no disk writes that as fast as once.
      await addMusic(plain, megabytes);
      await save(plain);
      const against = megabytes > 0 ? "as large a file without one" : "none";
      await compareSaves(
        `saving ${megabytes} MB of music with a history of ${number} commits, against ${against}`,
        1.3,
      );
    }
  } finally {
    for (const app of apps) await app.stop();
  }
}
