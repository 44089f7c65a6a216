/*
 * Draws game objects from simple shapes in layers, and offers them in `pieces` as functions that
 * return named costumes. Helpers at the top take colours or a state and build one drawing; the
 * entries below call them once for each costume or hold their own small helper. Parts are added
 * from back to front, and y grows downwards, so a smaller y is higher up. Base drawings are used
 * for several costumes, which relies on the methods of `Drawing` returning a new drawing and
 * leaving the old one as it was.
 */
import { Drawing } from "./drawing.ts";
import { blob, ellipse, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle } from "./motion.ts";

// Things that games need and the emoji set lacks, in its colours and 32 units wide.

const red = "#f8312f";
const darkRed = "#ca0b4a";
const green = "#00d26a";
const darkGreen = "#008463";
const blue = "#00a6ed";
const darkBlue = "#0074ba";
const yellow = "#fcd53f";
const orange = "#ffb02e";
const wood = "#a56953";
const darkWood = "#7d4533";

/**
 * The coloured circle has the same radius as the shade but lies 2.6 units further up and left.
 * Cutting it to `round` keeps it inside the ball and leaves a crescent of shade at the lower
 * right.
 */
function ball(colour: string, shade: string): Drawing {
  const round = ellipse(16, 16, 14);
  return new Drawing()
    .add("shade", shade, round)
    .add("ball", colour, round.intersect(ellipse(13.4, 13.4, 14)))
    .add("shine", "#ffffff", ellipse(10.5, 9.5, 2.6, 1.8))
    .turn("shine", -35)
    .fade("shine", 0.75);
}

/**
 * Pips are given in steps from the middle of the face, from -1 to 1. The face runs from 2 to 28.4
 * in height, so its middle is 15.2, not 16: the pip [-1, 1] lands at 8 across and 22.8 down.
 */
function die(pips: [number, number][]): Drawing {
  const cube = new Drawing()
    .add("edge", "#b4acbc", rectangle(2, 2, 30, 30, 5))
    .add("face", "#f3eef8", rectangle(2, 2, 30, 28.4, 5));
  return pips.reduce(
    (drawing, [x, y]) => drawing.add("pip", "#321b41", ellipse(16 + 8 * x, 15.2 + 7.6 * y, 2.6)),
    cube,
  );
}

function button(colour: string, edge: string, pressed: boolean): Drawing {
  // Pressing moves the cap down by 6 units while base and rim stay put. The side always ends at
  // 23, so it shrinks from 12 to 6 units and the button seems to sink in.
  const top = pressed ? 17 : 11;
  return new Drawing()
    .add("base", "#636363", rectangle(2, 20, 30, 28, 3))
    .add("rim", "#9b9b9b", rectangle(2, 20, 30, 25, 2.5))
    .add("side", edge, rectangle(6, top, 26, 23, 3))
    .add("cap", colour, ellipse(16, top + 1, 10, 3.6));
}

/**
 * `lit` counts from the top: 0 is red, 1 yellow, 2 green. The lamps sit at heights 5.2, 13 and
 * 20.8, evenly around the middle of the box, and those not lit get their dark colour.
 */
function trafficLight(lit: number): Drawing {
  const housing = new Drawing()
    .add("post", "#636363", rectangle(14.4, 24, 17.6, 32, 0.5))
    .add("box", "#433b6b", rectangle(9, 0, 23, 26, 4));
  return [
    ["#f8312f", "#6b2b45"],
    ["#fcd53f", "#6f5f45"],
    ["#00d26a", "#2a5a5a"],
  ].reduce(
    (drawing, [on, off], i) => drawing.add("lamp", (i === lit ? on : off)!, ellipse(16, 5.2 + 7.8 * i, 3)),
    housing,
  );
}

