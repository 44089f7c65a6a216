/*
 * Draws underwater backdrops as stacks of flat vector shapes, collected in a table from scene name
 * to a function that builds the picture when it is called. The helpers above the table each place
 * one plant, animal or group at stage coordinates and return a Drawing, which the scenes hand to
 * layers. What is passed first lies furthest back, so the water opens a scene and whatever hides
 * it follows. Scattered parts take their numbers from dice with a fixed seed, so the same
 * arguments give the same bubbles and fishes again.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar } from "./buildings.ts";
import { rays, rock } from "./nature.ts";
import {
  box,
  darker,
  dice,
  disc,
  ground,
  hills,
  layers,
  lighter,
  lit,
  shape,
  starCorners,
  times,
  union,
} from "./scene.ts";

/**
 * The list of colours goes to box as a single paint for the whole stage. It has to be the first
 * part of a scene, since it would cover anything passed to layers before it.
 */
const sea = (...colours: string[]): Drawing => box(colours, 0, 0, 480, 360);

/**
 * Bubble i sits i times 14 to 22 units above y, so the first is exactly at y and the column
 * loosens higher up; with a count of 9 the last one is 112 to 176 above it. The rise is not added
 * up from one bubble to the next, so neighbours can swap heights: bubble 3 may be 66 up and bubble
 * 4 only 56.
 */
const bubbles = (x: number, y: number, count: number, seed: number): Drawing => {
  const roll = dice(seed);
  return layers(
    times(count, (i) => {
      // Three rolls for each bubble, in this order. A larger count leaves the earlier bubbles
      // where they were, but another roll in between would shift the ones that follow.
      const [bx, by, size] = [x + roll(-10, 10), y - i * roll(14, 22), 1.6 + roll(0, 3.4)];
      // The bright spot is moved up and left by 0.3 of the radius and is 0.3 of it in radius, so
      // it reaches about 0.72 of the way out and stays inside the bubble.
      return [
        shape("#ffffff", ellipse(bx, by, size), 0.28),
        shape("#ffffff", ellipse(bx - size * 0.3, by - size * 0.3, size * 0.3), 0.7),
      ];
    }),
  );
};

/** A blade of weed that sways. */
function weed(x: number, y: number, height: number, colour: string, way = 1): Drawing {
  // Half the width at the foot: a blade 120 high is 12 wide where it stands.
  const w = height * 0.05;
  // How far the tip leans: 9.6 to the right for a height of 120, and as far to the left if `way`
  // is -1.
  const sway = height * 0.08 * way;
  // One edge runs up from the foot to the tip, the other comes back down. On both, the lower
  // control point is pulled against the lean and the upper one with it, which bends the blade into
  // an S.
  return shape(
    colour,
    pathFrom(
      `M${x - w} ${y}C${x - w - sway * 2} ${y - height * 0.3} ${x + sway * 2 - w} ${y - height * 0.6} ${x + sway} ${y - height}C${x + sway * 2 + w * 1.4} ${y - height * 0.6} ${x - sway * 2 + w * 1.6} ${y - height * 0.3} ${x + w} ${y}Z`,
    ),
  );
}

/** A long thin plant that reaches for the light, with leaves on both sides. */
function kelp(x: number, height: number, thick: number, colour: string, start: number): Drawing {
  // The middle of the stem at a height above its foot. Stem and leaves both ask here, so the
  // leaves stay attached when the wave changes. It swings 9 to each side, once in about 289 units;
  // `start` shifts the wave so that neighbours differ.
  const place = (up: number) => x + Math.sin(up / 46 + start) * 9;
  // The height is rounded to whole steps of 23: 300 gives 13 steps and a stem of 299. It must come
  // to at least one step, because the taper divides by this number.
  const steps = Math.round(height / 23);
  // One side of the stem, from 2 below the stage upwards. The half width shrinks evenly from
  // `thick` at the foot to 0.4 of it at the tip.
  const edge = (side: number) =>
    times(steps + 1, (i): [number, number] => [place(i * 23) + side * thick * (1 - (0.6 * i) / steps), 362 - i * 23]);
  const leaf = pathFrom("M0 0C6 -8 20 -10 30 -4C20 2 8 4 0 0Z");
  // The second edge is reversed so that the outline goes up one side and down the other; in the
  // same order it would cross itself.
  return layers(
    shape(colour, blob(...edge(-1), ...edge(1).reverse())),
    times(steps - 1, (i) => {
      // The first leaf is 26 above the foot and the last one 20 below the tip, so neither end of
      // the stem carries one.
      const up = i * 23 + 26;
      const size = (thick / 3) * (1.1 - (0.5 * i) / steps);
      // Scaling and turning use the leaf's base at (0, 0) as their centre, so the move has to come
      // last. Even leaves are flipped by the negative width and turned the opposite way, which
      // makes them mirror images of the odd ones.
      return shape(i % 2 ? lighter(colour, 4) : colour, leaf)
        .scale("*", i % 2 ? size : -size, size, [0, 0])
        .turn("*", i % 2 ? -24 : 24, [0, 0])
        .move("*", place(up), 362 - up);
    }),
  );
}

