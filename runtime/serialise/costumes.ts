import type { BitmapAdapterLike, RuntimeHost } from "../model/host.ts";
import type { AssetLike, Costume } from "../model/records.ts";
import { AssetType, detectFormat } from "../storage/asset.ts";
import { convertFonts, convertTexts, getSvgOrigin, loadSvgString, serializeSvgToString } from "../svg/index.ts";
import { vmLog } from "../util/logger.ts";
import { splitFileName, takeAsset, toAsset } from "./assets.ts";
import { PictureBounds } from "./bounds.ts";
import { decodePicture } from "./decode-picture.ts";
import { Decoded } from "./decoded.ts";
import { imageSize } from "./image-size.ts";

/** The format that the bytes have; a PNG may be filed as JPEG. */
export const formatOf = (asset: AssetLike): string => detectFormat(asset.data) ?? asset.dataFormat;

/**
 * Fills a costume record: asset, names, size, and with a renderer its skin. `version` 2 stands for costumes of
 * second-generation projects. A missing asset gives a stand-in, while the record keeps its own names.
 */
export async function loadCostume(
  md5ext: string,
  costume: Costume,
  runtime: RuntimeHost,
  version?: number,
): Promise<Costume> {
  const { storage } = runtime;
  const assetType = splitFileName(md5ext).format === "svg" ? AssetType.ImageVector : AssetType.ImageBitmap;
  costume.asset = toAsset(costume.asset, assetType, md5ext);
  if (!storage && !costume.asset) return costume;
  const { id, format } = splitFileName(md5ext);
  Object.assign(costume, { assetId: id, dataFormat: format, md5: md5ext, md5ext });
  try {
    if (!costume.asset) {
      costume.asset = await storage!.load(assetType, id, format);
      if (!costume.asset) throw new Error(`${md5ext} is missing`);
      new PictureBounds().add(costume.name, costume.asset.data);
    }
    return await loadCostumeFromAsset(costume, runtime, version);
  } catch (error) {
    vmLog.error("Error loading costume: ", costume.name, error);
  }
  const standIn = storage?.getDefaultAsset(assetType);
  if (!standIn) {
    vmLog.error("No default assets found");
    return costume;
  }
  if (costume.asset) costume.undrawn = costume.asset;
  costume.asset = standIn;
  return showCostume(costume, runtime);
}

/** The same for a costume whose `asset` is there. Rejects when it cannot be drawn. */
export async function loadCostumeFromAsset(costume: Costume, runtime: RuntimeHost, version?: number): Promise<Costume> {
  if (version === 2 || costume.textLayerMD5) await modernise(costume, runtime);
  return showCostume(costume, runtime);
}

/** True while a stand-in is shown for an asset that could not be loaded. */
export const wearsStandIn = ({ asset, assetId }: { asset?: AssetLike | null; assetId: string }): boolean =>
  !asset || asset.assetId !== assetId;

/** The file of a costume or sound that goes into the project's. Null for a missing one. */
export const storedFile = (record: {
  asset?: AssetLike | null;
  assetId: string;
  undrawn?: AssetLike;
}): AssetLike | null => (wearsStandIn(record) ? record.undrawn : record.asset) ?? null;

const images = new Decoded<ImageBitmap>();

/** Makes the skin of a costume whose asset is there, and works out its size. */
export async function showCostume(costume: Costume, runtime: RuntimeHost): Promise<Costume> {
  const asset = costume.asset!;
  const { renderer } = runtime;
  const format = formatOf(asset);
  costume.size = imageSize(asset.data, format);
  costume.skinId = null;
  const isVector = format === "svg";
  costume.bitmapResolution = isVector ? 1 : costume.bitmapResolution || 2;
  const resolution = costume.bitmapResolution;
  const hasCentre = Number.isFinite(costume.rotationCenterX) && Number.isFinite(costume.rotationCenterY);
  const centre: [number, number] | undefined =
    hasCentre && !wearsStandIn(costume)
      ? [costume.rotationCenterX / resolution, costume.rotationCenterY / resolution]
      : undefined;
  if (renderer) {
    if (isVector) {
      costume.skinId = renderer.createSVGSkin(asset.decodeText(), centre);
      costume.size = renderer.getSkinSize(costume.skinId);
    } else {
      const image = await images.get(asset, () => decodePicture(asset.data));
      costume.skinId = renderer.createBitmapSkin(image, resolution, centre);
      costume.size = [image.width, image.height];
    }
    await renderer.whenSkinReady(costume.skinId);
  }
  if (!hasCentre) {
    const [left, top] = isVector ? getSvgOrigin(asset.decodeText()) : [0, 0];
    costume.rotationCenterX = left + costume.size[0] / 2;
    costume.rotationCenterY = top + costume.size[1] / 2;
  }
  return costume;
}

/** Brings a costume of an old project to the current form: one layer, two pixels per stage unit, fonts of today. */
async function modernise(costume: Costume, runtime: RuntimeHost): Promise<void> {
  const asset = costume.asset!;
  if (formatOf(asset) === "svg") return moderniseDrawing(costume, runtime);
  const { storage } = runtime;
  // Only the whole runtime has an adapter; targets never ask for it.
  const adapter = (runtime as { v2BitmapAdapter?: BitmapAdapterLike | null }).v2BitmapAdapter;
  const textLayerName = costume.textLayerMD5 as string | undefined;
  const resolution = costume.bitmapResolution || 1;
  if (!adapter || !storage || (resolution === 2 && !textLayerName)) return;
  let textLayer: Uint8Array | undefined;
  if (textLayerName) {
    const { id, format } = splitFileName(textLayerName);
    textLayer = (await storage.load(AssetType.ImageBitmap, id, format))?.data;
  }
  const converted = await adapter.convertCostume(asset.data, { resolution, textLayer });
  takeAsset(costume, storage.createAsset(AssetType.ImageBitmap, "png", converted.data, null, true));
  const growth = 2 / resolution;
  costume.rotationCenterX *= growth;
  costume.rotationCenterY *= growth;
  costume.bitmapResolution = 2;
  delete costume.textLayerMD5;
}

function moderniseDrawing(costume: Costume, runtime: RuntimeHost): void {
  const text = costume.asset!.decodeText();
  if (!runtime.storage || !text.includes("<text")) return;
  try {
    const drawing = loadSvgString(text);
    convertFonts(drawing);
    convertTexts(drawing);
    const data = serializeSvgToString(drawing);
    takeAsset(costume, runtime.storage.createAsset(AssetType.ImageVector, "svg", data, null, true));
  } catch (error) {
    // Without a document the drawing shows with fallback fonts.
    vmLog.warn("keeping the old texts of a costume", costume.name, error);
  }
}