function chest(open: boolean): Drawing {
  const box = new Drawing()
    .add("box", wood, rectangle(3, 16, 29, 29, 1.5))
    .add("shade", darkWood, rectangle(3, 25.5, 29, 29, 1.5))
    .add("strap", "#f9c23c", rectangle(6, 16, 8.6, 29))
    .add("strap", "#f9c23c", rectangle(23.4, 16, 26, 29));
  // Used by the closed chest alone. It has to be added last, since it reaches from 14 to 20.4 and
  // so lies across the seam between lid and box at 16.
  const lock = (drawing: Drawing) =>
    drawing.add("lock", yellow, rectangle(13.6, 14, 18.4, 20.4, 1.2)).add("keyhole", darkWood, ellipse(16, 17, 1));
  if (!open) {
    // The straps start at 4, above the top of the lid at 6, and are cut to its outline so that
    // they follow the rounded corners.
    const lid = pathFrom("M3 16V12C3 8.6 5.6 6 9 6H23C26.4 6 29 8.6 29 12V16Z");
    return lock(
      box
        .add("lid", "#bb806e", lid)
        .add("strap", "#f9c23c", rectangle(6, 4, 8.6, 16).intersect(lid))
        .add("strap", "#f9c23c", rectangle(23.4, 4, 26, 16).intersect(lid))
        .add("edge", darkWood, rectangle(3, 15, 29, 16.6)),
    );
  }
  // The later coins lie in front of the earlier ones. `as const` keeps each entry a tuple, so x
  // and y are numbers and not a mix of number and string.
  const treasure = [
    [8, 14.6, yellow],
    [13, 13.4, orange],
    [18.4, 13, yellow],
    [23.6, 14.4, orange],
    [10.6, 15.6, "#ffe66b"],
    [16, 15.4, yellow],
    [21.4, 15.6, "#ffe66b"],
  ] as const;
  const inside = new Drawing()
    .add("lid", "#bb806e", pathFrom("M3 11V5C3 2.8 4.8 1 7 1H25C27.2 1 29 2.8 29 5V11Z"))
    .add("lid", darkWood, rectangle(5.4, 3.2, 26.6, 12.4, 1.4))
    .add("back", "#402a32", rectangle(3, 11, 29, 18));
  // The box is joined after the treasure so that its front hides the lower part of the coins: one
  // at 15.6 with radius 2.7 reaches down to 18.3, while the box begins at 16.
  return treasure
    .reduce((drawing, [x, y, colour]) => drawing.add("coin", colour, ellipse(x, y, 2.7)), inside)
    .add("gem", "#00d1ed", polygon([14.6, 9.4], [17.4, 9.4], [19, 11.4], [16, 14.6], [13, 11.4]))
    .join(box)
    .add("edge", darkWood, rectangle(3, 16, 29, 17.4));
}

function platform(top: string, grass: string, earth: string, stones: string): Drawing {
  const ground = rectangle(0, 4, 64, 16, 5);
  // Runs straight along the top and comes back in waves, which hang over the earth as tufts. The
  // later cut with a rounded rectangle takes off the upper corners.
  const tufts = pathFrom(
    "M0 2H64V7.4C61 10.4 58.4 10.4 56 7.6C52.6 11.4 49 11.2 46 7.8C42.6 10.6 39 10.8 36 7.6C32.6 11.6 28.4 11.4 25.4 7.8C22 10.6 18.4 10.6 15.6 7.6C12 11.4 8.4 11 5.6 7.8C3.4 9.8 1.4 9.6 0 8Z",
  );
  return new Drawing()
    .add("earth", earth, ground)
    .add("stone", stones, ellipse(12, 13, 2, 1.3))
    .add("stone", stones, ellipse(33, 13.4, 2.6, 1.2))
    .add("stone", stones, ellipse(52, 12.8, 1.8, 1.2))
    .add("grass", grass, tufts.intersect(rectangle(0, 2, 64, 14, 4)))
    .add("top", top, rectangle(0, 2, 64, 5.6, 1.8));
}

/**
 * The order of the keys is the order of the costumes, and names.ts turns the same keys into names
 * such as "Dice One".
 */
const pips: Record<string, [number, number][]> = {
  one: [[0, 0]],
  two: [
    [-1, -1],
    [1, 1],
  ],
  three: [
    [-1, -1],
    [0, 0],
    [1, 1],
  ],
  four: [
    [-1, -1],
    [1, -1],
    [-1, 1],
    [1, 1],
  ],
  five: [
    [-1, -1],
    [1, -1],
    [0, 0],
    [-1, 1],
    [1, 1],
  ],
  six: [
    [-1, -1],
    [1, -1],
    [-1, 0],
    [1, 0],
    [-1, 1],
    [1, 1],
  ],
};

/**
 * Each key needs a row of the same name in index.ts, or the import of that module fails. Costume
 * keys matter as well: "blue" of the arrow becomes "Blue Arrow" in `nameAlone`, while those of the
 * button have entries of their own there.
 */
