/*
 * Builds named landscape backdrops, each as one drawing stacked from simple shapes. The exported
 * table maps a scene name to a function that takes nothing and returns the finished drawing, so
 * the shapes are made when an entry is called. Within an entry, the arguments of layers run from
 * back to front: sky first, then distant forms, then the ground and whatever stands on it, and a
 * later layer hides an earlier one. Lists and nested lists from map may stand among those
 * arguments. Positions are plain numbers in one shared space where y grows downwards, and ground
 * lines run from -10 to 490 so that their ends fall outside a picture 480 wide.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import { cactus, cloud, fir, leaf, palm, peak, ripples, rock, sky, stars, sun, tufts, water } from "./nature.ts";
import { darker, disc, ground, hills, layers, lit, type Part, shape, times, union } from "./scene.ts";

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

/** A curtain of light in the sky: bright along its lower edge, fading towards the top. */
function aurora(edge: [number, number][], height: number, colour: string): Part {
  // The five bands share the same lower edge and differ in height: the factors are 0.12, 0.34,
  // 0.56, 0.78 and 1, so a height of 74 gives tops about 9, 25, 41, 58 and 74 above the edge. All
  // five overlap near the bottom and just the tallest reaches the top, which makes the fade
  // without a gradient. The upper points lean right by 0.15 of the rise and are reversed so that
  // the outline runs back along the top instead of crossing itself. The reversal works on the
  // mapped copy, so the caller's edge keeps its order.
  return times(5, (i) => {
    const up = height * (0.12 + 0.22 * i);
    return shape(
      colour,
      blob(...edge, ...edge.map(([x, y]): [number, number] => [x + up * 0.15, y - up]).reverse()),
      0.13,
    );
  });
}

/**
 * Every value is a function, so a new entry must wrap its layers in one too. In "Arctic Night" the
 * peaks stand on 250 while the water begins at 246 and comes later, which hides their feet. The
 * snow house is an ellipse cut off at 318 to give it a flat base, with a second cut from 430 on
 * for the shaded side. Its upright joints alternate by i % 2: the first and third run from 290 to
 * 302, the second from 278 to 290, so they are staggered like brickwork around the line at 290.
 */
