/** Side of a tile in pixels. */
const TILE = 64;

/** Null for a tile without anything in it. */
type Tile = Uint32Array | null;

/** A bitmap costume in tiles. Bitmaps that were recorded one after the other share the tiles that stayed. */
export interface BitmapRecord {
  readonly width: number;
  readonly height: number;
  readonly tiles: readonly Tile[];
}

export const emptyBitmap: BitmapRecord = { width: 0, height: 0, tiles: [] };

/** Calls back with each tile's place. */
function forEachTile(width: number, height: number, act: (x: number, y: number, w: number, h: number) => void): void {
  for (let y = 0; y < height; y += TILE) {
    for (let x = 0; x < width; x += TILE) act(x, y, Math.min(TILE, width - x), Math.min(TILE, height - y));
  }
}

const pixelsOf = ({ data, width, height }: ImageData) => new Uint32Array(data.buffer, data.byteOffset, width * height);

export function recordBitmap(image: ImageData, previous: BitmapRecord = emptyBitmap): BitmapRecord {
  const { width, height } = image;
  const pixels = pixelsOf(image);
  const known = previous.width === width && previous.height === height ? previous.tiles : [];
  const tiles: Tile[] = [];
  forEachTile(width, height, (x, y, w, h) => {
    const before = known[tiles.length];
    let isSame = !!before;
    let isEmpty = true;
    for (let row = 0; row < h && (isSame || isEmpty); row++) {
      const start = (y + row) * width + x;
      for (let column = 0; column < w; column++) {
        const pixel = pixels[start + column]!;
        if (pixel !== 0) isEmpty = false;
        if (isSame && before![row * w + column] !== pixel) isSame = false;
      }
    }
    if (isEmpty) tiles.push(null);
    else if (isSame) tiles.push(before!);
    else {
      const tile = new Uint32Array(w * h);
      for (let row = 0; row < h; row++) {
        const start = (y + row) * width + x;
        tile.set(pixels.subarray(start, start + w), row * w);
      }
      tiles.push(tile);
    }
  });
  return { width, height, tiles };
}

/** The picture again; null for an empty record. */
export function readBitmap({ width, height, tiles }: BitmapRecord): ImageData | null {
  if (width === 0) return null;
  const image = new ImageData(width, height);
  const pixels = pixelsOf(image);
  let i = 0;
  forEachTile(width, height, (x, y, w, h) => {
    const tile = tiles[i++];
    if (!tile) return;
    for (let row = 0; row < h; row++) pixels.set(tile.subarray(row * w, (row + 1) * w), (y + row) * width + x);
  });
  return image;
}
