/** The longer side of a picture in the backpack. */
const SIZE = 96;

/** A small PNG of a picture, in base64. A picture without size gives an empty one. */
export async function makeBackpackThumbnail(address: string): Promise<string> {
  const image = new Image();
  image.src = address;
  await image.decode();
  const { width, height } = image;
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = SIZE;
  if (width >= 1 && height >= 1) {
    const longer = Math.max(width, height);
    // Multiplied first: a fraction that is rounded would make some longer sides a pixel too short.
    canvas.width = Math.max(1, Math.trunc((width * SIZE) / longer));
    canvas.height = Math.max(1, Math.trunc((height * SIZE) / longer));
    canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
  }
  return canvas.toDataURL("image/png").replace("data:image/png;base64,", "");
}
