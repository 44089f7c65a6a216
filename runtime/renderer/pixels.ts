/** A picture in memory: one number a pixel, alpha in its top byte, then blue, green and red. */
export interface Pixels {
  width: number;
  height: number;
  data: Uint32Array;
}

export function pixelsOf(image: { width: number; height: number; data: ArrayLike<number> & ArrayBufferView }): Pixels {
  const { buffer, byteOffset, byteLength } = image.data;
  const aligned = byteOffset % 4 === 0 ? buffer : buffer.slice(byteOffset, byteOffset + byteLength);
  const data = new Uint32Array(aligned, aligned === buffer ? byteOffset : 0, image.width * image.height);
  return { width: image.width, height: image.height, data };
}

const hulls = new WeakMap<Pixels, Float64Array>();

/**
 * Corners of the convex hull of the opaque pixels, as texture points u0, v0, u1, v1 and so on.
 * Empty when nothing is opaque.
 */
export function hullOf(pixels: Pixels): Float64Array {
  let hull = hulls.get(pixels);
  if (!hull) hulls.set(pixels, (hull = computeHull(pixels)));
  return hull;
}

function computeHull({ width, height, data }: Pixels): Float64Array {
  // Going down the rows, the left border keeps only corners that turn one way, the right border the other.
  const left: number[] = [];
  const right: number[] = [];
  const push = (side: number[], x: number, y: number, sign: number) => {
    while (side.length >= 4) {
      const n = side.length;
      const [ax, ay, bx, by] = [side[n - 4]!, side[n - 3]!, side[n - 2]!, side[n - 1]!];
      if (((bx - ax) * (y - ay) - (by - ay) * (x - ax)) * sign > 0) break;
      side.length = n - 2;
    }
    side.push(x, y);
  };
  for (let y = 0; y < height; y++) {
    const row = y * width;
    let first = 0;
    while (first < width && data[row + first]! >>> 24 === 0) first++;
    if (first === width) continue;
    let last = width - 1;
    while (data[row + last]! >>> 24 === 0) last--;
    push(left, first, y, -1);
    push(left, first, y + 1, -1);
    push(right, last + 1, y, 1);
    push(right, last + 1, y + 1, 1);
  }
  const hull = Float64Array.from([...left, ...right]);
  for (let i = 0; i < hull.length; i += 2) {
    hull[i]! /= width;
    hull[i + 1]! /= height;
  }
  return hull;
}
