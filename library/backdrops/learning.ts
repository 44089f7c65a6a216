/*
 * Composes rooms for study and the arts on the same field of 480 by 360 as the other indoor
 * scenes. A scene starts with its wall and floor from interior.ts, adds windows, pictures and
 * furniture, and ends with the things nearest to the viewer. Rows of like objects are mapped from
 * lists of x positions, and nested lists are handed to layers as they are; an empty list leaves a
 * place blank. Separate lists often describe things that belong together, such as lamps and the
 * pictures below them, so their positions have to be changed together.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import { boards, curtains, hangingLamp, picture, rug, shelf, sofa, table, tiles, view, wall } from "./interior.ts";
import { cloud, tree } from "./nature.ts";
import { box, disc, face, hills, layers, shape, times, union } from "./scene.ts";

/**
 * index.ts looks these names up in its further words, so a new spelling has to be made in both
 * places. In the gallery, the lamps at 88, 240 and 392 match the centres of the pictures, for
 * instance 48 + 80 / 2 = 88, and the pale cones of light come before the pictures so that they
 * fall on the wall behind. In the music room, eighteen places for black keys lose those where i %
 * 7 is 2 or 6, which leaves thirteen keys in groups of two and three.
 */
export const learning: Record<string, () => Drawing> = {
  "Art Gallery": () =>
    layers(
      wall("#ede6df", "#ffffff"),
      boards("#c9a685"),
      box("#e3dad1", 0, 0, 480, 16),
      [88, 240, 392].map((x) => [
        bar("#8d8a8f", x, 16, x, 26, 1.6),
        face("#8d8a8f", [x - 6, 26], [x + 6, 26], [x + 9, 34], [x - 9, 34]),
        shape("#fffbe8", polygon([x - 9, 34], [x + 9, 34], [x + 52, 170], [x - 52, 170]), 0.4),
      ]),
      picture(
        48,
        74,
        80,
        62,
        "#c9a05f",
        box(["#f3b98c", "#f7dcae"], 40, 60, 140, 150),
        disc("#fdf3d6", 92, 102, 12),
        box("#6f9aa8", 40, 114, 140, 150),
        box("#8fb5bf", 40, 120, 140, 123),
      ),
      picture(
        192,
        62,
        96,
        84,
        "#6d5f66",
        box("#f4ead8", 180, 50, 300, 160),
        box("#cf7261", 192, 62, 232, 96),
        box("#6f94ad", 236, 100, 288, 146),
        box("#e6b75f", 192, 122, 232, 146),
        bar("#4d4650", 234, 62, 234, 146, 3),
        bar("#4d4650", 192, 98, 288, 98, 3),
        bar("#4d4650", 192, 120, 234, 120, 3),
      ),
      picture(
        352,
        74,
        80,
        62,
        "#c9a05f",
        box("#c6d8cd", 340, 60, 440, 150),
        face("#8aa87f", [352, 140], [376, 96], [400, 140]),
        disc("#d98b7a", 412, 100, 10),
        disc("#e3b765", 398, 116, 7),
        disc("#7f9fb5", 418, 120, 8),
      ),
      [88, 240, 392].map((x) => box("#ffffff", x - 11, 160, x + 11, 168, 1)),
      box("#a98669", 176, 268, 304, 276, 2),
      [184, 290].map((x) => box("#8f6f56", x, 276, x + 6, 292)),
      // Ropes before the pictures.
      [44, 132, 348, 436].map((x) => [
        box("#c9a05f", x - 1.6, 226, x + 1.6, 268),
        disc("#d8b373", x, 224, 4),
        disc("#b88f52", x, 268, 7, 2.4),
      ]),
      [
        [44, 132],
        [348, 436],
      ].map(([a, b]) =>
        shape("#b5554c", pathFrom(`M${a} 230Q${(a! + b!) / 2} 256 ${b} 230V233.4Q${(a! + b!) / 2} 259.4 ${a} 233.4Z`)),
      ),
    ),
  // The chalk marks must follow the board, as they are plain shapes lying on it. The ring and the
  // triangle are outlines made by cutting a smaller figure out of a larger one. The tables come
  // near the end because they stand in front of the wall. Each is 112 wide, so the tables at 40,
  // 184 and 328 have their centres at 96, 240 and 384, the list used for the books. A table top
  // lies at 326 - 56 = 270, which is where the books end; raising the tables means raising the
  // books too.
  Classroom: () =>
    layers(
      wall("#e9ead9", "#c9b18f"),
      boards("#d9b792"),
      box("#b08a66", 112, 52, 368, 186, 3),
      box("#4f7a6b", 119, 59, 361, 179),
      shape("#648c7d", pathFrom("M130 150C180 120 260 170 350 126V172H130Z"), 0.35),
      box("#c9a27c", 112, 184, 368, 191, 1),
      [156, 170, 300].map((x, i) => box(["#ffffff", "#f6d98a", "#ffffff"][i]!, x, 181.5, x + 9, 184.5, 1)),
      bar("#eef4ef", 146, 96, 150, 80, 2),
      bar("#eef4ef", 154, 96, 150, 80, 2),
      bar("#eef4ef", 147.6, 91, 152.4, 91, 1.8),
      shape("#eef4ef", ellipse(176, 88, 8).subtract(ellipse(176, 88, 6))),
      shape(
        "#eef4ef",
        polygon([196, 96], [206, 80], [216, 96]).subtract(polygon([199, 94.4], [206, 83.4], [213, 94.4])),
      ),
      view(
        20,
        70,
        62,
        92,
        "#fdfaf2",
        box(["#a9dbf0", "#eaf5ee"], 10, 60, 100, 180),
        cloud(52, 96, 28),
        tree(62, 162, 48, "#83bd8e"),
      ),
      // A map and the alphabet of colours on the right.
      picture(
        400,
        70,
        58,
        40,
        "#b98d68",
        box("#a9d2e0", 390, 60, 470, 120),
        shape(
          "#a9cf9f",
          pathFrom(
            "M408 80C416 74 424 78 424 86C424 94 414 100 410 94ZM432 76C444 72 456 80 450 90C442 98 434 90 432 84Z",
          ),
        ),
      ),
      ["#d98b7a", "#e3b765", "#8fb58a", "#7fa7bd", "#a594bd"].map((colour, i) =>
        face(colour, [396 + i * 14, 128], [408 + i * 14, 128], [402 + i * 14, 140]),
      ),
      [40, 184, 328].map((x) => table(x, 326, 112, 56, "#b9825a")),
      [96, 240, 384].map((x, i) => [
        box(["#c9756b", "#6f9aa8", "#8aa87f"][i]!, x - 30, 264, x - 2, 270, 1),
        box("#f4efe2", x - 28, 260, x - 4, 264, 0.6),
      ]),
    ),
  // The curve on the screen is four bars, each starting where the one before ends, so a moved
  // point has to be changed twice. In the table of elements the condition leaves out columns 1 to
  // 5 of the top row and 1 to 3 of the second; the other three rows are full, which makes 32
  // cells. The liquid in the round flask is the same ellipse cut to what lies below 176, its
  // middle, and is therefore half full. In the test tubes the coloured box simply covers the glass
  // from 188 down.
  Laboratory: () =>
    layers(
      wall("#dbe7ea", "#b9cbd1"),
      tiles("#e6ecec", "#d3dede"),
      // Shelves with bottles.
      [92, 146].map((y, row) => [
        box("#a9bcc4", 30, y, 170, y + 5, 1),
        times(7, (i) => {
          // The lower shelf starts three colours further on, so bottles above each other differ:
          // the first is colour 0 on the upper shelf and colour 3 on the lower. The remainder
          // keeps the index within the seven colours.
          const colour = ["#d98b8b", "#e5bd72", "#8fc19b", "#7fb4cf", "#a79acb", "#e0a183", "#86c3bd"][
            (i + row * 3) % 7
          ]!;
          // Left side of the bottle. The last one starts at 38 + 6 * 19 = 152 and ends at 163,
          // inside the shelf that runs to 170. Flasks spread 2 units beyond either side of the 11
          // taken by a jar, and the step of 19 leaves room for that.
          const x = 38 + i * 19;
          // Odd places get a cone-shaped flask, even ones a straight jar with a stopper, and y is
          // the shelf top on which both stand. The liquid of the flask has to follow its slanting
          // sides: they go from x + 3 to x - 2 over 15 units, so 6 units down, at y - 9, the left
          // side is at x + 3 - 2 = x + 1, the corner used for the colour. A change to the slope or
          // the filling height needs new corners. The stopper comes last and overlaps the jar by
          // one unit.
          return i % 2
            ? [
                box("#f3f8f9", x + 3, y - 26, x + 8, y - 14),
                face("#f3f8f9", [x + 3, y - 15], [x + 8, y - 15], [x + 13, y], [x - 2, y]),
                face(colour, [x + 1, y - 9], [x + 10, y - 9], [x + 13, y], [x - 2, y]),
              ]
            : [
                box("#f3f8f9", x, y - 22, x + 11, y, 2),
                box(colour, x, y - 13, x + 11, y, 2),
                box("#8fa3ad", x + 2, y - 26, x + 9, y - 21, 1),
              ];
        }),
      ]),
      // A screen with a curve, and a table of elements.
      box("#7b8d98", 214, 54, 330, 128, 4),
      box("#34505f", 220, 60, 324, 122, 1),
      times(5, (i) => box("#41616f", 220, 72 + i * 11, 324, 72.8 + i * 11)),
      bar("#8fe0bd", 226, 108, 250, 88, 2),
      bar("#8fe0bd", 250, 88, 272, 100, 2),
      bar("#8fe0bd", 272, 100, 294, 74, 2),
      bar("#8fe0bd", 294, 74, 318, 84, 2),
      box("#fbfbf8", 366, 52, 458, 126, 2),
      times(8, (i) =>
        times(5, (j) =>
          j < 2 && i > 0 && i < 6 - j * 2
            ? []
            : box(
                ["#d99a8b", "#e5c385", "#9cc3a4", "#93b8cc"][(i + j) % 4]!,
                372 + i * 10.2,
                62 + j * 11,
                380.6 + i * 10.2,
                71 + j * 11,
                0.6,
              ),
        ),
      ),
      // The bench.
      box("#9fb2bb", 40, 216, 440, 264),
      [50, 128, 206, 284, 362].map((x) => [
        box("#aec0c8", x, 226, x + 68, 258, 1.5),
        box("#7f949f", x + 24, 232, x + 44, 235, 1),
      ]),
      box("#f4f7f7", 32, 206, 448, 217, 2),
      // A flask over a flame, test tubes, a microscope.
      bar("#7f949f", 100, 206, 100, 148, 2.6),
      bar("#7f949f", 100, 164, 130, 164, 2),
      shape("#f3f8f9", ellipse(128, 176, 14)),
      shape("#8fc19b", ellipse(128, 176, 14).intersect(polygon([110, 176], [146, 176], [146, 194], [110, 194]))),
      box("#f3f8f9", 124.5, 150, 131.5, 166),
      shape("#f0a35f", pathFrom("M128 192C133 197 133 203 128 204C123 203 123 197 128 192Z")),
      box("#b98d68", 214, 196, 270, 206, 1),
      times(4, (i) => [
        box("#f3f8f9", 220 + i * 13, 176, 227 + i * 13, 204, 3),
        box(["#d98b8b", "#7fb4cf", "#e5bd72", "#a79acb"][i]!, 220 + i * 13, 188, 227 + i * 13, 204, 3),
      ]),
      box("#5f717d", 350, 201, 390, 207, 2),
      shape("#5f717d", pathFrom("M380 204C392 196 392 172 376 166L372 172C382 178 382 192 372 201Z")),
      shape("#7b8d98", polygon([356, 160], [366, 154], [380, 182], [370, 187])),
      box("#5f717d", 354, 190, 380, 194, 1),
    ),
  // The outer shelves run a little over the edges of the field, from -6 and to 484. The inner ones
  // end at 184 and begin again at 294, and the window with its sill, 196 to 292, just fits
  // between. Window, lamp, sofa and rug share the centre 244. The seeds 5, 8, 11 and 14 stay
  // distinct even after shelf adds 7 per row, so no two rows of books are rolled from the same
  // seed. The rungs of the ladder shift left by about 2.2 for every 22 upwards, which is the lean
  // of its rails.
  Library: () =>
    layers(
      wall("#e5d2b9", "#a57f60"),
      boards("#c79b74"),
      [0, 96, 300, 396].map((x, i) =>
        shelf({ x: x - 6, y: 264, width: 94, height: 226, rows: 6, wood: "#a57f60", seed: 5 + i * 3 }),
      ),
      view(
        206,
        56,
        76,
        122,
        "#f6ead3",
        box(["#a9dbf0", "#f0f4e6"], 190, 40, 300, 190),
        cloud(252, 90, 34),
        hills("#b9d8b0", 162, 6, 7, 5),
        tree(226, 178, 56, "#83bd8e"),
      ),
      hangingLamp(244, 8, 40, "#6f8f83"),
      sofa(202, 268, 84, "#b5655a"),
      rug(244, 318, 280, 50, "#8fa58d"),
      // A ladder leaning on the shelves.
      bar("#d3ab7f", 388, 266, 366, 44, 4),
      bar("#d3ab7f", 410, 266, 386, 44, 4),
      times(9, (i) => bar("#c39a6f", 386 - i * 2.2, 246 - i * 22, 407 - i * 2.3, 246 - i * 22, 3)),
    ),
  "Music Room": () =>
    layers(
      wall("#e6d6dd", "#f7f0f2"),
      boards("#c99f7c"),
      view(
        48,
        60,
        80,
        106,
        "#ffffff",
        box(["#a9dbf0", "#f1f3e8"], 30, 40, 150, 190),
        cloud(88, 94, 32),
        tree(74, 166, 60, "#83bd8e"),
      ),
      curtains(42, 60, 92, 110, "#8aa3c4"),
      // Lines of music run along the wall.
      times(5, (i) =>
        shape(
          "#cdb8c3",
          pathFrom(
            `M180 ${66 + i * 8}C250 ${50 + i * 8} 330 ${96 + i * 8} 460 ${62 + i * 8}V${63.2 + i * 8}C330 ${97.2 + i * 8} 250 ${51.2 + i * 8} 180 ${67.2 + i * 8}Z`,
          ),
        ),
      ),
      [
        [212, 84, 0],
        [246, 72, 1],
        [284, 92, 0],
        [322, 86, 1],
        [364, 100, 0],
        [404, 80, 1],
        [438, 78, 0],
      ].map(([x, y, flag]) => [
        disc("#a5859a", x!, y!, 5, 3.8).turn("*", -20),
        bar("#a5859a", x! + 4.4, y! - 1, x! + 4.4, y! - 24, 1.6),
        flag
          ? shape(
              "#a5859a",
              pathFrom(
                `M${x! + 4} ${y! - 25}C${x! + 14} ${y! - 18} ${x! + 14} ${y! - 12} ${x! + 9} ${y! - 6}C${x! + 11} ${y! - 13} ${x! + 8} ${y! - 15} ${x! + 4} ${y! - 17}Z`,
              ),
            )
          : [],
      ]),
      // A piano with its stool.
      box("#6b4b46", 186, 148, 316, 268, 3),
      box("#7d5a53", 186, 148, 316, 156, 2),
      box("#5c3f3b", 196, 164, 306, 196, 2),
      box("#7d5a53", 178, 204, 324, 214, 2),
      box("#fbf7ee", 184, 198, 318, 206, 1),
      times(18, (i) => (i % 7 === 2 || i % 7 === 6 ? [] : box("#3d2f33", 189 + i * 7.2, 198, 192 + i * 7.2, 202.6))),
      box("#5c3f3b", 196, 222, 306, 262, 2),
      box("#fbf7ee", 232, 170, 270, 196, 1),
      times(4, (i) => box("#c9bfc4", 236, 175 + i * 5, 266, 176.2 + i * 5)),
      box("#a94f5c", 222, 270, 280, 280, 3),
      [228, 268].map((x) => box("#5c3f3b", x, 280, x + 5, 302)),
      // A guitar on its stand and a drum.
      bar("#7d5a53", 384, 164, 384, 214, 6),
      box("#4f3b3b", 379, 150, 389, 168, 2),
      shape("#d99a5b", union(ellipse(384, 222, 15, 14), ellipse(384, 246, 21, 19))),
      disc("#6b4b46", 384, 228, 6),
      bar("#4f3b3b", 368, 268, 376, 256, 2.4),
      bar("#4f3b3b", 400, 268, 392, 256, 2.4),
      box("#c9655c", 420, 232, 466, 266, 3),
      disc("#f7efe3", 443, 232, 23, 6),
      times(4, (i) => bar("#f2d9a6", 424 + i * 12, 238, 430 + i * 12, 262, 1.6)),
      rug(250, 318, 260, 48, "#a9869a"),
    ),
};
