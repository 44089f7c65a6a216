/**
 * Brings the animations of version 3 to one form: the oldest files have the four shares of a curve in a list, and some
 * leave out angles of 0, where only the name tells a missing angle from a missing value.
 */
export function unifyOlder<T>(animations: T): T {
  return unify("", animations) as T;
}

function unify(name: string, part: unknown): unknown {
  if (Array.isArray(part)) return part.map((key) => (isRecord(key) ? unifyKey(name, key) : key));
  if (!isRecord(part)) return part;
  return Object.fromEntries(Object.entries(part).map(([key, value]) => [key, unify(key, value)]));
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === "object" && value !== null;

function unifyKey(name: string, key: Record<string, unknown>): object {
  const { curve } = key;
  const [first, c2, c3, c4] = Array.isArray(curve) ? curve : [];
  return {
    ...(name === "rotate" && { angle: 0 }),
    ...key,
    ...(first !== undefined && { curve: first, c2, c3, c4 }),
  };
}
