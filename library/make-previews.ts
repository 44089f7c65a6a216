import fs from "node:fs";
import path from "node:path";
import { brotliDecompressSync } from "node:zlib";
import { chromium } from "playwright-core";
import type { CataloguePreviews } from "#gui/lib/libraries/catalogue-types.ts";
import type { Assets } from "./assets.ts";

/** The room for a picture on a card, in pixels of the page. */
const ROOM = { width: 144, height: 100 };
/** Pixels of a sheet for one of the page: sharp on dense displays too. */
const DENSITY = 2;
/** About fifty pictures, so that a few sheets fill a window. */
const SHEET = { width: 1600, height: 1000 };
const GAP = 2;

/**
 * Small copies of all pictures, many on a sheet. A browser takes as long for each single drawing as for a whole sheet,
 * and the libraries show hundreds.
 */
export async function makePreviews(md5exts: readonly string[], assets: Assets, output: string): Promise<void> {
  const browser = await chromium.launch({
    executablePath: process.env.PQ_BROWSER ?? "/usr/bin/chromium",
    args: ["--no-sandbox"],
  });
  try {
    const page = await browser.newPage();
    const pictures = md5exts.map((md5ext) => ({
      assetId: path.parse(md5ext).name,
      url: `data:image/svg+xml;base64,${brotliDecompressSync(assets.read(md5ext)).toString("base64")}`,
    }));
    const sheets = await page.evaluate(drawSheets, { density: DENSITY, gap: GAP, pictures, room: ROOM, sheet: SHEET });
    fs.rmSync(output, { recursive: true, force: true });
    fs.mkdirSync(output, { recursive: true });
    const previews: CataloguePreviews = { density: DENSITY, places: {} };
    for (const [index, { image, places }] of sheets.entries()) {
      fs.writeFileSync(path.join(output, `${index}.webp`), image, "base64");
      for (const { assetId, x, y, width, height } of places) previews.places[assetId] = [index, x, y, width, height];
    }
    fs.writeFileSync(path.join(output, "places.json"), `${JSON.stringify(previews).replaceAll("],", "],\n")}\n`);
    console.log(`${md5exts.length} previews on ${sheets.length} sheets`);
  } finally {
    await browser.close();
  }
}

interface Order {
  density: number;
  gap: number;
  pictures: { assetId: string; url: string }[];
  room: typeof ROOM;
  sheet: typeof SHEET;
}

interface Place {
  assetId: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Runs in the page, so it knows nothing of this file. */
async function drawSheets({ density, gap, pictures, room, sheet }: Order) {
  const sheets: { image: string; places: Place[] }[] = [];
  const canvas = new OffscreenCanvas(sheet.width, sheet.height);
  const context = canvas.getContext("2d")!;
  let places: Place[] = [];
  const finishSheet = async () => {
    const bytes = new Uint8Array(
      await (await canvas.convertToBlob({ type: "image/webp", quality: 0.8 })).arrayBuffer(),
    );
    sheets.push({ image: btoa(bytes.reduce((text, byte) => text + String.fromCharCode(byte), "")), places });
    context.clearRect(0, 0, sheet.width, sheet.height);
    places = [];
  };

  let [x, y, rowHeight] = [0, 0, 0];
  for (const { assetId, url } of pictures) {
    const picture = new Image();
    picture.src = url;
    await picture.decode();
    const scale = density * Math.min(1, room.width / picture.width, room.height / picture.height);
    const [width, height] = [Math.round(picture.width * scale), Math.round(picture.height * scale)];
    if (x + width > sheet.width) [x, y, rowHeight] = [0, y + rowHeight + gap, 0];
    if (y + height > sheet.height) {
      await finishSheet();
      [x, y, rowHeight] = [0, 0, 0];
    }
    context.drawImage(picture, x, y, width, height);
    places.push({ assetId, x, y, width, height });
    x += width + gap;
    rowHeight = Math.max(rowHeight, height);
  }
  await finishSheet();
  return sheets;
}
