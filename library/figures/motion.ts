import type { Drawing } from "./drawing.ts";
import { rectangle } from "./geometry.ts";

/** Costumes by their names, in the order of the animation. */
export type Costumes = Record<string, Drawing>;

/** Costumes called `name` 1, `name` 2 and so on; `draw` gets the time from 0 up to, but not including, 1. */
export function cycle(name: string, count: number, draw: (time: number, index: number) => Drawing): Costumes {
  return Object.fromEntries(Array.from({ length: count }, (_, i) => [`${name} ${i + 1}`, draw(i / count, i)]));
}

/** Goes back and forth between -1 and 1 once in a cycle, beginning in the middle. */
export const swing = (time: number) => Math.round(Math.sin(2 * Math.PI * time) * 1e6) / 1e6;

/** The animals and vehicles of the emoji set look to the left; sprites move to the right. */
export const facingRight = (costumes: Costumes): Costumes =>
  Object.fromEntries(Object.entries(costumes).map(([name, drawing]) => [name, drawing.scale("*", -1, 1, [16, 16])]));

export interface Leg {
  /** The shapes that it is drawn in, which may be those of the body. */
  parts: string;
  /** What lies beside it or above its hip stays where it is. */
  left: number;
  right: number;
  hip: number;
  /** Where in the step it begins, from 0 to 1: legs half a step apart move against each other. */
  phase: number;
}

/** How far beneath the hip a leg is as straight as it was drawn. */
const HIP = 2.5;
const bent = (depth: number) => (depth < HIP ? depth ** 2 / (2 * HIP) : depth - HIP / 2);

/**
 * One moment of the walk of an animal that looks to the left; `stride` is how far its legs swing to each side of the
 * vertical, in degrees. Legs lean from the hip on, as those in the drawings do: body and leg stay one outline, and the
 * feet lie flat on the ground.
 */
export function step(animal: Drawing, legs: readonly Leg[], time: number, stride = 15): Drawing {
  return legs.reduce((drawing, { parts, left, right, hip, phase }) => {
    const ground = middleOf(animal, parts, rectangle(left, hip, right, 40)).bottom;
    const length = ground - hip;
    const foot = middleOf(animal, parts, rectangle(left, ground - 1, right, ground)).x;
    const top = middleOf(animal, parts, rectangle(left, hip + 1, right, hip + 2)).x;
    const ahead = length * Math.tan((stride * Math.PI) / 180) * swing(time + phase + 0.25);
    const way = (top - ahead - foot) / bent(length);
    // A foot leaves the ground while it comes forward.
    const lifted = 0.16 * Math.max(0, -swing(time + phase));
    return drawing.warp(parts, (x, y) => {
      const depth = y - hip;
      return depth > 0 && x > left && x < right ? [x + way * bent(depth), y - lifted * bent(depth)] : [x, y];
    });
  }, animal);
}

function middleOf(animal: Drawing, parts: string, region: paper.PathItem): { x: number; bottom: number } {
  const { center, bottom } = animal
    .only(parts)
    .shapes.map(({ path }) => path.intersect(region))
    .filter((path) => !path.isEmpty())
    .map(({ bounds }) => bounds)
    .reduce((all, one) => all.unite(one));
  return { x: center.x, bottom };
}
