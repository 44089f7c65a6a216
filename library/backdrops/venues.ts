/*
 * Paints sports grounds and stage scenes, each from a function that a table holds under the name
 * of the scene. A call builds the whole picture on a canvas of 480 by 360, handing its parts to
 * `layers` from the farthest to the nearest. Depth is drawn by hand: lines spread, stripes grow
 * taller and strokes grow thicker towards the bottom. The helpers for crowds, floor lines, rings
 * and beams return parts that fit into the same list. Constants such as `clothes` are read only
 * while a scene is being built, after the module has loaded.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import { cloud, fir, peak, sky, tree } from "./nature.ts";
import {
  box,
  darker,
  dice,
  disc,
  face,
  ground,
  hills,
  layers,
  lighter,
  mix,
  type Part,
  shape,
  times,
  together,
} from "./scene.ts";

/** Rows of people, too far away to have faces; the place they sit in takes most of their colour. */
function crowd(top: number, bottom: number, place: string, seed: number, size = 5): Drawing {
  // Each person takes three rolls in a fixed order, x, y and colour, so another roll in between
  // would rearrange the whole crowd.
  const roll = dice(seed);
  // Rounding means the rows need not end exactly at `bottom`. From 94 to 158 with size 5 gives 64
  // / 9.5, rounded to 7 rows, and the bodies of the last one reach about 165. The scenes that use
  // this paint a barrier over the lower edge afterwards, and a new scene needs to do so as well.
  const rows = Math.round((bottom - top) / (size * 1.9));
  // Seats are 2.3 sizes apart, and the additional one carries the row past the right edge: size 5
  // gives 43 people, the last near x 483. Odd rows shift by one size so that heads do not line up
  // in columns. `flat` turns the rows into one list, which the grouping by colour below relies on.
  const people = times(rows, (row) =>
    times(Math.round(480 / (size * 2.3)) + 1, (i) => ({
      x: i * size * 2.3 + (row % 2) * size + roll(-1, 1),
      y: top + row * size * 1.9 + size,
      colour: Math.floor(roll() * clothes.length),
    })),
  ).flat();
  // People are painted by colour rather than one at a time: five groups of bodies, then three
  // groups of heads over all of them. The skin colour follows the place in the list, `j % 3`, and
  // so does not depend on the clothes. With 43 in a row, a remainder of 1 shifts that pattern by
  // one seat from row to row.
  return layers(
    clothes.map((colour, i) => {
      const chosen = people.filter((one) => one.colour === i);
      // For size 5 a body is 6 wide at the shoulders and 8 below, and reaches from 2.5 to 9.5
      // under the centre of the head. The head has a radius of 2.7, so it just overlaps the
      // shoulders and no gap shows between them.
      return together(
        mix(place, colour, 45),
        chosen.map(({ x, y }) =>
          polygon(
            [x - size * 0.8, y + size * 1.9],
            [x - size * 0.6, y + size * 0.5],
            [x + size * 0.6, y + size * 0.5],
            [x + size * 0.8, y + size * 1.9],
          ),
        ),
      );
    }),
    ["#e8c2a5", "#b98a70", "#8a6150"].map((skin, i) =>
      together(
        mix(place, skin, 60),
        people.filter((_, j) => j % 3 === i).map(({ x, y }) => hexagon(x, y, size * 0.54)),
      ),
    ),
  );
}

/**
 * The length of this list sets the range of the colour roll in `crowd`, so a colour can be added
 * here alone. It may stand below `crowd` because that runs only when a scene is built; a call
 * during loading, above this line, would throw.
 */
const clothes = ["#c98f9d", "#8fa9c4", "#d9bd85", "#9fbfa5", "#b3a3c9"];

/**
 * `size` is the distance from the centre to a corner. The corners go round in steps of 60 degrees
 * starting straight below the centre, so the shape stands on a point: for size 2.7 it is 5.4 high
 * and about 4.7 wide.
 */
const hexagon = (x: number, y: number, size: number): paper.PathItem =>
  polygon(
    ...times(6, (i): [number, number] => [
      x + size * Math.sin((i * Math.PI) / 3),
      y + size * Math.cos((i * Math.PI) / 3),
    ]),
  );

