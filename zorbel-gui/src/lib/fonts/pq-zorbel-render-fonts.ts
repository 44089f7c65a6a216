import handwriting from "@fontsource/caveat/files/caveat-latin-400-normal.woff2?url";
import zorbel from "@fontsource/fredoka/files/fredoka-latin-400-normal.woff2?url";
import serif from "@fontsource/merriweather/files/merriweather-latin-400-normal.woff2?url";
import sansSerif from "@fontsource/open-sans/files/open-sans-latin-400-normal.woff2?url";
import curly from "@fontsource/pacifico/files/pacifico-latin-400-normal.woff2?url";
import marker from "@fontsource/permanent-marker/files/permanent-marker-latin-400-normal.woff2?url";
import pixel from "@fontsource/pixelify-sans/files/pixelify-sans-latin-400-normal.woff2?url";
import { setStageFonts } from "#runtime/svg/fonts.ts";
import { guiLog } from "../log.ts";
import { readAsDataURL } from "../read-data-url.ts";

/** The families that projects use for text on the stage and in costumes. */
const fontFiles: Record<string, string> = {
  "Sans Serif": sansSerif,
  Serif: serif,
  Handwriting: handwriting,
  Marker: marker,
  Curly: curly,
  Pixel: pixel,
  Zorbel: zorbel,
};

/** Family to its @font-face rule with the whole file in it, so that a drawing can carry it along. Filled in place. */
export const FONTS: Record<string, string> = {};

export default function getFonts(): Record<string, string> {
  return FONTS;
}
setStageFonts(getFonts);

const STYLE_ID = "zorbel-font-styles";

async function loadFont(family: string, address: string): Promise<void> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`Cannot load font: ${family} (invalid HTTP response)`);
  const data = await readAsDataURL(await response.blob()).catch(() => {
    throw new Error(`Cannot load font: ${family} (could not read)`);
  });
  FONTS[family] = `@font-face{font-family:"${family}";src:url("${data}");}`;
}

let loading: Promise<void> | null = null;

/** Makes the stage fonts available to page and renderer, once. Always resolves: a font that fails is left out. */
export function loadFonts(): Promise<void> {
  loading ??= readFonts();
  return loading;
}

async function readFonts(): Promise<void> {
  const report = (error: unknown) => guiLog.error(error);
  await Promise.all(Object.entries(fontFiles).map(([family, address]) => loadFont(family, address).catch(report)));
  try {
    if (!document.getElementById(STYLE_ID)) {
      const style = document.createElement("style");
      style.id = STYLE_ID;
      style.textContent = Object.keys(fontFiles)
        .map((family) => FONTS[family] ?? "")
        .join("");
      document.body.prepend(style);
    }
    // In quotes, since "Serif" alone would mean the browser's own font.
    await Promise.all(Object.keys(FONTS).map((family) => document.fonts?.load(`12px "${family}"`)));
  } catch (error) {
    report(error);
  }
}
