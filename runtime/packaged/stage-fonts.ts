import sansSerif from "@fontsource/open-sans/files/open-sans-latin-400-normal.woff2";
import { setStageFonts } from "../svg/fonts.ts";
import { type LetterFile, setLetterFiles } from "../svg/letters.ts";

/** Family -> address of its file. Speech bubbles always need the first; the full script brings the others. */
export const fontFiles: Record<string, string> = { "Sans Serif": sansSerif };

/** For the texts on the stage, and inside the drawings that name them. */
export async function loadStageFonts(): Promise<void> {
  const rules = Object.entries(fontFiles).map(([name, file]) => [
    name,
    `@font-face{font-family:"${name}";src:url("${file}");}`,
  ]);
  setStageFonts(() => Object.fromEntries(rules));
  // The packager puts them into pages that have a use for them.
  const { ScaffoldingLetters: letters = [] } = globalThis as { ScaffoldingLetters?: LetterFile[] };
  setLetterFiles(letters);
  const faces = [
    ...Object.entries(fontFiles).map(([family, file]) => new FontFace(family, `url("${file}")`)),
    ...letters.map(({ address, family, range }) => new FontFace(family, `url("${address}")`, { unicodeRange: range })),
  ];
  await Promise.all(faces.map(async (face) => document.fonts.add(await face.load()))).catch((error) =>
    console.warn(error),
  );
}
