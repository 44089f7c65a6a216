import { tiltOf } from "../tilt.ts";

type Vector = readonly [x: number, y: number, z: number];

const length = (vector: Vector) => Math.hypot(...vector);

/** From this angle on a board counts as tilted. */
const TILTED = 30;

/** Whether the board is held or moved in a way, by its acceleration in thousandths of the earth's pull. */
export const gestures: Readonly<Record<string, (acceleration: Vector) => boolean>> = {
  shake: (acceleration) => length(acceleration) > 2000,
  "tilt up": (acceleration) => tiltOf(acceleration, 1) > TILTED,
  "tilt down": (acceleration) => tiltOf(acceleration, 1) < -TILTED,
  "tilt left": (acceleration) => tiltOf(acceleration, 0) < -TILTED,
  "tilt right": (acceleration) => tiltOf(acceleration, 0) > TILTED,
  "face up": (acceleration) => tiltOf(acceleration, 2) < -60,
  "face down": (acceleration) => tiltOf(acceleration, 2) > 60,
  // It falls.
  freely: (acceleration) => length(acceleration) < 400,
};
