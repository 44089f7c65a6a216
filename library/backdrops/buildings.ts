/*
 * Draws the built things of the backdrops from plain boxes, faces and bars. Positions are in
 * picture units with y growing downwards, so a thing that stands on the ground takes its foot as y
 * and subtracts its height. Sizes inside a drawing are shares of its width, height or size, which
 * lets one function serve for near and far. Parts are listed from back to front, so their order
 * decides what covers what.
 */
import type { Drawing } from "../figures/drawing.ts";
import { pathFrom, polygon } from "../figures/geometry.ts";
import { box, darker, dice, disc, face, layers, lighter, type Part, shape, times } from "./scene.ts";

/** A bar from one point to another. */
export function bar(
  fill: string,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  thick: number,
  opacity?: number,
): Drawing {
  // The two points have to differ, since a length of 0 would turn the corners into NaN.
  const length = Math.hypot(x2 - x1, y2 - y1);
  // This is half the thickness at right angles to the bar. From (0, 0) to (10, 0) with thick 2 it
  // is (0, -1), so the corners lie at y -1 and 1.
  const [x, y] = [((y2 - y1) / length) * (thick / 2), ((x1 - x2) / length) * (thick / 2)];
  return shape(fill, polygon([x1 + x, y1 + y], [x2 + x, y2 + y], [x2 - x, y2 - y], [x1 - x, y1 - y]), opacity);
}

/** Bars from each point to the next. */
export const line = (fill: string, points: [number, number][], thick: number): Part =>
  points.slice(1).map(([x, y], i) => bar(fill, points[i]![0], points[i]![1], x, y, thick));

/**
 * One end of the floor, as a height in the picture.
 */
interface Edge {
  y: number;
  /** How far apart the joints are there. */
  step: number;
}

/** Joints of a floor that runs away from us. */
export const joints = (fill: string, count: number, far: Edge, near: Edge, thick = 1.2): Part =>
  times(count, (i) => {
    // Places are counted from the middle joint: five joints get -2 to 2, and four get -1.5 to 1.5.
    // With steps of 10 and 40, the outermost of five runs from 20 beside the centre line at 240 to
    // 80 beside it.
    const place = i - (count - 1) / 2;
    return bar(fill, 240 + place * far.step, far.y, 240 + place * near.step, near.y, thick);
  });

export function pane(
  x: number,
  y: number,
  w: number,
  h: number,
  glass = "#bfe0ee",
  frame = "#ffffff",
  bars = true,
): Drawing {
  // The frame lies outside of w and h, so a pane 20 wide takes up 23.6. Small panes keep a frame
  // of 1.2, which would otherwise get too thin to see.
  const edge = Math.max(1.2, w * 0.09);
  return layers(
    box(frame, x - edge, y - edge, x + w + edge, y + h + edge, edge * 0.6),
    box(glass, x, y, x + w, y + h),
    face(lighter(glass, 6), [x, y + h], [x, y + h * 0.35], [x + w * 0.75, y], [x + w, y], [x + w * 0.2, y + h]),
    bars
      ? [
          box(frame, x + w / 2 - edge * 0.35, y, x + w / 2 + edge * 0.35, y + h),
          box(frame, x, y + h * 0.45, x + w, y + h * 0.45 + edge * 0.7),
        ]
      : [],
  );
}

interface House {
  x: number;
  /** Where it stands. */
  y: number;
  width: number;
  height: number;
  wall: string;
  roof: string;
  roofHeight?: number;
  door?: string;
  floors?: number;
  columns?: number;
  chimney?: boolean;
}

/** A small house with a gable, seen from the front. */
export function house({
  x,
  y,
  width: w,
  height: h,
  wall,
  roof,
  roofHeight = h * 0.5,
  door = "#8a6450",
  floors = 1,
  columns = 2,
  chimney = true,
}: House): Drawing {
  const top = y - h;
  const over = w * 0.09;
  const cell = w / columns;
  const level = h / floors;
  const windows: Part[] = times(floors, (floor) =>
    times(columns, (column) => {
      // Floors are counted from the top, so the last one is at the ground. The door takes the
      // middle column, or the right one of two.
      const isDoor = floor === floors - 1 && column === Math.floor(columns / 2);
      const [cx, cy] = [x + cell * (column + 0.5), top + level * floor];
      // The smaller share wins, so windows fit both narrow columns and low floors. A cell of 50 by
      // 60 gives min(21, 24), which is 21.
      const size = Math.min(cell * 0.42, level * 0.4);
      if (!isDoor) return pane(cx - size / 2, cy + level * 0.26, size, size * 1.15);
      const [dw, dh] = [Math.min(cell * 0.48, level * 0.42), level * 0.68];
      return layers(
        box("#ffffff", cx - dw / 2 - 1.6, y - dh - 1.6, cx + dw / 2 + 1.6, y),
        box(door, cx - dw / 2, y - dh, cx + dw / 2, y),
        disc(lighter(door, 25), cx + dw * 0.28, y - dh * 0.45, dw * 0.07),
      );
    }),
  );
  return layers(
    chimney
      ? [
          box(darker(roof, 6), x + w * 0.7, top - roofHeight * 0.95, x + w * 0.82, top),
          box(darker(roof, 12), x + w * 0.68, top - roofHeight, x + w * 0.84, top - roofHeight * 0.9),
        ]
      : [],
    box(wall, x, top, x + w, y),
    box(darker(wall, 4), x + w * 0.86, top, x + w, y),
    face(
      roof,
      [x - over, top + 2],
      [x + w * 0.18, top - roofHeight],
      [x + w * 0.82, top - roofHeight],
      [x + w + over, top + 2],
    ),
    box(darker(roof, 7), x - over, top - 1, x + w + over, top + 3.5, 1),
    windows,
  );
}

