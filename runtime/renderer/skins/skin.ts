import { Emitter } from "../../util/emitter.ts";
import type { Box } from "../box.ts";
import type { Drawable } from "../drawable.ts";
import { createTexture } from "../gl/surface.ts";
import { type Pixels, pixelsOf } from "../pixels.ts";
import type { Renderer } from "../renderer.ts";
import type { SkeletonEvent } from "./spine-skin.ts";

/** RGBA, rows from the top. */
export interface ImagePixels {
  width: number;
  height: number;
  data: Uint8ClampedArray | Uint8Array;
}

export interface SkinEvents {
  WasAltered: [];
  /** Of skeletons; the names are in their `EVENT`. */
  [animation: `SpineEvents.${string}`]: [event: SkeletonEvent];
}

/** Fills a canvas of any size with a picture, as far as the canvas is not clipped. */
export type PaintPicture = (canvas: HTMLCanvasElement) => void;

/**
 * A picture that drawables can show. Emits "WasAltered" after a change of picture, size or centre; the renderer then
 * updates the drawables.
 */
export class Skin extends Emitter<SkinEvents> {
  /** In stage units from the top left corner of the picture. */
  rotationCenter: [number, number] = [0, 0];
  /** Pixels of the texture per stage unit. */
  resolution = 1;
  textureSize: [number, number] = [0, 0];
  protected _texture: WebGLTexture | null = null;
  protected _pixels: Pixels | null = null;

  constructor(
    readonly id: number,
    protected readonly _renderer: Renderer,
  ) {
    super();
    this.on("WasAltered", () => _renderer.skinWasAltered(this));
  }

  /** In stage units. */
  get size(): [number, number] {
    return [this.textureSize[0] / this.resolution, this.textureSize[1] / this.resolution];
  }

  /** Size and centre of the picture that shows now, where that is not the latest one yet. */
  get pictureSize(): [number, number] {
    return this.size;
  }

  get pictureCenter(): [number, number] {
    return this.rotationCenter;
  }

  /** The picture for a drawable whose longer side shows `scale` pixels per stage unit. */
  getTexture(_scale: number): WebGLTexture | null {
    return this._texture ?? this._renderer.emptyTexture;
  }

  /** The same picture in memory, for the queries; null = nothing is opaque. `scale` is the drawable's size, 1 = 100 %. */
  getPixels(_scale: number, _drawable: Drawable): Pixels | null {
    return this._pixels;
  }

  /** The next frame shows another picture of it. */
  get isMoving(): boolean {
    return false;
  }

  /** Skins that paint themselves, in place of a texture, have this and the next three. */
  render?(drawable: Drawable): void;
  /** Lets time pass up to the picture that is made now. */
  advance?(): void;
  /** What the drawable covers on the stage. */
  cover?(drawable: Drawable): Box;
  /** All that it covers as a texture, for effects and stamps; good until the next is asked for. */
  getPicture?(drawable: Drawable, density: number): WebGLTexture | null;

  /** The picture for other places than the stage. Null when there is nothing to see. */
  async openPicture(): Promise<PaintPicture | null> {
    return null;
  }

  /** Fills a texture of this skin. Bounds and touching follow the same pixels. */
  uploadTexture(texture: WebGLTexture | null, image: ImagePixels): void {
    this.textureSize = [image.width, image.height];
    this._pixels = pixelsOf(image);
    const { gl } = this._renderer;
    if (!gl || !texture) return;
    this._texture = texture;
    gl.bindTexture(gl.TEXTURE_2D, texture);
    uploadPixels(gl, image);
  }

  /** A new texture with which skins of their own can begin. */
  protected createTexture(): WebGLTexture | null {
    return this._renderer.gl && createTexture(this._renderer.gl);
  }

  /** The GL context was lost, and all textures with it. */
  contextLost(): void {
    this._texture = null;
  }

  dispose(): void {
    this._renderer.deleteTexture(this._texture);
    this._texture = null;
    this._pixels = null;
  }
}

/** Fills the bound texture with straight RGBA. */
export function uploadPixels(gl: WebGLRenderingContext | WebGL2RenderingContext, image: ImagePixels): void {
  const { buffer, byteOffset, byteLength } = image.data;
  const bytes = new Uint8Array(buffer, byteOffset, byteLength);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, image.width, image.height, 0, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
}
