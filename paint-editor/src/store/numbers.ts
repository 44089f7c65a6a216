import { refuse } from "../log.ts";

/** Texts of numbers and null count as numbers, as the fields of the tools send them. */
export const isNumeric = (value: unknown): boolean => value !== undefined && !Number.isNaN(Number(value));

export const clamp = (value: number, min: number, max = Number.POSITIVE_INFINITY): number =>
  Math.min(Math.max(Number(value), min), max);

/** The handler of a slice that holds one number. */
export const keepNumber =
  <Field extends string>(field: Field, name: string, min: number, max?: number) =>
  (state: number, action: { [Key in Field]: number }): number =>
    isNumeric(action[field])
      ? clamp(action[field], min, max)
      : refuse(state, `Invalid ${name}: ${String(action[field])}`);
