import type { Box } from "../box.ts";
import type { Pixels } from "../pixels.ts";
import type { AtlasPage } from "./atlas.ts";
import { STRIDE, TriangleCollector } from "./triangles.ts";

const pictures = new WeakMap<AtlasPage, Pixels>();

/** A page in memory, its colours not multiplied by their opacity. */
function pixelsOf(page: AtlasPage): Pixels {
  let pixels = pictures.get(page);
  if (pixels) return pixels;
  const { image, isPremultiplied } = page;
  if (!image) return { width: 1, height: 1, data: Uint32Array.of(0xffffffff) };
  const { width, height } = image;
  const context = new OffscreenCanvas(width, height).getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, width, height);
  if (isPremultiplied) {
    for (let i = 0; i < data.length; i += 4) {
      const factor = 255 / (data[i + 3]! || 255);
      for (let part = i; part < i + 3; part++) data[part] = data[part]! * factor;
    }
  }
  pixels = { width, height, data: new Uint32Array(data.buffer) };
  pictures.set(page, pixels);
  return pixels;
}

/** A colour seen through another, then laid over a third. */
function mix(pixel: number, light: number, below: number): number {
  const opacity = (pixel >>> 24) * (light >>> 24);
  if (opacity === 0) return below;
  if (light === 0xffffffff && pixel >>> 24 === 255) return pixel;
  // Of the light's colour, which is multiplied by its opacity.
  const own = opacity / (255 * 255);
  const under = ((below >>> 24) / 255) * (1 - own);
  const alpha = own + under;
  let result = Math.round(alpha * 255) << 24;
  for (let shift = 0; shift < 24; shift += 8) {
    const seen = (((pixel >>> shift) & 255) * ((light >>> shift) & 255)) / (light >>> 24);
    result |= Math.round((seen * own + ((below >>> shift) & 255) * under) / alpha) << shift;
  }
  return result >>> 0;
}

/**
 * Paints skeletons in memory. The questions of scripts need pixels in each frame, and the graphics card would take
 * longer to give them back.
 */
export class PixelPainter extends TriangleCollector {
  #target: Pixels = { width: 0, height: 0, data: new Uint32Array() };
  #left = 0;
  #top = 0;
  #scaleX = 1;
  #scaleY = 1;

  /** From now on, what lies in the box goes to the pixels. */
  begin({ left, right, top, bottom }: Box, target: Pixels): void {
    this.#target = target;
    this.#left = left;
    this.#top = top;
    this.#scaleX = target.width / (right - left);
    this.#scaleY = target.height / (top - bottom);
  }

  end(): void {
    this.flush();
  }

  protected override paint(page: AtlasPage): void {
    const picture = pixelsOf(page);
    for (let i = 0; i < this.indexCount; i += 3)
      this.#fill(picture, this.indices[i]!, this.indices[i + 1]!, this.indices[i + 2]!);
  }

  /** Row by row, each pixel whose middle lies within the triangle. */
  #fill(picture: Pixels, first: number, second: number, third: number): void {
    const { floats } = this;
    const { width, height, data } = this.#target;
    const corner = (index: number) => {
      const at = index * STRIDE;
      return [
        (floats[at]! - this.#left) * this.#scaleX,
        (this.#top - floats[at + 1]!) * this.#scaleY,
        floats[at + 2]! * picture.width,
        floats[at + 3]! * picture.height,
      ] as const;
    };
    const [ax, ay, au, av] = corner(first);
    const [bx, by, bu, bv] = corner(second);
    const [cx, cy, cu, cv] = corner(third);
    const area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay);
    if (area === 0) return;
    // How the point on the page moves from pixel to pixel, along rows and down.
    const uAcross = ((bu - au) * (cy - ay) - (cu - au) * (by - ay)) / area;
    const vAcross = ((bv - av) * (cy - ay) - (cv - av) * (by - ay)) / area;
    const uDown = ((cu - au) * (bx - ax) - (bu - au) * (cx - ax)) / area;
    const vDown = ((cv - av) * (bx - ax) - (bv - av) * (cx - ax)) / area;
    const light = this.words[first * STRIDE + 4]!;
    const lastRow = Math.min(height - 1, Math.ceil(Math.max(ay, by, cy) - 0.5));
    for (let row = Math.max(0, Math.ceil(Math.min(ay, by, cy) - 0.5)); row <= lastRow; row++) {
      const y = row + 0.5;
      let from = Infinity;
      let to = -Infinity;
      const cross = (x1: number, y1: number, x2: number, y2: number) => {
        if (y1 > y === y2 > y) return;
        const x = x1 + ((x2 - x1) * (y - y1)) / (y2 - y1);
        if (x < from) from = x;
        if (x > to) to = x;
      };
      cross(ax, ay, bx, by);
      cross(bx, by, cx, cy);
      cross(cx, cy, ax, ay);
      const start = Math.max(0, Math.ceil(from - 0.5));
      const end = Math.min(width, Math.ceil(to - 0.5));
      let u = au + (start + 0.5 - ax) * uAcross + (y - ay) * uDown;
      let v = av + (start + 0.5 - ax) * vAcross + (y - ay) * vDown;
      for (let at = row * width + start; at < row * width + end; at++, u += uAcross, v += vAcross) {
        const column = u < 0 ? 0 : u >= picture.width ? picture.width - 1 : u | 0;
        const line = v < 0 ? 0 : v >= picture.height ? picture.height - 1 : v | 0;
        data[at] = mix(picture.data[line * picture.width + column]!, light, data[at]!);
      }
    }
  }
}
