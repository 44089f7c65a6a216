/*
 * Keeps one drawable on the renderer's background layer, made together with its skin at the first
 * call of show; a font size is dropped while there is no skin, so show comes before setFontSize,
 * as in drawAnew.
 */
import type { RuntimeHost } from "../model/host.ts";

/** The grid over the backdrop, by which people find coordinates. */
export class CoordinateGrid {
  isShown = false;
  /** Pixels of its texts. */
  fontSize = 14;
  private skin = -1;
  private drawable = -1;

  constructor(private readonly runtime: RuntimeHost) {}

  show(visible: boolean): void {
    this.isShown = visible;
    const { renderer } = this.runtime;
    if (!renderer) return;
    if (this.skin < 0) {
      this.skin = renderer.createCoordinateSkin();
      this.drawable = renderer.createDrawable("background");
      renderer.updateDrawable(this.drawable, { skinId: this.skin });
    }
    renderer.updateDrawable(this.drawable, { visible });
    this.runtime.requestRedraw();
  }

  setFontSize(pixels: number): void {
    if (this.skin < 0) return;
    this.fontSize = pixels;
    this.runtime.renderer?.updateCoordinateSkinFontSize(this.skin, pixels);
    this.runtime.requestRedraw();
  }

  /** There is another renderer. */
  drawAnew(): void {
    // Ids from the former renderer mean nothing to the new one; with -1, show makes both again.
    this.skin = this.drawable = -1;
    if (!this.isShown) return;
    this.show(true);
    this.setFontSize(this.fontSize);
  }
}
