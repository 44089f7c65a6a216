type Vector = readonly [x: number, y: number, z: number];

const length = (vector: Vector) => Math.hypot(...vector);

/** From this angle on a board counts as tilted. */
const TILTED = 30;

/** The angle of an axis above the horizon, in degrees. */
export function tiltOf(acceleration: Vector, axis: number): number {
  const pull = length(acceleration);
  return pull === 0 ? 0 : (Math.asin((acceleration[axis] ?? 0) / pull) * 180) / Math.PI;
}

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
