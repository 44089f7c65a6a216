/*
 * Draws small figures in given poses: a head taken from an emoji on a body built from paths and
 * capsules. A row of `heroes` gives the colours and a Pose the angles; drawHero passes one growing
 * drawing through arm, tail and leg, and the order of these calls decides what covers what. Limbs
 * are worked out from the shoulder or hip outwards with down, which gives the step to the next
 * joint. The exported functions pair a hero's name with a set of poses and return costumes by
 * name; a name that isn't in the table makes them throw.
 */
import tinycolor from "tinycolor2";
import { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { ellipse, geometry, pathFrom, rectangle, withoutCrumbs } from "./geometry.ts";
import type { Costumes } from "./motion.ts";

// Figures with a large head of the emoji set and a small body of our own that can walk, jump and cheer.
// They stand on the height 40, their middle is at 16, and they walk to the right.

interface Hero {
  /** Drawing in the emoji set. */
  from: string;
  /** What to take of a drawing that shows more than a head. */
  head?: Head;
  /** Colour of the hands; that of the face where there is one. */
  skin?: string;
  shirt: string;
  trousers: string;
  shoes: string;
  /** The arms are as bare as the hands. */
  sleeveless?: boolean;
  /** A second colour on the chest, such as an animal's belly. */
  belly?: string;
  belt?: string;
  cape?: string;
  skirt?: string;
  /**
   * `tip` counts only for a bushy tail, which without it has one colour throughout.
   */
  tail?: { colour: string; tip?: string; kind: "bushy" | "thin" | "stub" };
}

/**
 * Numbers count from 0 in the whole drawing, before anything is left out.
 */
interface Head {
  /** Number of the face. */
  face: number;
  /** Only the face reaches further down than this. */
  neck: number;
  /** Numbers of the shapes that belong to the clothes, as ranges with both ends. */
  without: [first: number, last: number][];
}

/** Angles in degrees from hanging straight down, forward being positive; a knee bends back, an elbow forward. */
interface Pose {
  /**
   * An angle lower down is relative to the one above: the forearm hangs at arm + elbow, the shin
   * at thigh - knee.
   */
  near: { thigh: number; knee: number; arm: number; elbow: number };
  far: { thigh: number; knee: number; arm: number; elbow: number };
  /** How far the whole body is above the ground. */
  up?: number;
}

const stretched = { thigh: 27, knee: 4, arm: -32, elbow: 18 };
const behind = { thigh: -24, knee: 20, arm: 30, elbow: 30 };
/**
 * With a straight leg the sole is at 30.3 + 3.6 + 4 + 2 = 39.9, about the height of the ground,
 * before `up` is applied.
 */
const standing = { thigh: 0, knee: 0, arm: -4, elbow: 14 };
const passing = { thigh: 20, knee: 58, arm: 6, elbow: 24 };

/**
 * The last two poses are the first two with near and far exchanged, so the fourth leads back to
 * the first.
 */
const walking: Pose[] = [
  { near: stretched, far: behind },
  { near: standing, far: passing, up: 0.7 },
  { near: behind, far: stretched },
  { near: passing, far: standing, up: 0.7 },
];
/**
 * Here joints also bend the other way: a thigh of -16 with a knee of -30 sets the shin at 14. A
 * negative `up` lowers the whole figure.
 */
const dancing: Pose[] = [
  { near: { thigh: -14, knee: 8, arm: -120, elbow: -30 }, far: { thigh: 16, knee: 30, arm: 60, elbow: 40 } },
  { near: { thigh: -6, knee: 30, arm: -60, elbow: -40 }, far: { thigh: 6, knee: 30, arm: 60, elbow: 40 }, up: -1 },
  { near: { thigh: -16, knee: -30, arm: -60, elbow: -40 }, far: { thigh: 14, knee: -8, arm: 120, elbow: 30 } },
  {
    near: { thigh: -30, knee: -40, arm: -110, elbow: -50 },
    far: { thigh: 30, knee: 40, arm: 110, elbow: 50 },
    up: 1.6,
  },
];
const others: Record<string, Pose> = {
  standing: {
    near: { thigh: -4, knee: 0, arm: -8, elbow: 10 },
    far: { thigh: 4, knee: 0, arm: 8, elbow: 10 },
  },
  jumping: {
    near: { thigh: 48, knee: 80, arm: -100, elbow: -10 },
    far: { thigh: -18, knee: 42, arm: 100, elbow: 10 },
    up: 2,
  },
  cheering: {
    near: { thigh: -6, knee: 0, arm: -98, elbow: -50 },
    far: { thigh: 6, knee: 0, arm: 98, elbow: 50 },
  },
};

/**
 * A row without `head` uses its whole emoji as the head and must then give `skin`, since there is
 * no face number to read it from.
 */
export const heroes: Record<string, Hero> = {
  Boy: { from: "boy-medium-dark", skin: "#966661", shirt: "#ffb02e", trousers: "#3f5fff", shoes: "#f8312f" },
  Girl: { from: "girl-medium", skin: "#c68d7b", shirt: "#f70a8d", trousers: "#533566", shoes: "#f9c23c" },
  Fox: {
    from: "fox",
    skin: "#ff822d",
    shirt: "#00a05f",
    trousers: "#7d4533",
    shoes: "#402a32",
    tail: { colour: "#ff822d", tip: "#ffdea7", kind: "bushy" },
  },
  Bear: {
    from: "bear",
    skin: "#a56953",
    shirt: "#f8312f",
    trousers: "#a56953",
    shoes: "#6d4534",
    tail: { colour: "#a56953", kind: "stub" },
  },
  Panda: {
    from: "panda",
    skin: "#433b6b",
    shirt: "#e6e6e6",
    trousers: "#433b6b",
    shoes: "#433b6b",
    sleeveless: true,
    tail: { colour: "#e6e6e6", kind: "stub" },
  },
  Rabbit: {
    from: "rabbit-face",
    skin: "#cdc4d6",
    shirt: "#00a6ed",
    trousers: "#0084ce",
    shoes: "#998ea4",
    tail: { colour: "#f3eef8", kind: "stub" },
  },
  Mouse: {
    from: "mouse-face",
    skin: "#cdc4d6",
    shirt: "#f70a8d",
    trousers: "#cdc4d6",
    shoes: "#998ea4",
    skirt: "#f70a8d",
    tail: { colour: "#ff8687", kind: "thin" },
  },
  Lion: {
    from: "lion",
    skin: "#ffb02e",
    shirt: "#ffb02e",
    belly: "#ffdea7",
    trousers: "#ffb02e",
    shoes: "#d3883e",
    sleeveless: true,
    tail: { colour: "#ffb02e", kind: "thin" },
  },
  "Frog Prince": {
    from: "frog",
    skin: "#00d26a",
    shirt: "#00d26a",
    belly: "#fcd53f",
    trousers: "#00d26a",
    shoes: "#008463",
    sleeveless: true,
    cape: "#c90900",
  },
  Wolf: {
    from: "wolf",
    skin: "#9b9b9b",
    shirt: "#9b9b9b",
    belly: "#d3d3d3",
    trousers: "#9b9b9b",
    shoes: "#636363",
    tail: { colour: "#9b9b9b", tip: "#d3d3d3", kind: "bushy" },
  },
  Raccoon: {
    from: "raccoon",
    skin: "#9b9b9b",
    shirt: "#00a6ed",
    trousers: "#9b9b9b",
    shoes: "#636363",
    tail: { colour: "#9b9b9b", tip: "#636363", kind: "bushy" },
  },
  Koala: {
    from: "koala",
    skin: "#9b9b9b",
    shirt: "#9b9b9b",
    belly: "#d3d3d3",
    trousers: "#9b9b9b",
    shoes: "#636363",
  },
  "Polar Bear": {
    from: "polar-bear",
    skin: "#e6e6e6",
    shirt: "#0092e7",
    trousers: "#e6e6e6",
    shoes: "#9b9b9b",
    tail: { colour: "#e6e6e6", kind: "stub" },
  },
  Hamster: {
    from: "hamster",
    skin: "#f3ad61",
    shirt: "#f3ad61",
    belly: "#ffdea7",
    trousers: "#f3ad61",
    shoes: "#d3883e",
    tail: { colour: "#f3ad61", kind: "stub" },
  },
  Monkey: {
    from: "monkey-face",
    skin: "#7d4533",
    shirt: "#f9c23c",
    trousers: "#7d4533",
    shoes: "#e39d89",
    tail: { colour: "#7d4533", kind: "thin" },
  },
  Robot: {
    from: "robot",
    skin: "#f8312f",
    shirt: "#cdc4d6",
    belly: "#5092ff",
    trousers: "#998ea4",
    shoes: "#f8312f",
  },
  Alien: { from: "alien", skin: "#86d72f", shirt: "#9b9b9b", belly: "#00a6ed", trousers: "#636363", shoes: "#321b41" },
  Skeleton: {
    from: "skull",
    skin: "#e6e6e6",
    shirt: "#636363",
    trousers: "#402a32",
    shoes: "#e6e6e6",
    cape: "#321b41",
  },
  Ninja: {
    from: "ninja-light",
    head: { face: 11, neck: 17.4, without: [[1, 10]] },
    shirt: "#433b6b",
    trousers: "#321b41",
    shoes: "#321b41",
    belt: "#f8312f",
  },
  Wizard: {
    from: "person-mage-light",
    head: {
      face: 10,
      neck: 18.1,
      without: [
        [4, 5],
        [24, 27],
        [30, 30],
      ],
    },
    shirt: "#00a6ed",
    trousers: "#0074ba",
    shoes: "#533566",
    belt: "#fcd53f",
    skirt: "#00a6ed",
  },
  Princess: {
    from: "princess-dark",
    head: {
      face: 11,
      neck: 20.6,
      without: [
        [1, 7],
        [10, 10],
      ],
    },
    shirt: "#8b62bf",
    trousers: "#8b62bf",
    shoes: "#f70a8d",
    belt: "#f9c23c",
    skirt: "#8b62bf",
  },
  Prince: {
    from: "prince-medium",
    head: { face: 12, neck: 20, without: [[2, 11]] },
    shirt: "#0092e7",
    trousers: "#f3eef8",
    shoes: "#7d4533",
    belt: "#fcd53f",
    cape: "#f92f60",
  },
  Superhero: {
    from: "woman-superhero-medium-light",
    head: { face: 12, neck: 17, without: [[3, 11]] },
    shirt: "#0092e7",
    belly: "#fcd53f",
    trousers: "#007acf",
    shoes: "#f8312f",
    belt: "#fcd53f",
    cape: "#f8312f",
  },
  Astronaut: {
    from: "astronaut-medium-dark",
    head: {
      face: 11,
      neck: 20,
      without: [
        [0, 6],
        [9, 9],
      ],
    },
    skin: "#9b9b9b",
    shirt: "#e6e6e6",
    belly: "#5092ff",
    trousers: "#d3d3d3",
    shoes: "#9b9b9b",
  },
  Elf: {
    from: "woman-elf-light",
    head: { face: 9, neck: 17.4, without: [[3, 8]] },
    shirt: "#44911b",
    trousers: "#7d4533",
    shoes: "#008463",
    belt: "#6d4534",
    skirt: "#44911b",
  },
  "Police Officer": {
    from: "police-officer-dark",
    head: {
      face: 9,
      neck: 18.4,
      without: [
        [0, 5],
        [24, 25],
      ],
    },
    shirt: "#00a6ed",
    trousers: "#0074ba",
    shoes: "#321b41",
    belt: "#321b41",
  },
  Firefighter: {
    from: "firefighter-medium",
    head: {
      face: 10,
      neck: 17,
      without: [
        [1, 6],
        [26, 28],
      ],
    },
    shirt: "#f92f60",
    trousers: "#990838",
    shoes: "#321b41",
    belt: "#fcd53f",
  },
  Chef: {
    from: "cook-medium-dark",
    head: {
      face: 7,
      neck: 17,
      without: [
        [0, 3],
        [24, 30],
      ],
    },
    shirt: "#f3eef8",
    trousers: "#636363",
    shoes: "#321b41",
    belt: "#f92f60",
  },
  Vampire: {
    from: "man-vampire-light",
    head: { face: 12, neck: 17, without: [[0, 9]] },
    shirt: "#f8312f",
    trousers: "#321b41",
    shoes: "#212121",
    cape: "#533566",
  },
};

/** Those who also have a sprite that dances. */
export const dancers = ["Bear", "Girl", "Panda", "Robot", "Skeleton"];

const inTurn = (hero: Hero, name: string, poses: Pose[]): Costumes =>
  Object.fromEntries(poses.map((pose, i) => [`${name} ${i + 1}`, drawHero(hero, pose)]));

export const walkingHero = (name: string): Costumes => inTurn(heroes[name]!, "walking", walking);
export const dancingHero = (name: string): Costumes => inTurn(heroes[name]!, "dancing", dancing);

/** Standing, jumping and cheering: costumes that don't belong to the walk. */
export const poses = (name: string): Costumes =>
  Object.fromEntries(Object.entries(others).map(([pose, angles]) => [pose, drawHero(heroes[name]!, angles)]));

/**
 * Takes `amount` points off the lightness in HSL, down to black at most; 0 leaves the colour as it
 * is.
 */
const darker = (colour: string, amount = 9) => tinycolor(colour).darken(amount).toHexString();

/**
 * Every helper returns a new drawing, so its result has to be assigned or the part is lost. Parts
 * are added from back to front.
 */
function drawHero(hero: Hero, { near, far, up = 0 }: Pose): Drawing {
  const torso = pathFrom(
    "M13.6 20h4.8c1.7 0 2.6 1 2.8 2.5l.9 6.9c.2 1.3-.5 2.1-1.6 2.1h-9c-1.1 0-1.8-.8-1.6-2.1l.9-6.9c.2-1.5 1.1-2.5 2.8-2.5z",
  );
  // Cut from the torso, which ends at 31.5, so that shirt and trousers share one outline.
  const hips = torso.intersect(rectangle(6, 28.4, 26, 34));
  let body = new Drawing();
  if (hero.cape) {
    body = body.add(
      "cape",
      hero.cape,
      pathFrom("M12.6 20.4L19 20.4L17.5 35.2C14.5 36.6 8.6 36.4 6.2 34.4C8.8 30 10.6 25.4 12.6 20.4Z"),
    );
  }
  body = arm(body, hero, "far", far);
  if (hero.tail) body = tail(body, hero.tail);
  // Both legs come before the torso, which hides their round upper ends: these begin at 30.3 -
  // 1.85 = 28.45, just below the upper edge of the hips at 28.4.
  body = leg(body, hero, "far", far);
  body = leg(body, hero, "near", near);
  body = body.add("shirt", hero.shirt, torso);
  if (hero.belly) body = body.add("belly", hero.belly, ellipse(17.2, 26, 3, 3.9).intersect(torso));
  // Added after the belly, whose lower end at 29.9 would otherwise lie over the trousers.
  body = body.add("trousers", hero.trousers, hips);
  if (hero.skirt) {
    body = body.add(
      "skirt",
      hero.skirt,
      pathFrom("M11.2 26.5H20.8L24 34C24.2 35 23.5 35.6 22.6 35.6H9.4C8.5 35.6 7.8 35 8 34Z"),
    );
  }
  // Lies over the seam between shirt and trousers at 28.4.
  if (hero.belt) body = body.add("belt", hero.belt, torso.intersect(rectangle(6, 27.3, 26, 28.9)));
  // The prefix turns the emoji's numbers into names such as head-0, apart from those of the body.
  body = arm(body, hero, "near", near).join(headOf(hero), "head-");
  // A raised arm would be hidden by the head.
  for (const [side, { arm }] of [
    ["far", far],
    ["near", near],
  ] as const) {
    // The far arm is handled first, so that the near one ends up in front when both are raised.
    // The hand stays behind its sleeve, as toFront keeps the order of the shapes and not that of
    // the names.
    if (Math.abs(arm) > 90) body = body.toFront(`${side}-hand ${side}-arm`);
  }
  // Heights grow downwards, so a jump with `up` 2 moves the figure by -2.
  return body.move("*", 0, -up);
}

function headOf({ from, head }: Hero): Drawing {
  let drawing = emoji(from);
  if (head) {
    const { face, neck, without } = head;
    const isHead = (_: unknown, i: number) => !without.some(([first, last]) => i >= first && i <= last);
    // All above the neck, with a margin around the 32 units, and the outline of the face, so that
    // a chin below the neck line survives together with what is drawn on it.
    const region = rectangle(-5, -5, 37, neck).unite(drawing.shapes[face]!.path);
    const shapes = drawing.shapes.filter(isHead).map((shape) => ({
      ...shape,
      path: shape.path.bounds.bottom > neck ? withoutCrumbs(shape.path.intersect(region)) : shape.path,
    }));
    drawing = new Drawing(shapes);
  }
  const { width, height, center, bottom } = drawing.bounds;
  // The tighter limit wins: 32 high and 28 wide gives the smaller of 0.625 and 0.75, so the head
  // becomes 20 high and 17.5 wide.
  const size = Math.min(20 / height, 21 / width);
  // First the middle of the lower edge goes to (16.4, 21.8), then the head is scaled around that
  // very point, so it stays there. The torso begins at 20, which gives an overlap of 1.8.
  return drawing.move("*", 16.4 - center.x, 21.8 - bottom).scale("*", size, size, [16.4, 21.8]);
}

type Side = "near" | "far";

function leg(body: Drawing, hero: Hero, side: Side, { thigh, knee }: Pose["near"]): Drawing {
  const tone = (colour: string) => (side === "near" ? colour : darker(colour));
  const hip = new geometry.Point(side === "near" ? 14.2 : 17.8, 30.3);
  const joint = hip.add(down(thigh, 3.6));
  const ankle = joint.add(down(thigh - knee, 4));
  const shoe = pathFrom("M-1.9 -1.3H.9C3 -1.1 4.3 .1 4.3 1.4C4.3 1.8 4 2 3.7 2H-1.6C-1.9 2 -2.1 1.8 -2.1 1.5V-1Z");
  // Turning comes before moving because the shoe is drawn around an ankle at the origin. The foot
  // follows the shin by only four fifths: a shin at -44 turns it by 35.2 degrees, toe downwards.
  // The minus is needed because down counts forward angles against the clockwise sense of rotate.
  shoe.rotate(-(thigh - knee) * 0.8, new geometry.Point(0, 0));
  shoe.translate(ankle);
  const bone = capsule(hip, joint, 3.7).unite(capsule(joint, ankle, 3.4));
  return body.add(`${side}-leg`, tone(hero.trousers), bone).add(`${side}-shoe`, tone(hero.shoes), shoe);
}

function arm(body: Drawing, hero: Hero, side: Side, { arm, elbow }: Pose["near"]): Drawing {
  // A raised far arm comes to the front in drawHero and so gets the near shade; the limit of 90
  // has to be the same in both places.
  const shade = side === "near" || Math.abs(arm) > 90 ? 5 : 13;
  const shoulder = new geometry.Point(side === "near" ? 13.4 : 18.6, 22.8);
  const joint = shoulder.add(down(arm, 3.6));
  const wrist = joint.add(down(arm + elbow, 2.8));
  const hand = joint.add(down(arm + elbow, 4.7));
  const sleeve = capsule(shoulder, joint, 3.3).unite(capsule(joint, wrist, 3.1));
  // The hand is added first, so the sleeve covers its inner edge. At a shade of 5 it keeps the
  // plain skin colour, at 13 it is darkened by 8.
  return body
    .add(`${side}-hand`, darker(skinOf(hero), shade - 5), ellipse(hand.x, hand.y, 1.8))
    .add(`${side}-arm`, darker(hero.sleeveless ? skinOf(hero) : hero.shirt, shade), sleeve);
}

/**
 * The face is looked up in the untouched emoji, since positions shift once headOf leaves shapes
 * out.
 */
const skinOf = ({ from, head, skin }: Hero) => skin ?? String(emoji(from).shapes[head!.face]!.fill);

function tail(body: Drawing, { colour, tip, kind }: NonNullable<Hero["tail"]>): Drawing {
  // The right part disappears behind the torso, whose left edge is at about 9.9 here.
  if (kind === "stub") return body.add("tail", colour, ellipse(10, 29.4, 2));
  if (kind === "thin") {
    return body.add(
      "tail",
      colour,
      pathFrom(
        "M11.5 29.2C7 30.5 4.4 28 4.6 24.4C4.7 22.6 6 21.6 7.2 22C8.4 22.4 8.3 23.6 7.6 24.2C7 24.8 6.9 26.6 8.6 27.2C9.8 27.6 10.6 27.4 11.5 27Z",
      ),
    );
  }
  const shape = pathFrom("M12 30.6C8 32.4 2.6 30.6 2 25.4C1.7 22.6 2.7 20.6 4.2 19.6C5 22.4 8.6 23 11.8 27Z");
  // The tip is the part of the same outline above 23.6, so the edges match.
  return body.add("tail", colour, shape).add("tail-tip", tip ?? colour, shape.intersect(rectangle(0, 18, 14, 23.6)));
}

/**
 * 0 degrees gives (0, length) and 90 gives (length, 0), which is forward; -90 points back.
 */
const down = (degrees: number, length: number) =>
  new geometry.Point(length * Math.sin((degrees * Math.PI) / 180), length * Math.cos((degrees * Math.PI) / 180));

function capsule(from: paper.Point, to: paper.Point, width: number): paper.PathItem {
  const middle = from.add(to).divide(2);
  // Half the width is added at each end, so the two points are the centres of the round caps. Two
  // capsules that share a joint therefore meet without a notch.
  const length = from.getDistance(to) + width;
  const shape = rectangle(
    middle.x - width / 2,
    middle.y - length / 2,
    middle.x + width / 2,
    middle.y + length / 2,
    width / 2,
  );
  // The shape is built upright, and straight down is an angle of 90 in the library, so a hanging
  // limb needs no turn.
  shape.rotate(to.subtract(from).angle - 90, middle);
  return shape;
}
