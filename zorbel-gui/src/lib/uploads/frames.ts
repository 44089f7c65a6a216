/** The part of the page's image decoder that is used here; the library of types lacks it. */
interface AnimationDecoder {
  tracks: { ready: Promise<void>; selectedTrack: { frameCount: number } | null };
  completed: Promise<void>;
  decode(options: { frameIndex: number }): Promise<{ image: VideoFrame }>;
  close(): void;
}
declare const ImageDecoder: new (options: { data: Uint8Array; type: string }) => AnimationDecoder;

/** The frames of an animation as a player shows them, each whole. Whoever takes one closes it. */
export async function* readFrames(data: Uint8Array, type: string): AsyncIterable<VideoFrame> {
  const decoder = new ImageDecoder({ data, type });
  try {
    await Promise.all([decoder.tracks.ready, decoder.completed]);
    const count = decoder.tracks.selectedTrack?.frameCount ?? 0;
    for (let frameIndex = 0; frameIndex < count; frameIndex++) {
      yield (await decoder.decode({ frameIndex })).image;
    }
  } finally {
    decoder.close();
  }
}
