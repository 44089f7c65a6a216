/*
 * Draws the parts from which rooms are put together: walls, floors, windows, furniture and lamps.
 * The functions return drawings built by layers, and callers set them one over another. Walls and
 * floors share floorLine and fill the whole width, while furniture is placed by numbers the caller
 * gives, mostly with y as the foot. Windows and pictures both pass their inner scene through one
 * helper that cuts it to the opening.
 */
import type { Drawing, Paint } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar, joints } from "./buildings.ts";
import { box, darker, dice, disc, face, layers, lighter, lit, type Part, shape, times } from "./scene.ts";

/** Height at which walls meet the floor. */
export const floorLine = 262;

/**
 * The skirting takes up the lowest 9 units of the wall and is painted over it.
 */
export const wall = (colour: Paint, skirting: string): Drawing =>
  layers(box(colour, 0, 0, 480, floorLine), box(skirting, 0, floorLine - 9, 480, floorLine));

/** Floorboards that run away from us. */
export const boards = (colour: string): Drawing => {
  const joint = darker(colour, 6);
  return layers(
    box(colour, 0, floorLine, 480, 360),
    joints(joint, 15, { y: floorLine, step: 40 }, { y: 360, step: 66 }, 1.1),
    [
      [-3, 292],
      [-1, 330],
      [1, 300],
      [3, 340],
      [5, 284],
      [-5, 310],
    ].map(([i, y]) => {
      // Depth on the floor, 0 at the wall and 1 at the lower edge.
      const part = (y! - floorLine) / (360 - floorLine);
      // Board width grows from 40 at the wall to 66 in front, matching the steps given to joints
      // above, so a cross joint ends on the long joints. For i = 1 and y = 300, part is about 0.39
      // and the joint runs from about 290 to 340.
      const [left, right] = [240 + i! * (40 + 26 * part), 240 + (i! + 1) * (40 + 26 * part)];
      return box(joint, left, y!, right, y! + 1.2);
    }),
    box(darker(colour, 9), 0, floorLine, 480, floorLine + 2.5),
  );
};

export const tiles = (colour: string, other: string): Drawing =>
  layers(
    box(colour, 0, floorLine, 480, 360),
    times(4, (row) => {
      // Rows get deeper towards the viewer: 17, 23, 29 and 29 units. Together they make 98, the
      // height of the floor.
      const [top, bottom] = [floorLine + [0, 17, 40, 69][row]!, floorLine + [17, 40, 69, 98][row]!];
      // The x of tile edge i at height y, fanning out from the middle at 240. Edge 1 goes from 280
      // at the wall to 306 in front.
      const at = (i: number, y: number) => 240 + i * (40 + (26 * (y - floorLine)) / 98);
      return times(14, (j) => {
        // Counts from -7 to 6, which spans -40 to 520 at the wall and so covers the full width.
        const i = j - 7;
        // For negative sums the remainder is -1, which still counts as true, so the chequer holds
        // left of the middle. Skipped tiles show the base colour.
        return (i + row) % 2
          ? []
          : face(other, [at(i, top), top], [at(i + 1, top), top], [at(i + 1, bottom), bottom], [at(i, bottom), bottom]);
      });
    }),
    box(darker(colour, 9), 0, floorLine, 480, floorLine + 2),
  );

/**
 * Here x and y are the centre. The lighter band is one ellipse with a smaller one cut out.
 */
export const rug = (x: number, y: number, width: number, height: number, colour: string): Drawing =>
  layers(
    disc(colour, x, y, width / 2, height / 2),
    shape(
      lighter(colour, 10),
      ellipse(x, y, width * 0.43, height * 0.42).subtract(ellipse(x, y, width * 0.39, height * 0.36)),
    ),
  );

/** What can be seen of a scene through an opening. */
const through = (opening: paper.PathItem, scene: Part[]): Part =>
  layers(...scene).shapes.flatMap(({ fill, path, opacity }) => {
    // Cutting shape by shape lets each keep its own fill and opacity.
    const seen = path.intersect(opening);
    // Shapes wholly outside the opening are dropped.
    return seen.isEmpty() ? [] : shape(fill, seen, opacity);
  });

