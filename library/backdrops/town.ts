/*
 * Paints outdoor scenes of streets, a village, a park, a schoolyard, a harbour and a playground,
 * each by a function in a table that does its work only when called. Within a scene `layers` gets
 * sky first, then distant shapes, buildings, ground and foreground, and later parts cover the
 * lower ends of earlier ones. Some of the overlap is relied on, so moving a part in the list can
 * uncover a raw edge. Positions come from fixed lists, from remainders of an index, or from `dice`
 * created inside the scene with a constant seed.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom } from "../figures/geometry.ts";
import { awning, bar, bench, house, joints, lamp, pane, tower } from "./buildings.ts";
import { bush, cloud, fence, flowers, poplar, ripples, sky, stars, sun, tree, tufts, water } from "./nature.ts";
import { box, darker, dice, disc, face, ground, hills, layers, shape, times } from "./scene.ts";

/** Paving: joints between stones that run towards the middle. */
const paving = (top: number, bottom: number, colour: string, joint: string): Drawing =>
  layers(
    box(colour, 0, top, 480, bottom),
    joints(joint, 13, { y: top, step: 44 }, { y: bottom, step: 52 }),
    box(joint, 0, (top + bottom) / 2 - 2, 480, (top + bottom) / 2 - 0.8),
  );

/**
 * The surface fills everything from `top` down to 360, and the dashes lie on the middle of that
 * strip. For `top` = 307 the middle is 333.5. A dash is 40 wide above and 42 below and they repeat
 * every 80, so seven of them run past both sides of the picture.
 */
const road = (top: number, colour: string, line: string): Drawing =>
  layers(
    box(colour, 0, top, 480, 360),
    times(7, (i) =>
      face(
        line,
        [i * 80 - 14, (top + 360) / 2 - 1],
        [i * 80 + 26, (top + 360) / 2 - 1],
        [i * 80 + 24, (top + 360) / 2 + 4],
        [i * 80 - 18, (top + 360) / 2 + 4],
      ),
    ),
  );

