import { hasCostumeDensity } from "./density.ts";

/** Pixels that a costume's bitmap has per stage unit. */
const RESOLUTION = 2;

type Bytes = Uint8Array | ArrayBuffer;

/** A picture that is decoded already. Whoever takes it closes it. */
type Decoded = ImageBitmap | VideoFrame;

const sizeOf = (picture: HTMLImageElement | Decoded): [width: number, height: number] => {
  if ("displayWidth" in picture) return [picture.displayWidth, picture.displayHeight];
  if ("naturalWidth" in picture) return [picture.naturalWidth, picture.naturalHeight];
  return [picture.width, picture.height];
};

/** One that was cut short shows as far as it goes. */
export function readPicture(data: Bytes | string, contentType: string): Promise<HTMLImageElement> {
  const isAddress = typeof data === "string";
  const address = isAddress
    ? data
    : URL.createObjectURL(new Blob([data as Uint8Array<ArrayBuffer>], { type: contentType }));
  const image = new Image();
  return new Promise<HTMLImageElement>((resolve, reject) => {
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error("This picture cannot be read."));
    image.src = address;
  }).finally(() => {
    if (!isAddress) URL.revokeObjectURL(address);
  });
}

/** Pixels that are decoded before anybody notices that the page stands still. */
const AT_ONCE = 1 << 22;

/** Decodes a picture beside the page. Null for one that was cut short. */
const decodeSmaller = (data: Uint8Array, { height, width }: HTMLCanvasElement): Promise<ImageBitmap | null> =>
  createImageBitmap(new Blob([data as Uint8Array<ArrayBuffer>]), {
    resizeHeight: height,
    resizeQuality: "high",
    resizeWidth: width,
  }).catch(() => null);

function makeCanvas(width: number, height: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  return [canvas, canvas.getContext("2d")!];
}

async function bytesOf(canvas: HTMLCanvasElement, contentType: string): Promise<Uint8Array> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, contentType, 0.95));
  if (!blob) throw new Error("This picture is too large.");
  return new Uint8Array(await blob.arrayBuffer());
}

/** Turns uploads and the bitmaps of old projects into costume bitmaps. */
export class BitmapAdapter {
  #stageSize: [number, number] = [480, 360];

  setStageSize(width: number, height: number): void {
    this.#stageSize = [width, height];
  }

  /** An uploaded picture as the bytes to store: two pixels per stage unit, no larger than the stage. */
  async importBitmap(data: Bytes | string | Decoded, contentType: string): Promise<Uint8Array> {
    const image = typeof data === "object" && "close" in data ? data : await readPicture(data, contentType);
    const [width, height] = sizeOf(image);
    const [stageWidth, stageHeight] = this.#stageSize;
    const density = data instanceof Uint8Array && hasCostumeDensity(data) ? RESOLUTION : 1;
    const fit = Math.min(1, (stageWidth * density) / width, (stageHeight * density) / height);
    const scale = (fit * RESOLUTION) / density;
    const [canvas, context] = makeCanvas(width * scale, height * scale);
    // Small pictures are mostly drawn pixel by pixel, and stay that way.
    context.imageSmoothingEnabled = scale < 1;
    context.imageSmoothingQuality = "high";
    const isHeavy = data instanceof Uint8Array && width * height > AT_ONCE && scale < 1;
    const drawn = (isHeavy && (await decodeSmaller(data, canvas))) || image;
    context.drawImage(drawn, 0, 0, canvas.width, canvas.height);
    if ("close" in drawn) drawn.close();
    return bytesOf(canvas, contentType);
  }

  /** A bitmap of an old project, its text layer on top, at two pixels per stage unit. */
  async convertCostume(
    data: Uint8Array,
    { resolution, textLayer }: { resolution: number; textLayer?: Uint8Array },
  ): Promise<{ data: Uint8Array; width: number; height: number }> {
    const image = await readPicture(data, "image/png");
    const growth = RESOLUTION / (resolution || 1);
    const [canvas, context] = makeCanvas(image.naturalWidth * growth, image.naturalHeight * growth);
    context.imageSmoothingEnabled = false;
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    if (textLayer) {
      const text = await readPicture(textLayer, "image/png");
      context.drawImage(text, 0, 0, canvas.width, canvas.height);
    }
    return { data: await bytesOf(canvas, "image/png"), width: canvas.width, height: canvas.height };
  }
}
