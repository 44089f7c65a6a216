import { encodePng } from "#runtime/util/png.ts";

const SIZE = 512;

/** How much of the pixel at this distance inside an edge is covered. */
const cover = (distance: number): number => Math.min(1, Math.max(0, distance + 0.5));

/** Distance inside a block with round corners. */
function insideBlock(x: number, y: number, width: number, height: number, radius: number): number {
  const dx = Math.abs(x - SIZE / 2) - width / 2 + radius;
  const dy = Math.abs(y - SIZE / 2) - height / 2 + radius;
  return radius - Math.hypot(Math.max(dx, 0), Math.max(dy, 0)) - Math.min(Math.max(dx, dy), 0);
}

let made: Promise<Uint8Array> | null = null;

/** The icon of applications that have none of their own: a grey tile with the sign for play. */
export function defaultIcon(): Promise<Uint8Array> {
  made ??= draw();
  return made;
}

async function draw(): Promise<Uint8Array> {
  const data = new Uint8ClampedArray(SIZE * SIZE * 4);
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) {
      const tile = cover(insideBlock(x + 0.5, y + 0.5, 448, 448, 96));
      // A triangle that points to the right: left of its two slanting edges, right of the upright one.
      const slope = (368 - x) * 0.5 - Math.abs(y + 0.5 - SIZE / 2) * 0.866;
      const sign = cover(Math.min(slope, x - 184));
      const grey = 88 + (255 - 88) * sign;
      data.set([grey, grey, grey, 255 * tile], (y * SIZE + x) * 4);
    }
  }
  return encodePng({ width: SIZE, height: SIZE, data });
}
