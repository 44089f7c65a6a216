/*
 * Builds outdoor scenery as Drawing values for a picture `width` across and 360 high, where y
 * grows downwards. The plants take (x, y) as the point on the ground and rise to y minus a
 * fraction of size, so one number scales them whole. Outlines are joined with union, trimmed with
 * intersect and then coloured, often in two tones. Later arguments of layers lie in front, so
 * their order decides what hides what. Scattered things take their places from dice(seed), and
 * there the order of the rolls is part of the result: an extra roll shifts what follows it.
 */
import type { Drawing, Paint } from "../figures/drawing.ts";
import { blob, ellipse, geometry, pathFrom, polygon, rectangle } from "../figures/geometry.ts";
import {
  box,
  darker,
  dice,
  disc,
  dot,
  face,
  layers,
  lighter,
  lit,
  mix,
  shape,
  times,
  together,
  union,
  width,
} from "./scene.ts";

/**
 * One colour is handed to box as a plain string, two or more as a list. At least one is needed:
 * with none, colours[0] is undefined, and the "!" does nothing at run time.
 */
export const sky = (...colours: string[]): Drawing => box(colours.length > 1 ? colours : colours[0]!, 0, 0, width, 360);

/** A sun or moon with two rings of light around it. */
export const sun = (x: number, y: number, radius: number, colour: string, glow = colour): Drawing =>
  layers(
    shape(glow, ellipse(x, y, radius * 2.1), 0.16),
    shape(glow, ellipse(x, y, radius * 1.5), 0.22),
    disc(colour, x, y, radius),
  );

/**
 * (x, y) lies near the base, not in the middle: the puffs reach 0.55 of size above y, 0.64 to the
 * left and 0.63 to the right. At size 100 the cloud is 127 wide.
 */
export function cloud(x: number, y: number, size: number, colour = "#ffffff", opacity = 1): Drawing {
  const puffs = union(
    ellipse(x - size * 0.42, y - size * 0.1, size * 0.22),
    ellipse(x - size * 0.14, y - size * 0.26, size * 0.29),
    ellipse(x + size * 0.2, y - size * 0.18, size * 0.25),
    ellipse(x + size * 0.46, y - size * 0.06, size * 0.17),
    rectangle(x - size * 0.62, y - size * 0.16, x + size * 0.62, y + size * 0.12, size * 0.13),
  );
  // No part reaches below y + size * 0.12, so at size 50 the base lies 6 under y.
  const flat = puffs.intersect(rectangle(x - size, y - size, x + size, y + size * 0.12));
  // Full opacity goes in as undefined, which a default parameter treats like an argument left out.
  return shape(colour, flat, opacity === 1 ? undefined : opacity);
}

/**
 * Places and radii are rolled once for all stars, before the split by brightness. Cubing the roll
 * favours small stars: a roll of 0.5 gives a radius of 0.69, a roll of 1 gives 2.
 */
export function stars(count: number, seed: number, bottom = 360): Drawing {
  const roll = dice(seed);
  const brightness = [0.5, 0.7, 0.95];
  const all = times(count, () => dot(roll(4, width - 4), roll(4, bottom), roll() ** 3 * 1.5 + 0.5));
  // Stars are dealt out by index, so each brightness gets about a third and becomes one joined
  // shape. With 7 stars the groups are 0, 3, 6, then 1, 4, then 2, 5.
  return layers(
    brightness.map((opacity, i) =>
      together(
        "#ffffff",
        all.filter((_, star) => star % 3 === i),
        opacity,
      ),
    ),
  );
}