/** A window with a view, which is cut to the panes. */
export const view = (x: number, y: number, w: number, h: number, frame: string, ...scene: Part[]): Drawing =>
  layers(
    box(frame, x - 6, y - 6, x + w + 6, y + h + 6, 2),
    through(rectangle(x, y, x + w, y + h), scene),
    box(frame, x + w / 2 - 2, y, x + w / 2 + 2, y + h),
    box(frame, x, y + h * 0.45, x + w, y + h * 0.45 + 3),
    box(darker(frame, 5), x - 10, y + h + 5, x + w + 10, y + h + 11, 1.5),
  );

export const curtains = (x: number, y: number, w: number, h: number, colour: string): Drawing =>
  layers(
    [0, 1].map((side) => {
      const left = side ? x + w : x;
      // Mirrors the right curtain, so that adding sign * n moves towards the middle of the window
      // on both sides.
      const sign = side ? -1 : 1;
      // The cloth narrows to 2 units outside the window edge at 68% of the height, as if tied
      // there, then widens to the hem.
      const cloth = pathFrom(
        `M${left - sign * 14} ${y - 10}H${left + sign * 22}C${left + sign * 20} ${y + h * 0.4} ${left + sign * 6} ${y + h * 0.62} ${left - sign * 2} ${y + h * 0.68}L${left + sign * 6} ${y + h + 20}H${left - sign * 14}Z`,
      );
      return [
        shape(colour, cloth),
        bar(darker(colour, 6), left - sign * 6, y - 10, left - sign * 8, y + h + 20, 2.2),
        bar(darker(colour, 6), left + sign * 8, y - 10, left - sign * 2, y + h * 0.62, 2.2),
      ];
    }),
    box("#b49a80", x - 20, y - 15, x + w + 20, y - 10, 2),
    disc("#b49a80", x - 20, y - 12.5, 4),
    disc("#b49a80", x + w + 20, y - 12.5, 4),
  );

/** Books on a board, from `left` to `right`. */
function books(left: number, right: number, y: number, tallest: number, colours: string[], seed: number): Drawing {
  // All sizes, colours and gaps draw on this one sequence, so an added or moved roll changes the
  // books after it.
  const roll = dice(seed);
  const parts: Drawing[] = [];
  // Stops with 3 units or less to go, so no book is a sliver. x advances in the body.
  for (let x = left; x < right - 3; ) {
    // Trims the last book to end at `right`.
    const w = Math.min(roll(4, 8), right - x);
    const h = tallest * roll(0.68, 1);
    const colour = colours[Math.floor(roll() * colours.length)]!;
    parts.push(
      box(colour, x, y - h, x + w - 0.7, y),
      box(lighter(colour, 12), x + w * 0.2, y - h * 0.82, x + w * 0.7, y - h * 0.74),
    );
    x += w;
    // Now and then leaves a gap; one that passes `right` simply ends the row.
    if (roll() < 0.07) x += roll(5, 12);
  }
  return layers(...parts);
}

/**
 * x is the left side and y the foot of the shelf, which grows upwards by height.
 */
interface Shelf {
  x: number;
  y: number;
  width: number;
  height: number;
  rows: number;
  wood: string;
  colours?: string[];
  seed?: number;
}

const bookColours = ["#c9756b", "#6f9aa8", "#d9ad62", "#8aa87f", "#8d7ba3", "#c99a86", "#5f7f96", "#e3cfa8"];

export function shelf({ x, y, width: w, height: h, rows, wood, colours = bookColours, seed = 1 }: Shelf): Drawing {
  // Six units are kept for the frame. With height 120 and 3 rows a level is 38: 34 for the
  // compartment and 4 for the board below it.
  const level = (h - 6) / rows;
  return layers(
    box(wood, x, y - h, x + w, y, 1.5),
    times(rows, (row) => {
      const top = y - h + 5 + row * level;
      // Books reach at most 0.74 of a level, below the compartment's top. The seed moves by 7 per
      // row so that rows differ.
      return [
        box(darker(wood, 14), x + 5, top, x + w - 5, top + level - 4),
        books(x + 7, x + w - 7, top + level - 4, level * 0.74, colours, seed + row * 7),
      ];
    }),
  );
}

