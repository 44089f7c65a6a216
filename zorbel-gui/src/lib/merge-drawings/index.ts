import type { AssetLike, Costume } from "#runtime/model/records.ts";
import { readPicture } from "#runtime/util/png.ts";
import { type Bitmap, mergeBitmaps } from "./bitmap.ts";
import { type Drawing, mergeDrawings } from "./vector.ts";

export type Version = ({ isVector: true } & Drawing) | ({ isVector: false } & Bitmap);

/** What a costume looked like with one of its files. */
export async function readVersion(
  asset: AssetLike,
  { rotationCenterX: centreX, rotationCenterY: centreY }: Pick<Costume, "rotationCenterX" | "rotationCenterY">,
): Promise<Version | null> {
  if (asset.dataFormat === "svg") return { isVector: true, text: asset.decodeText(), centreX, centreY };
  if (typeof createImageBitmap === "undefined") return null;
  const image = await readPicture(new Blob([asset.data as Uint8Array<ArrayBuffer>]));
  return { isVector: false, image, centreX, centreY };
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