/** A round tree that stands on (x, y). */
export function tree(x: number, y: number, size: number, leaves = "#5aa46b", trunk = "#8a6450", seed = 1): Drawing {
  // Adding x gives trees in different places different crowns without a seed of their own. Two
  // trees with the same seed and the same rounded x get the same rolls.
  const roll = dice(seed + Math.round(x));
  const crown = union(
    ellipse(x, y - size * 0.72, size * 0.27, size * 0.28),
    ...times(6, (i) => {
      // Six puffs stand 60 degrees apart, each shifted by up to 0.2 radians, about 11 degrees. The
      // ring is wider than it is high (0.2 against 0.16 of size), and the ellipse before it fills
      // the middle.
      const angle = (i / 6) * 2 * Math.PI + roll(-0.2, 0.2);
      return ellipse(
        x + Math.cos(angle) * size * 0.2,
        y - size * 0.66 + Math.sin(angle) * size * 0.16,
        size * roll(0.15, 0.2),
      );
    }),
  );
  const stem = pathFrom(
    `M${x - size * 0.045} ${y}C${x - size * 0.02} ${y - size * 0.2} ${x - size * 0.03} ${y - size * 0.4} ${x - size * 0.03} ${y - size * 0.6}H${x + size * 0.03}C${x + size * 0.03} ${y - size * 0.4} ${x + size * 0.02} ${y - size * 0.2} ${x + size * 0.05} ${y}Z`,
  );
  // The trunk goes first because its flat top, at 0.6 of size, must vanish behind the crown, whose
  // middle ellipse reaches down to 0.44.
  return layers(shape(trunk, stem), lit(darker(leaves, 6), leaves, crown, size * 0.05, size * 0.045));
}

export function poplar(x: number, y: number, size: number, leaves = "#6aa06a", trunk = "#8a6450"): Drawing {
  const crown = blob(
    [x, y - size],
    [x + size * 0.13, y - size * 0.6],
    [x + size * 0.12, y - size * 0.24],
    [x, y - size * 0.13],
    [x - size * 0.12, y - size * 0.24],
    [x - size * 0.13, y - size * 0.6],
  );
  // The trunk rises to 0.2 of size and the crown starts at 0.13, so the overlap hides the joint.
  return layers(
    box(trunk, x - size * 0.02, y - size * 0.2, x + size * 0.02, y),
    lit(darker(leaves, 6), leaves, crown, size * 0.04, 0),
  );
}

export function fir(x: number, y: number, size: number, leaves = "#3f7f6b", trunk = "#7a5a4a", snow?: string): Drawing {
  // Top, bottom and half width of the tiers, as fractions of size, lowest first. They overlap: the
  // lowest ends at 0.62 and the next begins at 0.34, so the later one covers the tip below it.
  const tiers = [
    [0.62, 0.1, 0.28],
    [0.82, 0.34, 0.23],
    [1, 0.58, 0.17],
  ] as const;
  return layers(
    box(trunk, x - size * 0.035, y - size * 0.16, x + size * 0.035, y),
    tiers.map(([top, bottom, half], i) => {
      const path = polygon(
        [x, y - size * top],
        [x + size * half, y - size * bottom],
        [x - size * half, y - size * bottom],
      );
      // Keeps the half left of the trunk line, which is painted in the lighter tone over the full
      // tier.
      const light = path.intersect(polygon([x, y - size * 1.1], [x, y], [x - size, y], [x - size, y - size * 1.1]));
      const tone = lighter(leaves, i * 2);
      // Without a snow colour this stays falsy and no cap is drawn. The outer corners lie 0.55
      // down the tier at 0.55 of its half width, which is exactly on the sloping sides; between
      // them the edge runs in a zigzag, lowest at 0.62 in the middle.
      const cap =
        snow &&
        path.intersect(
          polygon(
            [x, y - size * top],
            [x + size * half * 0.55, y - size * (top + (bottom - top) * 0.55)],
            [x + size * half * 0.2, y - size * (top + (bottom - top) * 0.45)],
            [x, y - size * (top + (bottom - top) * 0.62)],
            [x - size * half * 0.24, y - size * (top + (bottom - top) * 0.45)],
            [x - size * half * 0.55, y - size * (top + (bottom - top) * 0.55)],
          ),
        );
      return layers(shape(darker(tone, 4), path), shape(tone, light), cap ? shape(snow, cap) : []);
    }),
  );
}

/**
 * The left and right puffs reach below y, by 0.08 and 0.05 of size, so the last intersect is what
 * makes the bush sit flat on the ground.
 */
export function bush(x: number, y: number, size: number, leaves = "#5aa46b"): Drawing {
  const crown = union(
    ellipse(x - size * 0.32, y - size * 0.14, size * 0.22),
    ellipse(x - size * 0.06, y - size * 0.27, size * 0.27),
    ellipse(x + size * 0.24, y - size * 0.18, size * 0.23),
    rectangle(x - size * 0.52, y - size * 0.2, x + size * 0.47, y, size * 0.1),
  ).intersect(rectangle(x - size, y - size, x + size, y));
  return lit(darker(leaves, 6), leaves, crown, size * 0.05, size * 0.05);
}

