import type { Geometry } from "./geometry.ts";

/** Shapes of outputs and slots, as the facade numbers them. */
export const HEXAGONAL = 1;
export const ROUND = 2;
export const SQUARE = 3;
export type Shape = typeof HEXAGONAL | typeof ROUND | typeof SQUARE;

/** A horizontal band of a block: a line of texts and slots, or a mouth that holds other blocks. */
export interface Band {
  top: number;
  height: number;
  mouth: boolean;
  /** Blocks lie in the mouth. Where blocks meet, their left edges run straight on. */
  filled: boolean;
  /** The blocks in the mouth end with one that nothing can follow: its bottom has no notch to make room for. */
  closed: boolean;
}

export interface BlockOutline {
  width: number;
  height: number;
  hat: Hat;
  previous: boolean;
  next: boolean;
  /** A block hangs above or below, or the block stands in a mouth: that end has no round corner at the left. */
  joinedAbove: boolean;
  joinedBelow: boolean;
  bands: readonly Band[];
  /** Left edge of the mouths. */
  mouthX: number;
}

/** "event" hats have a low dome, "define" hats large round shoulders, "ears" are heads that take the place of event hats. */
export type Hat = "none" | "event" | "define" | "ears";

/** How far a hat stands above the body of its block. */
export const HAT_HEIGHT: Readonly<Record<Hat, number>> = { none: 0, event: 16, define: 0, ears: 32 };
/** A block is at least wide enough for its hat and the corner behind it. */
export const HAT_WIDTH: Readonly<Record<Hat, number>> = { none: 0, event: 102, define: 0, ears: 102 };
/** A low dome that runs out level into the upper edge. */
const DOME = "c12,-10 27,-16 44,-16s30,6 40,11c6,3 11,5 18,5";

const round = (value: number) => Math.round(value * 1000) / 1000;

/** A corner that turns from one edge into the next; never larger than the room it has. */
const corner = (radius: number, x: number, y: number, clockwise = true) =>
  radius > 0 ? `a${round(radius)},${round(radius)} 0 0,${clockwise ? 1 : 0} ${round(x)},${round(y)}` : "";

/**
 * The notch as a relative path, `direction` 1 from left to right and -1 back again.
 * Its slopes follow its height, so that it flattens evenly down to a straight line.
 */
export function notchPath({ NOTCH_WIDTH: width, NOTCH_HEIGHT: height }: Geometry, direction: 1 | -1): string {
  if (height <= 0) return `h${round(direction * width)}`;
  const slope = Math.min(height * 1.25, width * 0.4);
  const flat = width - 2 * slope;
  const bend = slope * 0.4;
  const d = (x: number, y: number) => `${round(direction * x)},${round(y)}`;
  return (
    `c${d(bend, 0)} ${d(slope - bend, height)} ${d(slope, height)}h${round(direction * flat)}` +
    `c${d(bend, 0)} ${d(slope - bend, -height)} ${d(slope, -height)}`
  );
}

/** What is to be square would else look as round as all other reporters where blocks have large corners. */
export const sharpCorner = ({ CORNER_RADIUS, GRID_UNIT }: Pick<Geometry, "CORNER_RADIUS" | "GRID_UNIT">): number =>
  Math.min(CORNER_RADIUS, GRID_UNIT);

/** Outline of a reporter or of an empty slot. */
export function shapePath(shape: Shape, width: number, height: number, cornerRadius: number): string {
  const half = height / 2;
  if (shape === HEXAGONAL) {
    const bevel = Math.min(half, width / 2);
    const flat = round(width - 2 * bevel);
    const [b, h] = [round(bevel), round(half)];
    return `M${b},0h${flat}l${b},${h}l-${b},${h}h-${flat}l-${b},-${h}z`;
  }
  const radius = Math.min(shape === ROUND ? half : cornerRadius, half, width / 2);
  const flat = round(width - 2 * radius);
  const side = round(height - 2 * radius);
  return (
    `M${round(radius)},0h${flat}${corner(radius, radius, radius)}v${side}${corner(radius, -radius, radius)}` +
    `h-${flat}${corner(radius, -radius, -radius)}v-${side}${corner(radius, radius, -radius)}z`
  );
}

/** Outline of a command, a hat or a block with mouths. Coordinates are those of the block, its body from y 0. */
export function blockPath(geometry: Geometry, block: BlockOutline): string {
  const { width, bands, mouthX } = block;
  const first = bands[0];
  const last = bands[bands.length - 1];
  const notchX = geometry.NOTCH_START_PADDING;
  const radiusFor = (height: number) => Math.min(geometry.CORNER_RADIUS, height / 2);
  const path: string[] = [];

  const start = radiusFor(first.height);
  const startLeft = block.joinedAbove ? 0 : start;
  if (block.hat === "event") {
    path.push(`M0,0${DOME}H${round(width - start)}${corner(start, start, start)}`);
  } else if (block.hat === "ears") {
    path.push(`M0,0${EARS}H${round(width - start)}${corner(start, start, start)}`);
  } else if (block.hat === "define") {
    const shoulder = Math.min(geometry.DEFINE_HAT_CORNER_RADIUS, first.height / 2);
    path.push(`M0,${round(shoulder)}${corner(shoulder, shoulder, -shoulder)}`);
    path.push(`H${round(width - shoulder)}${corner(shoulder, shoulder, shoulder)}`);
  } else {
    path.push(`M0,${round(startLeft)}${corner(startLeft, startLeft, -startLeft)}`);
    if (block.previous) path.push(`H${notchX}${notchPath(geometry, 1)}`);
    path.push(`H${round(width - start)}${corner(start, start, start)}`);
  }

  bands.forEach((band, index) => {
    const bottom = band.top + band.height;
    if (band.mouth) {
      const inner = band.filled ? 0 : Math.min(geometry.CORNER_RADIUS, band.height / 2);
      const innerNotch = mouthX + notchX;
      path.push(`H${round(innerNotch + geometry.NOTCH_WIDTH)}${notchPath(geometry, -1)}H${round(mouthX + inner)}`);
      path.push(`${corner(inner, -inner, inner, false)}V${round(bottom - inner)}${corner(inner, inner, inner, false)}`);
      if (!band.closed) path.push(`H${round(innerNotch)}${notchPath(geometry, 1)}`);
      const below = radiusFor(bands[index + 1]?.height ?? 0);
      path.push(`H${round(width - below)}${corner(below, below, below)}`);
    } else {
      const radius = radiusFor(band.height);
      path.push(`V${round(bottom - radius)}${corner(radius, -radius, radius)}`);
    }
  });

  const end = block.joinedBelow ? 0 : radiusFor(last.height);
  if (block.next) path.push(`H${round(notchX + geometry.NOTCH_WIDTH)}${notchPath(geometry, -1)}`);
  path.push(`H${round(end)}${corner(end, -end, -end)}z`);
  return path.join("");
}

/** A head with two ears, the tip of the right one folded. It runs out level into the upper edge. */
export const EARS =
  "c0,-6.5 3.8,-11.6 9.6,-15.2l1.6,-12.2c0.5,-3.9 4.2,-5.2 7,-2.6l10.8,9.4c10.4,-2.8 23.6,-2.8 34,0l8.4,-8.4c3.8,-3.4 8.6,-2.4 9.4,2.6l1.6,11.2c4.4,2.8 6.6,6 8,9.2c1.6,3.8 4.6,6 10.6,6";
