import { detectFormat } from "../storage/asset.ts";
import { readPicture } from "../svg/index.ts";

/** Of a few pictures at a time, later ones find the memory of earlier ones. Fresh memory takes longer than decoding. */
const lanes: Promise<void>[] = Array.from({ length: 4 }, () => Promise.resolve());
let last = 0;

/** The picture in a file of any format that the browser can show. One that was cut short shows as far as it goes. */
export function decodePicture(data: Uint8Array): Promise<ImageBitmap> {
  const lane = ++last % lanes.length;
  const decoding = lanes[lane]!.then(() => decode(data as Uint8Array<ArrayBuffer>));
  const done = () => {};
  lanes[lane] = decoding.then(done, done);
  return decoding;
}

async function decode(data: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  const isPng = detectFormat(data) === "png";
  const picture = isPng && typeof ImageDecoder !== "undefined" && (await decodePng(data).catch(() => null));
  return picture || createImageBitmap(new Blob([data])).catch(() => decodePart(data));
}

async function decodePart(data: Uint8Array): Promise<ImageBitmap> {
  const image = await readPicture(data, "");
  const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
  canvas.getContext("2d")!.drawImage(image, 0, 0);
  return canvas.transferToImageBitmap();
}

/**
 * Without a blob: the browser takes each of those to another process while the page stands still, and when it has no more
 * room for them, no picture can be read. JPEG would get other colours this way.
 */
async function decodePng(data: Uint8Array<ArrayBuffer>): Promise<ImageBitmap> {
  const decoder = new ImageDecoder({ data, type: "image/png" });
  const { image } = await decoder.decode().finally(() => decoder.close());
  return createImageBitmap(image).finally(() => image.close());
}
