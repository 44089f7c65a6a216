/*
 * Pairs the addresses of extra font files with the letters that each holds, as one flat list in
 * the form that setLetterFiles takes. Two tables share their keys: one gives the Unicode range
 * behind a key, the other says, for each family, which address belongs to that key. The export at
 * the end joins them, so a range is written once however many families use it. A new file needs
 * its import and an entry under its family, and a new range only when no key fits. Nothing is
 * fetched here: load in letters.ts does that with the address.
 */
import caveatCyrillic from "@fontsource/caveat/files/caveat-cyrillic-400-normal.woff2";
import caveatCyrillicExt from "@fontsource/caveat/files/caveat-cyrillic-ext-400-normal.woff2";
import caveatLatinExt from "@fontsource/caveat/files/caveat-latin-ext-400-normal.woff2";
import fredokaHebrew from "@fontsource/fredoka/files/fredoka-hebrew-400-normal.woff2";
import fredokaLatinExt from "@fontsource/fredoka/files/fredoka-latin-ext-400-normal.woff2";
import merriweatherCyrillic from "@fontsource/merriweather/files/merriweather-cyrillic-400-normal.woff2";
import merriweatherCyrillicExt from "@fontsource/merriweather/files/merriweather-cyrillic-ext-400-normal.woff2";
import merriweatherLatinExt from "@fontsource/merriweather/files/merriweather-latin-ext-400-normal.woff2";
import merriweatherVietnamese from "@fontsource/merriweather/files/merriweather-vietnamese-400-normal.woff2";
import openSansCyrillic from "@fontsource/open-sans/files/open-sans-cyrillic-400-normal.woff2";
import openSansCyrillicExt from "@fontsource/open-sans/files/open-sans-cyrillic-ext-400-normal.woff2";
import openSansGreek from "@fontsource/open-sans/files/open-sans-greek-400-normal.woff2";
import openSansGreekExt from "@fontsource/open-sans/files/open-sans-greek-ext-400-normal.woff2";
import openSansHebrew from "@fontsource/open-sans/files/open-sans-hebrew-400-normal.woff2";
import openSansLatinExt from "@fontsource/open-sans/files/open-sans-latin-ext-400-normal.woff2";
import openSansVietnamese from "@fontsource/open-sans/files/open-sans-vietnamese-400-normal.woff2";
import pacificoCyrillic from "@fontsource/pacifico/files/pacifico-cyrillic-400-normal.woff2";
import pacificoCyrillicExt from "@fontsource/pacifico/files/pacifico-cyrillic-ext-400-normal.woff2";
import pacificoLatinExt from "@fontsource/pacifico/files/pacifico-latin-ext-400-normal.woff2";
import pacificoVietnamese from "@fontsource/pacifico/files/pacifico-vietnamese-400-normal.woff2";
import pixelifySansLatinExt from "@fontsource/pixelify-sans/files/pixelify-sans-latin-ext-400-normal.woff2";
import type { LetterFile } from "./letters.ts";

/** What the files hold, by their names. */
const ranges = {
  latin:
    "U+0100-02BA,U+02BD-02C5,U+02C7-02CC,U+02CE-02D7,U+02DD-02FF,U+0304,U+0308,U+0329,U+1D00-1DBF,U+1E00-1E9F,U+1EF2-1EFF,U+2020,U+20A0-20AB,U+20AD-20C0,U+2113,U+2C60-2C7F,U+A720-A7FF",
  vietnamese:
    "U+0102-0103,U+0110-0111,U+0128-0129,U+0168-0169,U+01A0-01A1,U+01AF-01B0,U+0300-0301,U+0303-0304,U+0308-0309,U+0323,U+0329,U+1EA0-1EF9,U+20AB",
  greek: "U+0370-0377,U+037A-037F,U+0384-038A,U+038C,U+038E-03A1,U+03A3-03FF",
  oldGreek: "U+1F00-1FFF",
  cyrillic: "U+0301,U+0400-045F,U+0490-0491,U+04B0-04B1,U+2116",
  moreCyrillic: "U+0460-052F,U+1C80-1C8A,U+20B4,U+2DE0-2DFF,U+A640-A69F,U+FE2E-FE2F",
  hebrew: "U+0307-0308,U+0590-05FF,U+200C-2010,U+20AA,U+25CC,U+FB1D-FB4F",
};

/** For the stage fonts that have them. Pages read these files only when somebody writes such letters. */
const files: Record<string, Partial<Record<keyof typeof ranges, string>>> = {
  Handwriting: { latin: caveatLatinExt, cyrillic: caveatCyrillic, moreCyrillic: caveatCyrillicExt },
  Zorbel: { latin: fredokaLatinExt, hebrew: fredokaHebrew },
  Serif: {
    latin: merriweatherLatinExt,
    vietnamese: merriweatherVietnamese,
    cyrillic: merriweatherCyrillic,
    moreCyrillic: merriweatherCyrillicExt,
  },
  "Sans Serif": {
    latin: openSansLatinExt,
    vietnamese: openSansVietnamese,
    greek: openSansGreek,
    oldGreek: openSansGreekExt,
    cyrillic: openSansCyrillic,
    moreCyrillic: openSansCyrillicExt,
    hebrew: openSansHebrew,
  },
  Curly: {
    latin: pacificoLatinExt,
    vietnamese: pacificoVietnamese,
    cyrillic: pacificoCyrillic,
    moreCyrillic: pacificoCyrillicExt,
  },
  Pixel: { latin: pixelifySansLatinExt },
};

/**
 * Zorbel, for example, becomes two entries, one with the latin range and one with the hebrew.
 * Object.entries widens the keys to plain strings, hence the cast; it holds because the type of
 * the table above admits no key that the ranges lack. Order matters where ranges overlap: U+0103
 * is in both latin and vietnamese, lettersIn keeps this order, and browsers ask the later of two
 * matching rules first, here the Vietnamese one. The ranges must stay in capital hex digits
 * without spaces, since patternOf turns exactly that form into a pattern.
 */
export const letterFiles: LetterFile[] = Object.entries(files).flatMap(([family, addresses]) =>
  Object.entries(addresses).map(([name, address]) => ({ family, range: ranges[name as keyof typeof ranges], address })),
);
