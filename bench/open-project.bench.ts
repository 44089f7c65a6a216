/*
 * Measures how long a large media project with a history takes to open, how long the page stands
 * still meanwhile, and the same pause for a sprite with thousands of blocks. The file is prepared
 * first: it is written directly, then opened in one run of the application, which adds the history
 * and saves it. That run is stopped, and the measurements use a second one that was started
 * without a file. The blocks are loaded before the file, and the check for the opened project
 * tells the two apart by the sprite's name.
 */
import fs from "node:fs/promises";
import path from "node:path";
import type { Page } from "playwright-core";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { md5 } from "#runtime/storage/md5.ts";
import { buildProject, drawingId } from "#runtime/testing/build.ts";
import { newFolder } from "../e2e/driver.ts";
import { loadProject, openEditor } from "../e2e/editor.ts";
import { isPageTooBusy, longestPause, reportWait } from "./frames.ts";
import { makeMusic, makePicture, makeRecording, makeScript } from "./large-things.ts";
import { time } from "./run.ts";

/** In milliseconds. */
const PATIENCE = 5000;
const SHORT = 200;
const AT_ONCE = 100;

/** 215 MB of pictures, recordings and music. */
async function writeProject(file: string): Promise<void> {
  const drawing = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"/>');
  const files = new Map<string, Uint8Array>([[`${md5(drawing)}.svg`, drawing]]);
  // Stores the bytes under their hash and returns the record that the project keeps of them, with
  // the fields that only pictures or only sounds need.
  const add = (data: Uint8Array, dataFormat: string, more: object) => {
    const assetId = md5(data);
    files.set(`${assetId}.${dataFormat}`, data);
    return { name: assetId, assetId, md5ext: `${assetId}.${dataFormat}`, dataFormat, ...more };
  };
  const project = JSON.parse(JSON.stringify(buildProject({ Film: {} })).replaceAll(drawingId, md5(drawing)));
  // The first target is skipped. The two lists are the project's own, so pushing to them changes
  // the project that is written below.
  const [, { costumes, sounds }] = project.targets;
  const place = { rotationCenterX: 240, rotationCenterY: 180, bitmapResolution: 2 };
  // The pictures come to about 48 million bytes, the recordings to 74 and the music to 104,
  // together some 215 times 2 ** 20.
  for (let i = 0; i < 70; i++) costumes.push(add(makePicture(480, 360), "png", place));
  for (let i = 0; i < 35; i++) sounds.push(add(makeRecording(24), "wav", { rate: 44100, sampleCount: 44100 * 24 }));
  for (let i = 0; i < 25; i++) sounds.push(add(makeMusic(260), "mp3", { rate: 44100, sampleCount: 44100 * 260 }));
  const text = new TextEncoder().encode(JSON.stringify(project));
  await fs.writeFile(file, joinPieces(await packArchive([["project.json", text], ...files])));
}

/** Begins a history, which holds the project once more, and saves it with the project. */
async function addHistory(file: string): Promise<void> {
  const { app, page } = await openEditor({ args: [file] });
  try {
    await page.evaluate(() => AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "gitModal" }));
    await page.getByRole("button", { name: "Initialize", disabled: false }).click();
    // An enabled Refresh button is taken as the sign that the history has been made; saving before
    // that could leave it out of the file.
    await page.getByRole("button", { name: "Refresh", disabled: false }).waitFor({ timeout: 60_000 });
    await page.keyboard.press("Escape");
    await page.keyboard.press("Control+s");
    // The change mark goes away when the project is saved. Stopping the application earlier could
    // cut the save short.
    await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged, null, { timeout: 60_000 });
  } finally {
    await app.stop();
  }
}

/**
 * The state alone is not enough, as it can already hold for the project that was open before. The
 * name is what shows that the new one is there: the blocks are in a sprite called Large, the
 * file's sprite is Film.
 */
const untilShown = (page: Page) =>
  page.waitForFunction(() => {
    const { modals, projectState } = AppStateStore.getState().zorbelGui;
    const isOpen = projectState.loadingState === "SHOWING_WITHOUT_ID" && !modals.loadingProject;
    return isOpen && vm.runtime.targets[1]?.getName() === "Film";
  });

/** Opening large projects in an application that has just been started. */
export default async function run(): Promise<void> {
  const folder = newFolder();
  const file = path.join(folder, "film.zb3");
  await writeProject(file);
  await addHistory(file);
  // Copied only now, when the history is in the file, so that the time belongs to the size that is
  // opened. It is printed beside the result as a measure of the disk and sets no goal.
  const copying = await time(() => fs.copyFile(file, path.join(folder, "copy")));
  const { app, page } = await openEditor();
  const isBusy = () => isPageTooBusy(page);
  try {
    // A script has a hat, ten commands, one sum and eleven typed values, 23 in all. 430 of them
    // make 9,890, which the report rounds to 10,000.
    const many = buildProject({ Large: { scripts: Array.from({ length: 430 }, () => makeScript(10)) } });
    const { blocks } = (many.targets as { blocks: Record<string, { topLevel: boolean }> }[])[1]!;
    const tops = Object.values(blocks).filter(({ topLevel }) => topLevel);
    // Lays the scripts out in rows of twenty: number 25 goes to x = 420 * 5 = 2100 and y = 460.
    // The places are written into the project itself, before it is loaded.
    for (const [i, block] of tops.entries()) Object.assign(block, { x: 420 * (i % 20), y: 460 * Math.floor(i / 20) });
    const blocksPause = await longestPause(page, () => loadProject(page, many));
    await reportWait("opening 10,000 blocks in one sprite, longest pause", blocksPause, AT_ONCE, isBusy);

    let opening = 0;
    // The pause is measured over everything, the click on the menu included, while the clock for
    // opening starts once the menu has been clicked. That time is handed out through the variable,
    // as the call returns the pause.
    const pause = await longestPause(page, async () => {
      await page.getByText("File", { exact: true }).click();
      opening = await time(async () => {
        await app.openFrom(page, file, () => page.getByText("Load from your computer").click());
        await untilShown(page);
      });
    });
    const name = `opening a project of ${Math.round((await fs.stat(file)).size / 2 ** 20)} MB with its history`;
    await reportWait(`${name}, which takes ${copying.toFixed(0)} ms to copy`, opening, PATIENCE, isBusy);
    await reportWait(`${name}, longest pause`, pause, SHORT, isBusy);
  } finally {
    await app.stop();
  }
}
