/*
 * Maps room names to functions that compose an interior from ready-made furniture and plain
 * shapes. A room is painted from back to front: wall and floor come first, then windows and
 * pictures, then what stands before them, so moving an entry in the list changes what it hides.
 * Positions are fixed numbers in picture coordinates, also for the scene inside a window or frame.
 * Things that touch, such as a lamp and the chest under it, are matched by those numbers alone.
 * Nested lists from map and times go straight into layers.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import {
  boards,
  curtains,
  floorLine,
  hangingLamp,
  picture,
  pot,
  rug,
  shelf,
  sofa,
  table,
  tiles,
  view,
  wall,
} from "./interior.ts";
import { cloud, fir, tree } from "./nature.ts";
import { box, disc, face, hills, layers, shape, times } from "./scene.ts";

/**
 * The scene given to view or picture uses the coordinates of the room, so it has to be shifted
 * along with its opening. In the living room the window spans 72 to 168 across and 62 to 170 down,
 * while its sky runs from 60 to 190 and from 50 to 180; the surplus leaves no bare strip at the
 * frame. The curtains start 6 further left and are 12 wider, which makes them overhang both sides
 * equally.
 */
export const rooms: Record<string, () => Drawing> = {
  "Living Room": () =>
    layers(
      wall("#efe0cc", "#fbf6ec"),
      boards("#d2ab85"),
      view(
        72,
        62,
        96,
        108,
        "#fdfaf3",
        box(["#a9dbf0", "#e9f5f0"], 60, 50, 190, 180),
        cloud(112, 96, 34),
        hills("#b5d9b0", 154, 7, 5, 4),
        tree(150, 168, 44, "#83bd8e"),
      ),
      curtains(66, 62, 108, 112, "#d99a86"),
      picture(
        246,
        70,
        44,
        34,
        "#b98d68",
        box("#cfe3e6", 240, 60, 300, 120),
        disc("#f4d58a", 276, 80, 6),
        face("#7fa9a0", [240, 110], [262, 82], [284, 110]),
        face("#95bcae", [262, 110], [280, 90], [300, 110]),
      ),
      picture(
        308,
        78,
        26,
        32,
        "#b98d68",
        box("#f2d9c8", 300, 70, 340, 120),
        disc("#c9756b", 321, 92, 8),
        bar("#7f9c77", 321, 100, 321, 112, 1.6),
      ),
      sofa(216, 268, 150, "#7fa3a8"),
      shape("#e8bd6f", polygon([236, 236], [252, 222], [266, 236], [252, 250])),
      shelf({ x: 404, y: 264, width: 62, height: 152, rows: 4, wood: "#b98d68", seed: 4 }),
      pot(36, 270, 74),
      // A standing lamp beside the sofa.
      bar("#8d7a6b", 386, 180, 386, 266, 2.4),
      box("#8d7a6b", 378, 263, 394, 267, 1.5),
      face("#f6dfa6", [374, 184], [398, 184], [393, 160], [379, 160]),
      rug(250, 316, 270, 52, "#d9a08d"),
    ),
  // Odd rows of wall dots shift by 27, half of the step of 54. The stars take their x from the
  // list and their height from the index: 62 + ((i * 29) % 60) gives 62, 91, 120, 89 and 118,
  // uneven without any dice. In the bed, the blanket and the pillow meet at x = 78, and the
  // lighter strip lies over the blanket as its folded edge. Drawer knobs sit at y + 7.5, the
  // middle of a drawer 15 high, and the lamp stem ends at 200, the top of the chest.
  Bedroom: () =>
    layers(
      wall("#cfdcea", "#f4f7fa"),
      times(9, (i) => times(4, (j) => disc("#dde7f1", 30 + i * 54 + (j % 2) * 27, 26 + j * 56, 2.6))),
      boards("#d9bb98"),
      view(
        196,
        50,
        92,
        96,
        "#ffffff",
        box(["#2e3a67", "#6d6a9c"], 180, 40, 300, 160),
        disc("#f8efcf", 262, 78, 11),
        [208, 226, 240, 276, 218].map((x, i) => disc("#ffffff", x, 62 + ((i * 29) % 60), 1.2)),
        hills("#3f4a73", 138, 6, 6, 3),
      ),
      curtains(190, 50, 104, 100, "#9c8fc0"),
      // The bed.
      box("#b68f70", 28, 168, 40, 268, 3),
      box("#b68f70", 158, 206, 168, 268, 3),
      box("#c9a382", 36, 226, 162, 256),
      box("#fbfaf6", 40, 206, 160, 232, 7),
      shape("#e9a796", pathFrom("M78 206H156C162 206 164 210 164 214V246H78Z")),
      shape("#f2bcae", pathFrom("M78 206H94V246H78Z")),
      box("#ffffff", 42, 192, 78, 212, 7),
      // A chest of drawers with a lamp.
      box("#c9a382", 322, 200, 398, 266, 2),
      [206, 226, 246].map((y) => [box("#d8b596", 327, y, 393, y + 15, 1), disc("#97765c", 360, y + 7.5, 2)]),
      face("#f8dfa2", [340, 184], [366, 184], [361, 164], [345, 164]),
      bar("#97765c", 353, 184, 353, 200, 3),
      picture(
        336,
        86,
        48,
        36,
        "#ffffff",
        box("#bfe0da", 330, 80, 390, 130),
        disc("#f5cf7c", 360, 104, 9),
        face("#f5cf7c", [352, 108], [368, 108], [360, 118]),
      ),
      shelf({ x: 420, y: 266, width: 52, height: 120, rows: 3, wood: "#c9a382", seed: 9 }),
      rug(240, 316, 220, 46, "#b3a7d3"),
    ),
  // The tile joints are drawn before the window and the cupboards, which then cover them. The
  // lists of x positions leave gaps on purpose: the wall cupboards jump from 104 to 332 to keep
  // the window from 196 to 288 free, and the lower doors jump from 114 to 264 to make room for the
  // cooker from 164 to 258. The fruit comes before its bowl, so the rim at y = 190 hides the lower
  // half of it. Jars take their colour by index, so the list of places and the list of colours
  // need the same length.
  Kitchen: () =>
    layers(
      wall("#f3ead8", "#fbf6ec"),
      tiles("#ece5da", "#cfdcd8"),
      box("#dfe9e4", 0, 126, 480, 200),
      times(24, (i) => box("#cfddd7", i * 20, 126, i * 20 + 1, 200)),
      times(4, (i) => box("#cfddd7", 0, 126 + i * 19, 480, 127 + i * 19)),
      view(
        196,
        60,
        92,
        62,
        "#ffffff",
        box(["#a9dbf0", "#eaf5ee"], 180, 50, 300, 140),
        cloud(250, 88, 34),
        hills("#b5d9b0", 112, 5, 6, 2),
      ),
      // Wall cupboards.
      [20, 62, 104, 332, 374].map((x) => [
        box("#8fb0a9", x, 44, x + 40, 110, 1.5),
        box("#9fbeb7", x + 4, 48, x + 36, 106, 1),
        box("#f2e2bd", x + 31, 84, x + 33, 96, 1),
      ]),
      box("#eef0ee", 420, 92, 470, 266, 4),
      box("#dfe3e2", 420, 158, 470, 161),
      box("#a9b1b3", 426, 124, 429, 150, 1),
      box("#a9b1b3", 426, 168, 429, 200, 1),
      // The worktop with its cupboards and the cooker.
      box("#8fb0a9", 8, 206, 412, 264),
      box("#b98d68", 2, 198, 416, 208, 2),
      [14, 64, 114, 264, 314, 364].map((x) => [
        box("#9fbeb7", x, 214, x + 44, 258, 1),
        box("#f2e2bd", x + 34, 220, x + 37, 232, 1),
      ]),
      box("#f1f2f0", 164, 200, 258, 264, 1),
      box("#5b6470", 174, 222, 248, 254, 3),
      box("#76818e", 178, 226, 244, 250, 2),
      [178, 198, 224, 244].map((x) => disc("#8f979c", x, 212, 3.2)),
      box("#4f5761", 170, 195, 252, 199, 1),
      // A pot, jars and a bowl of fruit.
      box("#d3675c", 184, 176, 214, 195, 3),
      box("#b9554b", 180, 174, 218, 178, 2),
      [286, 304, 322].map((x, i) => [
        box(["#e9c79c", "#d99a7f", "#b7c9a2"][i]!, x, 178, x + 13, 198, 2),
        box("#9a7a60", x - 0.5, 174, x + 13.5, 179, 1),
      ]),
      disc("#e0a35c", 70, 190, 6),
      disc("#cf6f5f", 80, 189, 6),
      disc("#a9bd6b", 90, 190, 6),
      shape("#f7f3ea", pathFrom("M56 190H104C104 196 96 198.5 88 198.5H72C64 198.5 56 196 56 190Z")),
      hangingLamp(242, 14, 44, "#d3675c"),
    ),
  // The chalk figures are outlines made by cutting a smaller shape out of a larger one: a radius
  // of 6 from a radius of 8 leaves a ring 2 thick, and the triangle works the same way. The tables
  // start at 40, 184 and 328 and are 112 wide, so their middles are 96, 240 and 384, the numbers
  // used for the books. The books end at y = 270, which is 326 - 56 from the table call. Change
  // both lists together, or the books leave their tables.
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
  // Shelves 94 wide start at -6, 90, 294 and 390. The outer ones run past the picture, and the
  // space from 184 to 294 is left for the window. The seeds 5, 8, 11 and 14 differ so that the
  // shelves need not look alike. Ladder rungs rise by 22 and move left by 2.2 and 2.3, close to
  // the slope of the two rails: the last, at y = 70, runs from 368.4 to 388.6, where the rails are
  // at about 368.6 and 388.8. New rail ends need new steps here.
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
  // In the coloured table on the wall, the condition leaves out cells 1 to 5 of the first row and
  // 1 to 3 of the second, so 32 of 40 remain and the top has a notch. The curve on the screen is a
  // chain of bars, each starting where the last one ended. The liquid in the round flask is the
  // same circle cut at y = 176, its middle, so it follows the glass exactly. The flame begins at
  // 192, just under the flask, which ends at 190.
  Laboratory: () =>
    layers(
      wall("#dbe7ea", "#b9cbd1"),
      tiles("#e6ecec", "#d3dede"),
      // Shelves with bottles.
      [92, 146].map((y, row) => [
        box("#a9bcc4", 30, y, 170, y + 5, 1),
        times(7, (i) => {
          // Seven bottles and seven colours mean that a shelf shows each colour once. The second
          // shelf starts three further on, at index 3, so equal colours do not stand above each
          // other.
          const colour = ["#d98b8b", "#e5bd72", "#8fc19b", "#7fb4cf", "#a79acb", "#e0a183", "#86c3bd"][
            (i + row * 3) % 7
          ]!;
          // Bottles stand 19 apart, from 38 to 152. The widest kind covers x - 2 to x + 13, so
          // neighbours do not touch and the last ends at 165, before the end of the shelf at 170.
          const x = 38 + i * 19;
          // Odd places get a cone-shaped flask, even ones a straight jar with a stopper. The
          // liquid's upper corners, x + 1 and x + 10 at y - 9, lie on the sloping sides of the
          // glass: 6 of the 15 units down, a side has moved 2 of its 5 outwards. A new liquid
          // level needs new corners by the same sum.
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
  // The wall joints end 9 above floorLine, so they follow if that value changes, unlike the fixed
  // numbers elsewhere in the room. The head of the spanner is a disc with a smaller circle cut out
  // and a slot above it; the slot is 8.8 wide, twice the circle's radius of 4.4, so the jaws have
  // straight sides that open upwards. The bench top from 200 to 216 is drawn after the legs and
  // hides where they begin at 214. The vice and the toolbox both end at 200, resting on it. The
  // shelf here gets its own list of colours.
  Workshop: () =>
    layers(
      wall("#dfd0ba", "#b59676"),
      times(12, (i) => box("#d3c2a9", i * 40, 0, i * 40 + 1.4, floorLine - 9)),
      boards("#bf9a78"),
      box("#c4a27e", 150, 56, 330, 150, 2),
      // Tools on the board.
      box("#8a5f48", 168, 70, 174, 116, 2),
      box("#77828e", 158, 66, 186, 78, 2),
      bar("#d3675c", 206, 68, 206, 92, 6),
      bar("#8f9aa5", 206, 92, 206, 124, 2.6),
      shape("#aab4bc", polygon([224, 76], [244, 76], [238, 126], [230, 126])),
      box("#a5714f", 222, 62, 246, 78, 3),
      shape(
        "#77828e",
        ellipse(284, 78, 9)
          .subtract(ellipse(284, 75, 4.4))
          .subtract(polygon([279.6, 62], [288.4, 62], [288.4, 75], [279.6, 75])),
      ),
      bar("#77828e", 284, 84, 284, 122, 5),
      bar("#e0a35c", 308, 70, 308, 98, 6),
      bar("#8f9aa5", 308, 98, 308, 122, 2.6),
      view(
        38,
        62,
        76,
        78,
        "#fdf6e6",
        box(["#a9dbf0", "#eaf5ee"], 30, 50, 130, 150),
        cloud(80, 86, 30),
        fir(58, 140, 46, "#6fa58f"),
        fir(98, 140, 56, "#7db09a"),
      ),
      shelf({
        x: 372,
        y: 264,
        width: 92,
        height: 180,
        rows: 4,
        wood: "#b58d69",
        colours: ["#8f9aa5", "#d3675c", "#e0b35c", "#7f9f8a"],
        seed: 12,
      }),
      // The workbench.
      box("#97755a", 56, 214, 68, 266),
      box("#97755a", 312, 214, 324, 266),
      box("#a98565", 60, 236, 320, 244),
      box("#c69b72", 44, 200, 336, 216, 2),
      box("#6f7b87", 60, 184, 84, 200, 2),
      box("#8d99a5", 54, 186, 90, 191, 1),
      shape("#e6cfa6", polygon([150, 200], [214, 200], [204, 192], [158, 192])),
      box("#b5554c", 244, 178, 296, 200, 3),
      box("#93443c", 244, 186, 296, 189),
      shape("#b5554c", pathFrom("M258 178V172H282V178H278V175.4H262V178Z")),
      hangingLamp(240, 6, 50, "#6d8a83"),
    ),
};