export const distant: Record<string, () => Drawing> = {
  "Arctic Night": () =>
    layers(
      sky("#182650", "#294a78", "#4f86a3"),
      stars(110, 12, 190),
      aurora(
        [
          [-40, 96],
          [60, 74],
          [150, 92],
          [240, 70],
          [330, 84],
          [430, 60],
          [530, 76],
        ],
        74,
        "#a3a6f5",
      ),
      aurora(
        [
          [-40, 150],
          [50, 138],
          [130, 112],
          [220, 126],
          [300, 150],
          [390, 128],
          [530, 104],
        ],
        80,
        "#7ff0c4",
      ),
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
  // The shoreline depends on two ground shapes with nearly the same points. The pale one comes
  // first and lies 7 or 8 units higher, for example 246 against 254 at the left, so once the sand
  // covers the rest a thin strip of foam remains. Move both together, or the strip changes width
  // or vanishes. The water reaches down to 262, below the lowest sand point at 257, so no gap
  // opens between them, and the ripples end at 236, just above the foam. The far land has its flat
  // base on 168, where the water begins.
  Beach: () =>
    layers(
      sky("#8fd3f0", "#c9ecf6", "#f3f7ee"),
      sun(104, 60, 20, "#fff3c4"),
      cloud(330, 58, 92),
      cloud(212, 88, 48, "#ffffff", 0.8),
      water(["#4fb3d2", "#8fd8df"], 168, 262),
      ripples(16, 176, 236, "#d8f4f5", 5),
      shape("#8ebf9c", pathFrom("M300 168C330 152 356 148 384 156C410 146 452 152 490 168Z")),
      ground("#e7f7f4", [-10, 246], [110, 238], [250, 250], [370, 240], [490, 248]),
      ground("#f3dfb4", [-10, 254], [110, 245], [250, 257], [370, 247], [490, 255]),
      ground("#f8e8c5", [-10, 292], [140, 276], [320, 292], [490, 280]),
      palm(60, 290, 190),
      palm(26, 300, 140, "#5fac80", "#a47b5a", -0.1),
      shape("#e3cd9e", ellipse(60, 292, 34, 5), 0.7),
      disc("#e9d3a4", 330, 322, 5, 3),
      disc("#e9d3a4", 240, 338, 4, 2.4),
      disc("#e9d3a4", 418, 340, 6, 3),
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
  // The lighter caps repeat the upper corners of the walls beneath them, such as [66, 92], [76,
  // 120] and [104, 124] on the left, so a change to a wall's outline has to be made in its cap as
  // well. The three darker bands follow the walls as these widen downwards: for y of 170, 214 and
  // 250 the left band ends at 108, 125.6 and 140, while the right one starts at 378, 364.8 and 354
  // and lies 14 lower. These ends stay just inside the rock; a steeper factor would push them out
  // over the gorge. The ground comes late enough to cover the feet of both walls.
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
      water(["#86c9cf", "#a8d9d3"], 280, 330),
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
  // Each row gives a table mountain's centre x, half its width at the foot, and its height above
  // the base line at 232. For [70, 96, 52] the foot runs from -26 to 166 and the flat top lies at
  // 180, from about 10.5 to 118. The shaded side and the pale band use the same fractions of w and
  // h, so they scale with the row. The exclamation marks only quiet the type checker: a row with a
  // number left out would put NaN into the path. Each cactus follows the dune it stands on, and
  // the next dune is drawn over that one.
  Desert: () =>
    layers(
      sky("#f7c9a0", "#fbe2bd", "#fdf0d8"),
      sun(360, 80, 26, "#fff6df", "#fff1cf"),
      [
        [70, 96, 52],
        [196, 74, 70],
        [430, 84, 44],
      ].map(([x, w, h]) =>
        layers(
          shape("#e0a38a", pathFrom(`M${x! - w!} 232L${x! - w! * 0.62} ${232 - h!}H${x! + w! * 0.5}L${x! + w!} 232Z`)),
          shape(
            "#d59680",
            pathFrom(`M${x! + w! * 0.1} ${232 - h!}H${x! + w! * 0.5}L${x! + w!} 232H${x! + w! * 0.28}Z`),
          ),
          shape(
            "#ecb69c",
            pathFrom(
              `M${x! - w! * 0.72} ${232 - h! * 0.72}H${x! + w! * 0.66}L${x! + w! * 0.74} ${232 - h! * 0.56}H${x! - w! * 0.8}Z`,
            ),
            0.7,
          ),
        ),
      ),
      ground("#f0c48d", [-10, 236], [100, 222], [260, 238], [400, 224], [490, 234]),
      ground("#f5d09a", [-10, 262], [160, 244], [330, 268], [490, 248]),
      cactus(388, 262, 62, "#86a876"),
      ground("#f9dcac", [-10, 292], [120, 282], [300, 300], [490, 284]),
      cactus(84, 300, 92, "#7a9f6d"),
      rock(140, 304, 34, "#d8a283"),
      rock(430, 316, 22, "#dfae90"),
      shape("#eecb95", pathFrom("M190 326C230 318 280 332 330 324C290 338 230 336 190 326Z"), 0.8),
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
  // The sun is centred at 176 with a size of 46, and the range drawn after it passes x = 240 at
  // about 203, so the lower part of the disc is hidden and it seems to sink behind the hills.
  // Distance comes from size and colour: the acacias shrink from 104 to 74 to 54 while their
  // leaves grow paler. An acacia's size is nearly its full height, since the top ellipse reaches
  // 0.99 of it: the first tree, standing on 240, ends near 137. The grass works alike, with longer
  // tufts in the nearer strip from 300 to 350.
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
  "Snowy Hills": () =>
    layers(
      sky("#a9c8e6", "#d7e6f3", "#f7f3f3"),
      sun(92, 74, 20, "#fffaf0", "#fff8ea"),
      peak(340, 262, 190, 120, "#c3d2e6", "#f7fafd"),
      peak(470, 262, 140, 140, "#bccce2", "#f7fafd"),
      hills("#dfe9f4", 226, 14, 3, 5),
      [26, 48, 72, 300, 322, 350, 446, 466].map((x, i) =>
        fir(x, 238 + (i % 3) * 3, 46 + (i % 3) * 9, "#7fa2a6", "#8b7a76", "#f5f9fc"),
      ),
      ground("#eaf1f8", [-10, 252], [130, 236], [300, 256], [490, 242]),
      fir(404, 270, 96, "#5f8e90", "#8b7a76", "#ffffff"),
      fir(438, 276, 70, "#6a979a", "#8b7a76", "#ffffff"),
      ground("#f5f9fd", [-10, 290], [180, 272], [340, 296], [490, 280]),
      shape("#dde8f3", pathFrom("M40 318C90 308 150 322 214 314C160 330 90 330 40 318Z")),
      shape("#dde8f3", pathFrom("M280 338C330 330 390 342 440 334C390 350 330 350 280 338Z")),
      disc("#ffffff", 150, 90, 2),
      disc("#ffffff", 220, 130, 1.6),
      disc("#ffffff", 60, 150, 1.8),
      disc("#ffffff", 260, 60, 1.8),
      disc("#ffffff", 400, 90, 2),
      disc("#ffffff", 330, 40, 1.5),
      disc("#ffffff", 190, 180, 1.5),
    ),
};