interface Block {
  x: number;
  y: number;
  width: number;
  height: number;
  wall: string;
  glass: string;
  /** Part of the windows with light in them. */
  lit?: number;
  seed?: number;
}

/** A tall house with many windows. */
export function tower({ x, y, width: w, height: h, wall, glass, lit = 0, seed = 1 }: Block): Drawing {
  // The place goes into the seed, so towers side by side needn't be given seeds of their own.
  const roll = dice(seed + x);
  const columns = Math.max(2, Math.round(w / 11));
  const rows = Math.max(2, Math.round(h / 15));
  // The extra 0.4 leaves room for a margin. A width of 44 gives 4 columns and cells of 10, so the
  // windows run from 4.2 to 39.7 and both sides keep about the same wall.
  const cell = w / (columns + 0.4);
  const level = h / (rows + 0.5);
  return layers(
    box(wall, x, y - h, x + w, y),
    box(darker(wall, 4), x + w * 0.88, y - h, x + w, y),
    times(rows, (row) =>
      times(columns, (column) => {
        const [left, top] = [x + cell * (column + 0.42), y - h + level * (row + 0.45)];
        // One roll for each window, so lit is the share of bright ones to be expected, not an
        // exact number.
        return box(roll() < lit ? "#ffe3a1" : glass, left, top, left + cell * 0.55, top + level * 0.52);
      }),
    ),
  );
}

/**
 * The post is centred on x, and the cap ends at 1.1 times the size above y.
 */
export const lamp = (x: number, y: number, size: number, colour = "#5d6678"): Drawing =>
  layers(
    box(colour, x - size * 0.014, y - size * 0.9, x + size * 0.014, y),
    box(colour, x - size * 0.04, y - size * 0.06, x + size * 0.04, y, size * 0.012),
    face(
      "#fff1bf",
      [x - size * 0.06, y - size * 1.02],
      [x + size * 0.06, y - size * 1.02],
      [x + size * 0.04, y - size * 0.88],
      [x - size * 0.04, y - size * 0.88],
    ),
    face(colour, [x - size * 0.08, y - size * 1.02], [x, y - size * 1.1], [x + size * 0.08, y - size * 1.02]),
  );

/**
 * Here x is the left end and size the width. The seat comes last and juts out 3% on both sides,
 * over the legs and the back.
 */
export const bench = (x: number, y: number, size: number): Drawing =>
  layers(
    [0.08, 0.86].map((part) => box("#5d6678", x + size * part, y - size * 0.3, x + size * (part + 0.05), y)),
    [0, 0.12, 0.24].map((up) => box("#b08a68", x, y - size * (0.55 - up), x + size, y - size * (0.47 - up), 1)),
    box(lighter("#b08a68", 4), x - size * 0.03, y - size * 0.24, x + size * 1.03, y - size * 0.16, 1),
  );

/** An awning with stripes over a shop window. */
export const awning = (x: number, y: number, w: number, h: number, colour: string): Drawing => {
  // Stripes are about 9 wide and then stretched to fill the width exactly: 40 gives 4 stripes of
  // 10.
  const stripes = Math.round(w / 9);
  const step = w / stripes;
  return layers(
    times(stripes, (i) => {
      // The hem of a stripe is a curve whose control point lies at 1.5 times h, so it hangs down
      // to 1.25 times h in the middle.
      const left = x + i * step;
      return shape(
        i % 2 ? "#fdfaf3" : colour,
        pathFrom(
          `M${left + 1.5} ${y}H${left + step + 1.5 * (1 - i / stripes)}L${left + step} ${y + h}Q${left + step / 2} ${y + h * 1.5} ${left} ${y + h}Z`,
        ),
      );
    }),
  );
};
