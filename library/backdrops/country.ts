/*
 * Draws the landscapes, looked up by name in one record. Each entry is a function, so a picture is
 * put together only when it is asked for. The parts go from back to front: sky first, then what is
 * far away, and the near ground with its plants towards the end, so moving a line changes what
 * hides what. Ground lines start at -10, and those that cross the whole picture end at 490, beyond
 * a width of 480. Where tufts should keep to one side, scale squeezes a full band of them towards
 * x 0 or 480.
 */
import type { Drawing } from "../figures/drawing.ts";
import { ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import {
  bush,
  cloud,
  fence,
  fir,
  flowers,
  peak,
  poplar,
  ripples,
  rock,
  sky,
  sun,
  tree,
  tufts,
  water,
} from "./nature.ts";
import { box, disc, face, ground, hills, layers, lit, shape, times, union } from "./scene.ts";

/**
 * The road gets its depth from numbers alone: it widens from 28 at y 210 to 360 at y 360. The
 * dashes follow it, with lengths of 6, 10, 16 and 28 and growing widths; the first is 1.6 wide at
 * its top and 2.6 at its foot. The trees of both rows are listed from the farthest, so nearer ones
 * cover those behind.
 */
export const country: Record<string, () => Drawing> = {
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
  // The barn is built up in order. Its right half is darkened by a half-transparent shape, then
  // the roof band, from 146 down to 158 at the ridge, covers the tip of the wall at 152. The door
  // is a red box on a pale one that is 3 larger at the sides and top, which leaves a frame, and
  // two bars between its corners make the cross. The later ground strips have to follow, as they
  // lie in front.
  Farm: () =>
    layers(
      sky("#a4dbf2", "#dcf2f4", "#f8f6e6"),
      cloud(90, 58, 80),
      cloud(300, 78, 56, "#ffffff", 0.85),
      hills("#c6e2bd", 214, 16, 3, 12),
      shape("#e8d99a", pathFrom("M-10 246C60 226 150 222 240 236L190 262H-10Z")),
      ground("#b3d78f", [-10, 250], [120, 238], [260, 250], [490, 234]),
      // The barn with its silo.
      box("#d9dfe4", 398, 146, 424, 244, 3),
      shape("#b9c4cf", ellipse(411, 148, 13, 11)),
      shape("#c7ced6", pathFrom("M414 148H424V244H414Z")),
      shape("#c8574d", pathFrom("M292 184L334 152L376 184V246H292Z")),
      shape("#b54b43", pathFrom("M334 152L376 184V246H348V184Z"), 0.55),
      shape("#7b5147", pathFrom("M284 186L334 146L384 186L378 192L334 158L290 192Z")),
      box("#f6ead8", 316, 206, 352, 246),
      box("#c8574d", 319, 209, 349, 246),
      bar("#f6ead8", 319, 209, 349, 246, 3),
      bar("#f6ead8", 349, 209, 319, 246, 3),
      box("#f6ead8", 326, 178, 342, 194, 1),
      box("#7b5147", 328, 180, 340, 192),
      tree(456, 246, 74, "#78b573"),
      ground("#9bcb7c", [-10, 270], [160, 262], [320, 274], [490, 262]),
      fence(-6, 250, 280, 34),
      ground("#88bd6c", [-10, 298], [200, 290], [490, 300]),
      tufts(14, 308, 350, "#77ad5e", 8),
      flowers(8, 308, 350, ["#ffffff", "#f8d36b"], 3, 2.6),
    ),
  // The hedge is a rectangle joined with 13 ellipses, 40 apart and 24 to each side, so neighbours
  // overlap and the top has no gaps. The pond is a grey ellipse with a smaller blue one on it,
  // which leaves the rim. The stones of the path grow from 12 to 24 in half width on their way
  // down, so they seem to come nearer.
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
          // The beds get 6 shorter with each row, so the flowers stand closer too. The last one is
          // at 164 in a bed that ends at 176, and at 155.6 in the third, which ends at 164.
          const [x, y] = [38 + i * (18 - row * 0.6), 266 + row * 30];
          // Each row needs a colour in this list. The five petals below are 1.2566 apart, a fifth
          // of a full turn, and lie 3.4 from the centre with a radius of 2.7, so they overlap into
          // one blossom. The small disc covers the hole that they leave.
          const colour = ["#f0879a", "#f6c667", "#b295d8"][row]!;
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
  // The remainders of i vary the poplars without chance: the sizes go 44, 50, 56, 44, 50. The bush
  // follows the tree so that it stands in front of the trunk.
  Meadow: () =>
    layers(
      sky("#a8dcf5", "#dff3f7", "#f6f7e8"),
      sun(392, 62, 22, "#fff1b8"),
      cloud(96, 66, 84),
      cloud(268, 44, 58, "#ffffff", 0.85),
      hills("#c3e3d8", 206, 20, 3, 4),
      hills("#a9d8b8", 232, 16, 2, 9),
      [60, 84, 108, 350, 372].map((x, i) => poplar(x, 234 - (i % 2) * 3, 44 + (i % 3) * 6, "#7fbb94", "#8d8f7d")),
      ground("#8fcb94", [-10, 256], [90, 244], [230, 262], [360, 248], [490, 258]),
      tree(420, 262, 92, "#67b07a"),
      bush(388, 264, 34, "#74b983"),
      ground("#7dbf80", [-10, 292], [130, 300], [280, 284], [490, 296]),
      tufts(16, 306, 350, "#6bb071", 3),
      flowers(14, 304, 350, ["#ffffff", "#f9c6d2", "#fbe38e"], 7),
    ),
  // The water starts at 244, above the 248 that the peaks are given and the 246 to 250 of the
  // firs, so it has to come after them to cover where they end. The near shore starts between 282
  // and 300 and so overlaps the lower edge of the water, which leaves no gap. The firs keep to
  // both sides, with none between 92 and 396, and the view of the peaks stays open.
  Mountains: () =>
    layers(
      sky("#9fcdea", "#d4eaf2", "#f4f3ec"),
      cloud(120, 70, 76, "#ffffff", 0.9),
      cloud(404, 50, 60, "#ffffff", 0.8),
      peak(60, 248, 130, 116, "#b9cbdd", "#f4f8fb"),
      peak(420, 248, 140, 104, "#b2c6da", "#f4f8fb"),
      peak(236, 248, 150, 62, "#93aac6", "#ffffff"),
      peak(330, 248, 96, 136, "#8ba2bd"),
      hills("#8fb8a4", 238, 9, 3, 3),
      [16, 34, 52, 70, 92, 396, 414, 436, 454, 474].map((x, i) =>
        fir(x, 246 + (i % 3) * 2, 40 + (i % 4) * 6, "#5f9481"),
      ),
      water(["#8cc3d8", "#b5dde4"], 244, 300),
      ripples(10, 250, 290, "#e4f5f7", 2),
      ground("#8fc08b", [-10, 286], [100, 294], [240, 300], [380, 292], [490, 282]),
      ground("#7eb37c", [-10, 318], [160, 310], [340, 322], [490, 310]),
      tufts(12, 322, 352, "#6da56d", 6),
      rock(376, 320, 34, "#b4b3bf"),
      rock(406, 322, 20, "#a9a8b6"),
    ),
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
};