export const picture = (x: number, y: number, w: number, h: number, frame: string, ...scene: Part[]): Drawing =>
  layers(
    box(frame, x - 5, y - 5, x + w + 5, y + h + 5, 1),
    box("#fbf7ee", x - 2, y - 2, x + w + 2, y + h + 2),
    through(rectangle(x, y, x + w, y + h), scene),
  );

export const sofa = (x: number, y: number, w: number, colour: string): Drawing => {
  // Height follows from width: a sofa 150 wide is 66 high. The arms come last and overlap back and
  // seat.
  const h = w * 0.44;
  return layers(
    [0.08, 0.88].map((part) => box("#8a6a55", x + w * part, y - h * 0.12, x + w * (part + 0.04), y)),
    lit(darker(colour, 4), colour, rectangle(x + w * 0.05, y - h, x + w * 0.95, y - h * 0.2, w * 0.05), 3, 3),
    box(darker(colour, 9), x + w * 0.1, y - h * 0.56, x + w * 0.9, y - h * 0.12),
    box(lighter(colour, 4), x + w * 0.11, y - h * 0.55, x + w * 0.495, y - h * 0.28, w * 0.025),
    box(lighter(colour, 4), x + w * 0.505, y - h * 0.55, x + w * 0.89, y - h * 0.28, w * 0.025),
    box(colour, x, y - h * 0.66, x + w * 0.13, y - h * 0.1, w * 0.04),
    box(colour, x + w * 0.87, y - h * 0.66, x + w, y - h * 0.1, w * 0.04),
  );
};

export const pot = (x: number, y: number, size: number): Drawing => {
  const [leaves, clay] = ["#78ab80", "#cf9078"];
  return layers(
    [-58, -34, -12, 12, 34, 58].map((angle, i) => {
      const leaf = pathFrom(
        `M${x} ${y - size * 0.3}C${x - size * 0.13} ${y - size * 0.55} ${x - size * 0.08} ${y - size * 0.85} ${x} ${y - size}C${x + size * 0.08} ${y - size * 0.85} ${x + size * 0.13} ${y - size * 0.55} ${x} ${y - size * 0.3}Z`,
      );
      // Each leaf is drawn upright, then turned about its lower end. The pot follows and hides
      // where the leaves meet.
      return shape(i % 2 ? leaves : darker(leaves, 7), leaf).turn("*", angle, [x, y - size * 0.3]);
    }),
    face(
      clay,
      [x - size * 0.17, y - size * 0.32],
      [x + size * 0.17, y - size * 0.32],
      [x + size * 0.12, y],
      [x - size * 0.12, y],
    ),
    box(darker(clay, 6), x - size * 0.19, y - size * 0.36, x + size * 0.19, y - size * 0.28, 1),
  );
};

/**
 * The cord hangs from the top edge, and length is where the shade starts. Length 14 and size 44
 * put the lower rim at 33.8, with the bulb painted over it.
 */
export const hangingLamp = (x: number, length: number, size: number, colour: string): Drawing =>
  layers(
    bar("#6f6a70", x, 0, x, length, 1.4),
    shape(
      colour,
      polygon(
        [x - size * 0.2, length],
        [x + size * 0.2, length],
        [x + size * 0.5, length + size * 0.45],
        [x - size * 0.5, length + size * 0.45],
      ),
    ),
    disc("#fff4c9", x, length + size * 0.46, size * 0.16, size * 0.1),
  );

/**
 * y is the foot, so the top lies at y - h. The legs stand 0.06 of the width in from either side.
 */
export const table = (x: number, y: number, w: number, h: number, wood: string): Drawing =>
  layers(
    [0.06, 0.88].map((part) => box(darker(wood, 8), x + w * part, y - h, x + w * (part + 0.06), y)),
    box(darker(wood, 4), x + w * 0.04, y - h * 0.94, x + w * 0.96, y - h * 0.76),
    box(wood, x, y - h, x + w, y - h * 0.88, 1.5),
  );
