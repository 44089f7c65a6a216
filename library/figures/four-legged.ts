import type { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, hipOf, step, swing } from "./motion.ts";

/** Where a leg leaves the body: its left and right edge and the height of the hip. */
type Cut = [left: number, right: number, hip: number];

interface FourLegged {
  /** Name in the emoji set, or a drawing made from it. */
  from: string | (() => Drawing);
  /** Shapes that the near legs are cut out of; they are drawn as one with the body. */
  body: string;
  /** Cut, or the parts that make up the leg already. */
  front: Cut | string;
  rear: Cut | string;
  farFront: string;
  farRear: string;
  stride?: number;
  /** The tail's parts or the rectangle that it fills, where it grows, and how far it wags. */
  tail?: { part: string | [number, number, number, number]; root: [number, number]; wag: number };
}

function unicorn(): Drawing {
  return emoji("horse")
    .paint("5", "#efd5ff")
    .paint("3 4", "#cda8ec")
    .paint("7", "#ff8fb8")
    .paint("0", "#ff6dc6")
    .paint("2", "#5092ff")
    .paint("1", "#8d65c5")
    .add("horn", "#fcd53f", polygon([4.4, 4.8], [1.4, -2.4], [6.6, 3.4]))
    .add("horn", "#ffb02e", polygon([3.4, 2.4], [2.4, 0], [4.2, 0.6], [5.2, 1.9]));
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

const horse: FourLegged = {
  from: "horse",
  body: "5",
  front: [6.4, 13, 20.4],
  rear: [19.5, 29, 23],
  farFront: "4",
  farRear: "3",
  tail: { part: "1", root: [25, 12], wag: 9 },
  stride: 20,
};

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
    body: "3",
    front: "front",
    rear: [24.4, 30, 24],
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
    from: "elephant",
    body: "2",
    front: [7.9, 14.4, 22.5],
    rear: [24.8, 30.2, 23],
    farFront: "0",
    farRear: "1",
    stride: 10,
  },
  Deer: { from: "deer", body: "3 4 7", front: [9.6, 13.2, 21], rear: [23, 30.2, 21], farFront: "2 5", farRear: "1 6" },
  Sheep: { from: "ewe", body: "6", front: "2", rear: "3", farFront: "1 4", farRear: "0 5", stride: 12 },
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
    from: "zebra",
    body: "4 7 8 15 16 19",
    front: [13, 15.3, 21.2],
    rear: [22, 30.3, 21],
    farFront: "0",
    farRear: "1 9 10",
    tail: { part: "3", root: [27.5, 13], wag: 10 },
  },
  Rhinoceros: {
    from: "rhinoceros",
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
  Horse: horse,
  Unicorn: { ...horse, from: unicorn },
};

function walk({ from, body, front, rear, farFront, farRear, stride, tail }: FourLegged): Costumes {
  let animal = typeof from === "string" ? emoji(from) : from();
  const leg = (id: string, place: Cut | string, phase: number) => {
    if (typeof place !== "string") {
      const [left, right, hip] = place;
      // A hoof that went with one leg is not there for the next.
      const rest = body.split(" ").filter((part) => animal.has(part));
      animal = animal.cut(rest.join(" "), id, rectangle(left, hip, right, 32), { overlap: 0.9 });
    }
    const part = typeof place === "string" ? place : id;
    return { part, hip: hipOf(animal, part), phase };
  };
  const legs = [leg("front", front, 0), leg("rear", rear, 0.5), leg("", farFront, 0.5), leg("", farRear, 0)];
  if (typeof tail?.part === "object") {
    animal = animal.cut(body, "tail", rectangle(...tail.part), { overlap: 0.9 });
  }
  const tailParts = typeof tail?.part === "string" ? tail.part : "tail";
  return facingRight(
    cycle("walking", 4, (time) => {
      const drawing = step(animal, legs, time, stride);
      return tail ? drawing.turn(tailParts, tail.wag * swing(time), tail.root) : drawing;
    }),
  );
}

export const fourLegged: Record<string, () => Costumes> = Object.fromEntries(
  Object.entries(table).map(([name, row]) => [name, () => walk(row)]),
);
