/*
 * Maps display names to functions that draw flat patterns over a picture of 480 by 360. Nothing is
 * drawn until a function is called, and each call builds a new Drawing from a full background and
 * the shapes on top. Repeated shapes of one colour are gathered with together, and rows of them
 * are flattened first. Grids begin or end outside the frame where a shifted row would otherwise
 * leave a gap. The scattered patterns use fixed seeds.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar, line } from "./buildings.ts";
import { sky } from "./nature.ts";
import { box, dice, disc, hexagon, layers, shape, starCorners, times, together } from "./scene.ts";

/** Squared paper. */
const squares = (colour: string): Drawing =>
  together(colour, [
    ...times(25, (i) => rectangle(i * 20 - 0.5, 0, i * 20 + 0.5, 360)),
    ...times(19, (i) => rectangle(0, i * 20 - 0.5, 480, i * 20 + 0.5)),
  ]);

export const patterns: Record<string, () => Drawing> = {
  "Sun Rays": () =>
    layers(
      box("#fbe3b5", 0, 0, 480, 360),
      together(
        "#f8d595",
        times(12, (i) => {
          // A ray covers the first 15 degrees of each 30 degree step: for i = 1 it runs from 30 to
          // 45. The length of 420 is more than the 306 or so to the farthest corner, so the outer
          // ends stay out of sight.
          const [a, b] = [(i * Math.PI) / 6, ((i + 0.5) * Math.PI) / 6];
          return polygon(
            [240, 190],
            [240 + 420 * Math.cos(a), 190 + 420 * Math.sin(a)],
            [240 + 420 * Math.cos(b), 190 + 420 * Math.sin(b)],
          );
        }),
      ),
      shape("#fdf0d3", ellipse(240, 190, 70), 0.7),
    ),
  // Odd rows move 20 to the left, half a step. Thirteen dots then reach from 20 to 500 or from 0
  // to 480, which fills both kinds of row.
  Dots: () =>
    layers(
      box("#cfe6ec", 0, 0, 480, 360),
      together(
        "#ddeff3",
        times(9, (row) => times(13, (i) => ellipse(20 + i * 40 - (row % 2) * 20, 20 + row * 40, 9))).flat(),
      ),
    ),
  // Stripes are 40 wide and 80 apart, and shift 370 to the right on their way up. The first
  // therefore starts at -360 at the bottom, and the ends at -10 and 370 lie outside the frame.
  Stripes: () =>
    layers(
      box("#f6d3d6", 0, 0, 480, 360),
      together(
        "#f9e0e1",
        times(12, (i) => polygon([i * 80 - 360, 370], [i * 80 - 320, 370], [i * 80 + 50, -10], [i * 80 + 10, -10])),
      ),
    ),
  // Control points swing 30 above and below the row's level, which makes crests and troughs. Odd
  // rows are shifted by 40, half an arc. Each wave is filled down to 370, and the next, 70 lower,
  // covers its lower part.
  Waves: () =>
    layers(
      box("#d5eae6", 0, 0, 480, 360),
      ["#c5e2dd", "#b3d8d3", "#a1cdc8", "#90c2be"].map((colour, row) =>
        shape(
          colour,
          pathFrom(
            `M-20 ${100 + row * 70}${times(7, (i) => `Q${i * 80 + 20 - (row % 2) * 40} ${(i % 2 ? 130 : 70) + row * 70} ${i * 80 + 60 - (row % 2) * 40} ${100 + row * 70}`).join("")}V370H-20Z`,
          ),
        ),
      ),
    ),
  Triangles: () => {
    const roll = dice(17);
    const colours = ["#b9c9e6", "#c5d3eb", "#adbfe0", "#d1dcf0", "#bccbe8"];
    return layers(
      box("#c5d3eb", 0, 0, 480, 360),
      colours.map((colour, tint) =>
        together(
          colour,
          times(6, (row) =>
            times(15, (i) => ({ i, tint: Math.floor(roll() * 5) }))
              .filter((one) => one.tint === tint)
              .map(({ i }) => {
                // Triangles are 70 wide but only 35 apart, so an upright one and an inverted one
                // interlock. Using i + row flips the order from row to row. The columns run from
                // -35 to 525, past both edges.
                const [x, y, up] = [i * 35 - 35, row * 60, (i + row) % 2 === 0];
                return up
                  ? polygon([x, y + 60], [x + 35, y], [x + 70, y + 60])
                  : polygon([x, y], [x + 70, y], [x + 35, y + 60]);
              }),
          ).flat(),
        ),
      ),
    );
  },
  Confetti: () => {
    const roll = dice(23);
    const colours = ["#f0a3b2", "#f4cd86", "#9ad0c2", "#a9b9e6", "#cfaee0"];
    return layers(
      box("#fdf8ef", 0, 0, 480, 360),
      colours.map((colour) =>
        together(
          colour,
          times(26, (i) => {
            const [x, y, size] = [roll(0, 480), roll(0, 360), roll(4, 7)];
            const piece =
              i % 3 ? rectangle(x - size, y - size * 0.45, x + size, y + size * 0.45, 1) : ellipse(x, y, size * 0.7);
            // Turns the piece in place, so piece itself is returned. The round ones take this roll
            // as well.
            piece.rotate(roll(0, 180));
            return piece;
          }),
        ),
      ),
    );
  },
  // Odd rows shift by 27, half of 54. A row step of 46.8 then puts neighbours in the next row
  // about 54 away too, as the root of 27² + 46.8² shows.
  Honeycomb: () =>
    layers(
      box("#f6d58f", 0, 0, 480, 360),
      together("#f9e0a9", times(9, (row) => times(10, (i) => hexagon(i * 54 + (row % 2) * 27, row * 46.8, 28))).flat()),
    ),
  Hearts: () =>
    layers(
      box("#f7d5dd", 0, 0, 480, 360),
      together(
        "#f2bfcb",
        times(6, (row) =>
          times(8, (i) => {
            // Odd rows start 34 further left, at -16 instead of 18, so the hearts sit between
            // those of the row above.
            const [x, y] = [i * 68 - (row % 2) * 34 + 18, row * 66 + 14];
            return pathFrom(
              `M${x} ${y + 15}C${x - 22} ${y} ${x - 14} ${y - 15} ${x} ${y - 5}C${x + 14} ${y - 15} ${x + 22} ${y} ${x} ${y + 15}Z`,
            );
          }),
        ).flat(),
      ),
    ),
  "Night Pattern": () =>
    layers(
      sky("#39406f"),
      together(
        "#4a5286",
        times(7, (row) =>
          times(9, (i) => polygon(...starCorners(i * 60 - (row % 2) * 30 + 10, row * 58 + 12, 11))),
        ).flat(),
      ),
      together(
        "#565f96",
        times(6, (row) => times(9, (i) => ellipse(i * 60 + (row % 2 ? 10 : 40), row * 58 + 41, 3))).flat(),
      ),
    ),
  "Graph Paper": () => layers(box("#fdfcf7", 0, 0, 480, 360), squares("#d5e3ee"), box("#ecb5b5", 58.8, 0, 61.2, 360)),
  // The origin is at (240, 180) and one unit of the axes is one unit of the picture: the tick for
  // -200 is at x = 40, and the one for 100 on the upright axis at y = 80. Ticks, heavier grid
  // lines and labels hold these places separately and must move together.
  Coordinates: () => {
    // Strokes of the digits, on a grid of 2 by 4.
    const strokes: Record<string, [number, number][][]> = {
      "0": [
        [
          [0, 0],
          [2, 0],
          [2, 4],
          [0, 4],
          [0, 0],
        ],
      ],
      "1": [
        [
          [0.4, 0.8],
          [1.2, 0],
          [1.2, 4],
        ],
      ],
      "2": [
        [
          [0, 0],
          [2, 0],
          [2, 2],
          [0, 2],
          [0, 4],
          [2, 4],
        ],
      ],
      x: [
        [
          [0, 1],
          [2, 4],
        ],
        [
          [2, 1],
          [0, 4],
        ],
      ],
      y: [
        [
          [0, 1],
          [1, 2.6],
        ],
        [
          [2, 1],
          [0.2, 4.6],
        ],
      ],
      "-": [
        [
          [0.2, 2],
          [1.8, 2],
        ],
      ],
    };
    // (x, y) is the top left corner of the text. A sign is 2 wide with a gap of 1, so at size 2
    // the signs of "-200" from x = 26 start at 26, 32, 38 and 44. Signs without an entry in
    // strokes would throw.
    const write = (text: string, x: number, y: number, size = 2): Drawing =>
      layers(
        [...text].map((sign, i) =>
          strokes[sign]!.map((points) =>
            line(
              "#6c7a92",
              points.map(([px, py]) => [x + (px + i * 3) * size, y + py * size]),
              1.3,
            ),
          ),
        ),
      );
    return layers(
      box("#fdfdfa", 0, 0, 480, 360),
      squares("#e3eaf1"),
      together("#c3d1df", [
        ...[40, 140, 340, 440].map((x) => rectangle(x - 0.7, 0, x + 0.7, 360)),
        ...[80, 280].map((y) => rectangle(0, y - 0.7, 480, y + 0.7)),
      ]),
      bar("#7f8fa9", 0, 180, 476, 180, 2),
      bar("#7f8fa9", 240, 360, 240, 4, 2),
      shape("#7f8fa9", polygon([480, 180], [470, 175], [470, 185])),
      shape("#7f8fa9", polygon([240, 0], [235, 10], [245, 10])),
      [40, 140, 340, 440].map((x) => bar("#7f8fa9", x, 176, x, 184, 2)),
      [80, 280].map((y) => bar("#7f8fa9", 236, y, 244, y, 2)),
      write("-200", 26, 190),
      write("-100", 126, 190),
      write("100", 332, 190),
      write("200", 432, 190),
      write("100", 248, 76),
      write("-100", 248, 276),
      write("0", 246, 190),
      write("x", 462, 160, 2.2),
      write("y", 252, 8, 2.2),
      disc("#d98b8b", 240, 180, 3),
    );
  },
};
