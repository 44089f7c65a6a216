import type { Drawing } from "../figures/drawing.ts";
import { outdoors } from "./outdoors.ts";

export interface Backdrop {
  name: string;
  tags: string[];
  draw(): Drawing;
}

const groups: [tags: string, scenes: Record<string, () => Drawing>][] = [["outdoors", outdoors]];

export const backdrops: Backdrop[] = groups.flatMap(([tags, scenes]) =>
  Object.entries(scenes).map(([name, draw]) => ({ name, tags: tags.split(" "), draw })),
);
