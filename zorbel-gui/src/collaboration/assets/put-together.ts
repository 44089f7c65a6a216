import type { AssetLike, Costume } from "#runtime/model/records.ts";
import { assetTypeOf, splitFileName } from "#runtime/serialise/assets.ts";
import { encodePng } from "#runtime/util/png.ts";
import { mergeVersions, readVersion } from "../../lib/merge-drawings/index.ts";
import type { AssetContext } from "./context.ts";
import { readPlace } from "./items.ts";

/** A file for a costume, with its centre. */
export interface Picture {
  asset: AssetLike;
  place: Pick<Costume, "rotationCenterX" | "rotationCenterY" | "bitmapResolution">;
}

/** A file that a costume or sound had before. */
export async function findFormerFile({ vm }: AssetContext, name: string): Promise<AssetLike | null> {
  const { id, format } = splitFileName(name);
  return (await vm.storage?.load(assetTypeOf(format), id, format).catch(() => null)) ?? null;
}

/**
 * On the host: a picture comes in that was drawn on an older file, `md5`, than the costume has by now. The result holds the
 * strokes of both; it is nothing when they cannot be put together.
 */
export async function putTogether(
  context: AssetContext,
  costume: Costume,
  { md5, look }: { md5: string; look: string },
  { asset, place }: Picture,
): Promise<Picture | null> {
  const old = await findFormerFile(context, md5);
  if (!old || !costume.asset) return null;
  const last = await readVersion(costume.asset, costume);
  const merged = await mergeVersions(
    await readVersion(old, readPlace(look)),
    last,
    await readVersion(asset, { ...costume, ...place }),
  );
  if (!merged) return null;
  const { centreX: rotationCenterX, centreY: rotationCenterY } = merged;
  if (merged.isVector) {
    const place = { rotationCenterX, rotationCenterY, bitmapResolution: 1 };
    return { asset: await context.files.take("svg", merged.text), place };
  }
  const data = await encodePng(merged.image);
  return {
    asset: await context.files.take("png", data),
    place: { rotationCenterX, rotationCenterY, bitmapResolution: 2 },
  };
}
