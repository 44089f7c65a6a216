/** In degrees. From the first angle on a device counts as tilted, and until it comes below the second: hands tremble. */
const TILTED = 15;
const LEVEL = 10;

/** The values of menus of directions. */
export const directionTexts = {
  front: { id: "device.front", defaultMessage: "front" },
  back: { id: "device.back", defaultMessage: "back" },
  left: { id: "device.left", defaultMessage: "left" },
  right: { id: "device.right", defaultMessage: "right" },
  any: { id: "device.any", defaultMessage: "any" },
};

/** The angle of an axis above the horizon, in degrees, by the acceleration of something at rest. */
export function tiltOf(acceleration: readonly number[], axis: number): number {
  const pull = Math.hypot(...acceleration);
  return pull === 0 ? 0 : (Math.asin((acceleration[axis] ?? 0) / pull) * 180) / Math.PI;
}

/** How a device leans to each side, and "any": to the one where it leans most. */
export class Tilt {
  #angles = new Map<string, number>();
  #tilted = new Set<string>();

  /** Degrees to the right and to the front. */
  set(x: number, y: number): void {
    const any = Math.max(Math.abs(x), Math.abs(y));
    this.#angles = new Map(Object.entries({ front: y, back: -y, left: -x, right: x, any }));
    const isTilted = ([direction, angle]: [string, number]) => angle >= (this.#tilted.has(direction) ? LEVEL : TILTED);
    this.#tilted = new Set([...this.#angles].filter(isTilted).map(([direction]) => direction));
  }

  angle(direction: unknown): number {
    return Math.round(this.#angles.get(String(direction)) ?? 0);
  }

  isTowards(direction: unknown): boolean {
    return this.#tilted.has(String(direction));
  }
}
