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
  /** The parts that move with it. */
  part: string;
  hip: readonly [x: number, y: number];
  /** Where in the step it begins, from 0 to 1: legs half a step apart move against each other. */
  phase: number;
}

/** One moment of the walk of an animal that looks to the left; `stride` is how far its legs swing, in degrees. */
export function step(animal: Drawing, legs: readonly Leg[], time: number, stride = 15): Drawing {
  return legs.reduce((drawing, { part, hip, phase }) => {
    const ahead = stride * swing(time + phase + 0.25);
    // A foot leaves the ground while it comes forward.
    const lifted = Math.max(0, -swing(time + phase));
    return drawing.scale(part, 1, 1 - 0.14 * lifted, hip).turn(part, ahead, hip);
  }, animal);
}

/** The middle of the upper end of a leg. */
export function hipOf(animal: Drawing, part: string): readonly [number, number] {
  const { bounds } = animal.only(part);
  const top = bounds.top + 0.8;
  const cut = animal.cut(part, "hip", rectangle(bounds.left - 1, top - 1, bounds.right + 1, top + 1.5));
  return [cut.centreOf("hip")[0], top];
}
