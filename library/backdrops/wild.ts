/*
 * Builds outdoor backdrop pictures, from forest and savanna to waterfall and garden, out of flat
 * coloured shapes. Each entry in the exported table is a function without arguments that hands its
 * parts to layers from back to front, so argument order is depth: a later part covers an earlier
 * one. Local helpers draw the motifs that belong here, mostly as fractions of a size measured from
 * an anchor point, and are mixed with ready-made parts such as skies, trees and water. Variety
 * comes from fixed seeds and index arithmetic, and nothing is kept between calls.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import {
  bush,
  cactus,
  cloud,
  fir,
  flowers,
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
  union,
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

/** A large leaf with its rib, growing from (x, y). */
function leaf(x: number, y: number, length: number, angle: number, colour: string): Drawing {
  // The blade is drawn lying along the x axis with its stalk at the origin and its tip at (length,
  // 0), bulging alike above and below. For a length of 100 each side swells to about 19 units near
  // the middle.
  const blade = pathFrom(
    `M0 0C${length * 0.2} ${-length * 0.26} ${length * 0.7} ${-length * 0.24} ${length} 0C${length * 0.7} ${length * 0.24} ${length * 0.2} ${length * 0.26} 0 0Z`,
  );
  // Retraces the lower edge of the blade with the same control points in reverse order, then
  // closes straight along the axis. The rib is simply the border between the two tones, so a
  // change to the blade's curve has to be made here too.
  const half = pathFrom(`M0 0C${length * 0.2} ${length * 0.26} ${length * 0.7} ${length * 0.24} ${length} 0Z`);
  // The turn has to come before the move: it pivots on the origin, where the stalk still lies,
  // whereas after the move the leaf would swing away from its anchor. Angle 0 points right and -90
  // points up, which is why the fans in the dinosaur scene pass angle - 90. For example (494, 40)
  // with length 130 and angle 162 puts the tip near (370, 80). The dark half turns along, so past
  // 90 degrees it faces upwards.
  return layers(shape(colour, blade), shape(darker(colour, 5), half))
    .turn("*", angle, [0, 0])
    .move("*", x, y);
}

/** A flat-topped tree of the savanna. */
const acacia = (x: number, y: number, size: number, leaves: string, wood: string): Drawing =>
  layers(
    bar(wood, x, y, x - size * 0.03, y - size * 0.5, size * 0.07),
    bar(wood, x - size * 0.03, y - size * 0.46, x - size * 0.3, y - size * 0.74, size * 0.045),
    bar(wood, x - size * 0.03, y - size * 0.46, x + size * 0.28, y - size * 0.76, size * 0.045),
    lit(
      darker(leaves, 6),
      leaves,
      union(
        ellipse(x - size * 0.28, y - size * 0.78, size * 0.36, size * 0.1),
        ellipse(x + size * 0.24, y - size * 0.82, size * 0.4, size * 0.11),
        ellipse(x, y - size * 0.9, size * 0.34, size * 0.09),
      ),
      0,
      size * 0.03,
    ),
  );

/**
 * A tent seen at an angle, with its front on the line y. The side wall comes first, then the
 * front, the dark opening and the flap that covers the opening's right edge. Front and side share
 * the edge from the peak to (x + 0.52 size, y), so those corners must change together. The anchor
 * is not the middle: with x 146 and size 108 the tent reaches from 92 to about 252.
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
 * Size is the height of the flame, whose tip is at y - size. Two faint ellipses make the glow, and
 * where they overlap their opacities of 0.1 and 0.16 add up to about 0.24, so the light fades
 * outwards in two steps. The logs mirror each other and cross at x, and the flames follow them so
 * that they seem to rise from the crossing.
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

/** A wide band of light in the sky. */
const aurora = (y: number, colour: string, seed: number): Part => {
  const roll = dice(seed);
  // Nine points from x = -10 to 486 form the lower edge of the band, each shifted up or down from
  // y by its own roll. Both shapes below start from this list, so their lower edges coincide.
  const points = times(9, (i): [number, number] => [i * 62 - 10, y + roll(-22, 22)]);
  // Each top point stands 52 to 86 above its lower point and 14 to the right, which makes the band
  // lean. The reversal makes the outline run back from right to left; without it the edge would
  // jump across the picture and cross itself.
  const upper = points.map(([x, at]): [number, number] => [x + 14, at - roll(52, 86)]).reverse();
  // The second shape is a strip of constant height, 30 units. That is less than the smallest roll
  // of 52, so it stays below the upper edge of the first. Overlapping opacities of 0.22 and 0.28
  // give about 0.44, which makes the foot of the light brighter than its top.
  return [
    shape(colour, blob(...points, ...upper), 0.22),
    shape(colour, blob(...points, ...points.map(([x, at]): [number, number] => [x + 6, at - 30]).reverse()), 0.28),
  ];
};

