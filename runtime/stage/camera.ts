import type { VideoProvider as RuntimeVideoProvider } from "../io/video.ts";

type FrameOptions = Parameters<RuntimeVideoProvider["getFrame"]>[0];

/** In milliseconds. */
const BEFORE_NEXT_TRY = 1000;

/** The camera, for the project that is running. */
export class VideoProvider implements RuntimeVideoProvider {
  #stream: Promise<MediaStream> | null = null;
  readonly #video = document.createElement("video");
  readonly #canvas = document.createElement("canvas");

  /** Settles when the picture runs; rejects without a camera or without the user's leave. */
  async enableVideo(): Promise<void> {
    const asked = (this.#stream ??= navigator.mediaDevices.getUserMedia({ audio: false, video: { width: 640 } }));
    try {
      const stream = await asked;
      // The system takes a camera away when it sleeps, or when its driver fails. Who turns it off here hears no such event.
      stream.getVideoTracks()[0]!.addEventListener("ended", () => {
        setTimeout(() => {
          if (this.#stream !== asked) return;
          this.disableVideo();
          this.enableVideo().catch(() => {});
        }, BEFORE_NEXT_TRY);
      });
      this.#video.srcObject = stream;
      await this.#video.play();
    } catch (error) {
      if (this.#stream === asked) this.disableVideo();
      throw error;
    }
  }

  disableVideo(): void {
    // The camera may still be on its way.
    const end = (stream: MediaStream) => {
      for (const track of stream.getTracks()) track.stop();
    };
    this.#stream?.then(end, () => {});
    this.#stream = null;
    this.#video.srcObject = null;
  }

  /** The picture fills the frame; what is too wide or too high for it is cut off. */
  getFrame({ dimensions: [width, height], mirror, format }: FrameOptions): HTMLCanvasElement | ImageData | null {
    const { videoWidth, videoHeight, readyState } = this.#video;
    if (!this.#stream || readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !videoWidth) return null;
    const canvas = this.#canvas;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    const context = canvas.getContext("2d", { willReadFrequently: true })!;
    const scale = Math.max(width / videoWidth, height / videoHeight);
    context.setTransform(mirror ? -scale : scale, 0, 0, scale, width / 2, height / 2);
    context.drawImage(this.#video, -videoWidth / 2, -videoHeight / 2);
    return format === "canvas" ? canvas : context.getImageData(0, 0, width, height);
  }
}
