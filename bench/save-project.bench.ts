/*
 * Measures Ctrl+S in the application on a large generated project, against merely writing the same
 * bytes to disk. Each round adds a fresh recording, saves while the page is watched for pauses,
 * and then writes a copy of the file that the save has just produced. That order matters, since
 * the copy has to be as large as what was saved. The medians of the rounds are reported at the
 * end.
 */
import fs from "node:fs/promises";
import path from "node:path";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { md5 } from "#runtime/storage/md5.ts";
import { buildProject, drawingId } from "#runtime/testing/build.ts";
import { newFolder } from "../e2e/driver.ts";
import { openEditor } from "../e2e/editor.ts";
import { isPageTooBusy, longestPause, reportWait } from "./frames.ts";
import { makePicture, makeRecording, makeScript } from "./large-things.ts";
import { median, report } from "./run.ts";
import { timeSave, timeWriting } from "./save-times.ts";

const SPRITES = 20;
const ROUNDS = 7;
/** In milliseconds: a pause that people notice while they go on working. */
const NOTICED = 100;

/** 100 MB as large projects have them: mostly pictures, and a quarter sounds. With 20,000 commands. */
async function writeProject(file: string): Promise<void> {
  const drawing = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"/>');
  const sprites = Array.from({ length: SPRITES }, (_, i) => [`Sprite ${i}`, { scripts: [makeScript(1000)] }]);
  const text = JSON.stringify(buildProject(Object.fromEntries(sprites)));
  // Replaced in the text, so that the id changes wherever it occurs, in file names as well.
  const project = JSON.parse(text.replaceAll(drawingId, md5(drawing)));
  const files: [string, Uint8Array][] = [[`${md5(drawing)}.svg`, drawing]];
  // Names a file by the hash of its content, puts it on the list for the archive and returns the
  // record that the project refers to it with.
  const add = (data: Uint8Array, dataFormat: string) => {
    const assetId = md5(data);
    const md5ext = `${assetId}.${dataFormat}`;
    files.push([md5ext, data]);
    return { name: assetId, assetId, md5ext, dataFormat };
  };
  // The first target is the stage. Each of the 20 sprites gets five pictures and a sound, 120
  // files in all.
  for (const target of project.targets.slice(1)) {
    const pictures = Array.from({ length: 5 }, () => add(makePicture(480, 400), "png"));
    target.costumes = pictures.map((picture) => ({ ...picture, rotationCenterX: 240, rotationCenterY: 200 }));
    target.sounds = [add(makeRecording(15), "wav")];
  }
  // Encoded only now, since the loop above has still been changing `project`.
  const main: [string, Uint8Array] = ["project.json", new TextEncoder().encode(JSON.stringify(project))];
  await fs.writeFile(file, joinPieces(await packArchive([main, ...files])));
}

/** Saving a large project again and again while somebody works on it, in the real application. */
export default async function run(): Promise<void> {
  const file = path.join(newFolder(), "large.zb3");
  await writeProject(file);
  const { app, page } = await openEditor({ args: [file] });
  try {
    const saving: number[] = [];
    const writing: number[] = [];
    const pauses: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Something new each time, which nobody has packed yet.
      await page.evaluate(
        async (bytes) => {
          // The bytes come as base64 text, and `atob` gives one letter per byte, whose code is
          // that byte.
          const data = Uint8Array.from(atob(bytes), (letter) => letter.charCodeAt(0));
          // No id is given, so the last argument has one made from the data.
          const asset = vm.storage!.createAsset(vm.storage!.AssetType.Sound, "wav", data, null, true);
          const record = { name: "new", dataFormat: "wav", asset, assetId: asset.assetId, md5: `${asset.assetId}.wav` };
          await vm.addSound({ ...record, md5ext: record.md5 } as never);
        },
        Buffer.from(makeRecording(10)).toString("base64"),
      );
      // Pause and duration come from the same save.
      pauses.push(await longestPause(page, async () => saving.push(await timeSave(page, file))));
      // The copy lies in the folder of the project, so both writes meet the same disk.
      writing.push(await timeWriting(path.join(path.dirname(file), "copy"), await fs.readFile(file)));
    }
    const name = `Ctrl+S after a new recording, in a project of ${Math.round((await fs.stat(file)).size / 2 ** 20)} MB`;
    report(`${name}, against writing the file`, { ours: median(saving), reference: median(writing), goal: 3 });
    await reportWait(`${name}: pause of the page`, median(pauses), NOTICED, () => isPageTooBusy(page));
  } finally {
    await app.stop();
  }
}