export const town: Record<string, () => Drawing> = {
  "City Street": () => {
    // The remainder varies the roof heights without chance: the first three tops are 120, 83 and
    // 104, and none can rise above 63. The flat bottoms at 240 need no care, because the terrace
    // in front reaches down to 262 across the whole width.
    const skyline = [30, 74, 128, 190, 238, 300, 352, 408, 450].map((x, i) =>
      box("#c3d9e6", x - 22, 120 - ((i * 37) % 58), x + 20, 240),
    );
    // Each entry holds x, height, wall, roof and shop colour. The x values step by 90, the width
    // of a wall, so the houses touch; a new width means new positions too. The tuple type keeps
    // numbers and strings apart when the entries are unpacked below.
    const terrace: [number, number, string, string, string][] = [
      [-8, 124, "#e9b8a4", "#a9695c", "#6f9a95"],
      [82, 100, "#f0dcb0", "#8f7a78", "#b5655a"],
      [172, 134, "#b9cfc4", "#71828f", "#8a6f9d"],
      [262, 108, "#e6c7cf", "#9a6d77", "#5e8fa8"],
      [352, 128, "#d8d6c2", "#7d7f86", "#b5655a"],
      [442, 104, "#c4d0df", "#75839a", "#6f9a95"],
    ];
    // From the terrace down, the strips meet edge to edge: houses end at 262, paving at 302, kerb
    // at 307, and the road takes the rest. The lamps follow the road in the list so that they
    // stand in front of all of it.
    return layers(
      sky("#b4dcef", "#e6f2f2"),
      cloud(120, 50, 66, "#ffffff", 0.9),
      cloud(360, 36, 54, "#ffffff", 0.8),
      skyline,
      terrace.map(([x, h, wall, roof, shop], i) => {
        // The extra 34 is added to the listed height, so 124 gives a wall top at 104. The number
        // of window rows comes from the height alone: 124 / 46 rounds to 3 and 100 / 46 to 2.
        const top = 262 - h - 34;
        // Odd houses get a gable and even ones a flat roof with a chimney. The shop wall from y
        // 206 down is painted after the windows, so it covers whatever part of the lowest row
        // reaches into it; keep that order.
        return layers(
          i % 2
            ? face(roof, [x - 2, top + 2], [x + 45, top - 30], [x + 92, top + 2])
            : [box(roof, x - 2, top - 10, x + 92, top + 2, 1), box(darker(roof, 6), x + 12, top - 20, x + 22, top - 8)],
          box(wall, x, top, x + 90, 262),
          box(darker(wall, 4), x + 82, top, x + 90, 262),
          times(Math.round(h / 46), (row) => [
            pane(x + 14, top + 12 + row * 38, 17, 22, "#a9cbd8"),
            pane(x + 53, top + 12 + row * 38, 17, 22, "#a9cbd8"),
          ]),
          box(darker(wall, 8), x, 206, x + 90, 262),
          box("#b7d6de", x + 8, 218, x + 52, 256, 1),
          face("#cae3e8", [x + 8, 256], [x + 8, 236], [x + 36, 218], [x + 48, 218], [x + 18, 256]),
          box(shop, x + 60, 216, x + 80, 262, 1),
          box("#c7e0e5", x + 63, 220, x + 77, 238, 1),
          awning(x + 4, 204, 52, 10, shop),
        );
      }),
      paving(262, 302, "#d9d3cd", "#c7c0ba"),
      box("#b9b3b0", 0, 302, 480, 307),
      road(307, "#8d919c", "#e9e6dc"),
      lamp(76, 284, 112),
      lamp(346, 284, 112),
    );
  },
  "City at Night": () => {
    // Both rows of towers draw from this one `roll`, so adding a tower or a roll to the back row
    // also changes which numbers the front row receives.
    const roll = dice(4);
    const row = (count: number, low: number, high: number, wall: string, glass: string, lit: number, y: number) =>
      times(count, (i) => {
        const w = 480 / count;
        // Towers share the width equally and are then nudged. With nine of them `w` is about 53.3,
        // so the second starts between 49.3 and 55.3 and may be up to 8 narrower than its share.
        // The gaps this leaves show the buildings behind. Adding `count` to the seed gives the
        // towers within a row different seeds.
        return tower({
          x: i * w - 4 + roll(0, 6),
          y,
          width: w - roll(0, 8),
          height: roll(low, high),
          wall,
          glass,
          lit,
          seed: i + count,
        });
      });
    // Depth comes from three rows, each lighter than the one in front: plain blocks, nine towers
    // standing at 300, then seven at 312. The street starts at 306 and is painted after them,
    // which hides the feet of the front row.
    return layers(
      sky("#1d2547", "#3a3f74", "#6f5b8e", "#b07a97"),
      stars(60, 5, 150),
      sun(386, 62, 20, "#f8f0d4", "#d9d3e8"),
      times(12, (i) => box("#4b4a7d", i * 42 - 6, 206 - ((i * 53) % 74), i * 42 + 34, 290)),
      row(9, 84, 150, "#383a68", "#454a7c", 0.34, 300),
      row(7, 50, 100, "#2a2b52", "#373a66", 0.42, 312),
      box("#23244a", 0, 306, 480, 360),
      box("#32345c", 0, 306, 480, 311),
      times(7, (i) => box("#55577f", i * 80 - 10, 333, i * 80 + 30, 336)),
    );
  },
  // Houses and trees stand before the meadow in the list, so its uneven edge, between y 252 and
  // 260, is painted over their feet. The two fences stop at x 150 and begin again at 330, leaving
  // the opening through which the path runs.
  Village: () =>
    layers(
      sky("#a6daf1", "#e2f3f2", "#faf5e4"),
      cloud(80, 60, 72),
      cloud(400, 48, 60, "#ffffff", 0.9),
      hills("#c0e0cb", 196, 22, 2, 8),
      hills("#a9d4ac", 224, 12, 3, 2),
      house({ x: 24, y: 256, width: 66, height: 44, wall: "#f4e3c4", roof: "#b9705c" }),
      house({ x: 118, y: 250, width: 52, height: 38, wall: "#dfe8e6", roof: "#7d8fa3", door: "#b5655a" }),
      tree(102, 254, 60, "#7dbb88"),
      house({ x: 316, y: 250, width: 56, height: 40, wall: "#f0cfc0", roof: "#94635c", door: "#5e8f8a" }),
      house({ x: 392, y: 258, width: 72, height: 50, wall: "#f6ecd2", roof: "#6d8799", door: "#b5705c" }),
      poplar(384, 254, 72, "#78b586"),
      poplar(300, 250, 60, "#84bd90"),
      ground("#93cc8e", [-10, 258], [120, 252], [250, 260], [380, 254], [490, 260]),
      shape(
        "#efdfba",
        pathFrom(
          "M196 360C214 318 262 300 248 276C242 266 226 262 222 255H246C250 262 268 268 276 280C292 306 290 330 306 360Z",
        ),
      ),
      fence(-4, 150, 282, 26),
      fence(330, 484, 282, 26),
      tufts(14, 300, 350, "#7fba7a", 5),
      flowers(10, 300, 350, ["#ffffff", "#f9c6d2", "#f6d774"], 2),
    ),
  "Autumn Park": () => {
    const leaves = ["#dd8b52", "#e6a857", "#cf6f4e", "#e8bd62"];
    const roll = dice(12);
    // The far trees vary by remainder: `i % 2` shifts the foot by 3 and `i % 3` picks both size
    // and colour. Each group of trees is followed by its own strip of ground. The four leaves in
    // the air take `leaves[i]` directly, so that list may not grow longer than the colours.
    return layers(
      sky("#c5dbe6", "#efe9db", "#fbf0d9"),
      hills("#e6cfa6", 214, 14, 3, 6),
      [30, 76, 128, 190, 262, 330, 392, 446].map((x, i) =>
        tree(x, 236 + (i % 2) * 3, 66 + (i % 3) * 10, ["#e3b27a", "#e8c48b", "#dba276"][i % 3], "#a98d78", i),
      ),
      ground("#d5c07f", [-10, 246], [160, 238], [320, 248], [490, 240]),
      tree(60, 272, 140, "#dc9455", "#866350"),
      tree(428, 276, 152, "#d1774e", "#866350"),
      ground("#c8b673", [-10, 276], [160, 268], [320, 280], [490, 272]),
      shape("#ebdcbd", pathFrom("M-10 318C120 290 300 306 490 286V324C320 338 130 326 -10 352Z")),
      bench(228, 296, 66),
      lamp(322, 296, 104, "#6a6670"),
      times(34, (i) => {
        // A fallen leaf uses three rolls: x, y and then its angle. Half a turn is range enough,
        // since an ellipse looks the same after 180 degrees.
        const [x, y] = [roll(4, 476), roll(284, 354)];
        return shape(leaves[i % 4]!, ellipse(x, y, 3.2, 1.9), 0.9).turn("*", roll(0, 180));
      }),
      [
        [150, 90],
        [250, 150],
        [300, 70],
        [200, 200],
      ].map(([x, y], i) => shape(leaves[i]!, ellipse(x!, y!, 4, 2.3)).turn("*", 30 + i * 50)),
    );
  },
  // The tower is painted over the long wall and its roof line, so it seems to stand forward. The
  // yard from y 260 down comes after the building, the trees and the bushes and cuts them off at
  // one level; the hopscotch must follow it to be seen.
  Schoolyard: () =>
    layers(
      sky("#a9dcf3", "#e3f3f4"),
      cloud(70, 48, 64),
      cloud(420, 62, 56, "#ffffff", 0.9),
      hills("#bfe0c6", 216, 10, 3, 3),
      // The school with its clock tower.
      box("#e8a68c", 96, 150, 384, 262),
      box("#dc987f", 372, 150, 384, 262),
      box("#8a6d78", 90, 142, 390, 152, 1),
      box("#eeb29a", 206, 106, 274, 262),
      face("#8a6d78", [198, 108], [240, 74], [282, 108]),
      disc("#ffffff", 240, 128, 12),
      bar("#5d5866", 240, 128, 240, 120, 1.8),
      bar("#5d5866", 240, 128, 246, 130, 1.8),
      [110, 142, 174, 290, 322, 354].map((x) => [pane(x, 164, 18, 24, "#b4d8e4"), pane(x, 212, 18, 26, "#b4d8e4")]),
      pane(214, 156, 16, 22, "#b4d8e4"),
      pane(250, 156, 16, 22, "#b4d8e4"),
      box("#ffffff", 217, 206, 263, 262, 1),
      box("#6c8fa6", 220, 209, 239, 262),
      box("#6c8fa6", 241, 209, 260, 262),
      disc("#f3dc9b", 236, 238, 1.6),
      disc("#f3dc9b", 244, 238, 1.6),
      tree(54, 266, 116, "#74b883"),
      tree(428, 266, 124, "#6cb07c"),
      bush(120, 264, 38, "#82c290"),
      bush(356, 264, 42, "#82c290"),
      box("#cfd3d4", 0, 260, 480, 360),
      box("#dadddd", 0, 260, 480, 270),
      // Hopscotch.
      times(6, (i) => {
        const [y, w] = [344 - i * 12, 34 - i * 2];
        // A cell is a white box with a smaller one in the colour of the yard on top, which leaves
        // an outline. If the yard changes colour, the inner box has to change with it.
        const cell = (x: number) =>
          layers(
            box("#f7f7f2", x - w / 2, y - 11, x + w / 2, y, 0.5),
            box("#cfd3d4", x - w / 2 + 1.4, y - 9.8, x + w / 2 - 1.4, y - 1.2, 0.4),
          );
        // Odd rows hold two cells that overlap by 2 in the middle. For `i` = 1, `w` is 32, so they
        // span 89 to 121 and 119 to 151. The right one is painted second and its white edge
        // becomes the single line between them.
        return i % 2 ? [cell(120 - w / 2 + 1), cell(120 + w / 2 - 1)] : cell(120);
      }),
    ),
  // The house list has no tuple type, so its values are typed as number or string, and `Number`
  // and `String` settle which is which. The red band on the lighthouse follows the sloping walls
  // exactly: the left wall runs from x 420 at y 224 to 426 at 128, which gives 422 at 192 and 424
  // at 160. Moving the band up or down means working out its corners again.
  Harbor: () =>
    layers(
      sky("#a5d8ee", "#e4f1ef", "#fbf3e2"),
      sun(80, 66, 20, "#fff4cf"),
      cloud(250, 52, 64, "#ffffff", 0.9),
      hills("#bcd8cf", 190, 14, 2, 5),
      [
        [18, 60, 54, "#f1d0a8", "#a8695a"],
        [80, 50, 66, "#d8e2e0", "#71879a"],
        [132, 58, 50, "#efbfae", "#8d5f5c"],
        [192, 52, 62, "#f5e6bd", "#7c8b74"],
        [246, 56, 52, "#cfdce6", "#9a6a62"],
      ].map(([x, w, h, wall, roof]) =>
        house({
          x: Number(x),
          y: 226,
          width: Number(w),
          height: Number(h),
          wall: String(wall),
          roof: String(roof),
          roofHeight: 24,
          floors: 2,
          columns: 3,
          chimney: false,
        }),
      ),
      water(["#6db6cc", "#93ced6"], 226),
      ripples(20, 236, 330, "#d9f1f3", 4),
      // The pier with its lighthouse.
      box("#b6afad", 392, 222, 480, 240, 2),
      face("#f7f3ec", [420, 224], [426, 128], [446, 128], [452, 224]),
      face("#d3675c", [422, 192], [424, 160], [448, 160], [450, 192]),
      box("#586478", 420, 122, 452, 129, 1),
      box("#ffe9a8", 428, 104, 444, 122),
      face("#d3675c", [424, 105], [436, 92], [448, 105]),
      // Two boats at anchor.
      shape("#c9655a", pathFrom("M92 268H168L156 286H104Z")),
      box("#f7f3ec", 112, 254, 142, 268, 1),
      pane(118, 258, 7, 6, "#8fc4d6", "#f7f3ec", false),
      pane(130, 258, 7, 6, "#8fc4d6", "#f7f3ec", false),
      shape("#f7f3ec", pathFrom("M256 272H318L308 286H266Z")),
      bar("#8a6f5c", 284, 272, 284, 206, 2.4),
      face("#fdfaf2", [288, 210], [288, 264], [316, 264]),
      face("#f0e6cf", [280, 220], [280, 264], [260, 264]),
      box("#c7b9a6", 0, 318, 480, 360),
      box("#d8ccba", 0, 318, 480, 326),
      times(13, (i) => box("#b5a692", i * 40 - 2, 326, i * 40, 360)),
      [60, 200, 340, 456].map((x) =>
        layers(box("#7a6a60", x, 304, x + 10, 326, 2), box("#8d7b70", x - 2, 302, x + 12, 308, 2)),
      ),
    ),
  // The beam and the platform are painted after the posts and cover their upper ends, while the
  // sand comes after swings and slide and covers their feet. The slide is two shapes with almost
  // the same upper edge; the lighter one ends 5 higher at the bottom, so the darker one remains
  // visible as a rim.
  Playground: () =>
    layers(
      sky("#a8dcf2", "#e5f4ef"),
      cloud(330, 50, 78),
      cloud(140, 74, 52, "#ffffff", 0.85),
      hills("#c3e5c6", 210, 14, 2, 7),
      [20, 60, 420, 462].map((x, i) => tree(x, 244, 84 + (i % 2) * 14, "#86c492")),
      ground("#a4d896", [-10, 246], [160, 240], [330, 248], [490, 242]),
      // Swings.
      bar("#7b8aa3", 96, 290, 122, 180, 5),
      bar("#7b8aa3", 148, 290, 122, 180, 5),
      bar("#7b8aa3", 206, 290, 232, 180, 5),
      bar("#7b8aa3", 258, 290, 232, 180, 5),
      box("#8e9db5", 114, 176, 240, 182, 2),
      [150, 196].map((x) => [
        bar("#a9a9b5", x - 8, 182, x - 8, 256, 1.4),
        bar("#a9a9b5", x + 8, 182, x + 8, 256, 1.4),
        box("#e0a35c", x - 12, 255, x + 12, 260, 1),
      ]),
      // A slide with its ladder.
      bar("#7b8aa3", 330, 292, 330, 196, 5),
      bar("#7b8aa3", 350, 292, 350, 196, 5),
      times(6, (i) => box("#8e9db5", 330, 212 + i * 14, 350, 215 + i * 14)),
      box("#e7b962", 326, 192, 362, 198, 1),
      shape("#dd7f6c", pathFrom("M360 192C384 198 396 268 430 280H446V288H424C390 280 380 212 360 200Z")),
      shape("#eca08d", pathFrom("M360 192C384 198 396 268 430 280H446V283H426C392 272 382 204 360 195Z")),
      ground("#f0dfb4", [-10, 290], [160, 284], [330, 292], [490, 286]),
      ground("#98d08b", [-10, 324], [160, 318], [330, 326], [490, 320]),
      tufts(12, 330, 352, "#83bf78", 4),
      flowers(7, 330, 352, ["#ffffff", "#f8d774"], 6),
    ),
};
