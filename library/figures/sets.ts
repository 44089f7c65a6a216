/*
 * Turns a table of emoji names into makers of costumes, one function for each figure. Loading the
 * module draws nothing: the drawings are made when a function of `setCostumes` is called, and each
 * call runs the whole set through `draw`. That function hands most emojis on as they are and
 * recolours only the moons.
 */
import { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import type { Costumes } from "./motion.ts";

/** Drawings of the emoji set that belong together, each a costume of one figure. */
const sets: Record<string, Record<string, string>> = {
  Smiley: {
    happy: "grinning-face",
    laughing: "face-with-tears-of-joy",
    winking: "winking-face",
    "in love": "smiling-face-with-heart-eyes",
    cool: "smiling-face-with-sunglasses",
    surprised: "astonished-face",
    sad: "crying-face",
    angry: "pouting-face",
    asleep: "sleeping-face",
  },
  "Cat Face": {
    happy: "grinning-cat",
    laughing: "cat-with-tears-of-joy",
    "in love": "smiling-cat-with-heart-eyes",
    kissing: "kissing-cat",
    cheeky: "cat-with-wry-smile",
    angry: "pouting-cat",
    sad: "crying-cat",
    frightened: "weary-cat",
  },
  "Three Monkeys": {
    "covering eyes": "see-no-evil-monkey",
    "covering ears": "hear-no-evil-monkey",
    "covering mouth": "speak-no-evil-monkey",
  },
  Cloud: {
    white: "cloud",
    rain: "cloud-with-rain",
    snow: "cloud-with-snow",
    thunderstorm: "cloud-with-lightning-and-rain",
    "with sun": "sun-behind-large-cloud",
  },
  Moon: {
    full: "full-moon",
    "waning gibbous": "waning-gibbous-moon",
    "last quarter": "last-quarter-moon",
    "waning crescent": "waning-crescent-moon",
    new: "new-moon",
    "waxing crescent": "waxing-crescent-moon",
    "first quarter": "first-quarter-moon",
    "waxing gibbous": "waxing-gibbous-moon",
  },
  Earth: {
    "turning 1": "globe-showing-americas",
    "turning 2": "globe-showing-europe-africa",
    "turning 3": "globe-showing-asia-australia",
  },
  Book: { closed: "blue-book", open: "open-book" },
  Camera: { ready: "camera", flash: "camera-with-flash" },
  Hand: { rock: "raised-fist-medium", paper: "raised-hand-medium", scissors: "victory-hand-medium" },
  Hourglass: { running: "hourglass-not-done", "run out": "hourglass-done" },
  Lock: { locked: "locked", unlocked: "unlocked" },
  Mailbox: {
    empty: "closed-mailbox-with-lowered-flag",
    "new letter": "closed-mailbox-with-raised-flag",
    open: "open-mailbox-with-raised-flag",
  },
  Nest: { empty: "empty-nest", "with eggs": "nest-with-eggs" },
  Snowman: { still: "snowman-without-snow", "in the snow": "snowman" },
  "Card Suit": { hearts: "heart-suit", spades: "spade-suit", diamonds: "diamond-suit", clubs: "club-suit" },
  Thumb: { up: "thumbs-up", down: "thumbs-down" },
  Umbrella: { open: "umbrella", "in the rain": "umbrella-with-rain-drops", closed: "closed-umbrella" },
};

/** The set's moons have a dark side of another colour while they wane. */
const darkSide: Record<string, string> = { "#8d65c5": "#533566", "#6b438b": "#321b41" };

/**
 * Fetches one emoji for a costume. A drawing that needs new colours is built afresh from copies of
 * the shapes, so what `emoji` returned keeps its own fills.
 */
function draw(from: string): Drawing {
  const drawing = emoji(from);
  // The ending decides, so each phase in the Moon set goes on to be recoloured, "full-moon" and
  // "new-moon" too.
  if (!from.endsWith("-moon")) return drawing;
  // A fill found in `darkSide` is swapped, "#8d65c5" becoming "#533566", and one not found there
  // stays. A gradient is a list of colours, and `String` joins it with commas into a key the table
  // lacks, so it stays too.
  return new Drawing(drawing.shapes.map((shape) => ({ ...shape, fill: darkSide[String(shape.fill)] ?? shape.fill })));
}

/**
 * Costumes keep the order of the table. That order counts, since `makeFigures` takes the scale of
 * a figure from its first costume.
 */
export const setCostumes: Record<string, () => Costumes> = Object.fromEntries(
  Object.entries(sets).map(([name, set]) => [
    name,
    () => Object.fromEntries(Object.entries(set).map(([costume, from]) => [costume, draw(from)])),
  ]),
);
