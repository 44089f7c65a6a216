/*
 * Times three waits in the editor itself: the first save of a project with many costumes, loading
 * that project, and choosing among sprites with long scripts. The project is written to disk once,
 * and its bytes are kept, so that saving can be held against merely writing them. For the loads
 * the page packs its own project and keeps the result on window, so no reload may come between
 * that step and the last load. The third part loads another project and so comes last, since the
 * costume timings read the sprite of the first one. Medians over several rounds are reported for
 * saving and loading.
 */
import fs from "node:fs/promises";
import path from "node:path";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { md5 } from "#runtime/storage/md5.ts";
import { buildProject, drawingId } from "#runtime/testing/build.ts";
import { newFolder } from "../e2e/driver.ts";
import { loadProject, openEditor, projectShown, spritesInPlace } from "../e2e/editor.ts";
import { chooseSprites } from "./choose-sprite.ts";
import { isPageTooBusy, longestPause, reportWait } from "./frames.ts";
import { makePicture, makeScript } from "./large-things.ts";
import { median, report } from "./run.ts";
import { timeSave, timeWriting } from "./save-times.ts";

const COSTUMES = 300;
const SPRITES = 20;
/** In milliseconds: what people take as at once, and as a pause that nobody sees. */
const AT_ONCE = 100;
const UNSEEN = 50;

/** A project of one sprite with many costumes, as a file. */
async function writeProject(file: string): Promise<Uint8Array> {
  const drawing = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"/>');
  // The built project names its drawing by a fixed id. Replacing that id in the text, rather than
  // in the parsed object, reaches each place it occurs, also inside longer strings, so that they
  // match the archive entry named after the real hash.
  const text = JSON.stringify(buildProject({ Film: { scripts: [makeScript(10)] } })).replaceAll(
    drawingId,
    md5(drawing),
  );
  const project = JSON.parse(text);
  // Each picture is new noise, so the hashes differ and the archive gets 300 entries instead of
  // one shared by all costumes. One picture has 172,980 bytes before packing, all of them about 52
  // million.
  const pictures = Array.from({ length: COSTUMES }, () => makePicture(240, 180)).map((data) => ({
    id: md5(data),
    data,
  }));
  const names = pictures.map(({ id }) => ({ name: id, assetId: id, md5ext: `${id}.png`, dataFormat: "png" }));
  // This replaces the costumes that Film was built with. The centre is half of 240 by 180.
  project.targets[1].costumes = names.map((costume) => ({ ...costume, rotationCenterX: 120, rotationCenterY: 90 }));
  const files = pictures.map(({ id, data }): [string, Uint8Array] => [`${id}.png`, data]);
  const main: [string, Uint8Array] = ["project.json", new TextEncoder().encode(JSON.stringify(project))];
  const archive = joinPieces(await packArchive([main, [`${md5(drawing)}.svg`, drawing], ...files]));
  await fs.writeFile(file, archive);
  return archive;
}

/** What people wait for in large projects, in the real application. */
export default async function run(): Promise<void> {
  const file = path.join(newFolder(), "film.zb3");
  const archive = await writeProject(file);
  const { app, page } = await openEditor({ args: [file] });
  const isBusy = () => isPageTooBusy(page);
  try {
    const copy = path.join(newFolder(), "copy");
    const saving: number[] = [];
    const writing: number[] = [];
    for (let round = 0; round < 7; round++) {
      // Nothing is remembered then from an earlier save.
      if (round > 0) await page.reload();
      await projectShown(page);
      await spritesInPlace(page);
      // The name is another one in each round, so the project differs from what the round before
      // saved.
      await page.evaluate((name) => vm.renameSprite(vm.runtime.targets[1]!.id, name), `Changed ${round}`);
      saving.push(await timeSave(page, file));
      // Writing is timed right after saving, so that both meet a similar load, and goes to a path
      // of its own so that the project's file stays as the editor saved it.
      writing.push(await timeWriting(copy, archive));
    }
    const size = `${Math.round(archive.length / 2 ** 20)} MB`;
    report(`the first Ctrl+S of a project of ${size}`, { ours: median(saving), reference: median(writing), goal: 3 });

    await page.evaluate(async () => Object.assign(window, { project: await vm.saveProjectZb3("arraybuffer") }));
    const times: number[] = [];
    const pauses: number[] = [];
    for (let round = 0; round < 5; round++) {
      // The listener is there before loading begins, as the event could otherwise come before
      // anyone waits for it. A frame's callback runs before that frame is painted, so the timeout
      // inside it lets the painting count too.
      const load = () =>
        page.evaluate(async () => {
          const start = performance.now();
          const shown = new Promise((resolve) => vm.runtime.once("WORKSPACE_SHOWN", resolve));
          await vm.loadProject((window as unknown as { project: ArrayBuffer }).project);
          await shown;
          await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
          return performance.now() - start;
        });
      // One load gives both numbers: its duration is pushed from inside, and the longest pause is
      // what the call returns.
      pauses.push(await longestPause(page, async () => times.push(await load())));
    }
    // The yardstick decodes the bytes of the costumes loaded last, all at once. The blobs are made
    // before the clock starts, so only decoding counts.
    const decoding = await page.evaluate(async () => {
      const pictures = vm.runtime.targets[1]!.getCostumes().map(({ asset }) => new Blob([asset!.data as BlobPart]));
      const start = performance.now();
      await Promise.all(pictures.map((picture) => createImageBitmap(picture)));
      return performance.now() - start;
    });
    const name = `loading ${COSTUMES} PNG costumes`;
    report(`${name} until they can be used, against decoding them`, {
      ours: median(times),
      reference: decoding,
      goal: 3,
    });
    await reportWait(`${name}, longest pause`, median(pauses), UNSEEN, isBusy);

    const long = Array.from({ length: SPRITES }, (_, i) => [`sprite ${i}`, { scripts: [makeScript(1000)] }]);
    await loadProject(page, buildProject(Object.fromEntries(long)));
    await reportWait(
      "choosing a sprite with a script of 1,000 commands",
      await chooseSprites(page, SPRITES),
      AT_ONCE,
      isBusy,
    );
  } finally {
    await app.stop();
  }
}
