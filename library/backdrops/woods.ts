/*
 * Paints four outdoor scenes out of flat vector shapes: a night camp, a forest, a jungle and a
 * waterfall. Calling an entry of the exported record builds its picture afresh from local helpers
 * and shared scenery. The parts of a scene are listed from back to front, sky first, so moving one
 * in the list changes what hides what. Coordinates grow to the right and downwards, and many
 * shapes run a little past 0, 480 or 360 so that their ends stay out of sight.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import {
  bush,
  cloud,
  fir,
  flowers,
  leaf,
  palm,
  peak,
  ripples,
  rock,
  sky,
  stars,
  sun,
  tree,
  tufts,
  water,
} from "./nature.ts";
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
  lit,
  type Part,
  shape,
  times,
} from "./scene.ts";

/** A straight trunk that goes up out of the picture. */
const trunk = (x: number, y: number, w: number, colour: string): Drawing =>
  layers(
    shape(
      colour,
      pathFrom(
        `M${x - w} ${y}C${x - w * 0.5} ${y - 16} ${x - w * 0.5} ${y - 40} ${x - w * 0.46} -6H${x + w * 0.46}C${x + w * 0.5} ${y - 40} ${x + w * 0.5} ${y - 16} ${x + w} ${y}Z`,
      ),
    ),
    shape(
      darker(colour, 5),
      pathFrom(
        `M${x + w * 0.2} ${y}C${x + w * 0.2} ${y - 40} ${x + w * 0.18} 60 ${x + w * 0.18} -6H${x + w * 0.46}C${x + w * 0.5} ${y - 40} ${x + w * 0.5} ${y - 16} ${x + w} ${y}Z`,
      ),
    ),
  );

/**
 * Everything is measured from the ground point (x, y) in fractions of size, so a tent keeps its
 * proportions. With (146, 312) and size 108, the front runs from x = 92 to about 202, the tip is
 * at y = 245 and the far side ends near x = 252. The shaded side comes first, then the front, the
 * dark opening and the turned-back flap, which has to cover the opening's right edge.
 */
const tent = (x: number, y: number, size: number, colour: string): Drawing =>
  layers(
    face(
      darker(colour, 8),
      [x + size * 0.1, y - size * 0.62],
      [x + size * 0.7, y - size * 0.5],
      [x + size * 0.98, y - size * 0.06],
      [x + size * 0.52, y],
    ),
    face(colour, [x - size * 0.5, y], [x + size * 0.1, y - size * 0.62], [x + size * 0.52, y]),
    face("#3c3a56", [x - size * 0.1, y], [x + size * 0.1, y - size * 0.44], [x + size * 0.26, y]),
    face(lighter(colour, 8), [x + size * 0.1, y - size * 0.44], [x + size * 0.34, y], [x + size * 0.2, y]),
  );

/**
 * The fire stands on y and its tip is a full size higher: at y = 326 with size 34, the outer flame
 * ends at 292 and the inner one near 305. Two wide, faint ellipses make the glow and lie behind
 * everything. The crossed logs follow, then the flames, the smaller inside the larger.
 */
const campfire = (x: number, y: number, size: number): Drawing =>
  layers(
    shape("#ffc978", ellipse(x, y - size * 0.3, size * 1.5, size * 1.1), 0.1),
    shape("#ffc978", ellipse(x, y - size * 0.3, size * 0.9, size * 0.7), 0.16),
    bar("#7b5a48", x - size * 0.45, y - size * 0.02, x + size * 0.35, y - size * 0.16, size * 0.13),
    bar("#8d6955", x - size * 0.35, y - size * 0.16, x + size * 0.45, y - size * 0.02, size * 0.13),
    shape(
      "#f08a4b",
      pathFrom(
        `M${x} ${y - size}C${x + size * 0.1} ${y - size * 0.7} ${x + size * 0.38} ${y - size * 0.56} ${x + size * 0.3} ${y - size * 0.26}C${x + size * 0.24} ${y - size * 0.08} ${x - size * 0.24} ${y - size * 0.08} ${x - size * 0.3} ${y - size * 0.26}C${x - size * 0.36} ${y - size * 0.5} ${x - size * 0.06} ${y - size * 0.62} ${x} ${y - size}Z`,
      ),
    ),
    shape(
      "#fbd06f",
      pathFrom(
        `M${x} ${y - size * 0.62}C${x + size * 0.08} ${y - size * 0.46} ${x + size * 0.2} ${y - size * 0.36} ${x + size * 0.15} ${y - size * 0.22}C${x + size * 0.1} ${y - size * 0.12} ${x - size * 0.1} ${y - size * 0.12} ${x - size * 0.15} ${y - size * 0.22}C${x - size * 0.2} ${y - size * 0.36} ${x - size * 0.05} ${y - size * 0.44} ${x} ${y - size * 0.62}Z`,
      ),
    ),
  );

