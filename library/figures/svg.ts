import type { Drawing } from "./drawing.ts";

/** The part of the plane that a picture shows. */
export interface Frame {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Writes a drawing as an SVG picture whose upper left corner is the frame's, `scale` pixels for each of its units. */
export function toSvg(drawing: Drawing, { left, top, width, height }: Frame, scale = 1): string {
  const size = `width="${short(width * scale)}" height="${short(height * scale)}"`;
  const view = `viewBox="0 0 ${short(width * scale)} ${short(height * scale)}"`;
  const shapes = drawing
    .move("*", -left, -top)
    .scale("*", scale, scale, [0, 0])
    .shapes.map(({ fill, path, opacity }) => {
      const rule = path.fillRule === "evenodd" && path.className === "CompoundPath" ? ' fill-rule="evenodd"' : "";
      const faint = opacity === undefined ? "" : ` opacity="${opacity}"`;
      return `<path fill="${fill}"${faint}${rule} d="${pathData(path)}"/>`;
    });
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size} ${view}>${shapes.join("")}</svg>`;
}

export const short = (value: number) => String(Math.round(value * 100) / 100);

function pathData(path: paper.PathItem): string {
  // Declared without its parameters.
  const write = (path as any).getPathData.bind(path) as (matrix: null, precision: number) => string;
  return write(null, 2).replace(/,/g, " ").replace(/ -/g, "-");
}