export function palm(x: number, y: number, size: number, leaves = "#4f9d74", trunk = "#a47b5a", lean = 0.14): Drawing {
  // The crown point to which the fronds are fixed. A negative lean tips the palm to the left; with
  // x = 50, size = 100 and the default lean it is 64 across and 78 above the ground.
  const [topX, topY] = [x + size * lean, y - size * 0.78];
  const stem = pathFrom(
    `M${x - size * 0.045} ${y}Q${x - size * 0.02} ${y - size * 0.45} ${topX - size * 0.022} ${topY}H${topX + size * 0.022}Q${x + size * 0.05} ${y - size * 0.45} ${x + size * 0.045} ${y}Z`,
  );
  const frond = (angle: number, length: number, tone: string) => {
    const leaf = pathFrom(
      `M0 0C${length * 0.3} ${-length * 0.26} ${length * 0.8} ${-length * 0.2} ${length} ${length * 0.22}C${length * 0.74} ${length * 0.02} ${length * 0.36} ${length * 0.02} 0 ${length * 0.08}Z`,
    );
    // Both calls change leaf in place. The turn must come first, while the base of the leaf is
    // still at (0, 0); after the move it would swing the leaf away from the trunk.
    leaf.rotate(angle, new geometry.Point(0, 0));
    leaf.translate(new geometry.Point(topX, topY));
    return shape(tone, leaf);
  };
  // Flips an unturned frond about the crown point so that it points left, and turns it afterwards.
  // A turn after the flip needs the opposite sign for a matching pair: frond(38) and mirrored(-38)
  // are mirror images.
  const mirrored = (angle: number, length: number, tone: string) => {
    const leaf = frond(0, length, tone).scale("*", -1, 1, [topX, topY]);
    return leaf.turn("*", angle, [topX, topY]);
  };
  const dark = darker(leaves, 7);
  // Back to front: trunk, four dark fronds, two light ones, then the two discs over the place
  // where they meet.
  return layers(
    shape(trunk, stem),
    frond(38, size * 0.38, dark),
    mirrored(-38, size * 0.38, dark),
    frond(-42, size * 0.36, dark),
    mirrored(44, size * 0.36, dark),
    frond(-4, size * 0.44, leaves),
    mirrored(6, size * 0.44, leaves),
    disc(darker(trunk, 10), topX - size * 0.02, topY + size * 0.03, size * 0.03),
    disc(darker(trunk, 6), topX + size * 0.03, topY + size * 0.035, size * 0.028),
  );
}

export function cactus(x: number, y: number, size: number, colour = "#6fa276"): Drawing {
  const w = size * 0.085;
  // The column runs on to y + w, which puts its rounded lower corners under the ground line, and
  // the cut at y leaves a flat foot. The full width is 2 * w, 17 at size 100.
  const column = rectangle(x - w, y - size, x + w, y + w, w).intersect(rectangle(x - size, y - size, x + size, y));
  // A side of -1 is left and 1 is right; `from` is the height of the level part and `to` the top
  // of the upright one. Math.min and Math.max keep the left edge first on either side. At size
  // 100, arm(1, 0.5, 0.82) leaves the column at height 50, goes 30 to the right and ends at 82.
  const arm = (side: number, from: number, to: number) =>
    union(
      rectangle(
        Math.min(x, x + side * size * 0.3),
        y - size * from - w * 0.75,
        Math.max(x, x + side * size * 0.3),
        y - size * from + w * 0.75,
        w * 0.7,
      ),
      rectangle(
        x + side * size * 0.3 - w * 0.75,
        y - size * to,
        x + side * size * 0.3 + w * 0.75,
        y - size * from + w * 0.75,
        w * 0.7,
      ),
    );
  return lit(darker(colour, 7), colour, union(column, arm(-1, 0.38, 0.66), arm(1, 0.5, 0.82)), w * 0.7, 0);
}

