const PNG = "image/png";

/** The clipboard takes pictures of this kind only. */
async function readPng(address: string): Promise<Blob> {
  const blob = await (await fetch(address)).blob();
  if (blob.type === PNG) return blob;
  const image = await createImageBitmap(blob);
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext("2d")!.drawImage(image, 0, 0);
  return canvas.convertToBlob({ type: PNG });
}

/** Puts a picture, given as a data address, on the clipboard. */
export async function copyImage(address: string): Promise<void> {
  if (!navigator.clipboard?.write) throw new Error("Clipboard API not supported");
  await navigator.clipboard.write([new ClipboardItem({ [PNG]: readPng(address) })]);
}
