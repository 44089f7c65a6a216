/*
 * Keeps one array of drawables per layer; lookups go through the drawable's own `layer`, which
 * must therefore stay the same while it is listed.
 */
import { clamp } from "../util/numbers.ts";
import type { Drawable } from "./drawable.ts";

/** Back to front. */
export const LAYERS = ["background", "video", "pen", "sprite", "bubble"] as const;
export type LayerName = (typeof LAYERS)[number];

/** The drawables of each layer, back to front. */
export class Layers {
  readonly lists = Object.fromEntries(LAYERS.map((name) => [name, []])) as unknown as Record<LayerName, Drawable[]>;

  add(drawable: Drawable): void {
    this.lists[drawable.layer].push(drawable);
  }

  remove(drawable: Drawable): void {
    const list = this.lists[drawable.layer];
    list.splice(list.lastIndexOf(drawable), 1);
  }

  placeOf(drawable: Drawable): number {
    return this.lists[drawable.layer].indexOf(drawable);
  }

  move(drawable: Drawable, place: number): void {
    const list = this.lists[drawable.layer];
    const from = list.indexOf(drawable);
    // A place that is NaN becomes 0, and infinity ends at the last index, which is the front.
    const to = clamp(Math.round(place) || 0, 0, list.length - 1);
    if (from === to) return;
    list.splice(from, 1);
    // The drawable is out of the list by now, so `to` is its final index.
    list.splice(to, 0, drawable);
  }
}
