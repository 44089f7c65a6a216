import sansSerif from "@fontsource/open-sans/files/open-sans-latin-400-normal.woff2";
import { setStageFonts } from "../svg/fonts.ts";

/** Family -> address of its file. Speech bubbles always need the first; the full script brings the others. */
export const fontFiles: Record<string, string> = { "Sans Serif": sansSerif };

/** For the texts on the stage, and inside the drawings that name them. */
export async function loadStageFonts(): Promise<void> {
  const rules = Object.entries(fontFiles).map(([name, file]) => [
    name,
    `@font-face{font-family:"${name}";src:url("${file}");}`,
  ]);
  setStageFonts(() => Object.fromEntries(rules));
  await Promise.all(
    Object.entries(fontFiles).map(async ([name, file]) => {
      const font = new FontFace(name, `url("${file}")`);
      document.fonts.add(await font.load());
    }),
  ).catch((error) => console.warn(error));
}
