/** Address of an image, or a function that gives it anew whenever the theme changes. */
export type ImageSource = string | (() => string);

/** The colour in which accented icons are drawn; the theme's accent takes its place. */
const DRAWN_ACCENT = "#855cd6";

function svgAddress(svg: string): string {
  return `data:image/svg+xml;,${encodeURIComponent(svg)}`;
}

/** An icon in the theme's accent. Show it with `ThemedImage`, which asks again after a change of theme. */
export function accentIcon(svg: string): () => string {
  const drawn = svg.replaceAll("currentColor", DRAWN_ACCENT);
  return () => {
    const accent = (globalThis as { Recolor?: { primary: string } }).Recolor?.primary;
    return svgAddress(accent ? drawn.replace(/#855cd6/gi, accent) : drawn);
  };
}

/** A line icon in one fixed colour. */
export function colouredIcon(svg: string, colour: string): string {
  return svgAddress(svg.replaceAll("currentColor", colour));
}

/** White, for the menu bar, dialog headers and filled buttons, which are dark or accented in every theme. */
export const whiteIcon = (svg: string): string => colouredIcon(svg, "#ffffff");

/** Neutral grey; the theme's `--filter-icon-gray` or `--filter-icon-black` adapts it to dark surfaces. */
export const greyIcon = (svg: string): string => colouredIcon(svg, "#575e75");
