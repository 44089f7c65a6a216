/*
 * Builds four stage scenes, each held in a table under its name as a function that paints the
 * picture anew when called. The scenes share a canvas 480 wide and 360 high with y growing
 * downwards, and some shapes run past the edges so that no border shows. Every scene passes its
 * parts to `layers` from back to front, so the order of the arguments decides what covers what.
 * Repeated details come from `times`, whose index is turned into a position and often a colour.
 * `spotlight` and `stageSun` supply pieces that are more than a single shape.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon } from "../figures/geometry.ts";
import { bar, joints } from "./buildings.ts";
import { cloud, sky, tree } from "./nature.ts";
import { box, darker, disc, face, ground, hills, layers, lighter, shape, times } from "./scene.ts";

/**
 * The beam widens from 10 at the lamp, y 22, to 108 at the floor, y 300, and the pool there has
 * the same half width of 54, so the two edges meet. The housing and lens come last to cover the
 * narrow end of the beam.
 */
const spotlight = (x: number, to: number, colour: string): Drawing =>
  layers(
    shape(colour, polygon([x - 5, 22], [x + 5, 22], [to + 54, 300], [to - 54, 300]), 0.16),
    shape(colour, ellipse(to, 300, 54, 10.8), 0.256),
    box("#2d2a42", x - 8, 8, x + 8, 22, 3),
    disc(lighter(colour, 10), x, 22, 6, 3),
  );

/**
 * Twelve thin triangles share the tip (240, 150) and are turned by 8, 38, 68 and so on up to 338
 * degrees. At 400 long they reach beyond the farthest corner, about 319 away. The discs come after
 * them and hide the point where the half-clear rays pile up.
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
      joints("#615088", 13, { y: 262, step: 42 }, { y: 326, step: 56 }),
      box("#7b69a4", 0, 262, 480, 266),
      box("#3a305c", 0, 326, 480, 360),
      times(12, (i) => disc("#f7dc9a", 20 + i * 40, 334, 3)),
    ),
  Theater: () =>
    layers(
      box(["#f3d8b0", "#f7e6c9"], 0, 0, 480, 270),
      stageSun(),
      hills("#c9d6b5", 214, 14, 3, 5),
      hills("#b3c9a3", 238, 10, 3, 8),
      box("#b98a68", 0, 262, 480, 360),
      joints("#ab7c5b", 15, { y: 262, step: 40 }, { y: 360, step: 62 }),
      // Curtains with folds, and the valance above.
      [0, 1].map((side) => {
        // Each fold is 17 wide but starts 15 after the last, so neighbours overlap by 2 and no gap
        // opens. Towards the hem the step shrinks to 12, because of the `i * 3`, which draws the
        // curtain from 92 wide at the top to about 74 at y 300.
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
        const curtain = layers(...folds, box("#e0b35c", -2, 214, 84, 220, 2), box("#e0b35c", -2, 292, 74, 300, 2));
        // The second curtain is the first one mirrored about x = 240, so x becomes 480 - x and its
        // inner edge of 92 lands on 388. A change to the folds therefore shows on both sides.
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
    // The pale spots are scattered by remainders, not by chance: spot 6 lands at x 20 + 498 % 440
    // = 78 and y 20 + 282 % 180 = 122.
    return layers(
      box(["#2a2350", "#4b3a7a"], 0, 0, 480, 220),
      times(30, (i) => shape(colours[i % 5]!, ellipse(20 + ((i * 83) % 440), 20 + ((i * 47) % 180), 9), 0.2)),
      bar("#8f8aa9", 240, 0, 240, 40, 1.6),
      disc("#b9b6cf", 240, 66, 27),
      times(5, (row) =>
        times(7, (i) => {
          const y = 46 + row * 10;
          // Half the width of the mirror ball at this height, from its radius of 27 and centre y
          // of 66: 27 in the middle row, about 18.1 in the outer ones. The `Math.max` keeps the
          // root from becoming NaN if a row is ever moved off the ball.
          const half = Math.sqrt(Math.max(0, 27 ** 2 - (y - 66) ** 2));
          const x = 240 - half + ((i + 0.5) / 7) * 2 * half;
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
        const [top, bottom] = [220 + 140 * (row / 5) ** 1.35, 220 + 140 * ((row + 1) / 5) ** 1.35];
        const at = (i: number, y: number) => 240 + (i - 4) * (56 + (44 * (y - 220)) / 140);
        return times(8, (i) => {
          const colour = colours[(i * 2 + row * 3) % 5]!;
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
        // The string hangs as half a sine wave: the end lamps sit at y 160 and the middle one, `i`
        // = 4, at x 240 and y 174.
        const [x, y] = [146 + i * 23.5, 160 + Math.sin((i / 8) * Math.PI) * 14];
        return [shape("#fff1b8", ellipse(x, y, 8), 0.35), disc("#fff4cc", x, y, 3.2)];
      }),
      ground("#99bd7a", [-10, 284], [240, 276], [490, 284]),
      shape("#eadbb5", pathFrom("M180 360C190 320 210 290 208 274H272C270 290 290 320 300 360Z")),
    ),
};
