import type { AssetLike, Costume } from "#runtime/model/records.ts";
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

/**
 * Puts together what two people have drawn in the same costume at the same time. Nothing when that is not possible, as after
 * one of them has made a bitmap of it: then the later version counts.
 */
export function mergeVersions(base: Version | null, theirs: Version | null, mine: Version | null): Version | null {
  if (!base || !theirs || !mine) return null;
  if (theirs.isVector && mine.isVector) {
    const merged = mergeDrawings(base.isVector ? base : { ...mine, text: "" }, theirs, mine);
    return merged && { isVector: true, ...merged };
  }
  if (base.isVector || theirs.isVector || mine.isVector) return null;
  return { isVector: false, ...mergeBitmaps(base, theirs, mine) };
}