/**
 * Scenes are functions, so a picture is built only when its entry is called, and anew on each
 * call. The string index means the compiler does not check scene names; an unknown one yields
 * undefined at run time. Shapes run beyond the picture, often from -10 to 490, so that no side
 * edge shows. Some parts depend on a shared line: the snow house in the arctic scene is cut from
 * ellipses by rectangles that all end at y = 318, so its floor stays level only if they change
 * together.
 */
export const wild: Record<string, () => Drawing> = {
  // Depth comes from repeating trunks and foliage in three stages, pale and thin at the back, dark
  // and wide in front. The width given to a trunk is half its foot: 19 at x = 62 spans 43 to 81 at
  // the ground and narrows to about 17 units at the top. The tufts are squeezed to 0.3 of their
  // width towards either side to keep the path free: x = 480 lands on 144 in the first group, and
  // x = 0 on 336 in the second.
  Forest: () => {
    // One roll serves both the pale shafts and the seven distant trunks. Arguments are evaluated
    // in order, so all the shaft rolls are taken before the first trunk roll.
    const roll = dice(6);
    return layers(
      sky("#cfe9d8", "#e5f3da", "#f4f8e0"),
      times(16, (i) => {
        // Held in a constant because both edges of the shaft are measured from it; rolling twice
        // would make the width depend on two unrelated shifts.
        const x = i * 32 + roll(-8, 8);
        // Left edges are 32 apart, shifted by at most 8 each, so neighbours stay at least 16
        // apart. With widths up to 12 the shafts cannot touch.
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
  // The tables of numbers are typed as plain arrays, hence the exclamation marks: they only
  // silence the compiler, and a row that is too short would put NaN into the geometry. The corner
  // leaves take their colour by position from a list of four, so a fifth row needs a fifth colour,
  // while the leaves at the bottom alternate two colours and can grow in number. Those are rooted
  // at y = 372, below the picture, and only their blades reach in.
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
  // The ridge follows the sun and passes x = 240 at a height of about 203, hiding whatever part of
  // the sun lies lower. An acacia's size is its full height: 104 at y = 240 puts the top of the
  // crown near 137 and makes it about 133 wide. The crown is drawn after the branches and covers
  // their ends.
  Savanna: () =>
    layers(
      sky("#f4b183", "#f9cf9a", "#fcecc4"),
      sun(240, 176, 46, "#fff0c2", "#ffe3a5"),
      shape(
        "#e2a382",
        polygon(
          [-10, 226],
          [60, 196],
          [120, 208],
          [190, 182],
          [260, 212],
          [340, 196],
          [420, 206],
          [490, 190],
          [490, 260],
          [-10, 260],
        ),
      ),
      hills("#dfb074", 228, 5, 3, 4),
      acacia(92, 240, 104, "#a3a062", "#7d5f4a"),
      acacia(352, 236, 74, "#aea66c", "#8a6b55"),
      acacia(432, 240, 54, "#b5ac74", "#8a6b55"),
      hills("#e6bd7c", 250, 6, 4, 7),
      hills("#edc98a", 286, 7, 3, 2),
      tufts(24, 262, 280, "#cf9f5f", 4, 6),
      tufts(20, 300, 350, "#d3a667", 9, 10),
      rock(404, 306, 44, "#c99a7c"),
      rock(436, 310, 26, "#d3a687"),
    ),
  "Arctic Night": () =>
    layers(
      sky("#182650", "#294a78", "#4f86a3"),
      stars(110, 12, 190),
      aurora(130, "#7fe8c0", 5),
      aurora(96, "#9fd0f7", 9),
      peak(70, 250, 110, 160, "#46698f", "#a9c7de"),
      peak(420, 250, 130, 142, "#40628a", "#a9c7de"),
      peak(300, 250, 90, 178, "#4b7096", "#a9c7de"),
      water(["#3f7396", "#5f96b2"], 246, 310),
      ripples(9, 256, 300, "#a9d3e0", 3, 0.5),
      lit("#a9c9dd", "#cfe3ee", polygon([118, 284], [136, 250], [156, 258], [170, 238], [190, 262], [202, 284]), 6, 0),
      lit("#a9c9dd", "#cfe3ee", polygon([330, 292], [344, 270], [362, 264], [378, 292]), 4, 0),
      ground("#c5daea", [-10, 304], [140, 294], [310, 308], [490, 296]),
      ground("#dce9f4", [-10, 326], [160, 316], [330, 330], [490, 318]),
      // A house of snow.
      shape("#eef5fa", ellipse(412, 316, 44, 40).intersect(rectangle(300, 200, 480, 318))),
      shape("#d3e3ef", ellipse(412, 316, 44, 40).intersect(rectangle(430, 200, 480, 318))),
      [290, 302].map((y) => bar("#c5daea", 374, y, 452, y, 1.2)),
      [392, 418, 436].map((x, i) => bar("#c5daea", x, 290 - (i % 2) * 12, x, 302 - (i % 2) * 12, 1.2)),
      shape("#dfeaf3", ellipse(374, 318, 18, 20).intersect(rectangle(300, 200, 480, 318))),
      shape("#47668a", ellipse(371, 318, 12, 14).intersect(rectangle(300, 200, 480, 318))),
    ),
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
  // The falling water is a plain box from x = 180 to 300, drawn before the cliffs so that they
  // trim its sides. Five blocks from -20 end at 180 to 182, and the right cliff begins at 290,
  // which leaves a gap of about 108. Changing the number of blocks or a left value opens or closes
  // that gap.
  Waterfall: () => {
    /** Blocks of stone side by side, each with its own height. */
    const cliff = (left: number, tops: number[], tones: string[]): Part =>
      tops.map((top, i) => {
        // Blocks advance by 40 but are 42 wide at the foot, so each next one covers a 2 unit
        // overlap and no background shows through a seam.
        const x = left + i * 40;
        // The tones repeat when there are more blocks than colours: five blocks take 0, 1, 2, 0,
        // 1. The list must not be empty, as the remainder by zero is NaN and the lookup would give
        // undefined.
        const tone = tones[i % tones.length]!;
        // The dark strip reuses the right edge of the block, so both slope alike. The light chip
        // sits 0, 22 or 44 lower depending on the index, which keeps the chips of neighbours from
        // lining up, and it ends at x + 24, clear of the strip at x + 32.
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
    // The white streaks get uneven ends from remainders: they start at 151 at the lowest and end
    // at 181 at the highest, so none can turn upside down. The second one runs from 135 to 209.
    // Grass comes after the cliffs to cover their stepped tops, the pool covers the feet of both
    // cliffs and fall, and the foam has to follow the pool to be seen.
    return layers(
      sky("#a9dcee", "#e3f3ee"),
      cloud(250, 42, 66),
      hills("#b9dfcd", 122, 14, 3, 6),
      [60, 100, 170, 310, 380, 430].map((x, i) =>
        tree(x, 118 + (i % 2) * 4, 60 + (i % 3) * 12, i % 2 ? "#86c39a" : "#79b98e"),
      ),
      box(["#d8f1f6", "#9ad6e3"], 180, 108, 300, 292),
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
  "Sunset Lake": () =>
    layers(
      sky("#6d6aa6", "#c987a3", "#f2ab8f", "#fbd9a5"),
      sun(240, 196, 30, "#fff2c9", "#ffdca0"),
      cloud(110, 96, 90, "#e5a3a8", 0.6),
      cloud(380, 70, 80, "#b583a9", 0.6),
      shape("#8a6f9a", polygon([-10, 214], [50, 170], [96, 192], [150, 152], [214, 214])),
      shape("#7c648f", polygon([270, 214], [340, 160], [386, 188], [440, 146], [490, 186], [490, 214])),
      water(["#f3b795", "#b981a3", "#6f689f"], 212, 360),
      shape("#fff2c9", polygon([214, 214], [266, 214], [286, 320], [194, 320]), 0.24),
      ripples(26, 218, 330, "#ffe9c4", 6, 0.55),
      times(9, (i) => fir(8 + i * 15, 222 + (i % 2), 34 + ((i * 13) % 18), "#4f4775", "#453d68")),
      times(9, (i) => fir(352 + i * 16, 222 + (i % 2), 30 + ((i * 17) % 20), "#4f4775", "#453d68")),
      // A landing stage.
      face("#5d4a68", [300, 360], [344, 262], [372, 262], [372, 360]),
      times(7, (i) => bar("#4c3c58", 340 - i * 6.4, 272 + i * 14, 372, 272 + i * 14, 1.6)),
      [346, 368].map((x) => box("#4c3c58", x, 248, x + 5, 276, 1)),
      ground("#453b63", [-10, 326], [90, 318], [190, 340], [250, 372]),
      tufts(9, 330, 350, "#3b3257", 3, 16).scale("*", 0.36, 1, [0, 0]),
    ),
  "Dinosaur Valley": () =>
    layers(
      sky("#f2c39a", "#f8dfb5", "#eef0c9"),
      cloud(96, 70, 60, "#fff3dd", 0.7),
      // A volcano with smoke.
      [
        [330, 64, 20],
        [352, 48, 26],
        [384, 34, 32],
      ].map(([x, y, r]) => shape("#c9b0a3", ellipse(x!, y!, r!, r! * 0.72), 0.75)),
      shape("#b08578", polygon([196, 240], [290, 104], [306, 98], [334, 98], [348, 106], [450, 240])),
      shape("#9c7369", polygon([334, 98], [348, 106], [450, 240], [350, 240], [326, 160])),
      shape(
        "#ea8a5a",
        pathFrom(
          "M300 100C312 106 326 106 340 100L346 112C336 126 340 150 330 154C322 154 326 130 318 128C310 128 312 144 304 142C298 138 302 118 294 110Z",
        ),
      ),
      hills("#b9c68c", 226, 16, 3, 5),
      palm(60, 266, 130, "#86ad74", "#a08566"),
      palm(430, 262, 108, "#8fb57d", "#a08566", -0.12),
      hills("#a5bd7c", 252, 8, 4, 8),
      ground("#98b571", [-10, 282], [140, 274], [300, 286], [490, 276]),
      [-66, -40, -14, 14, 40, 66].map((angle) => leaf(92, 300, 46, angle - 90, "#7fa566")),
      [-60, -30, 0, 30, 60].map((angle) => leaf(392, 298, 40, angle - 90, "#88ad6e")),
      rock(338, 302, 34, "#b8a493"),
      ground("#8cab68", [-10, 316], [160, 308], [330, 320], [490, 310]),
      tufts(16, 322, 352, "#7a9a5a", 6, 9),
      // Footprints of somebody large.
      [
        [190, 330],
        [232, 344],
        [262, 326],
      ].map(([x, y]) =>
        shape(
          "#7f9e5f",
          union(
            ellipse(x!, y!, 7, 4),
            ellipse(x! - 6, y! - 5, 2.4, 2),
            ellipse(x!, y! - 7, 2.4, 2),
            ellipse(x! + 6, y! - 5, 2.4, 2),
          ),
        ),
      ),
    ),
  "Country Road": () =>
    layers(
      sky("#a5d9f1", "#e1f2f3"),
      cloud(110, 58, 84),
      cloud(390, 46, 62, "#ffffff", 0.9),
      hills("#bfe0c9", 176, 16, 3, 8),
      hills("#a7d4a9", 200, 10, 4, 4),
      ground("#94cb90", [-10, 214], [240, 208], [490, 214]),
      face("#9a9da8", [226, 210], [254, 210], [420, 360], [60, 360]),
      face("#f3f0e6", [226, 210], [228, 210], [76, 360], [60, 360]),
      face("#f3f0e6", [252, 210], [254, 210], [420, 360], [404, 360]),
      [
        [216, 222, 1],
        [232, 242, 1.6],
        [256, 272, 2.6],
        [292, 320, 4.4],
      ].map(([y, to, w]) =>
        face("#f3f0e6", [240 - w! * 0.8, y!], [240 + w! * 0.8, y!], [240 + w! * 1.3, to!], [240 - w! * 1.3, to!]),
      ),
      [
        [190, 214, 34],
        [168, 220, 48],
        [130, 234, 74],
        [60, 262, 116],
      ].map(([x, y, size]) => tree(x!, y!, size!, "#74b883")),
      [
        [290, 214, 34],
        [312, 220, 48],
        [350, 234, 74],
        [424, 262, 122],
      ].map(([x, y, size]) => tree(x!, y!, size!, "#6cb07c")),
      tufts(8, 290, 350, "#7fba7a", 3).scale("*", 0.18, 1, [0, 0]),
      tufts(8, 290, 350, "#7fba7a", 7).scale("*", 0.18, 1, [480, 0]),
    ),
  "Blue Sky": () =>
    layers(
      sky("#7cc4ec", "#b5e0f4", "#e5f4f6"),
      sun(396, 62, 24, "#fff6d0"),
      cloud(110, 92, 130, "#ffffff", 0.95),
      cloud(330, 152, 104, "#ffffff", 0.85),
      cloud(60, 214, 90, "#ffffff", 0.6),
      cloud(236, 250, 120, "#ffffff", 0.6),
      cloud(430, 262, 110, "#ffffff", 0.7),
      cloud(70, 352, 190, "#ffffff", 0.85),
      cloud(270, 368, 230, "#ffffff", 0.95),
      cloud(450, 356, 170, "#ffffff", 0.85),
    ),
  // The walls come nearer in three steps, with the river between the middle and the front one. The
  // thin bands on the front walls lengthen with depth because the gorge narrows: the left one ends
  // at 108 for y = 170 and at 140 for y = 250, just inside the outline, and the right ones lie 14
  // lower. If a wall is reshaped, the factors 0.4 and 0.3 must follow. The ground hides the walls'
  // lower ends at 330.
  Canyon: () =>
    layers(
      sky("#8fcfe6", "#d8eee9", "#fbeed3"),
      cloud(330, 54, 66, "#ffffff", 0.9),
      shape(
        "#e3b394",
        polygon(
          [-10, 150],
          [90, 150],
          [110, 190],
          [180, 190],
          [190, 150],
          [290, 150],
          [306, 200],
          [360, 200],
          [376, 156],
          [490, 156],
          [490, 300],
          [-10, 300],
        ),
      ),
      shape("#eac3a5", polygon([-10, 150], [90, 150], [94, 160], [-10, 160])),
      shape("#eac3a5", polygon([190, 150], [290, 150], [294, 160], [187, 160])),
      shape("#d8997a", polygon([-10, 196], [70, 196], [96, 260], [120, 300], [-10, 300])),
      shape("#d8997a", polygon([330, 210], [410, 210], [430, 188], [490, 188], [490, 300], [290, 300])),
      water(["#86c9cf", "#a8d9d3"], 280, 312),
      ripples(6, 286, 306, "#e0f4f0", 3),
      shape(
        "#c98767",
        polygon(
          [-10, 92],
          [66, 92],
          [76, 120],
          [104, 124],
          [110, 176],
          [132, 184],
          [142, 260],
          [168, 270],
          [176, 330],
          [-10, 330],
        ),
      ),
      shape("#d6977a", polygon([-10, 92], [66, 92], [76, 120], [104, 124], [106, 138], [-10, 138])),
      shape(
        "#c98767",
        polygon(
          [490, 112],
          [416, 112],
          [408, 150],
          [380, 154],
          [372, 220],
          [350, 228],
          [344, 290],
          [318, 298],
          [312, 330],
          [490, 330],
        ),
      ),
      shape("#d6977a", polygon([490, 112], [416, 112], [408, 150], [380, 154], [378, 168], [490, 168])),
      [170, 214, 250].map((y) => [
        shape(
          "#bd7c5d",
          polygon([-10, y], [108 + (y - 170) * 0.4, y], [109 + (y - 170) * 0.4, y + 5], [-10, y + 5]),
          0.6,
        ),
        shape(
          "#bd7c5d",
          polygon([490, y + 14], [378 - (y - 170) * 0.3, y + 14], [377 - (y - 170) * 0.3, y + 19], [490, y + 19]),
          0.6,
        ),
      ]),
      ground("#e3b48a", [-10, 314], [140, 306], [300, 318], [490, 308]),
      cactus(60, 326, 56, "#84a878"),
      rock(410, 328, 40, "#d19a7d"),
      tufts(9, 330, 352, "#b5a068", 5, 8),
    ),
  // The hedge's rectangle and thirteen bumps are merged first, so that lit shades one outline
  // instead of many. Bumps stand 40 apart and are 48 wide, so they overlap without gaps. The
  // pond's water is smaller than its rim and one unit higher, which leaves a rim of 5.5 in front
  // and 3.5 behind. Path stones grow from 12 by 4 to 24 by 9 as they approach the viewer.
  Garden: () =>
    layers(
      sky("#a9dcf3", "#e5f4ef"),
      cloud(90, 50, 68),
      cloud(360, 60, 60, "#ffffff", 0.9),
      [20, 84, 146, 210, 276, 340, 404, 466].map((x, i) =>
        tree(x, 210, 86 + (i % 3) * 10, i % 2 ? "#8cc79a" : "#98cfa4"),
      ),
      lit(
        "#6fae7e",
        "#7dbb8b",
        union(rectangle(-10, 188, 490, 250), ...times(13, (i) => ellipse(i * 40, 190, 24, 14 - (i % 3) * 2))),
        0,
        5,
      ),
      ground("#9ed495", [-10, 240], [240, 236], [490, 242]),
      // A pond, a path and beds with flowers.
      shape("#a6a9ad", ellipse(356, 288, 76, 25)),
      shape("#8fd0df", ellipse(356, 287, 69, 20.5)),
      ripples(3, 280, 294, "#e3f5f7", 2).scale("*", 0.16, 1, [430, 0]),
      [
        [322, 290],
        [384, 282],
      ].map(([x, y]) => [disc("#6fb583", x!, y!, 9, 3.4), disc("#f7b8c9", x! + 1, y! - 2, 3, 2.2)]),
      times(6, (i) =>
        disc(i % 2 ? "#d5d0c8" : "#cac5bd", 236 - Math.sin(i * 0.8) * 16, 256 + i * 20, 12 + i * 2.4, 4 + i * 1),
      ),
      [0, 1, 2].map((row) => [
        shape("#9a7b62", rectangle(24, 262 + row * 30, 176 - row * 6, 276 + row * 30, 6)),
        times(8, (i) => {
          // Eight plants per row, slightly closer in each lower row because the beds get shorter:
          // the last stands at 164 in the first row, where the bed ends at 176, and at 155.6 in
          // the third, where it ends at 164.
          const [x, y] = [38 + i * (18 - row * 0.6), 266 + row * 30];
          // Each row has a single colour, so another row also needs an entry here; otherwise the
          // lookup gives undefined behind the exclamation mark.
          const colour = ["#f0879a", "#f6c667", "#b295d8"][row]!;
          // The step of 1.2566 radians is a fifth of a circle, and minus the cosine makes the
          // first petal point straight up, to y - 15.4. Petals of radius 2.7 overlap their
          // neighbours but leave a small hole in the middle, which the disc of radius 1.8 covers,
          // so it has to come last.
          return [
            bar("#69a871", x, y + 3, x, y - 9, 1.6),
            shape(
              colour,
              union(
                ...times(5, (j) => ellipse(x + 3.4 * Math.sin(j * 1.2566), y - 12 - 3.4 * Math.cos(j * 1.2566), 2.7)),
              ),
            ),
            disc("#fff1c4", x, y - 12, 1.8),
          ];
        }),
      ]),
      tufts(8, 316, 350, "#82c07c", 9).scale("*", 0.5, 1, [480, 0]),
    ),
};
