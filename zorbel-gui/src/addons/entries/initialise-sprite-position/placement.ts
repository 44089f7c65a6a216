import type { Point } from "#widgets/geometry.ts";

type SpriteRecord = Record<string, unknown>;

const isRecord = (value: unknown): value is SpriteRecord =>
  typeof value === "object" && value !== null && !ArrayBuffer.isView(value) && !(value instanceof ArrayBuffer);

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // The runtime says what is wrong with it.
    return null;
  }
}

/**
 * A new sprite with another place, in the form in which it came. Sprite files keep theirs, and so do sprites of the
 * library, told by their tags, if they are to.
 */
export function placed(sprite: unknown, { x, y }: Point, keepsLibraryPlaces: boolean): unknown {
  const record = typeof sprite === "string" ? parse(sprite) : sprite;
  if (!isRecord(record) || (keepsLibraryPlaces && record.tags)) return sprite;
  const moved = {
    ...record,
    // Projects of the second version have names of their own for it.
    ...(record.zorbelX ? { zorbelX: x, zorbelY: y } : {}),
    ...(record.x ? { x, y } : {}),
  };
  return typeof sprite === "string" ? JSON.stringify(moved) : moved;
}