/** Blades of grass here and there. */
export function tufts(count: number, top: number, bottom: number, colour: string, seed: number, size = 7): Drawing {
  const roll = dice(seed);
  return layers(
    times(count, () => {
      const y = roll(top, bottom);
      const x = roll(6, width - 6);
      // Blades grow from 0.6 of size at top to 1.4 at bottom, 4.2 to 9.8 by default, so lower ones
      // look nearer. Math.max prevents a division by zero when top equals bottom.
      const h = size * (0.6 + (0.8 * (y - top)) / Math.max(1, bottom - top));
      return shape(
        colour,
        pathFrom(
          `M${x - h * 0.55} ${y}Q${x - h * 0.5} ${y - h * 0.5} ${x - h * 0.75} ${y - h * 0.75}Q${x - h * 0.25} ${y - h * 0.6} ${x - h * 0.12} ${y - h * 0.15}Q${x - h * 0.1} ${y - h * 0.7} ${x + h * 0.05} ${y - h * 1.1}Q${x + h * 0.22} ${y - h * 0.6} ${x + h * 0.15} ${y - h * 0.15}Q${x + h * 0.3} ${y - h * 0.6} ${x + h * 0.75} ${y - h * 0.7}Q${x + h * 0.5} ${y - h * 0.4} ${x + h * 0.5} ${y}Z`,
        ),
      );
    }),
  );
}

export function flowers(
  count: number,
  top: number,
  bottom: number,
  colours: string[],
  seed: number,
  size = 3,
): Drawing {
  const roll = dice(seed);
  return layers(
    times(count, (i) => {
      const [x, y] = [roll(8, width - 8), roll(top, bottom)];
      // The same growth with depth as in tufts, but from 0.7 to 1.3 of size.
      const s = size * (0.7 + (0.6 * (y - top)) / Math.max(1, bottom - top));
      // The first petal points straight up and the others follow at 72 degrees. Petals end 0.28 *
      // s from the middle, and the yellow disc of 0.55 * s closes that hole.
      const petals = union(
        ...times(5, (j) =>
          ellipse(x + s * Math.sin((j * 2 * Math.PI) / 5), y - s * Math.cos((j * 2 * Math.PI) / 5), s * 0.72),
        ),
      );
      // Colours repeat in order, so the list must not be empty: i % 0 is NaN and would find no
      // colour.
      return layers(shape(colours[i % colours.length]!, petals), disc("#f7d774", x, y, s * 0.55));
    }),
  );
}

export function rock(x: number, y: number, size: number, colour = "#a9a6b5"): Drawing {
  const path = blob(
    [x - size * 0.5, y],
    [x - size * 0.44, y - size * 0.3],
    [x - size * 0.1, y - size * 0.5],
    [x + size * 0.3, y - size * 0.36],
    [x + size * 0.5, y],
  );
  // Gives a straight foot at y, whatever curve blob draws between the two ground points.
  const stone = path.intersect(rectangle(x - size, y - size, x + size, y));
  return lit(darker(colour, 7), colour, stone, size * 0.12, size * 0.08);
}

/** A mountain between `base` and `top`, with snow if that has a colour. */
export function peak(x: number, base: number, half: number, top: number, colour: string, snow?: string): Drawing {
  const mountain = polygon(
    [x - half, base],
    [x - half * 0.45, top + (base - top) * 0.42],
    [x - half * 0.3, top + (base - top) * 0.34],
    [x, top],
    [x + half * 0.25, top + (base - top) * 0.26],
    [x + half * 0.42, top + (base - top) * 0.38],
    [x + half, base],
  );
  // A jagged ridge from the summit down, with everything right of it. It overshoots the mountain
  // on purpose of simplicity, since intersect trims it to the slope.
  const shadow = polygon(
    [x, top],
    [x + half * 0.08, top + (base - top) * 0.3],
    [x - half * 0.06, top + (base - top) * 0.5],
    [x + half * 0.16, top + (base - top) * 0.78],
    [x + half * 0.1, base],
    [x + half * 1.2, base],
    [x + half * 1.2, top],
  );
  // The snow line lies 30 percent of the way down: with top 100 and base 300 it is at 160. The
  // teeth of the cap are offsets of a few units that do not scale with the mountain.
  const line = top + (base - top) * 0.3;
  const cap = polygon(
    [x - half, top],
    [x - half, line],
    [x - half * 0.26, line + 4],
    [x - half * 0.16, line - 6],
    [x - half * 0.04, line + 10],
    [x + half * 0.1, line - 4],
    [x + half * 0.2, line + 8],
    [x + half * 0.34, line - 2],
    [x + half, line],
    [x + half, top],
  );
  // Shadow and snow are cut from the same mountain path, so they cannot spill over its outline.
  // The shaded snow lies over the plain snow and takes a little of the rock colour.
  return layers(
    shape(colour, mountain),
    shape(darker(colour, 6), mountain.intersect(shadow)),
    snow
      ? [shape(snow, mountain.intersect(cap)), shape(mix(snow, colour, 22), mountain.intersect(cap).intersect(shadow))]
      : [],
  );
}

