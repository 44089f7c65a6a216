/*
 * Joins the scene tables of the sibling modules into one flat list that can be searched by tag.
 * The groups give each scene its first tag and its place in the list, and a second table adds
 * further tags by name. Those names are checked while the module loads, before the list is built,
 * so a misspelt one stops the import. No scene is drawn at that point; only the functions are
 * passed on.
 */
import type { Drawing } from "../figures/drawing.ts";
import { country } from "./country.ts";
import { distant } from "./distant.ts";
import { fantasy } from "./fantasy.ts";
import { home } from "./home.ts";
import { learning } from "./learning.ts";
import { patterns } from "./patterns.ts";
import { seaScenes } from "./sea.ts";
import { space } from "./space.ts";
import { sports } from "./sports.ts";
import { music } from "./stages.ts";
import { town } from "./town.ts";
import { woods } from "./woods.ts";

export interface Backdrop {
  name: string;
  /**
   * The tag of the group comes first, then the further words in the order of their table:
   * "Bedroom" gets indoors, night. Duplicates are not removed, so don't list a scene under its own
   * group's tag.
   */
  tags: string[];
  draw(): Drawing;
}

/**
 * Pairs rather than an object, because "outdoors" heads several tables. Their order becomes the
 * order of the final list.
 */
const groups: [tag: string, scenes: Record<string, () => Drawing>][] = [
  ["outdoors", country],
  ["outdoors", distant],
  ["outdoors", town],
  ["outdoors", woods],
  ["indoors", home],
  ["indoors", learning],
  ["underwater", seaScenes],
  ["space", space],
  ["fantasy", fantasy],
  ["sports", sports],
  ["music", music],
  ["patterns", patterns],
];

/** Further words by which some are found. */
const more: Record<string, string[]> = {
  outdoors: [
    "Bandstand",
    "Candy Land",
    "Castle",
    "Enchanted Forest",
    "Floating Islands",
    "Soccer Field",
    "Haunted House",
    "Running Track",
    "Ski Slope",
    "Tennis Court",
  ],
  indoors: [
    "Basketball Court",
    "Concert Stage",
    "Dance Floor",
    "Spaceship Bridge",
    "Swimming Pool",
    "Theater",
    "Throne Hall",
  ],
  fantasy: ["Dinosaur Valley"],
  night: [
    "Arctic Night",
    "Bedroom",
    "Camping Night",
    "City at Night",
    "Enchanted Forest",
    "Haunted House",
    "Night Pattern",
  ],
  winter: ["Arctic Night", "Ski Slope", "Snowy Hills"],
  water: ["Beach", "Canyon", "Harbor", "Jungle", "Mountains", "Sunset Lake", "Swimming Pool", "Waterfall"],
  city: ["City Street", "City at Night", "Harbor", "Schoolyard", "Village"],
  school: ["Art Gallery", "Classroom", "Coordinates", "Laboratory", "Library", "Schoolyard", "Graph Paper"],
  halloween: ["Haunted House"],
  music: ["Music Room"],
  party: ["Confetti", "Party Room"],
  dance: ["Concert Stage", "Dance Floor"],
};

/**
 * The further words hold plain strings that the compiler cannot match against scene names. This
 * finds the first one missing from all groups, or undefined when each has its scene.
 */
const unknown = Object.values(more)
  .flat()
  .find((name) => !groups.some(([, scenes]) => name in scenes));
if (unknown) throw new Error(`There is no backdrop "${unknown}"`);

export const backdrops: Backdrop[] = groups.flatMap(([tag, scenes]) =>
  Object.entries(scenes).map(([name, draw]) => ({
    name,
    tags: [tag, ...Object.keys(more).filter((other) => more[other]!.includes(name))],
    draw,
  })),
);