/** A coral with round branches. */
function coral(x: number, y: number, size: number, colour: string): Drawing {
  // Coordinates and thickness are fractions of `size`, with negative y upwards. Only the path of
  // the bar is kept, so the colour given to it does not show. The circles at both ends are as wide
  // as the bar and close the gaps where branches meet at an angle.
  const branch = (x1: number, y1: number, x2: number, y2: number, thick: number) => {
    const [fromX, fromY, toX, toY] = [x + x1 * size, y + y1 * size, x + x2 * size, y + y2 * size];
    return union(
      bar(colour, fromX, fromY, toX, toY, thick * size).shapes[0]!.path,
      ellipse(toX, toY, (thick * size) / 2),
      ellipse(fromX, fromY, (thick * size) / 2),
    );
  };
  // The later branches begin on an earlier one, which makes the union a single piece. The
  // rectangle is wide and high enough for all the tips and cuts only the round end of the trunk
  // below y, so that the coral stands flat; at size 70 that is 5.25 units.
  const shapeOf = union(
    branch(0, 0, 0, -0.6, 0.15),
    branch(0, -0.2, -0.3, -0.5, 0.12),
    branch(-0.3, -0.5, -0.32, -0.82, 0.11),
    branch(0, -0.35, 0.3, -0.62, 0.12),
    branch(0.3, -0.62, 0.34, -0.92, 0.1),
    branch(0, -0.6, -0.1, -1, 0.12),
    branch(0, -0.6, 0.14, -0.86, 0.1),
    branch(-0.22, -0.42, -0.5, -0.56, 0.1),
  ).intersect(rectangle(x - size, y - size * 1.2, x + size, y));
  // The light copy is moved left only, which leaves a dark strip on the right of the branches, 2.1
  // wide at size 70.
  return lit(darker(colour, 7), colour, shapeOf, size * 0.03, 0);
}

/**
 * The ribs are drawn over the leaf and stop short of its edge. The middle one ends at 0.86 of the
 * size, the outer two at 0.74, following the round top.
 */
const fan = (x: number, y: number, size: number, colour: string): Drawing =>
  layers(
    shape(
      colour,
      blob(
        [x, y],
        [x - size * 0.5, y - size * 0.35],
        [x - size * 0.42, y - size * 0.85],
        [x, y - size],
        [x + size * 0.42, y - size * 0.85],
        [x + size * 0.5, y - size * 0.35],
      ),
    ),
    [-0.3, -0.15, 0, 0.15, 0.3].map((part) =>
      bar(
        darker(colour, 8),
        x,
        y - size * 0.05,
        x + part * size * 1.1,
        y - size * (0.86 - Math.abs(part) * 0.4),
        size * 0.03,
      ),
    ),
  );

/**
 * Three tubes, the tallest last because it stands in the middle and in front. The heights are
 * matched to the places by index, so both lists need the same length. The tubes reach 2 below y,
 * where the ground drawn later hides their feet.
 */
const sponge = (x: number, y: number, size: number, colour: string): Drawing =>
  layers(
    [-0.28, 0.3, 0].map((part, i) => {
      const [w, h] = [size * 0.15, size * [0.62, 0.5, 0.9][i]!];
      const cx = x + part * size;
      return [
        shape(colour, rectangle(cx - w, y - h, cx + w, y + 2, w * 0.5)),
        disc(darker(colour, 12), cx, y - h + w * 0.4, w * 0.72, w * 0.34),
      ];
    }),
  );

const fishes = (x: number, y: number, count: number, colour: string, opacity: number, seed: number): Drawing => {
  const roll = dice(seed);
  return layers(
    times(count, () => {
      const [fx, fy, size] = [x + roll(-44, 44), y + roll(-20, 20), roll(5, 8)];
      // Body and tail are joined before the opacity applies; as two shapes their overlap would
      // show as a darker patch. The tail is on the left, so the fishes swim to the right.
      return shape(
        colour,
        union(
          ellipse(fx, fy, size, size * 0.45),
          polygon([fx - size * 0.8, fy], [fx - size * 1.5, fy - size * 0.45], [fx - size * 1.5, fy + size * 0.45]),
        ),
        opacity,
      );
    }),
  );
};

/**
 * At 0.6 of its height the star looks as if it lay on the sand: with size 9 its upper tip is 5.4
 * above the centre.
 */
const starfish = (x: number, y: number, size: number, colour: string): Drawing =>
  shape(colour, blob(...starCorners(x, y, size, 0.6)));