/** Soft beams of light from above. */
export const rays = (x: number, colour: string, opacity: number, spread = 1): Drawing =>
  layers(
    [-1.6, -0.5, 0.7, 1.9].map((place, i) =>
      shape(
        colour,
        polygon(
          [x + place * 26, -10],
          [x + place * 26 + 18, -10],
          [x + place * 90 * spread + 60 + i * 8, 370],
          [x + place * 90 * spread - 8, 370],
        ),
        opacity,
      ),
    ),
  );

export const water = (fill: Paint, top: number, bottom = 360): Drawing => box(fill, 0, top, width, bottom);

/** Short bright lines on water. */
export function ripples(
  count: number,
  top: number,
  bottom: number,
  colour: string,
  seed: number,
  opacity = 0.6,
): Drawing {
  const roll = dice(seed);
  return layers(
    times(count, (i) => {
      // Splits the height into count bands and puts a ripple in the first 80 percent of each, so
      // they neither bunch up nor form a grid. With top 200, bottom 300 and count 10, ripple 3
      // lands between 230 and 238.
      const y = top + ((bottom - top) * (i + roll(0, 0.8))) / count;
      const near = (y - top) / Math.max(1, bottom - top);
      const length = 8 + 26 * near * roll(0.5, 1);
      // Length is settled first, so that the right end stays inside the picture.
      const x = roll(0, width - length);
      return shape(colour, rectangle(x, y, x + length, y + 1 + 1.6 * near, 0.5 + 0.8 * near), opacity);
    }),
  );
}

export function fence(left: number, right: number, y: number, size: number): Drawing {
  const colour = "#f4efe6";
  // Counts the gaps, not the posts; one more post is drawn to close the right end. From 0 to 480
  // at size 40 there are 24 gaps and 25 posts, 20 apart. The fence must be at least a quarter of
  // size long, or the count is 0 and the post positions become NaN.
  const posts = Math.round((right - left) / (size * 0.5));
  return layers(
    box(darker(colour, 6), left, y - size * 0.62, right, y - size * 0.52),
    box(darker(colour, 6), left, y - size * 0.3, right, y - size * 0.2),
    times(posts + 1, (i) => {
      const x = left + (i * (right - left)) / posts;
      const w = size * 0.09;
      return face(
        colour,
        [x - w, y],
        [x - w, y - size * 0.78],
        [x, y - size * 0.9],
        [x + w, y - size * 0.78],
        [x + w, y],
      );
    }),
  );
}

/** A large leaf with its rib, growing from (x, y). */
export function leaf(x: number, y: number, length: number, angle: number, colour: string): Drawing {
  const blade = pathFrom(
    `M0 0C${length * 0.2} ${-length * 0.26} ${length * 0.7} ${-length * 0.24} ${length} 0C${length * 0.7} ${length * 0.24} ${length * 0.2} ${length * 0.26} 0 0Z`,
  );
  // The lower half of the blade in a darker tone. Its straight edge along the middle is what shows
  // as the rib.
  const half = pathFrom(`M0 0C${length * 0.2} ${length * 0.26} ${length * 0.7} ${length * 0.24} ${length} 0Z`);
  // Drawn along the x axis from (0, 0), turned there, then moved; the other order would swing the
  // leaf around the corner of the picture.
  return layers(shape(colour, blade), shape(darker(colour, 5), half))
    .turn("*", angle, [0, 0])
    .move("*", x, y);
}
