import type { Costume } from "#runtime/model/records.ts";
import { PictureBounds } from "#runtime/serialise/index.ts";
import { detectFormat } from "#runtime/storage/index.ts";
import { asUtf8, BitmapAdapter, fixForVanilla, sanitizeSvg } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { EMPTY_DRAWING } from "./empty-drawing.ts";
import { readFrames } from "./frames.ts";

/** A costume record with its asset, ready to be added. */
export type NewCostume = Pick<
  Costume,
  "name" | "dataFormat" | "asset" | "assetId" | "md5" | "md5ext" | "bitmapResolution"
>;

type Bytes = Uint8Array<ArrayBuffer>;

export const IMAGE_FILES = ".svg, .png, .bmp, .jpg, .jpeg, .jfif, .webp, .gif";

/**
 * Turns an image file into costumes: an animation into one for each of its frames, anything else into one. The first
 * is called `name`, the others are numbered on.
 */
export async function costumeUpload(
  file: Bytes,
  type: string,
  name: string,
  vm: VirtualMachine,
): Promise<NewCostume[]> {
  const data = asUtf8(file);
  // The content tells it: pictures from the web are often named wrongly. Drawings may begin with a long comment.
  const reader = readers[detectFormat(data) ?? (type === "image/svg+xml" ? "svg" : "")];
  if (!reader) throw new Error(`Encountered unexpected file type: ${type}`);
  const costumes: NewCostume[] = [];
  const bounds = new PictureBounds();
  bounds.add(name, data);
  for await (const { format, bytes } of reader(data, vm)) {
    bounds.add(name, bytes);
    const number = costumes.length + 1;
    costumes.push(newCostume(number === 1 ? name : `${name}${number}`, format, bytes, vm));
  }
  if (costumes.length === 0) throw new Error("This file holds no picture.");
  return costumes;
}

/** Makes the record of a costume from the bytes of its asset. */
function newCostume(name: string, format: string, data: Uint8Array | string, vm: VirtualMachine): NewCostume {
  const isVector = format === "svg";
  const { AssetType } = vm.storage!;
  const assetType = isVector ? AssetType.ImageVector : AssetType.ImageBitmap;
  const asset = vm.storage!.createAsset(assetType, format, data, null, true);
  const md5ext = `${asset.assetId}.${format}`;
  return {
    name,
    dataFormat: format,
    asset,
    assetId: asset.assetId,
    md5: md5ext,
    md5ext,
    // Bitmaps are kept sharp for large stages.
    bitmapResolution: isVector ? 1 : 2,
  };
}

/** A costume that is to be painted. */
export const blankCostume = (name: string, vm: VirtualMachine) => ({
  ...newCostume(name, "svg", EMPTY_DRAWING, vm),
  rotationCenterX: 0,
  rotationCenterY: 0,
});

interface Picture {
  format: string;
  bytes: Uint8Array;
}
type Reader = (data: Bytes, vm: VirtualMachine) => AsyncIterable<Picture>;

async function* readDrawing(data: Bytes): AsyncIterable<Picture> {
  yield { format: "svg", bytes: sanitizeSvg.sanitizeByteStream(fixForVanilla(data)) };
}

/** Brings a bitmap to the size of the stage. */
async function importBitmap(
  data: Bytes | ImageBitmap | VideoFrame,
  type: string,
  { runtime }: VirtualMachine,
): Promise<Uint8Array> {
  const adapter = new BitmapAdapter();
  adapter.setStageSize(runtime.stageWidth, runtime.stageHeight);
  return adapter.importBitmap(data, type);
}

const bitmapReader = (type: string, format: string): Reader =>
  async function* (data, vm) {
    yield { format, bytes: await importBitmap(data, type, vm) };
  };

/** Formats that projects do not store. */
const convertedReader = (type: string): Reader =>
  async function* (data, vm) {
    const picture = await createImageBitmap(new Blob([data], { type }));
    yield { format: "png", bytes: await importBitmap(picture, "image/png", vm) };
  };

async function* readAnimation(data: Bytes, vm: VirtualMachine): AsyncIterable<Picture> {
  for await (const frame of readFrames(data, "image/gif")) {
    yield { format: "png", bytes: await importBitmap(frame, "image/png", vm) };
  }
}

/** The content tells whether a file holds a picture. */
export const isPicture = (file: Uint8Array): boolean => Object.hasOwn(readers, detectFormat(asUtf8(file)) ?? "");

/** By the format of the file. */
const readers: Record<string, Reader | undefined> = {
  svg: readDrawing,
  png: bitmapReader("image/png", "png"),
  jpg: bitmapReader("image/jpeg", "jpg"),
  bmp: convertedReader("image/bmp"),
  webp: convertedReader("image/webp"),
  gif: readAnimation,
};
