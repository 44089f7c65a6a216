/*
 * Draws sports grounds seen from the side of the spectators, as a table of functions that each
 * build one scene when called. Surroundings come first, then the playing surface, its markings and
 * the equipment in front. Depth is suggested by the numbers themselves: lines converge, and
 * stripes and strokes get larger towards the bottom of the stage. The crowd is scattered by seeded
 * dice and painted in a few combined shapes, so hundreds of people add only eight shapes to a
 * scene.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar, joints, line } from "./buildings.ts";
import { cloud, fir, peak, sky, tree } from "./nature.ts";
import { box, dice, disc, face, ground, hexagon, layers, mix, shape, times, together } from "./scene.ts";

/** Rows of people, too far away to have faces; the place they sit in takes most of their colour. */
function crowd(top: number, bottom: number, place: string, seed: number, size = 5): Drawing {
  const roll = dice(seed);
  // A row takes 1.9 times the size, and the count is rounded: 64 units at size 5 give 6.7, so 7
  // rows. The last row can therefore reach below `bottom`, here to 165.5 instead of 158, and the
  // scene has to draw something over it afterwards, such as the wall at 160 in the soccer field.
  const rows = Math.round((bottom - top) / (size * 1.9));
  // At size 5 a row has 43 places 11.5 apart, one more than needed to span the stage, and odd rows
  // are shifted so that heads appear between those in front. Each person takes two rolls, first
  // for the place and then for the clothes. As a roll stays below 1, rounding down gives a valid
  // index.
  const people = times(rows, (row) =>
    times(Math.round(480 / (size * 2.3)) + 1, (i) => ({
      x: i * size * 2.3 + (row % 2) * size + roll(-1, 1),
      y: top + row * size * 1.9 + size,
      colour: Math.floor(roll() * clothes.length),
    })),
  ).flat();
  // Bodies are grouped by colour, which loses the order of the rows. The heads come after all of
  // them, because the head of a lower row overlaps the body above it and would otherwise vanish
  // behind it.
  return layers(
    clothes.map((colour, i) => {
      const chosen = people.filter((one) => one.colour === i);
      // Small crowds may leave a colour without people; together then returns an empty drawing.
      // Only 45 percent of the clothes' colour is used, so the crowd stays pale against the stand.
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
 * Read only when a scene is built, by which time the module has loaded; a call to crowd while the
 * module is still loading, above this line, would throw. Another colour here changes who wears
 * what, since the index depends on the length, but moves nobody.
 */
const clothes = ["#c98f9d", "#8fa9c4", "#d9bd85", "#9fbfa5", "#b3a3c9"];

/**
 * A painted line on the ground, seen at a slant: it is thicker at the sides than at the top and
 * bottom. With a thickness of 3 it is 4.5 wide at the sides and 2.4 above and below. Both radii
 * have to be larger than these amounts.
 */
const oval = (colour: string, x: number, y: number, rx: number, ry: number, thick: number): Drawing =>
  shape(colour, ellipse(x, y, rx, ry).subtract(ellipse(x, y, rx - thick * 1.5, ry - thick * 0.8)));

/**
 * The stripes of the soccer field take their upper and lower edges from the same numbers, shifted
 * by one, so they meet without gaps and grow from 14 to 46 units. Both lists must change together.
 * Nets follow the markings because they are translucent and the lines should show through. In the
 * running track the lanes are numbered by tally marks, one bar for the first and four for the
 * last. The flags of the ski slope mix numbers and strings in one row, hence the conversions.
 */
export const sports: Record<string, () => Drawing> = {
  "Soccer Field": () =>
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
      joints("#d8a777", 17, { y: 204, step: 34 }, { y: 360, step: 66 }, 1.1),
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
        // Ends of a rope at the far and near edge of the pool. The far edge runs from 30 to 450
        // and the near one from -40 to 520, both split into six lanes, so five ropes are needed.
        // The first goes from 100 to about 53, the middle one stays at 240. If the corners of the
        // water change, these numbers have to follow.
        const [x1, x2] = [30 + (i + 1) * 70, -40 + ((i + 1) * 560) / 6];
        // Fourteen floats for each rope, alternating in colour from the far end.
        return times(14, (j) => {
          // Start and end of a float as fractions of the rope. The power of 1.5 crowds them
          // together at the far end and stretches them towards the viewer: the first covers about
          // 1.9 units of height, the last about 12.2. The 0.72 leaves a gap before the next float.
          const [a, b] = [(j / 14) ** 1.5, ((j + 0.72) / 14) ** 1.5];
          // The same fraction drives x, y and thickness, so a float lies on the straight line of
          // its rope and gets thicker as it comes nearer. A fraction of 1 would be at y = 360, the
          // bottom of the stage.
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
        // The height of the cable at x. It falls 94 units over its 500 from (-10, 96) to (490,
        // 190), which is 0.188 for each unit; at x = 230 that gives about 141. The pylons use the
        // same slope, so moving an end of the cable means changing it in all these places.
        const y = 96 + (x + 10) * 0.188;
        // A hanger 20 long, then the seat, then the narrow back at its left end in a darker
        // colour. They are measured from the cable, so the chair hangs from it wherever x puts it.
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
