import handwriting from "@fontsource/caveat/files/caveat-latin-400-normal.woff2?inline";
import zorbel from "@fontsource/fredoka/files/fredoka-latin-400-normal.woff2?inline";
import serif from "@fontsource/merriweather/files/merriweather-latin-400-normal.woff2?inline";
import sansSerif from "@fontsource/open-sans/files/open-sans-latin-400-normal.woff2?inline";
import curly from "@fontsource/pacifico/files/pacifico-latin-400-normal.woff2?inline";
import marker from "@fontsource/permanent-marker/files/permanent-marker-latin-400-normal.woff2?inline";
import pixel from "@fontsource/pixelify-sans/files/pixelify-sans-latin-400-normal.woff2?inline";
import { setStageFonts } from "#runtime/svg/fonts.ts";
import { letterFiles } from "#runtime/svg/letter-files.ts";
import { letterRule, setLetterFiles } from "#runtime/svg/letters.ts";
import { guiLog } from "../log.ts";

/**
 * The families that projects use for text on the stage and in costumes, as data: addresses. They come with the code:
 * no project loads before they are there, and fetched ones would arrive only after the page has drawn the code area.
 */
const fontFiles: Record<string, string> = {
  "Sans Serif": sansSerif,
  Serif: serif,
  Handwriting: handwriting,
  Marker: marker,
  Curly: curly,
  Pixel: pixel,
  Zorbel: zorbel,
};

/** Family to its @font-face rule with the whole file in it, so that a drawing can carry it along. */
export const FONTS: Record<string, string> = Object.fromEntries(
  Object.entries(fontFiles).map(([family, data]) => [
    family,
    `@font-face{font-family:"${family}";src:url("${data}");}`,
  ]),
);

export default function getFonts(): Record<string, string> {
  return FONTS;
}
setStageFonts(getFonts);
setLetterFiles(letterFiles);

const STYLE_ID = "zorbel-font-styles";

let loading: Promise<void> | null = null;

/** Makes the stage fonts available to the page, once. Always resolves: a font that fails is left out. */
export function loadFonts(): Promise<void> {
  loading ??= showFonts();
  return loading;
}

async function showFonts(): Promise<void> {
  try {
    if (!document.getElementById(STYLE_ID)) {
      const style = document.createElement("style");
      style.id = STYLE_ID;
      style.textContent = Object.values(FONTS).join("");
      document.body.prepend(style);
      // The browser reads them when the page shows such letters. They come second, so that it looks here first.
      const letters = document.createElement("style");
      letters.textContent = letterFiles.map(letterRule).join("");
      style.after(letters);
    }
    // In quotes, since "Serif" alone would mean the browser's own font.
    await Promise.all(Object.keys(FONTS).map((family) => document.fonts?.load(`12px "${family}"`)));
  } catch (error) {
    guiLog.error(error);
  }
}
