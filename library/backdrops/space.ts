/*
 * Builds backdrops of the night sky, of planets and of their surfaces, as a table of functions
 * that each return a new Drawing. Three helpers supply what the scenes repeat: a shaded planet, a
 * crater and a cloud of haze. The parts go through layers from back to front, with the sky or wall
 * first. Haze and the galaxy's dots are scattered by seeded dice, so their order of rolls is part
 * of the picture.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import { bar, joints } from "./buildings.ts";
import { sky, stars } from "./nature.ts";
import { box, darker, dice, disc, dot, hills, layers, lit, type Part, shape, times, together } from "./scene.ts";

/** A planet with bands and light from the left. */
function planet(x: number, y: number, radius: number, colour: string, bands: string[] = [], ring?: string): Drawing {
  const round = ellipse(x, y, radius);
  // What a slightly larger circle, moved up and left, does not cover: a crescent at the lower
  // right. At its widest it is about 0.3 of the radius, or 13.7 for a radius of 46.
  const shadow = round.subtract(ellipse(x - radius * 0.32, y - radius * 0.2, radius * 1.08));
  // The hole is 1.4 times the radius wide to each side, so a gap stays between planet and ring,
  // but only 0.27 high, so the ring crosses the disc.
  const belt =
    ring === undefined
      ? null
      : ellipse(x, y, radius * 1.85, radius * 0.42).subtract(ellipse(x, y, radius * 1.4, radius * 0.27));
  // The lower half of the ring. It is cut along a level line, so this has to happen before
  // everything is turned by -16 degrees.
  const front = belt?.subtract(rectangle(x - radius * 3, y - radius * 3, x + radius * 3, y));
  // The whole ring goes behind the disc and its lower half is drawn again on top, which makes the
  // planet seem to pass through it. Missing parts are empty lists, which add nothing.
  return layers(
    belt ? shape(ring!, belt, 0.85) : [],
    shape(colour, round),
    bands.map((band, i) => {
      // Spreads the bands over the disc for any number of them. Three bands on a radius of 46
      // begin about 18, 43 and 69 below the top edge.
      const top = y - radius + (2 * radius * (i + 0.7)) / (bands.length + 0.6);
      // The band starts 1.2 radii out on both sides and sags in the middle, then is trimmed to the
      // disc.
      return shape(
        band,
        pathFrom(
          `M${x - radius * 1.2} ${top}Q${x} ${top + radius * 0.12} ${x + radius * 1.2} ${top}V${top + radius * 0.2}Q${x} ${top + radius * 0.34} ${x - radius * 1.2} ${top + radius * 0.2}Z`,
        ).intersect(round),
      );
    }),
    shape(darker(colour, 26), shadow, 0.35),
    front ? shape(ring!, front) : [],
  ).turn("*", ring ? -16 : 0, [x, y]);
}

/**
 * The smaller ellipse is moved right and down, so the rim is wider at the upper left: 7.2 on the
 * left and 3.6 on the right for size 30. The colour should be that of the hill below, which has to
 * be drawn earlier.
 */
const crater = (x: number, y: number, size: number, colour: string): Drawing =>
  layers(
    disc(darker(colour, 7), x, y, size, size * 0.34),
    disc(darker(colour, 12), x + size * 0.06, y + size * 0.05, size * 0.82, size * 0.25),
  );

/**
 * Four blobs of the same opacity, each smaller than the last, add up towards the middle and give a
 * soft edge without a gradient. At 0.14 each, the centre reaches about 0.45.
 */
const haze = (x: number, y: number, w: number, h: number, colour: string, opacity: number, seed: number): Part => {
  const roll = dice(seed);
  return times(4, (i) => {
    const grow = 1 - i * 0.2;
    const points = times(9, (j): [number, number] => {
      const angle = (j / 9) * 2 * Math.PI;
      // One roll serves both axes, so a point only moves in or out along its own direction. The
      // points keep their order around the centre and the outline cannot cross itself.
      const wide = roll(0.75, 1.15) * grow;
      return [x + Math.cos(angle) * w * wide, y + Math.sin(angle) * h * wide];
    });
    return shape(colour, blob(...points), opacity);
  });
};

