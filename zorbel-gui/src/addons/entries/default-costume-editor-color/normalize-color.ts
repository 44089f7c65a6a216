const digits = (byte: number) => Math.round(byte).toString(16).toUpperCase().padStart(2, "0");

/** "#" and upper-case digits, of a colour that a user has chosen or that was read from a shape. Undefined if it is none. */
export function normalizeColor(color: string): string | undefined {
  if (color.startsWith("#")) return color.slice(0, 9).toUpperCase();
  const [, red, green, blue, alpha] =
    /^rgb\((\d+)\s*,(\d+)\s*,(\d+)\)$/.exec(color) ?? /^rgba\((\d+)\s*,(\d+)\s*,(\d+),([\d.]+)\)$/.exec(color) ?? [];
  if (red === undefined) return undefined;
  const bytes = [red, green, blue].map(Number);
  return `#${[...bytes, ...(alpha === undefined ? [] : [Number(alpha) * 255])].map(digits).join("")}`;
}
