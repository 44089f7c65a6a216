/*
 * Keeps a lasting drawing on a GL surface, where pen lines and stamped drawables are collected
 * first and painted in batches. Just one kind waits at a time, because adding one flushes the
 * other, and so later things cover earlier ones. Changes widen a rectangle of unread pixels, and
 * getPixels reads back just that part for the queries. A surface exists only after fit has run
 * with a working context; each later fit replaces it and copies the drawing over.
 */
import { type Box, flippedViewOf } from "../box.ts";
import { Drawable } from "../drawable.ts";
import { SpriteBatch } from "../gl/batch.ts";
import { buildProgram, type GL, PEN_ATTRIBUTES, penShaders } from "../gl/shaders.ts";
import { Surface } from "../gl/surface.ts";
import type { Pixels } from "../pixels.ts";
import { refreshSummary } from "../summary.ts";
import { Skin } from "./skin.ts";

export interface PenStyle {
  /** Red, green, blue, opacity, each 0 to 1. */
  color: readonly [number, number, number, number];
  /** Diameter in stage units. */
  size: number;
}

/** A surface, and the part of the stage that it covers. */
interface Drawing {
  box: Box;
  density: number;
  surface: Surface;
}

/** x, y; x, y along the line; length, radius; colour in four bytes. */
const STRIDE = 7;
/**
 * Four corners for each line make 8192 vertices, so the highest index, 8191, fits the 16-bit index
 * buffer.
 */
const MAX_LINES = 2048;

/** Everything drawn with pens and stamps, on a surface that covers the stage. */
export class PenSkin extends Skin {
  #surface: Surface | null = null;
  #box: Box = { left: 0, right: 0, top: 0, bottom: 0 };
  /** Surface pixels per stage unit. */
  #density = 1;
  /** The drawing as it was before the last changes of its size, until something is drawn: copies of copies would blur. */
  #original: Drawing | null = null;

  // What is drawn waits here, lines or stamps, until a picture is needed or the other kind comes.
  #lines = 0;
  #floats = new Float32Array(MAX_LINES * 4 * STRIDE);
  /**
   * The same memory seen as bytes: the seventh float of each corner holds the four colour bytes.
   */
  #bytes = new Uint8Array(this.#floats.buffer);
  #stamps = 0;
  #batch: SpriteBatch | null = null;

  /**
   * Null means that the program and both buffers have yet to be made, which #paintLines does at
   * its first run and again after a lost context.
   */
  #program: WebGLProgram | null = null;
  #view: WebGLUniformLocation | null = null;
  #vertices: WebGLBuffer | null = null;
  #indices: WebGLBuffer | null = null;

  /** Since the stage was painted, which takes this back. */
  hasChanged = false;
  /** The part of the surface, in its pixels, that the queries have not read since it changed. */
  #unread = { left: 0, top: 0, right: 0, bottom: 0 };

