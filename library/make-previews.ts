import fs from "node:fs";
import path from "node:path";
import { chromium } from "playwright-core";
import type { CataloguePreviews } from "#gui/lib/libraries/catalogue-types.ts";
import type { Assets } from "./assets.ts";

/** The room for a picture on a card, in pixels of the page. */
const ROOM = { width: 144, height: 100 };
/** Pixels of a sheet for one of the page: good on dense displays too, and soon unpacked. */
const DENSITY = 1.5;
/** Some ten pictures. The browser unpacks a whole sheet at once, and that has to fit between two frames. */
const SHEET_WIDTH = 1200;
const GAP = 2;
/** A thin white edge. Nobody sees it on a light card, and on a dark one it shows where black things end. */
const HALO = "drop-shadow(0 0 1px #fff) drop-shadow(0 0 1px #fffc)";

/** Small copies of all pictures, side by side on a few sheets: a page of single drawings takes much longer to show. */
export async function makePreviews(md5exts: readonly string[], assets: Assets, output: string): Promise<void> {
  const browser = await chromium.launch({
    executablePath: process.env.PQ_BROWSER ?? "/usr/bin/chromium",
    args: ["--no-sandbox"],
  });
  try {
    const page = await browser.newPage();
    const pictures = md5exts.map((md5ext) => ({
      assetId: path.parse(md5ext).name,
      url: `data:image/svg+xml;base64,${assets.read(md5ext).toString("base64")}`,
    }));
    const order = { density: DENSITY, gap: GAP, halo: HALO, pictures, room: ROOM, sheetWidth: SHEET_WIDTH };
    const sheets = await page.evaluate(drawSheets, order);
    fs.rmSync(output, { recursive: true, force: true });
    fs.mkdirSync(output, { recursive: true });
    const previews: CataloguePreviews = { density: DENSITY, places: {} };
    for (const [index, { image, places }] of sheets.entries()) {
      fs.writeFileSync(path.join(output, `${index}.webp`), image, "base64");
      for (const { assetId, x, width, height } of places) previews.places[assetId] = [index, x, width, height];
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
  halo: string;
  pictures: { assetId: string; url: string }[];
  room: typeof ROOM;
  sheetWidth: number;
}

interface Place {
  assetId: string;
  picture: HTMLImageElement;
  x: number;
  width: number;
  height: number;
}

/** Runs in the page, so it knows nothing of this file. */
async function drawSheets({ density, gap, halo, pictures, room, sheetWidth }: Order) {
  const rows: Place[][] = [];
  let x = Number.POSITIVE_INFINITY;
  for (const { assetId, url } of pictures) {
    const picture = new Image();
    picture.src = url;
    await picture.decode();
    const scale = density * Math.min(1, room.width / picture.width, room.height / picture.height);
    const [width, height] = [Math.round(picture.width * scale), Math.round(picture.height * scale)];
    if (x + width > sheetWidth) {
      rows.push([]);
      x = 0;
    }
    rows.at(-1)!.push({ assetId, picture, x, width, height });
    x += width + gap;
  }
  const draw = async (places: Place[]) => {
    const last = places.at(-1)!;
    const canvas = new OffscreenCanvas(last.x + last.width, Math.max(...places.map(({ height }) => height)));
    const context = canvas.getContext("2d")!;
    context.filter = halo;
    for (const { height, picture, width, x } of places) {
      context.save();
      context.beginPath();
      context.rect(x, 0, width, height);
      context.clip();
      context.drawImage(picture, x, 0, width, height);
      context.restore();
    }
    const image = await canvas.convertToBlob({ type: "image/webp", quality: 0.8 });
    const bytes = new Uint8Array(await image.arrayBuffer());
    return {
      image: btoa(bytes.reduce((text, byte) => text + String.fromCharCode(byte), "")),
      places: places.map(({ picture: _, ...place }) => place),
    };
  };
  return Promise.all(rows.map(draw));
}
