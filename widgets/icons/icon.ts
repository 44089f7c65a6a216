/** Address of an image, or a function that gives it for an accent. */
export type ImageSource = string | ((accent: string) => string);

/** The colour in which accented icons are drawn; the theme's accent takes its place. */
const DRAWN_ACCENT = "#855cd6";

function svgAddress(svg: string): string {
  return `data:image/svg+xml;,${encodeURIComponent(svg)}`;
}

/** A line drawing with its shapes filled, such as a play button. */
export const filled = (svg: string): string => svg.replace('fill="none"', 'fill="currentColor"');

/** The drawing turned round, for languages that are read from right to left. */
export const mirrored = (svg: string): string => svg.replace("<svg", '<svg style="transform: scaleX(-1)"');

/** An icon in the accent. Show it with `ThemedImage`. */
export function accentIcon(svg: string): (accent: string) => string {
  const drawn = svg.replaceAll("currentColor", DRAWN_ACCENT);
  return (accent) => svgAddress(drawn.replace(/#855cd6/gi, accent));
}

/** A line icon in one fixed colour. */
export function colouredIcon(svg: string, colour: string): string {
  return svgAddress(svg.replaceAll("currentColor", colour));
}

/** White, for the menu bar, dialog headers and filled buttons, which are dark or accented in every theme. */
export const whiteIcon = (svg: string): string => colouredIcon(svg, "#ffffff");

/** The theme's `--filter-icon-gray` or `--filter-icon-black` adapts it to dark surfaces. */
export const NEUTRAL = "#575e75";

export const greyIcon = (svg: string): string => colouredIcon(svg, NEUTRAL);
