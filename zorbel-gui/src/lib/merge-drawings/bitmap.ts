import type { Picture } from "#runtime/util/png.ts";

/** A bitmap costume; the centre counts in its pixels. */
export interface Bitmap {
  image: Picture;
  centreX: number;
  centreY: number;
}

interface Plane {
  left: number;
  top: number;
  width: number;
  height: number;
  pixels: Uint32Array;
}

/** The pixels, counted from the centre. */
function read({ image: { width, height, data }, centreX, centreY }: Bitmap): Plane {
  const bytes = data.byteOffset % 4 === 0 ? data : data.slice();
  const pixels = new Uint32Array(bytes.buffer, bytes.byteOffset, width * height);
  return { left: -Math.round(centreX), top: -Math.round(centreY), width, height, pixels };
}

const pixelAt = ({ left, top, width, height, pixels }: Plane, x: number, y: number): number => {
  const [column, row] = [x - left, y - top];
  return column >= 0 && row >= 0 && column < width && row < height ? pixels[row * width + column]! : 0;
};

export function isSameBitmap(one: Bitmap, other: Bitmap): boolean {
  const [{ pixels, ...place }, { pixels: otherPixels, ...otherPlace }] = [read(one), read(other)];
  const keys = Object.keys(place) as (keyof typeof place)[];
  return keys.every((key) => place[key] === otherPlace[key]) && pixels.every((pixel, i) => pixel === otherPixels[i]);
}

/** In each of red, green, blue and how solid a pixel is. A gradient has slightly other pixels each time it is drawn. */
const TOLERANCE = 4;

function isAlike(one: number, other: number): boolean {
  for (let bits = 0; bits < 32; bits += 8) {
    if (Math.abs(((one >>> bits) & 255) - ((other >>> bits) & 255)) > TOLERANCE) return false;
  }
  return true;
}

/** Puts together what two people have painted: every pixel that I have changed, and theirs everywhere else. */
export function mergeBitmaps(base: Bitmap, theirs: Bitmap, mine: Bitmap): Bitmap {
  const [old, one, other] = [read(base), read(theirs), read(mine)];
  const left = Math.min(one.left, other.left);
  const top = Math.min(one.top, other.top);
  const width = Math.max(one.left + one.width, other.left + other.width) - left;
  const height = Math.max(one.top + one.height, other.top + other.height) - top;
  const pixels = new Uint32Array(width * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [column, row] = [x + left, y + top];
      const own = pixelAt(other, column, row);
      const before = pixelAt(old, column, row);
      const others = pixelAt(one, column, row);
      const isMine = own !== before && (others === before || !isAlike(own, before));
      pixels[y * width + x] = isMine ? own : others;
    }
  }
  const image = { width, height, data: new Uint8ClampedArray(pixels.buffer) };
  return { image, centreX: -left, centreY: -top };
}
