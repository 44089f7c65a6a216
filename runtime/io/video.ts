import type { RuntimeHost } from "../model/host.ts";
import { clamp } from "../util/numbers.ts";

export interface VideoProvider {
  enableVideo(): Promise<unknown>;
  disableVideo(): void;
  /** A frame of the camera, or null when there is none. */
  getFrame(options: { dimensions: [number, number]; mirror: boolean; format: "canvas" | "image-data" }): unknown;
}

/** The camera, and its picture behind the sprites. */
export class Video {
  provider: VideoProvider | null = null;
  /** Shows the picture as in a mirror. */
  mirror = true;
  isOn = false;
  private transparency = 50;
  private forceTransparent = false;
  private skin = -1;
  private drawable = -1;

  constructor(private readonly host: RuntimeHost) {}

  /** Hides the camera picture, so that a thumbnail does not show it. */
  postData({ forceTransparentPreview }: { forceTransparentPreview?: boolean }): void {
    this.forceTransparent = Boolean(forceTransparentPreview);
    this.updateTransparency();
  }

  setProvider(provider: VideoProvider | null): void {
    const { isOn } = this;
    this.disableVideo();
    this.provider = provider;
    if (isOn) void this.enableVideo();
  }

  async enableVideo(): Promise<void> {
    if (!this.provider || this.isOn) return;
    this.isOn = true;
    try {
      await this.provider.enableVideo();
    } catch {
      // No camera, or the user refused: scripts go on without a picture.
      this.isOn = false;
    }
  }

  disableVideo(): void {
    if (!this.isOn) return;
    this.isOn = false;
    this.provider?.disableVideo();
    if (this.drawable >= 0) this.host.renderer?.updateDrawable(this.drawable, { visible: false });
    this.host.requestRedraw();
  }

  /** 0 is opaque, 100 invisible. */
  setPreviewGhost(transparency: number): void {
    this.transparency = clamp(transparency, 0, 100);
    this.updateTransparency();
  }

  getFrame(format: "canvas" | "image-data", dimensions?: [number, number]): unknown {
    if (!this.isOn || !this.provider) return null;
    const { stageWidth, stageHeight } = this.host;
    return this.provider.getFrame({ dimensions: dimensions ?? [stageWidth, stageHeight], mirror: this.mirror, format });
  }

  /** Once per step: the newest frame goes to the stage. */
  step(): void {
    const { renderer } = this.host;
    if (!this.isOn || !renderer) return;
    const frame = this.getFrame("canvas");
    if (!frame) return;
    if (this.skin < 0) {
      this.skin = renderer.createBitmapSkin(frame, 1);
      this.drawable = renderer.createDrawable("video");
      renderer.updateDrawable(this.drawable, { skinId: this.skin });
      this.updateTransparency();
    } else renderer.updateBitmapSkin(this.skin, frame, 1);
    renderer.updateDrawable(this.drawable, { visible: true });
    this.host.requestRedraw();
  }

  /** For another renderer, which knows neither skin nor drawable. */
  forgetRenderer(): void {
    this.skin = this.drawable = -1;
  }

  private updateTransparency(): void {
    if (this.drawable < 0) return;
    const ghost = this.forceTransparent ? 100 : this.transparency;
    this.host.renderer?.updateDrawable(this.drawable, { effects: { ghost } });
    this.host.requestRedraw();
  }
}