/** A line on a floor that runs away from us: its points are cut to the width of the line. */
const line = (colour: string, points: [number, number][], thick: number): Part =>
  points.slice(1).map(([x, y], i) => bar(colour, points[i]![0], points[i]![1], x, y, thick));

/**
 * A ring made by cutting a smaller ellipse out of a larger one. The line is 1.5 times `thick` at
 * the sides but only 0.8 times above and below, as a circle on the ground looks when seen at a
 * slant. With radii 118 and 54 and `thick` 3 the hole measures 113.5 by 51.6. Both inner radii
 * have to stay above zero.
 */
const oval = (colour: string, x: number, y: number, rx: number, ry: number, thick: number): Drawing =>
  shape(colour, ellipse(x, y, rx, ry).subtract(ellipse(x, y, rx - thick * 1.5, ry - thick * 0.8)));

/**
 * `wide` is half the width of the light on the floor and serves both beam and pool, so their edges
 * agree at `bottom`. The pool is 1.6 times as strong as the beam, 0.256 by default, so an
 * `opacity` above 0.625 would ask for more than full cover.
 */
const spotlight = (x: number, to: number, colour: string, opacity = 0.16, bottom = 300, wide = 54): Drawing =>
  layers(
    shape(colour, polygon([x - 5, 22], [x + 5, 22], [to + wide, bottom], [to - wide, bottom]), opacity),
    shape(colour, ellipse(to, bottom, wide, wide * 0.2), opacity * 1.6),
    box("#2d2a42", x - 8, 8, x + 8, 22, 3),
    disc(lighter(colour, 10), x, 22, 6, 3),
  );

/**
 * Markings are polygons and strokes placed by hand, so neighbours must be moved together. The
 * grass stripes read their upper and lower edges from two lists that are one sequence shifted by a
 * place; a changed edge belongs in both. Arcs such as the one at the penalty area are rings cut by
 * a rectangle, which keeps only the part below y 226. The centre circle lies at y 372, below the
 * picture, so just its upper arc appears. On the tennis court the back line ends at x 85, where
 * the inner side line, from (146, 210) to (60, 360), stands at y 316.
 */
