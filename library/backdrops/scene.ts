import tinycolor from "tinycolor2";
import { Drawing, type Paint } from "../figures/drawing.ts";
import { ellipse, geometry, polygon, rectangle } from "../figures/geometry.ts";

// Backdrops are as large as the stage. Their parts are drawn where they stand: (0, 0) is the upper left corner.
export const width = 480;
export const height = 360;

export type Part = Drawing | readonly Part[];

/** Puts parts over each other, the first one behind. */
export const layers = (...parts: Part[]): Drawing =>
  new Drawing(parts.flatMap((part) => (part instanceof Drawing ? part.shapes : layers(...part).shapes)));

export const shape = (fill: Paint, path: paper.PathItem, opacity?: number): Drawing =>
  new Drawing([{ id: "", fill, path, ...(opacity !== undefined && { opacity }) }]);

export const box = (fill: Paint, left: number, top: number, right: number, bottom: number, radius = 0): Drawing =>
  shape(fill, rectangle(left, top, right, bottom, radius));

export const disc = (fill: Paint, x: number, y: number, radiusX: number, radiusY = radiusX): Drawing =>
  shape(fill, ellipse(x, y, radiusX, radiusY));

export const face = (fill: Paint, ...points: [number, number][]): Drawing => shape(fill, polygon(...points));

export const lighter = (colour: string, amount = 8) => tinycolor(colour).lighten(amount).toHexString();
export const darker = (colour: string, amount = 8) => tinycolor(colour).darken(amount).toHexString();
/** A colour between two others: far things take on the colour of the sky. */
export const mix = (colour: string, other: string, percent: number) =>
  tinycolor.mix(colour, other, percent).toHexString();

/** The same numbers at each call: a scene must not change when the libraries are made again. */
export function dice(seed: number) {
  let state = seed * 2654435761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let value = Math.imul(state ^ (state >>> 15), state | 1);
    value ^= value + Math.imul(value ^ (value >>> 7), value | 61);
    return ((value ^ (value >>> 14)) >>> 0) / 2 ** 32;
  };
  return (from = 0, to = 1) => from + (to - from) * next();
}

export const times = <Value>(count: number, make: (index: number) => Value): Value[] =>
  Array.from({ length: count }, (_, i) => make(i));

/** A line through the points, rounded, and closed along the bottom of the stage. */
export function ground(fill: Paint, ...points: [number, number][]): Drawing {
  const path = new geometry.Path({ segments: points });
  path.smooth({ type: "catmull-rom", factor: 0.5 });
  path.add([points.at(-1)![0], height], [points[0]![0], height]);
  path.closePath();
  return shape(fill, path);
}

/** Rolling land: its mean height, how high its hills are and how many there are. */
export function hills(fill: Paint, y: number, rise: number, count: number, seed: number): Drawing {
  const roll = dice(seed);
  const step = width / count;
  return ground(
    fill,
    ...times(2 * count + 3, (i): [number, number] => [
      (i - 1) * (step / 2) + (i % 2 ? roll(-0.12, 0.12) * step : 0),
      y + (i % 2 ? -1 : 1) * rise * roll(0.35, 1),
    ]),
  );
}

/** A shape with light from the upper left. */
export function lit(base: string, light: string, path: paper.PathItem, right: number, down: number): Drawing {
  const moved = path.clone();
  moved.translate(new geometry.Point(-right, -down));
  return layers(shape(base, path), shape(light, path.intersect(moved)));
}

export const union = (...paths: paper.PathItem[]): paper.PathItem => paths.reduce((all, path) => all.unite(path));

/** Many small shapes as one. */
export const together = (fill: Paint, paths: paper.PathItem[], opacity?: number): Drawing =>
  paths.length === 0 ? new Drawing() : shape(fill, new geometry.CompoundPath({ children: paths }), opacity);

/** A dot; small ones need no curves. */
export const dot = (x: number, y: number, radius: number): paper.PathItem =>
  radius > 1.1
    ? ellipse(x, y, radius)
    : polygon(
        [x - radius, y],
        [x - radius * 0.5, y - radius * 0.87],
        [x + radius * 0.5, y - radius * 0.87],
        [x + radius, y],
        [x + radius * 0.5, y + radius * 0.87],
        [x - radius * 0.5, y + radius * 0.87],
      );

export const hexagon = (x: number, y: number, size: number): paper.PathItem =>
  polygon(
    ...times(6, (i): [number, number] => [
      x + size * Math.sin((i * Math.PI) / 3),
      y + size * Math.cos((i * Math.PI) / 3),
    ]),
  );

/** The corners of a star with five points, which lies on the ground if `height` is less than 1. */
export const starCorners = (x: number, y: number, size: number, height = 1): [number, number][] =>
  times(10, (i) => [
    x + Math.sin((i * Math.PI) / 5) * size * (i % 2 ? 0.42 : 1),
    y - Math.cos((i * Math.PI) / 5) * size * (i % 2 ? 0.42 : 1) * height,
  ]);

/** Cuts off what reaches beyond the stage: it would be in the way when the backdrop is edited. */
export function crop(scene: Drawing): Drawing {
  const stage = rectangle(0, 0, width, height);
  const shapes = scene.shapes.flatMap((one) => {
    if (stage.bounds.contains(one.path.bounds)) return one;
    // A part of a gradient would stretch it anew.
    const path = one.path.intersect(stage);
    return path.isEmpty() ? [] : { ...one, path };
  });
  return new Drawing(shapes);
}
