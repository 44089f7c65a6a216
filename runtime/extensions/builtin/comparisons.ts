import { compare } from "../../util/cast.ts";

/** Whether a reading is "<", "=" or ">" than a limit. */
export function holds(reading: number, operator: unknown, limit: unknown): boolean {
  const order = compare(reading, limit);
  return { "<": order < 0, "=": order === 0, ">": order > 0 }[String(operator)] === true;
}