  override get size(): [number, number] {
    return [this.#box.right - this.#box.left, this.#box.top - this.#box.bottom];
  }

  /** Covers this part of the stage from now on, at this resolution. What was drawn stays in its place. */
  fit(box: Box, density: number): void {
    const { gl } = this._renderer;
    // What waits was placed for the old box and density, so it must reach the old surface before
    // these change.
    this.flush();
    const last = this.#surface && { box: this.#box, density: this.#density, surface: this.#surface };
    this.#box = box;
    this.#density = density;
    this.rotationCenter = [-box.left, box.top];
    const [width, height] = this.size;
    // Rounded up so that no edge is cut off, and at least one pixel for an empty box. A width of
    // 100.3 at density 2 gives 201 pixels.
    this.textureSize = [Math.max(1, Math.ceil(width * density)), Math.max(1, Math.ceil(height * density))];
    // The old copy in memory has the old row length. getPixels makes a new one and fills all of
    // it, since everything is marked as unread below.
    this._pixels = null;
    if (gl && !gl.isContextLost()) {
      this.#surface = new Surface(gl, ...this.textureSize);
      this.#surface.clear();
      // With an original at hand, the last surface is itself only a copy and can go. Otherwise the
      // last surface becomes the original, and further changes of size copy from it again.
      if (this.#original) last?.surface.dispose();
      else this.#original = last;
      if (this.#original) this.#copy(this.#original);
    }
    // Marks the pixels without #changed, which would throw the original away.
    this.#changedEverywhere();
    this.emit("WasAltered");
  }

  #copy({ box: { left, top }, density, surface }: Drawing): void {
    // Whole pixels keep the drawing sharp.
    const snap = (units: number) => (density === this.#density ? Math.round(units * density) / density : units);
    // A bare drawable that only carries the corners of the old surface: its origin at the top
    // left, one edge to the right and one downwards, which is negative because stage y grows
    // upwards.
    const copy = new Drawable(-1, "pen");
    // At equal density the offset is rounded to whole pixels: 0.3 units at density 2 are 0.6
    // pixels, rounded to 1, which is 0.5 units. At another density the pixels are resampled
    // anyway, so the exact place is kept.
    copy.originX = this.#box.left + snap(left - this.#box.left);
    copy.originY = this.#box.top + snap(top - this.#box.top);
    copy.rightX = surface.width / density;
    copy.downY = -surface.height / density;
    this.#addStamp(copy, surface.texture);
    // Painted at once, because the old surface may be disposed of before the next flush.
    this.flush();
  }

  #forgetOriginal(): void {
    this.#original?.surface.dispose();
    this.#original = null;
  }

  /** What the surface covers: the stage rounded up to whole pixels. */
  get #surfaceBox(): Box {
    const { left, top } = this.#box;
    const [width, height] = this.textureSize;
    // Slightly larger than the box where pixels were rounded up: 201 pixels at density 2 reach
    // 100.5 units from the left, not 100.3. Painting with the bare box would stretch the drawing.
    return { left, top, right: left + width / this.#density, bottom: top - height / this.#density };
  }

  override get pictureSize(): [number, number] {
    return [this.textureSize[0] / this.#density, this.textureSize[1] / this.#density];
  }

  clear(): void {
    // Waiting lines and stamps are dropped unpainted, or they would appear on the cleared surface
    // at the next flush.
    this.#lines = 0;
    this.#stamps = 0;
    this.#batch?.clear();
    this.#surface?.clear();
    this.#forgetOriginal();
    this.#changedEverywhere();
  }

  drawLine({ color, size }: PenStyle, x0: number, y0: number, x1: number, y1: number): void {
    // One NaN or infinite value makes the whole sum non-finite, so a single test covers all five.
    // Sizes of zero or less draw nothing.
    if (!Number.isFinite(x0 + y0 + x1 + y1 + size) || !(size > 0)) return;
    // Waiting stamps are painted first so that this line lies over them. A full buffer is emptied
    // too, to make room for four more corners.
    if (this.#stamps || this.#lines === MAX_LINES) this.flush();
    const density = this.#density;
    const diameter = size * density;
    // Thin lines between whole coordinates would lie on the border of two rows of pixels and look grey.
    if (diameter === 1 || diameter === 3) {
      // Half a pixel in stage units, 0.25 at density 2. The line moves right and down by it.
      const half = 0.5 / density;
      x0 += half;
      x1 += half;
      y0 -= half;
      y1 -= half;
    }
    const length = Math.hypot(x1 - x0, y1 - y0);
    // A line without length gets the direction (1, 0) in place of a division by zero, and so still
    // becomes a dot.
    const dx = length ? (x1 - x0) / length : 1;
    const dy = length ? (y1 - y0) / length : 0;
    // The radius and one more pixel on each side as a margin. Size 4 at density 2 reaches 2.5
    // units.
    const reach = size / 2 + 1 / density;
    // A line thinner than a pixel gets fainter, not narrower: diameter 0.5 at full opacity gives
    // 127.5, stored as 128. The colours are multiplied by this opacity, as the blending in
    // #paintLines expects.
    const opacity = color[3] * Math.min(1, diameter) * 255;
    const [red, green, blue] = [color[0] * opacity, color[1] * opacity, color[2] * opacity];
    const floats = this.#floats;
    const bytes = this.#bytes;
    let at = this.#lines * 4 * STRIDE;
    // Bit 0 of the corner chooses the end of the line and bit 1 the side, so corner 3 is the far
    // end on the positive side.
    for (let corner = 0; corner < 4; corner++, at += STRIDE) {
      const along = corner & 1 ? length + reach : -reach;
      const across = corner & 2 ? reach : -reach;
      // Turns the distances along and across the line into stage coordinates, with (dx, dy) as
      // direction and (-dy, dx) at right angles to it.
      floats[at] = x0 + dx * along - dy * across;
      floats[at + 1] = y0 + dy * along + dx * across;
      floats[at + 2] = along * density;
      floats[at + 3] = across * density;
      floats[at + 4] = length * density;
      floats[at + 5] = diameter / 2;
      const byte = (at + 6) * 4;
      bytes[byte] = Math.round(red);
      bytes[byte + 1] = Math.round(green);
      bytes[byte + 2] = Math.round(blue);
      bytes[byte + 3] = Math.round(opacity);
    }
    this.#lines++;
    this.#changed(
      Math.min(x0, x1) - reach,
      Math.max(x0, x1) + reach,
      Math.min(y0, y1) - reach,
      Math.max(y0, y1) + reach,
    );
  }

  stamp(drawable: Drawable): void {
    if (!this.#surface || !drawable.skin) return;
    if (this.#lines) this.flush();
    drawable.place();
    const texture = this._renderer.textureFor(drawable, this.#density);
    // Nothing to see means no change: the original and the unread part stay as they are.
    if (!texture || texture === this._renderer.emptyTexture) return;
    this.#addStamp(drawable, texture);
    const { left, right, top, bottom } = drawable.quadBox();
    this.#changed(left, right, bottom, top);
  }

  #addStamp(drawable: Drawable, texture: WebGLTexture): void {
    // The context is there, because callers get here only with a surface, and fit makes one only
    // with a context.
    this.#batch ??= new SpriteBatch(this._renderer.gl!);
    this.#batch.add(drawable, texture);
    this.#stamps++;
  }

  /** Paints what waits. */
  flush(): void {
    // Without a surface the waiting things are kept, not dropped.
    if (!this.#surface) return;
    if (this.#stamps) {
      this.#stamps = 0;
      this.#surface.with(() => this.#batch!.paint(flippedViewOf(this.#surfaceBox)));
      this.#batch!.clear();
    }
    if (this.#lines) {
      this.#surface.with(() => this.#paintLines(this._renderer.gl!));
      this.#lines = 0;
    }
  }

  #paintLines(gl: GL): void {
    if (!this.#program) {
      this.#program = buildProgram(gl, penShaders, PEN_ATTRIBUTES);
      this.#view = gl.getUniformLocation(this.#program, "view");
      this.#vertices = gl.createBuffer();
      this.#indices = gl.createBuffer();
      const corners = [0, 1, 2, 2, 1, 3];
      // Two triangles for each line, sharing corners 1 and 2. Index 7 belongs to the second line:
      // 4 + corners[1] = 5.
      const indices = Uint16Array.from({ length: MAX_LINES * 6 }, (_, i) => Math.floor(i / 6) * 4 + corners[i % 6]!);
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.#indices);
      gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, indices, gl.STATIC_DRAW);
    }
    // biome-ignore lint/correctness/useHookAtTopLevel: this belongs to WebGL
    gl.useProgram(this.#program);
    gl.uniform4f(this.#view, ...flippedViewOf(this.#surfaceBox));
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.#indices);
    gl.bindBuffer(gl.ARRAY_BUFFER, this.#vertices);
    // Uploads only the filled part: three lines are 3 * 4 * 7 = 84 floats.
    gl.bufferData(gl.ARRAY_BUFFER, this.#floats.subarray(0, this.#lines * 4 * STRIDE), gl.DYNAMIC_DRAW);
    for (let attribute = 0; attribute < 4; attribute++) gl.enableVertexAttribArray(attribute);
    gl.vertexAttribPointer(0, 2, gl.FLOAT, false, STRIDE * 4, 0);
    gl.vertexAttribPointer(1, 2, gl.FLOAT, false, STRIDE * 4, 8);
    gl.vertexAttribPointer(2, 2, gl.FLOAT, false, STRIDE * 4, 16);
    // Offsets and stride count bytes: six floats come before the colour, hence 24 of 28.
    // Normalizing turns the bytes 0 to 255 into 0 to 1.
    gl.vertexAttribPointer(3, 4, gl.UNSIGNED_BYTE, true, STRIDE * 4, 24);
    gl.drawElements(gl.TRIANGLES, this.#lines * 6, gl.UNSIGNED_SHORT, 0);
  }

  #changedEverywhere(): void {
    this.hasChanged = true;
    this.#unread = { left: 0, top: 0, right: this.textureSize[0], bottom: this.textureSize[1] };
  }

  /** Notes a changed part of the stage for the queries. */
  #changed(left: number, right: number, bottom: number, top: number): void {
    // The original lacks what is drawn now, so copying from it at the next fit would lose this
    // change.
    this.#forgetOriginal();
    const density = this.#density;
    const [width, height] = this.textureSize;
    const clamp = (value: number, high: number) => Math.min(Math.max(value, 0), high);
    // Rounded outwards to whole pixels and cut to the surface, with rows counted from the top.
    // With the left edge at -240 and density 2, -239.7 is 0.6 pixels in and becomes 0.
    const part = {
      left: clamp(Math.floor((left - this.#box.left) * density), width),
      right: clamp(Math.ceil((right - this.#box.left) * density), width),
      top: clamp(Math.floor((this.#box.top - top) * density), height),
      bottom: clamp(Math.ceil((this.#box.top - bottom) * density), height),
    };
    if (part.left >= part.right || part.top >= part.bottom) return;
    this.hasChanged = true;
    const unread = this.#unread;
    // An empty rectangle is replaced, since joining it would stretch the part to the corner (0,
    // 0).
    if (unread.left >= unread.right) {
      this.#unread = part;
      return;
    }
    unread.left = Math.min(unread.left, part.left);
    unread.right = Math.max(unread.right, part.right);
    unread.top = Math.min(unread.top, part.top);
    unread.bottom = Math.max(unread.bottom, part.bottom);
  }

  override getTexture(): WebGLTexture | null {
    return this.#surface?.texture ?? this._renderer.emptyTexture;
  }

  override getPixels(): Pixels | null {
    if (!this.#surface) return null;
    const { left, top, right, bottom } = this.#unread;
    if (left < right) {
      // The lines and stamps that wait must be on the surface before it is read.
      this.flush();
      const [width, height] = this.textureSize;
      this._pixels ??= { width, height, data: new Uint32Array(width * height) };
      const part = new Uint32Array(this.#surface.read(left, top, right - left, bottom - top).buffer);
      for (let row = top; row < bottom; row++) {
        const start = (row - top) * (right - left);
        // Copies row by row, because the part read is packed tightly while the full picture has
        // `width` pixels in each row.
        this._pixels.data.set(part.subarray(start, start + right - left), row * width + left);
      }
      refreshSummary(this._pixels, left, top, right, bottom);
      this.#unread = { left: 0, top: 0, right: 0, bottom: 0 };
    }
    return this._pixels;
  }

  // The drawing itself cannot be had back.
  override contextLost(): void {
    // These objects went with the context, so they are dropped without being deleted. The box and
    // density stay, and the next fit can make a new surface.
    this.#surface = null;
    this.#original = null;
    this.#program = null;
    this.#batch = null;
    this.#lines = 0;
    this.#stamps = 0;
    this._pixels = null;
  }

  override dispose(): void {
    const { gl } = this._renderer;
    this.#surface?.dispose();
    this.#surface = null;
    this.#forgetOriginal();
    // WebGL ignores null here, so this also works when no line was ever painted.
    gl?.deleteProgram(this.#program);
    gl?.deleteBuffer(this.#vertices);
    gl?.deleteBuffer(this.#indices);
    this.#program = null;
    super.dispose();
  }
}