/**
 * On the bridge the stars are squeezed to 0.68 around the middle, so a 480 wide sky spans 76.8 to
 * 403.2 and fits the window. The frame that follows is one path whose inner outline runs the
 * opposite way, which leaves the hole to look through.
 */
export const space: Record<string, () => Drawing> = {
  Stars: () =>
    layers(
      sky("#141a3a", "#23275a", "#34306b"),
      haze(130, 110, 170, 60, "#5b4f9c", 0.14, 3),
      haze(370, 250, 170, 64, "#3f6fa8", 0.12, 7),
      stars(190, 8),
      [
        [92, 70],
        [330, 96],
        [420, 230],
        [180, 280],
      ].map(([x, y]) => [
        shape("#ffffff", polygon([x! - 7, y!], [x!, y! - 1], [x! + 7, y!], [x!, y! + 1]), 0.9),
        shape("#ffffff", polygon([x!, y! - 7], [x! + 1, y!], [x!, y! + 7], [x! - 1, y!]), 0.9),
      ]),
    ),
  // The last planet has its centre below the stage, so only its top 70 units show, as a horizon.
  Planets: () =>
    layers(
      sky("#171c40", "#2c2a62", "#4a3a7c"),
      stars(130, 4),
      haze(250, 190, 260, 70, "#7a5aa8", 0.1, 5),
      planet(96, 96, 46, "#dfa27c", ["#cf8d68", "#ecb894", "#cf8d68"]),
      planet(368, 118, 34, "#8fb8c9", ["#a9cbd6", "#7aa5b8"], "#e3d3b5"),
      planet(210, 60, 13, "#c9c4d6"),
      planet(420, 270, 18, "#d98b8b", ["#c97a7a"]),
      planet(240, 470, 180, "#5f7fb0", ["#7b98c4", "#5473a3"]),
    ),
  Moon: () =>
    layers(
      sky("#10142e", "#1d2247", "#2c3160"),
      stars(120, 9, 240),
      planet(378, 88, 40, "#6fa8d6"),
      shape("#8fc59a", blob([356, 74], [372, 62], [388, 70], [382, 84], [366, 90]), 0.9),
      shape("#8fc59a", blob([388, 96], [402, 92], [406, 106], [394, 114]), 0.9),
      shape("#ffffff", blob([346, 98], [366, 94], [378, 102], [362, 108]), 0.7),
      hills("#8b8fa8", 246, 14, 3, 5),
      hills("#a3a6ba", 272, 10, 4, 8),
      crater(110, 284, 30, "#a3a6ba"),
      crater(330, 280, 22, "#a3a6ba"),
      hills("#b9bbca", 302, 7, 3, 3),
      crater(230, 320, 44, "#b9bbca"),
      crater(410, 330, 26, "#b9bbca"),
      crater(60, 340, 24, "#b9bbca"),
      // A flag and footprints of a landing.
      bar("#e8e8ef", 142, 304, 142, 254, 2.4),
      shape("#e09a7f", pathFrom("M143 255C156 250 164 262 178 256V276C164 282 156 270 143 275Z")),
    ),
  // The domes are full ellipses cut off at 252. The box drawn last spans 247 to 253 and hides the
  // cuts.
  Mars: () =>
    layers(
      sky("#e9b08c", "#f0c8a4", "#f7dfc2"),
      disc("#fdf3e2", 92, 74, 12),
      disc("#fbe7d0", 330, 52, 6),
      shape("#d79574", pathFrom("M-10 236L40 190L84 206L136 160L196 214L250 196L300 236V270H-10Z")),
      shape("#c98465", pathFrom("M230 240L290 196L336 210L396 156L440 196L490 180V270H230Z")),
      hills("#cf8a67", 240, 9, 4, 4),
      hills("#c27a59", 268, 9, 3, 7),
      [
        [70, 286, 26],
        [108, 292, 14],
        [402, 290, 34],
        [440, 296, 18],
      ].map(([x, y, size]) =>
        lit(
          "#9d5f47",
          "#b06f54",
          blob(
            [x! - size! / 2, y!],
            [x! - size! * 0.4, y! - size! * 0.4],
            [x!, y! - size! * 0.55],
            [x! + size! * 0.42, y! - size! * 0.3],
            [x! + size! / 2, y!],
          ),
          3,
          2,
        ),
      ),
      hills("#b36d4f", 300, 6, 4, 2),
      crater(220, 326, 40, "#b36d4f"),
      crater(350, 338, 22, "#b36d4f"),
      // A station with domes on the horizon.
      [
        [176, 22],
        [214, 30],
        [252, 20],
      ].map(([x, r]) => [
        shape("#f3efe9", ellipse(x!, 252, r!).intersect(rectangle(0, 0, 480, 252))),
        shape("#9fc4d3", ellipse(x!, 252, r! * 0.62).intersect(rectangle(0, 0, 480, 252)), 0.8),
      ]),
      box("#e0d8cf", 164, 247, 262, 253, 1),
    ),
  "Spaceship Bridge": () =>
    layers(
      box("#3d4763", 0, 0, 480, 360),
      shape("#1b2148", pathFrom("M60 36H420L452 186H28Z")),
      stars(60, 6, 130).scale("*", 0.68, 1, [240, 0]).move("*", 0, 44),
      planet(330, 108, 38, "#7fb3cf", ["#98c4da", "#6ea2bf"]),
      planet(128, 84, 12, "#e0a583"),
      shape("#566283", pathFrom("M52 28H428L462 194H18ZM60 36L28 186H452L420 36Z"), 1),
      bar("#566283", 180, 34, 164, 188, 7),
      bar("#566283", 300, 34, 316, 188, 7),
      // Panels at both sides and the desk with its lights.
      shape("#4a5575", pathFrom("M0 60L18 194L0 240Z")),
      shape("#4a5575", pathFrom("M480 60L462 194L480 240Z")),
      shape("#67739a", pathFrom("M40 208H440L470 258H10Z")),
      shape("#55618a", pathFrom("M10 258H470V280H10Z")),
      [70, 128, 330, 388].map((x, i) => [
        box("#22305a", x - 10, 216, x + 32, 240, 3),
        bar(["#7fe3c9", "#f3c46f", "#7fc4f0", "#f09a8b"][i]!, x - 5, 234, x + 8, 224, 1.8),
        bar(["#7fe3c9", "#f3c46f", "#7fc4f0", "#f09a8b"][i]!, x + 8, 224, x + 26, 230, 1.8),
      ]),
      times(9, (i) => disc(["#f09a8b", "#f3c46f", "#7fe3c9"][i % 3]!, 186 + i * 13.5, 222 + (i % 2) * 12, 4)),
      times(11, (i) => box("#7b88ae", 30 + i * 40, 264, 54 + i * 40, 268, 1.5)),
      box("#39435f", 0, 280, 480, 360),
      joints("#455072", 13, { y: 280, step: 44 }, { y: 360, step: 70 }, 1.4),
      box("#455072", 0, 314, 480, 315.6),
    ),
  Galaxy: () => {
    const roll = dice(14);
    // One compound shape for each tint instead of 270 separate dots.
    const arms = times(3, (tint) =>
      together(
        ["#ffffff", "#cfe0ff", "#f7d9ee"][tint]!,
        times(90, (i) => {
          // Odd dots start half a turn away, which makes two arms. Both wind through about 5.1
          // radians, and the small shift for each tint keeps the three colours close together.
          const turn = (i % 2) * Math.PI + (i / 90) * 5.2 + tint * 0.02;
          // The distance grows from about 16 to 204, give or take 16. This roll comes before the
          // one for the dot's radius, and all tints share the same dice.
          const far = 16 + (i / 90) * 190 + roll(-16, 16);
          return dot(240 + Math.cos(turn) * far, 178 + Math.sin(turn) * far * 0.52, roll(0.6, 2));
        }),
        0.85,
      ),
    );
    return layers(
      sky("#12153a", "#261f55", "#3b2a6b"),
      stars(90, 3),
      haze(240, 178, 200, 92, "#6a55ad", 0.14, 2),
      haze(240, 178, 110, 50, "#a07fd0", 0.16, 6),
      shape("#f3d9f3", ellipse(240, 178, 46, 24), 0.35),
      shape("#fff4e6", ellipse(240, 178, 26, 14), 0.8),
      arms,
    );
  },
};
