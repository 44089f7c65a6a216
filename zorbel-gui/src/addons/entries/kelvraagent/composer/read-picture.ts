/** Models see no more than this, and every message sends the picture again. */
const LONGEST_SIDE = 1024;
/** Of a file that goes as it is, in bytes. */
const MOST_BYTES = 150_000;
const KNOWN_TYPES: ReadonlySet<string> = new Set(["image/jpeg", "image/png", "image/webp"]);

const dataAddress = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });

/** A picture as models take it, with its size in pixels. Fails for what the browser cannot show. */
export async function readPicture(file: File): Promise<{ address: string; width: number; height: number }> {
  const bitmap = await createImageBitmap(file);
  const { height, width } = bitmap;
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  if (scale === 1 && file.size <= MOST_BYTES && KNOWN_TYPES.has(file.type)) {
    bitmap.close();
    return { address: await dataAddress(file), width, height };
  }
  const side = (length: number) => Math.max(1, Math.round(length * scale));
  const canvas = new OffscreenCanvas(side(width), side(height));
  const context = canvas.getContext("2d")!;
  // What is clear would become black.
  context.fillStyle = "#ffffff";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return {
    address: await dataAddress(await canvas.convertToBlob({ type: "image/jpeg", quality: 0.85 })),
    width,
    height,
  };
}
