/*
 * Packs a PNG picture into an icon file for macOS. The file is a row of blocks, one for each size,
 * inside an outer block of the same form, so one function builds both. Sizes above that of the
 * picture are left out.
 */
import { joinPieces } from "#runtime/serialise/index.ts";

const types: readonly [type: string, size: number][] = [
  ["ic04", 16],
  ["ic07", 128],
  ["ic08", 256],
  ["ic09", 512],
  ["ic10", 1024],
  ["ic11", 32],
  ["ic12", 64],
  ["ic13", 256],
  ["ic14", 512],
];

const entry = (type: string, ...content: Uint8Array[]): Uint8Array => {
  const header = new Uint8Array(8);
  header.set(new TextEncoder().encode(type));
  const entry = joinPieces([header, ...content]);
  // The length is big-endian and counts the header: 100 bytes of content give 108.
  new DataView(entry.buffer).setUint32(4, entry.length);
  return entry;
};

/** The picture in another size. Null where nothing can draw. */
async function scaler(png: Uint8Array): Promise<((size: number) => Promise<Uint8Array>) | null> {
  if (typeof OffscreenCanvas !== "function") return null;
  const image = await createImageBitmap(new Blob([png as Uint8Array<ArrayBuffer>], { type: "image/png" })).catch(() => {
    throw new Error("Could not load image: the icon is no picture");
  });
  return async (size) => {
    const canvas = new OffscreenCanvas(size, size);
    const context = canvas.getContext("2d");
    if (!context) throw new Error("cannot get canvas rendering context");
    context.imageSmoothingQuality = "high";
    context.drawImage(image, 0, 0, size, size);
    const blob = await canvas.convertToBlob({ type: "image/png" }).catch(() => {
      throw new Error("Could not read <canvas> as blob");
    });
    return new Uint8Array(await blob.arrayBuffer());
  };
}

/** An icon file of macOS with the picture in all sizes that it is large enough for. */
export async function pngToIcns(png: Uint8Array): Promise<Uint8Array> {
  // Every PNG file begins with its size.
  const view = new DataView(png.buffer, png.byteOffset, png.byteLength);
  // Too short a file counts as 0 by 0, which leaves only size 16 to try.
  const [width, height] = png.length > 24 ? [view.getUint32(16), view.getUint32(20)] : [0, 0];
  const scale = await scaler(png);
  const entries: Uint8Array[] = [];
  for (const [type, size] of types) {
    // A picture of 300 by 300 gets the entries up to 256; 512 and 1024 are skipped.
    if (size !== 16 && (width < size || height < size)) continue;
    // An exact match goes in unchanged and needs no canvas; without one, the other sizes are
    // missing.
    if (width === size && height === size) entries.push(entry(type, png));
    else if (scale) entries.push(entry(type, await scale(size)));
  }
  return entry("icns", ...entries);
}