export const pieces: Record<string, () => Costumes> = {
  Arrow() {
    const shape = pathFrom(
      "M2.5 12.5H16V7.2C16 5.6 17.8 4.8 19 5.9L29.2 14.9C29.9 15.5 29.9 16.5 29.2 17.1L19 26.1C17.8 27.2 16 26.4 16 24.8V19.5H2.5C1.7 19.5 1 18.8 1 18V14C1 13.2 1.7 12.5 2.5 12.5Z",
    );
    // The arrow is symmetrical about a height of 16, so cutting the bright colour off there leaves
    // the lower half in shade.
    const arrow = (colour: string, shade: string) =>
      new Drawing().add("shade", shade, shape).add("arrow", colour, shape.intersect(rectangle(0, 0, 32, 16)));
    return {
      blue: arrow("#26c9fc", blue),
      red: arrow("#ff5e59", red),
      green: arrow("#4be38d", green),
      yellow: arrow(yellow, orange),
    };
  },
  Ball: () => ({
    yellow: ball(yellow, orange),
    blue: ball("#26c9fc", blue),
    pink: ball("#ff6dc6", "#f70a8d"),
    green: ball("#4be38d", green),
    orange: ball("#ff9f2e", "#ff6723"),
  }),
  Dice: () => Object.fromEntries(Object.entries(pips).map(([name, places]) => [name, die(places)])),
  Button: () => ({
    "red up": button(red, darkRed, false),
    "red pressed": button(red, darkRed, true),
    "green up": button(green, darkGreen, false),
    "green pressed": button(green, darkGreen, true),
  }),
  "Traffic Light": () => ({ red: trafficLight(0), yellow: trafficLight(1), green: trafficLight(2) }),
  "Treasure Chest": () => ({ closed: chest(false), open: chest(true) }),
  // Twice as wide as most pieces, at 64 units; the three costumes differ in colours alone.
  Platform: () => ({
    grass: platform("#4be38d", green, wood, darkWood),
    snow: platform("#ffffff", "#e1f1ff", "#8d9bc7", "#6c79a8"),
    sand: platform("#ffe5a8", "#ffd173", "#d3883e", "#b3702c"),
  }),
  Paddle() {
    const paddle = (colour: string, shade: string) =>
      new Drawing()
        .add("shade", shade, rectangle(0, 12, 48, 20, 4))
        .add("paddle", colour, rectangle(0, 12, 48, 18, 3))
        .add("shine", "#ffffff", rectangle(4, 13.4, 20, 14.6, 0.6))
        .fade("shine", 0.6);
    return { blue: paddle("#26c9fc", darkBlue), red: paddle("#ff5e59", darkRed) };
  },
  Portal() {
    const swirl =
      "M16 6C22 6 26 10.4 26 16C26 20.6 22.4 24 18 24C14.2 24 11.4 21.4 11.4 18C11.4 15 13.6 13 16.2 13C18.4 13 20 14.4 20 16.4C20 18 18.8 19.2 17.2 19.2C18 18.6 18.2 17.6 17.8 16.8C17.2 15.6 15.4 15.6 14.4 16.8C13.2 18.4 14.6 21.2 17.6 21.2C21 21.2 23 18.8 23 15.8C23 12 20 9 16 9C11.4 9 8.4 12.4 8.4 16.6C8.4 21.6 12 25.8 17.6 26.4C11 27.4 5.4 22.8 5.4 16.4C5.4 10.4 10 6 16 6Z";
    const portal = new Drawing()
      .add("rim", "#8d65c5", ellipse(16, 16, 15))
      .add("hole", "#433b6b", ellipse(16, 16, 12.4))
      .add("swirl", "#c790f1", swirl);
    // Gives the angles 0, 90, 180 and 270; a full 360 would repeat the first picture. Turning
    // about the middle of the hole keeps the swirl inside it.
    return cycle("turning", 4, (time) => portal.turn("swirl", 360 * time, [16, 16]));
  },
  Spikes: () => ({
    "": new Drawing()
      .add("spikes", "#9b9b9b", polygon([0, 28], [5.3, 8], [10.6, 28], [16, 8], [21.3, 28], [26.6, 8], [32, 28]))
      .add("light", "#d3d3d3", polygon([0, 28], [5.3, 8], [5.3, 28]))
      .add("light", "#d3d3d3", polygon([10.6, 28], [16, 8], [16, 28]))
      .add("light", "#d3d3d3", polygon([21.3, 28], [26.6, 8], [26.6, 28]))
      .add("base", "#636363", rectangle(0, 26.6, 32, 31, 1)),
  }),
  Potion() {
    const bottle = pathFrom(
      "M12.4 5H19.6V12C24.6 13.6 27.6 17.6 27.6 21.6C27.6 27 23 30 16 30C9 30 4.4 27 4.4 21.6C4.4 17.6 7.4 13.6 12.4 12Z",
    );
    // The liquid is the bottle cut off above 18, so it fits the glass whatever its outline. The
    // surface is cut to the bottle for the same reason.
    const potion = (colour: string, light: string) =>
      new Drawing()
        .add("glass", "#d5ecff", bottle)
        .add("potion", colour, bottle.intersect(rectangle(0, 18, 32, 32)))
        .add("surface", light, ellipse(16, 18.4, 11, 1.8).intersect(bottle))
        .add("bubble", light, ellipse(12, 23, 1.6))
        .add("bubble", light, ellipse(18.6, 25, 1.1))
        .add("bubble", light, ellipse(20.6, 21.6, 0.8))
        .add("rim", "#9fd2f7", rectangle(11, 6, 21, 8.4, 1))
        .add("cork", wood, rectangle(12.6, 2, 19.4, 6.4, 1));
    return {
      red: potion(red, "#ff8687"),
      green: potion(green, "#86f3ba"),
      blue: potion(blue, "#83dcff"),
      purple: potion("#8d65c5", "#c790f1"),
    };
  },
  Laser() {
    const laser = (colour: string, glow: string) =>
      new Drawing()
        .add("glow", glow, rectangle(0, 12.5, 32, 19.5, 3.5))
        .add("beam", colour, rectangle(2, 14.4, 30, 17.6, 1.6));
    return { red: laser(red, "#ff8687"), green: laser(green, "#86f3ba") };
  },
  // Subtracting the smaller circle leaves a ring 2.4 units wide with an open middle, and the lines
  // stop 6 units from the centre to keep the target in view.
  Crosshair: () => ({
    "": new Drawing()
      .add("ring", red, ellipse(16, 16, 12).subtract(ellipse(16, 16, 9.6)))
      .add("line", red, rectangle(14.9, 1, 17.1, 10, 1))
      .add("line", red, rectangle(14.9, 22, 17.1, 31, 1))
      .add("line", red, rectangle(1, 14.9, 10, 17.1, 1))
      .add("line", red, rectangle(22, 14.9, 31, 17.1, 1))
      .add("dot", red, ellipse(16, 16, 1.6)),
  }),
  Lighthouse() {
    // The corners of the stripes follow the slanting sides of the tower, so a change of its shape
    // means working them out again.
    const tower = new Drawing()
      .add("rock", "#9b9b9b", blob([3, 30], [6, 26.6], [12, 25.6], [20, 25.8], [27, 27], [29, 30], [16, 30.6]))
      .add("tower", "#f3eef8", polygon([11.4, 10], [20.6, 10], [22.6, 27], [9.4, 27]))
      .add("stripe", red, polygon([10.9, 14], [21.1, 14], [21.6, 18], [10.4, 18]))
      .add("stripe", red, polygon([9.9, 22], [22.1, 22], [22.5, 26], [9.5, 26]))
      .add("gallery", "#433b6b", rectangle(9.6, 9, 22.4, 11, 0.8))
      .add("lamp", yellow, rectangle(12.6, 4.6, 19.4, 9.2))
      .add("roof", red, polygon([11.4, 5], [16, 0.6], [20.6, 5]));
    const beam = (drawing: Drawing) =>
      drawing.add("beam", "#fff478", polygon([18, 6], [36, 1], [36, 12], [18, 8]), "lamp").fade("beam", 0.8);
    // "off" comes first, so the size in index.ts is measured without the beam. For the other side
    // only the beam is mirrored about 16: it then runs from 14 to -4 instead of from 18 to 36.
    return {
      off: tower.paint("lamp", "#83cbff"),
      on: beam(tower),
      "other side": beam(tower).scale("beam", -1, 1, [16, 7]),
    };
  },
};
