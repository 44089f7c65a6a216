import { hexToRgb, type Rgb } from "#runtime/util/colour.ts";

/** Colours come from settings files too, and stand in style sheets. */
export const isColour = (text: unknown): text is string => typeof text === "string" && /^#[\da-f]{6}$/i.test(text);

/** The same hue, a tenth less bright. */
export function darkenColor(colour: string): string {
  const { b, g, r } = hexToRgb(colour) as Rgb;
  const value = Math.max(r, g, b) / 255;
  // All parts shrink alike, so hue and saturation stay.
  const factor = value > 0 ? Math.max(0, value - 0.1) / value : 0;
  const digits = [r, g, b].map((part) =>
    Math.floor(part * factor + 1e-9)
      .toString(16)
      .padStart(2, "0"),
  );
  return `#${digits.join("")}`;
}
