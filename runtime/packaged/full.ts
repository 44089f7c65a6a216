/** The script for projects with music or with text in their drawings. */
import handwriting from "@fontsource/caveat/files/caveat-latin-400-normal.woff2";
import zorbel from "@fontsource/fredoka/files/fredoka-latin-400-normal.woff2";
import serif from "@fontsource/merriweather/files/merriweather-latin-400-normal.woff2";
import curly from "@fontsource/pacifico/files/pacifico-latin-400-normal.woff2";
import marker from "@fontsource/permanent-marker/files/permanent-marker-latin-400-normal.woff2";
import pixel from "@fontsource/pixelify-sans/files/pixelify-sans-latin-400-normal.woff2";
import { fontFiles } from "./stage-fonts.ts";

// Adds to the shared object in place, since an imported binding cannot be assigned anew. Imports
// and re-exports are evaluated first, so the modules behind `./index.ts` have already run when
// these six fonts are added.
Object.assign(fontFiles, {
  Serif: serif,
  Handwriting: handwriting,
  Marker: marker,
  Curly: curly,
  Pixel: pixel,
  Zorbel: zorbel,
});

export * from "./index.ts";
