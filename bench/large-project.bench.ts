import { randomFillSync } from "node:crypto";
import fs from "node:fs/promises";
import path from "node:path";
import { deflateSync } from "node:zlib";
import type { Page } from "playwright-core";
import { crc32 } from "#runtime/serialise/crc32.ts";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { md5 } from "#runtime/storage/md5.ts";
import { type Block, buildProject, drawingId, type Stack } from "#runtime/testing/build.ts";
import { newFolder } from "../e2e/driver.ts";
import { loadProject, openEditor } from "../e2e/editor.ts";
import { chooseSprites } from "./choose-sprite.ts";
import { isPageTooBusy, reportWait } from "./frames.ts";
import { median, report, time } from "./run.ts";

const COSTUMES = 300;
const SPRITES = 20;
/** In milliseconds: what people take as at once, as a pause that nobody sees, and as one that holds nobody up. */
const AT_ONCE = 100;
const UNSEEN = 50;
const SHORT = 200;

const flag: Block = ["event_whenflagclicked"];

/** Ten commands, three of them in a loop. */
const round = (): Stack => [
  ["motion_movesteps", { STEPS: 10 }],
  ["looks_say", { MESSAGE: "Hello!" }],
  [
    "control_repeat",
    {
      TIMES: 10,
      SUBSTACK: [
        ["motion_turnright", { DEGREES: 10 }],
        ["motion_changexby", { DX: ["operator_add", { NUM1: 10, NUM2: 10 }] }],
        ["looks_show"],
      ],
    },
  ],
  ["looks_hide"],
  ["motion_gotoxy", { X: 10, Y: 10 }],
  ["looks_sayforsecs", { MESSAGE: "Hello!", SECS: 10 }],
  ["motion_turnleft", { DEGREES: 10 }],
];
const script = (commands: number): Stack => [flag, ...Array.from({ length: commands / 10 }, round).flat()];

/** A picture of noise, which no packing makes smaller. */
function makePicture(): Uint8Array {
  const [width, height] = [240, 180];
  const rows = randomFillSync(Buffer.alloc((1 + 4 * width) * height));
  for (let y = 0; y < height; y++) rows[y * (1 + 4 * width)] = 0;
  const chunk = (type: string, content: Uint8Array): Buffer => {
    const body = Buffer.concat([Buffer.from(type), content]);
    const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    size.writeUInt32BE(content.length);
    sum.writeUInt32BE(crc32(body));
    return Buffer.concat([size, body, sum]);
  };
  const header = Buffer.from([0, 0, 0, width, 0, 0, 0, height, 8, 6, 0, 0, 0]);
  const start = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  return Buffer.concat([
    start,
    chunk("IHDR", header),
    chunk("IDAT", deflateSync(rows, { level: 1 })),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

/** A project of one sprite with many costumes, as a file. */
async function writeProject(file: string): Promise<Uint8Array> {
  const drawing = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"/>');
  const text = JSON.stringify(buildProject({ Film: { scripts: [script(10)] } })).replaceAll(drawingId, md5(drawing));
  const project = JSON.parse(text);
  const pictures = Array.from({ length: COSTUMES }, makePicture).map((data) => ({ id: md5(data), data }));
  const names = pictures.map(({ id }) => ({ name: id, assetId: id, md5ext: `${id}.png`, dataFormat: "png" }));
  project.targets[1].costumes = names.map((costume) => ({ ...costume, rotationCenterX: 120, rotationCenterY: 90 }));
  const files = pictures.map(({ id, data }): [string, Uint8Array] => [`${id}.png`, data]);
  const main: [string, Uint8Array] = ["project.json", new TextEncoder().encode(JSON.stringify(project))];
  const archive = joinPieces(await packArchive([main, [`${md5(drawing)}.svg`, drawing], ...files]));
  await fs.writeFile(file, archive);
  return archive;
}

/** The longest time for which the page is busy with one thing while something is done; 0 stands for less than 50 ms. */
async function longestPause(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const seen: number[] = [];
    const observer = new PerformanceObserver((list) => seen.push(...list.getEntries().map(({ duration }) => duration)));
    observer.observe({ entryTypes: ["longtask"] });
    Object.assign(window, { seen });
  });
  await act();
  await page.evaluate(() => new Promise((done) => setTimeout(done, 500)));
  return page.evaluate(() => Math.max(0, ...(window as unknown as { seen: number[] }).seen));
}

/** What people wait for in large projects, in the real application. */
export default async function run(): Promise<void> {
  const file = path.join(newFolder(), "film.zb3");
  const archive = await writeProject(file);
  const { app, page } = await openEditor({ args: [file] });
  const isBusy = () => isPageTooBusy(page);
  try {
    // Nothing is remembered yet from an earlier save.
    await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1]!.id, "Changed"));
    const { ino } = await fs.stat(file);
    const saving = await time(async () => {
      await page.keyboard.press("Control+s");
      while ((await fs.stat(file)).ino === ino) await new Promise((done) => setTimeout(done, 2));
    });
    const copy = path.join(newFolder(), "copy");
    const writing: number[] = [];
    for (let round = 0; round < 5; round++) {
      writing.push(
        await time(async () => {
          const handle = await fs.open(`${copy} new`, "w");
          await handle.writeFile(archive);
          await handle.sync();
          await handle.close();
          await fs.rename(`${copy} new`, copy);
        }),
      );
    }
    const size = `${Math.round(archive.length / 2 ** 20)} MB`;
    report(`the first Ctrl+S of a project of ${size}`, { ours: saving, reference: median(writing), goal: 3 });

    await page.evaluate(async () => Object.assign(window, { project: await vm.saveProjectZb3("arraybuffer") }));
    const times: number[] = [];
    const pauses: number[] = [];
    for (let round = 0; round < 5; round++) {
      const load = () =>
        page.evaluate(async () => {
          const start = performance.now();
          const shown = new Promise((resolve) => vm.runtime.once("WORKSPACE_SHOWN", resolve));
          await vm.loadProject((window as unknown as { project: ArrayBuffer }).project);
          await shown;
          await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
          return performance.now() - start;
        });
      pauses.push(await longestPause(page, async () => times.push(await load())));
    }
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

    const many = Array.from({ length: 430 }, () => script(10));
    const all = buildProject({ Large: { scripts: many } });
    const { blocks } = (all.targets as { blocks: Record<string, { topLevel: boolean }> }[])[1]!;
    const tops = Object.values(blocks).filter(({ topLevel }) => topLevel);
    for (const [i, block] of tops.entries()) Object.assign(block, { x: 420 * (i % 20), y: 460 * Math.floor(i / 20) });
    const pause = await longestPause(page, () => loadProject(page, all));
    await reportWait("opening 10,000 blocks in one sprite, longest pause", pause, SHORT, isBusy);

    const long = Array.from({ length: SPRITES }, (_, i) => [`sprite ${i}`, { scripts: [script(1000)] }]);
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
