import { hasCostumeDensity } from "#runtime/svg/index.ts";
import { toBase64 } from "#runtime/util/base64.ts";

export type Fitting = "full" | "fill" | "fit";

interface Size {
  width: number;
  height: number;
}

const STAGE: Size = { width: 480, height: 360 };

/** How large a picture of so many pixels stands on the stage. */
export function fittedSize({ width, height }: Size, fitting: Fitting): Size {
  const ratio = width / height;
  const isWide = ratio >= STAGE.width / STAGE.height;
  if (fitting === "fill") {
    return isWide
      ? { width: (width / height) * STAGE.height, height: STAGE.height }
      : { width: STAGE.width, height: (height / width) * STAGE.width };
  }
  if (fitting === "full" || (width <= STAGE.width && height <= STAGE.height)) return { width, height };
  // Even a line stays to be seen.
  return isWide
    ? { width: STAGE.width, height: Math.max(1, Math.floor(STAGE.width / ratio)) }
    : { width: Math.max(1, Math.floor(STAGE.height * ratio)), height: STAGE.height };
}

/** A drawing that holds a picture with all its pixels. The paint editor takes the inner group as what was drawn. */
function hdDrawing(address: string, pixels: Size, { width, height }: Size): string {
  const scale = `scale(${width / pixels.width},${height / pixels.height})`;
  return (
    '<svg version="1.1" xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ' +
    `viewBox="0,0,${width},${height}" width="${width}" height="${height}"><g>` +
    '<g data-paper-data="{&quot;isPaintingLayer&quot;:true}" fill="none" fill-rule="nonzero" stroke="none" ' +
    'stroke-width="0.5" stroke-linecap="butt" stroke-linejoin="miter" stroke-miterlimit="10" stroke-dasharray="" ' +
    'stroke-dashoffset="0" style="mix-blend-mode: normal;">' +
    `<image width="${pixels.width}" height="${pixels.height}" transform="${scale}" xlink:href="${address}"/>` +
    "</g></g></svg>"
  );
}

async function convert(file: File, fitting: Fitting): Promise<File> {
  const picture = await createImageBitmap(file);
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")!.drawImage(picture, 0, 0);
  picture.close();
  const png = await canvas.convertToBlob({ type: "image/png" });
  const address = `data:image/png;base64,${toBase64(new Uint8Array(await png.arrayBuffer()))}`;
  // Costumes that were exported come back as large as they were.
  const density = hasCostumeDensity(new Uint8Array(await file.arrayBuffer())) ? 2 : 1;
  const size = fittedSize({ width: width / density, height: height / density }, fitting);
  const drawing = hdDrawing(address, { width, height }, size);
  return new File([drawing], file.name.replace(/\.[^.]*$/, ".svg"), { type: "image/svg+xml" });
}

/** The files with drawings in place of bitmaps, each made when it is asked for. */
export async function* hdFiles(files: Iterable<File>, fitting: Fitting): AsyncIterable<File> {
  for (const file of files) {
    const isBitmap = /\.(png|jpe?g|bmp)$/i.test(file.name);
    // A file that cannot be read goes on as it is: whoever adds the files says so, and the others arrive.
    yield isBitmap ? await convert(file, fitting).catch(() => file) : file;
  }
}
