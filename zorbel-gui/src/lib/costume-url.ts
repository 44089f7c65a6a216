import type { AssetLike } from "#runtime/model/records.ts";
import { inlineSvgFonts } from "#runtime/svg/index.ts";

/** Anything with a picture, such as a costume's asset. */
export type PictureAsset = Pick<AssetLike, "assetId" | "encodeDataURI"> &
  Partial<Pick<AssetLike, "dataFormat" | "decodeText">>;

let last = { assetId: "", url: "" };

/** An address that shows a costume as a plain image, with the fonts that it names. */
export function getCostumeUrl(asset: PictureAsset): string {
  if (asset.assetId !== last.assetId) last = { assetId: asset.assetId, url: encode(asset) };
  return last.url;
}

function encode(asset: PictureAsset): string {
  if (asset.dataFormat === "svg") {
    const text = asset.decodeText?.() ?? "";
    if (/font-family(?!="none")/.test(text)) {
      return `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(text))}`;
    }
  }
  return asset.encodeDataURI();
}