/**
 * Plants come before the ground that buries their feet, and land runs from -10 to 490 so that no
 * edge shows at the sides. The wreck is a drawing of its own because it is turned as a whole. In
 * the cave the frame with the smallest opening comes first: the nearer, darker ones have wider
 * openings and leave a rim of it visible, while the reverse order would cover them.
 */
export const seaScenes: Record<string, () => Drawing> = {
  "Coral Reef": () =>
    layers(
      sea("#8fe0e6", "#58bcd4", "#3b93bd"),
      rays(190, "#ffffff", 0.08),
      hills("#5ab3c9", 252, 18, 3, 4),
      fishes(330, 110, 9, "#3f8fb3", 0.5, 3),
      hills("#4a9fbb", 282, 16, 4, 9),
      fan(60, 306, 84, "#d78fb0"),
      coral(112, 308, 70, "#eba08b"),
      sponge(28, 316, 60, "#e7bd78"),
      coral(420, 306, 88, "#e28a8a"),
      fan(456, 312, 72, "#a594cf"),
      sponge(368, 312, 48, "#a3cf9f"),
      weed(150, 314, 66, "#5fae94"),
      weed(162, 316, 48, "#74bfa1", -1),
      weed(340, 316, 58, "#5fae94", -1),
      ground("#efdcae", [-10, 312], [120, 304], [260, 316], [380, 306], [490, 314]),
      ground("#f6e8c4", [-10, 336], [160, 326], [320, 340], [490, 328]),
      rock(196, 322, 26, "#b9b3ad"),
      starfish(286, 334, 9, "#e7927a"),
      disc("#e6d1a0", 120, 346, 5, 2),
      disc("#e6d1a0", 400, 344, 6, 2.2),
      bubbles(232, 270, 9, 4),
      bubbles(88, 210, 6, 8),
    ),
  "Deep Sea": () =>
    layers(
      sea("#2f6f9c", "#1f4a7a", "#142d55"),
      rays(280, "#8fd0e8", 0.05, 0.8),
      hills("#1c4470", 244, 26, 2, 3),
      shape("#183c66", pathFrom("M-10 360V190C30 176 46 220 62 250C76 276 92 288 110 360Z")),
      shape("#183c66", pathFrom("M490 360V150C452 150 438 206 424 246C410 282 396 300 380 360Z")),
      fishes(190, 120, 7, "#5aa3c7", 0.35, 5),
      fishes(330, 180, 5, "#5aa3c7", 0.25, 9),
      weed(40, 330, 120, "#2a6a7d"),
      weed(62, 332, 90, "#23596d", -1),
      weed(436, 330, 130, "#2a6a7d", -1),
      weed(458, 334, 100, "#23596d"),
      hills("#163258", 318, 8, 4, 6),
      [
        [96, 308, 5],
        [118, 316, 3.4],
        [372, 312, 4.4],
        [392, 320, 3],
        [350, 322, 3],
      ].map(([x, y, r]) => [
        shape("#7fe3d6", ellipse(x!, y!, r! * 2.4), 0.14),
        disc("#8ff0df", x!, y!, r!),
        bar("#3f8f97", x!, y! + r!, x!, y! + r! * 3, 1.6),
      ]),
      hills("#112849", 338, 5, 5, 2),
      bubbles(240, 300, 11, 6),
    ),
  "Sunken Ship": () =>
    layers(
      sea("#7fcfd8", "#4a9fc0", "#2f74a3"),
      rays(120, "#ffffff", 0.07),
      hills("#4793b3", 262, 16, 3, 7),
      fishes(110, 130, 8, "#3a80a8", 0.5, 8),
      // The wreck leans to one side.
      layers(
        bar("#7a614f", 300, 236, 300, 92, 6),
        bar("#7a614f", 372, 240, 372, 124, 5),
        bar("#7a614f", 272, 120, 328, 120, 4),
        shape(
          "#cfd9cf",
          pathFrom("M276 124H324C320 146 326 168 322 186L308 176L296 190L284 172L274 184C280 164 276 144 276 124Z"),
          0.75,
        ),
        shape(
          "#8a6b54",
          pathFrom("M206 222L236 238H424L448 206L456 212C452 252 436 288 408 306H262C232 292 214 256 206 222Z"),
        ),
        shape("#765a47", pathFrom("M214 248C224 274 240 294 262 306H408C424 294 436 276 444 254H218Z")),
        times(4, (i) => shape("#2f4a5c", ellipse(278 + i * 40, 258, 7))),
        shape("#2f6585", pathFrom("M330 306C326 290 338 284 334 272L350 280L360 270L364 288L376 306Z")),
        bar("#9b7b62", 232, 238, 426, 238, 5),
      ).turn("*", -7, [320, 300]),
      weed(196, 316, 76, "#5fae94"),
      weed(452, 318, 90, "#5fae94", -1),
      weed(438, 320, 60, "#74bfa1"),
      ground("#e3d3ab", [-10, 310], [130, 302], [280, 306], [400, 300], [490, 308]),
      ground("#efe1bd", [-10, 332], [160, 324], [330, 336], [490, 326]),
      coral(54, 318, 56, "#e39a86"),
      rock(96, 322, 30, "#a9aeb3"),
      box("#8a6b54", 136, 316, 160, 330, 2),
      shape("#a5805f", pathFrom("M136 318C136 308 160 308 160 318Z")),
      box("#e7bd5f", 146, 314, 150, 321, 0.8),
      bubbles(356, 210, 8, 3),
      starfish(240, 342, 8, "#dd8f78"),
    ),
  "Kelp Forest": () =>
    layers(
      sea("#b5e3cf", "#6fbfb3", "#3c8f95"),
      rays(250, "#fffbe0", 0.1),
      times(9, (i) => kelp(26 + i * 54, 300 + ((i * 47) % 70), 2.6, "#62ada0", i * 1.3)),
      hills("#4d9d97", 300, 10, 4, 5),
      fishes(250, 150, 10, "#e6a56f", 0.75, 4),
      kelp(30, 380, 4.4, "#3f7f6a", 0),
      kelp(88, 300, 3.8, "#4a8c74", 2),
      kelp(410, 330, 4, "#4a8c74", 1),
      kelp(454, 390, 4.6, "#3f7f6a", 3),
      ground("#e0d6ae", [-10, 326], [160, 318], [330, 328], [490, 320]),
      rock(150, 336, 34, "#9fb0a9"),
      rock(318, 340, 26, "#aebdb5"),
      starfish(220, 346, 8, "#d98b78"),
      bubbles(180, 270, 8, 5),
    ),
  "Open Water": () =>
    layers(
      sea("#b3ebf0", "#6cc4dc", "#3d8fbd", "#2b6a9c"),
      rays(220, "#ffffff", 0.09),
      rays(400, "#ffffff", 0.05),
      // The surface, seen from below.
      shape("#d9f6f7", pathFrom("M-10 -10H490V18C430 30 390 8 330 20C270 32 220 10 160 22C100 32 50 12 -10 24Z"), 0.7),
      shape("#ffffff", pathFrom("M-10 -10H490V8C430 18 390 0 330 10C270 20 220 2 160 12C100 20 50 4 -10 12Z"), 0.6),
      fishes(110, 130, 9, "#4fa3c7", 0.4, 3),
      fishes(380, 210, 7, "#3f86b0", 0.4, 6),
      fishes(250, 290, 5, "#35749f", 0.35, 9),
      bubbles(70, 340, 10, 2),
      bubbles(410, 330, 9, 7),
      bubbles(300, 180, 6, 4),
    ),
  "Sea Cave": () =>
    layers(
      sea("#5fb9c9", "#3d8fae", "#28648a"),
      shape("#a9e6e6", ellipse(250, 170, 130, 118), 0.4),
      shape("#c9f3ee", ellipse(250, 160, 88, 82), 0.5),
      rays(230, "#ffffff", 0.1, 0.6),
      fishes(250, 150, 8, "#4a94ad", 0.6, 7),
      // Rock all around, darker towards us.
      shape(
        "#3f7390",
        polygon([-10, -10], [490, -10], [490, 370], [-10, 370]).subtract(
          blob([110, 320], [96, 220], [128, 120], [200, 60], [300, 52], [376, 108], [402, 214], [390, 320], [250, 340]),
        ),
      ),
      shape(
        "#305d7b",
        polygon([-10, -10], [490, -10], [490, 370], [-10, 370]).subtract(
          blob([70, 330], [52, 210], [84, 90], [180, 22], [320, 18], [420, 80], [446, 210], [430, 330], [250, 356]),
        ),
      ),
      shape(
        "#244a67",
        polygon([-10, -10], [490, -10], [490, 370], [-10, 370]).subtract(
          blob([30, 344], [12, 200], [44, 60], [150, -10], [350, -12], [452, 50], [478, 200], [460, 344], [250, 372]),
        ),
      ),
      ground("#d9cfa8", [-10, 318], [130, 306], [280, 314], [400, 304], [490, 314]),
      ground("#e6ddb9", [-10, 338], [160, 328], [330, 340], [490, 330]),
      coral(88, 318, 50, "#df97a8"),
      coral(404, 316, 62, "#e0a07e"),
      fan(370, 316, 46, "#a994c9"),
      weed(120, 318, 70, "#4f9c8c"),
      weed(132, 320, 50, "#62ae9c", -1),
      rock(330, 330, 30, "#8fa3ad"),
      starfish(200, 340, 8, "#dd8f78"),
      bubbles(250, 290, 8, 5),
    ),
};
