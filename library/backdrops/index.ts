import type { Drawing } from "../figures/drawing.ts";
import { country } from "./country.ts";
import { distant } from "./distant.ts";
import { fantasy } from "./fantasy.ts";
import { patterns } from "./patterns.ts";
import { rooms } from "./rooms.ts";
import { seaScenes } from "./sea.ts";
import { space } from "./space.ts";
import { sports } from "./sports.ts";
import { music } from "./stages.ts";
import { town } from "./town.ts";
import { woods } from "./woods.ts";

export interface Backdrop {
  name: string;
  tags: string[];
  draw(): Drawing;
}

const groups: [tag: string, scenes: Record<string, () => Drawing>][] = [
  ["outdoors", country],
  ["outdoors", distant],
  ["outdoors", town],
  ["outdoors", woods],
  ["indoors", rooms],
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
    "Football Pitch",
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
    "Theatre",
    "Throne Hall",
  ],
  fantasy: ["Dinosaur Valley", "Galaxy"],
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
  water: ["Beach", "Canyon", "Harbour", "Jungle", "Mountains", "Sunset Lake", "Swimming Pool", "Waterfall"],
  city: ["City Street", "City at Night", "Harbour", "School Yard", "Village"],
  school: ["Art Gallery", "Classroom", "Coordinates", "Laboratory", "Library", "School Yard", "Squared Paper"],
  halloween: ["Haunted House"],
  dance: ["Concert Stage", "Dance Floor"],
};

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
