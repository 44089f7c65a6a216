/*
 * Makes the costumes of figures that are things, mostly by changing an emoji a little from one
 * costume to the next. Each function fetches its base drawing once and derives the costumes from
 * it, so it relies on every change giving a new drawing and leaving the base as it was. Strings
 * such as "3 4" name parts of a drawing by id, and "*" stands for all of them. Points are given in
 * units of the drawing, with y growing downwards.
 */
import { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { ellipse, pathFrom, rectangle } from "./geometry.ts";
import { type Costumes, cycle, swing } from "./motion.ts";

export const things: Record<string, () => Costumes> = {
  Coin() {
    // Only the outline of the shrunken star is used; its colour comes from the `add` below.
    const star = emoji("star").scale("0", 0.5, 0.5, [16, 16.5]).shapes[0]!.path;
    // Later shapes lie on top. The radii 14 and 11.6 leave a rim 2.4 wide.
    const face = new Drawing()
      .add("rim", "#f9a23c", ellipse(16, 16, 14))
      .add("coin", "#fcd53f", ellipse(16, 16, 11.6))
      .add("star", "#f9a23c", star);
    // Narrowing about x 16 looks like turning: the coin is 28 wide, then 19.6, then 5.6. The
    // negative factor shows it mirrored, as if from behind.
    return {
      "turning 1": face,
      "turning 2": face.scale("*", 0.7, 1, [16, 16]),
      "turning 3": face.scale("*", 0.2, 1, [16, 16]),
      "turning 4": face.scale("*", -0.7, 1, [16, 16]),
    };
  },
  Heart() {
    const heart = emoji("red-heart");
    return {
      "beating 1": heart,
      "beating 2": heart.scale("*", 1.12, 1.12, [16, 16]),
      "beating 3": heart.scale("*", 0.95, 0.95, [16, 16]),
    };
  },
  Star() {
    const star = emoji("star");
    // Turning and scaling share one point, so the star twinkles on the spot.
    return {
      "twinkling 1": star,
      "twinkling 2": star.turn("*", 9, [16, 16.5]).paint("0", "#ffe66b"),
      "twinkling 3": star.turn("*", 18, [16, 16.5]).scale("*", 0.92, 0.92, [16, 16.5]),
    };
  },
  Sun() {
    const sun = emoji("sun-with-face");
    return cycle("shining", 3, (time) => sun.turn("0", 30 * time, [16, 16]));
  },
  Fire() {
    const fire = emoji("fire");
    // The fixed points lie low in the picture, so the foot of the fire stays put while its top
    // moves. The factor -1 mirrors part 0.
    return {
      "burning 1": fire,
      "burning 2": fire.lean("0", 0.12, [16, 29]).scale("1", 0.9, 1.12, [16, 28]),
      "burning 3": fire.scale("0", -1, 0.94, [16, 29]).lean("1", 0.1, [16, 28]),
    };
  },
  Candle() {
    const candle = emoji("candle");
    // The parts that lean while it burns are the ones taken away when it is out.
    return {
      "burning 1": candle,
      "burning 2": candle.lean("3 4", 0.2, [16, 11]),
      "burning 3": candle.lean("3 4", -0.2, [16, 11]),
      out: candle.without("3 4"),
    };
  },
  Bell() {
    const bell = emoji("bell");
    // The second turn comes on top of the first: where `swing` gives 1, part 0 has turned by 14 +
    // 8 = 22 degrees, the rest by 14. Its point [16, 10] is a place in the picture and does not
    // turn along.
    return cycle("ringing", 4, (time) =>
      bell.turn("*", 14 * swing(time), [16, 3]).turn("0", 8 * swing(time), [16, 10]),
    );
  },
  "Alarm Clock"() {
    const clock = emoji("alarm-clock");
    return {
      quiet: clock,
      "ringing 1": clock.turn("1 2 3 4 5 6", -6, [16, 28]),
      "ringing 2": clock.turn("1 2 3 4 5 6", 6, [16, 28]),
    };
  },
  Drum() {
    const drum = emoji("drum");
    // Each costume turns one pair of parts, in mirrored directions about mirrored points, and
    // leaves the other pair at rest.
    return { "beating 1": drum.turn("13 15", -14, [2, 2]), "beating 2": drum.turn("14 16", 14, [30, 2]) };
  },
  Maracas() {
    const maracas = emoji("maracas");
    return cycle("shaking", 2, (_, i) => maracas.turn("*", i ? 9 : -9, [16, 28]));
  },
  Guitar() {
    const guitar = emoji("guitar");
    return { "playing 1": guitar, "playing 2": guitar.turn("*", 5, [12, 22]) };
  },
  Balloon() {
    const balloon = emoji("balloon");
    const colour = (fill: string, knot: string, shine: string) =>
      balloon.paint("2", fill).paint("1 3", knot).paint("4", shine);
    // Red needs no paint, as it is the emoji itself.
    return {
      red: balloon,
      blue: colour("#00a6ed", "#0074ba", "#83cbff"),
      green: colour("#00d26a", "#008463", "#86f3ba"),
      yellow: colour("#fcd53f", "#f9a23c", "#fff478"),
      burst: emoji("collision").scale("*", 0.9),
    };
  },
  Bomb() {
    const bomb = emoji("bomb");
    const burst = emoji("collision");
    return {
      "burning 1": bomb,
      "burning 2": bomb.turn("0", 22).scale("0", 1.25),
      "exploding 1": burst.scale("*", 0.7),
      "exploding 2": burst.scale("*", 1.15),
    };
  },
  Egg() {
    const chick = emoji("hatching-chick");
    const egg = emoji("egg").paint("0", "#e6e6e6");
    // A closed zigzag band: the upper edge runs to the right, the lower one comes back 1.2 to 2
    // units further down. It is drawn too wide on purpose, and the intersection below cuts it to
    // the outline of the egg.
    const crack = pathFrom(
      "M6 17L10.5 14L13.5 18L17 13.4L20 17.6L23 14.4L26.4 17.4L26.2 18.6L23 16L20 19.6L17 15.4L13.6 20L10.4 15.8L5.9 18.8Z",
    );
    return { whole: egg, cracked: egg.add("crack", "#9b9b9b", crack.intersect(egg.shapes[0]!.path)), hatching: chick };
  },
  "Light Bulb"() {
    const bulb = emoji("light-bulb");
    return { on: bulb, off: bulb.paint("2", "#b4acbc").paint("5", "#d3d3d3").paint("1", "#636363") };
  },
  Door() {
    const door = emoji("door");
    const dark = rectangle(8, 2, 24, 30, 1.5);
    // The edge at x 8 stays where it is, like a hinge, while a point at x 24 comes to 8 + 16 *
    // 0.36 = 13.76. The dark shape added below shows in the space this frees.
    const open = door.scale("0 1 2 3 4", 0.36, 1, [8, 16]);
    return { closed: door, open: open.add("way", "#321b41", dark, "0") };
  },
  "Magic Wand"() {
    const wand = emoji("magic-wand");
    const stars = "3 4 5 6 7 8 9";
    // In the last costume the stars take turns by their place in the list: parts 3, 5, 7 and 9
    // shrink to 0.6, parts 4, 6 and 8 grow to 1.5.
    return {
      quiet: wand.without(stars),
      "sparkling 1": wand,
      "sparkling 2": stars.split(" ").reduce((drawing, star, i) => drawing.scale(star, i % 2 ? 1.5 : 0.6), wand),
    };
  },
  "Crystal Ball"() {
    const ball = emoji("crystal-ball");
    // One star is large in each costume and the other two small: part 2 in the first, part 3 in
    // the second, part 4 in the third.
    return cycle("glowing", 3, (_, i) =>
      ["2", "3", "4"].reduce((drawing, star, j) => drawing.scale(star, i === j ? 1.35 : 0.8), ball),
    );
  },
  Ghost() {
    // The new eye is put in before the cycle, so that every costume has it.
    const ghost = emoji("ghost")
      .without("4")
      .add("eye", "#321b41", ellipse(12.3, 8.7, 1.6, 1.6));
    return cycle("floating", 4, (time) =>
      ghost.lean("*", 0.07 * swing(time), [16, 29]).move("*", 0, -0.8 * swing(time + 0.25)),
    );
  },
  "Space Monster"() {
    const monster = emoji("alien-monster");
    // Parts 1 and 2, and parts 0 and 3, move by opposite amounts sideways and the same amount in
    // height, which keeps the monster symmetrical.
    return {
      "marching 1": monster,
      "marching 2": monster.move("1", 2.6, -1).move("2", -2.6, -1).move("0", 1.2, 1).move("3", -1.2, 1),
    };
  },
  "Musical Note"() {
    const colours = { purple: "#8d65c5", blue: "#00a6ed", pink: "#f70a8d", green: "#00b85d", orange: "#ff822d" };
    const notes = Object.entries(colours).map(([name, colour]) => [name, emoji("musical-note").paint("*", colour)]);
    return {
      ...Object.fromEntries(notes),
      "two notes": emoji("musical-notes").paint("*", colours.purple),
    };
  },
  Pumpkin() {
    const pumpkin = emoji("jack-o-lantern");
    return {
      dark: pumpkin,
      "glowing 1": pumpkin.paint("2 3 4", "#fcd53f"),
      "glowing 2": pumpkin.paint("2 3 4", "#ffb02e"),
    };
  },
  Volcano() {
    const volcano = emoji("volcano");
    // Sparks fly up and away from the middle at x 16. With `up` at 0.7 the first goes from (11, 5)
    // to (7.5, 2.9), while the second rises straight to (16, -0.1). Leaving the top of the drawing
    // is fine, since `frameOf` widens the frame to hold all costumes.
    const sparks = (up: number) =>
      [
        [11, 5],
        [16, 2],
        [21, 5.5],
      ].reduce(
        (drawing, [x, y], i) =>
          drawing.add("spark", i % 2 ? "#fcd53f" : "#ff6723", ellipse(x! + (x! - 16) * up, y! - 3 * up, 1.3)),
        volcano.without("0 1 2 6"),
      );
    return { smoking: volcano, "erupting 1": sparks(0.3), "erupting 2": sparks(0.7) };
  },
  "Mirror Ball"() {
    const ball = emoji("mirror-ball");
    // Paints every fifth shape white, starting after index 16: `first` 0 takes 20, 25 and so on, 2
    // takes 17, 22, and 4 takes 19, 24. The three sets share no shape, so the glitter wanders.
    const glitter = (first: number) =>
      ball.shapes.reduce(
        (drawing, { id }, i) => (i > 16 && i % 5 === first ? drawing.paint(id, "#ffffff") : drawing),
        ball,
      );
    return { "turning 1": glitter(0), "turning 2": glitter(2), "turning 3": glitter(4) };
  },
};