export const sports: Record<string, () => Drawing> = {
  "Football Pitch": () =>
    layers(
      sky("#a5d8f0", "#dcf0f3"),
      cloud(90, 34, 60),
      cloud(380, 40, 54, "#ffffff", 0.9),
      box("#b9c3d3", 0, 88, 480, 172),
      box("#a9b5c9", 0, 84, 480, 92),
      crowd(94, 158, "#b9c3d3", 4),
      box("#e9ecef", 0, 160, 480, 180),
      ["#d98b8b", "#7fa9c4", "#e0b96b", "#8fb58f"].map((colour, i) =>
        box(colour, 8 + i * 118, 164, 118 + i * 118, 177, 1),
      ),
      times(6, (i) =>
        box(
          i % 2 ? "#8cc983" : "#99d38f",
          0,
          180 + [0, 14, 32, 58, 92, 134][i]!,
          480,
          180 + [14, 32, 58, 92, 134, 180][i]!,
        ),
      ),
      line(
        "#f7fbf3",
        [
          [54, 196],
          [426, 196],
        ],
        2,
      ),
      line(
        "#f7fbf3",
        [
          [54, 196],
          [-60, 360],
        ],
        3,
      ),
      line(
        "#f7fbf3",
        [
          [426, 196],
          [540, 360],
        ],
        3,
      ),
      line(
        "#f7fbf3",
        [
          [150, 196],
          [132, 226],
          [348, 226],
          [330, 196],
        ],
        2.2,
      ),
      oval("#f7fbf3", 240, 372, 118, 54, 3),
      shape(
        "#f7fbf3",
        ellipse(240, 228, 40, 12)
          .subtract(ellipse(240, 228, 37, 10))
          .intersect(rectangle(0, 226, 480, 300)),
      ),
      // The goal with its net.
      shape("#ffffff", polygon([188, 150], [292, 150], [300, 190], [180, 190]), 0.28),
      times(9, (i) => bar("#ffffff", 192 + i * 12, 148, 188 + i * 13, 190, 0.8, 0.75)),
      times(4, (i) => bar("#ffffff", 186, 156 + i * 9, 294, 156 + i * 9, 0.8, 0.75)),
      bar("#ffffff", 184, 196, 184, 144, 4),
      bar("#ffffff", 296, 196, 296, 144, 4),
      bar("#ffffff", 182, 144, 298, 144, 4),
    ),
  "Basketball Court": () =>
    layers(
      box("#54618a", 0, 0, 480, 200),
      times(5, (i) => bar("#626f99", i * 120, 0, i * 120, 60, 5)),
      box("#46527a", 0, 58, 480, 64),
      crowd(70, 172, "#4b5780", 8, 7),
      box("#3d4870", 0, 174, 480, 204),
      ["#d98b6b", "#7fa9c4", "#d98b6b", "#7fa9c4"].map((colour, i) =>
        box(colour, 10 + i * 118, 179, 116 + i * 118, 199, 1),
      ),
      box("#e2b384", 0, 204, 480, 360),
      times(17, (i) => bar("#d8a777", 240 + (i - 8) * 34, 204, 240 + (i - 8) * 66, 360, 1.1)),
      face("#c9765c", [176, 212], [304, 212], [340, 286], [140, 286]),
      line(
        "#fdf6ea",
        [
          [176, 212],
          [304, 212],
          [340, 286],
          [140, 286],
          [176, 212],
        ],
        2.6,
      ),
      shape(
        "#fdf6ea",
        ellipse(240, 286, 56, 20)
          .subtract(ellipse(240, 286, 52, 17.6))
          .intersect(rectangle(0, 286, 480, 360)),
      ),
      line(
        "#fdf6ea",
        [
          [30, 212],
          [450, 212],
        ],
        2.4,
      ),
      shape(
        "#fdf6ea",
        pathFrom(
          "M60 212C60 290 130 342 240 342C350 342 420 290 420 212H416C416 286 348 338 240 338C132 338 64 286 64 212Z",
        ),
      ),
      // The basket.
      bar("#47506d", 240, 212, 240, 120, 7),
      box("#f7f8fa", 204, 66, 276, 122, 2),
      shape("#d3675c", rectangle(204, 66, 276, 122, 2).subtract(rectangle(207.5, 69.5, 272.5, 118.5))),
      shape("#d3675c", rectangle(226, 88, 254, 112).subtract(rectangle(228.5, 90.5, 251.5, 109.5))),
      times(6, (i) => bar("#ffffff", 227 + i * 5.2, 118, 231 + i * 3.6, 138, 1)),
      bar("#ffffff", 228, 126, 252, 126, 0.9),
      disc("#e0794f", 240, 117, 15, 3.6),
      disc("#f4d2bd", 240, 117, 11.6, 2),
    ),
  "Tennis Court": () =>
    layers(
      sky("#a5d8f0", "#e3f2f1"),
      cloud(120, 42, 64),
      cloud(380, 56, 56, "#ffffff", 0.9),
      [14, 58, 104, 152, 204, 258, 310, 360, 408, 456].map((x, i) =>
        tree(x, 170, 70 + (i % 3) * 10, i % 2 ? "#86c396" : "#7ab98b"),
      ),
      box("#5f9c8c", 0, 132, 480, 196),
      times(25, (i) => bar("#558f80", i * 20, 132, i * 20, 196, 1.2)),
      box("#7bb0a1", 0, 130, 480, 135),
      box("#83bfa8", 0, 194, 480, 360),
      face("#5f91b8", [120, 210], [360, 210], [470, 360], [10, 360]),
      line(
        "#f9fbf7",
        [
          [120, 210],
          [360, 210],
        ],
        2,
      ),
      line(
        "#f9fbf7",
        [
          [120, 210],
          [10, 360],
        ],
        3,
      ),
      line(
        "#f9fbf7",
        [
          [360, 210],
          [470, 360],
        ],
        3,
      ),
      line(
        "#f9fbf7",
        [
          [146, 210],
          [60, 360],
        ],
        2.4,
      ),
      line(
        "#f9fbf7",
        [
          [334, 210],
          [420, 360],
        ],
        2.4,
      ),
      line(
        "#f9fbf7",
        [
          [131, 234],
          [349, 234],
        ],
        2.2,
      ),
      line(
        "#f9fbf7",
        [
          [240, 234],
          [240, 316],
        ],
        2.6,
      ),
      line(
        "#f9fbf7",
        [
          [85, 316],
          [395, 316],
        ],
        2.8,
      ),
      // The net.
      shape("#ffffff", polygon([86, 236], [394, 236], [394, 268], [86, 268]), 0.25),
      times(39, (i) => bar("#ffffff", 86 + i * 8.1, 238, 86 + i * 8.1, 268, 0.7, 0.6)),
      times(4, (i) => bar("#ffffff", 86, 244 + i * 7, 394, 244 + i * 7, 0.7, 0.6)),
      box("#ffffff", 84, 234, 396, 239, 1),
      box("#4f6076", 81, 230, 87, 272, 1),
      box("#4f6076", 393, 230, 399, 272, 1),
    ),
  "Running Track": () =>
    layers(
      sky("#a5d8f0", "#e6f3f0"),
      cloud(80, 40, 66),
      cloud(330, 54, 70, "#ffffff", 0.9),
      box("#c3ccd9", 0, 102, 480, 168),
      box("#aeb9ca", 0, 98, 480, 105),
      crowd(108, 156, "#c3ccd9", 11),
      box("#f0f1f2", 0, 158, 480, 174),
      box("#93cf8a", 0, 174, 480, 214),
      box("#a0d896", 0, 174, 480, 188),
      box("#d98a6d", 0, 214, 480, 360),
      [216, 236, 260, 290, 326].map((y, i) => box("#fbf3ec", 0, y, 480, y + 1.4 + i * 0.5)),
      face("#fbf3ec", [58, 216], [64, 216], [34, 360], [24, 360]),
      // Lane numbers.
      [
        [88, 232, 0.6],
        [82, 254, 0.8],
        [76, 283, 1],
        [68, 318, 1.25],
      ].map(([x, y, k], i) =>
        times(i + 1, (j) => box("#fbf3ec", x! + j * 6 * k!, y! - 9 * k!, x! + j * 6 * k! + 2.6 * k!, y!, 0.5)),
      ),
      // Flags.
      [40, 160, 280, 400].map((x, i) => [
        bar("#7d879c", x, 98, x, 58, 1.8),
        shape(
          ["#d98b8b", "#e0b96b", "#7fa9c4", "#8fb58f"][i]!,
          pathFrom(`M${x + 1} 59C${x + 10} 55 ${x + 17} 64 ${x + 27} 60V74C${x + 17} 78 ${x + 10} 69 ${x + 1} 73Z`),
        ),
      ]),
    ),
  "Swimming Pool": () =>
    layers(
      box("#dcebee", 0, 0, 480, 176),
      times(6, (i) => [
        box("#f4f9fa", 12 + i * 80, 22, 76 + i * 80, 112, 2),
        box(["#a9dcee", "#dff2f2"], 16 + i * 80, 26, 72 + i * 80, 108),
        bar("#f4f9fa", 44 + i * 80, 26, 44 + i * 80, 108, 3),
      ]),
      box("#c3dade", 0, 124, 480, 176),
      times(24, (i) => bar("#b4cfd4", i * 20, 124, i * 20, 176, 1)),
      bar("#b4cfd4", 0, 150, 480, 150, 1),
      box("#f3efe6", 0, 174, 480, 196),
      box("#e2dccf", 0, 192, 480, 198),
      face("#6fc7dd", [30, 198], [450, 198], [520, 360], [-40, 360]),
      face("#e8e3d7", [0, 198], [30, 198], [-40, 360], [0, 360]),
      face("#e8e3d7", [480, 198], [450, 198], [520, 360], [480, 360]),
      times(5, (i) => {
        // Five ropes part the pool into six lanes. The far edge is 420 wide, so lanes there are
        // 70; the near edge is 560 wide, so they are about 93.3. `x1` and `x2` are the two ends of
        // a rope: the first runs from 100 to about 53, and the middle one stays at 240.
        const [x1, x2] = [30 + (i + 1) * 70, -40 + ((i + 1) * 560) / 6];
        return times(14, (j) => {
          // `a` and `b` are the start and end of a float as shares of the rope. The power of 1.5
          // packs the floats at the far end and stretches them near us: the first covers y 198 to
          // about 200, the last about 343 to 355. The 0.72 leaves a gap before the next float.
          const [a, b] = [(j / 14) ** 1.5, ((j + 0.72) / 14) ** 1.5];
          // Using the same share for x and y keeps each float on the straight rope, and the stroke
          // grows with it from 2 to about 5.6. The 162 is the depth of the pool in the picture,
          // from 198 to 360.
          return bar(
            j % 2 ? "#f7f7f2" : "#d9746b",
            x1 + (x2 - x1) * a,
            198 + 162 * a,
            x1 + (x2 - x1) * b,
            198 + 162 * b,
            2 + 4 * a,
          );
        });
      }),
      times(18, (i) =>
        shape(
          "#ffffff",
          rectangle(30 + ((i * 97) % 400), 210 + i * 8, 50 + ((i * 97) % 400) + i, 211.5 + i * 8.1, 1),
          0.45,
        ),
      ),
      // Starting blocks.
      times(6, (i) => [
        box("#ffffff", 50 + i * 70, 172, 80 + i * 70, 194, 2),
        box("#7fb0c4", 50 + i * 70, 168, 80 + i * 70, 174, 1.5),
      ]),
    ),
  "Ski Slope": () =>
    layers(
      sky("#9fc9ea", "#d7e8f5", "#f7f3f2"),
      peak(90, 250, 150, 84, "#b7cade", "#ffffff"),
      peak(250, 250, 160, 110, "#aec3da", "#ffffff"),
      peak(420, 250, 130, 96, "#b7cade", "#ffffff"),
      ground("#e3edf6", [-10, 190], [120, 206], [260, 236], [400, 266], [490, 276]),
      [
        [30, 204, 58],
        [58, 210, 66],
        [88, 214, 50],
      ].map(([x, y, size]) => fir(x!, y!, size!, "#6f9b9e", "#8b7a76", "#ffffff")),
      // The lift.
      bar("#707c94", -10, 96, 490, 190, 1.6),
      [150, 330].map((x) => [
        bar("#707c94", x, 96 + (x + 10) * 0.188, x, 232 + (x - 150) * 0.16, 4),
        bar("#707c94", x - 10, 95 + x * 0.188, x + 10, 99 + x * 0.188, 3),
      ]),
      [70, 230, 410].map((x, i) => {
        // Finds the cable above x. It falls from 96 at x -10 to 190 at x 490, which is 94 / 500 =
        // 0.188 for each step, so the chair at 70 hangs from about y 111. The pylons use the same
        // slope, and all of them must follow if the cable moves.
        const y = 96 + (x + 10) * 0.188;
        // A chair is a rod 20 long, a seat at its lower end and a back in a darker shade. Both
        // colour lists are read by `i` without a remainder, so a fourth chair needs a fourth entry
        // in each.
        return [
          bar("#707c94", x, y, x, y + 20, 1.4),
          box(["#d9746b", "#e0b35c", "#6f9fc0"][i]!, x - 9, y + 20, x + 9, y + 26, 2),
          box(["#c9655c", "#d1a44e", "#608fb0"][i]!, x - 9, y + 12, x - 6, y + 26, 1),
        ];
      }),
      ground("#f1f6fb", [-10, 226], [140, 240], [300, 280], [490, 330]),
      ground("#fbfdff", [-10, 262], [150, 286], [330, 330], [490, 372]),
      shape("#dfe9f3", pathFrom("M-10 300C100 306 220 336 300 372H280C200 340 90 312 -10 306Z")),
      shape("#dfe9f3", pathFrom("M-10 316C80 322 170 344 240 372H222C150 346 70 328 -10 322Z")),
      [
        [206, 270, "#d9746b"],
        [330, 308, "#5f8fc0"],
        [92, 286, "#5f8fc0"],
        [246, 326, "#d9746b"],
      ].map(([x, y, colour]) => [
        bar("#8a93a6", Number(x), Number(y), Number(x), Number(y) - 34, 1.8),
        shape(
          String(colour),
          polygon(
            [Number(x), Number(y) - 34],
            [Number(x) + 20, Number(y) - 30],
            [Number(x) + 20, Number(y) - 18],
            [Number(x), Number(y) - 16],
          ),
        ),
      ]),
      fir(446, 316, 110, "#5f8e90", "#8b7a76", "#ffffff"),
    ),
};

