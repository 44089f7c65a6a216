export const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

/** The place on a ring, from 0 up to its length; negative numbers count back from the end. */
export const goRound = (value: number, length: number): number => ((value % length) + length) % length;

export const toRadians = (degrees: number): number => (degrees * Math.PI) / 180;
export const toDegrees = (radians: number): number => (radians * 180) / Math.PI;
