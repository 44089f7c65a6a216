/*
 * Builds a cross with a circle on the art board's centre and scales it against the zoom, so that
 * it keeps its size on the screen.
 */
import paper from "../paper.ts";
import { artBoardCenter } from "./art-board.ts";
import { markAsGuide } from "./guides.ts";

/** Its width on the screen, at every zoom. */
const CROSSHAIR_SIZE = 16;

function makeLines(width: number, color: string): paper.Item[] {
  const style = { strokeWidth: width, strokeColor: color, insert: false };
  return [
    new paper.Path.Line({ from: [0, -7], to: [0, 7], strokeCap: "round", ...style }),
    new paper.Path.Line({ from: [-7, 0], to: [7, 0], strokeCap: "round", ...style }),
    new paper.Shape.Circle({ center: [0, 0], radius: 5.5, ...style }),
  ];
}

export function fitCrosshair(crosshair: paper.Item): void {
  // Measured from the present bounds, so repeated calls don't add up. At zoom 2 it becomes 8 units
  // wide, which is 16 on the screen.
  crosshair.scale(CROSSHAIR_SIZE / crosshair.bounds.width / paper.view.zoom);
}

/** Marks the rotation centre in a layer, which keeps it as `dragCrosshair`. */
export function makeCrosshair(layer: paper.Layer, opacity: number): void {
  const crosshair = new paper.Group({ insert: false });
  // The group keeps its scale as a matrix, so stroke widths shrink and grow with it.
  crosshair.applyMatrix = false;
  // The wider white lines lie below and leave a rim around the black ones.
  crosshair.addChildren([...makeLines(6, "#FFFFFF"), ...makeLines(2, "#000000")]);
  markAsGuide(crosshair);
  crosshair.position = artBoardCenter;
  crosshair.opacity = opacity;
  layer.addChild(crosshair);
  layer.data.dragCrosshair = crosshair;
  fitCrosshair(crosshair);
}
