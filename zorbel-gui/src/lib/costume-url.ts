import type { AssetLike } from "#runtime/model/records.ts";
import { inlineSvgFonts } from "#runtime/svg/index.ts";

let last = { assetId: "", url: "" };

/** An address that shows a costume as a plain image, with the fonts that it names. */
export function getCostumeUrl(asset: AssetLike): string {
  if (asset.assetId !== last.assetId) last = { assetId: asset.assetId, url: encode(asset) };
  return last.url;
}

function encode(asset: AssetLike): string {
  if (asset.dataFormat === "svg") {
    const text = asset.decodeText();
    if (/font-family(?!="none")/.test(text)) {
      return `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(text))}`;
    }
  }
  return asset.encodeDataURI();
}
