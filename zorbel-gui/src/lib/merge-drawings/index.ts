import type { AssetLike, Costume } from "#runtime/model/records.ts";
import { completeDrawing, getSvgSize, loadDrawingLetters, loadSvgImage } from "#runtime/svg/index.ts";
import { readPicture } from "#runtime/util/png.ts";
import { type Bitmap, isSameBitmap, mergeBitmaps } from "./bitmap.ts";
import { type Drawing, mergeDrawings } from "./vector.ts";

export type Version = ({ isVector: true } & Drawing) | ({ isVector: false } & Bitmap);

/** Pixels that bitmaps have for a unit of the stage. Those of old projects have one. */
export const RESOLUTION = 2;

/** What a costume looked like with one of its files. */
export async function readVersion(
  asset: AssetLike,
  place: Pick<Costume, "rotationCenterX" | "rotationCenterY" | "bitmapResolution">,
): Promise<Version | null> {
  const { rotationCenterX: centreX, rotationCenterY: centreY, bitmapResolution } = place;
  if (asset.dataFormat === "svg") return { isVector: true, text: asset.decodeText(), centreX, centreY };
  if (typeof createImageBitmap === "undefined") return null;
  const scale = RESOLUTION / (bitmapResolution || RESOLUTION);
  const image = await readPicture(new Blob([asset.data as Uint8Array<ArrayBuffer>]), scale);
  return { isVector: false, image, centreX: centreX * scale, centreY: centreY * scale };
}

export function isSameVersion(one: Version, other: Version): boolean {
  if (!one.isVector || !other.isVector) return !one.isVector && !other.isVector && isSameBitmap(one, other);
  return one.text === other.text && one.centreX === other.centreX && one.centreY === other.centreY;
}

/** What a version looks like as a bitmap. Shapes have the same pixels in each, however far it reaches around them. */
async function asBitmap(version: Version): Promise<Bitmap> {
  if (!version.isVector) return version;
  const { text } = version;
  await loadDrawingLetters(text);
  const drawing = await loadSvgImage(completeDrawing(text) ?? "");
  const [width, height] = getSvgSize(text).map((side) => side * RESOLUTION) as [number, number];
  const [x, y] = [version.centreX * RESOLUTION, version.centreY * RESOLUTION];
  const [centreX, centreY] = [Math.ceil(x), Math.ceil(y)];
  const [left, top] = [centreX - x, centreY - y];
  const canvas = new OffscreenCanvas(Math.ceil(left + width) || 1, Math.ceil(top + height) || 1);
  const context = canvas.getContext("2d")!;
  context.drawImage(drawing, left, top, width, height);
  return { image: context.getImageData(0, 0, canvas.width, canvas.height), centreX, centreY };
}

/**
 * Puts together what two people have drawn in the same costume at the same time. When one of them has made a bitmap of it, it
 * is one, with the strokes of both. Nothing when that is not possible: then the later version counts.
 */
export async function mergeVersions(
  base: Version | null,
  theirs: Version | null,
  mine: Version | null,
): Promise<Version | null> {
  if (!base || !theirs || !mine) return null;
  if (theirs.isVector && mine.isVector) {
    const merged = mergeDrawings(base.isVector ? base : { ...mine, text: "" }, theirs, mine);
    return merged && { isVector: true, ...merged };
  }
  const bitmaps = await Promise.all([asBitmap(base), asBitmap(theirs), asBitmap(mine)]).catch(() => null);
  return bitmaps && { isVector: false, ...mergeBitmaps(...bitmaps) };
}
