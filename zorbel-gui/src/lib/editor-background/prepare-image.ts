import { isAnimatedImageFile } from "./animated-image.ts";

const LONGEST_SIDE = 1920;
const JPEG_QUALITY = 0.86;

/** The size at which a picture is kept, with its proportions. */
export function backgroundImageSize(width: number, height: number): { width: number; height: number } {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const side = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: side(width), height: side(height) };
}

/** Rejects when the file holds no picture that can be shown. */
export async function decodePicture(file: Blob): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  try {
    await image.decode();
    return image;
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

/** A smaller version of a picture. Drawings, moving pictures and whatever cannot be converted stay as they are. */
export async function prepareEditorBackgroundImage(file: Blob): Promise<Blob> {
  if (!file.type || file.type === "image/svg+xml" || (await isAnimatedImageFile(file))) return file;
  try {
    const image = await decodePicture(file);
    const { naturalWidth, naturalHeight } = image;
    if (Math.max(naturalWidth, naturalHeight) === 0) return file;
    const canvas = Object.assign(document.createElement("canvas"), backgroundImageSize(naturalWidth, naturalHeight));
    canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await new Promise((resolve) => {
      canvas.toBlob((smaller) => resolve(smaller ?? file), "image/jpeg", JPEG_QUALITY);
    });
  } catch {
    return file;
  }
}