/**
 * The values are functions, so a scene costs nothing until it is asked for. The camp's row of firs
 * varies by remainders instead of dice: (i * 31) % 34 adds 0 for the first, 31 for the second and
 * 28 for the third, giving heights of 58, 89 and 86 that are the same in every picture. The ground
 * after them hides their feet.
 */
export const woods: Record<string, () => Drawing> = {
  "Camping Night": () =>
    layers(
      sky("#1f2850", "#39467a", "#66749f"),
      stars(110, 15, 200),
      sun(92, 66, 18, "#f7f1d9", "#cfd6ee"),
      peak(340, 250, 150, 130, "#46537f", "#8794b5"),
      peak(200, 250, 120, 168, "#4c5a87"),
      times(17, (i) => fir(i * 30, 262 + (i % 3) * 3, 58 + ((i * 31) % 34), "#34496b", "#33405f")),
      ground("#36506a", [-10, 268], [160, 262], [330, 270], [490, 262]),
      fir(30, 300, 130, "#2b4059", "#2c3550"),
      fir(452, 302, 146, "#2b4059", "#2c3550"),
      ground("#3c5a6c", [-10, 296], [160, 288], [330, 298], [490, 290]),
      tent(146, 312, 108, "#d98f5f"),
      campfire(312, 326, 34),
      lit("#6b5245", "#7d6152", rectangle(360, 316, 406, 328, 6), 0, 3),
      disc("#a3826b", 404, 322, 4.4, 6),
      ground("#35505f", [-10, 342], [160, 336], [330, 344], [490, 338]),
    ),
  // Depth comes from colour: pale stems and leaves first, stronger greens and browns later. Near
  // the end, two rows of tufts are squeezed to 30% of their width, one towards x = 0 and one
  // towards x = 480. A tuft at 480 in the first lands at 144, one at 0 in the second at 336, which
  // keeps the path between them free.
  Forest: () => {
    // The pale stems and the seven thin trunks share this one roll. Arguments are evaluated from
    // top to bottom, so a roll added or taken away among the stems can change what the trunks get.
    const roll = dice(6);
    return layers(
      sky("#cfe9d8", "#e5f3da", "#f4f8e0"),
      times(16, (i) => {
        // Kept in a constant because both edges of the stem need the same value. Stems are 32
        // apart and shift by up to 8 each way, so two neighbours start at least 16 apart and, at
        // most 12 wide, never touch.
        const x = i * 32 + roll(-8, 8);
        return shape("#bcdcc6", rectangle(x, -4, x + roll(7, 12), 250));
      }),
      shape(
        "#a9d3b5",
        blob(
          [-20, -20],
          [500, -20],
          [500, 60],
          [430, 82],
          [370, 62],
          [300, 84],
          [230, 60],
          [160, 84],
          [90, 62],
          [30, 86],
          [-20, 60],
        ),
      ),
      hills("#b3d9b6", 240, 8, 4, 4),
      times(7, (i) => trunk(30 + i * 70 + roll(-12, 12), 264, roll(8, 11), "#a9a890")),
      shape(
        "#8cc49b",
        blob(
          [-20, -20],
          [500, -20],
          [500, 30],
          [450, 56],
          [390, 36],
          [330, 58],
          [262, 30],
          [200, 54],
          [130, 34],
          [70, 60],
          [-20, 36],
        ),
      ),
      hills("#97c998", 264, 7, 3, 9),
      bush(150, 278, 44, "#86bf8c"),
      bush(320, 276, 52, "#86bf8c"),
      trunk(62, 306, 19, "#8f7462"),
      trunk(424, 310, 22, "#866b5a"),
      shape("#6fae7f", blob([-30, -30], [150, -30], [164, 16], [120, 50], [70, 40], [20, 62], [-30, 46])),
      shape("#6fae7f", blob([330, -30], [510, -30], [510, 50], [462, 64], [410, 42], [360, 54], [322, 14])),
      shape("#e7dcb4", pathFrom("M196 360C206 320 258 300 246 272C262 272 268 290 282 306C298 324 304 342 308 360Z")),
      ground("#85bd82", [-10, 298], [70, 290], [150, 302], [190, 330], [180, 372]),
      ground("#85bd82", [316, 372], [310, 332], [340, 304], [420, 294], [490, 300]),
      tufts(8, 312, 350, "#71ab70", 8).scale("*", 0.3, 1, [0, 0]),
      tufts(8, 312, 350, "#71ab70", 5).scale("*", 0.3, 1, [480, 0]),
      bush(20, 312, 54, "#79b582"),
      bush(462, 316, 58, "#79b582"),
    );
  },
  // The lianas and leaves are tables of plain numbers, hence the exclamation marks after
  // destructuring. The side leaves take their colour by row number from lists of four, so a fifth
  // row needs a fifth colour. The last two groups start at y = 372, below the picture, and their
  // negative angles send them upwards.
  Jungle: () =>
    layers(
      sky("#bfe6cf", "#dff2cf"),
      sun(250, 70, 30, "#fbf7d3"),
      hills("#a5d6b2", 190, 30, 3, 3),
      palm(130, 262, 150, "#7fc09a", "#a3a083"),
      palm(350, 262, 170, "#86c5a0", "#a3a083", -0.1),
      hills("#7fbf8d", 246, 12, 4, 6),
      water(["#9fdccf", "#7fc5bd"], 262, 306),
      ripples(8, 268, 300, "#dff5ec", 4),
      ground("#69a972", [-10, 300], [120, 294], [250, 308], [370, 296], [490, 302]),
      // Lianas and large leaves frame the clearing.
      [
        [104, 150],
        [380, 170],
        [416, 110],
      ].map(([x, h]) =>
        shape(
          "#4f8b63",
          pathFrom(
            `M${x} -4C${x! + 10} ${h! * 0.4} ${x! - 10} ${h! * 0.7} ${x! + 2} ${h}H${x! + 5}C${x! - 6} ${h! * 0.7} ${x! + 14} ${h! * 0.4} ${x! + 4} -4Z`,
          ),
        ),
      ),
      [
        [-14, 40, 130, 18],
        [-16, 100, 120, 44],
        [-10, -6, 150, 34],
        [30, -20, 120, 62],
      ].map(([x, y, length, angle], i) =>
        leaf(x!, y!, length!, angle!, ["#4f9268", "#5ba273", "#468560", "#63aa7a"][i]!),
      ),
      [
        [494, 40, 130, 162],
        [496, 104, 120, 138],
        [490, -8, 150, 146],
        [448, -20, 118, 118],
      ].map(([x, y, length, angle], i) =>
        leaf(x!, y!, length!, angle!, ["#4f9268", "#5ba273", "#468560", "#63aa7a"][i]!),
      ),
      [-78, -54, -30, -104].map((angle, i) => leaf(24 + i * 4, 372, 104 - i * 8, angle, i % 2 ? "#4f9268" : "#5ba273")),
      [-102, -126, -150, -78].map((angle, i) =>
        leaf(458 - i * 4, 372, 108 - i * 8, angle, i % 2 ? "#4f9268" : "#5ba273"),
      ),
      flowers(3, 306, 330, ["#f2a0b5", "#f7c46f"], 8, 4),
    ),
  // The falling water is wider than the gap, from 180 to 300, and the cliffs drawn after it trim
  // it to about 182 to 290. The pool then covers the feet of both, and foam hides the line where
  // the fall meets it.
  Waterfall: () => {
    /** Blocks of stone side by side, each with its own height. */
    const cliff = (left: number, tops: number[], tones: string[]): Part =>
      tops.map((top, i) => {
        // Blocks start 40 apart but are 42 wide at the foot, so each reaches under the next and no
        // gap shows.
        const x = left + i * 40;
        // Tones repeat when there are more blocks than tones: with three, the fourth block gets
        // the first again. The list must not be empty, or tone would be undefined.
        const tone = tones[i % tones.length]!;
        // Each block is a face, a darker strip on its right and a light chip. The chip sits 50, 72
        // or 94 below the top in turn, so that neighbours do not line up.
        return [
          shape(tone, polygon([x, top + 6], [x + 8, top], [x + 40, top + 2], [x + 42, 300], [x, 300])),
          shape(darker(tone, 5), polygon([x + 32, top + 2], [x + 40, top + 2], [x + 42, 300], [x + 34, 300])),
          shape(
            lighter(tone, 5),
            polygon(
              [x + 3, top + 50 + (i % 3) * 22],
              [x + 24, top + 46 + (i % 3) * 22],
              [x + 22, top + 53 + (i % 3) * 22],
              [x + 4, top + 57 + (i % 3) * 22],
            ),
          ),
        ];
      });
    const stone = ["#a9a3ae", "#b4adb6", "#9f9aa7"];
    return layers(
      sky("#a9dcee", "#e3f3ee"),
      cloud(250, 42, 66),
      hills("#b9dfcd", 104, 12, 3, 6),
      ground("#a3d3b0", [-10, 118], [140, 112], [240, 104], [340, 112], [490, 118]),
      [60, 100, 170, 310, 380, 430].map((x, i) =>
        tree(x, 118 + (i % 2) * 4, 60 + (i % 3) * 12, i % 2 ? "#86c39a" : "#79b98e"),
      ),
      box(["#d8f1f6", "#9ad6e3"], 180, 114, 300, 292),
      shape("#bfe6ef", ellipse(240, 114, 70, 7)),
      [190, 206, 226, 244, 262, 280].map((x, i) =>
        shape("#ffffff", rectangle(x, 112 + ((i * 23) % 40), x + 5, 240 - ((i * 31) % 60), 2.5), 0.65),
      ),
      cliff(-20, [104, 110, 122, 116, 132], stone),
      cliff(290, [134, 118, 124, 108, 112], stone),
      // Grass hangs over the edges.
      shape(
        "#86c78e",
        blob(
          [-20, 92],
          [40, 98],
          [100, 110],
          [160, 114],
          [186, 128],
          [176, 142],
          [150, 130],
          [128, 138],
          [96, 126],
          [66, 132],
          [30, 116],
          [-20, 126],
        ),
      ),
      shape(
        "#86c78e",
        blob(
          [500, 98],
          [440, 98],
          [390, 106],
          [330, 112],
          [288, 128],
          [296, 146],
          [326, 130],
          [352, 140],
          [388, 124],
          [420, 130],
          [456, 114],
          [500, 126],
        ),
      ),
      water(["#93d6de", "#66b5c5"], 276, 360),
      [
        [188, 292, 22],
        [214, 282, 25],
        [242, 280, 27],
        [270, 283, 24],
        [294, 292, 21],
      ].map(([x, y, r]) => shape("#ffffff", ellipse(x!, y!, r!, r! * 0.6), 0.72)),
      ripples(9, 306, 336, "#e3f7f7", 8),
      ground("#7fbe82", [-10, 292], [70, 288], [130, 306], [150, 340], [140, 372]),
      ground("#7fbe82", [340, 372], [336, 340], [360, 308], [430, 290], [490, 296]),
      rock(146, 334, 44, "#b0aab4"),
      rock(340, 330, 38, "#bab4bc"),
      bush(24, 300, 48, "#72b37d"),
      bush(454, 302, 52, "#72b37d"),
    );
  },
};
