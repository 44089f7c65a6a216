/*
 * Writes a drawing as the text of an SVG file. `toSvg` first brings the shapes into pixels of the
 * picture, then writes one path for each, while `gradient` collects the definitions those paths
 * refer to. The definitions are put together only after the last shape, when the list is complete.
 */
import type { Drawing, Paint } from "./drawing.ts";

/** The part of the plane that a picture shows. */
export interface Frame {
  /**
   * The frame is measured in units of the drawing, before `scale`.
   */
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Writes a drawing as an SVG picture whose upper left corner is the frame's, `scale` pixels for each of its units. */
export function toSvg(drawing: Drawing, { left, top, width, height }: Frame, scale = 1): string {
  const size = `width="${short(width * scale)}" height="${short(height * scale)}"`;
  // The view box has the size of the picture, so one unit inside is one pixel.
  const view = `viewBox="0 0 ${short(width * scale)} ${short(height * scale)}"`;
  const gradients: string[] = [];
  // Moving comes before scaling: with left 2 and scale 3, a point at x 5 lands on (5 - 2) * 3 = 9.
  const shapes = drawing
    .move("*", -left, -top)
    .scale("*", scale, scale, [0, 0])
    .shapes.map(({ fill, path, opacity }) => {
      const rule = path.fillRule === "evenodd" && path.className === "CompoundPath" ? ' fill-rule="evenodd"' : "";
      // Only a missing opacity is left out; 0 is written.
      const faint = opacity === undefined ? "" : ` opacity="${short(opacity)}"`;
      const paint = typeof fill === "string" ? fill : gradient(gradients, fill, path.bounds);
      return `<path fill="${paint}"${faint}${rule} d="${pathData(path)}"/>`;
    });
  const definitions = gradients.length > 0 ? `<defs>${gradients.join("")}</defs>` : "";
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} ${view}>${definitions}${shapes.join("")}</svg>`;
}

const short = (value: number) => String(Math.round(value * 100) / 100);

/**
 * Runs from the top to the bottom of the shape, in coordinates of the picture. It needs two
 * colours or more, as a single one would divide 0 by 0; three lie at 0, 0.5 and 1.
 */
function gradient(all: string[], colours: Exclude<Paint, string>, { x, top, bottom }: paper.Rectangle): string {
  // Numbered by what the list already holds, so ids are unique within one picture only.
  const id = `g${all.length + 1}`;
  const stops = colours.map(
    (colour, i) => `<stop offset="${short(i / (colours.length - 1))}" stop-color="${colour}"/>`,
  );
  const line = `x1="${short(x)}" y1="${short(top)}" x2="${short(x)}" y2="${short(bottom)}"`;
  all.push(`<linearGradient id="${id}" gradientUnits="userSpaceOnUse" ${line}>${stops.join("")}</linearGradient>`);
  return `url(#${id})`;
}

function pathData(path: paper.PathItem): string {
  // Declared without its parameters.
  const write = (path as any).getPathData.bind(path) as (matrix: null, precision: number) => string;
  // Commas go first, so that the second step catches them too: "10,-5" becomes "10 -5" and then
  // "10-5".
  return write(null, 2).replace(/,/g, " ").replace(/ -/g, "-");
}