/**
 * In the light wall a colour is picked by adding up row, column and their product: row 2, column 4
 * gives 6 + 20 + 2 = 28, which leaves 0 and takes the first colour. The product breaks up the even
 * diagonals the other terms would make. The floor joints fan out from x 240, where the middle one
 * is upright, with steps of 42 at the back and 56 at the front.
 */
export const music: Record<string, () => Drawing> = {
  "Concert Stage": () =>
    layers(
      box(["#2b2749", "#4a3a70"], 0, 0, 480, 262),
      box("#3b3462", 0, 0, 480, 14),
      times(13, (i) => bar("#4d4478", i * 40, 0, i * 40 + 20, 14, 1.6)),
      times(13, (i) => bar("#4d4478", i * 40 + 20, 14, i * 40 + 40, 0, 1.6)),
      // A wall of lights.
      box("#352d5c", 120, 70, 360, 226, 3),
      times(8, (row) =>
        times(12, (i) =>
          disc(
            ["#7b62b5", "#5f8fc4", "#c777a9", "#544a86"][(row * 3 + i * 5 + Math.floor((row * i) / 3)) % 4]!,
            138 + i * 18.6,
            86 + row * 18,
            4.4,
          ),
        ),
      ),
      spotlight(60, 150, "#8fd0f7"),
      spotlight(150, 250, "#f7a8c9"),
      spotlight(330, 230, "#f7dc9a"),
      spotlight(420, 330, "#a9f0c9"),
      // Loudspeakers.
      [24, 396].map((x) => [
        [178, 220].map((y) => [
          box("#221f38", x, y, x + 60, y + 42, 3),
          disc("#3b3759", x + 30, y + 21, 15),
          disc("#57527c", x + 30, y + 21, 6),
        ]),
        box("#221f38", x + 8, 136, x + 52, 178, 3),
        disc("#3b3759", x + 30, 158, 12),
        disc("#57527c", x + 30, 158, 4.6),
      ]),
      box("#6b5a92", 0, 262, 480, 326),
      times(13, (i) => bar("#615088", 240 + (i - 6) * 42, 262, 240 + (i - 6) * 56, 326, 1.2)),
      box("#7b69a4", 0, 262, 480, 266),
      box("#3a305c", 0, 326, 480, 360),
      times(12, (i) => disc("#f7dc9a", 20 + i * 40, 334, 3)),
    ),
  // The sun comes before the hills and the boards, which cover the rays pointing downwards. The
  // valance follows the curtains and hides their tops. Its eight swags are 64 wide at steps of 60,
  // so they overlap, and the gold edging repeats the same spacing to stay on their hems.
  Theatre: () =>
    layers(
      box(["#f3d8b0", "#f7e6c9"], 0, 0, 480, 270),
      stageSun(),
      hills("#c9d6b5", 214, 14, 3, 5),
      hills("#b3c9a3", 238, 10, 3, 8),
      box("#b98a68", 0, 262, 480, 360),
      times(15, (i) => bar("#ab7c5b", 240 + (i - 7) * 40, 262, 240 + (i - 7) * 62, 360, 1.2)),
      // Curtains with folds, and the valance above.
      [0, 1].map((side) => {
        // The paths start at y -4, so the upper edge of the cloth lies outside the picture. The
        // hem of fold `i` moves `i * 3` towards the wall: the last fold begins at x 75 above and
        // at 60 below, as if the curtain were gathered to the side.
        const folds = times(6, (i) => {
          const [x, w] = [i * 15, 17];
          const colour = i % 2 ? "#b5505c" : "#a5434f";
          return shape(
            colour,
            pathFrom(
              `M${x} -4H${x + w}C${x + w} 120 ${x + w * (0.9 - i * 0.05)} 200 ${x + w * 0.85 - i * 3} 300H${x - i * 3}C${x} 200 ${x} 120 ${x} -4Z`,
            ),
          );
        });
        // The gold bands come after the folds, to lie on top of them, and shorten from 84 to 74
        // because the curtain gets narrower on the way down. Altering the folds means adjusting
        // both ends.
        const curtain = layers(...folds, box("#e0b35c", -2, 214, 84, 220, 2), box("#e0b35c", -2, 292, 74, 300, 2));
        return side ? curtain.scale("*", -1, 1, [240, 0]) : curtain;
      }),
      times(8, (i) =>
        shape(
          i % 2 ? "#b5505c" : "#c15c68",
          pathFrom(`M${i * 60 - 2} -4H${i * 60 + 62}V30Q${i * 60 + 30} 72 ${i * 60 - 2} 30Z`),
        ),
      ),
      times(8, (i) =>
        shape(
          "#e0b35c",
          pathFrom(`M${i * 60 - 2} 28Q${i * 60 + 30} 70 ${i * 60 + 62} 28V33Q${i * 60 + 30} 76 ${i * 60 - 2} 33Z`),
        ),
      ),
      box("#93443f", 0, 330, 480, 360),
      box("#e0b35c", 0, 328, 480, 333),
      times(9, (i) => [disc("#f7e3ae", 32 + i * 52, 330, 8, 4)]),
    ),
  "Dance Floor": () => {
    const colours = ["#8f5f93", "#5f62ad", "#5283a3", "#94789a", "#7560a8"];
    // The four beams are see-through triangles from the centre of the ball and are painted after
    // it. They reach y 230, but the floor starts at 208 and comes later, so it cuts them off in a
    // straight line.
    return layers(
      box(["#2a2350", "#4b3a7a"], 0, 0, 480, 220),
      times(30, (i) => shape(colours[i % 5]!, ellipse(20 + ((i * 83) % 440), 20 + ((i * 47) % 180), 9), 0.2)),
      bar("#8f8aa9", 240, 0, 240, 40, 1.6),
      disc("#b9b6cf", 240, 66, 27),
      times(5, (row) =>
        times(7, (i) => {
          const y = 46 + row * 10;
          const half = Math.sqrt(Math.max(0, 27 ** 2 - (y - 66) ** 2));
          // Centres facet `i` in one of seven equal slices of the ball at this height. In the
          // middle row, 54 wide, the first centre is about 216.9 and the fourth is exactly 240.
          const x = 240 - half + ((i + 0.5) / 7) * 2 * half;
          // Only facets with an odd sum of row and column are drawn, like the dark squares of a
          // chessboard; an empty array adds nothing. The test on `half` keeps facets from
          // shrinking to nothing once the gap of 0.6 is taken off each side.
          return (i + row) % 2 && half > 6
            ? box(
                ["#f4f3fb", "#d8d3ea", "#97a9d4"][(i * row) % 3]!,
                x - half / 7 + 0.6,
                y - 4,
                x + half / 7 - 0.6,
                y + 4,
                0.6,
              )
            : [];
        }),
      ),
      [20, 100, 380, 460].map((x, i) => shape(colours[i]!, polygon([240, 66], [x - 26, 230], [x + 26, 230]), 0.12)),
      box("#352b60", 0, 208, 480, 360),
      // Coloured squares that light up.
      times(5, (row) => {
        // The power of 1.35 makes nearer rows deeper: the first runs from 220 to about 236 and the
        // last from about 324 to 360. The lower edge of a row uses the same formula as the upper
        // edge of the next, so they meet without a gap.
        const [top, bottom] = [220 + 140 * (row / 5) ** 1.35, 220 + 140 * ((row + 1) / 5) ** 1.35];
        const at = (i: number, y: number) => 240 + (i - 4) * (56 + (44 * (y - 220)) / 140);
        return times(8, (i) => {
          // Going one square sideways moves two places in the list and one row down moves three.
          // Neither is a multiple of 5, so squares that share a side get different colours.
          const colour = colours[(i * 2 + row * 3) % 5]!;
          // The corners are drawn in by 1.4 sideways and 1.2 up and down, which lets the dark
          // floor through as joints. Squares whose row and column add up to a multiple of 3 are
          // lightened, the rest darkened, so the lit ones form diagonals.
          return [
            face(
              (i + row) % 3 ? darker(colour, 8) : lighter(colour, 8),
              [at(i, top) + 1.4, top + 1.2],
              [at(i + 1, top) - 1.4, top + 1.2],
              [at(i + 1, bottom) - 1.4, bottom - 1.2],
              [at(i, bottom) + 1.4, bottom - 1.2],
            ),
          ];
        });
      }),
    );
  },
  // The roof is one dark triangle with two lighter ones over it that share its tip, which makes it
  // look ribbed and round. The twelve scallops under it are 19 wide at steps of 19.2, filling the
  // edge from 126 to about 356. Columns and railings run down to 252 and 250, and the floor slab,
  // painted later from 248, covers their ends.
  Bandstand: () =>
    layers(
      sky("#f4b9a0", "#f9d9b5", "#fbeed3"),
      cloud(90, 66, 70, "#fff1e0", 0.8),
      cloud(400, 50, 60, "#fff1e0", 0.8),
      [10, 60, 110, 370, 420, 470].map((x, i) => tree(x, 250, 116 + (i % 3) * 14, i % 2 ? "#93b886" : "#a1c292")),
      ground("#a9c98a", [-10, 250], [240, 242], [490, 250]),
      // A round roof on columns.
      face("#c9756b", [130, 140], [240, 82], [350, 140]),
      face("#d98b7f", [176, 140], [240, 82], [240, 140]),
      face("#d98b7f", [290, 140], [240, 82], [330, 140]),
      box("#f7efe3", 124, 138, 356, 150, 2),
      times(12, (i) =>
        shape(
          "#f7efe3",
          pathFrom(`M${126 + i * 19.2} 149H${145 + i * 19.2}Q${135.6 + i * 19.2} 162 ${126 + i * 19.2} 149Z`),
        ),
      ),
      disc("#e3b765", 240, 80, 5),
      [136, 190, 282, 336].map((x) => box("#f7efe3", x, 148, x + 8, 252)),
      times(17, (i) => box("#f0e4d3", 140 + i * 12.4, 216, 143 + i * 12.4, 250)),
      box("#f7efe3", 134, 212, 346, 218, 1),
      box("#d9c7ad", 118, 248, 362, 262, 2),
      box("#c9b59a", 104, 260, 376, 274, 2),
      // Lamps on a string.
      times(9, (i) => {
        // Nine lamps run from x 146 to 334. The sine is 0 at both ends and 1 in the middle, so the
        // string sags by 14 at most.
        const [x, y] = [146 + i * 23.5, 160 + Math.sin((i / 8) * Math.PI) * 14];
        return [shape("#fff1b8", ellipse(x, y, 8), 0.35), disc("#fff4cc", x, y, 3.2)];
      }),
      ground("#99bd7a", [-10, 284], [240, 276], [490, 284]),
      shape("#eadbb5", pathFrom("M180 360C190 320 210 290 208 274H272C270 290 290 320 300 360Z")),
    ),
};

/**
 * One ray is drawn pointing right and then turned about its tip in steps of 30 degrees. It covers
 * roughly 8.6 of those degrees, so wide gaps of background stay between the rays. The pivot in
 * `turn` has to equal the centre of the discs, or the rays would no longer meet behind them.
 */
function stageSun(): Drawing {
  return layers(
    times(12, (i) =>
      shape("#fbefcf", polygon([240, 150], [640, 130], [640, 190]), 0.5).turn("*", i * 30 + 8, [240, 150]),
    ),
    disc("#f6c667", 240, 150, 38),
    disc("#f9d68a", 240, 150, 30),
  );
}
