/** The part of the page's image decoder that is used here; the library of types lacks it. */
interface AnimationDecoder {
  tracks: { ready: Promise<void>; selectedTrack: { frameCount: number } | null };
  completed: Promise<void>;
  decode(options: { frameIndex: number }): Promise<{ image: VideoFrame }>;
  close(): void;
}
declare const ImageDecoder: new (options: { data: Uint8Array; type: string }) => AnimationDecoder;

export async function pictureToPng(picture: ImageBitmap | VideoFrame): Promise<Uint8Array<ArrayBuffer>> {
  const [width, height] =
    "displayWidth" in picture ? [picture.displayWidth, picture.displayHeight] : [picture.width, picture.height];
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")!.drawImage(picture, 0, 0);
  picture.close();
  return new Uint8Array(await (await canvas.convertToBlob({ type: "image/png" })).arrayBuffer());
}

/** The frames of an animation as a player shows them, each whole, as PNG files. */
export async function* readFrames(data: Uint8Array, type: string): AsyncIterable<Uint8Array<ArrayBuffer>> {
  const decoder = new ImageDecoder({ data, type });
  try {
    await Promise.all([decoder.tracks.ready, decoder.completed]);
    const count = decoder.tracks.selectedTrack?.frameCount ?? 0;
    for (let frameIndex = 0; frameIndex < count; frameIndex++) {
      const { image } = await decoder.decode({ frameIndex });
      yield await pictureToPng(image);
    }
  } finally {
    decoder.close();
  }
}
