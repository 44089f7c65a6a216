/*
 * Composes whole rooms as flat vector drawings on a field 480 wide and 360 high, with y growing
 * downwards. A scene is a function that hands its parts to layers from back to front: wall and
 * floor first, then the window, then furniture and small things. Ready-made pieces such as
 * windows, shelves and lamps come from interior.ts, while plain boxes, discs and paths fill in
 * what is particular to one room. Positions are absolute, so things that touch do so because their
 * numbers agree; moving one piece means moving whatever stands on it.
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
  tiles,
  view,
  wall,
} from "./interior.ts";
import { cloud, fir, tree } from "./nature.ts";
import { box, disc, face, hills, layers, shape, times } from "./scene.ts";

/**
 * The keys double as the names shown in the list that index.ts builds, and its table of further
 * words refers to "Bedroom" and "Party Room" by spelling. Renaming one here without changing it
 * there makes the import of index.ts throw. Scatter that looks random is worked out from the index
 * with a remainder, so it comes out alike on each call: confetti piece 5 in the party room starts
 * at x 100 + 355 % 300 = 155 and y 318 + 115 % 34 = 331.
 */
export const home: Record<string, () => Drawing> = {
  // Odd rows of wall dots shift by 27, half the column step of 54, which gives a staggered
  // pattern. The stars take their heights from (i * 29) % 60, so they stand at 62, 91, 120, 89 and
  // 118. Sky and hills may overrun the window, as view cuts them to its opening. The curtains
  // start at 190 and are 104 wide, exactly the outer width of the frame around the opening from
  // 196 to 288. The blanket follows the bed ends because it laps over the foot end, reaching 164
  // where that begins at 158.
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
  // The wall tiles are a band from 126 to 200 with lines drawn over it, upright every 20 and level
  // every 19. They have to come before the window, whose sill reaches down to 133 and would
  // otherwise be crossed by them. The cooker is painted over the continuous worktop and base, in
  // the gap that the cupboard doors leave between 158 and 264. The pot ends at 195, where the hob
  // begins. The fruit comes before the bowl so that the bowl hides its lower half. Each jar takes
  // its colour by index, so a further jar needs a further colour.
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
  "Party Room": () =>
    layers(
      wall("#fbe6c8", "#fff6e6"),
      boards("#d9b08a"),
      // Garlands of little flags.
      [
        [-10, 170, 20],
        [150, 330, 14],
        [310, 490, 20],
      ].map(([from, to, y]) => [
        shape(
          "#c9ab8d",
          pathFrom(
            `M${from} ${y}Q${(from! + to!) / 2} ${y! + 60} ${to} ${y}V${y! + 1.4}Q${(from! + to!) / 2} ${y! + 61.4} ${from} ${y! + 1.4}Z`,
          ),
        ),
        times(7, (i) => {
          // Place of the flag along the cord, from 0 to 1. The 0.7 before the first flag equals
          // what remains after the last, 7.4 - 6.7, so the row is symmetrical: flag 0 sits at
          // about 0.095, flag 3 at exactly 0.5 and flag 6 at about 0.905. Changing the number of
          // flags means changing 7.4 with it.
          const part = (i + 0.7) / 7.4;
          // A point on the same quadratic curve that draws the cord. Its control point lies 60
          // below the ends, and 2 * 60 gives the 120 here; the two must change together or the
          // flags leave the cord. The control point is also midway across, so x advances evenly.
          // For the first garland the middle flag gets x = -10 + 180 * 0.5 = 80 and top = 20 + 120
          // * 0.25 = 50.
          const [x, top] = [from! + (to! - from!) * part, y! + 120 * part * (1 - part)];
          // A triangle 16 wide that points 18 downwards. It stays upright and does not turn with
          // the slope of the cord. Five colours serve seven flags, so flags 5 and 6 repeat the
          // first two. Flags come after the cord in the list and therefore cover it.
          return face(
            ["#e58f8f", "#f0c26c", "#8fc3b5", "#8fa9d6", "#c79ad0"][i % 5]!,
            [x - 8, top],
            [x + 8, top],
            [x, top + 18],
          );
        }),
      ]),
      view(
        196,
        92,
        88,
        92,
        "#ffffff",
        box(["#a9dbf0", "#eef4ea"], 180, 80, 300, 200),
        cloud(244, 122, 36),
        tree(220, 184, 56, "#83bd8e"),
      ),
      // Balloons in two bunches.
      [60, 420].map((x) =>
        [
          [-22, 122, "#e58f8f"],
          [20, 116, "#8fa9d6"],
          [-2, 92, "#f0c26c"],
          [2, 138, "#8fc3b5"],
        ].map(([dx, y, colour]) => [
          bar("#b9a08b", x + Number(dx), Number(y) + 20, x, 236, 1),
          disc(String(colour), x + Number(dx), Number(y), 17, 20),
          shape("#ffffff", ellipse(x + Number(dx) - 6, Number(y) - 8, 3.6, 5), 0.5),
        ]),
      ),
      // The table with a cake, cups and presents.
      shape("#f7f0ea", pathFrom("M116 222H364L374 276H106Z")),
      times(9, (i) =>
        shape(
          "#eadfd6",
          pathFrom(`M${108 + i * 29.4} 268Q${122 + i * 29.4} 286 ${137 + i * 29.4} 268V277H${108 + i * 29.4}Z`),
        ),
      ),
      box("#e9c9a5", 214, 196, 266, 222, 3),
      shape(
        "#f4a9b8",
        pathFrom(
          "M212 198C212 190 268 190 268 198V204Q261 212 254 204Q247 214 240 205Q233 213 226 204Q219 211 212 204Z",
        ),
      ),
      [226, 240, 254].map((x) => [
        box("#8fa9d6", x - 1.6, 180, x + 1.6, 192),
        shape("#f6bf58", ellipse(x, 176, 2.4, 4)),
      ]),
      [150, 174, 306, 330].map((x, i) => [
        face(["#e58f8f", "#8fc3b5", "#f0c26c", "#c79ad0"][i]!, [x - 7, 204], [x + 7, 204], [x + 5, 222], [x - 5, 222]),
        bar("#ffffff", x + 2, 206, x + 6, 194, 1.6),
      ]),
      box("#8fa9d6", 30, 276, 78, 312, 2),
      box("#f7e3ae", 50, 276, 58, 312),
      box("#f7e3ae", 26, 272, 82, 281, 2),
      box("#c79ad0", 404, 284, 440, 314, 2),
      box("#f6d0dc", 418, 284, 425, 314),
      box("#f6d0dc", 401, 280, 443, 288, 2),
      times(16, (i) =>
        box(
          ["#e58f8f", "#f0c26c", "#8fc3b5", "#8fa9d6"][i % 4]!,
          100 + ((i * 71) % 300),
          318 + ((i * 23) % 34),
          106 + ((i * 71) % 300),
          321 + ((i * 23) % 34),
          1,
        ).turn("*", i * 41),
      ),
    ),
  // The plank lines stop at floorLine - 9, the top edge of the skirting, so they do not run across
  // it. Tools are listed after their board, and nothing clips them to it. The spanner is a circle
  // with a smaller hole cut out; a slot as wide as that hole, 284 ± 4.4, continues up to 62, past
  // the rim at 69, and so opens the jaw. The handle starts at 84, inside the rim, to leave no gap.
  // The shelf gets its own colours in place of the usual book colours. On the bench, the top comes
  // after the legs and covers their upper ends.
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
