/*
 * Makes walking costumes from side views of four-legged animals. A row of the table names the
 * shapes to move and says where the legs lie; walk builds the drawing once, turns the row into
 * four Leg records, and for each time lets step move the legs before wag turns the tail. The
 * functions ahead of the table rebuild drawings whose legs don't suit this, and the names they
 * give must match those in the rows.
 */
import type { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { geometry, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, type Leg, step, swing } from "./motion.ts";

/** Between which edges a leg lies, and the height at which it leaves the body. */
type Place = [left: number, right: number, hip: number];

interface FourLegged {
  /** Name in the emoji set, or a drawing made from it. */
  from: string | (() => Drawing);
  /** The shapes that the near legs are drawn in, mostly as one with the body. */
  body: string;
  /**
   * The far front leg takes only the hip from here; the edges serve the near leg, which has to be
   * found within the body.
   */
  front: Place;
  rear: Place;
  /** The far legs are shapes of their own. */
  farFront: string;
  farRear: string;
  stride?: number;
  tail?: Tail;
}

/**
 * A tail with shapes of its own turns stiffly around the root; one that is only a region of the
 * body is bent point by point.
 */
interface Tail {
  /** Its own shapes, or the rectangle that it fills within the body's. */
  part: string | [left: number, top: number, right: number, bottom: number];
  root: [x: number, y: number];
  /** In degrees to each side. */
  wag: number;
}

/** The horse of the set prances; this one stands on its four legs. */
function horse(): Drawing {
  // Shape 5 stays for now: its upper part is reused, and the new parts are put directly behind it.
  const prancing = emoji("horse").without("3 4");
  const front = pathFrom("M7.3 16H13L11.8 24.6V29.7L11.5 30H8.8L8.5 29.7V24.8Z");
  const rear = pathFrom("M19.4 19C22.4 20 24 22.4 24.2 25V29.7L24.5 30H27.2L27.5 29.7V24.6L27.96 21V16H19.4Z");
  const trunk = rectangle(8.2, 14, 27.96, 21.4, 3.4);
  // The trunk begins at 14 and the kept part ends at 17, so they overlap and unite into one
  // outline.
  const body = prancing.only("5").shapes[0]!.path.intersect(rectangle(0, 0, 32, 17));
  // Each part lands directly behind shape 5, thus in front of those added before it: far legs
  // first, then the body. Shape 5 can go only at the end, as add throws when it doesn't find it.
  // The far legs start from the near legs' paths, but move shifts a clone.
  return prancing
    .add("far-front", "#6d4534", front, "5")
    .move("far-front", 3.8, 0)
    .add("far-rear", "#6d4534", rear, "5")
    .move("far-rear", -3.8, 0)
    .add("body", "#a56953", body.unite(trunk).unite(front).unite(rear), "5")
    .without("5");
}

/** Its near front leg is drawn far ahead; here it stands, and the far hind leg shows beside the near one. */
function elephant(): Drawing {
  const drawing = emoji("elephant").move("1", -2, 0);
  // The cut starts at 22 but the new leg at 18, so that it grows together with the body above.
  const body = drawing.only("2").shapes[0]!.path.subtract(rectangle(7.1, 22, 17, 30));
  return drawing.add("body", "#9b9b9b", body.unite(rectangle(8.9, 18, 15, 29, 1)), "2").without("2");
}

/**
 * Relies on horse for the names body, far-front and far-rear. Both polygons are called horn, so
 * one name selects the two.
 */
const unicorn = () =>
  horse()
    .paint("body", "#efd5ff")
    .paint("far-front far-rear", "#cda8ec")
    .paint("7", "#ff8fb8")
    .paint("0", "#ff6dc6")
    .paint("2", "#5092ff")
    .paint("1", "#8d65c5")
    .add("horn", "#fcd53f", polygon([4.4, 4.8], [1.4, -2.4], [6.6, 3.4]))
    .add("horn", "#ffb02e", polygon([3.4, 2.4], [2.4, 0], [4.2, 0.6], [5.2, 1.9]));

/** The stripes of its front legs, which the set draws as one, become two. */
function zebra(): Drawing {
  const stripes = rectangle(9, 23, 16, 24).unite(rectangle(9, 26, 16, 27));
  const drawing = emoji("zebra").without("7 8");
  const onLeg = (id: string) => drawing.only(id).shapes[0]!.path.intersect(stripes);
  // Behind shape 1 means just in front of shape 0, the far leg. The Zebra row lists both new names
  // among the leg parts, so that the stripes go with the legs.
  return drawing.add("far-stripes", "#636363", onLeg("0"), "1").add("stripes", "#636363", onLeg("4"));
}

const cat: FourLegged = {
  from: "cat",
  body: "2",
  front: [9.4, 13.4, 22.6],
  rear: [21.5, 29, 24.5],
  farFront: "0",
  farRear: "1",
  tail: { part: [20, 2, 31, 10.2], root: [28.6, 11], wag: 7 },
};

const likeHorse: Omit<FourLegged, "from"> = {
  body: "body",
  front: [7, 13.4, 21],
  rear: [20, 29, 21],
  farFront: "far-front",
  farRear: "far-rear",
  tail: { part: "1", root: [25, 12], wag: 9 },
};

/**
 * Coordinates belong to the drawing before facingRight gets it, so the front legs have the smaller
 * x. Numbers are those that emoji gives in drawing order; other names come from the function in
 * `from`.
 */
const table: Record<string, FourLegged> = {
  Cat: cat,
  "Black Cat": { ...cat, from: "black-cat" },
  Dog: {
    // Its raised paw becomes a leg to walk on.
    from: () => {
      const dog = emoji("dog")
        .cut("3", "paw", rectangle(4, 22, 12.2, 28.5))
        .without("paw");
      return dog.add("front", "#f3ad61", rectangle(8.7, 20, 12, 30, 0.5), "4");
    },
    body: "3 front",
    front: [8, 12.5, 22.4],
    rear: [20, 31, 22.4],
    farFront: "1",
    farRear: "2",
    tail: { part: [19, 3, 31, 11], root: [28.4, 12], wag: 9 },
  },
  Cow: { from: "cow", body: "3", front: [9.9, 14.2, 23], rear: [25.4, 28.3, 25.5], farFront: "0", farRear: "1" },
  Tiger: {
    from: "tiger",
    body: "5 18 19 20 21",
    front: [6.5, 11.2, 23.6],
    rear: [19.5, 26.2, 23.6],
    farFront: "3",
    farRear: "4",
    tail: { part: "0 1 2 11 12 13", root: [26, 16.5], wag: 8 },
  },
  Leopard: { from: "leopard", body: "2", front: [6.5, 11.2, 24], rear: [20, 26.2, 24], farFront: "0", farRear: "1" },
  Elephant: {
    from: elephant,
    body: "body",
    front: [8.2, 17, 22.2],
    rear: [24.8, 30.2, 23],
    farFront: "0",
    farRear: "1",
    stride: 10,
  },
  Deer: { from: "deer", body: "3 4 7", front: [9.6, 13.2, 21], rear: [23, 30.2, 21], farFront: "2 5", farRear: "1 6" },
  Sheep: { from: "ewe", body: "2 3", front: [10, 16, 24], rear: [24, 31, 24], farFront: "1", farRear: "0" },
  Pig: { from: "pig", body: "2", front: [10.8, 13.3, 26], rear: [25.6, 28.3, 26], farFront: "0", farRear: "1" },
  Giraffe: { from: "giraffe", body: "3", front: [8, 13.2, 21.6], rear: [17.5, 24.4, 22], farFront: "2", farRear: "1" },
  Llama: {
    from: "llama",
    body: "2 6 7",
    front: [9.6, 13.2, 22.6],
    rear: [22.4, 29.3, 23],
    farFront: "1 8",
    farRear: "0 9",
  },
  Camel: { from: "camel", body: "2", front: [10.8, 14.2, 21], rear: [25.2, 29.3, 22], farFront: "0", farRear: "1" },
  Zebra: {
    from: zebra,
    body: "4 15 16 19 stripes",
    front: [10.5, 15.3, 21.2],
    rear: [22, 30.3, 21],
    farFront: "0 far-stripes",
    farRear: "1 9 10",
    tail: { part: "3", root: [27.5, 13], wag: 10 },
  },
  Rhinoceros: {
    from: () => emoji("rhinoceros").move("1", -2, 0),
    body: "3",
    front: [7.5, 14.2, 24],
    rear: [24, 30.3, 25],
    farFront: "2",
    farRear: "1",
    stride: 10,
  },
  Hedgehog: {
    from: "hedgehog",
    body: "2",
    front: [8, 13.6, 26.8],
    rear: [24.6, 28.3, 26.8],
    farFront: "0",
    farRear: "1",
    stride: 20,
  },
  Skunk: { from: "skunk", body: "2", front: [5.5, 12, 26.2], rear: [22.6, 28.3, 26.2], farFront: "0", farRear: "1" },
  "Long-Necked Dinosaur": {
    from: "sauropod",
    body: "2",
    front: [5.5, 12.2, 24.4],
    rear: [20.6, 27.3, 24.4],
    farFront: "0",
    farRear: "1",
    stride: 10,
  },
  Horse: { from: horse, ...likeHorse },
  Unicorn: { from: unicorn, ...likeHorse },
};

function walk({ from, body, front, rear, farFront, farRear, stride, tail }: FourLegged): Costumes {
  const animal = typeof from === "string" ? emoji(from) : from();
  const near = ([left, right, hip]: Place, phase: number): Leg => ({ parts: body, left, right, hip, phase });
  // These shapes are legs and nothing else, so the edges can span the full width of 32.
  const far = (parts: string, [, , hip]: Place, phase: number): Leg => ({ parts, left: 0, right: 32, hip, phase });
  // Legs diagonally opposite share a phase: near front with far rear, and near rear with far
  // front.
  const legs = [near(front, 0), near(rear, 0.5), far(farFront, front, 0.5), far(farRear, rear, 0)];
  return facingRight(
    cycle("walking", 4, (time) => {
      const drawing = step(animal, legs, time, stride);
      return tail ? wag(drawing, body, tail, tail.wag * swing(time)) : drawing;
    }),
  );
}

function wag(animal: Drawing, body: string, { part, root }: Tail, degrees: number): Drawing {
  if (typeof part === "string") return animal.turn(part, degrees, root);
  const [left, top, right, bottom] = part;
  const start = new geometry.Point(...root);
  return animal.warp(body, (x, y) => {
    // Ends of handles come through here as points too, so a point may stay while its handle turns.
    if (x < left || x > right || y < top || y > bottom) return [x, y];
    // With 8 degrees, a point 3 units from the root turns by 4, and from 6 units on by the full 8.
    const point = new geometry.Point(x, y);
    // Softly at its root, so that body and tail stay one outline.
    const turned = point.rotate(degrees * Math.min(1, point.getDistance(start) / 6), start);
    return [turned.x, turned.y];
  });
}

/**
 * Nothing is drawn on loading: each entry is a function that draws its animal anew at every call.
 */
export const fourLegged: Record<string, () => Costumes> = Object.fromEntries(
  Object.entries(table).map(([name, row]) => [name, () => walk(row)]),
);
